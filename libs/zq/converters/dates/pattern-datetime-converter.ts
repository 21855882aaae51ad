/*
 * Turns an ISO string into text laid out by a pattern of letters. The constructor cuts the pattern
 * into pieces and merges the formatter options of its tokens for the base class. To format, the
 * value is first read as the parts of a clock; then the pieces are walked in order, literals
 * copied and tokens written as padded numbers, names from the calendar or text for the time zone.
 */
import type { NameForms, NameWidth } from '../locale-bundle';
import { findInstant, getClockAt, getOffsetAt } from '../zones/zone-offsets';
import { type DateEngineOptions, fillParseOptions } from './date-options';
import { _PROPERTIES_MAP, cutPattern, type DateField, type PatternPiece } from './date-tokens';
import {
  getISOStrFormatInfo,
  type IsoFormatInfo,
  type IsoParts,
  padZeros,
  partsToUtc,
  writeIsoOffset,
} from './iso-strings';
import { NativeDateTimeConverter } from './native-datetime-converter';
import { _throwInvalidDateFormat } from './parse-errors';

/** The place of each number in the parts of an ISO string. */
const PLACES: Partial<Record<DateField, number>> = {
  year: 0,
  month: 1,
  date: 2,
  hours: 3,
  minutes: 4,
  seconds: 5,
  milliseconds: 6,
};

interface PatternOptions {
  opts: DateEngineOptions;
  formatTokens: PatternPiece[];
}

/**
 * The keys are those of the calendar utilities, where the wide names stand under "eraName", not
 * under "eraNames" as in the locale bundle.
 */
const ERA_NAMES = { abbreviated: 'eraAbbr', narrow: 'eraNarrow', wide: 'eraName' } as const;

/** The hour as the clock of a letter group counts it. */
function countHours(hours: number, letter: string): number {
  // Midnight is 12 under "h", 0 under "K" and 24 under "k"; 13 gives 1 under the first two.
  if (letter === 'h') return hours % 12 || 12;
  if (letter === 'K') return hours % 12;
  return letter === 'k' ? hours || 24 : hours;
}

function useTwelveHours({ token, literal }: PatternPiece): PatternPiece {
  // "HH" becomes "hh", so that 15 is written as "03"; "K" already counts to twelve and stays.
  return token === undefined ? { literal } : { token: token.replace(/[Hk]/g, 'h') };
}

function findWidth(token: string): NameWidth {
  if (token.length > 4) return 'narrow';
  return token.length === 4 ? 'wide' : 'abbreviated';
}

/** Writes dates in the order and with the text of a pattern. The names in it are the locale's. */
export class NativeDateTimePatternConverter extends NativeDateTimeConverter {
  readonly formatTokens: PatternPiece[];
  readonly timeZone: string;
  /** How months and weekdays are called: as within a date, or alone. */
  readonly #nameForm: keyof NameForms;

  constructor(options: DateEngineOptions & { pattern: string }) {
    const { opts, formatTokens } = NativeDateTimePatternConverter._processOptions(options);
    super(opts);
    this.pattern = options.pattern;
    this.formatTokens = formatTokens;
    this.timeZone = this.resOptions.timeZone;
    // Whether the tokens ask for a day decides the form, so a month beside a day can be inflected
    // differently from one without.
    this.#nameForm = opts.day ? 'format' : 'stand-alone';
  }

  /** What the platform's formatter is asked for: the pattern's fields, and only a few of the options. */
  static _processOptions(options: DateEngineOptions & { pattern: string }): PatternOptions {
    const { pattern, timeZone, hour12 } = options;
    const { opts, formatTokens } = NativeDateTimePatternConverter._getOptionsFromPattern(pattern);
    // Later entries win: the given zone and twelve-hour clock replace what the tokens asked for,
    // and the result of `fillParseOptions` comes last.
    return {
      opts: {
        ...opts,
        ...(timeZone && { timeZone }),
        ...(hour12 === true && { hour12 }),
        numberingSystem: 'latn',
        calendar: 'gregory',
        ...fillParseOptions(options),
      },
      formatTokens: hour12 === true ? formatTokens.map(useTwelveHours) : formatTokens,
    };
  }

  static _getOptionsFromPattern(pattern: string): PatternOptions {
    const formatTokens = cutPattern(pattern);
    // Literals and unknown tokens give undefined, which `Object.assign` skips. An unknown token is
    // thus refused when a date is written, not here.
    const options = formatTokens.map(({ token }) => token && _PROPERTIES_MAP.get(token)?.options);
    return { opts: Object.assign({}, ...options), formatTokens };
  }

  override format(isoString: string): string {
    const info = getISOStrFormatInfo(isoString);
    // A local value names no zone, so its parts are written as they stand; others are first moved
    // to the converter's zone.
    const clock =
      info.format === 'local'
        ? info.isoStrParts
        : getClockAt(findInstant(info, this.namedTimeZone), this.namedTimeZone);
    let text = '';
    for (const { token, literal } of this.formatTokens) text += literal ?? this.#write(token, clock, info);
    return text;
  }

  #write(token: string, clock: IsoParts, info: IsoFormatInfo): string {
    const { field, range } =
      _PROPERTIES_MAP.get(token) ?? _throwInvalidDateFormat(token, this.pattern!, this.resOptions);
    if (field === 'timeZone') return this.#writeTimeZone(token, findInstant(info, this.namedTimeZone));
    // Fields without a place, such as the weekday, give undefined here, so their tokens must have
    // no range and leave at the next line.
    const number = clock[PLACES[field]!];
    if (!range) return this.#findName(field, findWidth(token), clock);
    // Digits are cut, not rounded: 45 is padded to "045", of which "SS" keeps "04".
    if (field === 'milliseconds') return padZeros(number, 3).slice(0, token.length);
    if (field === 'hours') return padZeros(countHours(number, token[0]), token.length);
    return padZeros(token === 'yy' ? number % 100 : number, token.length);
  }

  #findName(field: DateField, width: NameWidth, clock: IsoParts): string {
    const { months, days, dayPeriods, eras } = this.calendar;
    const [year, month, , hours] = clock;
    switch (field) {
      case 'month':
        return months[this.#nameForm][width][month];
      case 'weekday':
        // Relies on the names running from Sunday to Saturday, as `getUTCDay` counts. The clock is
        // read as UTC, so the device's zone can't shift the day.
        return Object.values(days[this.#nameForm][width])[new Date(partsToUtc(clock)).getUTCDay()];
      case 'dayPeriod':
        return dayPeriods.format.wide[hours < 12 ? 'am' : 'pm'] ?? '';
      default:
        return eras[ERA_NAMES[width]][year > 0 ? 1 : 0];
    }
  }

  /** The zone's name for "z", its id for "VV" and its offset for all other letters. */
  #writeTimeZone(token: string, instant: number): string {
    if (token === 'VV') return this.timeZone;
    if (token.startsWith('z')) {
      const parts = this.intlFormatter.formatToParts(instant);
      return parts.find(({ type }) => type === 'timeZoneName')!.value;
    }
    const offset = getOffsetAt(instant, this.namedTimeZone);
    const text = writeIsoOffset(offset);
    if (token.startsWith('Z')) return offset === 0 ? '+0000' : text.replace(':', '');
    // "+02:00" becomes "+02" and "+05:30" becomes "+0530"; "XX" keeps the minutes even when they
    // are zero.
    if (token === 'X') return text.replace(/:00$/, '').replace(':', '');
    return token === 'XX' ? text.replace(':', '') : text;
  }
}
