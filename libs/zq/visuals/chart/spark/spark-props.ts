import type { DataProvider } from 'zqs/zqdataprovider';
import type { SparkItem, SparkItemEntry, SparkOptions } from './spark-options';

type Option<N extends keyof SparkOptions> = NonNullable<SparkOptions[N]>;

export interface SparkChartProps {
  /** Default: "line". */
  type?: Option<'type'>;
  /** The values, as numbers or as records that also say how an item looks. */
  items?: SparkItemEntry[] | null;
  /** Gives the items. The template "itemTemplate" says what becomes of a row. */
  data?: DataProvider | null;
  /** How the chart appears. Default: "none". */
  animationOnDisplay?: 'auto' | 'alphaFade' | 'zoom' | 'none';
  /** How it goes from old data to new. Default: "none". */
  animationOnDataChange?: 'auto' | 'alphaFade' | 'zoom' | 'none';
  /** Milliseconds, or a time as styles have it. */
  animationDuration?: number | string;
  /** Default: what the theme says. */
  color?: string;
  /** Of the area below the line, where it differs from `color`. */
  areaColor?: string;
  /** Marks the first value with this colour. */
  firstColor?: string;
  /** Marks the last value with this colour. */
  lastColor?: string;
  /** Marks the greatest value. */
  highColor?: string;
  /** Marks the least value with this colour. */
  lowColor?: string;
  /** Whether the lowest place stands for 0 or for the least value. Default: "min". */
  baselineScaling?: Option<'baselineScaling'>;
  /** The room between bars, as a share from 0 to 1 or such as "25%". Default: 0.25. */
  barGapRatio?: number | string;
  /** In pixels. Default: 1. */
  lineWidth?: number;
  /** Default: "solid". */
  lineStyle?: Option<'lineStyle'>;
  /** "none" leaves only points. Default: "straight". */
  lineType?: Option<'lineType'>;
  /** In pixels. Default: 5. */
  markerSize?: number;
  /** A shape by its name, or the path of one. Default: "auto". */
  markerShape?: string;
  /** Lines and areas that mark values. */
  referenceObjects?: object[];
  /** Style classes of the shape. */
  svgClassName?: string;
  /** Inline styles of the shape. */
  svgStyle?: object;
  /** Style classes of the area. */
  areaSvgClassName?: string;
  /** Inline styles of the area. */
  areaSvgStyle?: object;
  /** What stands in place of missing data. */
  emptyText?: string | null;
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
}

export interface SparkChartItemProps extends SparkItem {}
