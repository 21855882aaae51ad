import { Agent, Rectangle } from 'zqs/zqlumo-toolkit';
import type { PictoChart } from './picto-chart';
import type { LayoutInfo, PlacedItem, PlacedShape } from './picto-grid';

function canUnite(a: Rectangle, b: Rectangle): boolean {
  const isInRow = a.y === b.y && a.h === b.h && (a.x + a.w === b.x || b.x + b.w === a.x);
  const isInColumn = a.x === b.x && a.w === b.w && (a.y + a.h === b.y || b.y + b.h === a.y);
  return isInRow || isInColumn;
}

/** Leads from the grid to where its cells are drawn: the corner from which it is filled may be any of the four. */
export class PictoGeometry {
  readonly isVertical: boolean;
  /** Whether the grid is filled from the right, and whether from the bottom. */
  readonly fromRight: boolean;
  readonly fromBottom: boolean;
  /** Pixels between shapes. */
  readonly gap: number;

  constructor(
    private readonly chart: PictoChart,
    private readonly info: LayoutInfo,
  ) {
    const { layout, layoutOrigin, _gapRatio } = chart.getOptions();
    this.isVertical = layout === 'vertical';
    this.fromRight = layoutOrigin.endsWith('End') !== Agent.isRightToLeft(chart.getCtx());
    this.fromBottom = layoutOrigin.startsWith('bottom');
    this.gap = _gapRatio * Math.min(info.colWidth, info.rowHeight);
  }

  /** Where a shape is drawn. */
  getShapeBounds({ col, row }: PlacedShape, { colSpan, rowSpan }: PlacedItem): Rectangle {
    const { x, y, w, h } = this.#toPixels(new Rectangle(col, row, colSpan, rowSpan));
    return new Rectangle(x + this.gap / 2, y + this.gap / 2, w - this.gap, h - this.gap);
  }

  /** What is left of a shape of which only a part is drawn. It is filled as the grid is. */
  getPartBounds({ part }: PlacedShape, { x, y, w, h }: Rectangle): Rectangle {
    if (this.isVertical) return new Rectangle(x, this.fromBottom ? y + h * (1 - part) : y, w, h * part);
    return new Rectangle(this.fromRight ? x + w * (1 - part) : x, y, w * part, h);
  }

  /** The ground of all shapes of an item, in as few boxes as cover it. */
  getGround({ shapes, colSpan, rowSpan }: PlacedItem): Rectangle[] {
    const boxes: Rectangle[] = [];
    for (const { col, row } of shapes) {
      boxes.push(new Rectangle(col, row, colSpan, rowSpan));
      while (boxes.length > 1 && canUnite(boxes[boxes.length - 2], boxes[boxes.length - 1])) {
        const last = boxes.pop() as Rectangle;
        boxes.push((boxes.pop() as Rectangle).getUnion(last));
      }
    }
    return boxes.map((box) => this.#toPixels(box));
  }

  #toPixels({ x, y, w, h }: Rectangle): Rectangle {
    const { colWidth, rowHeight } = this.info;
    const [left, top, width, height] = [x * colWidth, y * rowHeight, w * colWidth, h * rowHeight];
    return new Rectangle(
      this.fromRight ? this.chart.getWidth() - left - width : left,
      this.fromBottom ? this.chart.getHeight() - top - height : top,
      width,
      height,
    );
  }
}
