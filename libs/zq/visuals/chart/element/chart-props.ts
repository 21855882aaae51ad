import type { Action, PropertyChanged } from 'zqs/zqcomponentcore';
import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { LegendSection } from 'zqs/zqlegend-toolkit';
import type { TipContent } from 'zqs/zqlumo-toolkit';
import type {
  ChartAxisOptions,
  ChartDataContext,
  ChartDndOptions,
  ChartGroup,
  ChartItem,
  ChartOptions,
  ChartSeries,
  ChartStyleDefaults,
  ChartTitleOptions,
  ChartValueFormat,
  DataCursorStyle,
  PieCenterOptions,
  ValueKind,
} from '../model/options';

/** The values that an option can have. */
type Option<N extends keyof ChartOptions> = NonNullable<ChartOptions[N]>;

/** What the comparators of a chart with a data provider learn of a series. */
export interface SeriesTemplateContext {
  componentElement: Element;
  id: unknown;
  /** In the order in which the rows name the series. */
  index: number;
  items: { data: unknown; key: unknown; index: number }[];
}

/** The same of a group. */
export interface GroupTemplateContext {
  componentElement: Element;
  /** The ids that lead to the group, its own last. */
  ids: unknown[];
  depth: number;
  /** Whether the group holds no others. */
  leaf: boolean;
  /** Among its neighbours, in the order in which the rows name them. */
  index: number;
  items: { data: unknown; key: unknown; index: number }[];
}

export interface ChartLegendProps {
  /** "auto" leaves it out where there are more series than anybody would read. Default: "auto". */
  rendered?: 'on' | 'off' | 'auto';
  /** "auto" puts it beside wide charts and below others. Default: "auto". */
  position?: 'auto' | 'start' | 'end' | 'top' | 'bottom';
  title?: string | null;
  /** Pixels, or a share of the chart such as "30%". */
  size?: string | number | null;
  /** The same, if the legend needs so much. */
  maxSize?: string | number | null;
  /** Sections of the page's own, between those of the series and of the reference objects. */
  sections?: LegendSection[] | null;
  /** What the section of the series has besides its items, such as a title. */
  seriesSection?: LegendSection;
  referenceObjectSection?: LegendSection;
  textStyle?: object;
  /** In pixels, as is the height. */
  symbolWidth?: number;
  symbolHeight?: number;
}

export type ChartStyleProps = Partial<
  Omit<ChartStyleDefaults, 'dataCursor' | 'groupSeparators' | `_${string}`>
> & {
  dataCursor?: Partial<DataCursorStyle>;
  groupSeparators?: Partial<ChartStyleDefaults['groupSeparators']>;
};

/** The bounds of what can be seen. Times are in milliseconds. */
export interface ViewportDetail {
  xMin: number | null;
  xMax: number | null;
  /** The keys of the first and the last whole group. */
  startGroup: unknown;
  endGroup: unknown;
  /** Only where the user can move along the value axis. */
  yMin?: number | null;
  yMax?: number | null;
}

/** What lies behind the thing that the user wants to see more of. */
export interface DrillDetail {
  id: PageData;
  series?: PageData;
  group?: PageData;
  data?: PageData;
  itemData?: PageData;
  items?: PageData[];
  seriesData?: PageData;
  groupData?: PageData;
}

/** What the renderer of tips learns: the item, and the element that its result goes into. */
export type ChartTipContext = ChartDataContext & { parentElement: Element };

export interface ChartProps {
  /** What the series are drawn as. "combo" draws each as its own `type` says. Default: "bar". */
  type?: Option<'type'>;
  /** The series, each with a list of items by the positions of the groups. */
  series?: ChartSeries[] | null;
  /** The names of the groups along the first axis, or records of groups that hold others. */
  groups?: ChartGroup[] | null;
  /**
   * Gives the items instead of `series` and `groups`. The template "itemTemplate" says which series and group a row
   * belongs to, "seriesTemplate" and "groupTemplate" what these look like.
   */
  data?: DataProvider | null;
  /** Orders the series of a data provider. Default: as the rows name them. */
  seriesComparator?: ((a: SeriesTemplateContext, b: SeriesTemplateContext) => number) | null;
  /** Orders the groups of a data provider, on each level by itself. */
  groupComparator?: ((a: GroupTemplateContext, b: GroupTemplateContext) => number) | null;
  /**
   * How the first axis shows times: "regular" if the groups are times, "skipGaps" to leave out the time between them,
   * "mixedFrequency" if each item has its own time as `x`. Default: "auto".
   */
  timeAxisType?: Option<'timeAxisType'>;
  /** Whether bars, lines and areas rise or grow to the side. Default: "vertical". */
  orientation?: Option<'orientation'>;
  /** "on" bends the first axis into a circle. Default: "off". */
  polar?: Option<'polar'>;
  /** Default: "circle". */
  polarGridShape?: Option<'polarGridShape'>;
  /** "on" puts series on top of each other. Default: "off". */
  stack?: Option<'stack'>;
  /** Shows the sum of each stack beyond its end. Default: "off". */
  stackLabel?: Option<'stackLabel'>;
  /** Writes the labels of stacks. */
  stackLabelProvider?: ChartOptions['stackLabelProvider'];
  /** "on" puts the two value axes beside each other instead of over each other. Default: "off". */
  splitDualY?: Option<'splitDualY'>;
  /** The share of the first value axis then, from 0 to 1. Default: 0.5. */
  splitterPosition?: number;

  /** The ids of the selected items. */
  selection?: unknown[] | null;
  onSelectionChanged?: PropertyChanged<unknown[]>;
  /** Default: "none". */
  selectionMode?: Option<'selectionMode'>;
  /** The categories that aren't drawn. Series that name none have their own id as category. */
  hiddenCategories?: unknown[] | null;
  onHiddenCategoriesChanged?: PropertyChanged<unknown[]>;
  /** Whether the legend hides series, and whether the axes follow what is left. Default: "none". */
  hideAndShowBehavior?: Option<'hideAndShowBehavior'>;
  /** The categories that stand out, while all else is dimmed. */
  highlightedCategories?: unknown[] | null;
  onHighlightedCategoriesChanged?: PropertyChanged<unknown[]>;
  /** Whether an item needs one or all of them to stand out. Default: "all". */
  highlightMatch?: Option<'highlightMatch'>;
  /** "dim" lets what is under the pointer stand out. Default: "none". */
  hoverBehavior?: Option<'hoverBehavior'>;
  /** Whether the user can ask for what lies behind series and items. They can say so themselves. Default: "off". */
  drilling?: Option<'drilling'>;
  /** The same for the slice of a pie that stands for several series. Default: "off". */
  multiSeriesDrilling?: Option<'multiSeriesDrilling'>;
  /** Series below this share of a pie become one slice. From 0 to 1. Default: 0. */
  otherThreshold?: number;
  /** The order of a pie's slices by value. Default: "off". */
  sorting?: Option<'sorting'>;

  /** What a drag does. "user" lets people choose where there is more than one thing. Default: "user". */
  dragMode?: Option<'dragMode'>;
  /** Whether people can move along the data and look at a part of it. "delayed" waits for the end of a gesture. Default: "off". */
  zoomAndScroll?: Option<'zoomAndScroll'>;
  /** The axis that is zoomed in charts of x and y values. Default: "auto", both. */
  zoomDirection?: Option<'zoomDirection'>;
  /** Begins with as many of the first or last groups as there is room for. Default: "none". */
  initialZooming?: Option<'initialZooming'>;
  /** A line that follows the pointer from item to item. "auto" shows it to fingers on lines and areas. Default: "auto". */
  dataCursor?: Option<'dataCursor'>;
  /** Whether the line moves with the pointer or jumps from item to item. Default: "auto". */
  dataCursorBehavior?: Option<'dataCursorBehavior'>;
  /** The values of the axes where the line stands. Charts that are bound to the same ones move together. */
  dataCursorPosition?: { x?: unknown; y?: number | null; y2?: number | null } | null;
  onDataCursorPositionChanged?: PropertyChanged<{
    x?: unknown;
    y?: number | null;
    y2?: number | null;
  } | null>;

  /** How the chart appears. "auto" lets each kind of item grow. Default: "none". */
  animationOnDisplay?: 'auto' | 'alphaFade' | 'zoom' | 'slideToLeft' | 'slideToRight' | 'none';
  /** How it goes from old data to new. Default: "none". */
  animationOnDataChange?: 'auto' | 'alphaFade' | 'zoom' | 'slideToLeft' | 'slideToRight' | 'none';
  /** Writes the label of an item. */
  dataLabel?: ChartOptions['dataLabel'];
  /** `renderer` gives what stands in the tip of an item: a text or an element. */
  tooltip?: {
    renderer?: ((context: ChartTipContext) => TipContent | string | null | undefined) | null;
  } | null;
  /** How values of each kind are written in tips and labels. */
  valueFormats?: { [K in ValueKind]?: ChartValueFormat | null } | null;
  /** The heading over the chart. */
  chartTitle?: ChartTitleOptions;
  /** A line below the heading. */
  subtitle?: ChartTitleOptions;
  /** A line below the chart. */
  footnote?: ChartTitleOptions;
  /** The ground that the data stand on. */
  plotArea?: { rendered?: 'on' | 'off'; backgroundColor?: string | null };
  /** What stands in the hole of a pie. */
  pieCenter?: Omit<PieCenterOptions, '_renderer'>;
  /** An older form of `pieCenter`, of which it sets the label and its style. */
  pieCenterLabel?: ChartOptions['pieCenterLabel'];
  /** Explains the series. */
  legend?: ChartLegendProps;
  /** Gaps between the parts of the chart, in pixels. Small charts have smaller ones. */
  layout?: Partial<ChartOptions['layout']>;
  /** A small copy of the whole chart, in which the user moves the part that is in view. */
  overview?: { rendered?: 'on' | 'off'; height?: string | number | null; content?: object | null };
  /** The axis of the groups, times or x values. */
  xAxis?: ChartAxisOptions;
  /** Measures the values. */
  yAxis?: ChartAxisOptions;
  /** Measures the series that are assigned to it. */
  y2Axis?: ChartAxisOptions;
  /** How series and items look that say nothing themselves. */
  styleDefaults?: ChartStyleProps;
  /** What can be dragged from the chart and dropped onto it. */
  dnd?: Partial<ChartDndOptions>;
  /** "touchStart" lets a finger work on the chart at once, where it would otherwise move the page. Default: "auto". */
  touchResponse?: 'auto' | 'touchStart';
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';

  /** The user wants to see what lies behind something. An event that says what it is follows. */
  onZqDrill?: Action<DrillDetail>;
  /** Behind an item. */
  onZqItemDrill?: Action<DrillDetail>;
  /** Behind a group. */
  onZqGroupDrill?: Action<DrillDetail>;
  /** Behind a series. */
  onZqSeriesDrill?: Action<DrillDetail>;
  /** Behind the slice of a pie that stands for several series. */
  onZqMultiSeriesDrill?: Action<DrillDetail>;
  /** The user draws a marquee, and this is in it by now. */
  onZqSelectInput?: Action<{ items: PageData[] }>;
  /**
   * The user has moved to another part of the data. A page that shall lead him back, as by "Show all", takes `xMin` and
   * `xMax` into the `viewportMin` and `viewportMax` that it binds to the axis: limits that stay the same change nothing.
   */
  onZqViewportChange?: Action<ViewportDetail>;
  /** He is on his way there. */
  onZqViewportChangeInput?: Action<ViewportDetail>;
}

/** What a row becomes. Names that say nothing else are those of an item in `series`. */
export interface ChartItemProps
  extends Omit<ChartItem, 'id' | 'className' | 'style' | 'itemData' | '_itemData' | 'items'> {
  /** The series that the item belongs to. Rows of the same one make a series. */
  seriesId?: unknown;
  /** The group, or the list of groups that lead to it from the outside in. */
  groupId?: unknown;
  /** Items inside this one, such as the outliers of a box. */
  items?: unknown[] | null;
}

/** The looks of a series that rows make. */
export interface ChartSeriesProps
  extends Omit<
    ChartSeries,
    | 'id'
    | 'items'
    | 'className'
    | 'style'
    | 'areaClassName'
    | 'areaStyle'
    | 'markerClassName'
    | 'markerStyle'
    | `_${string}`
  > {}

/** The looks of a group that rows make. */
export interface ChartGroupProps {
  /** Whether the user can ask for what lies behind the group. Default: "inherit", as the chart says. */
  drilling?: 'inherit' | 'off' | 'on';
  /** How the label looks. */
  labelStyle?: object;
  /** What people read. */
  name?: string;
  /** What screen readers say of the group. */
  shortDesc?: string;
}
