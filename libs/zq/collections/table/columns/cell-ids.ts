/** A signed 32-bit number that stands for a text. Different texts seldom have the same. */
export function hashText(text: string): number {
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(31, hash) + text.charCodeAt(i)) | 0;
  return hash;
}

/** The part of a cell's id that its row has in common. Keys of several fields count by all of them. */
export function hashKey(key: unknown): number {
  return hashText(typeof key === 'object' ? JSON.stringify(key) : String(key));
}
