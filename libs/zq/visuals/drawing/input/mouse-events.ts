import { LumoMouseEvent, type LumoTouchEvent } from '../events/event-wrappers';
import type { Point } from '../geometry/point';
import { Agent } from '../page/agent';
import type { Displayable } from '../scene/displayable';
import { findDisplayable } from '../scene/element-owner';
import { isNear, SvgDocumentUtils, takeNextClick } from '../scene/svg-document-utils';
import { ClickTiming } from './click-timing';
import type { ComponentEvent } from './component-events';
import { isInterruption, takeEvent } from './event-info';
import { isSelectable, type LogicalObject } from './logical-object';
import type { FoundObject } from './object-events';
import { PopupEvents } from './popup-events';

/** Follows the pointer. */
export abstract class MouseEvents extends PopupEvents {
  readonly #clicks = new ClickTiming(
    this._context,
    (event) => this.OnClick(event),
    (before, now) => this.isSameItem(before, now),
  );
  /** Where the button of the mouse went down. */
  #press: LumoMouseEvent | null = null;
  #hovered: FoundObject = {};
  /** On the page, where the pointer was last seen to move. */
  protected lastPlace: Point | null = null;

  /** Whether the target does something by a double click. Its single clicks come later then. */
  IsDoubleClickable(_event: LumoMouseEvent): boolean {
    return false;
  }

  _onClick(event: LumoMouseEvent): void {
    if (this.#endsDrag(event) || !this.claimEvent(event)) this.followClick(event);
    else if (this.IsDoubleClickable(event)) this.#clicks.note(event);
    else this.OnClick(event);
  }

  OnClick(event: LumoMouseEvent): void {
    const { logicalObject: object, displayable } = this.GetLogicalObjectAndDisplayable(event.target);
    this.OnClickInternal(event);
    this.ProcessSelectionEventHelper(object, event.ctrlKey);
    this.followClick(event, object);
    // What is said of the object tells whether it is selected. The host may have drawn it anew for that.
    if (object && displayable?.getElem().isConnected) this.UpdateActiveElement(object, displayable);
  }

  /** Called before a click selects anything. */
  OnClickInternal(_event: LumoMouseEvent): void {}

  _onDblClick(event: LumoMouseEvent): void {
    const isDoubleClickable = this.IsDoubleClickable(event);
    const isDouble = this.#clicks.takeDouble();
    if (isDouble || !isDoubleClickable) this.OnDblClick(event);
  }

  OnDblClick(event: LumoMouseEvent): void {
    this.OnDblClickInternal(event);
  }

  OnDblClickInternal(_event: LumoMouseEvent): void {}

  OnContextMenu(event: LumoMouseEvent): void {
    this._onContextMenuHelper(event, this.GetLogicalObject(event.target));
  }

  /** Selects what the menu is for. Beside all items, the selection stays. */
  _onContextMenuHelper(event: LumoMouseEvent, object?: LogicalObject): void {
    const hasPopup = this._processActionPopup(event.target, { x: event.pageX, y: event.pageY });
    if (hasPopup) event.preventDefault();
    if (!isSelectable(object)) return;
    // There a click with Control asks for the menu. It must not take anything out of the selection.
    if (Agent.os === 'mac' && object.isSelected()) return;
    this.ProcessSelectionEventHelper(object, event.ctrlKey);
  }

  PreOnMouseOver(event: LumoMouseEvent): void {
    this.OnMouseOver(event);
  }

  OnMouseOver(event: LumoMouseEvent): void {
    const { logicalObject, displayable } = this.GetLogicalObjectAndDisplayable(event.target);
    // Browsers don't tell that the pointer has left what was taken out from under it.
    const { logicalObject: previous } = this.#hovered;
    if (previous && previous !== logicalObject) this.#leave(event, previous);
    if (!logicalObject) return;
    this.#enter(event, { logicalObject, displayable });
    // When new data comes in under a pointer that rests, no move follows. The user may be at the keyboard by then.
    const isResting = event.pageX === this.lastPlace?.x && event.pageY === this.lastPlace.y;
    if (isResting && !this.isPointing) return;
    this.UpdateActiveElement(logicalObject, displayable);
    if (isResting) this.#showTip(event, { logicalObject, displayable });
  }

  PreOnMouseOut(event: LumoMouseEvent): void {
    this.OnMouseOut(event);
  }

  OnMouseOut(event: LumoMouseEvent): void {
    const object = this.GetLogicalObject(event.target);
    if (object && object !== this.GetLogicalObject(event.relatedTarget)) this.#leave(event, object);
  }

  /** All that browsers tell of a pointer that is gone before they find what was drawn anew under it. */
  protected leaveComponent(event: LumoMouseEvent | null): void {
    const { logicalObject } = this.#hovered;
    if (logicalObject) this.#leave(event, logicalObject);
  }

  /** Follows the mouse to what lies under it now. */
  protected hover(target: Displayable | null): void {
    const found = this.GetLogicalObjectAndDisplayable(target);
    const { logicalObject: previous } = this.#hovered;
    if (found.logicalObject === previous) return;
    if (previous) this.#leave(null, previous);
    this.#enter(null, found);
  }

  OnMouseMove(event: LumoMouseEvent): void {
    const found = this.GetLogicalObjectAndDisplayable(event.target);
    // Drawn anew to show that it is hovered, an object misses the very move that has brought the pointer. What lies
    // around it gets that.
    const around = this.GetLogicalObject(this.#hovered.displayable?.getParent());
    this.#showTip(event, found.logicalObject === around ? this.#hovered : found);
    this.lastPlace = { x: event.pageX, y: event.pageY };
    this.isPointing = true;
  }

  OnMouseDown(event: LumoMouseEvent): void {
    this.#press = event;
    if (event.getNativeEvent().detail <= 1) this.#clicks.forgetLast();
    if (isInterruption(event.getNativeEvent())) this.#awaitClick(event);
    else this.#correctTarget(event);
    if (this.isInActionPopup()) this.CustomTooltipManager.closeActionTooltip();
    this.PrepareDrag(event);
  }

  OnMouseUp(event: LumoMouseEvent): void {
    const target = event.button === 0 ? this.#findRedrawn(event) : null;
    if (target) this.#clickOn(target, event);
  }

  /** Called by components that listen to the wheel. */
  OnMouseWheel(_event: LumoMouseEvent): void {}

  /** Ends what the component drags itself, and gives the event that it has for its host. */
  endDrag(): ComponentEvent | null {
    return null;
  }

  /** Notes what would be dragged if the pointer moved now. */
  abstract PrepareDrag(event: LumoMouseEvent | LumoTouchEvent): void;

  protected releasePointer(): void {
    this.#clicks.stop();
  }

  #showTip(event: LumoMouseEvent, { logicalObject, displayable }: FoundObject): void {
    if (!logicalObject) return;
    this.ProcessObjectTooltip(event, event.pageX, event.pageY, logicalObject, displayable);
  }

  #enter(event: LumoMouseEvent | null, found: FoundObject): void {
    const { logicalObject: object } = found;
    if (!object) return;
    this.#hovered = found;
    this.getSelectionHandler(object)?.processMouseOver(object);
    this.ProcessRolloverEvent(event, object, true);
  }

  #leave(event: LumoMouseEvent | null, object: LogicalObject): void {
    const isGone = this.#hovered.displayable?.getElem().isConnected === false;
    this.#hovered = {};
    this.getSelectionHandler(object)?.processMouseOut(object);
    this.ProcessRolloverEvent(event, object, false);
    // After a key, the tip is that of the item that the keyboard is at.
    if (!this.isPointing) return;
    // The pointer may still be on what has taken its place.
    if (isGone) this.suspendTooltip();
    else this.hideTooltip();
  }

  /**
   * A press that has ended an animation may have moved its item away from under the pointer. That is still what the user
   * means, but browsers tell of no click on it.
   */
  #awaitClick(press: LumoMouseEvent): void {
    if (SvgDocumentUtils.elementFromTouch(press.getNativeEvent()) === press.target) return;
    const release = (nativeEvent: MouseEvent) => {
      const event = new LumoMouseEvent(nativeEvent);
      const { target } = press;
      if (event.button !== 0 || !target?.getElem().isConnected || !isNear(press, event)) return;
      this.#clickOn(target, event);
    };
    document.addEventListener('mouseup', release, { capture: true, once: true });
  }

  /** Makes up for a click that browsers don't tell of. A button in an item hears of it before the item does. */
  #clickOn(target: Displayable, release: LumoMouseEvent): void {
    this.#press = null;
    // Managers inside each other all find that it is missing.
    if (!takeEvent(release, this)) return;
    target.getElem().dispatchEvent(new MouseEvent('click', release.getNativeEvent()));
    takeNextClick(target);
  }

  /** An item that was drawn anew just before the press, to show that it is hovered, leaves that to what is around it. */
  #correctTarget(press: LumoMouseEvent): void {
    const target = SvgDocumentUtils.elementFromTouch(press.getNativeEvent());
    if (target && press.target?.getElem().contains(target.getElem())) press.target = target;
  }

  /**
   * What is at the place of a pressed item that was drawn anew during the press or just before. Browsers tell of no
   * click on it then.
   */
  #findRedrawn(event: LumoMouseEvent): Displayable | null {
    const press = this.#press;
    if (!press?.target || !isNear(press, event)) return null;
    const isCorrected = press.target !== findDisplayable(press.getNativeEvent().target);
    if (press.target.getElem().isConnected && !isCorrected) return null;
    const target = SvgDocumentUtils.elementFromTouch(event.getNativeEvent());
    return this.isSameItem(press.target, target) ? target : null;
  }

  /** Browsers take a drag from one thing to another for a click on what lies around both. */
  #endsDrag({ target }: LumoMouseEvent): boolean {
    const pressed = this.#press?.target;
    this.#press = null;
    if (!pressed || pressed === target) return false;
    const object = this.GetLogicalObject(target);
    return !object || object !== this.GetLogicalObject(pressed);
  }
}
