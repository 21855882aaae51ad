import { withErrorInfo } from '../engine-error';

/** What stands around the digits of a number. */
export interface Affixes {
  positivePrefix: string;
  positiveSuffix: string;
  negativePrefix: string;
  negativeSuffix: string;
}

/** A number pattern, taken apart. */
export interface NumberPattern {
  /** As written, with quotes and the places of signs and currencies. */
  affixes: Affixes;
  minimumIntegerDigits: number;
  minimumFractionDigits: number;
  maximumFractionDigits: number;
  /** How many digits the group at the decimal point has, and each one before it. Absent without groups. */
  groupSizes?: [number, number];
  /** With an exponent that grows in ones, or in threes. */
  notation?: 'scientific' | 'engineering';
}

const SAMPLE = '#,##0.###';

const AFFIX = "((?:'[^']*'|[^'#0-9,.;@*])*)";
const INTEGER = '(?=[,.]*[#0])([#,]*[0,]*)';
const FRACTION = '(?:\\.(0*)(#*))?';
const NEGATIVE = `(?:;${AFFIX}[#0,.]+(?:E0)?${AFFIX})?`;
const PATTERN = new RegExp(`^${AFFIX}${INTEGER}${FRACTION}(E0)?${AFFIX}${NEGATIVE}$`);

function createPatternError(pattern: string): Error {
  const message =
    `Unexpected character(s) encountered in the pattern "${pattern}` +
    ` An example of a valid pattern is "${SAMPLE}".`;
  const parameters = { propertyName: 'pattern', propertyValue: pattern, propertyValueHint: SAMPLE };
  return withErrorInfo(new SyntaxError(message), 'optionValueInvalid', parameters);
}

/**
 * Reads a pattern of Unicode LDML: places for digits with groups, fraction and exponent between two affixes, and
 * after a semicolon the affixes of negative numbers.
 */
export function readPattern(pattern: string): NumberPattern {
  const match = PATTERN.exec(pattern);
  if (!match) throw createPatternError(pattern);
  const [, positivePrefix, integer, zeros = '', places = '', exponent, positiveSuffix] = match;
  const [negativePrefix = `-${positivePrefix}`, negativeSuffix = positiveSuffix] = match.slice(7);
  const [nearest, next = nearest, beyond] = integer.split(',').reverse();
  return {
    affixes: { positivePrefix, positiveSuffix, negativePrefix, negativeSuffix },
    minimumIntegerDigits: integer.replace(/[^0]/g, '').length,
    minimumFractionDigits: zeros.length,
    maximumFractionDigits: zeros.length + places.length,
    groupSizes: integer.includes(',')
      ? [nearest.length, (beyond === undefined ? nearest : next).length]
      : undefined,
    notation: exponent ? (integer.length > 1 ? 'engineering' : 'scientific') : undefined,
  };
}
