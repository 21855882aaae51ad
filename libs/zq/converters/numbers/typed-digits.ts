import type { NumberSettings } from './number-settings';

const DECIMAL_SIGNS = ['.', ','];
const GROUP_SIGNS = [' ', '.', ',', "'"];

/** How locales group digits: by threes, and in India by twos beyond the first three. */
const USUAL_SIZES = [
  [3, 3],
  [3, 2],
];

/**
 * Reads digits with separators between them, and takes none for what it can't be: where points separate groups, "1.500"
 * is a thousand and more, but neither "1.5" nor "0.125" is.
 */
export class DigitReader {
  readonly #groups: RegExp[];

  constructor(
    private readonly decimal: string,
    private readonly group: string,
    { groupSizes, digits }: NumberSettings,
  ) {
    // Only where leading zeros are written does a group begin with one.
    const first = (digits.minimumIntegerDigits ?? 1) > 3 ? '' : '(?!0)';
    this.#groups = [...USUAL_SIZES, ...(groupSizes ? [groupSizes] : [])].map(
      ([nearest, others]) =>
        new RegExp(`^${first}\\d{1,${Math.max(nearest, others)}}(?:_\\d{${others}})*_\\d{${nearest}}$`),
    );
  }

  /** A plain decimal number, as the locale writes it or at least with a decimal point. */
  read(text: string): string | undefined {
    // A blank is nothing but a group's sign, and a point that separates no groups nothing but a decimal one.
    for (const decimal of new Set([this.decimal, '.'])) {
      if (decimal === this.group) continue;
      const plain = this.#readWith(decimal, this.group, text) ?? this.#readWith(decimal, ' ', text);
      if (plain !== undefined) return plain;
    }
    return undefined;
  }

  /** A plain decimal number, also as other locales write it if it can be only one. */
  readAny(text: string): string | undefined {
    const own = this.read(text);
    if (own !== undefined) return own;
    const readings = DECIMAL_SIGNS.flatMap((decimal) =>
      GROUP_SIGNS.map((group) => (group === decimal ? undefined : this.#readWith(decimal, group, text))),
    );
    const [reading, ...others] = new Set(readings.filter((plain) => plain !== undefined));
    return others.length === 0 ? reading : undefined;
  }

  #readWith(decimal: string, group: string, text: string): string | undefined {
    const [integer, fraction = '', ...rest] = text.split(decimal);
    const marked = integer.replaceAll(group, '_');
    const isWhole = /^\d*$/.test(integer) || this.#groups.some((groups) => groups.test(marked));
    if (!isWhole || !/^\d*$/.test(fraction) || rest.length > 0) return undefined;
    return `${marked.replaceAll('_', '')}.${fraction}`;
  }
}
