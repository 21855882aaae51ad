import { findPart } from './number-symbols';

interface DigitalScale {
  /** What comes before "byte" or "bit" in the name of the unit. */
  prefix: string;
  size: number;
}

const SCALES: DigitalScale[] = [
  { prefix: 'tera', size: 1024 ** 4 },
  { prefix: 'giga', size: 1024 ** 3 },
  { prefix: 'mega', size: 1024 ** 2 },
  { prefix: 'kilo', size: 1024 },
  { prefix: '', size: 1 },
];

/** The largest scale that a number of bytes or bits fills. */
export function findDigitalScale(count: number): DigitalScale {
  return SCALES.find(({ size }) => count >= size) ?? SCALES[SCALES.length - 1];
}

export function getUnitOptions({ prefix }: DigitalScale, unit: string | undefined): Intl.NumberFormatOptions {
  return { style: 'unit', unit: `${prefix}${unit}`, unitDisplay: 'narrow' };
}

// In many languages the word depends on the count; these between them call for every form.
const COUNTS = [0.5, 1, 2, 5, 11];
const WIDTHS = ['narrow', 'long'] as const;

/**
 * The sizes of a unit by their signs and names in the locale, such as "MB" and "megabytes"; longer ones first, since
 * "kB" ends with "B".
 */
export function getUnitSizes(locale: string, unit: string | undefined): [sign: string, size: number][] {
  const sizes = new Map<string, number>();
  for (const scale of SCALES) {
    for (const unitDisplay of WIDTHS) {
      const options = { ...getUnitOptions(scale, unit), unitDisplay };
      for (const count of COUNTS) sizes.set(findPart(locale, options, count, 'unit') ?? '', scale.size);
    }
  }
  return [...sizes].sort(([sign1], [sign2]) => sign2.length - sign1.length);
}
