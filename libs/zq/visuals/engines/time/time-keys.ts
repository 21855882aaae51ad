import { EventManager, KeyboardHandler, type LogicalObject, LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { TimeComponentEventManager } from './time-events';

/** Of the view, by which a page key moves it. */
const PAGE = 0.25;

/** Moves and zooms a view of time by keys, beside leading from object to object. */
export class TimeComponentKeyboardHandler extends KeyboardHandler {
  declare protected readonly _eventManager: TimeComponentEventManager;

  override processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    // With Control, these keys zoom the page.
    if (!event.ctrlKey) this.#zoom(event);
    const page = { [LumoKeyboardEvent.PAGE_UP]: -PAGE, [LumoKeyboardEvent.PAGE_DOWN]: PAGE }[event.keyCode];
    if (page) {
      if (event.shiftKey) this._eventManager.panBy(page, 0);
      else this._eventManager.panBy(0, page);
      EventManager.consumeEvent(event);
    }
    return super.processKeyDown(event);
  }

  #zoom(event: LumoKeyboardEvent): void {
    if (LumoKeyboardEvent.isPlus(event) || LumoKeyboardEvent.isEquals(event))
      this._eventManager.HandleZoomInClick();
    else if (LumoKeyboardEvent.isMinus(event) || LumoKeyboardEvent.isUnderscore(event)) {
      this._eventManager.HandleZoomOutClick();
    }
  }
}
