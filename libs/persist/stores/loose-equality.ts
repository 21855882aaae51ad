import type { Equality } from 'zqs/zqrowselector';

const TRUTH_VALUES = new Map<string, unknown>([
  ['true', true],
  ['false', false],
]);

/** The number or truth value that a text reads as. The empty text is none. */
function readText(text: string): unknown {
  const number = text.trim() === '' ? Number.NaN : Number(text);
  return Number.isNaN(number) ? TRUTH_VALUES.get(text) : number;
}

const toPlain = (value: unknown): unknown => value?.valueOf() ?? null;

/** Addresses give texts for everything, so a text is the same as the number or truth value that it reads as. */
export const LOOSE_EQUALITY: Equality = {
  isSame(value, operand) {
    const [plain, other] = [toPlain(value), toPlain(operand)];
    if (plain === other) return true;
    if (typeof plain === 'string') return typeof other !== 'string' && readText(plain) === other;
    return typeof other === 'string' && readText(other) === plain;
  },

  isOneOf(list) {
    const values = new Set(list.map(toPlain));
    const readings = new Set(list.map((value) => (typeof value === 'string' ? readText(value) : undefined)));
    return (value) => {
      const plain = toPlain(value);
      return (
        values.has(plain) || (typeof plain === 'string' ? values.has(readText(plain)) : readings.has(plain))
      );
    };
  },
};
