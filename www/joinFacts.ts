/** Writes short facts in one line. Those that are missing leave no gap, and the last word never stands alone below. */
export function joinFacts(...facts: string[]): string {
  return facts
    .filter(Boolean)
    .join(' · ')
    .replace(/ (?=\S+$)/, '\u00a0');
}
