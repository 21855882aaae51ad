import { KeyboardHandler, LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';

/** Leads the keyboard along a level with arrows, and with brackets from level to level. */
export class LumoTreeKeyboardHandler extends KeyboardHandler {
  override isNavigationEvent(event: LumoKeyboardEvent): boolean {
    const { OPEN_BRACKET, CLOSE_BRACKET } = LumoKeyboardEvent;
    return (
      event.keyCode === OPEN_BRACKET || event.keyCode === CLOSE_BRACKET || super.isNavigationEvent(event)
    );
  }
}
