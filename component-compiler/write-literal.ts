/**
 * The source text of plain data: texts, numbers, booleans, null, lists and records. Everything that the tools put into
 * generated code passes here, so that no text can become code. What is undefined is left out.
 */
export function writeLiteral(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(writeLiteral).join(',')}]`;
  if (value === null || typeof value !== 'object') return JSON.stringify(value) ?? 'undefined';
  const members = Object.entries(value).filter(([, member]) => member !== undefined);
  return `{${members.map(([key, member]) => `${writeKey(key)}:${writeLiteral(member)}`).join(',')}}`;
}

/** A member's name in a record. Without brackets "__proto__" would set the record's prototype. */
export function writeKey(key: string): string {
  return key === '__proto__' ? '["__proto__"]' : JSON.stringify(key);
}
