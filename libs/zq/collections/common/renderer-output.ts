/** Puts into an element what a renderer gave: a node, a text, a record of one of them, or nothing. */
export function insertOutput(element: Element, output: unknown): void {
  const inserted = (output as { insert?: unknown } | null)?.insert ?? output;
  if (inserted instanceof Node || typeof inserted === 'string') element.append(inserted);
}
