import { type Container, OutputText, Rectangle } from 'zqs/zqlumo-toolkit';
import type { LumoNBoxCell } from './n-box-cell';
import type { NBoxData } from './n-box-data';
import { CELL_PADDING } from './n-box-layout';
import { getCellLabelStyle, getLabelHalign } from './n-box-styles';
import { drawCount, drawLabel, drawUpwardLabel } from './n-box-texts';

/** Beginnings of labels that were shorter would only be in the way of the counts, in pixels. */
const SHORTEST_LABEL = 40;

/**
 * Writes the label of a cell and how many nodes it has.
 * @param size the height above the nodes; 0 for no header
 * @returns the label, if there is room for it
 */
export function drawCellHeader(
  header: Container,
  cell: LumoNBoxCell,
  data: NBoxData,
  size: number,
): OutputText | null {
  const isMinimized = data.grid.isCellMinimized(cell.cellIndex);
  if (data.grid._isLabelVertical(cell.cellIndex)) return drawUpwardHeader(header, cell, data);
  const height = isMinimized ? cell.getBox().h : size;
  return height > 0 ? drawLevelHeader(header, cell, data, height, isMinimized) : null;
}

/** The label, and the count at the other end. */
function drawLevelHeader(
  header: Container,
  cell: LumoNBoxCell,
  data: NBoxData,
  height: number,
  isMinimized: boolean,
): OutputText | null {
  const { cellContent, styleDefaults } = data.options;
  const room = new Rectangle(CELL_PADDING, 0, cell.getBox().w - 2 * CELL_PADDING, height);
  const alignment = getLabelHalign(data, cell.getData(), cell.getCtx());
  const isAtRight = alignment === OutputText.H_ALIGN_RIGHT;
  // Where counts take the place of nodes, they stand there.
  if (isMinimized || cellContent !== 'counts') {
    const end = isAtRight ? OutputText.H_ALIGN_LEFT : OutputText.H_ALIGN_RIGHT;
    const style = styleDefaults.cellDefaults.countLabelStyle;
    const count = drawCount(header, cell.getCountLabel(), room, style, end);
    const taken = count ? count.getDimensions().w + CELL_PADDING : 0;
    if (isAtRight) room.x += taken;
    room.w -= taken;
  }
  if (isMinimized && room.w < SHORTEST_LABEL) return null;
  return drawLabel(header, cell.getLabel(), room, getCellLabelStyle(data, cell.cellIndex), alignment);
}

/** The count, and below it the label, which reads upwards. */
function drawUpwardHeader(header: Container, cell: LumoNBoxCell, data: NBoxData): OutputText | null {
  const { w, h } = cell.getBox();
  const countBox = new Rectangle(0, 0, w, Math.min(w, h));
  drawCount(header, cell.getCountLabel(), countBox, data.options.styleDefaults.cellDefaults.countLabelStyle);
  const room = new Rectangle(0, countBox.h, w, h - countBox.h - CELL_PADDING);
  return drawUpwardLabel(header, cell.getLabel(), room, getCellLabelStyle(data, cell.cellIndex));
}
