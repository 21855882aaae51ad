/**
 * Cuts a text where a term occurs in it, in capitals or not: every second part is an occurrence. The term stands for
 * itself, whatever characters it has.
 */
export function splitAtMatches(text: string, term: string): string[] {
  if (term === '') return [text];
  const pattern = term.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return text.split(new RegExp(`(${pattern})`, 'gi'));
}
