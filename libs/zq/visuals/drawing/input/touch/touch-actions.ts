import type { LumoTouch, LumoTouchEvent } from '../../events/event-wrappers';
import { SvgDocumentUtils } from '../../scene/svg-document-utils';
import { findDisplayable, isSelectable, type LogicalObject } from '../logical-object';
import { MouseEvents } from '../mouse-events';
import { SelectionHandler } from '../selection-handler';
import { ComponentTouchEvent } from './component-touch-event';
import { TouchManager } from './touch-manager';
import { canScrollAround, SCROLL_TOLERANCE, TouchResponse } from './touch-response';

type ActionEvent = LumoTouchEvent | ComponentTouchEvent;

/** The finger that acts. */
function getTouch(event: ActionEvent): LumoTouch {
  return event instanceof ComponentTouchEvent ? event.touch : (event.touches[0] ?? event.changedTouches[0]);
}

/** Lets fingers do what a pointer does: hover over objects, select them and ask for their commands. */
export abstract class TouchActions extends MouseEvents {
  static readonly TOUCH_RESPONSE_TOUCH_START = TouchResponse.TOUCH_START;
  static readonly TOUCH_RESPONSE_TOUCH_HOLD = TouchResponse.TOUCH_HOLD;
  static readonly TOUCH_RESPONSE_AUTO = TouchResponse.AUTO;
  static readonly _TOUCH_RESPONSE_PADDING_CHECK = SCROLL_TOLERANCE;

  readonly TouchManager = new TouchManager(`${this._context.getStage().getId()}`, this._context, () =>
    this.hideTooltip(),
  );
  /** What each finger is over that acts at once. */
  readonly #hovered = new Map<number, LogicalObject | undefined>();

  getTouchManager(): TouchManager {
    return this.TouchManager;
  }

  /** When touches begin to act here. */
  GetTouchResponse(): string {
    return TouchResponse.AUTO;
  }

  isTouchResponseTouchStart(): boolean {
    const response = this.GetTouchResponse();
    if (response !== TouchResponse.AUTO) return response === TouchResponse.TOUCH_START;
    return !canScrollAround(this._context.getContainer());
  }

  /** Lets a finger act at once, if it is the only one. */
  _saveTouchStart(event: LumoTouchEvent, touch: LumoTouch): void {
    const { HOVER_TOUCH_KEY: key } = TouchManager;
    if (this.TouchManager.getTouchIdsForObj(key).length > 0) return;
    const [move, end] = [this.HandleTouchActionsMove, this.HandleTouchActionsEnd];
    this.TouchManager.saveProcessedTouch(touch.identifier, key, null, key, key, move, end, this);
    this.HandleTouchActionsStart(event, touch);
  }

  HandleTouchActionsStart(event: ActionEvent, touch = getTouch(event)): void {
    const object = this.GetLogicalObject(event.target);
    if (!(event instanceof ComponentTouchEvent)) {
      if (object) this.HandleTouchActionsOver(event);
      this.#hovered.set(touch.identifier, object);
    }
    if (object) this.ProcessRolloverEvent(event, object, true);
    this._processTouchTooltip(event);
    this._prevActionClear = false;
  }

  HandleTouchActionsMove(event: ActionEvent, touch = getTouch(event)): void {
    if (!(event instanceof ComponentTouchEvent)) {
      // The page would scroll under the finger.
      event.preventDefault();
      this.#hover(event, touch);
    }
    const object = this.GetLogicalObject(event.target);
    if (object) this.ProcessRolloverEvent(event, object, true);
  }

  /** @param event nothing when the touch was interrupted, which undoes what it showed and selects nothing */
  HandleTouchActionsEnd(event: ActionEvent | null, touch: LumoTouch): void {
    const target =
      event instanceof ComponentTouchEvent ? event.target : SvgDocumentUtils.elementFromTouch(touch);
    const object = this.GetLogicalObject(target);
    this.#leave(this.#hovered.get(touch.identifier) ?? object);
    this.#hovered.delete(touch.identifier);
    if (!event) return;
    const isHeld = this.TouchManager.getTouchInfo(touch.identifier)?.touchMode === 'longPress';
    this._processTouchSelection(object, isHeld && this._component?.hasContextMenu?.());
    this._processActionPopup(target, { x: touch.pageX, y: touch.pageY });
  }

  HandleTouchActionsOver(event: ActionEvent): void {
    const object = this.GetLogicalObject(event.target);
    this.getSelectionHandler(object)?.processMouseOver(object);
  }

  HandleTouchActionsOut(event: ActionEvent, _touch?: LumoTouch): void {
    const object = this.GetLogicalObject(event.target);
    if (object) this.ProcessRolloverEvent(event, object, false);
    this.getSelectionHandler(object)?.processMouseOut(object);
  }

  /** @param onlySelect keeps what is selected already, since a menu is about to open for it */
  _processTouchSelection(object?: LogicalObject, onlySelect = false): void {
    if (isSelectable(object) && !(onlySelect && object.isSelected())) {
      this.ProcessSelectionEventHelper(object, true);
    }
    this._prevActionClear = false;
  }

  /** A tap beside all items clears the selection. For several items the user has to confirm that. */
  _processTouchSelectionClear(object?: LogicalObject): void {
    const handler = this.getSelectionHandler(object);
    if (!handler || isSelectable(object) || this._prevActionClear) return;
    const isMultiple = handler.getType() === SelectionHandler.TYPE_MULTIPLE;
    if (isMultiple && handler.getSelectedCount() > 1) this.addClearAllActionItem();
    else this.ProcessSelectionEventHelper(null, false);
  }

  /** Shows the tip of what lies under the fingers, as long as they belong together. */
  _processTouchTooltip(event: ActionEvent): void {
    if (this.IsTooltipOfOthers(event)) return;
    const { touchIds, tooltipTarget } = this.TouchManager.getTooltipInfo();
    const object = this.GetLogicalObject(tooltipTarget);
    if (touchIds.length === 0 || !object) {
      this.hideTooltip();
      return;
    }
    const { x, y } = this.TouchManager.calcAveragePosition(touchIds);
    this.ProcessObjectTooltip(event, x, y, object, null);
  }

  /** Follows the finger, since the target of its events stays where it came down. */
  #hover(event: LumoTouchEvent, touch: LumoTouch): void {
    const target = SvgDocumentUtils.elementFromTouch(touch);
    const object = this.GetLogicalObject(target);
    const previous = this.#hovered.get(touch.identifier);
    if (object !== previous) {
      const left = previous && findDisplayable(previous);
      if (left) {
        event.target = left;
        this.HandleTouchActionsOut(event, touch);
      }
      event.target = target;
      if (object) this.HandleTouchActionsOver(event);
      this.#hovered.set(touch.identifier, object);
    }
    event.target = target;
  }

  #leave(object?: LogicalObject): void {
    if (!object) return;
    this.ProcessRolloverEvent(null, object, false);
    this.getSelectionHandler(object)?.processMouseOut(object);
  }
}
