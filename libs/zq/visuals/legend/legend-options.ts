import type { CSSStyle } from 'zqs/zqlumo-toolkit';

/** A category as people see it: a symbol and a name. */
export interface LegendItem {
  id?: string;
  /** The name of the category. */
  text?: string;
  /** What the item stands for. Default: its `id`, or else its `text`. */
  categories?: string[];
  /** Whether the category is shown at first. From then on `hiddenCategories` says so. */
  categoryVisibility?: 'visible' | 'hidden' | null;
  /** What screen readers say instead of the name. */
  shortDesc?: string;
  /** Default: "marker". */
  symbolType?: 'marker' | 'line' | 'lineWithMarker' | 'image' | 'boxPlot' | (string & {});
  /** Default: what the theme says. */
  color?: string;
  /** Default: none. */
  borderColor?: string;
  /** A shape by its name, or the path of one. Default: "square". */
  markerShape?: string;
  /** Of a marker on a line, where it differs from `color`. */
  markerColor?: string;
  /** Marks that fill a marker, such as "smallDiagonalLeft". */
  pattern?: string;
  /** Default: "solid". */
  lineStyle?: 'solid' | 'dashed' | 'dotted';
  /** In pixels. Default: 1. */
  lineWidth?: number;
  /** The address of a picture, for the symbol type "image". */
  source?: string;
  /** Style classes of the shape. */
  svgClassName?: string;
  /** Inline styles of the shape. */
  svgStyle?: object;
  className?: string;
  style?: object;
  /** Whether there is more to see of the item. Default: what the legend says. */
  drilling?: 'on' | 'off' | 'inherit';
  /** The looks of the parts of a box plot. */
  _boxPlot?: Record<string, unknown>;
  /** Tells what is dragged with the item. */
  _getDataContext?(): object;
}

/** Items that belong together. */
export interface LegendSection {
  id?: string;
  title?: string;
  items?: LegendItem[];
  sections?: LegendSection[];
  /** Whether people can hide what is in the section. Default: "off". */
  collapsible?: 'on' | 'off';
}

/** Gaps in pixels. */
export interface LegendLayoutOptions {
  titleGapHeight: number;
  symbolGapWidth: number;
  /** Added to the height of a symbol. */
  symbolGapHeight: number;
  rowGap: number;
  columnGap: number;
  sectionGapHeight: number;
  /** How far sections stand in from those around them. */
  sectionIndent: number;
}

export interface LegendOptions {
  title?: string | null;
  sections?: LegendSection[] | null;
  orientation: 'horizontal' | 'vertical';
  /** "start" and "end" follow the reading direction. */
  halign: 'start' | 'center' | 'end' | 'left' | 'right';
  textStyle: CSSStyle;
  _sectionTitleStyle: CSSStyle;
  /** Of what lies behind an item under the pointer, as a style length. */
  _hoverBorderRadius?: string;
  symbolWidth: number;
  symbolHeight: number;
  layout: LegendLayoutOptions;
  backgroundColor?: string | null;
  borderColor?: string | null;
  dnd?: { drag?: { series?: object }; drop?: { legend?: object } } | null;
  _dropColor: string;
  /** "off" and "none" keep people from hiding categories. */
  hideAndShowBehavior: string;
  hoverBehavior: 'dim' | 'none';
  /** Milliseconds, or a time as styles have it. */
  hoverBehaviorDelay: number | string;
  drilling?: 'on' | 'off';
  hiddenCategories: string[];
  highlightedCategories: string[] | null;
  /** Set when `hiddenCategories` has taken in what the items say of their visibility. */
  _isVisibilityKnown?: boolean;
  /** The sections that are open, by `id` or else `title`. Without it all are. */
  expanded?: ExpandedSections | null;
  translations?: Record<string, string>;
  /** The style classes of the icons of closed and open sections. */
  _resources?: { closed?: string; open?: string };
}

/** A key set, which never changes: its operations give another one. */
export interface ExpandedSections {
  has(key: unknown): boolean;
  add(keys: unknown[]): ExpandedSections;
  delete(keys: unknown[]): ExpandedSections;
}
