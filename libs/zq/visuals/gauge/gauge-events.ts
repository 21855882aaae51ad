import { DomUtils } from 'zqs/zqdomutils';
import {
  type Displayable,
  EventManager,
  type LogicalObject,
  LumoMouseEvent,
  type LumoTouchEvent,
  Point,
  SvgDocumentUtils,
} from 'zqs/zqlumo-toolkit';
import type { LumoGauge } from './gauge';

type DragEvent = LumoMouseEvent | LumoTouchEvent;

function isMouseEvent(event: DragEvent): event is LumoMouseEvent {
  return event instanceof LumoMouseEvent;
}

/** Lets people drag the value of a gauge with the mouse or a finger. */
export class LumoGaugeEventManager extends EventManager {
  #isDragging = false;
  #start = new Point();
  /** Whether a finger has not yet shown that it is there for the gauge, and not to scroll the page. */
  #isUndecided = false;
  #stopListening: (() => void) | null = null;
  /** Where on the page the tip is shown. */
  #tipPlace: Point | null = null;

  constructor(protected readonly _gauge: LumoGauge) {
    super(_gauge.getCtx(), _gauge.processEvent, _gauge, _gauge);
  }

  override addListeners(displayable: Displayable): void {
    super.addListeners(displayable);
    const [start, move, end] = [this.#startDrag, this.#drag, this.#endDrag];
    this.#stopListening = SvgDocumentUtils.addDragListeners(displayable, start, move, end, this);
  }

  override RemoveListeners(displayable: Displayable): void {
    super.RemoveListeners(displayable);
    this.#stopListening?.();
  }

  override _processShowTooltip(...args: Parameters<EventManager['_processShowTooltip']>): boolean {
    const isShown = super._processShowTooltip(...args);
    const [, , pageX, pageY] = args;
    if (isShown) this.#tipPlace = new Point(pageX, pageY);
    return isShown;
  }

  override TooltipHidden(): void {
    super.TooltipHidden();
    this.#tipPlace = null;
  }

  /** Lets a tip that is shown tell of the value as it is now. */
  __updateTip(object: LogicalObject): void {
    if (this.#tipPlace) this._processShowTooltip(this._gauge, object, this.#tipPlace.x, this.#tipPlace.y);
  }

  __isMouseEditing(): boolean {
    return this.#isDragging;
  }

  /** Takes nothing from a finger that has only rested. Tells whether that is so: one that moved has chosen a value. */
  __dismissRestingFinger(): boolean {
    if (this.#isDragging && !this.#isUndecided) return false;
    if (this.#isDragging) this.#cancelDrag();
    return true;
  }

  /** A value that was changed by keys counts also when the user leaves it with the mouse. */
  override OnBlur(...args: Parameters<EventManager['OnBlur']>): void {
    super.OnBlur(...args);
    if (!this.#isDragging) this._gauge.__commitValueChange();
  }

  /** Called for each place to which the pointer is dragged. */
  protected followDrag({ x, y }: Point): void {
    this._gauge.__processValueChangeMove(x, y);
  }

  /** Where the pointer is in the gauge. */
  protected getPoint(event: DragEvent): Point {
    const { pageX, pageY } = isMouseEvent(event) ? event : (event.touches[0] ?? event.changedTouches[0]);
    return this._gauge.stageToLocal(this.getCtx().pageToStageCoords(pageX, pageY));
  }

  #startDrag(event: DragEvent): boolean {
    const isMouse = isMouseEvent(event);
    // Browsers make up mouse events after a touch, which has done its work by then.
    const isMadeUp = DomUtils.isCompatibilityMouseEvent(event.getNativeEvent());
    const isForGauge = this._gauge.IsInteractive() && this._gauge.__takesValue(event.target);
    if (!isForGauge || this.#isDragging || isMadeUp) return false;
    this.#start = this.getPoint(event);
    const hasValue = this._gauge.GetValueAt(this.#start.x, this.#start.y) !== null;
    if (!hasValue || (isMouse && event.button !== 0)) return false;
    this.#isDragging = true;
    this.#isUndecided = !isMouse;
    this._gauge.__startValueChange();
    if (isMouse) this.followDrag(this.#start);
    return true;
  }

  #drag(event: DragEvent): void {
    const point = this.getPoint(event);
    if (!this.#isDragging || (this.#isUndecided && this.#mayScroll(point))) return;
    this.#isUndecided = false;
    if (this.#isTakenAway(event)) {
      this.#cancelDrag();
      return;
    }
    // From here on the page stays where it is.
    if (!isMouseEvent(event)) event.preventDefault();
    this.followDrag(point);
  }

  #endDrag(event: DragEvent): void {
    if (!this.#isDragging) return;
    const { x, y } = this.getPoint(event);
    if (this.#isTakenAway(event)) {
      this.#cancelDrag();
      return;
    }
    this.#isDragging = false;
    this._gauge.__processValueChangeEnd(x, y);
    this._gauge.__endValueChange();
  }

  #cancelDrag(): void {
    this.#isDragging = false;
    this._gauge.__cancelValueChange();
  }

  /** Whether a finger moves more in the way that scrolls than in that of the gauge. */
  #mayScroll({ x, y }: Point): boolean {
    const [across, down] = [Math.abs(x - this.#start.x), Math.abs(y - this.#start.y)];
    const action = this._gauge._getTouchAction();
    return (action === 'pan-y' && down > across) || (action === 'pan-x' && across > down);
  }

  /**
   * Whether the gauge can't be seen any more, or a finger scrolls the page: then browsers go on to tell of it, or else
   * that its touch has been taken away.
   */
  #isTakenAway(event: DragEvent): boolean {
    const { type, cancelable } = event.getNativeEvent();
    const isScrolling = !isMouseEvent(event) && (type === 'touchcancel' || !cancelable);
    return isScrolling || !this.getCtx().isReadyToRender();
  }
}
