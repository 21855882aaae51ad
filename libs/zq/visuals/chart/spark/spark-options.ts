import type { CSSStyle } from 'zqs/zqlumo-toolkit';
import type { LineStyle, LineType, MarkerShape, OnOff, RefObject } from '../model/options';

/** A value of a spark chart. */
export interface SparkItem {
  /** The value. */
  value?: number | null;
  /** The ends of a range, in place of a value. */
  low?: number | null;
  /** The upper end. */
  high?: number | null;
  /** The time of the value, if the items don't follow each other evenly. */
  date?: string | number | null;
  /** Default: what the chart says. */
  color?: string | null;
  /** Default: what the chart says. */
  borderColor?: string | null;
  /** Default: "auto", which leaves it to the kind of chart. */
  markerDisplayed?: OnOff | null;
  /** A shape by its name, or the path of one. Default: "auto". */
  markerShape?: MarkerShape | null;
  /** In pixels. */
  markerSize?: number | null;
  /** Style classes of the shape. */
  svgClassName?: string | null;
  /** Inline styles of the shape. */
  svgStyle?: object | null;
}

/** A number is the value of an item that says nothing else. */
export type SparkItemEntry = SparkItem | number | null;

export interface SparkOptions {
  type: 'line' | 'area' | 'lineWithArea' | 'bar';
  items?: SparkItemEntry[] | null;
  animationOnDisplay: string;
  animationOnDataChange: string;
  animationDuration?: number | string;
  color?: string | null;
  areaColor?: string | null;
  /** Of single items, which get a marker by it. */
  firstColor: string;
  lastColor: string;
  highColor: string;
  lowColor: string;
  baselineScaling: 'zero' | 'min';
  /** From 0 to 1. */
  barGapRatio: number | string;
  lineWidth: number;
  lineStyle: LineStyle;
  lineType: LineType;
  /** In pixels. */
  markerSize: number;
  markerShape: MarkerShape;
  referenceObjects: RefObject[];
  svgClassName: string;
  svgStyle?: object | null;
  areaSvgClassName: string;
  areaSvgStyle?: object | null;
  /** What the tip and screen readers say of the whole. */
  shortDesc?: string | null;
  /** What says that there is nothing to see. */
  emptyText?: string | null;
  translations?: Record<string, string>;
  skin?: string;
  _statusMessageStyle: CSSStyle;
}
