import { type Context, type Dimension, TextUtils } from 'zqs/zqlumo-toolkit';
import type { LegendItem, LegendOptions } from './legend-options';

export interface Columns {
  width: number;
  numCols: number;
  numRows: number;
}

/** A space that has no room for a single symbol. */
const NO_ROOM: Columns = { width: 0, numCols: 0, numRows: 0 };

/** The same for all rows of items, in whole pixels. */
export function getRowHeight(context: Context, { textStyle, symbolHeight, layout }: LegendOptions): number {
  const textHeight = TextUtils.getTextStringHeight(context, textStyle);
  return Math.ceil(Math.max(textHeight, symbolHeight + layout.symbolGapHeight));
}

/** The room that an item takes whose name is as wide as that. */
export function getItemWidth({ symbolWidth, layout }: LegendOptions, textWidth: number): number {
  return Math.ceil(symbolWidth + layout.symbolGapWidth + textWidth);
}

/**
 * Finds out in how many columns and rows items are shown. Rows that the space is too low for are scrolled to; names
 * that are too long for it are cut.
 * @param hasFewRows fills rows as far as the space is wide, instead of columns as far as it is high
 */
export function calcColumns(
  context: Context,
  options: LegendOptions,
  space: Dimension,
  items: readonly LegendItem[],
  hasFewRows: boolean,
): Columns {
  const { textStyle, symbolWidth, layout } = options;
  const texts = items.map(({ text }) => text);
  const fullWidth = getItemWidth(options, TextUtils.getMaxTextStringWidth(context, texts, textStyle));
  const count = (room: number, size: number, gap: number) =>
    Math.max(Math.floor((room + gap) / (size + gap)), 1);
  const colsInWidth = count(space.w, fullWidth, layout.columnGap);
  const rowsInHeight = count(space.h, getRowHeight(context, options), layout.rowGap);
  const neededCols = hasFewRows ? items.length : Math.ceil(items.length / rowsInHeight);
  const numRows = Math.ceil(items.length / Math.min(neededCols, colsInWidth));
  // The last rows may have taken in what a column was there for.
  const numCols = Math.ceil(items.length / numRows);
  const width = Math.min(fullWidth, (space.w - layout.columnGap * (numCols - 1)) / numCols);
  return width < symbolWidth ? NO_ROOM : { width, numCols, numRows };
}
