import { DomEventFactory, type LumoMouseEvent, type LumoTouchEvent } from '../events/event-wrappers';
import type { Point } from '../geometry/point';
import { getEventForSyntax } from '../page/dom-listeners';
import { getDragFeedback } from '../page/drag-feedback';
import { type DndOptions, findDndOptions, getDataTypes } from './dnd-options';
import { DragSource } from './drag-source';
import type { LogicalObject } from './logical-object';
import { TouchEvents } from './touch/touch-events';

/** The note of who drags by an event. The innermost of several managers does. */
const DRAG_SOURCE_SET = 'dragSourceSet';

const PRESS_TYPES = ['mousedown', 'touchstart'];
const PRESS_OPTIONS = { capture: true, passive: true };

/** Lets objects be dragged out of a component by the page's own drag and drop. */
export abstract class DragEvents extends TouchEvents {
  /** Under these a drag carries how far the pointer is from the dragged object's corner. */
  static readonly DROP_OFFSET_X_DATA_TYPE = 'text/_lumodropoffsetx';
  static readonly DROP_OFFSET_Y_DATA_TYPE = 'text/_lumodropoffsety';

  DragSource: DragSource | null = new DragSource(this._context);
  /** The kind of what is being dragged. */
  #dragType: string | null = null;

  /** Whether the component takes part in drag and drop. */
  isDndSupported(): boolean {
    return true;
  }

  /** Whether the application lets this kind of thing be dragged. */
  IsDragSupported(type: string): boolean {
    return this.isDndSupported() && getDataTypes(this.#getDragOptions(type)).length > 0;
  }

  IsDragCandidate(object?: LogicalObject): boolean {
    return object?.getDragTransferable !== undefined;
  }

  /** The kind of what is dragged, as the component names it; nothing for what can't be. */
  GetDragSourceType(_event: LumoMouseEvent): string | null {
    return null;
  }

  /** What a drag tells of each dragged object. */
  GetDragDataContexts(_bSanitize?: boolean): unknown {
    return [];
  }

  /** From the pointer to the corner of what is dragged, on the stage. */
  GetDropOffset(_event: LumoMouseEvent): Point | null {
    return null;
  }

  override PrepareDrag(event: LumoMouseEvent | LumoTouchEvent): void {
    const { DragSource: source } = this;
    const object = this.GetLogicalObject(event.target);
    if (!source || this.GetEventInfo(event, DRAG_SOURCE_SET) || !this.IsDragCandidate(object)) return;
    source.setDragCandidate(object);
    this.SetEventInfo(event, DRAG_SOURCE_SET, true);
    // What is drawn can't be dragged by itself, so the element around it is, while there is something to drag.
    if (this.isDndSupported()) this._context.getContainer().draggable = true;
  }

  OnDndDragStart(event: LumoMouseEvent): void {
    const { x, y } = this._context.pageToStageCoords(event.pageX, event.pageY);
    const transferable = this.DragSource?.getDragTransferable(x, y);
    const type = transferable ? this.GetDragSourceType(event) : null;
    if (!type || !this.IsDragSupported(type)) {
      event.preventDefault();
      return;
    }
    // The finger that drags must not select as well.
    this.TouchManager.cancelTouchHold();
    const { dataTransfer } = event.getNativeEvent() as DragEvent;
    if (!dataTransfer) return;
    this.#writeData(dataTransfer, type, this.GetDropOffset(event));
    this.#setPicture(dataTransfer, x, y);
    this.#dragType = type;
    const answer = this.#tellApplication('dragStart', event, { [type]: this.GetDragDataContexts() });
    // Pages that create the component on a plain element may also refuse by their answer.
    if (answer === false && !this._context.isCustomElement?.()) event.preventDefault();
  }

  OnDndDragEnd(event: LumoMouseEvent): void {
    this.#forgetCandidate();
    this.#tellApplication('dragEnd', event);
    this.#dragType = null;
  }

  protected addDragListeners(): void {
    const container = this._context.getContainer();
    for (const type of PRESS_TYPES) container.addEventListener(type, this.#forgetCandidate, PRESS_OPTIONS);
    container.addEventListener('dragstart', this.#startDrag);
    container.addEventListener('drag', this.#followDrag);
    container.addEventListener('dragend', this.#endDrag);
  }

  protected removeDragListeners(): void {
    const container = this._context.getContainer();
    for (const type of PRESS_TYPES) container.removeEventListener(type, this.#forgetCandidate, PRESS_OPTIONS);
    container.removeEventListener('dragstart', this.#startDrag);
    container.removeEventListener('drag', this.#followDrag);
    container.removeEventListener('dragend', this.#endDrag);
  }

  /** Every press begins with nothing to drag, also for the components that it doesn't reach. */
  readonly #forgetCandidate = () => {
    this.DragSource?.setDragCandidate(null);
    this._context.getContainer().removeAttribute('draggable');
  };

  readonly #startDrag = (event: Event) => {
    // The application may have put things into the drawing that can be dragged too.
    const isOurs = event.target === event.currentTarget && this.DragSource?.getDragCandidate();
    if (isOurs) this.OnDndDragStart(this.#wrap(event));
  };

  readonly #followDrag = (event: Event) => {
    if (this.DragSource?.getDragCandidate()) this.#tellApplication('drag', this.#wrap(event));
  };

  readonly #endDrag = (event: Event) => {
    if (this.DragSource?.getDragCandidate()) this.OnDndDragEnd(this.#wrap(event));
  };

  #wrap(event: Event): LumoMouseEvent {
    return DomEventFactory.newEvent(event, this._context) as LumoMouseEvent;
  }

  #getDragOptions(type: string): DndOptions | undefined {
    return findDndOptions(this._component?.getOptions?.(), 'drag', type);
  }

  #tellApplication(
    moment: 'dragStart' | 'drag' | 'dragEnd',
    event: LumoMouseEvent,
    dragged?: object,
  ): unknown {
    const callback = this.#dragType === null ? null : this.#getDragOptions(this.#dragType)?.[moment];
    return typeof callback === 'function' ? callback(getEventForSyntax(this._context, event), dragged) : null;
  }

  /** Any page can read what is dragged over it, so only what was made for that goes in. */
  #writeData(dataTransfer: DataTransfer, type: string, offset: Point | null): void {
    const contexts = JSON.stringify(this.GetDragDataContexts(true));
    for (const dataType of getDataTypes(this.#getDragOptions(type))) dataTransfer.setData(dataType, contexts);
    if (!offset) return;
    dataTransfer.setData(DragEvents.DROP_OFFSET_X_DATA_TYPE, String(offset.x));
    dataTransfer.setData(DragEvents.DROP_OFFSET_Y_DATA_TYPE, String(offset.y));
  }

  #setPicture(dataTransfer: DataTransfer, x: number, y: number): void {
    const source = this.DragSource;
    if (!source) return;
    const feedback = source.getDragOverFeedback(x, y);
    const { svg, width, height } = getDragFeedback(feedback, this._context.getStage());
    source.restoreFeedback(feedback);
    svg.setAttribute('width', String(width));
    svg.setAttribute('height', String(height));
    const holder = document.createElement('div');
    // Browsers take a picture only of what they have drawn, in sight or not.
    holder.style.cssText = 'position: fixed; left: -10000px; top: 0';
    holder.append(svg);
    document.body.append(holder);
    const offset = source.getDragOffset(x, y);
    dataTransfer.setDragImage(holder, offset.x, offset.y);
    setTimeout(() => holder.remove());
  }
}
