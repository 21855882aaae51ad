/** What people see of a value: the date and time on the clocks of the zone in which its converter shows it. */
import type { ConverterInstance } from 'zqs/zqconverter';
import { IntlConverterUtils, KesI18nUtils } from 'zqs/zqconverterutils-i18n';
import { Logger } from 'zqs/zqlogger';

const { toShownClock } = IntlConverterUtils;

/** A date and time without a zone, such as "2024-05-14T09:30:00". */
export type Clock = string;

export function getPresentClock(converter: ConverterInstance): Clock {
  return toShownClock(new Date().toISOString(), converter);
}

/** The date and time that the user sees of a value. A time alone is one of today. */
export function findShownClock(value: unknown, converter: ConverterInstance): Clock | undefined {
  if (!value) return undefined;
  try {
    const shown = toShownClock(String(value), converter);
    const [today] = getPresentClock(converter).split('T');
    return KesI18nUtils.normalizeIsoString(shown.startsWith('T') ? today + shown : shown);
  } catch {
    Logger.info('The value of the InputDate element should be an ISOString, please use a valid ISOString');
    return undefined;
  }
}

/** The same, or today at midnight where there is nothing to see. */
export function getShownClock(value: unknown, converter: ConverterInstance): Clock {
  return findShownClock(value, converter) ?? `${getPresentClock(converter).split('T')[0]}T00:00:00`;
}
