/*
 * Turns the mouse, wheel and touch input of one time component into pans, zooms and marquee steps.
 * Mouse drags come in through drag listeners and fingers through the touch hooks, and both have
 * their places converted from the page to the stage. Whether the component has panning enabled
 * then decides if a place goes to its pan methods or to the marquee handler, whose results come
 * out at `ProcessMarqueeEvent`. Flags set when a drag or touch starts tell the later steps whether
 * a mouse pan, a followed finger or a pinch is under way.
 */
import { DomUtils } from 'zqs/zqdomutils';
import {
  type ComponentCallback,
  type Context,
  type Displayable,
  EventManager,
  LumoMouseEvent,
  type LumoTouchEvent,
  type MarqueeEvent,
  type MarqueeHandler,
  type Point,
  SvgDocumentUtils,
  TouchManager,
  TouchResponse,
} from 'zqs/zqlumo-toolkit';
import type { TimeComponent } from './time-component';
import type { TimeOptions } from './time-options';

type AnyTimeComponent = TimeComponent<TimeOptions>;
type DragEvent = LumoMouseEvent | LumoTouchEvent;
type PagePlace = Pick<LumoMouseEvent, 'pageX' | 'pageY'>;

/** Of a marquee, with the place of the pointer on the stage. */
export type PlacedMarqueeEvent = MarqueeEvent & { position?: Point | null };

type Arguments =
  | [component: AnyTimeComponent]
  | [context: Context, callback: ComponentCallback, callbackObj: unknown, component: AnyTimeComponent];

/**
 * A component given alone fills all four places: it brings the context and the callback, and is
 * itself the callback object too.
 */
function readArguments(args: Arguments): Exclude<Arguments, [AnyTimeComponent]> {
  if (args.length > 1) return args as Exclude<Arguments, [AnyTimeComponent]>;
  const [component] = args as [AnyTimeComponent];
  return [component.getCtx(), component.processEvent, component, component];
}

/** Lets people move and zoom a view of time, or draw a marquee over it. */
export class TimeComponentEventManager extends EventManager {
  protected readonly _comp: AnyTimeComponent;
  /**
   * Set for mouse pans alone, from an accepted start until `#endPan`. Fingers use
   * `#isFingerFollowed` instead.
   */
  protected _isDragPanning = false;
  protected _isPinchZoom = false;
  #marqueeHandler: MarqueeHandler | null = null;
  /** The place of the drawing on the page, while something is dragged. */
  #origin: Point | null = null;
  /** Where the finger is that may move the view. Nothing once it has, or when it is the page's. */
  #fingerStart: Point | null = null;
  #isFingerFollowed = false;
  /**
   * Does nothing until `addListeners` replaces it, so `RemoveListeners` can call it in either
   * case.
   */
  #stopDragging: () => void = () => {};

  constructor(...args: Arguments) {
    const parts = readArguments(args);
    super(...parts);
    this._comp = parts[3];
  }

  override addListeners(displayable: Displayable): void {
    super.addListeners(displayable);
    const [start, move, end] = [this.#startDrag, this.#drag, this.#endDrag];
    const { addDragListeners, CLICK_SLIP } = SvgDocumentUtils;
    this.#stopDragging = addDragListeners(this._comp, start, move, end, this, CLICK_SLIP);
    // Browsers ignore `preventDefault` in passive listeners, so a wheel that zooms could not keep
    // the page from scrolling.
    displayable.addEvtListener(LumoMouseEvent.MOUSEWHEEL, this.OnMouseWheel, { passive: false }, this);
  }

  override RemoveListeners(displayable: Displayable): void {
    this.#stopDragging();
    displayable.removeEvtListener(LumoMouseEvent.MOUSEWHEEL, this.OnMouseWheel, false, this);
    super.RemoveListeners(displayable);
  }

  override OnMouseWheel(event: LumoMouseEvent): void {
    this._comp.HandleMouseWheel(event);
  }

  override OnMouseMove(event: LumoMouseEvent): void {
    super.OnMouseMove(event);
    this.#showCursor(this.#getPosition(event));
  }

  /** @param handler draws the marquee where the options ask for one */
  setMarqueeSelectHandler(handler?: MarqueeHandler | null): void {
    this.#marqueeHandler = handler ?? null;
  }

  /** Called for each step of a marquee. Components select what lies in it. */
  ProcessMarqueeEvent(_event: PlacedMarqueeEvent): void {}

  HandleZoomInClick(): void {
    this._comp.zoomIn();
  }

  HandleZoomOutClick(): void {
    this._comp.zoomOut();
  }

  /** @param dx parts of the view, as `dy`; above 0 is on in time or down */
  panBy(dx: number, dy: number): void {
    const { w, h } = this._comp.getGraphicalAreaBounds();
    const isReversed = !this._comp.isVertical() && this._comp.isRTL();
    const before = this._comp.getViewportStartTime();
    // Turns parts into pixels: 0.25 of a view 800 wide is 200. Where time runs from right to left
    // this becomes -200, since the component counts pixels to the right and later times lie on the
    // left.
    this._comp.panBy(dx * w * (isReversed ? -1 : 1), dy * h);
    // At an end of the range the start is clamped to where it was, and a move across time leaves
    // it alone too. Neither is announced as a change of the viewport.
    if (this._comp.getViewportStartTime() === before) return;
    this._comp.dispatchEvent(this._comp.createViewportChangeEvent());
  }

  // The mouse

  /** Tells whether anything begins. */
  _onMouseDragStart(event: LumoMouseEvent): boolean {
    if (event.button === LumoMouseEvent.RIGHT_CLICK_BUTTON) return false;
    this.#origin = this.getCtx().getStageAbsolutePosition();
    const position = this.#getPosition(event);
    // Panning goes before the marquee. A pan that is refused, as outside of the graphical area,
    // doesn't fall back to a marquee.
    if (this._comp.IsPanningEnabled()) return this.#startPan(position);
    const handler = this.#getMarqueeHandler();
    if (!handler) return false;
    this.#tellMarquee(handler.processDragStart(position, event.ctrlKey), position);
    this._comp.setCursor(handler.getCursor(position));
    return true;
  }

  _onMouseDragMove(event: LumoMouseEvent): void {
    const position = this.#getPosition(event);
    if (this._comp.IsPanningEnabled()) {
      // The pane is registered at the start but laid only once the pointer has really moved, so a
      // mere press doesn't cover the view.
      if (this._comp.contDragPan(position) && this._isDragPanning) this._comp.installGlassPane();
      return;
    }
    this.#tellMarquee(this.#getMarqueeHandler()?.processDragMove(position, event.ctrlKey), position);
  }

  _onMouseDragEnd(event: LumoMouseEvent): void {
    const position = this.#getPosition(event);
    // Asks what was begun, not what is enabled now: a pan must still give back its glass pane if
    // panning was switched off on the way.
    if (this._isDragPanning) {
      this.#endPan();
    } else {
      const handler = this.#getMarqueeHandler();
      this.#tellMarquee(handler?.processDragEnd(position, event.ctrlKey), position);
    }
    // Has to follow `#endPan`, which clears the flag that would keep the grabbing cursor.
    this.#showCursor(position);
    this.#origin = null;
  }

  // Fingers

  /** A finger that moves at once moves the view. One that rests first looks at things. */
  override GetTouchResponse(): string {
    return TouchResponse.TOUCH_HOLD;
  }

  override HandleImmediateTouchStartInternal(event: LumoTouchEvent): void {
    this._onTouchDragStart(event);
  }

  override HandleImmediateTouchMoveInternal(event: LumoTouchEvent): void {
    // While a touch is listed under the hover key, moves don't drag.
    if (this.TouchManager.getTouchIdsForObj(TouchManager.HOVER_TOUCH_KEY).length === 0) {
      this._onTouchDragMove(event);
    }
  }

  override HandleImmediateTouchEndInternal(event: LumoTouchEvent): void {
    this._onTouchDragEnd(event);
  }

  _onTouchDragStart(event: LumoTouchEvent): void {
    this.#origin = this.getCtx().getStageAbsolutePosition();
    const positions = event.touches.map((touch) => this.#getPosition(touch));
    if (positions.length === 1) this.#startFinger(positions[0]);
    else if (positions.length === 2) this.#startPinch(positions);
  }

  _onTouchDragMove(event: LumoTouchEvent): void {
    const positions = event.touches.map((touch) => this.#getPosition(touch));
    // Two fingers count only during a pinch. If one of three is lifted, the pinch ends, and the
    // two that are left do nothing until another touch starts.
    if (positions.length === 2 && this._isPinchZoom) {
      const [first, second] = positions;
      this._comp.contPinchZoom(first.x, first.y, second.x, second.y);
      event.preventDefault();
    } else if (positions.length === 1) {
      this.#moveFinger(event, positions[0]);
    }
  }

  /** The finger that is left after a pinch goes on from where it is. */
  _onTouchDragEnd(event: LumoTouchEvent): void {
    if (this._isPinchZoom) {
      this._isPinchZoom = false;
      this.TouchManager.unblockTouchHold();
      this._comp.endPinchZoom();
      event.preventDefault();
      // Drops the point kept from before the pinch, and must come before `#startFinger` sets a new
      // one. If that point was at x 100 and the finger is now at 160, its next step would
      // otherwise make the view jump by 60 pixels.
      this._comp.endDragPan();
      const canGoOn = event.touches.length === 1 && this._comp.IsPanningEnabled();
      if (canGoOn) this.#startFinger(this.#getPosition(event.touches[0]));
    } else if (this._comp.IsPanningEnabled()) {
      this._comp.endDragPan();
    } else {
      this.#tellMarquee(this.#getMarqueeHandler()?.processDragEnd(null, true), null);
    }
    if (event.touches.length === 0) this.#origin = null;
  }

  #startFinger(position: Point): void {
    if (this._comp.IsPanningEnabled()) {
      this.#isFingerFollowed = this.#isInside(position);
      this.#fingerStart = position;
      if (this.#isFingerFollowed) this._comp.beginDragPan(position);
    } else {
      // Fingers have no Control key, so `true` stands where the mouse passes `ctrlKey`.
      this.#tellMarquee(this.#getMarqueeHandler()?.processDragStart(position, true), position);
    }
  }

  #moveFinger(event: LumoTouchEvent, position: Point): void {
    if (this._comp.IsPanningEnabled()) {
      if (this.#isFingerFollowed) this.#panByFinger(event, position);
      return;
    }
    const handler = this.#getMarqueeHandler();
    if (!handler) return;
    this.#tellMarquee(handler.processDragMove(position, true), position);
    this.hideTooltip();
    event.preventDefault();
  }

  /** The first step decides: if it is nothing for the view, the finger scrolls the page until it is lifted. */
  #panByFinger(event: LumoTouchEvent, position: Point): void {
    const start = this.#fingerStart;
    // Once the first real step has cleared the start, both are 0, so the decision below isn't made
    // again for this finger.
    const [dx, dy] = start ? [start.x - position.x, start.y - position.y] : [0, 0];
    if (dx !== 0 || dy !== 0) {
      this.#fingerStart = null;
      // From (200, 100) to (190, 103) gives 10 and -3, a sideways move. A horizontal view takes it
      // if there is range left on either side; with all of the range in view, the page gets it.
      this.#isFingerFollowed = this._comp.takesMove(dx, dy);
    }
    if (this.#isFingerFollowed) {
      this._comp.contDragPan(position);
      event.preventDefault();
    } else {
      this._comp.endDragPan();
    }
  }

  #startPinch([first, second]: Point[]): void {
    // Holds until `_onTouchDragEnd` unblocks it when the pinch ends.
    this.TouchManager.blockTouchHold();
    this._isPinchZoom = true;
    // Closes a marquee that the first finger may have begun, before the zoom moves what lies under
    // it.
    this.#tellMarquee(this.#getMarqueeHandler()?.processDragEnd(null, true), null);
    this._comp.beginPinchZoom(first.x, first.y, second.x, second.y);
  }

  // What they have in common

  /** Fingers are heard of by the event manager, which follows them all. */
  #startDrag(event: DragEvent): boolean {
    // Browsers send mouse events after touches as well. Without this test, a tap could also begin
    // a mouse drag.
    const isMadeUp = DomUtils.isCompatibilityMouseEvent(event.getNativeEvent());
    return !('touches' in event) && !isMadeUp && this._onMouseDragStart(event);
  }

  #drag(event: DragEvent): void {
    if (!('touches' in event)) this._onMouseDragMove(event);
  }

  #endDrag(event: DragEvent): void {
    if (!('touches' in event)) this._onMouseDragEnd(event);
  }

  #startPan(position: Point): boolean {
    if (this._isDragPanning || !this.#isInside(position)) return false;
    this.hideTooltip();
    this._comp.registerAndConstructGlassPane();
    this._comp.setPanCursorDown();
    this._comp.beginDragPan(position);
    this._isDragPanning = true;
    return true;
  }

  #endPan(): void {
    this._isDragPanning = false;
    this._comp.endDragPan();
    this._comp.unregisterAndDestroyGlassPane();
  }

  #showCursor(position: Point): void {
    const handler = this.#marqueeHandler;
    if (!this.#isInside(position)) this._comp.setCursor('inherit');
    else if (!this._comp.IsPanningEnabled()) {
      // With a handler set but its mode switched off, neither branch applies and the cursor stays
      // as it was.
      if (handler && this._comp.IsMarqueeEnabled()) this._comp.setCursor(handler.getCursor(position));
      else if (!handler) this._comp.setCursor('inherit');
    } else if (this._isDragPanning) this._comp.setPanCursorDown();
    else this._comp.setPanCursorUp();
  }

  #getMarqueeHandler(): MarqueeHandler | null {
    // Gives nothing while the mode is off, so callers skip the marquee without asking for the mode
    // themselves.
    return this._comp.IsMarqueeEnabled() ? this.#marqueeHandler : null;
  }

  #tellMarquee(event: MarqueeEvent | null | undefined, position: Point | null): void {
    // Steps for which the handler returns nothing are dropped. The place is added to a copy, which
    // leaves the handler's own event unchanged.
    if (event) this.ProcessMarqueeEvent({ ...event, position });
  }

  #isInside({ x, y }: Point): boolean {
    return this._comp.getGraphicalAreaBounds().containsPoint(x, y);
  }

  /** On the stage. */
  #getPosition({ pageX, pageY }: PagePlace): Point {
    return this.getCtx().pageToStageCoords(pageX, pageY, this.#origin ?? undefined);
  }
}
