import {
  type IsoFormatInfo,
  type IsoParts,
  padZeros,
  parseOffset,
  partsToLocalDate,
  partsToUtc,
  utcToParts,
} from '../dates/iso-strings';

/** What clocks show. Months count from 1, hours from 0. */
export interface WallClock {
  year: number;
  month: number;
  date: number;
  hours: number;
  minutes: number;
}

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** By time zone. */
const formatters = new Map<string, Intl.DateTimeFormat>();

function getFormatter(timeZone: string): Intl.DateTimeFormat {
  let formatter = formatters.get(timeZone);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat('en-US', {
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
      hourCycle: 'h23',
      timeZone,
    });
    formatters.set(timeZone, formatter);
  }
  return formatter;
}

/** Days between the clock changes of the world. Zones that agree on all of them differ for two days a year at most. */
const PROBES = [0, 2, 3, 6].map((month) => new Date(Date.UTC(2026, month, 15, 12)));

let deviceZone = { name: '', offsets: [] as number[] };

/**
 * The device's zone, which changes when it travels. Asking the platform costs far more than a look at some offsets.
 * Only those are sure to be new: in code that runs often, browsers keep the hours of a date from before the journey.
 */
export function getDeviceTimeZone(): string {
  const isKnown = PROBES.every((probe, i) => probe.getTimezoneOffset() === deviceZone.offsets[i]);
  if (!isKnown) {
    const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
    deviceZone = { name: timeZone, offsets: PROBES.map((probe) => probe.getTimezoneOffset()) };
  }
  return deviceZone.name;
}

/** What clocks of the zone show at an instant, given in milliseconds since the epoch. */
function _applyTimezoneToDate(instant: number, timeZone: string): WallClock {
  // Such as "05/14/2024, 15:45".
  const text = getFormatter(timeZone).format(instant);
  return {
    year: Number(text.slice(6, -7)),
    month: Number(text.slice(0, 2)),
    date: Number(text.slice(3, 5)),
    hours: Number(text.slice(-5, -3)),
    minutes: Number(text.slice(-2)),
  };
}

function askOffsetAt(instant: number, timeZone: string): number {
  const { year, month, date, hours, minutes } = _applyTimezoneToDate(instant, timeZone);
  return partsToUtc([year, month, date, hours, minutes]) / MINUTE - Math.floor(instant / MINUTE);
}

/** Until then the clocks of some zones were off by seconds. */
const FIRST_EVEN_DAY = Date.UTC(1973, 0, 1) / DAY;
const MAX_KNOWN_DAYS = 10_000;

/** By time zone, the offsets of days counted from the epoch; null for those on which the clocks change. */
const knownDays = new Map<string, Map<number, number | null>>();

function getOffsetOfDay(day: number, timeZone: string): number | null {
  let days = knownDays.get(timeZone);
  if (!days || days.size >= MAX_KNOWN_DAYS) {
    days = new Map();
    knownDays.set(timeZone, days);
  }
  let offset = days.get(day);
  if (offset === undefined) {
    const start = askOffsetAt(day * DAY, timeZone);
    offset = start === askOffsetAt((day + 1) * DAY - MINUTE, timeZone) ? start : null;
    days.set(day, offset);
  }
  return offset;
}

/**
 * Minutes east of UTC at an instant, given in milliseconds since the epoch.
 * @param timeZone the device's own when absent
 */
export function getOffsetAt(instant: number, timeZone?: string): number {
  if (!timeZone) return -new Date(instant).getTimezoneOffset();
  const day = Math.floor(instant / DAY);
  const known = day >= FIRST_EVEN_DAY ? getOffsetOfDay(day, timeZone) : null;
  return known ?? askOffsetAt(instant, timeZone);
}

/**
 * What clocks of the zone show at an instant, given in milliseconds since the epoch.
 * @param timeZone the device's own when absent
 */
export function getClockAt(instant: number, timeZone?: string): IsoParts {
  return utcToParts(instant + getOffsetAt(instant, timeZone) * MINUTE);
}

/**
 * The instant at which clocks of the zone show the parts. A time that they skip is one behind the clock change, so
 * that a day which begins with one keeps its date.
 * @param timeZone the device's own when absent
 */
function wallClockToInstant(parts: readonly number[], timeZone?: string): number {
  if (!timeZone) return partsToLocalDate(parts).getTime();
  const time = partsToUtc(parts);
  const guess = getOffsetAt(time, timeZone);
  const offset = getOffsetAt(time - guess * MINUTE, timeZone);
  // Where they differ, the clocks change between the two instants.
  const isShown = offset === guess || getOffsetAt(time - offset * MINUTE, timeZone) === offset;
  return time - (isShown ? offset : Math.min(guess, offset)) * MINUTE;
}

/**
 * The instant of an ISO string, in milliseconds since the epoch. One without a zone of its own is what clocks of the
 * given zone show, which is the device's own when absent.
 */
export function findInstant({ format, timeZone, isoStrParts }: IsoFormatInfo, clockZone?: string): number {
  if (format === 'local') return wallClockToInstant(isoStrParts, clockZone);
  return partsToUtc(isoStrParts) - parseOffset(timeZone) * MINUTE;
}

/** Minutes east of UTC when clocks of the zone show a time. One that they skip has the offset behind the change. */
export function getISODateOffset(wallClock: WallClock, timeZone: string): number {
  const { year, month, date, hours, minutes } = wallClock;
  return _getTimeZoneOffset([year, month, date, hours, minutes], timeZone);
}

/** As `getISODateOffset`, for the parts of an ISO string; without a zone for the device's own. */
export function _getTimeZoneOffset(parts: readonly number[], timeZone?: string): number {
  return getOffsetAt(wallClockToInstant(parts, timeZone), timeZone);
}

/** Today's date in the zone, such as "2024-05-01". */
export function getTimeZoneCurrentDate(timeZone?: string): string {
  const [year, month, day] = getClockAt(Date.now(), timeZone);
  return [padZeros(year, 4), padZeros(month, 2), padZeros(day, 2)].join('-');
}

export function getTimeZoneCurrentOffset(timeZone: string): number {
  return getOffsetAt(Date.now(), timeZone);
}
