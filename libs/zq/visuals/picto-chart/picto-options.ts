import type { ItemOptions } from 'zqs/zqlumo-items';
import type { CSSStyle, ShortDesc, TipDataContext, TipRenderer } from 'zqs/zqlumo-toolkit';

/** What functions of the application are told of an item. */
export interface PictoContext extends TipDataContext {
  id: unknown;
  name: string | null;
  count: number;
  color: string;
}

export interface PictoItem {
  /** Default: the name. */
  id?: unknown;
  name?: string | null;
  /** How many shapes there are. The last one may be a part of one. Default: 1. */
  count?: number | null;
  /** A shape by its name, the path of one, or "none" for an empty place. Default: "rectangle". */
  shape?: string | null;
  /** The address of a picture in place of the shape. */
  source?: string | null;
  color?: string | null;
  /** How many cells of the grid each shape takes. Default: 1. */
  columnSpan?: number | null;
  rowSpan?: number | null;
  categories?: string[] | null;
  /** Whether there is more to see of the item. Default: what the chart says. */
  drilling?: 'on' | 'off' | 'inherit' | null;
  shortDesc?: ShortDesc<PictoContext>;
}

export type LayoutOrigin = 'topStart' | 'topEnd' | 'bottomStart' | 'bottomEnd';

export interface PictoChartOptions extends ItemOptions {
  items?: PictoItem[] | null;
  /** Milliseconds, or a time as styles have it. */
  animationDuration: number | string;
  drilling: 'on' | 'off';
  hoverBehaviorDelay: number | string;
  layout: 'horizontal' | 'vertical';
  layoutOrigin: LayoutOrigin;
  /** Of the grid. Default: as many as there is room for. */
  columnCount?: number | null;
  rowCount?: number | null;
  /** Of the cells, in pixels. Default: as large as there is room for. */
  columnWidth?: number | null;
  rowHeight?: number | null;
  tooltip?: { renderer?: TipRenderer<PictoContext> | null } | null;
  /** The rings of selected items. */
  _innerColor?: string;
  _outerColor?: string;
  _defaultColor: string;
  _noneShapeColor: string;
  /** In pixels. */
  _defaultSize: number;
  _defaultShape: string;
  /** How much of a cell stays free. */
  _gapRatio: number;
  _textStyle: CSSStyle;
  _statusMessageStyle: CSSStyle;
  _tooltipLabelStyle: CSSStyle;
  _tooltipValueStyle: CSSStyle;
}

/** @param index among the items, so that an item without a name has the same id in every render */
export function getPictoId({ id, name }: PictoItem, index: number): unknown {
  return id ?? name ?? `_defaultId${index}`;
}
