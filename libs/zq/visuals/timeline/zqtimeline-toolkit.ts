/** The timeline: events on an axis of time. */
export { TimelineOverview } from './overview/timeline-overview';
export { Timeline } from './timeline';
export type * from './timeline-options';
