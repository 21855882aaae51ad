import type { ExpressionEvaluatorFactory } from 'zqs/zqconfig';
import {
  type AssignmentNode,
  type CallNode,
  type ExpressionNode,
  type FunctionNode,
  type IdentifierNode,
  type LogicalNode,
  type MemberNode,
  NODE,
  type ObjectNode,
  type Place,
  type UnaryNode,
} from './expression-nodes';
import { parseExpression } from './expression-parser';

type Values = Record<PropertyKey, unknown>;

/** Records in which names are looked up, the innermost first. */
type Scopes = readonly unknown[];

/**
 * What expressions may use of the page. `Object` only converts and lists: with its other functions an
 * expression could reach the function constructor, which compiles text.
 */
const GLOBALS: Values = Object.freeze({
  Array,
  Boolean,
  Date,
  Infinity,
  Intl,
  JSON,
  Math,
  NaN,
  Number,
  Object: Object.assign((value: unknown) => Object(value), {
    keys: Object.keys,
    values: Object.values,
    entries: Object.entries,
  }),
  String,
  isFinite,
  isNaN,
  parseFloat,
  parseInt,
});

/** Names that lead from any value to the function constructor, or to what all objects share. */
const GUARDED = new Set<PropertyKey>(['constructor', 'prototype', '__proto__']);

/** Records may hold data under the guarded names; functions and what classes share are out of reach. */
function isWithinReach(object: unknown, key: PropertyKey): boolean {
  if (!GUARDED.has(key)) return true;
  if (typeof object === 'function' || !Object.hasOwn(Object(object), key)) return false;
  return typeof (object as Values)[key] !== 'function';
}

function fail(message: string, place?: Place): never {
  const where = place ? ` at character ${place.index + 1} in expression "${place.expression}"` : '';
  throw new TypeError(message + where);
}

function findHolder(name: string, scopes: Scopes): Values | undefined {
  for (const scope of scopes) {
    const record = Object(scope);
    if (name in record && isWithinReach(record, name)) return record;
  }
  return Object.hasOwn(GLOBALS, name) ? GLOBALS : undefined;
}

/** The record in which a name is found. */
function resolveName({ name, place }: IdentifierNode, scopes: Scopes): Values {
  return findHolder(name, scopes) ?? fail(`${name} is not defined`, place);
}

/** The key of a member, once it may be used on the object. */
function resolveKey(object: unknown, { property, place }: MemberNode, scopes: Scopes): PropertyKey {
  const value = evaluateNode(property, scopes);
  // An object or a function is turned into text only once, for it could give another text after the check.
  const key = typeof value === 'number' || typeof value === 'symbol' ? value : String(value);
  if (object == null) fail(`Can't access "${String(key)}" of ${object}`, place);
  if (!isWithinReach(object, key)) fail(`"${String(key)}" is out of reach of expressions`, place);
  return key;
}

function readMember(object: unknown, member: MemberNode, scopes: Scopes): unknown {
  if (object == null && member.optional) return undefined;
  return (object as Values)[resolveKey(object, member, scopes)];
}

function call(node: CallNode, scopes: Scopes): unknown {
  const { callee } = node;
  let receiver: unknown;
  let target: unknown;
  if (callee.type === NODE.MEMBER) {
    receiver = evaluateNode(callee.object, scopes);
    target = readMember(receiver, callee, scopes);
  } else if (callee.type === NODE.IDENTIFIER) {
    receiver = resolveName(callee, scopes);
    target = (receiver as Values)[callee.name];
  } else {
    target = evaluateNode(callee, scopes);
  }
  if (target == null && node.optional) return undefined;
  if (typeof target !== 'function') fail('Not a function', node.place);
  const values = listValues(node.arguments, scopes);
  return node.construct ? Reflect.construct(target, values) : Reflect.apply(target, receiver, values);
}

function isSpread(node: ExpressionNode): node is UnaryNode {
  return node.type === NODE.UNARY && node.operator === '...';
}

function listValues(nodes: ExpressionNode[], scopes: Scopes): unknown[] {
  const values: unknown[] = [];
  for (const node of nodes) {
    if (isSpread(node)) values.push(...(evaluateNode(node.argument, scopes) as unknown[]));
    else values.push(evaluateNode(node, scopes));
  }
  return values;
}

function makeRecord({ properties }: ObjectNode, scopes: Scopes): Values {
  const record: Values = {};
  for (const { key, value } of properties) {
    if (isSpread(value)) Object.assign(record, evaluateNode(value.argument, scopes));
    else
      record[typeof key === 'string' ? key : String(evaluateNode(key, scopes))] = evaluateNode(value, scopes);
  }
  return record;
}

function makeFunction({ parameters, statements, result }: FunctionNode, scopes: Scopes): Function {
  return (...values: unknown[]) => {
    const own = Object.fromEntries(parameters.map((name, index) => [name, values[index]]));
    const inner = [own, ...scopes];
    for (const statement of statements) evaluateNode(statement, inner);
    return result && evaluateNode(result, inner);
  };
}

function assign({ target, value }: AssignmentNode, scopes: Scopes): unknown {
  const isName = target.type === NODE.IDENTIFIER;
  const object = isName ? resolveName(target, scopes) : evaluateNode(target.object, scopes);
  const key = isName ? target.name : resolveKey(object, target, scopes);
  const assigned = evaluateNode(value, scopes);
  (object as Values)[key] = assigned;
  return assigned;
}

function joinLogically({ operator, left, right }: LogicalNode, scopes: Scopes): unknown {
  const value = evaluateNode(left, scopes);
  if (operator === '&&') return value && evaluateNode(right, scopes);
  if (operator === '||') return value || evaluateNode(right, scopes);
  return value ?? evaluateNode(right, scopes);
}

function applyUnary({ operator, argument }: UnaryNode, scopes: Scopes): unknown {
  if (operator === 'typeof' && argument.type === NODE.IDENTIFIER && !findHolder(argument.name, scopes)) {
    return 'undefined';
  }
  const value = evaluateNode(argument, scopes);
  switch (operator) {
    case '!':
      return !value;
    case '-':
      return -(value as number);
    case '+':
      return +(value as number);
    case '~':
      return ~(value as number);
    case 'typeof':
      return typeof value;
    default:
      return undefined;
  }
}

/** The value of an expression tree. */
export function evaluateNode(node: ExpressionNode, scopes: Scopes): unknown {
  switch (node.type) {
    case NODE.IDENTIFIER:
      return resolveName(node, scopes)[node.name];
    case NODE.LITERAL:
      return node.value;
    case NODE.MEMBER:
      return readMember(evaluateNode(node.object, scopes), node, scopes);
    case NODE.CALL:
      return call(node, scopes);
    case NODE.CONDITIONAL:
      return evaluateNode(evaluateNode(node.test, scopes) ? node.consequent : node.alternate, scopes);
    case NODE.ARRAY:
      return listValues(node.elements, scopes);
    case NODE.OBJECT:
      return makeRecord(node, scopes);
    case NODE.LOGICAL:
      return joinLogically(node, scopes);
    case NODE.BINARY:
      return node.operate(evaluateNode(node.left, scopes), evaluateNode(node.right, scopes));
    case NODE.UNARY:
      return applyUnary(node, scopes);
    case NODE.FUNCTION:
      return makeFunction(node, scopes);
    case NODE.ASSIGNMENT:
      return assign(node, scopes);
  }
}

/** What `Config.setExpressionEvaluator` takes on pages whose policy forbids to compile text. */
export const safeEvaluatorFactory: ExpressionEvaluatorFactory = {
  /** An error tells the place in the expression; `nameExpression` adds the expression's text. */
  createEvaluator(expression) {
    const node = parseExpression(expression);
    return { evaluate: (scopes) => evaluateNode(node, scopes) };
  },
};
