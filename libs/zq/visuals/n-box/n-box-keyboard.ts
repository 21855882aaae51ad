import { clamp } from 'zqs/zqcore-base';
import { Agent, KeyboardHandler, LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import type { LumoNBoxCategoryNode } from './n-box-category-node';
import type { LumoNBoxCell } from './n-box-cell';

const { OPEN_BRACKET, CLOSE_BRACKET, UP_ARROW, DOWN_ARROW, LEFT_ARROW, RIGHT_ARROW } = LumoKeyboardEvent;

type Key = Pick<LumoKeyboardEvent, 'keyCode'>;

/** Arrows lead to what is nearest on the same level, "[" leads into it and "]" out of it. */
export class LumoNBoxKeyboardHandler extends KeyboardHandler {
  /** The next cell as people see it. At the edge of the grid it is the same one. */
  static getNextNavigableCell(
    { cellIndex }: LumoNBoxCell,
    { keyCode }: Key,
    cells: readonly LumoNBoxCell[],
    nbox: NBox,
  ): LumoNBoxCell {
    const { grid } = nbox.drawing.data;
    const [row, column] = grid.getPlace(cellIndex);
    const isRtl = Agent.isRightToLeft(nbox.getCtx());
    const step = (back: number, onwards: number) => Number(keyCode === onwards) - Number(keyCode === back);
    const nextRow = clamp(row + step(UP_ARROW, DOWN_ARROW), 0, grid.rows.length - 1);
    const [back, onwards] = isRtl ? [RIGHT_ARROW, LEFT_ARROW] : [LEFT_ARROW, RIGHT_ARROW];
    const nextColumn = clamp(column + step(back, onwards), 0, grid.columns.length - 1);
    return cells[nextRow * grid.columns.length + nextColumn];
  }

  /** @param current nothing for the first one */
  static getNextNavigableCategoryNode(
    current: LumoNBoxCategoryNode | null,
    event: Key,
    nodes: readonly LumoNBoxCategoryNode[],
  ): LumoNBoxCategoryNode | null {
    return current ? KeyboardHandler.getNextNavigable(current, event, nodes) : (nodes[0] ?? null);
  }

  override isNavigationEvent(event: LumoKeyboardEvent): boolean {
    return (
      super.isNavigationEvent(event) || event.keyCode === OPEN_BRACKET || event.keyCode === CLOSE_BRACKET
    );
  }

  /** On the way through cells, the selection stays. */
  override isSelectionEvent(event: LumoKeyboardEvent): boolean {
    return super.isSelectionEvent(event) && this._eventManager.getFocus()?.isSelectable?.() === true;
  }
}
