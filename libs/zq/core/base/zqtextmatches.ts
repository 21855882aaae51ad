/**
 * Cuts a text where a term occurs in it, in capitals or not: every second part is an occurrence. The term stands for
 * itself, whatever characters it has.
 */
export function splitAtMatches(text: string, term: string): string[] {
  if (term === '') return [text];
  const pattern = term.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&').replace(/[iıİ]/gi, '[iıİ]');
  return text.split(new RegExp(`(${pattern})`, 'gi'));
}

/**
 * Texts that differ only in their capitals are the same in this form. So are the Turkish "İ" and "ı" and the letters that
 * people type for them.
 */
export function toCapitals(text: unknown): string {
  // The signs for ohm and its like share only their small letters with the alphabet.
  return String(text).toLowerCase().toUpperCase().replaceAll('I\u0307', 'I');
}
