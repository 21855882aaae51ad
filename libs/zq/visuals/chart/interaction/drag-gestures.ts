import { DomUtils } from 'zqs/zqdomutils';
import {
  Agent,
  type ComponentEvent,
  type Displayable,
  IconButton,
  type LumoMouseEvent,
  type LumoTouchEvent,
  type Point,
  SvgDocumentUtils,
  type Touch,
} from 'zqs/zqlumo-toolkit';
import { isZoomable } from '../axes/behavior';
import type { LumoChartDataCursorHandler } from './data-cursor-handler';
import { type DragHandler, DragModes } from './drag-modes';

type DragEvent = LumoMouseEvent | LumoTouchEvent;

/** Whether a displayable is a part of a button. */
export function isInButton(displayable: Displayable | null): boolean {
  for (let current = displayable; current; current = current.getParent()) {
    if (current instanceof IconButton) return true;
  }
  return false;
}

/** Keeps the click that follows a tap from buttons that have come under the finger only by it. */
function dropClickOfTap(): void {
  const listening = new AbortController();
  const options = { capture: true, once: true, signal: listening.signal };
  const drop = (event: MouseEvent) => {
    if (isInButton(SvgDocumentUtils.elementFromTouch(event))) event.stopPropagation();
  };
  window.addEventListener('click', drop, options);
  // Not every touch is a tap, and the next press is meant for what it is on.
  window.addEventListener('pointerdown', () => listening.abort(), options);
}

/** Follows drags of the mouse and of fingers over a chart. */
export abstract class DragGestures extends DragModes {
  protected _dataCursorHandler: LumoChartDataCursorHandler | null = null;
  /** Where the last drag has led from and to, on the stage, and whether it adds to what is selected. */
  #lastDrag: { start: Point; end: Point; isMultiSelect: boolean } | null = null;
  #stopListening: (() => void) | null = null;
  /** Waits for the mouse, after a touch where there are both. */
  #mouseWatch: AbortController | null = null;

  override addListeners(displayable: Displayable): void {
    const { start, move, end } = this.#listeners;
    const { addDragListeners, CLICK_SLIP } = SvgDocumentUtils;
    this.#stopListening = addDragListeners(this._chart, start, move, end, this, CLICK_SLIP);
    super.addListeners(displayable);
  }

  override RemoveListeners(displayable: Displayable): void {
    this.#stopListening?.();
    this.#stopListening = null;
    this.#mouseWatch?.abort();
    this._isDragging = false;
    super.RemoveListeners(displayable);
  }

  readonly #listeners = {
    start: (event: DragEvent): boolean => {
      this._isDragging = 'touches' in event ? this._onTouchDragStart(event) : this._onMouseDragStart(event);
      return this._isDragging;
    },
    move: (event: DragEvent): void => {
      if ('touches' in event) this._onTouchDragMove(event);
      else this._onMouseDragMove(event);
    },
    end: (event: DragEvent): void => {
      this._isDragging = false;
      if ('touches' in event) this._onTouchDragEnd(event);
      else this._onMouseDragEnd(event);
    },
  };

  override cancelMarquee(event: { preventDefault(): void }): void {
    this.#lastDrag = null;
    super.cancelMarquee(event);
  }

  /** Lets the new handlers go on with a drag during which the chart was drawn anew, since new data has come. */
  protected resumeDrag(): void {
    const handler = this._getDragHandler();
    if (!this._isDragging || !this.#lastDrag || !handler) return;
    const { start, end, isMultiSelect } = this.#lastDrag;
    // The chart has moved already, while a marquee is drawn from its corner.
    const isPan = handler === this._panZoomHandler;
    const firstStep = handler.processDragStart(isPan ? end : start, isMultiSelect);
    // A pointer that is only pressed has done nothing yet.
    const lastStep = end === start ? null : handler.processDragMove(end, isMultiSelect);
    if (isPan) return;
    for (const step of [firstStep, lastStep]) if (step) this.FireEvent(step);
  }

  /** Where an event or a finger is on the stage. */
  protected _getPosition({ pageX, pageY }: Pick<Touch, 'pageX' | 'pageY'>): Point {
    return this.getCtx().pageToStageCoords(pageX, pageY);
  }

  // The mouse

  _onMouseDragStart(event: LumoMouseEvent): boolean {
    if (DomUtils.isCompatibilityMouseEvent(event.getNativeEvent())) return false;
    const position = this._getPosition(event);
    const handler = this._getDragHandler(position);
    const object = this.GetLogicalObject(event.target);
    const isForClick = object?.isSelectable?.() && !this._isDragModeChosen();
    const isTaken = isForClick || this.IsDragCandidate(object) || isInButton(event.target);
    if (isTaken || event.button !== 0 || !handler) return false;
    const step = this.#startDrag(handler, position, event.ctrlKey);
    if (step) this.FireEvent(step);
    this._chart.setCursor(handler.getCursor(position));
    this.setDragButtonsVisible(false);
    // By keys the user can give up the drag.
    if (this.getCtx().getCurrentKeyboardFocus() !== this._chart)
      this.getCtx().setCurrentKeyboardFocus(this._chart);
    if (step) this._dataCursorHandler?.processEnd();
    return step !== null;
  }

  _onMouseDragMove(event: LumoMouseEvent): void {
    const step = this.#drag(this._getPosition(event), event.ctrlKey);
    if (!step) return;
    this.FireEvent(step);
    this.setDragButtonsVisible(false);
    event.stopPropagation();
  }

  _onMouseDragEnd(event: LumoMouseEvent): void {
    const position = this._getPosition(event);
    const handler = this._getDragHandler();
    const step = handler?.processDragEnd(position, event.ctrlKey);
    if (step) {
      this.FireEvent(step);
      this.autoToggleZoomButton();
    }
    this._chart.setCursor(handler?.getCursor(position));
    this._showDragButtonsAt(position);
  }

  /** The buttons are there while the pointer is over the data, and always on phones and tablets. */
  protected _showDragButtonsAt({ x, y }: Point): void {
    const space = this._chart.__getAxisSpace();
    if (space) this.setDragButtonsVisible(Agent.isTouchDevice() || space.containsPoint(x, y));
  }

  // Fingers

  /** Fingers can't hover. Beside a mouse, each touch brings them the buttons, until the mouse is used again. */
  override OnTouchEndBubble(event: LumoTouchEvent): void {
    super.OnTouchEndBubble(event);
    if (Agent.isTouchDevice()) return;
    this.setDragButtonsVisible(true);
    dropClickOfTap();
    this.#awaitMouse();
  }

  #awaitMouse(): void {
    this.#mouseWatch?.abort();
    const watch = new AbortController();
    this.#mouseWatch = watch;
    const hear = (event: MouseEvent) => {
      if (DomUtils.isCompatibilityMouseEvent(event)) return;
      watch.abort();
      // Over the data it brings them back at once.
      this.setDragButtonsVisible(false);
    };
    window.addEventListener('mousemove', hear, { capture: true, signal: watch.signal });
  }

  _onTouchDragStart(event: LumoTouchEvent): boolean {
    if (isInButton(event.target)) return false;
    const [first, second, third] = event.touches.map((touch) => this._getPosition(touch));
    let step: ComponentEvent | null = null;
    let isCursorMoved = false;
    // A mouse may have been on an axis, where it enlarges.
    if (!second && this._chart.Options.dragMode === 'user') this.setDragMode(null);
    if (!second) {
      const handler = this.#getTouchHandler();
      if (handler) step = this.#startDrag(handler, first, true);
      else isCursorMoved = this.#moveDataCursor(first);
    } else if (!third && this.#canPinch()) {
      this.endDrag();
      step = this._panZoomHandler?.processPinchStart(first, second) ?? null;
    }
    this.#fireTouchStep(step);
    if (!step && !isCursorMoved) return false;
    event.preventDefault();
    event.stopPropagation();
    this.setDragButtonsVisible(false);
    return true;
  }

  _onTouchDragMove(event: LumoTouchEvent): void {
    const [first, second, third] = event.touches.map((touch) => this._getPosition(touch));
    let step: ComponentEvent | null = null;
    let isCursorMoved = false;
    if (!second) {
      if (this.#getTouchHandler()) step = this.#drag(first, true);
      else isCursorMoved = this.#moveDataCursor(first);
    } else if (!third && this.#canPinch()) {
      const handler = this._panZoomHandler;
      step = handler?.processPinchMove(first, second) ?? handler?.processPinchStart(first, second) ?? null;
    }
    if (step || isCursorMoved) event.preventDefault();
    this.#fireTouchStep(step);
  }

  _onTouchDragEnd(event: LumoTouchEvent): void {
    const lastStep = this.endDrag();
    const lastPinch = this.#canPinch() ? (this._panZoomHandler?.processPinchEnd() ?? null) : null;
    this.#fireTouchStep(lastPinch);
    if (lastStep || lastPinch) {
      event.preventDefault();
      this.hideTooltip();
      // What has moved the chart must not tap on it as well.
      const [touch, other] = event.changedTouches;
      const record = touch && !other ? this.TouchManager.getTouchInfo(touch.identifier) : null;
      if (!record || record.touchMoved) this.TouchManager.reset();
    }
    this.setDragButtonsVisible(true);
  }

  /** A finger moves the page, unless a button or the page has said what else it does. */
  #getTouchHandler(): DragHandler | null {
    const isChosen = this._isDragModeChosen() || this._chart.Options.dragMode !== 'user';
    return isChosen ? this._getDragHandler() : null;
  }

  /** Ends what a finger drags, where it was last. */
  override endDrag(): ComponentEvent | null {
    this.#lastDrag = null;
    const step = this._getDragHandler()?.processDragEnd(null, true) ?? null;
    this._dataCursorHandler?.processEnd();
    if (step) this.FireEvent(step);
    return step;
  }

  #startDrag(handler: DragHandler, position: Point, isMultiSelect: boolean): ComponentEvent | null {
    this.#lastDrag = { start: position, end: position, isMultiSelect };
    return handler.processDragStart(position, isMultiSelect);
  }

  #drag(position: Point, isMultiSelect: boolean): ComponentEvent | null {
    if (this.#lastDrag) this.#lastDrag.end = position;
    return this._getDragHandler()?.processDragMove(position, isMultiSelect) ?? null;
  }

  /** Where the page can scroll, the data cursor waits until the finger rests. */
  #moveDataCursor(position: Point): boolean {
    return (this.isTouchResponseTouchStart() && this._dataCursorHandler?.processMove(position)) || false;
  }

  #canPinch(): boolean {
    return this._panZoomHandler !== null && isZoomable(this._chart);
  }

  #fireTouchStep(step: ComponentEvent | null): void {
    if (!step) return;
    this.FireEvent(step);
    this.hideTooltip();
  }
}
