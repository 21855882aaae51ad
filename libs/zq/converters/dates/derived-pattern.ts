import type { CalendarNames } from './zqcalendarutils';

/** Early in a month and a minute, and in some of these hours before ten: what is padded shows its zeros. */
const SAMPLES = [1, 9, 17].map((hour) => Date.UTC(2003, 3, 5, hour, 8, 9, 10));

const HOURS: Record<string, string> = { h11: 'K', h12: 'h', h23: 'H', h24: 'k' };

/** The letters for a name, by its width. */
function nameToken(letter: string, name: string, forms: CalendarNames['months']): string {
  const isWidth = (width: 'wide' | 'abbreviated') =>
    [forms.format, forms['stand-alone']].some((names) => Object.values(names[width]).includes(name));
  if (isWidth('wide')) return letter.repeat(4);
  return isWidth('abbreviated') ? letter.repeat(3) : letter.repeat(5);
}

function quote(text: string): string {
  const escaped = text.replace(/[\\']/g, '\\$&');
  return /[A-Za-z]/.test(text) ? `'${escaped}'` : escaped;
}

/** The pattern by which the platform's formatter writes dates, so that typed ones can be read by it. */
export function derivePattern(formatter: Intl.DateTimeFormat, calendar: CalendarNames): string {
  const { hourCycle = 'h23' } = formatter.resolvedOptions() as { hourCycle?: string };
  const samples = SAMPLES.map((time) => formatter.formatToParts(time));
  const isNumber = (value: string) => /^\p{Nd}+$/u.test(value);
  return samples[0]
    .map(({ type, value }, i) => {
      const width = Math.min(...samples.map((parts) => parts[i]?.value.length ?? 2), 2);
      switch (type) {
        case 'year':
          return value.length === 2 ? 'yy' : 'y';
        case 'month':
          return isNumber(value) ? 'M'.repeat(width) : nameToken('M', value, calendar.months);
        case 'weekday':
          return nameToken('E', value, calendar.days);
        case 'day':
          return 'd'.repeat(width);
        case 'hour':
          return HOURS[hourCycle].repeat(width);
        case 'minute':
          return 'm'.repeat(width);
        case 'second':
          return 's'.repeat(width);
        case 'fractionalSecond':
          return 'S'.repeat(value.length);
        case 'dayPeriod':
          return 'a';
        case 'era':
          return 'G';
        case 'timeZoneName':
          return 'z';
        default:
          return quote(value);
      }
    })
    .join('');
}
