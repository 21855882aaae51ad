let lastNumber = 0;

/** An id that nothing else on the page has. */
export function getUniqueId(prefix: string): string {
  lastNumber += 1;
  return `${prefix}_lumo${lastNumber}`;
}
