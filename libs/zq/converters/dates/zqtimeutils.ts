import { LocaleData } from '../zqlocaledata';

/** A stretch of time that time axes shade. Both ends are ISO texts in UTC. */
export interface ReferenceArea {
  type: 'area';
  start: string;
  end: string;
}

/** What `Date` reads: an ISO text, milliseconds or a date. */
type Time = string | number | Date;

export class TimeUtils {
  /** The weekends of the current region between two times; the first may have begun before the start. */
  static getWeekendReferenceObjects(start: Time, end: Time): ReferenceArea[] {
    const first = new Date(start);
    const last = new Date(end);
    if (!(last > first)) return [];
    const weekendStart = LocaleData.getWeekendStart();
    const weekendLength = ((LocaleData.getWeekendEnd() - weekendStart + 7) % 7) + 1;
    // Since the last weekend began.
    const daysIntoWeek = (first.getDay() - weekendStart + 7) % 7;
    // By local dates, since the days of clock changes are longer or shorter than others.
    const getMidnight = (day: number) =>
      new Date(first.getFullYear(), first.getMonth(), first.getDate() - daysIntoWeek + day);

    const areas: ReferenceArea[] = [];
    for (let day = daysIntoWeek < weekendLength ? 0 : 7; getMidnight(day) <= last; day += 7) {
      const lastMoment = new Date(getMidnight(day + weekendLength).getTime() - 1);
      areas.push({ type: 'area', start: getMidnight(day).toISOString(), end: lastMoment.toISOString() });
    }
    return areas;
  }
}
