import { findNextInOrder } from 'zqs/zqlumo-items';
import {
  Agent,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoKeyboardNavigable,
} from 'zqs/zqlumo-toolkit';

/** Leads the keyboard from tag to tag in the order in which people read them. */
export class LumoTagCloudKeyboardHandler extends KeyboardHandler {
  /** Nothing before the first tag and behind the last. */
  static override getNextNavigable<T extends LumoKeyboardNavigable>(
    current: T,
    event: Pick<LumoKeyboardEvent, 'keyCode'>,
    peers: readonly T[],
  ): T | null {
    const { getDisplayable }: LogicalObject = current;
    const isRtl = Agent.isRightToLeft(getDisplayable?.call(current)?.getCtx());
    const { LEFT_ARROW, RIGHT_ARROW, DOWN_ARROW } = LumoKeyboardEvent;
    return findNextInOrder(current, event, peers, [isRtl ? LEFT_ARROW : RIGHT_ARROW, DOWN_ARROW]);
  }
}
