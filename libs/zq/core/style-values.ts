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
  const [, amount, unit] = /^\s*(-?[\d.]*\d)(ms\b|s\b|$)/.exec(String(time)) ?? [];
  if (!amount) return 0;
  if (unit === '') return Math.trunc(Number(amount));
  return unit === 's' ? Number(amount) * 1000 : Number(amount);
}
