/** In which order and form a converter writes the parts of a time. */
import { CalendarUtils } from 'zqs/zqcalendarutils';
import { Config } from 'zqs/zqconfig';
import type { ConverterInstance } from 'zqs/zqconverter';
import { cutPattern, type ResolvedDateOptions } from 'zqs/zqconverter-nativedatetime';
import type { WheelName } from './time-model';

/** Languages that are written from the right, but whose times read from the left. */
const SWAPPED = /^(ar|he)\b/;
const DEFAULT_PATTERN = 'HH:mm';
const WHEELS: Record<string, WheelName> = {
  h: 'hour',
  H: 'hour',
  k: 'hour',
  K: 'hour',
  m: 'minute',
  a: 'ampm',
};

interface TimeWheel {
  name: WheelName;
  /** Counted from the side where the times of the language begin. */
  place: number;
  format(value: number): string;
}

export interface TimeLayout {
  /** In the order in which they are read. */
  wheels: TimeWheel[];
  /** Whether the places count from the right. */
  isFromRight: boolean;
}

/** Cuts out what a pattern says of hours, minutes and halves of the day. */
function findTokens(pattern: string): string[] {
  const tokens = cutPattern(pattern).flatMap(({ token }) => (token && WHEELS[token[0]] ? [token] : []));
  // A part that stands there twice counts once.
  return tokens.filter((token, index) => {
    const isSame = (other: string) => WHEELS[other[0]] === WHEELS[token[0]];
    return tokens.findIndex(isSame) === index;
  });
}

/** The places of the wheels for a pattern such as "h:mm a". */
export function _getTimePositioning(pattern: string, locale: string): Partial<Record<WheelName, number>> {
  const places = Object.fromEntries(
    findTokens(pattern).map((token, place) => [WHEELS[token[0]], place]),
  ) as Partial<Record<WheelName, number>>;
  const { hour, minute } = places;
  const isSwapped = SWAPPED.test(locale) && hour !== undefined && minute !== undefined;
  return isSwapped ? { ...places, hour: minute, minute: hour } : places;
}

/** Hours as the clock of the letter counts them. */
function countHours(hours: number, letter: string): number {
  if (letter === 'h') return hours % 12 || 12;
  return letter === 'k' ? hours || 24 : hours;
}

function getFormat(token: string, hasHalves: boolean): (value: number) => string {
  const [letter] = token;
  if (letter === 'a') {
    const { am = '', pm = '' } = CalendarUtils.getCalendar(Config.getLocale(), 'gregory').dayPeriods.format
      .wide;
    return (value) => (value === 0 ? am : pm);
  }
  if (letter === 'm') return (value) => String(value).padStart(2, '0');
  // Without the half of the day, only a clock of 24 hours says which hour is meant.
  const clock = hasHalves || letter === 'k' ? letter : 'H';
  return (value) => String(countHours(value, clock)).padStart(token.length, '0');
}

export function getTimeLayout(converter: ConverterInstance): TimeLayout {
  const { patternFromOptions } = (converter.resolvedOptions?.() ?? {}) as Partial<ResolvedDateOptions>;
  const known = findTokens(patternFromOptions ?? '');
  const pattern = known.length > 0 ? patternFromOptions! : DEFAULT_PATTERN;
  const tokens = findTokens(pattern);
  const locale = Config.getLocale();
  const places = _getTimePositioning(pattern, locale);
  const hasHalves = tokens.includes('a');
  return {
    isFromRight: SWAPPED.test(locale),
    wheels: tokens.map((token) => {
      const name = WHEELS[token[0]];
      return { name, place: places[name]!, format: getFormat(token, hasHalves) };
    }),
  };
}
