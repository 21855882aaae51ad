import type { CSSStyle, StyleSource } from 'zqs/zqlumo-toolkit';
import type {
  BoxPlotOptions,
  DataLabelPosition,
  LineStyle,
  LineType,
  MarkerShape,
  OnOff,
  OnOffAuto,
} from './series-options';

/** The line and the marker that show where the pointer is. */
export interface DataCursorStyle {
  /** In pixels, as is `markerSize`. */
  lineWidth: number;
  lineColor: string;
  lineStyle: LineStyle;
  markerSize: number;
  markerDisplayed: OnOff;
}

/** How series and items look that say nothing themselves. */
export interface ChartStyleDefaults {
  /** Of the series in turn. */
  colors: string[];
  shapes: MarkerShape[];
  patterns: string[];
  seriesEffect: 'color' | 'gradient' | 'pattern';
  borderColor: string;
  borderWidth: number | 'auto';
  markerColor?: string | null;
  markerShape: MarkerShape;
  /** In pixels, as are widths and heights. */
  markerSize: number | string;
  markerDisplayed: OnOffAuto;
  lineWidth?: number | null;
  lineStyle: LineStyle;
  lineType: LineType;
  /** A share of the most room that there can be between items, such as "25%". */
  dataItemGaps: string;
  /** The same as a number from 0 to 1. An older option, which wins. */
  sliceGaps?: number | null;
  /** Between the bars of neighbouring groups, of the width of a group: a number from 0 to 1 or such as "25%". */
  barGapRatio?: number | string | null;
  /** Of a bar together with the gap beside it, in pixels. Default: 200. */
  maxBarWidth?: number | null;
  threeDEffect: OnOff;
  selectionEffect: 'highlight' | 'explode' | 'highlightAndExplode';
  selectedInnerColor: string;
  selectedOuterColor: string;
  animationDuration?: number | string;
  /** Milliseconds, or a time as styles have it. */
  hoverBehaviorDelay: number | string;
  dataLabelPosition: DataLabelPosition | DataLabelPosition[];
  dataLabelStyle?: StyleSource | StyleSource[];
  /** What the theme says of data labels. */
  _dataLabelStyle: CSSStyle;
  stackLabelStyle?: StyleSource;
  groupSeparators: { rendered: OnOff; color: string };
  dataCursor: DataCursorStyle;
  boxPlot: BoxPlotOptions;
  stockRisingColor: string;
  stockFallingColor: string;
  stockVolumeColor?: string | null;
  funnelBackgroundColor: string;
  sliceLabelType: 'percent' | 'number' | 'text' | 'textAndPercent';
  pieFeelerColor: string;
  /** Of the hole in the middle, as a share of the pie's radius from 0 to 1. */
  pieInnerRadius: number;
  /** Of the slice that stands for all small ones. */
  otherColor: string;
  /** Of what lies behind the plot area, where that has no colour itself. */
  _groundColor: string;
  _scrollbarHeight: number;
}
