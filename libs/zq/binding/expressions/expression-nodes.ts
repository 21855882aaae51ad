/** The kinds of expression nodes, by the number in a node's `type`. */
export const NODE = {
  IDENTIFIER: 1,
  MEMBER: 2,
  LITERAL: 3,
  CALL: 4,
  UNARY: 5,
  BINARY: 6,
  LOGICAL: 7,
  CONDITIONAL: 8,
  ARRAY: 9,
  OBJECT: 10,
  FUNCTION: 11,
  ASSIGNMENT: 12,
} as const;

/** Where a node stands, for messages; nodes that no text was parsed for have none. */
export interface Place {
  expression: string;
  /** Characters before the node. */
  index: number;
}

export interface IdentifierNode {
  type: typeof NODE.IDENTIFIER;
  name: string;
  place?: Place;
}

export interface MemberNode {
  type: typeof NODE.MEMBER;
  object: ExpressionNode;
  property: ExpressionNode;
  /** Whether the value is absent when the object is, instead of an error. */
  optional?: boolean;
  place?: Place;
}

export interface LiteralNode {
  type: typeof NODE.LITERAL;
  value: unknown;
}

export interface CallNode {
  type: typeof NODE.CALL;
  callee: ExpressionNode;
  arguments: ExpressionNode[];
  optional?: boolean;
  /** Whether the callee is a class to make an instance of. */
  construct?: boolean;
  place?: Place;
}

/** The operator "..." spreads the argument into the list, arguments or record that the node stands in. */
export interface UnaryNode {
  type: typeof NODE.UNARY;
  operator: '...' | '!' | '-' | '+' | '~' | 'typeof' | 'void';
  argument: ExpressionNode;
}

export interface BinaryNode {
  type: typeof NODE.BINARY;
  operate(left: unknown, right: unknown): unknown;
  left: ExpressionNode;
  right: ExpressionNode;
}

export interface LogicalNode {
  type: typeof NODE.LOGICAL;
  operator: '&&' | '||' | '??';
  left: ExpressionNode;
  right: ExpressionNode;
}

export interface ConditionalNode {
  type: typeof NODE.CONDITIONAL;
  test: ExpressionNode;
  consequent: ExpressionNode;
  alternate: ExpressionNode;
}

export interface ArrayNode {
  type: typeof NODE.ARRAY;
  elements: ExpressionNode[];
}

export interface ObjectNode {
  type: typeof NODE.OBJECT;
  /** A key that has to be evaluated itself is a node. */
  properties: { key: string | ExpressionNode; value: ExpressionNode }[];
}

export interface FunctionNode {
  type: typeof NODE.FUNCTION;
  parameters: string[];
  statements: ExpressionNode[];
  result?: ExpressionNode;
}

export interface AssignmentNode {
  type: typeof NODE.ASSIGNMENT;
  target: IdentifierNode | MemberNode;
  value: ExpressionNode;
}

export type ExpressionNode =
  | IdentifierNode
  | MemberNode
  | LiteralNode
  | CallNode
  | UnaryNode
  | BinaryNode
  | LogicalNode
  | ConditionalNode
  | ArrayNode
  | ObjectNode
  | FunctionNode
  | AssignmentNode;
