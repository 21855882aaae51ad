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
  color?: string;
  areaColor?: string;
  /** Marks the first value with this colour. */
  firstColor?: string;
  lastColor?: string;
  /** Marks the greatest value. */
  highColor?: string;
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
  svgClassName?: string;
  svgStyle?: object;
  areaSvgClassName?: string;
  areaSvgStyle?: object;
  /** What stands in place of missing data. */
  emptyText?: string | null;
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
}

export interface SparkChartItemProps extends SparkItem {}
