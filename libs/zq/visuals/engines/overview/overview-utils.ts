import { Agent } from 'zqs/zqlumo-toolkit';

/** Where people read from right to left, the caller takes the position from the length. */
export const OverviewUtils = {
  supportsTouch(): boolean {
    return Agent.isTouchDevice();
  },

  /** The place of a time on a length, in pixels, on which a range lies. */
  getDatePosition(startTime: number, endTime: number, time: number, length: number): number {
    const range = endTime - startTime;
    return range === 0 ? 0 : ((time - startTime) * length) / range;
  },

  /** The time at a place. */
  getPositionDate(startTime: number, endTime: number, position: number, length: number): number {
    return length === 0 ? startTime : startTime + (position * (endTime - startTime)) / length;
  },
};
