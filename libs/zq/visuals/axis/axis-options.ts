import type { CSSStyle } from 'zqs/zqlumo-toolkit';

/** The side of the plot area that an axis lies on, or its direction in a polar chart: around it or from its centre. */
export type AxisPosition = 'top' | 'bottom' | 'left' | 'right' | 'tangential' | 'radial';

/** "regular" and "mixedFrequency" leave gaps where no time is, "skipGaps" puts all times at equal distances. */
export type TimeAxisType = 'disabled' | 'regular' | 'mixedFrequency' | 'skipGaps';

/** Writes the value of a label. Those of time axes get ISO texts. */
export interface LabelConverter {
  format?(value: never): string | null | undefined;
}

export interface AxisLabelOptions {
  rendered: 'on' | 'off';
  style: CSSStyle;
  /** Whether a category axis may turn labels that have no room. */
  rotation: 'auto' | 'none';
  position?: 'inside' | 'outside';
  converter?: LabelConverter | null;
  /** By what power of a thousand numbers are shortened. */
  scaling?: string;
}

/** A category, with those that it holds. */
export interface AxisGroupRecord {
  id?: unknown;
  name?: string | null;
  groups?: AxisGroup[] | null;
  drilling?: 'inherit' | 'on' | 'off' | null;
  labelStyle?: string | object | null;
  shortDesc?: string | null;
}

export type AxisGroup = AxisGroupRecord | string | number | null;

/** What the owner of an axis tells of its data. It is shared, not copied. */
export interface AxisContent {
  /** Of a category axis. */
  groups?: readonly AxisGroup[];
  /** How wide each category is beside the others. Default: all alike. */
  groupWidthRatios?: readonly number[] | null;
  /** How far a category axis reaches beyond the first and the last category. */
  offset?: number;
  /** Whether gridlines of a category axis go through the labels. Default: between them. */
  isGridAtLabels?: boolean;
  /** Whether labels of categories drill that don't say so themselves. */
  isDrillable?: boolean;
  /** Of the lines between categories that hold others. Default: there are none. */
  separatorColor?: string | null;
  /** Of a time axis, in milliseconds and in ascending order. */
  times?: readonly number[];
  /** How many items there are in the longest series, for times that belong to items. */
  itemCount?: number;
}

interface TickOptions {
  rendered?: 'on' | 'off' | 'auto';
  lineColor?: string;
  lineWidth?: number;
  lineStyle?: string;
}

/** All that an axis is drawn by. Its owner adds the names with an underscore. */
export interface AxisOptions {
  /** "off" draws nothing, but values still have their places. */
  rendered?: 'on' | 'off';
  position: AxisPosition;
  title?: string | null;
  titleStyle: CSSStyle;
  tickLabel: AxisLabelOptions;
  majorTick?: TickOptions;
  minorTick?: TickOptions;
  axisLine?: TickOptions;
  scale?: 'linear' | 'log';
  /** Whether a value axis begins at 0 or near its least value. */
  baselineScaling?: 'zero' | 'min';
  /** The ends of the whole axis. */
  min?: number | null;
  max?: number | null;
  dataMin?: number | null;
  dataMax?: number | null;
  /** Between two ticks. */
  step?: number | null;
  minStep?: number | null;
  minorStep?: number | null;
  /** The part to be seen. */
  viewportMin?: number | null;
  viewportMax?: number | null;
  timeAxisType?: TimeAxisType;
  dnd?: {
    drag?: { groups?: object };
    drop?: { xAxis?: object; yAxis?: object; y2Axis?: object };
  } | null;
  skin?: string;
  translations?: Record<string, string>;
  zoomAndScroll?: string;
  /** Whether nothing else is drawn beside the axis. */
  isStandalone?: boolean;
  /** How far labels may reach beyond the ends of a horizontal axis, in pixels. */
  leftBuffer?: number;
  rightBuffer?: number;
  /** What the axis leaves free at its ends in any case, for the labels of another one along the same plot area. */
  _leastOverflow?: { left: number; right: number };
  polarGridShape?: 'polygon' | 'circle';
  /** Of a polar chart, in pixels. */
  _radius?: number;
  _isGroupAxis?: boolean;
  _content?: AxisContent;
  /** Whether there is no tick at the end of the axis. */
  _skipHighestTick?: boolean;
  _isOverview?: boolean;
  _duringZoomAndScroll?: boolean;
  /** Whether there are bars, which need some length to be seen. */
  _holdsBars?: boolean;
  /** "on" while the axis follows the values that are scrolled past. */
  _continuousExtent?: 'on' | 'off';
  /** Taken over from the axis on the other side, so that the gridlines of both coincide. */
  _majorTickCount?: number;
  _minorTickCount?: number;
  /** Where the first of them is, in major increments from the start of the axis. */
  _firstTickOffset?: number;
  _logScaleUnit?: number;
  /** Where the labels of a time axis must end, in pixels. */
  _minOverflowCoord?: number;
  _maxOverflowCoord?: number;
  isRTL?: boolean;
}
