/** Reads arguments of the form "--name=value". Those without a value count as missing. */
export function readArguments(args: readonly string[]): Partial<Record<string, string>> {
  return Object.fromEntries(args.map((arg) => arg.match(/^--([^=]*)(?:=(.*))?$/s)?.slice(1) ?? []));
}
