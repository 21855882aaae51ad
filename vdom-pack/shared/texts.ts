/**
 * Small stateless checks and conversions for text. Emptiness is a matter of length alone, so
 * spaces count as content until trimmed.
 */
export function isString(value: unknown): value is string {
  return typeof value === 'string' || value instanceof String;
}

export function isEmpty(text: string): boolean {
  return text.length === 0;
}

export function isEmptyOrUndefined(text: string | null | undefined): boolean {
  return text === null || text === undefined || isEmpty(text);
}

export function trim(text: string): string {
  return text.trim();
}

/** The same number for the same text, from the range of 32 bits. */
export function hashCode(text: string): number {
  let hash = 0;
  // Cutting to signed 32 bits at each step allows negative results; "ab" gives 31 * 97 + 98 =
  // 3105.
  for (let index = 0; index < text.length; index++) hash = (31 * hash + text.charCodeAt(index)) | 0;
  return hash;
}
