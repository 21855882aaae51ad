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
  field: DateField;
  /** What the platform's formatter needs to be asked for. */
  options: Intl.DateTimeFormatOptions;
  /** Matches the group in a typed text. */
  expression: string;
  /** The limits of a typed number, as people know them: hours from 1 to 12. */
  range?: [low: number, high: number];
}

/** Some languages number their months: "tháng 5". */
const NAME = '(.+?)';
/** A zone behind it is no part of the name. */
const DAY_PERIOD = String.raw`((?:(?!\b(?:UTC|GMT|Z)\b).)+?)`;
/** With three digits, one is missing. */
const YEAR = String.raw`(\d{4}|\d{1,2})`;
const ZONE_NAME = String.raw`([^\d]+(?:[+-]\d{1,2}(?:[:.]?\d{2})?)?)`;
const ZONE_ID = String.raw`([A-Za-z]+(?:[/_+-]\w+)*)`;
const OFFSET = String.raw`(Z|[+-]\d{1,2}(?::?\d{2})?)`;

function number(
  field: DateField,
  options: Intl.DateTimeFormatOptions,
  range: [low: number, high: number],
  digits = 2,
): DateToken {
  return { field, options, range, expression: `(\\d{1,${digits}})` };
}

function name(field: DateField, options: Intl.DateTimeFormatOptions): DateToken {
  return { field, options, expression: NAME };
}

function zone(expression: string, options: Intl.DateTimeFormatOptions = {}): DateToken {
  return { field: 'timeZone', options, expression };
}

const TOKENS: [letterGroups: string, token: DateToken][] = [
  ['G GG GGG', name('era', { era: 'short' })],
  ['GGGG', name('era', { era: 'long' })],
  ['GGGGG', name('era', { era: 'narrow' })],
  ['y yyyy', { ...number('year', { year: 'numeric' }, [0, 9999]), expression: YEAR }],
  ['yy', { ...number('year', { year: '2-digit' }, [0, 9999]), expression: YEAR }],
  ['M L', number('month', { month: 'numeric' }, [1, 12])],
  ['MM LL', number('month', { month: '2-digit' }, [1, 12])],
  ['MMM LLL', name('month', { month: 'short' })],
  ['MMMM LLLL', name('month', { month: 'long' })],
  ['MMMMM LLLLL', name('month', { month: 'narrow' })],
  ['E EE EEE ccc', name('weekday', { weekday: 'short' })],
  ['EEEE cccc', name('weekday', { weekday: 'long' })],
  ['EEEEE ccccc', name('weekday', { weekday: 'narrow' })],
  ['d', number('date', { day: 'numeric' }, [1, 31])],
  ['dd', number('date', { day: '2-digit' }, [1, 31])],
  ['a', { ...name('dayPeriod', {}), expression: DAY_PERIOD }],
  ['h', number('hours', { hour: 'numeric', hourCycle: 'h12' }, [1, 12])],
  ['hh', number('hours', { hour: '2-digit', hourCycle: 'h12' }, [1, 12])],
  ['H', number('hours', { hour: 'numeric', hourCycle: 'h23' }, [0, 23])],
  ['HH', number('hours', { hour: '2-digit', hourCycle: 'h23' }, [0, 23])],
  ['k', number('hours', { hour: 'numeric', hourCycle: 'h24' }, [1, 24])],
  ['kk', number('hours', { hour: '2-digit', hourCycle: 'h24' }, [1, 24])],
  ['K', number('hours', { hour: 'numeric', hourCycle: 'h11' }, [0, 11])],
  ['KK', number('hours', { hour: '2-digit', hourCycle: 'h11' }, [0, 11])],
  ['m', number('minutes', { minute: 'numeric' }, [0, 59])],
  ['mm', number('minutes', { minute: '2-digit' }, [0, 59])],
  ['s', number('seconds', { second: 'numeric' }, [0, 59])],
  ['ss', number('seconds', { second: '2-digit' }, [0, 59])],
  ['S', number('milliseconds', { fractionalSecondDigits: 1 }, [0, 999], 3)],
  ['SS', number('milliseconds', { fractionalSecondDigits: 2 }, [0, 999], 3)],
  ['SSS', number('milliseconds', { fractionalSecondDigits: 3 }, [0, 999], 3)],
  ['z zz zzz', zone(ZONE_NAME, { timeZoneName: 'short' })],
  ['zzzz', zone(ZONE_NAME, { timeZoneName: 'long' })],
  ['X XX XXX Z ZZ ZZZ', zone(OFFSET)],
  ['VV', zone(ZONE_ID)],
];

export const _PROPERTIES_MAP: ReadonlyMap<string, DateToken> = new Map(
  TOKENS.flatMap(([letterGroups, token]) => letterGroups.split(' ').map((letters) => [letters, token])),
);

/** Each run of one letter is a group; whether it is a known one tells the table. */
export const _TOKEN_REGEXP = /(?<letter>[A-Za-z])\k<letter>*/g;

/** Characters that have a meaning in regular expressions. */
export const _ESCAPE_REGEXP = /[\\^$.*+?|[\](){}]/g;

export const _LOCAL = 'local';

/** Where the platform and people divide the halves of the day further, and the words for their parts. */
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
export const zh_tw_am_symbols = ['凌晨', '清晨', '早上', '上午'];

/** An escaped sign, a letter group or any other sign. */
const PIECE = new RegExp(String.raw`\\(.)|${_TOKEN_REGEXP.source}|.`, 'gsu');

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
  for (const [piece, escaped] of pattern.matchAll(PIECE)) {
    if (escaped !== undefined) addLiteral(escaped);
    else if (piece === "'") isQuoted = !isQuoted;
    else if (!isQuoted && /^[A-Za-z]/.test(piece)) pieces.push({ token: piece });
    else addLiteral(piece);
  }
  return pieces;
}
