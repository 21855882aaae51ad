/** Writes short facts in one line. Those that are missing leave no gap. */
export function joinFacts(...facts: string[]): string {
  return facts.filter(Boolean).join(' · ');
}
