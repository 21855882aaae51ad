import { clamp } from 'zqs/zqcore-base';
import type { AxisOptions } from './axis-options';
import { TIME_DAY, TIME_HOUR } from './time-steps';

/** Times that stand at equal distances, whatever lies between them. */
export class TimeSequence {
  /** @param interval goes on beyond the first and the last time */
  constructor(
    private readonly times: readonly number[],
    private readonly interval: number,
  ) {}

  /** @returns a fraction for a time between two of the sequence */
  toIndex(time: number): number {
    const end = countBefore(this.times, time);
    const [startTime, endTime] = this.#getNeighbours(end);
    return end - 1 + (time - startTime) / (endTime - startTime);
  }

  toTime(index: number): number {
    const end = clamp(Math.ceil(index), 0, this.times.length);
    const [startTime, endTime] = this.#getNeighbours(end);
    return startTime + (index - end + 1) * (endTime - startTime);
  }

  #getNeighbours(end: number): [start: number, end: number] {
    const { times, interval } = this;
    const last = times.length - 1;
    return [
      end === 0 ? times[0] - interval : times[end - 1],
      end > last ? times[last] + interval : times[end],
    ];
  }
}

/** How many of the ascending times are before another one. */
export function countBefore(times: readonly number[], time: number): number {
  let [low, high] = [0, times.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (times[middle] < time) low = middle + 1;
    else high = middle;
  }
  return low;
}

export interface TimeRange {
  dataMin: number;
  dataMax: number;
  /** From one group or item to the next. */
  averageInterval: number;
}

/** What the data covers. Never empty, so that a single reading has its place too: in the middle. */
export function getDataRange({ dataMin, dataMax, _content = {} }: AxisOptions): TimeRange {
  const { times = [], itemCount = times.length } = _content;
  const min = dataMin ?? times[0] ?? Date.now();
  const max = Math.max(dataMax ?? times.at(-1) ?? min, min);
  if (max > min) {
    return { dataMin: min, dataMax: max, averageInterval: (max - min) / Math.max(itemCount - 1, 1) };
  }
  // A midnight stands for its day.
  const interval = new Date(min).getHours() === 0 ? TIME_DAY : TIME_HOUR;
  return { dataMin: min - interval / 2, dataMax: max + interval / 2, averageInterval: interval };
}
