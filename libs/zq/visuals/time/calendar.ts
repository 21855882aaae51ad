import {
  addSteps,
  type CustomScale,
  chooseGroup,
  getIntervalNumber,
  getIntervalStart,
  getNextStart,
  isCustomScale,
  type Scale,
} from './time-scales';

/** A scale that the application gives as the times at which its intervals begin, with their labels. */
export interface ListedScale {
  /** Milliseconds, in their order. */
  times: number[];
  labels: string[];
}

/** A part of a time axis, in milliseconds. */
export interface Interval {
  start: number;
  end: number;
}

/** What a calendar needs to know of its axis. */
export interface CalendarSettings {
  /** 0 is Sunday. */
  firstDayOfWeek?: number;
  /** Nothing is of interest before. */
  start?: number;
  listedScales?: Record<string, ListedScale> | null;
  /** Makes milliseconds of what a custom scale answers. */
  toTime(value: unknown): number | null;
}

/** Steps through the intervals of all kinds of scales. Times are milliseconds. */
export class LumoTimeAxisCalendar {
  #settings: CalendarSettings = { toTime: Number };

  set(settings: CalendarSettings): void {
    this.#settings = settings;
  }

  /** The start of the interval that holds a time. */
  getStart(time: number, scale: Scale): number {
    if (isCustomScale(scale)) return this.#findCustomStart(time, scale);
    const times = this.#getListedTimes(scale);
    if (times) return times.findLast((start) => start <= time) ?? time;
    return getIntervalStart(time, scale, this.#settings.firstDayOfWeek ?? 0);
  }

  /** The start of the interval after that. It is the time itself where a scale goes no further. */
  getNext(time: number, scale: Scale): number {
    if (isCustomScale(scale)) return this.#getCustomNext(time, scale);
    const times = this.#getListedTimes(scale);
    if (times) return times.find((start) => start > time) ?? time;
    return getNextStart(time, scale, this.#settings.firstDayOfWeek ?? 0);
  }

  /** A time that is one interval later or earlier, wherever in its own it lies. */
  getAdjacent(time: number, scale: Scale, direction: string): number {
    const isNext = direction === 'next';
    if (!isCustomScale(scale) && !this.#getListedTimes(scale)) return addSteps(time, scale, isNext ? 1 : -1);
    const next = this.getNext(time, scale);
    return isNext ? next : 2 * time - next;
  }

  /**
   * The intervals that meet a range. Shorter ones than the least length are joined, always in the same way, whatever
   * part of the axis is asked for.
   */
  listIntervals({ start: from, end: to }: Interval, scale: Scale, leastLength = 0): Interval[] {
    if (leastLength > 0 && !isCustomScale(scale) && !this.#getListedTimes(scale)) {
      const group = chooseGroup(scale, leastLength);
      return group.scale === 'hours' && group.count > 1
        ? this.#listHours(from, to, group.count)
        : this.#listGroups(from, to, group.scale, group.count);
    }
    const intervals: Interval[] = [];
    let start = this.#getJoinedStart(from, scale, leastLength);
    while (start < to) {
      const end = this.#getJoinedEnd(start, scale, leastLength);
      intervals.push({ start, end });
      if (end <= start) break;
      start = end;
    }
    return intervals;
  }

  /** Joins as many intervals each time, from the first one of the axis on. */
  #listGroups(from: number, to: number, scale: string, count: number): Interval[] {
    const [origin, first] = [this.#settings.start ?? 0, from].map((time) => this.getStart(time, scale));
    const place = getIntervalNumber(first, scale) - getIntervalNumber(origin, scale);
    const groups: Interval[] = [];
    let start = addSteps(first, scale, -(place % count));
    while (start < to) {
      const end = addSteps(start, scale, count);
      groups.push({ start, end });
      start = end;
    }
    return groups;
  }

  /** Joins hours from each midnight on, since a day may be an hour longer or shorter. */
  #listHours(from: number, to: number, count: number): Interval[] {
    const starts: number[] = [];
    for (let day = this.getStart(from, 'days'); day < to; day = this.getNext(day, 'days')) {
      starts.push(day);
      for (let hour = count; hour < 24; hour += count) {
        const start = new Date(day).setHours(hour);
        // Where clocks go forward, there is no such hour.
        if (new Date(start).getHours() === hour) starts.push(start);
      }
    }
    const end = this.getNext(starts.at(-1) ?? from, 'days');
    const groups = starts.map((start, i) => ({ start, end: starts[i + 1] ?? end }));
    return groups.filter((group) => group.end > from && group.start < to);
  }

  /** Intervals of all lengths are joined from the first one in each cell of a grid over the axis. */
  #getJoinedStart(time: number, scale: Scale, cell: number): number {
    const first = this.getStart(time, scale);
    if (cell === 0) return first;
    const origin = this.#settings.start ?? 0;
    for (let i = Math.floor((time - origin) / cell); i > 0; i--) {
      const start = this.getNext(origin + i * cell - 1, scale);
      if (start <= time) return start;
    }
    return this.getStart(origin, scale);
  }

  #getJoinedEnd(start: number, scale: Scale, cell: number): number {
    const next = this.getNext(start, scale);
    if (cell === 0 || next <= start) return next;
    const origin = this.#settings.start ?? 0;
    const index = Math.max(Math.floor((start - origin) / cell), 0);
    return Math.max(this.getNext(origin + (index + 1) * cell - 1, scale), next);
  }

  #getListedTimes(scale: string): number[] | undefined {
    return this.#settings.listedScales?.[scale]?.times;
  }

  #getCustomNext(time: number, scale: CustomScale): number {
    const next = this.#settings.toTime(scale.getNextDate(new Date(time)));
    return next !== null && next > time ? next : time;
  }

  /** Applications only tell what comes next, so this goes back far enough first, in steps that double. */
  #findCustomStart(time: number, scale: CustomScale): number {
    const first = Math.min(this.#settings.start ?? Number.NEGATIVE_INFINITY, time);
    let distance = Math.max(this.#getCustomNext(time, scale) - time, 1);
    let start = time;
    while (start > first) {
      start = Math.max(time - distance, first);
      const next = this.#getCustomNext(start, scale);
      if (next <= start) return start;
      if (next <= time) return this.#walkTo(time, next, scale);
      distance *= 2;
    }
    return start;
  }

  #walkTo(time: number, from: number, scale: CustomScale): number {
    let start = from;
    for (;;) {
      const next = this.#getCustomNext(start, scale);
      if (next <= start || next > time) return start;
      start = next;
    }
  }
}
