import type { PlainRecord } from 'zqs/zqcore-base';
import { type PlacedMarqueeEvent, TimeComponent, TimeComponentEventManager } from 'zqs/zqlumo-timecomponent';
import { type DragMode, type DragRecord, EdgePanning, readDragMode } from 'zqs/zqlumo-timeviews';
import {
  type Displayable,
  EventManager,
  type InputEvent,
  type LogicalObject,
  type LumoFocusEvent,
  LumoKeyboardEvent,
  type LumoMouseEvent,
  type LumoTouchEvent,
  MarqueeHandler,
  Point,
  Rectangle,
  SolidFill,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import { LumoGanttDependencyNode } from '../dependencies/dependency-node';
import type { Gantt } from '../gantt';
import type { RowObj, TaskObj } from '../layout/layout-records';
import { LumoGanttRowLabelContent } from '../rows/row-label';
import type { LumoGanttRowNode, RowEffect } from '../rows/row-node';
import { LumoGanttTaskNode } from '../tasks/task-node';
import { LumoGanttTaskShape } from '../tasks/task-shape';
import { LumoGanttTooltipUtils } from '../tasks/task-tips';
import { TaskKeyboardDrag } from './keyboard-drag';
import { roundTravel, TaskDrag } from './task-drag';

/** Pixels that the pointer moves before a press becomes a drag. */
const DRAG_THRESHOLD = 2;

/** What the pointer has come down on. */
interface Press {
  pageX: number;
  pageY: number;
  node: LumoGanttTaskNode;
  mode: DragMode;
}

/** Pixels that a tip may keep from its place, as above a finger. */
const TIP_DISTANCE = 30;

const CURSORS: Record<DragMode, string> = {
  move: 'grabbing',
  resizeStart: 'ew-resize',
  resizeEnd: 'ew-resize',
};

/** Pixels by which the view follows what is held at its edge, and the milliseconds between. */
const EDGE_STEP = 16;
const EDGE_INTERVAL = 30;

/**
 * Lets people select, move and resize tasks, besides moving and zooming the chart.
 *
 * A mouse drags tasks by its own events (`_onMouseDragStart` and its like), fingers by the page's drag events
 * (`OnDndDragStart`). Both lead to one `TaskDrag`.
 */
export class LumoGanttEventManager extends TimeComponentEventManager {
  #press: Press | null = null;
  #drag: TaskDrag | null = null;
  /** The time under the pointer when the drag began. */
  #grabTime = 0;
  #keyboardDrag: TaskKeyboardDrag | null = null;
  /** Whether the last press was one of fingers, which drag by the page's own drag and drop. */
  #isTouch = false;
  /** What that press was on. Later events of the page's drags don't tell. */
  #pressed: Displayable | null = null;
  /** On the page, where the pointer is that drags something or draws a marquee. */
  #place = new Point(0, 0);
  #tipPlace = new Point(0, 0);
  /** By the sides that the pointer is at, such as "-1 0" for the left one. */
  readonly #edgePanning = new EdgePanning<string>({
    findEdge: () => this.#findEdge(),
    step: (edge) => this.#panTo(edge),
    interval: EDGE_INTERVAL,
  });
  /** The row that shows whether something can be dropped there. */
  #dropRow: LumoGanttRowNode | null = null;
  #marquee: MarqueeHandler | null = null;
  /** What a marquee adds to. Nothing while none is drawn. */
  #selectionBefore: { ids: unknown[]; nodes: LogicalObject[]; view: DragRecord } | null = null;

  constructor(private readonly gantt: Gantt) {
    super(gantt);
  }

  // What is under the user's hand

  isDnDDragging(): boolean {
    return this.#drag !== null || this.#keyboardDrag !== null;
  }

  getHeldTaskObjs(): readonly TaskObj[] {
    const focus = this.getFocus();
    const held = this.#getDrag()?.getDraggedTaskObjs() ?? [];
    const isShown = focus instanceof LumoGanttTaskNode && focus.isShowingKeyboardFocusEffect();
    return isShown ? [...held, focus.getLayoutObject()] : held;
  }

  getFocusedRowObj(): RowObj | null {
    const focus = this.getFocus();
    const isShown = focus instanceof LumoGanttRowLabelContent && focus.isShowingKeyboardFocusEffect();
    return isShown ? focus.getRowLayoutObject() : null;
  }

  /** After a render, leaves the keyboard where it was, or brings it to the first task in view. */
  placeFocus(): void {
    const focus = this.getFocus();
    const isGone = !focus || !(focus as Partial<Displayable>).getParent?.();
    if (isGone) {
      const rows = this.gantt.hasRows() ? this.gantt.getDataLayoutManager().getDrawnRows() : [];
      const [first] = rows.flatMap((row) => row.getTasks());
      this.setFocus(first ?? rows[0]?.getRowLabelContent());
      this.setFocused(true);
    } else if (focus.isShowingKeyboardFocusEffect?.()) {
      this.UpdateActiveElement(focus);
    }
    const drag = this.#getDrag();
    if (drag?.isOrphaned() || (drag && !this.gantt.hasRows())) this.#endDrag();
    else drag?.redraw();
  }

  // Dragging tasks

  /** A mouse drags tasks by itself; only then the page's own drag and drop must leave it alone. */
  override isDndSupported(): boolean {
    return this.#isTouch || !this.gantt.isHighLevelDnDEnabled();
  }

  override PrepareDrag(event: LumoMouseEvent | LumoTouchEvent): void {
    this.#isTouch = 'touches' in event;
    this.#pressed = event.target;
    super.PrepareDrag(event);
  }

  override IsDragCandidate(object?: LogicalObject): boolean {
    const type = object instanceof LumoGanttTaskNode ? getDnDTaskSubType(this.#pressed) : null;
    return type !== null && this.IsDragSupported(type);
  }

  override IsDragSupported(type: string): boolean {
    const { gantt } = this;
    if (type === 'tasks' && gantt.isTaskMoveEnabled()) return true;
    if (type === 'taskResizeHandles' && gantt.isTaskResizeEnabled()) return true;
    return super.IsDragSupported(type);
  }

  override GetDragSourceType(): string | null {
    const object = this.DragSource?.getDragObject();
    return object instanceof LumoGanttTaskNode ? getDnDTaskSubType(this.#pressed) : null;
  }

  override GetDragDataContexts(isSanitized = false): object[] {
    const object = this.DragSource?.getDragObject();
    if (!(object instanceof LumoGanttTaskNode)) return [];
    const nodes = object.isSelected() ? this.gantt.getSelectedNodes() : [object];
    return nodes.map((node) => {
      const { component, ...context } = node.getDataContext();
      return isSanitized ? context : { ...context, component };
    });
  }

  /** From the pointer to the start of the task. */
  override GetDropOffset(event: LumoMouseEvent): Point {
    const object = this.DragSource?.getDragObject();
    if (!(object instanceof LumoGanttTaskNode)) return new Point(0, 0);
    const { x, y } = this.gantt.toContent(this.getCtx().pageToStageCoords(event.pageX, event.pageY));
    return new Point(object.getFinalX() - x, object.getFinalY() - y);
  }

  /** What the page lets people drag doesn't take the view along. */
  override _onMouseDragStart(event: LumoMouseEvent): boolean {
    this.#press = this.#findDraggable(event);
    if (this.#press) return true;
    return !this.#isDraggedByPage(event.target) && super._onMouseDragStart(event);
  }

  override _onMouseDragMove(event: LumoMouseEvent): void {
    const press = this.#press;
    if (!press) {
      super._onMouseDragMove(event);
      return;
    }
    const { pageX, pageY } = event;
    const distance = Math.max(Math.abs(pageX - press.pageX), Math.abs(pageY - press.pageY));
    if (!this.#drag && distance > DRAG_THRESHOLD) {
      this.ProcessSelectionEventHelper(press.node, event.ctrlKey);
      this.#startDrag(press);
    }
    if (this.#drag) this.#dragTo(pageX, pageY);
  }

  override _onMouseDragEnd(event: LumoMouseEvent): void {
    if (!this.#press) {
      super._onMouseDragEnd(event);
      this.#endMarquee();
      return;
    }
    this.#press = null;
    if (!this.#drag) return;
    if (this.#findRow(event.pageX, event.pageY)) this.#drag.report();
    this.#endDrag();
  }

  // Fingers drag by events of the page

  override OnDndDragStart(event: LumoMouseEvent): void {
    const object = this.DragSource?.getDragCandidate();
    const mode = this.#getMode(this.#pressed);
    const press = object instanceof LumoGanttTaskNode && mode && { ...getPlace(event), node: object, mode };
    if (this.isDnDDragging()) event.preventDefault();
    else super.OnDndDragStart(event);
    if (!event.getNativeEvent().defaultPrevented && press) {
      this.gantt.endDragPan();
      this.#startDrag(press);
    }
  }

  override OnDndDragEnd(event: LumoMouseEvent): void {
    super.OnDndDragEnd(event);
    this.#endDrag();
  }

  override _handleDropTargetEvent(
    event: LumoMouseEvent,
    eventType: 'dragEnter' | 'dragOver' | 'dragLeave' | 'drop',
    showEffect: boolean,
  ): void {
    if (!this.#drag) {
      super._handleDropTargetEvent(event, eventType, showEffect);
      return;
    }
    // By this the browser knows that something can be dropped.
    event.preventDefault();
    if (eventType === 'dragOver') this.#dragTo(event.pageX, event.pageY);
    if (eventType !== 'drop') return;
    // Beside the rows, a finger gives up a move. One that stretches a task may stray there.
    if (this.#drag.mode !== 'move' || this.#findRow(event.pageX, event.pageY)) this.#drag.report();
  }

  // Dropping what the application lets people drag

  override GetDropTargetType(event: LumoMouseEvent): string | null {
    const object = this.GetLogicalObject(event.target);
    const { drop } = this.gantt.getOptions().dnd ?? {};
    if (object instanceof LumoGanttTaskNode && drop?.tasks) return 'tasks';
    return this.#findRow(event.pageX, event.pageY) ? 'rows' : null;
  }

  /** Where on the chart something is dropped. */
  override GetDropEventPayload(event: LumoMouseEvent): unknown {
    const { gantt } = this;
    const offset = this.GetTransferredDropOffset(event);
    const place = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    const time = gantt.getTimeAt(place.x + offset.x - gantt.getStartXOffset());
    const object = this.GetLogicalObject(event.target);
    const row = this.#findRow(event.pageX, event.pageY);
    const value = new Date(time).toISOString();
    if (object instanceof LumoGanttTaskNode) return { value, dataContext: object.getDataContext() };
    const rowData = row && TimeComponent.sanitizeData(row.data as PlainRecord, 'row');
    return { value, dataContext: rowData && { rowData } };
  }

  override ShowDropEffect(event: LumoMouseEvent): void {
    this.#markRow(this.#findRow(event.pageX, event.pageY), 'activeDrop');
  }

  override ShowRejectedDropEffect(event: LumoMouseEvent): void {
    this.#markRow(this.#findRow(event.pageX, event.pageY), 'invalidDrop');
  }

  override ClearDropEffect(): void {
    this.#dropRow?.removeEffect('activeDrop');
    this.#dropRow?.removeEffect('invalidDrop');
    this.#dropRow = null;
  }

  /** New data leaves the tip of what is dragged as it is. */
  override resumeTip(): void {
    super.resumeTip();
    const drag = this.#getDrag();
    if (drag) this.showDragTip(drag, this.#tipPlace.x, this.#tipPlace.y);
  }

  /** Shows the times and the row that a dragged task would have. */
  showDragTip(drag: TaskDrag, pageX: number, pageY: number): void {
    this.#tipPlace = new Point(pageX, pageY);
    const { source } = drag;
    const manager = this.getCtx().getTooltipManager();
    const { renderer } = this.gantt.getOptions().tooltip ?? {};
    const content = renderer
      ? manager.getCustomTooltip(renderer, drag.getPreviewContext())
      : LumoGanttTooltipUtils.getDatatip(source, true, drag.getPreview());
    manager.showDatatip(pageX, pageY, content, source.getDatatipColor());
  }

  // The pointer

  /** What lies under a dragged task stays as it is, and doesn't end the tip of that. */
  override OnMouseOver(event: LumoMouseEvent): void {
    if (!this.#drag) super.OnMouseOver(event);
  }

  override OnMouseOut(event: LumoMouseEvent): void {
    if (!this.#drag) super.OnMouseOut(event);
  }

  override OnMouseMove(event: LumoMouseEvent): void {
    if (this.#drag) return;
    super.OnMouseMove(event);
    if (!this.gantt.IsTimeCursorEnabled() || !this.gantt.hasRows()) return;
    const { x, y } = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    const isInside = this.gantt.getGraphicalAreaBounds().containsPoint(x, y);
    const time = this.gantt.getTimeAt(x - this.gantt.getStartXOffset());
    this.gantt.getLayers().showTimeCursor(isInside ? time : null);
  }

  protected override leaveComponent(event: LumoMouseEvent | null): void {
    if (this.#drag) return;
    super.leaveComponent(event);
    if (this.gantt.hasRows()) this.gantt.getLayers().showTimeCursor(null);
  }

  override ProcessRolloverEvent(event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    super.ProcessRolloverEvent(event, object, isOver);
    if (object instanceof LumoGanttDependencyNode) object.setHovered(isOver);
  }

  override _onTouchDragMove(event: LumoTouchEvent): void {
    if (!this.#drag) super._onTouchDragMove(event);
  }

  override _onTouchDragEnd(event: LumoTouchEvent): void {
    super._onTouchDragEnd(event);
    this.#endMarquee();
  }

  /** The tip of what is dragged stays up. */
  override OnTouchMoveBubble(event: LumoTouchEvent): void {
    if (this.#drag) this._preventHideTooltip = true;
    super.OnTouchMoveBubble(event);
  }

  // Marquees

  /** Lets people draw a marquee over all that there is now. One that is being drawn stays. */
  updateMarquee(): void {
    const { gantt } = this;
    if (this.#selectionBefore) return;
    if (!gantt.isMarqueeSelectEnabled()) {
      this.setMarqueeSelectHandler(null);
      return;
    }
    const height = Math.max(gantt.getContentHeight(), gantt.getDatabodyHeight());
    const bounds = new Rectangle(1, 1, gantt.getContentLength() - 1, height - 1);
    const { marqueeArtifacts } = gantt.getLayers();
    const paint = [new SolidFill(''), new Stroke('')] as const;
    this.#marquee = new MarqueeHandler(marqueeArtifacts, bounds, bounds, ...paint);
    this.setMarqueeSelectHandler(this.#marquee);
  }

  override ProcessMarqueeEvent(event: PlacedMarqueeEvent): void {
    const handler = this.gantt.getSelectionHandler();
    if (!handler || !this.gantt.isMarqueeSelectEnabled()) return;
    if (event.subtype === 'start') {
      const view = this.gantt.rememberView();
      this.#selectionBefore = event.ctrlKey
        ? { ids: handler.getSelectedIds(), nodes: handler.getSelection(), view }
        : { ids: [], nodes: [], view };
    } else if (event.subtype === 'move') {
      const { ids = [], nodes = [] } = this.#selectionBefore ?? {};
      const { x, y, w, h } = event;
      const layout = this.gantt.getDataLayoutManager();
      const { taskObjs } = layout.getLayoutObjectsInBBox(new Rectangle(x ?? 0, y ?? 0, w ?? 0, h ?? 0));
      handler.processInitialSelections(ids, nodes);
      handler.processGroupSelection(
        taskObjs.map((taskObj) => layout.getTaskNode(taskObj)),
        true,
      );
      if (event.position) this.#follow(this.getCtx().stageToPageCoords(event.position.x, event.position.y));
    } else {
      this.#endMarquee();
      this.fireSelectionEvent();
    }
  }

  /** Nobody hears of the end of one that was never drawn, as with a click. */
  #endMarquee(): void {
    if (!this.#selectionBefore) return;
    this.#edgePanning.stop();
    this.#selectionBefore.view.keep();
    this.#selectionBefore = null;
  }

  // Keys

  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    if (this.#keyboardDrag) {
      EventManager.consumeEvent(event);
      if (!this.#keyboardDrag.handleKey(event)) this.#endDrag();
      return true;
    }
    if (this.#drag && event.keyCode === LumoKeyboardEvent.ESCAPE) {
      EventManager.consumeEvent(event);
      this.#drag.cancel();
      this.#endDrag();
      return true;
    }
    const isHandled = this.#startKeyboardDrag(event) || this.#toggleRow(event);
    if (isHandled) EventManager.consumeEvent(event);
    return isHandled || super.ProcessKeyboardEvent(event);
  }

  /** Where a key leads must be in view. */
  override ShowFocusEffect(event: LumoKeyboardEvent | null, object: LogicalObject): void {
    const shown = event ? this.#getDrawn(object) : object;
    if (shown !== object) this.setFocus(shown);
    if (event) {
      // With its ring, a task stays drawn while the view is on its way there.
      shown.showKeyboardFocusEffect?.();
      this.gantt.bringIntoView(shown);
    }
    super.ShowFocusEffect(event, shown);
  }

  override OnBlur(event: LumoFocusEvent): void {
    if (this.#keyboardDrag) {
      this.#keyboardDrag.cancel();
      this.#endDrag();
    }
    super.OnBlur(event);
  }

  override destroy(): void {
    this.#endDrag();
    super.destroy();
  }

  /** A task that was clicked may have been scrolled out of view since. */
  #getDrawn(object: LogicalObject): LogicalObject {
    const layout = this.gantt.getDataLayoutManager();
    const taskObj = object instanceof LumoGanttTaskNode && layout.findTaskObj(object.getId());
    return taskObj ? layout.ensureInDOM(taskObj, 'task') : object;
  }

  #startKeyboardDrag(event: LumoKeyboardEvent): boolean {
    const focus = this.getFocus();
    const mode = readDragMode(event);
    if (!mode || event.altKey || !(focus instanceof LumoGanttTaskNode)) return false;
    const isAllowed =
      mode === 'move'
        ? this.gantt.isTaskMoveEnabled()
        : this.gantt.isTaskResizeEnabled() && !focus.getTask().isMilestone('main');
    if (!isAllowed) return false;
    this.gantt.getDataLayoutManager().ensureInDOM(focus.getLayoutObject(), 'task');
    this.#keyboardDrag = new TaskKeyboardDrag(this.gantt, focus, mode);
    return true;
  }

  #toggleRow({ keyCode }: LumoKeyboardEvent): boolean {
    const focus = this.getFocus();
    const isToggle = keyCode === LumoKeyboardEvent.ENTER || keyCode === LumoKeyboardEvent.SPACE;
    if (!isToggle || !(focus instanceof LumoGanttRowLabelContent)) return false;
    focus.toggle();
    return true;
  }

  // Steps of a drag

  #getDrag(): TaskDrag | null {
    return this.#drag ?? this.#keyboardDrag?.drag ?? null;
  }

  /** With Control or Shift, people select. */
  #findDraggable(event: LumoMouseEvent): Press | null {
    const node = this.GetLogicalObject(event.target);
    const isPlain = event.button === 0 && !event.ctrlKey && !event.shiftKey;
    if (!isPlain || !(node instanceof LumoGanttTaskNode) || this.#keyboardDrag) return null;
    const mode = this.#getMode(event.target);
    return mode && { ...getPlace(event), node, mode };
  }

  #isDraggedByPage(target: Displayable | null): boolean {
    const isOfTask = this.GetLogicalObject(target) instanceof LumoGanttTaskNode;
    const type = isOfTask && !this.gantt.isHighLevelDnDEnabled() ? getDnDTaskSubType(target) : null;
    return type !== null && this.IsDragSupported(type);
  }

  #getMode(target: Displayable | null): DragMode | null {
    const type = getDnDTaskSubType(target);
    if (type === 'taskResizeHandles') {
      const isStart = (target as LumoGanttTaskShape).getType() === 'mainResizeHandleStart';
      return isStart ? 'resizeStart' : 'resizeEnd';
    }
    return type === 'tasks' && this.gantt.isTaskMoveEnabled() ? 'move' : null;
  }

  #startDrag({ pageX, pageY, node, mode }: Press): void {
    this.hideTooltip();
    node.hideHoverEffect();
    this.gantt.getLayers().showTimeCursor(null);
    this.#drag = new TaskDrag(this.gantt, node, mode);
    this.#grabTime = this.#getTimeAt(pageX, pageY);
  }

  #dragTo(pageX: number, pageY: number): void {
    const { gantt } = this;
    const drag = this.#drag;
    if (!drag) return;
    this.#follow(new Point(pageX, pageY));
    const travel = this.#getTimeAt(pageX, pageY) - this.#grabTime;
    const perPixel = (gantt.getViewportEndTime() - gantt.getViewportStartTime()) / gantt._canvasLength;
    const rowObj = this.#findRow(pageX, pageY);
    drag.moveTo(roundTravel(travel, perPixel), rowObj);
    if (drag.mode === 'move') this.#markRow(rowObj, 'activeDrop');
    gantt.setCursor(rowObj ? CURSORS[drag.mode] : 'not-allowed');
    // Above the task, where there is room, the tip doesn't hide it.
    const { y } = this.getCtx().stageToPageCoords(0, drag.getBounds().y);
    const hasRoom =
      y - this.getCtx().getTooltipManager().getTooltipBounds().h > window.scrollY + TIP_DISTANCE;
    this.showDragTip(drag, pageX, hasRoom ? Math.min(pageY, y) : pageY);
  }

  #endDrag(): void {
    const drag = this.#getDrag();
    this.#drag = null;
    this.#keyboardDrag = null;
    this.#press = null;
    this.#edgePanning.stop();
    this.ClearDropEffect();
    if (!drag) return;
    drag.end();
    this.gantt.showDependencies();
    this.gantt.setCursor(null);
    this.hideTooltip();
  }

  /** Lets the view go on as long as the pointer is at its edge with what it holds. */
  #follow(place: Point): void {
    this.#place = place;
    this.#edgePanning.follow();
  }

  /** Resizing leaves the rows alone. */
  #findEdge(): string | null {
    if (!this.#drag && !this.#selectionBefore) return null;
    const { x, y } = this.gantt.getEdgeOvershoot(this.#getStagePlace());
    const isResizing = this.#drag !== null && this.#drag.mode !== 'move';
    const edge = `${Math.sign(x)} ${isResizing ? 0 : Math.sign(y)}`;
    return edge === '0 0' ? null : edge;
  }

  #panTo(edge: string): void {
    const [dx, dy] = edge.split(' ').map((side) => Number(side) * EDGE_STEP);
    this.gantt.panBy(dx, dy, true);
    this.#dragTo(this.#place.x, this.#place.y);
    const event = this.#selectionBefore && this.#marquee?.processDragMove(this.#getStagePlace());
    if (event) this.ProcessMarqueeEvent(event);
  }

  #getStagePlace(): Point {
    return this.getCtx().pageToStageCoords(this.#place.x, this.#place.y);
  }

  #getTimeAt(pageX: number, pageY: number): number {
    const { x } = this.getCtx().pageToStageCoords(pageX, pageY);
    return this.gantt.getTimeAt(x - this.gantt.getStartXOffset());
  }

  /** The row under a point, which must lie beside the labels. */
  #findRow(pageX: number, pageY: number): RowObj | null {
    const { x, y } = this.getCtx().pageToStageCoords(pageX, pageY);
    return this.gantt.getGraphicalAreaBounds().containsPoint(x, y) ? this.gantt.findRowAt(y) : null;
  }

  #markRow(rowObj: RowObj | null, effect: RowEffect): void {
    const row = rowObj?.node ?? null;
    if (row === this.#dropRow) return;
    this.ClearDropEffect();
    row?.showEffect(effect);
    this.#dropRow = row;
  }
}

/** What can be dragged by a part of a task. What was planned stays. */
export function getDnDTaskSubType(target: Displayable | null): 'tasks' | 'taskResizeHandles' | null {
  const type = target instanceof LumoGanttTaskShape ? target.getType() : null;
  if (type === 'mainResizeHandleStart' || type === 'mainResizeHandleEnd') return 'taskResizeHandles';
  return type === 'baseline' ? null : 'tasks';
}

const getPlace = ({ pageX, pageY }: LumoMouseEvent) => ({ pageX, pageY });
