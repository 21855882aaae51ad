/** The value itself, or what it gives when it is a function. */
export function readValue(value: unknown, context: unknown, ...args: unknown[]): unknown {
  return typeof value === 'function' ? value.apply(context, args) : value;
}
