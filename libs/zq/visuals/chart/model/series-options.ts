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
  /** Style classes of the shape. */
  svgClassName?: string | null;
  style?: object | null;
  /** Inline styles of the shape. */
  svgStyle?: object | null;
}

/** What items and series say alike of their looks. */
export interface ItemLooks extends ShapeStyles {
  /** Default: what the chart says. */
  color?: string | null;
  /** Default: what the chart says. */
  borderColor?: string | null;
  /** In pixels. */
  borderWidth?: number | null;
  /** Marks that fill the shape, such as "smallDiagonalLeft". */
  pattern?: string | null;
  /** A shape by its name, or the path of one. Default: what the chart says. */
  markerShape?: MarkerShape | null;
  /** The diameter in pixels. */
  markerSize?: number | string | null;
  /** Default: "auto", which leaves it to the kind of chart. */
  markerDisplayed?: OnOffAuto | null;
  /** The address of a picture in place of the marker, and of those that it has in other states. */
  source?: string | null;
  /** The picture under the pointer. */
  sourceHover?: string | null;
  /** The picture once it is selected. */
  sourceSelected?: string | null;
  /** The picture of what is selected, under the pointer. */
  sourceHoverSelected?: string | null;
  /** A list has one for each end of a range. */
  labelPosition?: DataLabelPosition | DataLabelPosition[] | null;
  /** How the label looks. */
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
  /** The value. */
  value?: number | null;
  /** The value, if `value` is missing. */
  y?: number | null;
  /** Stands in place of the group. Dates become milliseconds when the chart takes its options. */
  x?: number | string | null;
  /** The size of a bubble, or how wide a bar is beside others. */
  z?: number | null;
  /** The ends of a range, or of all values that a box or a candlestick stands for. */
  low?: number | null;
  /** The upper end. */
  high?: number | null;
  /** The value at the beginning of the period. */
  open?: number | null;
  /** The value of an item of a stock chart. */
  close?: number | null;
  /** How much was traded. */
  volume?: number | null;
  /** The quartiles of a box; `q2` is the median. */
  q1?: number | null;
  /** The median. */
  q2?: number | null;
  /** The upper quartile. */
  q3?: number | null;
  /** In a funnel, what the value should come to. */
  targetValue?: number | null;
  /** Values that lie outside the whiskers of a box. */
  items?: ChartItemEntry[] | null;
  /** Default: those of the series. */
  categories?: unknown[] | null;
  /** Whether the user can ask for what lies behind it. Default: "inherit". */
  drilling?: OnOff | 'inherit' | null;
  /** What tips and screen readers say of the item. */
  shortDesc?: string | ((context: object) => string) | null;
  /** How its boxes are drawn. */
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
  /** What people read. */
  name?: string | null;
  /** How the series is drawn, where the chart combines several kinds. Default: "auto". */
  type?: 'auto' | SeriesType | null;
  /** By the groups' positions. Null where there is no value. */
  items?: ChartItemEntry[] | null;
  /** What hides or highlights the series. Default: its key. */
  categories?: unknown[] | null;
  /** Series of one category stand on each other. Those without one share a stack. */
  stackCategory?: unknown;
  /** Whether the second y axis measures the series. Default: "off". */
  assignedToY2?: OnOff | null;
  /** Whether the user can ask for what lies behind it. Default: "inherit". */
  drilling?: OnOff | 'inherit' | null;
  /** Default: "auto", which leaves it to the kind of chart. */
  displayInLegend?: OnOffAuto | null;
  /** What tips and screen readers say. */
  shortDesc?: string | ((context: object) => string) | null;
  /** Of the markers, where it differs from `color`. */
  markerColor?: string | null;
  /** In pixels. */
  lineWidth?: number | null;
  /** How the line is drawn. Default: what the chart says. */
  lineStyle?: LineStyle | null;
  /** How the line leads from point to point. Default: what the chart says. */
  lineType?: LineType | null;
  /** Of the area below the line, where it differs from `color`. */
  areaColor?: string | null;
  areaClassName?: string | null;
  /** Style classes of the area. */
  areaSvgClassName?: string | null;
  areaStyle?: object | null;
  /** Inline styles of the area. */
  areaSvgStyle?: object | null;
  markerClassName?: string | null;
  /** Style classes of the markers. */
  markerSvgClassName?: string | null;
  markerStyle?: object | null;
  /** Inline styles of the markers. */
  markerSvgStyle?: object | null;
  /** How its boxes are drawn. */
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
