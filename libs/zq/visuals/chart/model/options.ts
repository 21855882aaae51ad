/** The options of a chart: what applications give, merged over the defaults. */
import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import type { LegendOptions, LegendSection } from 'zqs/zqlegend-toolkit';
import type { CSSStyle, DragSourceOptions, StyleSource } from 'zqs/zqlumo-toolkit';
import type { ChartAxisOptions, ValueConverter, ValueScaling } from './axis-options';
import type { ChartGroup, ChartSeries, OnOff, OnOffAuto } from './series-options';
import type { ChartStyleDefaults } from './style-defaults';

export type * from './axis-options';
export type * from './series-options';
export type * from './style-defaults';

export type ChartType =
  | 'line'
  | 'area'
  | 'lineWithArea'
  | 'bar'
  | 'combo'
  | 'stock'
  | 'boxPlot'
  | 'scatter'
  | 'bubble'
  | 'pie'
  | 'funnel'
  | 'pyramid';

/**
 * How times are laid out. On a "regular" axis groups are times with gaps as wide as the time between them, which
 * "skipGaps" leaves out. With "mixedFrequency" each item has its own time.
 */
export type TimeAxisType = 'disabled' | 'regular' | 'skipGaps' | 'mixedFrequency';

/** Whether people can ask for what lies behind series and items, only behind series, or behind neither. */
export type DrillMode = 'on' | 'seriesOnly' | 'off';

/** The name of an axis in functions that work on any of them. Its options have the key `xAxis`, `yAxis` or `y2Axis`. */
export type AxisType = 'x' | 'y' | 'y2';

/** The key of an axis along which people zoom and scroll. */
export type ChosenAxis = 'xAxis' | 'yAxis';

/** The kinds of values that have formats of their own. */
export type ValueKind =
  | 'series'
  | 'group'
  | 'label'
  | 'value'
  | 'targetValue'
  | 'x'
  | 'y'
  | 'y2'
  | 'z'
  | 'low'
  | 'high'
  | 'open'
  | 'close'
  | 'volume'
  | 'q1'
  | 'q2'
  | 'q3';

/** How values of one kind are written. */
export interface ChartValueFormat {
  converter?: ValueConverter | null;
  scaling?: ValueScaling | null;
}

export type ChartValueFormats = { [K in ValueKind]?: ChartValueFormat | null };

/** What callbacks for tips, labels and descriptions learn of an item. */
export interface ChartDataContext {
  id?: PageData;
  series?: PageData;
  /** A list of keys for a group within others. */
  group?: PageData;
  /** The text of the item's label. */
  label?: string | null;
  value?: number | null;
  x?: unknown;
  y?: number | null;
  low?: number | null;
  high?: number | null;
  color?: string | null;
  /** The item, series and groups as the application gave them. */
  data?: PageData;
  seriesData?: PageData;
  groupData?: PageData;
  /** The row that the item was made from. */
  itemData?: PageData;
}

/** What the callback for the label of a stack learns. */
export interface StackLabelContext {
  groups: unknown;
  /** The item of each series. */
  data: unknown[];
  groupData: unknown;
  /** The sum of all values of the group. */
  value: number;
  itemData: unknown[];
}

type DataLabelText = string | number | null | undefined;

/** A number is written like other labels. A list has one for each end of a range. */
export type DataLabelFunction = (context: ChartDataContext) => DataLabelText | DataLabelText[];

/** A selected item, by its id or by the keys of its series and group. */
export interface SelectionEntry {
  id?: unknown;
  series?: unknown;
  group?: unknown;
}

export interface ChartTitleOptions {
  text?: string | null;
  style?: StyleSource;
  hAlign?: 'start' | 'center' | 'end' | 'plotAreaStart' | 'plotAreaCenter' | 'plotAreaEnd' | null;
  /** An older name of `hAlign`. */
  halign?: ChartTitleOptions['hAlign'];
}

/** The gaps of a chart of full size, in pixels. Smaller ones have smaller gaps. */
export interface ChartLayoutOptions {
  outerGapWidth: number;
  outerGapHeight: number;
  titleSubtitleGapHeight: number;
  titlePlotAreaGap: number;
  footnoteGap: number;
  legendGapWidth: number;
  legendGapHeight: number;
  tickLabelGapWidth: number;
  tickLabelGapHeight: number;
  verticalAxisGap: number;
}

export interface ChartLegendOptions extends Partial<Omit<LegendOptions, 'sections'>> {
  rendered: OnOffAuto;
  position: 'auto' | 'start' | 'end' | 'top' | 'bottom';
  /** How much of the chart the legend may take: pixels, or a share such as "30%". */
  maxSize?: number | string | null;
  size?: number | string | null;
  sections?: LegendSection[] | null;
  /** What the sections that the chart makes itself have besides their items. */
  seriesSection?: LegendSection;
  referenceObjectSection?: LegendSection;
}

export interface PieCenterOptions {
  label?: string | number | null;
  labelStyle?: StyleSource;
  converter?: ValueConverter | null;
  scaling?: ValueScaling | null;
  /** Gives what stands in the middle, or null for what it has added to the element itself. */
  renderer?: ((context: PlainRecord) => Node | string | null | undefined) | null;
  _renderer?: unknown;
}

/** What can be dropped onto a part of the chart. */
export interface ChartDropTarget {
  dataTypes?: string | string[] | null;
  dragEnter?: Function;
  dragOver?: Function;
  dragLeave?: Function;
  drop?: Function;
}

/** What can be dragged from the chart. A drag carries what the chart knows of it as JSON, under each of the types. */
export type ChartDragSource = DragSourceOptions;

export interface ChartDndOptions {
  drag: { groups?: ChartDragSource; items?: ChartDragSource; series?: ChartDragSource };
  drop: {
    plotArea?: ChartDropTarget;
    xAxis?: ChartDropTarget;
    yAxis?: ChartDropTarget;
    y2Axis?: ChartDropTarget;
    legend?: ChartDropTarget;
  };
}

export interface ChartOptions {
  type: ChartType;
  series?: ChartSeries[] | null;
  groups?: ChartGroup[] | null;
  /** Gives the series and groups, whose items have its keys. */
  data?: unknown;
  timeAxisType: 'auto' | TimeAxisType;
  orientation: 'vertical' | 'horizontal';
  /** "on" lays the first axis around a centre and the other along the radius. */
  polar: OnOff;
  polarGridShape: 'polygon' | 'circle';
  stack: OnOff;
  /** Puts the two value axes beside each other instead of over each other. */
  splitDualY: OnOff;
  /** The share of the first value axis then, from 0 to 1. */
  splitterPosition: number;
  /** Ids, or records with the keys of a series and a group. */
  selection?: unknown[] | null;
  selectionMode: 'none' | 'single' | 'multiple';
  hiddenCategories?: unknown[] | null;
  hideAndShowBehavior: 'none' | 'withRescale' | 'withoutRescale';
  highlightedCategories?: unknown[] | null;
  /** Whether an object needs one or all of the highlighted categories to stand out. */
  highlightMatch: 'any' | 'all';
  hoverBehavior: 'none' | 'dim';
  drilling: DrillMode;
  multiSeriesDrilling: OnOff;
  /** Series below this share of a pie are drawn as one slice. From 0 to 1. */
  otherThreshold: number;
  /** The order of a pie's slices by value. "on" begins with the greatest. */
  sorting: 'ascending' | 'descending' | 'on' | 'off';
  dragMode: 'user' | 'pan' | 'zoom' | 'select' | 'off';
  /** "live" and "liveScrollOnly" follow each step of a gesture, the others its end. */
  zoomAndScroll: 'off' | 'live' | 'liveScrollOnly' | 'delayed' | 'delayedScrollOnly';
  zoomDirection: 'auto' | 'x' | 'y';
  initialZooming: 'none' | 'first' | 'last';
  dataCursor: OnOffAuto;
  dataCursorBehavior: 'auto' | 'smooth' | 'snap';
  dataCursorPosition?: { x?: unknown; y?: number | null; y2?: number | null } | null;
  animationOnDisplay: string;
  animationOnDataChange: string;
  dataLabel?: DataLabelFunction | null;
  stackLabel: OnOff;
  stackLabelProvider?: ((context: StackLabelContext) => string | number | null | undefined) | null;
  tooltip?: { renderer?: Function | null } | null;
  valueFormats?: ChartValueFormats | null;
  title: ChartTitleOptions;
  subtitle: ChartTitleOptions;
  footnote: ChartTitleOptions;
  plotArea: { rendered: OnOff; backgroundColor?: string | null };
  pieCenter: PieCenterOptions;
  /** An older form of `pieCenter`. */
  pieCenterLabel?: { text?: string | null; style?: StyleSource } | null;
  legend: ChartLegendOptions;
  layout: ChartLayoutOptions;
  overview: {
    rendered: OnOff;
    /** Pixels, or a share of the chart such as "20%". */
    height?: number | string | null;
    /** Options of the small chart that it shows. */
    content?: Partial<ChartOptions> | null;
  };
  xAxis: ChartAxisOptions;
  yAxis: ChartAxisOptions;
  y2Axis: ChartAxisOptions;
  styleDefaults: ChartStyleDefaults;
  dnd: ChartDndOptions;
  translations?: Record<string, string>;
  touchResponse?: 'auto' | 'touchStart';
  skin?: string;
  /** What says that there is nothing to see. */
  emptyText?: string | null;
  _statusMessageStyle: CSSStyle;
  /** Style classes of icons. */
  _resources?: { overviewGrippy?: string; pan?: string; select?: string; zoom?: string };
  /** The mean `z` of the groups' bars. A bar of that weight is as wide as its group. */
  _averageGroupZ?: number;
  _duringZoomAndScroll?: boolean;
  /** The axes of which the user goes on to see what he has chosen, whatever these options say of it. */
  _chosenAxes?: readonly ChosenAxis[];
  _initialZoomed?: boolean;
  /** Whether this is the small chart in an overview. */
  _isOverview?: boolean;
  _isSpark?: boolean;
}
