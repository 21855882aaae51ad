import { BaseComponent } from '../../component/base-component';
import { LumoTouchEvent } from '../../events/event-wrappers';
import { EventFactory } from '../component-events';
import { isTaken } from '../event-info';
import { ComponentTouchEvent } from './component-touch-event';
import { FollowedFingers } from './followed-fingers';
import { TouchActions } from './touch-actions';

/** The note of a touch that has closed the popup with commands. */
const POPUP_CLOSED = 'popupClosed';

/** Hears of fingers, and lets them act at once or when they are held or tap. */
export abstract class TouchEvents extends TouchActions {
  /** Keeps the tip that is up through the next move, for components that drag something under it. */
  _preventHideTooltip = false;
  /** Whether the touch that goes on acts at once, and so does nothing more when it is held or taps. */
  protected _touchResponseHandled = false;
  readonly #fingers = new FollowedFingers((event) => this.#followFingers(event as TouchEvent));

  constructor(...args: ConstructorParameters<typeof TouchActions>) {
    super(...args);
    const { TouchManager: manager } = this;
    manager.addTouchEventListener(
      ComponentTouchEvent.TOUCH_HOLD_START_TYPE,
      this.OnComponentTouchHoverStart,
      this,
    );
    manager.addTouchEventListener(
      ComponentTouchEvent.TOUCH_HOLD_MOVE_TYPE,
      this.OnComponentTouchHoverMove,
      this,
    );
    manager.addTouchEventListener(
      ComponentTouchEvent.TOUCH_HOLD_END_TYPE,
      this.OnComponentTouchHoverEnd,
      this,
    );
    manager.addTouchEventListener(
      ComponentTouchEvent.TOUCH_HOVER_OVER_TYPE,
      this.OnComponentTouchHoverOver,
      this,
    );
    manager.addTouchEventListener(
      ComponentTouchEvent.TOUCH_HOVER_OUT_TYPE,
      this.OnComponentTouchHoverOut,
      this,
    );
    manager.addTouchEventListener(ComponentTouchEvent.TOUCH_CLICK_TYPE, this.OnComponentTouchClick, this);
    manager.addTouchEventListener(
      ComponentTouchEvent.TOUCH_DOUBLE_CLICK_TYPE,
      this.OnComponentTouchDblClick,
      this,
    );
  }

  PreEventBubble(event: LumoTouchEvent): void {
    this.TouchManager.preEventBubble(event);
  }

  OnTouchStartBubble(event: LumoTouchEvent): void {
    // A drawing inside this one may have closed the popup that they share.
    if (event.isInitialTouch()) this._popupJustClosed = this.GetEventInfo(event, POPUP_CLOSED) === true;
    if (this.isInActionPopup()) {
      this.CustomTooltipManager.closeActionTooltip();
      this.SetEventInfo(event, POPUP_CLOSED, true);
      // The touch was there to close the popup.
      event.blockTouchHold();
    }
    // A control in the drawing follows its fingers itself.
    if (isTaken(event)) {
      this.TouchManager.noteControlTouch(event);
      return;
    }
    this.#fingers.follow(event.getNativeEvent());
    this.PreEventBubble(event);
    this.PrepareDrag(event);
    this.HandleImmediateTouchStartInternal(event);
    this.#fireLogicalEvents(event);
    this._touchResponseHandled = this.isTouchResponseTouchStart();
    const key = TouchEvents.TOUCH_RESPONSE_TOUCH_START;
    if (!this._touchResponseHandled) this._processTouchTooltip(event);
    else this.TouchManager.processAssociatedTouchAttempt(event, key, this._saveTouchStart, this);
  }

  OnTouchMoveBubble(event: LumoTouchEvent): void {
    this.PreEventBubble(event);
    this.HandleImmediateTouchMoveInternal(event);
    this.#fireLogicalEvents(event);
    if (!this._preventHideTooltip) this._processTouchTooltip(event);
    this._preventHideTooltip = false;
  }

  OnTouchEndBubble(event: LumoTouchEvent): void {
    this.PreEventBubble(event);
    this.HandleImmediateTouchEndInternal(event);
    this.#fireLogicalEvents(event);
  }

  // Components override these for what can't wait until it is known what the fingers do.
  HandleImmediateTouchStartInternal(_event: LumoTouchEvent): void {}
  HandleImmediateTouchMoveInternal(_event: LumoTouchEvent): void {}
  HandleImmediateTouchEndInternal(_event: LumoTouchEvent): void {}

  // And these for what held fingers do.
  HandleTouchHoverStartInternal(_event: ComponentTouchEvent): void {}
  HandleTouchHoverMoveInternal(_event: ComponentTouchEvent): void {}
  HandleTouchHoverEndInternal(_event: ComponentTouchEvent): void {}
  HandleTouchHoverOutInternal(_event: ComponentTouchEvent): void {}

  /** Whether the component has done all that the tap asks for. */
  HandleTouchClickInternal(_event: ComponentTouchEvent): boolean {
    return false;
  }

  HandleTouchDblClickInternal(_event: ComponentTouchEvent): void {}

  OnComponentTouchHoverStart(event: ComponentTouchEvent): void {
    this.HandleTouchHoverStartInternal(event);
    if (!this._touchResponseHandled) this.HandleTouchActionsStart(event);
  }

  OnComponentTouchHoverMove(event: ComponentTouchEvent): void {
    this.HandleTouchHoverMoveInternal(event);
    if (!this._touchResponseHandled) this.HandleTouchActionsMove(event);
  }

  OnComponentTouchHoverOver(event: ComponentTouchEvent): void {
    if (!this._touchResponseHandled) this.HandleTouchActionsOver(event);
    if (!this._preventHideTooltip) this._processTouchTooltip(event);
  }

  OnComponentTouchHoverOut(event: ComponentTouchEvent): void {
    const object = this.GetLogicalObject(event.target);
    if (object && object === this.GetLogicalObject(event.relatedTarget)) return;
    this.HandleTouchHoverOutInternal(event);
    if (!this._touchResponseHandled) this.HandleTouchActionsOut(event);
  }

  OnComponentTouchHoverEnd(event: ComponentTouchEvent): void {
    this.HandleTouchHoverEndInternal(event);
    const nativeEvent = event.getNativeEvent();
    // First, since the menu that may open is for what is selected then.
    if (!this._touchResponseHandled) this.HandleTouchActionsEnd(nativeEvent ? event : null, event.touch);
    // An interrupted touch asks for nothing.
    if (nativeEvent && this.#isInside(event)) {
      this.FireEvent(EventFactory.newTouchHoldReleaseEvent(nativeEvent));
    }
  }

  OnComponentTouchClick(event: ComponentTouchEvent): void {
    const { relatedTarget: before, target } = event;
    if ((before && !this.isSameItem(before, target)) || !this.claimEvent(event)) return;
    const { logicalObject, displayable } = this.GetLogicalObjectAndDisplayable(event.target);
    if (this.HandleTouchClickInternal(event)) return;
    if (!this._touchResponseHandled) this._processTouchSelection(logicalObject);
    if (!this._popupJustClosed) this._processTouchSelectionClear(logicalObject);
    if (!this.CustomTooltipManager.displayActionPopup()) return;
    const { pageX, pageY } = event.touch;
    this.UpdateActionTooltipLaunchedFeedback(displayable ?? null, { x: pageX, y: pageY });
    this.CustomTooltipManager.startActionPopupAtPosition(pageX, pageY, displayable ?? null);
  }

  OnComponentTouchDblClick(event: ComponentTouchEvent): void {
    if (this.claimEvent(event)) this.HandleTouchDblClickInternal(event);
  }

  /** Takes all fingers away from the component. */
  protected releaseFingers(): void {
    this.#fingers.release();
    this.TouchManager.takeAllAway();
  }

  #followFingers(nativeEvent: TouchEvent): void {
    const event = new LumoTouchEvent(nativeEvent);
    if (event.type === LumoTouchEvent.TOUCHMOVE) this.OnTouchMoveBubble(event);
    else this.OnTouchEndBubble(event);
  }

  #fireLogicalEvents(event: LumoTouchEvent): void {
    this.TouchManager.fireLogicalEvents(event);
    this.TouchManager.postEventBubble(event);
  }

  #isInside({ touch: { pageX, pageY } }: ComponentTouchEvent): boolean {
    const component = this._callbackObj;
    if (!(component instanceof BaseComponent)) return false;
    const { x, y } = this._context.pageToStageCoords(pageX, pageY);
    return x >= 0 && x <= component.getWidth() && y >= 0 && y <= component.getHeight();
  }
}
