import { KeyUtils } from 'zqs/zqcore-base';
import type { DragMode, DragRecord } from 'zqs/zqlumo-timeviews';
import { EventFactory, Rectangle } from 'zqs/zqlumo-toolkit';
import { LumoGanttDependencyNode } from '../dependencies/dependency-node';
import type { Gantt } from '../gantt';
import type { GanttTask, GanttTaskDataContext } from '../gantt-options';
import type { DependencyObj, RowObj, Span, TaskObj } from '../layout/layout-records';
import { LumoGanttStyleUtils } from '../style-sizes';
import { LumoGanttTaskNode } from '../tasks/task-node';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

/** What times are moved by: the longest of these that is no longer than a pixel. */
const UNITS = [
  1,
  SECOND,
  5 * SECOND,
  15 * SECOND,
  MINUTE,
  5 * MINUTE,
  15 * MINUTE,
  HOUR,
  6 * HOUR,
  24 * HOUR,
];

const toIso = (time: number) => new Date(time).toISOString();

/** The distance that people mean by so many pixels. */
export function roundTravel(milliseconds: number, perPixel: number): number {
  const unit = UNITS.findLast((candidate) => candidate <= perPixel) ?? UNITS[0];
  return Math.round(milliseconds / unit) * unit;
}

function moveSpan(span: Span | null, travel: number): Span | null {
  return span && { start: span.start + travel, end: span.end + travel };
}

/**
 * Tasks on their way to another time or another row. What people see of it are copies; the tasks stay until the
 * application has changed its data.
 */
export class TaskDrag {
  /** Where the task would be now. */
  #preview: TaskObj;
  #travel = 0;
  /** Of the tasks that come along. New data may give them other nodes while nobody sees them. */
  readonly #otherIds: readonly unknown[];
  readonly #copies = new Map<LumoGanttTaskNode, LumoGanttTaskNode>();
  /** Copies of the lines that lead to dragged tasks and away from them. */
  readonly #lines = new Map<DependencyObj, LumoGanttDependencyNode>();
  /** What was in view when the drag began. */
  readonly #view: DragRecord;

  constructor(
    private readonly gantt: Gantt,
    readonly source: LumoGanttTaskNode,
    readonly mode: DragMode,
  ) {
    this.#preview = source.getLayoutObject();
    const selection = gantt.getSelectedNodes();
    const movesAll = mode === 'move' && source.isSelected();
    this.#otherIds = movesAll ? selection.filter((node) => node !== source).map((node) => node.getId()) : [];
    this.#view = gantt.rememberView();
    gantt.undimDatabody();
  }

  getPreview(): TaskObj {
    return this.#preview;
  }

  getDraggedTaskObjs(): TaskObj[] {
    return this.#getNodes().map((node) => node.getLayoutObject());
  }

  /** Whether the task has left the data meanwhile. */
  isOrphaned(): boolean {
    return this.source.getLayoutObject().node !== this.source;
  }

  /** The time that is being changed. */
  getEdgeTime(taskObj: TaskObj = this.#preview): number {
    const { startTime, endTime, baseline } = taskObj;
    return (this.mode === 'resizeEnd' ? endTime : startTime) ?? baseline?.start ?? 0;
  }

  /** @param travel milliseconds from where the task is @param rowObj the row that a moved task would come to */
  moveTo(travel: number, rowObj: RowObj | null): void {
    const taskObj = this.source.getLayoutObject();
    const { startTime, endTime } = taskObj;
    const duration = startTime === null || endTime === null ? 0 : endTime - startTime;
    // No end gets past the other.
    if (this.mode === 'resizeStart') this.#travel = Math.min(travel, duration);
    else this.#travel = this.mode === 'resizeEnd' ? Math.max(travel, -duration) : travel;
    this.#preview = this.#getMoved(taskObj, this.mode === 'move' ? rowObj : null);
    const moved = new Map([[taskObj, this.#draw(this.source, this.#preview)]]);
    for (const node of this.#getNodes().slice(1)) {
      const other = node.getLayoutObject();
      moved.set(other, this.#draw(node, this.#getMoved(other, null)));
    }
    this.#drawLines(moved);
  }

  /** Draws again what is on its way, as after new data has come in. */
  redraw(): void {
    this.#removeLines();
    for (const node of this.#copies.keys()) if (node.getLayoutObject().node !== node) this.#removeCopy(node);
    const { id } = this.#preview.rowObj;
    const rowObjs = this.gantt.getDataLayoutManager().getRowObjs();
    this.moveTo(this.#travel, rowObjs.find((row) => KeyUtils.equals(row.id, id)) ?? null);
  }

  hasMoved(): boolean {
    return this.#travel !== 0 || this.#preview.rowObj.id !== this.source.getLayoutObject().rowObj.id;
  }

  /** Tells the application what the user wants. */
  report(): void {
    if (!this.hasMoved()) return;
    const { startTime, endTime, baseline, rowObj } = this.#preview;
    const taskContexts = this.#getNodes().map((node) => node.getDataContext());
    const [start, end] = [startTime ?? baseline?.start ?? 0, endTime ?? baseline?.end ?? 0].map(toIso);
    const value = toIso(this.getEdgeTime());
    if (this.mode !== 'move') {
      const typeDetail = this.mode === 'resizeStart' ? 'start' : 'end';
      const event = EventFactory.newGanttResizeEvent(taskContexts, value, start, end, typeDetail);
      this.gantt.dispatchEvent(event);
      return;
    }
    const { rowData } = this.source.getDataContext(undefined, rowObj);
    const rowContext = { rowData, itemData: rowObj.data._itemData ?? null };
    const [planStart, planEnd] = [baseline?.start, baseline?.end].map((time) =>
      time === undefined ? null : toIso(time),
    );
    this.gantt.dispatchEvent(
      EventFactory.newGanttMoveEvent(taskContexts, value, start, end, planStart, planEnd, rowContext),
    );
  }

  /** What an application is told of the task where it would be. */
  getPreviewContext(): GanttTaskDataContext {
    const { data, startTime, endTime, baseline, rowObj } = this.#preview;
    const read = (time?: number | null) => (time == null ? null : toIso(time));
    const moved: GanttTask = { ...data, start: read(startTime), end: read(endTime) };
    if (baseline) moved.baseline = { ...data.baseline, start: read(baseline.start), end: read(baseline.end) };
    return this.source.getDataContext(moved, rowObj);
  }

  /** Brings the view back to where it was. */
  cancel(): void {
    this.#view.restore();
  }

  /** Takes the copies away, and tells the page if the view has followed them. */
  end(): void {
    for (const node of this.#copies.keys()) this.#removeCopy(node);
    this.#removeLines();
    this.#view.keep();
  }

  /** Where the task would be, on the stage. */
  getBounds(): Rectangle {
    const copy = this.#copies.get(this.source);
    return copy?.getKeyboardBoundingBox() ?? this.source.getKeyboardBoundingBox();
  }

  /** Lets the view show where the task would be. */
  scrollIntoView(): void {
    const time = this.getEdgeTime();
    const { rowObj } = this.#preview;
    const x = this.gantt.mirror(this.gantt.getDatePos(time));
    this.gantt.scrollIntoView(new Rectangle(x - 1, rowObj.y, 2, rowObj.height));
  }

  /** All dragged tasks that the data still have, the one under the hand first. */
  #getNodes(): LumoGanttTaskNode[] {
    const layout = this.gantt.getDataLayoutManager();
    const others = this.#otherIds.flatMap((id) => layout.findTaskObj(id) ?? []);
    return [this.source, ...others.map((taskObj) => layout.getTaskNode(taskObj))];
  }

  #removeCopy(node: LumoGanttTaskNode): void {
    node.removeClassName(this.gantt.GetStyleClass('taskDragSource'));
    const copy = this.#copies.get(node);
    copy?.removeFromParent();
    copy?.destroy();
    this.#copies.delete(node);
  }

  #getMoved(taskObj: TaskObj, rowObj: RowObj | null): TaskObj {
    const { mode } = this;
    const travel = this.#travel;
    const [atStart, atEnd] = [mode === 'resizeEnd' ? 0 : travel, mode === 'resizeStart' ? 0 : travel];
    const move = (time: number | null, by: number) => (time === null ? null : time + by);
    const inside = mode === 'move' ? travel : 0;
    const hasOwnTime = taskObj.startTime !== null;
    const isElsewhere = rowObj !== null && rowObj !== taskObj.rowObj;
    return {
      ...taskObj,
      node: undefined,
      previous: null,
      next: null,
      rowObj: rowObj ?? taskObj.rowObj,
      y: isElsewhere ? LumoGanttStyleUtils.getRowPadding() : taskObj.y,
      startTime: move(taskObj.startTime, atStart),
      endTime: move(taskObj.endTime, atEnd),
      // What was planned stays as it was.
      baseline: hasOwnTime ? taskObj.baseline : moveSpan(taskObj.baseline, travel),
      overtimeStartTime: move(taskObj.overtimeStartTime, inside),
      overtimeEndTime: move(taskObj.overtimeEndTime, inside),
      downtimeStartTime: move(taskObj.downtimeStartTime, inside),
      downtimeEndTime: move(taskObj.downtimeEndTime, inside),
    };
  }

  /** Gives the task as it is drawn. Only those need a copy that can be seen. */
  #draw(node: LumoGanttTaskNode, taskObj: TaskObj): TaskObj {
    if (!node.getParent()) return taskObj;
    let copy = this.#copies.get(node);
    if (!copy) {
      copy = new LumoGanttTaskNode(this.gantt, taskObj);
      node.addClassName(this.gantt.GetStyleClass('taskDragSource'));
      this.#copies.set(node, copy);
    }
    // What was planned stands there already, and beside the bar may be the texts of others.
    const { startTime, baseline, data } = taskObj;
    copy.setLayoutObject({
      ...taskObj,
      baseline: startTime === null ? baseline : null,
      data: { ...data, labelPosition: 'innerCenter' },
    });
    const animations = this.gantt.getAnimationManager();
    const mode = animations.getAnimationMode();
    animations.setAnimationMode('none');
    copy.render(this.gantt.getLayers().dndArtifacts);
    copy.getTask().showEffect('selected');
    animations.setAnimationMode(mode);
    return { ...taskObj, node: copy };
  }

  /** @param moved the dragged tasks, with what they would be */
  #drawLines(moved: ReadonlyMap<TaskObj, TaskObj>): void {
    const { gantt } = this;
    for (const dependencyObj of gantt.getDataLayoutManager().getDependencyObjs()) {
      const { node, predecessorTaskObj: from, successorTaskObj: to } = dependencyObj;
      const known = this.#lines.get(dependencyObj);
      const isDrawn = node !== undefined || known !== undefined;
      if (!isDrawn || !(moved.has(from) || moved.has(to))) continue;
      const ends = {
        predecessorTaskObj: moved.get(from) ?? from,
        successorTaskObj: moved.get(to) ?? to,
      };
      const copy = known ?? new LumoGanttDependencyNode(gantt, dependencyObj);
      copy.setLayoutObject({ ...dependencyObj, ...ends });
      copy.render(gantt.getLayers().dndArtifacts);
      node?.addClassName(gantt.GetStyleClass('taskDragSource'));
      this.#lines.set(dependencyObj, copy);
    }
  }

  #removeLines(): void {
    for (const [{ node }, copy] of this.#lines) {
      node?.removeClassName(this.gantt.GetStyleClass('taskDragSource'));
      copy.removeFromParent();
      copy.destroy();
    }
    this.#lines.clear();
  }
}
