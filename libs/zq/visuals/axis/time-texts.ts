/** How dates and times are written on axes, by locale: "en-us" or only a language. */

type DateOrder = 'DMY' | 'MDY' | 'YMD';

/** By locales before languages. Where both texts are empty, the clock has 24 hours. */
const HALF_DAYS = new Map<string, readonly [morning: string, afternoon: string]>([
  ['en-au', ['am', 'pm']],
  ['en-ie', ['am', 'pm']],
  ['en-ph', ['am', 'pm']],
  ['en-gb', ['', '']],
  ['en', ['AM', 'PM']],
  ['ar', ['\u0635', '\u0645']],
  ['el', ['πμ', 'μμ']],
  ['ko', ['오전', '오후']],
  ['zh', ['上午', '下午']],
]);

const YEAR_FIRST = ['fa', 'hu', 'ja', 'ko', 'lt', 'mn', 'zh'];
const MONTH_FIRST = ['en-us', 'en-ph'];
const HALF_DAY_FIRST = ['ko', 'zh'];

/** What stands behind the numbers of years and days. */
const YEAR_ENDINGS = new Map([
  ['ja', '年'],
  ['ko', '년'],
  ['zh', '年'],
]);
const DAY_ENDINGS = new Map([
  ['ja', '日'],
  ['ko', '일'],
  ['zh', '日'],
]);

/** The start of a text whose signs would otherwise follow the direction of those around them. */
const RTL_MARK = '\u200f';

function getLanguage(locale: string): string {
  return locale.slice(0, 2);
}

function getHalfDays(locale: string): readonly [morning: string, afternoon: string] {
  return HALF_DAYS.get(locale) ?? HALF_DAYS.get(getLanguage(locale)) ?? ['', ''];
}

export function getAMString(locale: string): string {
  return getHalfDays(locale)[0];
}

export function getPMString(locale: string): string {
  return getHalfDays(locale)[1];
}

function isAMPMBefore(locale: string): boolean {
  return HALF_DAY_FIRST.includes(getLanguage(locale));
}

export function getDMYOrder(locale: string): DateOrder {
  if (MONTH_FIRST.includes(locale)) return 'MDY';
  return YEAR_FIRST.includes(getLanguage(locale)) ? 'YMD' : 'DMY';
}

function getYearEnding(locale: string): string {
  return YEAR_ENDINGS.get(getLanguage(locale)) ?? '';
}

function getDayEnding(locale: string): string {
  return DAY_ENDINGS.get(getLanguage(locale)) ?? '';
}

function toTwoDigits(value: number): string {
  return String(value).padStart(2, '0');
}

/** @param monthNames twelve of them, or else months are written in English */
export function formatDate(
  date: Date,
  locale: string,
  monthNames: readonly string[],
  parts: { day?: boolean; month?: boolean; year?: boolean },
): string {
  const month = monthNames.length >= 12 ? monthNames[date.getMonth()] : date.toString().split(' ')[1];
  const texts: Record<string, string | false | undefined> = {
    D: parts.day && date.getDate() + getDayEnding(locale),
    M: parts.month && month,
    Y: parts.year && date.getFullYear() + getYearEnding(locale),
  };
  return [...getDMYOrder(locale)]
    .map((part) => texts[part])
    .filter(Boolean)
    .join(' ');
}

/** On a clock of twelve hours, minutes are left out where nobody asks for them and there are none. */
export function formatTime(
  date: Date,
  locale: string,
  isRtl: boolean,
  parts: { minutes?: boolean; seconds?: boolean } = {},
): string {
  const [morning, afternoon] = getHalfDays(locale);
  const isHalfDay = Boolean(morning && afternoon);
  const hours = date.getHours();
  const minutes = toTwoDigits(date.getMinutes());
  let text = isHalfDay ? String(hours % 12 || 12) : toTwoDigits(hours);
  if (!isHalfDay || parts.minutes || date.getMinutes() !== 0) text += `:${minutes}`;
  if (parts.seconds) text += `:${toTwoDigits(date.getSeconds())}`;
  if (isRtl) text = RTL_MARK + text;
  if (!isHalfDay) return text;
  const halfDay = hours < 12 ? morning : afternoon;
  return isAMPMBefore(locale) ? `${halfDay} ${text}` : `${text} ${halfDay}`;
}
