/** The letter groups of date patterns: what they show, and how they are read. */

/** A field of a date or time that a typed number or name sets. */
export type DateField =
  | 'year'
  | 'month'
  | 'date'
  | 'weekday'
  | 'hours'
  | 'minutes'
  | 'seconds'
  | 'milliseconds'
  | 'dayPeriod'
  | 'timeZone'
  | 'era';

export interface DateToken {
  /** The part of the platform's formatted date that the group shows. Offsets and zone ids are none. */
  part?: Intl.DateTimeFormatPartTypes;
  /** What the platform's formatter needs to be asked for. */
  options: Intl.DateTimeFormatOptions;
  field: DateField;
  /** Matches the group in a typed text. */
  expression: string;
  /** The limits of a typed number, as people know them: hours from 1 to 12. */
  range?: [low: number, high: number];
}

const NUMBER = String.raw`(\d{1,2})`;
/** Some languages number their months: "tháng 5". */
const NAME = '(.+?)';
const OFFSET = String.raw`(Z|[+-]\d{1,2}(?::?\d{2})?)`;

function number(
  field: DateField,
  part: Intl.DateTimeFormatPartTypes,
  options: Intl.DateTimeFormatOptions,
  range: [number, number],
  expression = NUMBER,
): DateToken {
  return { field, part, options, expression, range };
}

function name(
  field: DateField,
  part: Intl.DateTimeFormatPartTypes,
  options: Intl.DateTimeFormatOptions,
): DateToken {
  return { field, part, options, expression: NAME };
}

function hour(hourCycle: 'h11' | 'h12' | 'h23' | 'h24', digits: 'numeric' | '2-digit'): DateToken {
  const ranges: Record<string, [number, number]> = { h11: [0, 11], h12: [1, 12], h23: [0, 23], h24: [1, 24] };
  return number('hours', 'hour', { hour: digits, hourCycle }, ranges[hourCycle]);
}

function zone(options: Intl.DateTimeFormatOptions, expression: string): DateToken {
  const part = options.timeZoneName && 'timeZoneName';
  return { field: 'timeZone', part: part || undefined, options, expression };
}

const year = (digits: 'numeric' | '2-digit') =>
  number('year', 'year', { year: digits }, [0, 9999], String.raw`(\d{1,4})`);
const fraction = (digits: 1 | 2 | 3) =>
  number(
    'milliseconds',
    'fractionalSecond',
    { fractionalSecondDigits: digits },
    [0, 999],
    String.raw`(\d{1,3})`,
  );
const weekday = (width: 'short' | 'long' | 'narrow') => name('weekday', 'weekday', { weekday: width });
const month = (width: 'short' | 'long' | 'narrow') => name('month', 'month', { month: width });
const monthNumber = (digits: 'numeric' | '2-digit') => number('month', 'month', { month: digits }, [1, 12]);
const era = (width: 'short' | 'long' | 'narrow') => name('era', 'era', { era: width });
const ZONE_NAME = String.raw`([^\d]+(?:[+-]\d{1,2}(?:[:.]?\d{2})?)?)`;

export const _PROPERTIES_MAP: ReadonlyMap<string, DateToken> = new Map([
  ...['G', 'GG', 'GGG'].map((letters): [string, DateToken] => [letters, era('short')]),
  ['GGGG', era('long')],
  ['GGGGG', era('narrow')],
  ['y', year('numeric')],
  ['yy', year('2-digit')],
  ['yyyy', year('numeric')],
  ['M', monthNumber('numeric')],
  ['MM', monthNumber('2-digit')],
  ['MMM', month('short')],
  ['MMMM', month('long')],
  ['MMMMM', month('narrow')],
  ['L', monthNumber('numeric')],
  ['LL', monthNumber('2-digit')],
  ['LLL', month('short')],
  ['LLLL', month('long')],
  ['LLLLL', month('narrow')],
  ...['E', 'EE', 'EEE', 'ccc'].map((letters): [string, DateToken] => [letters, weekday('short')]),
  ...['EEEE', 'cccc'].map((letters): [string, DateToken] => [letters, weekday('long')]),
  ...['EEEEE', 'ccccc'].map((letters): [string, DateToken] => [letters, weekday('narrow')]),
  ['d', number('date', 'day', { day: 'numeric' }, [1, 31])],
  ['dd', number('date', 'day', { day: '2-digit' }, [1, 31])],
  ['a', name('dayPeriod', 'dayPeriod', {})],
  ['h', hour('h12', 'numeric')],
  ['hh', hour('h12', '2-digit')],
  ['H', hour('h23', 'numeric')],
  ['HH', hour('h23', '2-digit')],
  ['k', hour('h24', 'numeric')],
  ['kk', hour('h24', '2-digit')],
  ['K', hour('h11', 'numeric')],
  ['KK', hour('h11', '2-digit')],
  ['m', number('minutes', 'minute', { minute: 'numeric' }, [0, 59])],
  ['mm', number('minutes', 'minute', { minute: '2-digit' }, [0, 59])],
  ['s', number('seconds', 'second', { second: 'numeric' }, [0, 59])],
  ['ss', number('seconds', 'second', { second: '2-digit' }, [0, 59])],
  ['S', fraction(1)],
  ['SS', fraction(2)],
  ['SSS', fraction(3)],
  ...['z', 'zz', 'zzz'].map((letters): [string, DateToken] => [
    letters,
    zone({ timeZoneName: 'short' }, ZONE_NAME),
  ]),
  ['zzzz', zone({ timeZoneName: 'long' }, ZONE_NAME)],
  ...['X', 'XX', 'XXX', 'Z', 'ZZ', 'ZZZ'].map((letters): [string, DateToken] => [letters, zone({}, OFFSET)]),
  ['VV', zone({}, String.raw`([A-Za-z]+(?:[/_+-]\w+)*)`)],
]);

/** Each run of one letter is a group; whether it is a known one tells the table. */
export const _TOKEN_REGEXP = /([A-Za-z])\1*/g;

/** Characters that have a meaning in regular expressions. */
export const _ESCAPE_REGEXP = /[\\^$.*+?|[\](){}]/g;

export const _LOCAL = 'local';

/** Where the platform and people divide the afternoon further, and the words for its parts. */
export const _zh_tw_locales = [
  'zh-Hant',
  'zh-Hant-TW',
  'zh-Hant-HK',
  'zh-Hant-MO',
  'zh-TW',
  'zh-HK',
  'zh-MO',
];
export const _zh_tw_pm_symbols = ['中午', '下午', '晚上'];

/** A piece of a pattern: a letter group, or text that stands for itself. */
export type PatternPiece = { token: string; literal?: undefined } | { literal: string; token?: undefined };

/**
 * Cuts a pattern into its pieces. Letters between single quotes are text, and a backslash makes text of the sign
 * behind it.
 */
export function cutPattern(pattern: string): PatternPiece[] {
  const pieces: PatternPiece[] = [];
  const addLiteral = (text: string) => {
    const last = pieces.at(-1);
    if (last?.literal !== undefined) last.literal += text;
    else pieces.push({ literal: text });
  };
  let isQuoted = false;
  for (const [piece, escaped] of pattern.matchAll(/\\([\s\S])|([A-Za-z])\2*|[\s\S]/g)) {
    if (escaped !== undefined) addLiteral(escaped);
    else if (piece === "'") isQuoted = !isQuoted;
    else if (!isQuoted && /^[A-Za-z]/.test(piece)) pieces.push({ token: piece });
    else addLiteral(piece);
  }
  return pieces;
}
