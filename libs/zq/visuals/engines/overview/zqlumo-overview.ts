/** A small view of all of a range, with a window over the part that a larger view shows. */
export { Overview } from './overview';
export type { OverviewEvent } from './overview-dragging';
export type {
  FilledTimeRange,
  GivenOverviewOptions,
  OverviewOptions,
  OverviewTick,
} from './overview-options';
export { OverviewParser } from './overview-parser';
export { OverviewUtils } from './overview-utils';
