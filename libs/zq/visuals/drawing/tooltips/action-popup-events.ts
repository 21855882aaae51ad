import type { LumoMouseEvent } from '../events/event-wrappers';
import { EventManager } from '../input/event-manager';
import type { ComponentTouchEvent } from '../input/touch/component-touch-event';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { CommandRow } from './action-popup';
import type { LumoCustomTooltipManager } from './action-popup-manager';

/** Lets the user choose one of the popup's commands. */
export class LumoCustomTooltipEventHandler extends EventManager {
  constructor(
    context: LumoContext,
    private readonly _customTooltipManager: LumoCustomTooltipManager,
  ) {
    super(context);
  }

  override OnClick(event: LumoMouseEvent): void {
    super.OnClick(event);
    this._handleMenuClick(event.target);
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    this._handleMenuClick(event.target);
    // The click would go to what is behind the popup, which is gone by then.
    event.getNativeEvent()?.preventDefault();
    return true;
  }

  /** Slow taps count as well, since there is nothing else to do with a command. */
  override HandleTouchHoverEndInternal(event: ComponentTouchEvent): void {
    if (event.getNativeEvent()) this._handleMenuClick(event.target);
  }

  /** Closes the popup first, so that the command finds the component without it. */
  _handleMenuClick(targetObj: Displayable | null): void {
    let displayable = targetObj;
    while (displayable && !(displayable instanceof CommandRow)) displayable = displayable.getParent();
    if (!displayable) return;
    this._customTooltipManager.closeActionTooltip();
    displayable._menu.FireActionTooltipItem(this._customTooltipManager.getActionPopupObj());
  }
}
