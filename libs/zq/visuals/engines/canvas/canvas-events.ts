import { DomUtils } from 'zqs/zqdomutils';
import {
  type ComponentCallback,
  type Context,
  type Displayable,
  EventManager,
  LumoMouseEvent,
  type LumoTouchEvent,
  Point,
  SvgDocumentUtils,
  type Touch,
  TouchResponse,
} from 'zqs/zqlumo-toolkit';
import { Momentum } from './momentum';
import type { PanZoomCanvas } from './pan-zoom-canvas';
import { Pinch } from './pinch';

type DragEvent = LumoMouseEvent | LumoTouchEvent;

/** For what fingers are claimed. */
const ZOOM_TOUCH = 'zoomTouch';
const PAN_TOUCH = 'panTouch';
/** After as many milliseconds without a step, people turn the wheel anew. */
const WHEEL_PAUSE = 400;

/** Lets people move the content of a canvas with the mouse or a finger, and zoom with the wheel or two fingers. */
export class PanZoomCanvasEventManager extends EventManager {
  /** Whether content that is thrown goes on by itself. */
  _bMomentumPanning = true;
  readonly #momentum: Momentum;
  #stopDragging: () => void = () => {};
  /** Where the pointer took hold of the content, and where that was. */
  #hold: { pointer: Point; pan: Point } | null = null;
  #hasPanned = false;
  #hasZoomed = false;
  /** What a finger moves until it is lifted. Its first step decides. */
  #moved: 'content' | 'page' | null = null;
  #pinch: Pinch | null = null;
  /** Where the fingers were when the last one came down. */
  #pinchStart: Point[] = [];
  /** The zoom when the first finger came down. */
  #startZoom = 1;
  /** When the canvas last took a step of the wheel, in milliseconds. */
  #lastWheel = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly canvas: PanZoomCanvas,
    context: Context,
    callback?: ComponentCallback | null,
    callbackObj?: unknown,
  ) {
    super(context, callback, callbackObj);
    this.#momentum = new Momentum(canvas);
  }

  override addListeners(displayable: Displayable): void {
    super.addListeners(displayable);
    const [start, move, end] = [this.#startDrag, this.#drag, this.#endDrag];
    this.#stopDragging = SvgDocumentUtils.addDragListeners(displayable, start, move, end, this);
    displayable.addEvtListener(LumoMouseEvent.MOUSEWHEEL, this.OnMouseWheel, { passive: false }, this);
  }

  override RemoveListeners(displayable: Displayable): void {
    this.#stopDragging();
    displayable.removeEvtListener(LumoMouseEvent.MOUSEWHEEL, this.OnMouseWheel, false, this);
    super.RemoveListeners(displayable);
  }

  override destroy(): void {
    this.#momentum.destroy();
    super.destroy();
  }

  /** Ends what the user is doing to the content. */
  PanZoomEnd(): void {
    const [wasZooming, wasPanning] = [this.#hasZoomed, this.#hasPanned];
    this.#hold = null;
    this.#pinch = null;
    this.#hasPanned = false;
    this.#hasZoomed = false;
    this.canvas.setCursor(null);
    if (wasZooming) this.canvas._settle(this.#startZoom);
    else if (wasPanning) this.canvas._settle();
  }

  // The mouse

  override OnMouseDown(event: LumoMouseEvent): void {
    super.OnMouseDown(event);
    this.#hasPanned = false;
    this.#stopMomentum();
    if (event.button !== LumoMouseEvent.RIGHT_CLICK_BUTTON) this.#takeHold(event);
  }

  override OnMouseWheel(event: LumoMouseEvent): void {
    if (!this.canvas.isZoomingEnabled() || !event.wheelDelta) return;
    const { cancelable, timeStamp, ctrlKey } = event.getNativeEvent();
    const zoom = this.canvas.getZoom();
    const wanted = zoom * (1 + this.canvas.DEFAULT_ZOOM_INCREMENT) ** event.wheelDelta;
    // Calculated zooms are never quite the same.
    const isAtEnd = Math.abs(this.canvas.ConstrainZoom(wanted) / zoom - 1) < 1e-9;
    const isNewTurn = timeStamp - this.#lastWheel > WHEEL_PAUSE;
    // A turn that begins where nothing is left to zoom scrolls the page, which keeps it: its other steps can't be
    // cancelled. With Control, the browser would zoom.
    if (!cancelable || (isAtEnd && isNewTurn && !ctrlKey)) return;
    this.#lastWheel = timeStamp;
    event.preventDefault();
    this.#stopMomentum();
    const { x, y } = this.canvas.GetRelativeMousePosition(event);
    this.canvas.zoomTo(wanted, x, y);
  }

  // Fingers

  /** A finger that rests first looks at things, which is for the owner. The content doesn't follow it any more. */
  override GetTouchResponse(): string {
    return TouchResponse.TOUCH_HOLD;
  }

  override HandleImmediateTouchStartInternal(event: LumoTouchEvent): void {
    const { TouchManager: manager, canvas } = this;
    if (canvas.isZoomingEnabled()) {
      manager.processAssociatedTouchAttempt(event, ZOOM_TOUCH, this.ZoomStartTouch, this);
    }
    if (canvas.isPanningEnabled()) {
      manager.processAssociatedTouchAttempt(event, PAN_TOUCH, this.PanStartTouch, this);
    }
  }

  override HandleImmediateTouchMoveInternal(event: LumoTouchEvent): void {
    const { TouchManager: manager, canvas } = this;
    if (canvas.isZoomingEnabled()) manager.processAssociatedTouchMove(event, ZOOM_TOUCH);
    if (canvas.isPanningEnabled()) manager.processAssociatedTouchMove(event, PAN_TOUCH);
    // One finger alone can't zoom. Where it can't move the content, it scrolls the page.
    const canZoom = canvas.isZoomingEnabled() && event.touches.length > 1;
    if (canZoom || (canvas.isPanningEnabled() && this.#moved !== 'page')) event.preventDefault();
  }

  override HandleImmediateTouchEndInternal(event: LumoTouchEvent): void {
    this.TouchManager.processAssociatedTouchEnd(event, PAN_TOUCH);
    this.TouchManager.processAssociatedTouchEnd(event, ZOOM_TOUCH);
  }

  ZoomStartTouch(_event: LumoTouchEvent, touch: Touch): void {
    this.#stopMomentum();
    const { length: count } = this.TouchManager.getTouchIdsForObj(ZOOM_TOUCH);
    if (count > 1) return;
    this.#claim(touch, ZOOM_TOUCH, this.ZoomMoveTouch, this.ZoomEndTouch);
    if (count === 0) this.#startZoom = this.canvas.getZoom();
    this.#pinch = null;
    this.#pinchStart = this.#getFingers(ZOOM_TOUCH);
    this.#tellTouchTargets();
  }

  ZoomMoveTouch(_event: LumoTouchEvent, _touch: Touch): void {
    const [first, second] = this.#getFingers(ZOOM_TOUCH);
    if (!first || !second) return;
    if (!this.#pinch) {
      this.TouchManager.blockTouchHold();
      const [firstStart = first, secondStart = second] = this.#pinchStart;
      this.#pinch = new Pinch(this.canvas, firstStart, secondStart);
      this.#moved = 'content';
    }
    this.#hasZoomed = true;
    this.#pinch.move(first, second);
  }

  /** @param _event nothing when the finger was taken away */
  ZoomEndTouch(_event: LumoTouchEvent | null, _touch: Touch): void {
    const { canvas, TouchManager: manager } = this;
    if (this.#pinch) manager.unblockTouchHold();
    this.#pinch = null;
    this.#tellTouchTargets();
    if (!this.#hasFingers(ZOOM_TOUCH)) canvas.FireZoomEvent('zoomEnd', canvas.getZoom(), this.#startZoom);
    this.#followFinger();
  }

  PanStartTouch(_event: LumoTouchEvent, touch: Touch): void {
    this.#stopMomentum();
    const { length: count } = this.TouchManager.getTouchIdsForObj(PAN_TOUCH);
    if (count === 0) this.#moved = null;
    if (this.#pinch || count > 1) return;
    this.#claim(touch, PAN_TOUCH, this.PanMoveTouch, this.PanEndTouch);
    this.#takeHold(touch);
  }

  PanMoveTouch(_event: LumoTouchEvent, touch: Touch): void {
    const count = this.TouchManager.getTouchIdsForObj(PAN_TOUCH).length;
    if (this.#pinch || count !== 1) return;
    this.#moved ??= this.#decide(touch);
    if (this.#moved === 'content') this.#pan(touch);
  }

  PanEndTouch(_event: LumoTouchEvent | null, _touch: Touch): void {
    this.#followFinger();
  }

  #hasFingers(key: string): boolean {
    return this.TouchManager.getTouchIdsForObj(key).length > 0;
  }

  #claim(
    { identifier }: Touch,
    key: string,
    move: (event: LumoTouchEvent, touch: Touch) => void,
    end: (event: LumoTouchEvent | null, touch: Touch) => void,
  ): void {
    this.TouchManager.saveProcessedTouch(identifier, key, null, key, key, move, end, this);
  }

  #tellTouchTargets(): void {
    const { TouchManager: manager } = this;
    this.canvas.setCurrentTouchTargets(manager.getStartTargetsByIds(manager.getTouchIdsForObj(ZOOM_TOUCH)));
  }

  /** Where the fingers of a role are. */
  #getFingers(key: string): Point[] {
    const { TouchManager: manager } = this;
    const records = manager.getTouchIdsForObj(key).map((id) => manager.getTouchInfo(id));
    return records.flatMap((record) => (record ? this.canvas.GetRelativeMousePosition(record) : []));
  }

  /** Lets the finger that is left go on from where it is. After the last one, the content is on its own. */
  #followFinger(): void {
    const [finger] = this.#getFingers(PAN_TOUCH);
    if (finger) this.#takeHoldAt(finger);
    else if (!this.#hasFingers(ZOOM_TOUCH)) this.#letGo();
  }

  // What the mouse and a finger have in common

  #startDrag(event: DragEvent): boolean {
    const isMadeUp = DomUtils.isCompatibilityMouseEvent(event.getNativeEvent());
    return !('touches' in event) && event.button === 0 && !isMadeUp && this.canvas.isPanningEnabled();
  }

  #drag(event: DragEvent): void {
    if ('touches' in event || !this.#hold) return;
    this.canvas.setCursor('grabbing');
    this.#pan(event);
  }

  #endDrag(): void {
    if (this.#hold) this.#letGo();
  }

  #takeHold(event: { pageX: number; pageY: number }): void {
    this.#takeHoldAt(this.canvas.GetRelativeMousePosition(event));
  }

  #takeHoldAt(pointer: Point): void {
    this.canvas._stopSpring();
    this.#hold = { pointer, pan: new Point(this.canvas.getPanX(), this.canvas.getPanY()) };
    this.#momentum.reset();
  }

  /** Nothing as long as the finger has only changed its pressure. */
  #decide(touch: Touch): 'content' | 'page' | null {
    const { x, y } = this.canvas.GetRelativeMousePosition(touch);
    const { pointer } = this.#hold ?? {};
    if (!pointer || (x === pointer.x && y === pointer.y)) return null;
    return this.canvas.takesMove(x - pointer.x, y - pointer.y) ? 'content' : 'page';
  }

  /** Limits may hold the content back, so each step is counted from the first. */
  #pan(event: { pageX: number; pageY: number }): void {
    if (!this.#hold) return;
    const { pointer, pan } = this.#hold;
    const place = this.canvas.GetRelativeMousePosition(event);
    this.#hasPanned = true;
    this.#momentum.note(place);
    this.canvas.panTo(pan.x + place.x - pointer.x, pan.y + place.y - pointer.y, null, null, true);
  }

  #letGo(): void {
    this.#hold = null;
    const isThrown = this._bMomentumPanning && this.#hasPanned && !this.#hasZoomed;
    // The content comes to stand later then.
    if (isThrown && this.#momentum.start()) this.#hasPanned = false;
    this.PanZoomEnd();
  }

  #stopMomentum(): void {
    if (!this.#momentum.isRunning()) return;
    this.#momentum.stop();
    this.canvas._tellReady();
  }
}
