import { Line, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { LumoAxis } from './axis';
import type { LabelRow } from './axis-rows';
import { LumoGroupAxisInfo } from './group-axis';

/** Draws lines from the plot area past the labels, where a category ends that holds others. */
export function drawSeparators(axis: LumoAxis, space: Rectangle, rows: readonly LabelRow[]): void {
  const info = axis.getInfo();
  const color = axis.getOptions()._content?.separatorColor;
  if (!(info instanceof LumoGroupAxisInfo) || !color) return;
  const drawn = new Set<number>();
  const endLevel = info.getSeparatorStartLevel();
  // Where an outer category ends, an inner one does too: the longest line comes first.
  for (let level = 0; level < endLevel; level++) {
    const row = rows.find((candidate) => candidate.level === level);
    for (const coord of info._getBoundaryCoords(level)) {
      if (!row || drawn.has(coord)) continue;
      drawn.add(coord);
      const line = createLine(axis, space, coord, row.offset + row.thickness);
      line.setSolidStroke(color);
      line.setPixelHinting(true);
      line.setMouseEnabled(false);
      axis.addChild(line);
    }
  }
}

function createLine(axis: LumoAxis, { x, y, w, h }: Rectangle, coord: number, length: number): Line {
  const context = axis.getCtx();
  switch (axis.getOptions().position) {
    case 'top':
      return new Line(context, coord, y + h - length, coord, y + h);
    case 'bottom':
      return new Line(context, coord, y, coord, y + length);
    case 'left':
      return new Line(context, x + w - length, coord, x + w, coord);
    default:
      return new Line(context, x, coord, x + length, coord);
  }
}
