import {
  Agent,
  type ComponentTouchEvent,
  Context,
  type Displayable,
  EventFactory,
  type EventManager,
  type InputEvent,
  type LogicalObject,
  LumoKeyboardEvent,
  LumoMouseEvent,
  type LumoTouchEvent,
} from 'zqs/zqlumo-toolkit';
import { getHoverBehavior, isScrollable, isZoomable } from '../axes/behavior';
import type { Chart } from '../chart';
import { isHorizontal } from '../model/chart-types';
import { LumoChartDataItem } from '../model/data-item';
import { OTHER_ID } from '../model/pie-data';
import { getHoverBehaviorDelay } from '../model/styles';
import { LumoChartPieSlice } from '../pie/pie-slice';
import { LumoChartRefObjPeer } from '../plot/reference-objects';
import type { LumoChartDataCursorHandler } from './data-cursor-handler';
import { ChartDragAndDrop } from './drag-and-drop';
import { isInButton } from './drag-gestures';
import { LumoChartKeyboardHandler } from './keyboard-handler';
import { LumoChartObjPeer } from './object-peer';

export type { DragMode } from './drag-modes';

/** Milliseconds within which the pointer is heard of in a new layout, if it is there. */
const DOUBT_TIME = 300;

/** Follows the user's hands on a chart. */
export class LumoChartEventManager extends ChartDragAndDrop {
  /** The managers of the axis and the legend in the present layout, to which Tab leads. */
  #parts: EventManager[] = [];
  /** Whether the categories that stand out do so only because of the pointer. */
  #isDimming = false;
  /** Whether the pointer was over the chart when it was last heard of. */
  #isPointed = false;
  /** Runs while it isn't known whether the pointer is still there. */
  #doubt?: ReturnType<typeof setTimeout>;

  constructor(chart: Chart) {
    super(chart);
    this.setKeyboardHandler(new LumoChartKeyboardHandler(this, chart));
  }

  override addListeners(displayable: Displayable): void {
    super.addListeners(displayable);
    if (Agent.isTouchDevice()) return;
    displayable.addEvtListener(LumoMouseEvent.MOUSEWHEEL, this.OnMouseWheel, { passive: false }, this);
  }

  override RemoveListeners(displayable: Displayable): void {
    displayable.removeEvtListener(LumoMouseEvent.MOUSEWHEEL, this.OnMouseWheel, false, this);
    super.RemoveListeners(displayable);
  }

  /** Lets the keyboard go on from the data to the axis and the legend, which each layout draws anew. */
  joinParts(): void {
    for (const part of this.#parts) this.removeComponentKeyboardHandler(part);
    this.#parts = [];
    const { xAxis, yAxis, y2Axis, legend } = this._chart;
    for (const part of [xAxis, yAxis, y2Axis, legend]) {
      const manager = part?.getEventManager();
      // Where there is nothing to reach, the keyboard would be lost.
      if (!manager || part?.__getKeyboardObjects().length === 0) part?._releaseKeys();
      else this.#parts.push(manager);
    }
    for (const [i, part] of this.#parts.entries()) this.addComponentKeyboardHandlerAt(part, i + 1);
  }

  // The data cursor

  setDataCursorHandler(handler: LumoChartDataCursorHandler | null): void {
    this._dataCursorHandler = handler;
  }

  getDataCursorHandler(): LumoChartDataCursorHandler | null {
    return this._dataCursorHandler;
  }

  /** The data cursor has a tip of its own. */
  override getTooltipsEnabled(object?: LogicalObject): boolean {
    const cursor = this._dataCursorHandler;
    const isOfCursor = object instanceof LumoChartObjPeer || object instanceof LumoChartRefObjPeer;
    if (cursor && (isOfCursor || cursor.isDataCursorShown())) return false;
    return super.getTooltipsEnabled(object);
  }

  /** Ends all that the pointer shows, before what lies under it is drawn anew. The application keeps its cursor. */
  hideHoverFeedback(): void {
    this.interruptTip();
    this._dataCursorHandler?.processEnd(true);
    // Browsers soon tell what lies under the pointer now. Until then nothing changes, so that live data doesn't flicker.
    clearTimeout(this.#doubt);
    if (this.#isDimming) this.#doubt = setTimeout(() => this.#stopDimming(), DOUBT_TIME);
  }

  /** Goes on with what the user was at when the chart was drawn anew. */
  resume(): void {
    this.resumeDrag();
    this.resumeTip();
  }

  /** Where the mouse is will be known when all has come to stand. */
  override pauseHover(): void {
    clearTimeout(this.#doubt);
    super.pauseHover();
  }

  protected override findAt(place: Pick<MouseEvent, 'clientX' | 'clientY'>): Displayable | null {
    this._chart._catchUp();
    return super.findAt(place);
  }

  override destroy(): void {
    clearTimeout(this.#doubt);
    super.destroy();
  }

  // The mouse

  override PreOnMouseOver(event: LumoMouseEvent): void {
    this._chart._catchUp();
    super.PreOnMouseOver(event);
  }

  override OnMouseMove(event: LumoMouseEvent): void {
    this._chart._catchUp();
    this.#isPointed = true;
    super.OnMouseMove(event);
    if (this._isDragging) return;
    const position = this._getPosition(event);
    if (isInButton(event.target)) this._dataCursorHandler?.processEnd();
    else this._dataCursorHandler?.processMove(position);
    this._chart.setCursor(this._getDragHandler(position)?.getCursor(position) ?? 'default');
    this._showDragButtonsAt(position);
  }

  override OnMouseOut(event: LumoMouseEvent): void {
    this.#isPointed = false;
    super.OnMouseOut(event);
    if (this._isDragging) return;
    const position = this._getPosition(event);
    this._showDragButtonsAt(position);
    this._dataCursorHandler?.processOut(position);
  }

  /** @param event nothing when the pointer has left during an animation */
  protected override leaveComponent(event: LumoMouseEvent | null): void {
    super.leaveComponent(event);
    const wasPointed = this.#isPointed;
    this.#isPointed = false;
    if (this._isDragging) return;
    if (event) this._dataCursorHandler?.processOut(this._getPosition(event));
    else if (wasPointed) this._dataCursorHandler?.processEnd();
  }

  override OnMouseWheel(event: LumoMouseEvent): void {
    const amount = event.wheelDelta ?? 0;
    if (amount === 0 || !isZoomable(this._chart)) return;
    const position = this._getPosition(event);
    const step = this._panZoomHandler?.processMouseWheel(position, amount);
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    this.FireEvent(step);
    // The chart moves in the next frame, and other data comes under the pointer.
    Context.requestAnimationFrame(() => this._dataCursorHandler?.processMove(position));
  }

  /** What can be selected is drilled by a double click. */
  override OnClickInternal(event: LumoMouseEvent): void {
    const object = this.GetLogicalObject(event.target);
    if (!object?.isSelectable?.()) this.processDrillEvent(object);
  }

  override OnDblClickInternal(event: LumoMouseEvent): void {
    const object = this.GetLogicalObject(event.target);
    if (object?.isSelectable?.()) this.processDrillEvent(object);
  }

  // Fingers

  override GetTouchResponse(): string {
    return this._chart.Options.touchResponse ?? super.GetTouchResponse();
  }

  override OnTouchStartBubble(event: LumoTouchEvent): void {
    this._chart._catchUp();
    super.OnTouchStartBubble(event);
  }

  override HandleTouchHoverStartInternal(event: ComponentTouchEvent): boolean {
    return this.#hover(event);
  }

  override HandleTouchHoverMoveInternal(event: ComponentTouchEvent): boolean {
    return this.#hover(event);
  }

  override HandleTouchHoverEndInternal(_event: ComponentTouchEvent): void {
    this._dataCursorHandler?.processEnd();
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    const object = this.GetLogicalObject(event.target);
    if (!object?.isSelectable?.()) this.processDrillEvent(object);
    return false;
  }

  override HandleTouchDblClickInternal(event: ComponentTouchEvent): void {
    const object = this.GetLogicalObject(event.target);
    if (!object?.isSelectable?.()) return;
    event.getNativeEvent()?.preventDefault();
    event.getNativeEvent()?.stopPropagation();
    this.processDrillEvent(object);
  }

  #hover({ target, touch }: ComponentTouchEvent): boolean {
    if (this._dataCursorHandler && !this.isTouchResponseTouchStart()) {
      this._dataCursorHandler.processMove(this._getPosition(touch));
    } else {
      this.TouchManager.setTooltipEnabled(
        touch.identifier,
        this.getTooltipsEnabled(this.GetLogicalObject(target)),
      );
    }
    return false;
  }

  // The keyboard

  override ShowFocusEffect(event: LumoKeyboardEvent | null, object: LogicalObject): void {
    const position = object instanceof LumoChartObjPeer ? object.getDataPosition() : null;
    const space = this._chart.__getPlotAreaSpace();
    if (position && space) {
      this._dataCursorHandler?.processMove({ x: space.x + position.x, y: space.y + position.y });
    }
    super.ShowFocusEffect(event, object);
  }

  /** The data cursor goes with the keyboard. */
  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    const isDone = super.ProcessKeyboardEvent(event);
    if (!isDone && event.keyCode === LumoKeyboardEvent.TAB) this._dataCursorHandler?.processEnd();
    return isDone;
  }

  override OnBlur(event: Parameters<EventManager['OnBlur']>[0]): void {
    const isAtItem = this.getFocus()?.isShowingKeyboardFocusEffect?.();
    super.OnBlur(event);
    if (isAtItem) this._dataCursorHandler?.processEnd();
  }

  /** @param factor 2 shows half as much, twice as large */
  zoomBy(factor: number): boolean {
    const step = isZoomable(this._chart) && this._panZoomHandler?.zoomBy(factor);
    if (step) this.FireEvent(step);
    return Boolean(step);
  }

  /** @param share of what is in view, towards the end of the data */
  panBy(share: number): boolean {
    const { _chart: chart } = this;
    const space = chart.__getPlotAreaSpace();
    if (!space || !this._panZoomHandler || !isScrollable(chart)) return false;
    const direction = Agent.isRightToLeft(this.getCtx()) ? -1 : 1;
    const [dx, dy] = isHorizontal(chart) ? [0, share * space.h] : [direction * share * space.w, 0];
    this.FireEvent(EventFactory.newPanZoomEvent('panEnd', dx, dx, dy, dy, dx, dx, dy, dy));
    return true;
  }

  // Drilling

  /** Asks the application for what lies behind an object. */
  processDrillEvent(object?: LogicalObject | null): void {
    if (object instanceof LumoChartPieSlice && object.isDrillable()) {
      const { id, series, group } = object.getId();
      const subType = series === OTHER_ID ? 'multiSeries' : 'item';
      this.FireEvent(EventFactory.newChartDrillEvent(id, series, group, subType));
    } else if (object instanceof LumoChartObjPeer && object.isDrillable()) {
      const id = object.getId();
      const series = object.getSeries();
      const event =
        id instanceof LumoChartDataItem
          ? EventFactory.newChartDrillEvent(id.id ?? id, series, object.getGroup(), 'item')
          : EventFactory.newChartDrillEvent(id, series, null, 'series');
      this.FireEvent(event);
    }
  }

  // Dimming

  override ProcessRolloverEvent(_event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    const { _chart: chart } = this;
    const { pieChart } = chart;
    if (getHoverBehavior(chart) !== 'dim') return;
    if (object instanceof LumoChartRefObjPeer) {
      const { id, categories } = object.getRefObj();
      // The data is what the cursor reads, and none of it belongs to a text. The areas behind it must not make it pale.
      if (this._dataCursorHandler || (categories ?? id) == null) return;
    }
    const categories = isOver ? [...(object.getCategories?.() ?? [])] : null;
    clearTimeout(this.#doubt);
    chart.Options.highlightedCategories = categories;
    this.#isDimming = isOver && Boolean(categories?.length);
    this.RolloverHandler.processEvent(
      EventFactory.newCategoryHighlightEvent(categories, isOver),
      pieChart ? [...chart.getObjects(), ...pieChart.__getSlices()] : chart.getObjects(),
      getHoverBehaviorDelay(chart),
      chart.Options.highlightMatch === 'any',
    );
  }

  /** What was drawn anew under the pointer doesn't hear when that leaves. */
  #stopDimming(): void {
    this.#isDimming = false;
    this.RolloverHandler.SetHighlightModeTimeout();
    this._chart.highlight(null);
    this.FireEvent(EventFactory.newCategoryHighlightEvent(null, false));
  }
}
