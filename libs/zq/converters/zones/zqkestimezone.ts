import { parseOffset } from '../dates/iso-strings';

export interface TimeZone {
  name: string;
  /** Minutes east of UTC in the year of a date, while no summer time is in force. */
  getStandardOffset(date: Date): number;
}

/** Reads an offset such as "GMT-03:30" in minutes; UTC itself is plain "GMT". */
function readOffset(text: string): number {
  return parseOffset(/(?<=GMT).+/.exec(text)?.[0] ?? 'Z');
}

export const KesTimeZone = {
  /** @param name of the IANA time-zone data, such as "Europe/Rome" */
  getZone(name: string): TimeZone {
    return {
      name,
      getStandardOffset(date) {
        // Summer time is ahead of standard time, and never in force in both January and July.
        const year = date.getUTCFullYear();
        // Not a shared formatter: hundreds of zones are asked once each, and theirs would stay in memory.
        const formatter = new Intl.DateTimeFormat('en-US', { timeZone: name, timeZoneName: 'longOffset' });
        const offsets = [0, 6].map((month) => readOffset(formatter.format(Date.UTC(year, month))));
        return Math.min(...offsets);
      },
    };
  },
};
