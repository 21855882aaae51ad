import { findNextInOrder } from 'zqs/zqlumo-items';
import { Agent, KeyboardHandler, LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { PictoChart } from './picto-chart';
import type { LumoPictoChartItem } from './picto-item';

/** Leads the keyboard from item to item in their order, which arrows follow as the grid is filled. */
export class LumoPictoChartKeyboardHandler extends KeyboardHandler {
  /** Nothing before the first item and behind the last. */
  getNextNavigable(
    chart: PictoChart,
    item: LumoPictoChartItem,
    event: Pick<LumoKeyboardEvent, 'keyCode'>,
  ): LumoPictoChartItem | null {
    const { layoutOrigin } = chart.getOptions();
    const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW } = LumoKeyboardEvent;
    const fromRight = layoutOrigin.endsWith('End') !== Agent.isRightToLeft(chart.getCtx());
    const onwardKeys = [
      fromRight ? LEFT_ARROW : RIGHT_ARROW,
      layoutOrigin.startsWith('bottom') ? UP_ARROW : DOWN_ARROW,
    ];
    const items = chart.getObjects().filter((candidate) => !candidate.isNone());
    return findNextInOrder(item, event, items, onwardKeys);
  }
}
