import {
  EventManager,
  LumoKeyboardEvent as KeyboardEvent,
  KeyboardHandler,
  type LogicalObject,
} from 'zqs/zqlumo-toolkit';
import type { TimeComponentEventManager } from './time-events';

/** Of the view, by which a page key moves it. */
const PAGE = 0.25;

/** Moves and zooms a view of time by keys, beside leading from object to object. */
export class TimeComponentKeyboardHandler extends KeyboardHandler {
  declare protected readonly _eventManager: TimeComponentEventManager;

  override processKeyDown(event: KeyboardEvent): LogicalObject | null {
    // With Control, these keys zoom the page.
    if (!event.ctrlKey) this.#zoom(event);
    const page = { [KeyboardEvent.PAGE_UP]: -PAGE, [KeyboardEvent.PAGE_DOWN]: PAGE }[event.keyCode];
    if (page) {
      if (event.shiftKey) this._eventManager.panBy(page, 0);
      else this._eventManager.panBy(0, page);
      EventManager.consumeEvent(event);
    }
    return super.processKeyDown(event);
  }

  #zoom(event: KeyboardEvent): void {
    if (KeyboardEvent.isPlus(event) || KeyboardEvent.isEquals(event)) this._eventManager.HandleZoomInClick();
    else if (KeyboardEvent.isMinus(event) || KeyboardEvent.isUnderscore(event)) {
      this._eventManager.HandleZoomOutClick();
    }
  }
}
