import { getISOStrFormatInfo, partsToIsoString } from '../dates/iso-strings';
import { findInstant, getClockAt } from '../zones/zone-offsets';
import type { ConverterInstance } from '../zqconverter';

/** The zone in which the converter shows values; without one that of the device holds. */
export function getShownTimeZone(converter: ConverterInstance): string | undefined {
  return (converter.resolvedOptions?.() as { timeZone?: string } | undefined)?.timeZone;
}

/** The date and time that the user sees, whatever zone the string names: they may be of another day there. */
export function toShownClock(isoString: string, converter: ConverterInstance): string {
  const info = getISOStrFormatInfo(isoString);
  if (info.format === 'local') return isoString;
  return partsToIsoString(getClockAt(findInstant(info), getShownTimeZone(converter)));
}
