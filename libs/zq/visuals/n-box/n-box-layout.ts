import { Rectangle } from 'zqs/zqlumo-toolkit';
import type { NBoxGrid } from './n-box-grid';

/** The rows or the columns that shrink are this large, as long as there is room, in pixels. */
const MINIMIZED_SIZE = 40;
/** The part that all of them may take together. */
const MINIMIZED_PART = 0.5;

interface Track {
  start: number;
  size: number;
}

/** Divides an extent into rows or columns. @param maximized the one that gets what the others leave; or -1 */
function layoutTracks(count: number, extent: number, maximized: number): Track[] {
  const even = extent / count;
  const minimized =
    maximized < 0 ? even : Math.min(MINIMIZED_SIZE, (extent * MINIMIZED_PART) / Math.max(count - 1, 1));
  let start = 0;
  return Array.from({ length: count }, (_, i) => {
    const size = i === maximized ? extent - minimized * (count - 1) : minimized;
    const track = { start, size };
    start += size;
    return track;
  });
}

/** The room of a column, with the first one where people begin to read. */
export function getColDims(
  grid: NBoxGrid,
  column: number,
  { x, y, w, h }: Rectangle,
  isRtl: boolean,
): Rectangle {
  const { start, size } = layoutTracks(grid.columns.length, w, grid.maximizedColumn)[column];
  return new Rectangle(isRtl ? x + w - size - start : x + start, y, size, h);
}

export function getRowDims(grid: NBoxGrid, row: number, { x, y, w, h }: Rectangle): Rectangle {
  const { start, size } = layoutTracks(grid.rows.length, h, grid.maximizedRow)[row];
  return new Rectangle(x, y + start, w, size);
}

/** The cell's ground. The gap to the next one lies half on each side. */
export function getCellDims(
  grid: NBoxGrid,
  cellIndex: number,
  space: Rectangle,
  gap: number,
  isRtl: boolean,
): Rectangle {
  const [row, column] = grid.getPlace(cellIndex);
  const { x, w } = getColDims(grid, column, space, isRtl);
  const { y, h } = getRowDims(grid, row, space);
  return new Rectangle(x + gap / 2, y + gap / 2, Math.max(w - gap, 0), Math.max(h - gap, 0));
}

/** How nodes look that stand side by side. All of a drawing are the same. */
export interface NodeLayout {
  indicatorSectionWidth: number;
  iconSectionWidth: number;
  /** 0 where there is no room for labels. */
  labelSectionWidth: number;
  nodeHeight: number;
}

/** Pixels between the edge of a cell and what it holds. */
export const CELL_PADDING = 6;
/** Pixels between nodes. */
export const NODE_GAP = 6;
/** Around the nodes of a list, which their rings and the scrollbar need. */
export const LIST_MARGIN = 6;

/** The sides of nodes without labels. */
const [LARGEST_SIDE, SMALLEST_SIDE] = [32, 10];
/** Labels that were narrower would say nothing. */
const SMALLEST_LABEL = 48;
const INDICATOR_WIDTH = 8;
const INDICATOR_ICON_WIDTH = 16;

/** What the nodes of a drawing need. */
export interface NodeContent {
  hasIcons: boolean;
  hasIndicators: boolean;
  hasIndicatorIcons: boolean;
  /** With the room around it; 0 without labels. */
  labelWidth: number;
  /** With the room around them: of all lines of a label, and of the first one alone. */
  labelHeights: readonly number[];
}

/** A part of the drawing that takes nodes. */
export interface NodeSpace {
  w: number;
  h: number;
  count: number;
}

export function getNodeWidth(layout: NodeLayout): number {
  return layout.indicatorSectionWidth + layout.iconSectionWidth + layout.labelSectionWidth;
}

/** How many nodes stand side by side and how many one above the other. */
export function countPlaces({ w, h }: Pick<NodeSpace, 'w' | 'h'>, layout: NodeLayout) {
  const count = (extent: number, size: number) =>
    Math.max(Math.floor((extent + NODE_GAP) / (size + NODE_GAP)), 0);
  return { columns: count(w, getNodeWidth(layout)), rows: count(h, layout.nodeHeight) };
}

function getIndicatorWidth({ hasIndicators, hasIndicatorIcons }: NodeContent): number {
  if (hasIndicatorIcons) return INDICATOR_ICON_WIDTH;
  return hasIndicators ? INDICATOR_WIDTH : 0;
}

/** Labels as wide as they need, then ever narrower, so that one more column fits each time. */
function* getLabelledLayouts(width: number, content: NodeContent): Generator<NodeLayout> {
  const { hasIcons, labelWidth, labelHeights } = content;
  if (labelWidth === 0) return;
  const indicatorSectionWidth = getIndicatorWidth(content);
  for (let columns = 1; ; columns++) {
    // People know more by a whole first line than by the beginnings of two.
    for (const nodeHeight of labelHeights) {
      const iconSectionWidth = hasIcons ? nodeHeight : 0;
      const other = indicatorSectionWidth + iconSectionWidth;
      const room = Math.floor((width + NODE_GAP) / columns - NODE_GAP - other);
      if (room < Math.min(SMALLEST_LABEL, labelWidth)) return;
      const labelSectionWidth = Math.min(room, labelWidth);
      yield { indicatorSectionWidth, iconSectionWidth, labelSectionWidth, nodeHeight };
    }
  }
}

/** From the largest one on. */
function getSmallLayouts(content: NodeContent): NodeLayout[] {
  const indicator = getIndicatorWidth(content);
  return Array.from({ length: LARGEST_SIDE - SMALLEST_SIDE + 1 }, (_, i) => {
    const side = LARGEST_SIDE - i;
    const indicatorSectionWidth = Math.min(indicator, Math.round(side / 3));
    const iconSectionWidth = side - indicatorSectionWidth;
    return { indicatorSectionWidth, iconSectionWidth, labelSectionWidth: 0, nodeHeight: side };
  });
}

/** The look that says most of those in which all nodes have room, or else the smallest one. */
export function layoutNodes(spaces: readonly NodeSpace[], content: NodeContent): NodeLayout {
  const width = Math.min(...spaces.map(({ w }) => w));
  const fits = (layout: NodeLayout) =>
    spaces.every((space) => {
      const { columns, rows } = countPlaces(space, layout);
      return columns * rows >= space.count;
    });
  for (const layout of getLabelledLayouts(width, content)) if (fits(layout)) return layout;
  const small = getSmallLayouts(content);
  return small.find(fits) ?? small[small.length - 1];
}

/** The look in a list that scrolls: labels as wide as they need, and together as wide as the list. */
export function layoutNodeList(width: number, content: NodeContent): NodeLayout {
  const [widest] = getLabelledLayouts(width, content);
  if (!widest) return getSmallLayouts(content)[0];
  const { columns } = countPlaces({ w: width, h: 0 }, widest);
  const rest = Math.floor((width + NODE_GAP) / columns) - NODE_GAP - getNodeWidth(widest);
  return { ...widest, labelSectionWidth: widest.labelSectionWidth + rest };
}
