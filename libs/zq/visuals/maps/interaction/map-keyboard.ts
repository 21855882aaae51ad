/*
 * Fires the canvas's zoomAndCenter event on Shift+0, from the main row or the number pad, and
 * counts the bracket keys and Alt with an angle bracket as navigation.
 */
import { PanZoomCanvasKeyboardHandler } from 'zqs/zqlumo-panzoomcanvas';
import { type LogicalObject, LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import { isLevelKey, isLinkKey } from './map-navigation';

/** Leads the keyboard over the map, and lets it be moved and zoomed by keys. */
export class LumoThematicMapKeyboardHandler extends PanZoomCanvasKeyboardHandler {
  override processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    const { keyCode, ctrlKey, shiftKey } = event;
    const isZero = keyCode === LumoKeyboardEvent.ZERO || keyCode === LumoKeyboardEvent.NUMPAD_ZERO;
    // With Ctrl held as well, the zero goes to the base handler like other keys.
    if (!isZero || !shiftKey || ctrlKey) return super.processKeyDown(event);
    event.preventDefault();
    this._component.getPanZoomCanvas()?.FireZoomEvent('zoomAndCenter');
    return null;
  }

  override isNavigationEvent(event: LumoKeyboardEvent): boolean {
    return super.isNavigationEvent(event) || isLevelKey(event) || isLinkKey(event);
  }
}
