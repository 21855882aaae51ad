import type { StyleSource } from 'zqs/zqlumo-toolkit';

export type OnOff = 'on' | 'off';
export type OnOffAuto = OnOff | 'auto';

/** A shape by its name, or the path of one. */
export type MarkerShape =
  | 'auto'
  | 'square'
  | 'circle'
  | 'diamond'
  | 'plus'
  | 'triangleDown'
  | 'triangleUp'
  | 'human'
  | 'star'
  | (string & {});

export type LineStyle = 'solid' | 'dashed' | 'dotted';

/** The centred types change halfway between two groups, the others at a group. "none" leaves only markers. */
export type LineType =
  'auto' | 'straight' | 'curved' | 'stepped' | 'centeredStepped' | 'segmented' | 'centeredSegmented' | 'none';

/** Where the label of an item stands: in or beyond a bar or a slice, or beside a marker. "none" leaves it out. */
export type DataLabelPosition =
  | 'auto'
  | 'none'
  | 'center'
  | 'insideBarEdge'
  | 'outsideBarEdge'
  | 'outsideSlice'
  | 'top'
  | 'bottom'
  | 'left'
  | 'right';

export type SeriesType = 'bar' | 'line' | 'area' | 'lineWithArea' | 'candlestick' | 'boxPlot';

/** Style classes and inline styles of a shape. The names without "svg" win. */
export interface ShapeStyles {
  className?: string | null;
  svgClassName?: string | null;
  style?: object | null;
  svgStyle?: object | null;
}

/** What items and series say alike of their looks. */
export interface ItemLooks extends ShapeStyles {
  color?: string | null;
  borderColor?: string | null;
  /** In pixels. */
  borderWidth?: number | null;
  /** Marks that fill the shape, such as "smallDiagonalLeft". */
  pattern?: string | null;
  markerShape?: MarkerShape | null;
  /** The diameter in pixels. */
  markerSize?: number | string | null;
  markerDisplayed?: OnOffAuto | null;
  /** The address of a picture in place of the marker, and of those that it has in other states. */
  source?: string | null;
  sourceHover?: string | null;
  sourceSelected?: string | null;
  sourceHoverSelected?: string | null;
  /** A list has one for each end of a range. */
  labelPosition?: DataLabelPosition | DataLabelPosition[] | null;
  labelStyle?: StyleSource | StyleSource[];
}

/** The parts of a box. The keys of a part begin with its name. */
export type BoxPlotPart = 'median' | 'whisker' | 'whiskerEnd' | 'q2' | 'q3';

type BoxPlotPartStyles = { [K in `${BoxPlotPart}${'Style' | 'SvgStyle'}`]?: object | null } & {
  [K in `${BoxPlotPart}${'ClassName' | 'SvgClassName'}`]?: string | null;
};

/** How boxes are drawn. */
export interface BoxPlotOptions extends BoxPlotPartStyles {
  /** Of the half between the first quartile and the median. */
  q2Color?: string | null;
  /** Of the half between the median and the third quartile. */
  q3Color?: string | null;
  /** Pixels, or a share of the width of the box such as "50%". */
  whiskerEndLength?: number | string | null;
}

/** The looks of one box, with all that its series and the chart say. */
export interface ResolvedBoxPlotStyle extends BoxPlotOptions {
  _color: string;
  borderColor: string | null;
  borderWidth: number;
}

/** A value of a series. */
export interface ChartItem extends ItemLooks {
  /** Default: made from the keys of the series and the group. */
  id?: unknown;
  value?: number | null;
  /** The value, if `value` is missing. */
  y?: number | null;
  /** Stands in place of the group. Dates become milliseconds when the chart takes its options. */
  x?: number | string | null;
  /** The size of a bubble, or how wide a bar is beside others. */
  z?: number | null;
  /** The ends of a range, or of all values that a box or a candlestick stands for. */
  low?: number | null;
  high?: number | null;
  open?: number | null;
  /** The value of an item of a stock chart. */
  close?: number | null;
  volume?: number | null;
  /** The quartiles of a box; `q2` is the median. */
  q1?: number | null;
  q2?: number | null;
  q3?: number | null;
  targetValue?: number | null;
  /** Values that lie outside the whiskers of a box. */
  items?: ChartItemEntry[] | null;
  /** Default: those of the series. */
  categories?: unknown[] | null;
  drilling?: OnOff | 'inherit' | null;
  /** What tips and screen readers say of the item. */
  shortDesc?: string | ((context: object) => string) | null;
  boxPlot?: BoxPlotOptions | null;
  /** The row that the item was made from. */
  _itemData?: unknown;
  /** The same, in copies for the application. */
  itemData?: unknown;
}

/** A number is the value of an item that says nothing else. */
export type ChartItemEntry = ChartItem | number | null | undefined;

export interface ChartSeries extends ItemLooks {
  /** The key of the series. Default: its `name`, or else its index as text. */
  id?: unknown;
  name?: string | null;
  type?: 'auto' | SeriesType | null;
  /** By the groups' positions. Null where there is no value. */
  items?: ChartItemEntry[] | null;
  /** What hides or highlights the series. Default: its key. */
  categories?: unknown[] | null;
  /** Series of one category stand on each other. Those without one share a stack. */
  stackCategory?: unknown;
  assignedToY2?: OnOff | null;
  drilling?: OnOff | 'inherit' | null;
  displayInLegend?: OnOffAuto | null;
  shortDesc?: string | ((context: object) => string) | null;
  markerColor?: string | null;
  /** In pixels. */
  lineWidth?: number | null;
  lineStyle?: LineStyle | null;
  lineType?: LineType | null;
  areaColor?: string | null;
  areaClassName?: string | null;
  areaSvgClassName?: string | null;
  areaStyle?: object | null;
  areaSvgStyle?: object | null;
  markerClassName?: string | null;
  markerSvgClassName?: string | null;
  markerStyle?: object | null;
  markerSvgStyle?: object | null;
  boxPlot?: BoxPlotOptions | null;
  _selectable?: OnOff;
}

export interface ChartGroupRecord {
  /** The key of the group. Default: its `name`. */
  id?: unknown;
  name?: string | null;
  /** The groups that this one holds. */
  groups?: ChartGroup[] | null;
  /** Default: "inherit". */
  drilling?: 'inherit' | OnOff | null;
  labelStyle?: StyleSource;
  shortDesc?: string | null;
}

/** A text, or on a time axis a time, is the key and the name of a group. */
export type ChartGroup = ChartGroupRecord | string | number | null;
