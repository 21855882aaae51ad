import type { StyleSource } from 'zqs/zqlumo-toolkit';
import type { LineStyle, OnOff, OnOffAuto, ShapeStyles } from './series-options';

/** Writes a value as text. */
export interface ValueConverter {
  format(value: never): string | null | undefined;
}

export interface AxisLineOptions {
  rendered?: OnOffAuto;
  lineColor?: string;
  /** In pixels. */
  lineWidth?: number;
  lineStyle?: LineStyle;
}

export interface MajorTickOptions extends AxisLineOptions {
  /** Of the line where the values are 0. Default: as the other lines. */
  baselineColor?: string;
  baselineWidth?: number;
}

/** By what power of a thousand large numbers are shortened. */
export type ValueScaling = 'auto' | 'none' | 'thousand' | 'million' | 'billion' | 'trillion' | 'quadrillion';

export interface TickLabelOptions {
  rendered?: OnOff;
  style?: StyleSource;
  rotation?: 'auto' | 'none';
  position?: 'inside' | 'outside';
  converter?: ValueConverter | null;
  scaling?: ValueScaling;
}

/** A value of a reference object that changes along the axis. */
export interface RefObjectItem {
  value?: number | null;
  low?: number | null;
  high?: number | null;
  /** Default: the position of the group. */
  x?: number | string | null;
}

/** A line or an area that marks values of an axis. */
export interface RefObject extends ShapeStyles {
  id?: string | null;
  type?: 'line' | 'area';
  /** Default: "back". */
  location?: 'back' | 'front';
  text?: string | null;
  /** Of a line. On an axis of groups, the key of one. */
  value?: unknown;
  /** The ends of an area. */
  low?: unknown;
  high?: unknown;
  items?: (RefObjectItem | number | null)[] | null;
  color?: string | null;
  lineWidth?: number | null;
  lineStyle?: LineStyle | null;
  lineType?: 'straight' | 'curved' | 'stepped' | 'centeredStepped' | 'segmented' | 'centeredSegmented';
  categories?: unknown[] | null;
  displayInLegend?: OnOff | null;
  shortDesc?: string | null;
  visibility?: 'visible' | 'hidden' | null;
}

/** What applications say of an axis, and what the chart keeps for its next layouts. */
export interface ChartAxisOptions {
  rendered?: OnOff;
  /** "start" and "end" follow the reading direction. Horizontal charts have their value axes at the top or bottom. */
  position?: 'auto' | 'start' | 'end' | 'top' | 'bottom';
  title?: string | null;
  titleStyle?: StyleSource;
  tickLabel?: TickLabelOptions;
  majorTick?: MajorTickOptions;
  minorTick?: AxisLineOptions;
  axisLine?: AxisLineOptions;
  /** Whether the axis begins at 0 or near its least value. */
  baselineScaling?: 'auto' | 'zero' | 'min';
  scale?: 'linear' | 'log';
  /** The ends of the whole axis. */
  min?: number | string | null;
  max?: number | string | null;
  dataMin?: number | null;
  dataMax?: number | null;
  /** The part to be seen. */
  viewportMin?: number | string | null;
  viewportMax?: number | string | null;
  /** The same by the keys of groups. */
  viewportStartGroup?: unknown;
  viewportEndGroup?: unknown;
  referenceObjects?: (RefObject | null)[] | null;
}
