export interface BinaryOperator {
  /** The operator with the higher one takes the value between them. */
  precedence: number;
  /** Absent for the operators that may leave their right side alone. */
  operate?(left: unknown, right: unknown): unknown;
}

/** Typed for numbers, though the language lets most of these work on every value. */
function define(precedence: number, operate: (left: number, right: number) => unknown): BinaryOperator {
  return { precedence, operate: operate as BinaryOperator['operate'] };
}

export const BINARY_OPERATORS = new Map<string, BinaryOperator>([
  ['??', { precedence: 1 }],
  ['||', { precedence: 2 }],
  ['&&', { precedence: 3 }],
  ['|', define(4, (left, right) => left | right)],
  ['^', define(5, (left, right) => left ^ right)],
  ['&', define(6, (left, right) => left & right)],
  // biome-ignore lint/suspicious/noDoubleEquals: the author of the expression chose it
  ['==', define(7, (left, right) => left == right)],
  // biome-ignore lint/suspicious/noDoubleEquals: the author of the expression chose it
  ['!=', define(7, (left, right) => left != right)],
  ['===', define(7, (left, right) => left === right)],
  ['!==', define(7, (left, right) => left !== right)],
  ['<', define(8, (left, right) => left < right)],
  ['<=', define(8, (left, right) => left <= right)],
  ['>', define(8, (left, right) => left > right)],
  ['>=', define(8, (left, right) => left >= right)],
  ['in', { precedence: 8, operate: (left, right) => (left as string) in (right as object) }],
  ['instanceof', { precedence: 8, operate: (left, right) => left instanceof (right as Function) }],
  ['<<', define(9, (left, right) => left << right)],
  ['>>', define(9, (left, right) => left >> right)],
  ['>>>', define(9, (left, right) => left >>> right)],
  ['+', define(10, (left, right) => left + right)],
  ['-', define(10, (left, right) => left - right)],
  ['*', define(11, (left, right) => left * right)],
  ['/', define(11, (left, right) => left / right)],
  ['%', define(11, (left, right) => left % right)],
]);
