import { Config } from 'zqs/zqconfig';
import App from '../../app';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

export interface Period {
  /** Milliseconds. */
  span: number;
  /** The key of what the time is called at which it begins. */
  start: string;
  unit?: 'hour' | 'day' | 'week';
}

export const LIVE = 'LIVE';

/** How far back the sensors are shown, by the value of the choice. */
export const PERIODS: Record<string, Period> = {
  [LIVE]: { span: 15 * MINUTE, start: 'quarterHourAgo' },
  HOUR: { span: HOUR, start: 'hourAgo', unit: 'hour' },
  DAY: { span: DAY, start: 'dayAgo', unit: 'day' },
  WEEK: { span: 7 * DAY, start: 'weekAgo', unit: 'week' },
};

export function getPeriodChoices(): { value: string; label: string }[] {
  return Object.entries(PERIODS).map(([value, { unit }]) => ({
    value,
    label: unit ? writeOne(unit) : App.getTranslatedText('live'),
  }));
}

function writeOne(unit: string): string {
  const format = new Intl.NumberFormat(Config.getLocale(), { style: 'unit', unit, unitDisplay: 'long' });
  return format.format(1);
}
