import { findNextInOrder } from 'zqs/zqlumo-items';
import {
  Agent,
  LumoKeyboardEvent as KeyboardEvent,
  KeyboardHandler,
  type LogicalObject,
  type LumoKeyboardNavigable,
} from 'zqs/zqlumo-toolkit';

/** Leads the keyboard from tag to tag in the order in which people read them. */
export class LumoTagCloudKeyboardHandler extends KeyboardHandler {
  /** Nothing before the first tag and behind the last. */
  static override getNextNavigable<T extends LumoKeyboardNavigable>(
    current: T,
    event: Pick<KeyboardEvent, 'keyCode'>,
    peers: readonly T[],
  ): T | null {
    const { getDisplayable }: LogicalObject = current;
    const isRtl = Agent.isRightToLeft(getDisplayable?.call(current)?.getCtx());
    const { LEFT_ARROW, RIGHT_ARROW, DOWN_ARROW } = KeyboardEvent;
    return findNextInOrder(current, event, peers, [isRtl ? LEFT_ARROW : RIGHT_ARROW, DOWN_ARROW]);
  }
}
