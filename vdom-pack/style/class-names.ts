/** The class list of an element: the names given, without those that are false, absent or empty. */
export function classNames(names: readonly (string | false | null | undefined)[]): string {
  return names.filter(Boolean).join(' ');
}
