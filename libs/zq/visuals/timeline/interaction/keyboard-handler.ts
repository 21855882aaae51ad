import { TimeComponentKeyboardHandler } from 'zqs/zqlumo-timecomponent';
import { LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { LumoTimelineSeriesNode } from '../items/series-node';

type Located = Pick<LumoTimelineSeriesNode, 'loc'>;

/** Leads the keyboard from item to item: along time in a series, and across it to the other series. */
export class LumoTimelineKeyboardHandler extends TimeComponentKeyboardHandler {
  /** The item after another one or before it; nothing at the ends. */
  static getNextItem<T>(item: T, items: readonly T[], isNext: boolean): T | undefined {
    return items[items.indexOf(item) + (isNext ? 1 : -1)];
  }

  /** The item that stands nearest to another one along the axis. */
  static getClosestItem<T extends Located>(item: Located, items: readonly T[]): T | undefined {
    let closest = items[0];
    for (const other of items) {
      if (Math.abs(other.loc - item.loc) < Math.abs(closest.loc - item.loc)) closest = other;
    }
    return closest;
  }

  /** @param lists the items of all series */
  getNextNavigable(
    item: LumoTimelineSeriesNode,
    { keyCode }: Pick<LumoKeyboardEvent, 'keyCode'>,
    lists: readonly (readonly LumoTimelineSeriesNode[])[],
  ): LumoTimelineSeriesNode | undefined {
    const { LEFT_ARROW, RIGHT_ARROW, DOWN_ARROW } = LumoKeyboardEvent;
    const timeline = item.getTimeline();
    const isSideways = keyCode === LEFT_ARROW || keyCode === RIGHT_ARROW;
    const isForward =
      (keyCode === RIGHT_ARROW || keyCode === DOWN_ARROW) !== (isSideways && timeline.isRTL());
    const { index } = item.getSeries();
    if (isSideways !== timeline.isVertical()) {
      return LumoTimelineKeyboardHandler.getNextItem(item, lists[index], isForward);
    }
    return LumoTimelineKeyboardHandler.getClosestItem(item, lists[index + (isForward ? 1 : -1)] ?? []);
  }
}
