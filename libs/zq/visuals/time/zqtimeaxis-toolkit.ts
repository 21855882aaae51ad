/** The axis of time: alone, and in views of time. */
import { OverviewUtils } from 'zqs/zqlumo-overview';

export type {
  AxisReferenceObjects,
  AxisView,
  TimeAxisOptions,
  TimeResources,
} from './axis-options';
export type { Interval, ListedScale } from './calendar';
export type { AxisConverter, ConvertersByScale, TimeConverter } from './converters';
export { TimeAxis } from './time-axis';
export type { CustomScale, LabelPosition, Scale, StandardScale } from './time-scales';
export { OverviewUtils as TimeAxisUtils };
