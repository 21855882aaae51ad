/** The pixels of a style length such as "12.5px" or 12.5; 0 for what is no length, such as "auto". */
export function getCSSLengthAsFloat(length?: string | number | null): number {
  return Number.parseFloat(String(length)) || 0;
}

/** The whole pixels of a style length. */
export function getCSSLengthAsInt(length?: string | number | null): number {
  return Math.trunc(getCSSLengthAsFloat(length));
}

/** The milliseconds of a style time such as "0.3s", "300ms" or 300; 0 for what is no time. */
export function getCSSTimeUnitAsMillis(time?: string | number | null): number {
  const text = String(time).trim();
  const amount = Number.parseFloat(text) || 0;
  if (!Number.isNaN(Number(text))) return Math.trunc(amount);
  const [, unit] = /\d(m?s)$/.exec(text) ?? [];
  if (!unit) return 0;
  return unit === 's' ? amount * 1000 : amount;
}
