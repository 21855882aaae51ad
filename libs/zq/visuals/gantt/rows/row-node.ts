/*
 * Draws one row of the chart and keeps the set of task nodes drawn in it. `render` compares that
 * set with the tasks wanted now: nodes no longer wanted go back to the layout manager, and new
 * ones are drawn. The ground, line, reference areas and label are only gone through if the row is
 * new or an update is asked for. These parts lie in other containers than the row itself, so
 * `remove` has to take off each of them. A node can move between rows; the row that draws it then
 * has the former one forget it.
 */
import { Container, Line, type LogicalObject, Rect, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { RowObj, TaskObj } from '../layout/layout-records';
import { LumoGanttReferenceObjects } from '../reference-objects';
import { LumoGanttStyleUtils } from '../style-sizes';
import type { LumoGanttTaskNode } from '../tasks/task-node';
import { LumoGanttRowLabelContent } from './row-label';

/** What can be said of a row by the colour of its ground. */
export type RowEffect = 'selected' | 'activeDrop' | 'invalidDrop';

/** A drawn row, which holds those of its tasks that are in view. */
export class LumoGanttRowNode extends Container implements LogicalObject {
  readonly nodeType = 'row';
  #background: Rect | null = null;
  /**
   * Null while horizontal gridlines are hidden.
   */
  #line: Line | null = null;
  #referenceObjects: LumoGanttReferenceObjects | null = null;
  #label: LumoGanttRowLabelContent | null = null;
  /**
   * The nodes this row has to give back through `releaseTask`. A node should be in the set of one
   * row only.
   */
  #drawn = new Set<LumoGanttTaskNode>();

  constructor(
    private readonly gantt: Gantt,
    private rowObj: RowObj,
  ) {
    super(gantt.getCtx());
    gantt.getEventManager().associate(this, this);
  }

  override getId(): unknown {
    return this.rowObj.id;
  }

  getLayoutObject(): RowObj {
    return this.rowObj;
  }

  setLayoutObject(rowObj: RowObj): void {
    // Nothing is redrawn here. The ground, line and label take the new position at the next
    // `render` with `isUpdate` set.
    this.rowObj = rowObj;
  }

  getRowLabelContent(): LumoGanttRowLabelContent | null {
    return this.#label;
  }

  /** The tasks that are drawn. */
  getTasks(): LumoGanttTaskNode[] {
    // A copy, so the caller can go through it while tasks are drawn or released.
    return [...this.#drawn];
  }

  /** Tasks that may cover others come last, and so lie on top. */
  getRenderOrderTaskObjs(taskObjs: readonly TaskObj[] = this.rowObj.taskObjs): readonly TaskObj[] {
    // Without overlays the given list itself comes back, not a copy. Otherwise both groups keep
    // their own order: overlay A, then B and C, becomes B, C, A.
    if (!this.rowObj.earliestOverlayTaskObj) return taskObjs;
    const isOverlay = ({ overlapBehavior }: TaskObj) => overlapBehavior === 'overlay';
    return [...taskObjs.filter((task) => !isOverlay(task)), ...taskObjs.filter(isOverlay)];
  }

  /**
   * Draws the row.
   * @param taskObjs all that are to be seen; others leave
   * @param isUpdate whether what is drawn may be out of date
   */
  render(container: Container, taskObjs: readonly TaskObj[], isUpdate: boolean): void {
    const isNew = !container.contains(this);
    if (isNew) container.addChild(this);
    // A row that has just been added redraws its tasks even if `isUpdate` is false, since their
    // nodes may date from an earlier stay in view.
    this.#renderTasks(taskObjs, isUpdate || isNew);
    if (!isNew && !isUpdate) {
      this.#followView(taskObjs);
      return;
    }
    this.#renderBackground();
    this.#renderReferenceObjects();
    this.#renderLine();
    this.#renderLabel();
    // Comes after the ground and the label, which carry the class and may only just have been
    // made.
    this.updateSelection();
  }

  /** Draws one more task, wherever it lies. */
  renderTask(taskObj: TaskObj): void {
    // The view isn't checked. The task stays until a `render` whose list lacks it.
    this.#drawTask(taskObj);
  }

  showEffect(effect: RowEffect): void {
    this.#setEffect(effect, true);
  }

  removeEffect(effect: RowEffect): void {
    this.#setEffect(effect, false);
  }

  /** A row with selected tasks stands out. */
  updateSelection(): void {
    this.#setEffect('selected', this.rowObj.numSelected > 0);
  }

  scrollIntoView(): void {
    const { y, height } = this.rowObj;
    this.gantt.scrollIntoView(new Rectangle(0, y, 0, height), true);
  }

  /** Takes the row off the chart. @param isGone whether it has left the data, and not only the view */
  remove(isGone: boolean): void {
    const label = this.#label;
    const parts = [this, this.#background, this.#line, this.#referenceObjects, label];
    // Reads `#drawn` when it runs, not now. For a row that is gone, the animation manager gets it
    // as a callback, so a task that another row takes before then is no longer in the set and
    // isn't released.
    const finish = () => {
      for (const node of this.#drawn) this.gantt.getDataLayoutManager().releaseTask(node, isGone);
      this.#drawn.clear();
      for (const part of parts) {
        part?.removeFromParent();
        part?.destroy();
      }
    };
    if (isGone) this.gantt.getAnimationManager().preAnimateRemove(parts, finish);
    else finish();
  }

  /** Lets go of a task that has been taken to another row. */
  forgetTask(node: LumoGanttTaskNode): void {
    // Only the entry goes. The node is neither released nor destroyed, because the other row goes
    // on using it.
    this.#drawn.delete(node);
  }

  #renderTasks(taskObjs: readonly TaskObj[], isUpdate: boolean): void {
    const layout = this.gantt.getDataLayoutManager();
    // Tasks are matched by layout object and not by id, so a node whose object isn't in the list
    // leaves, even if another object there has the same id.
    const wanted = new Set(taskObjs);
    for (const node of this.#drawn) {
      const taskObj = node.getLayoutObject();
      if (wanted.has(taskObj)) continue;
      this.#drawn.delete(node);
      layout.releaseTask(node, false);
    }
    let hasNew = false;
    for (const taskObj of this.getRenderOrderTaskObjs(taskObjs)) {
      // A task may have a node that this row hasn't drawn, so having one isn't enough.
      const isDrawn = taskObj.node !== undefined && this.#drawn.has(taskObj.node);
      if (isDrawn && !isUpdate) continue;
      this.#drawTask(taskObj);
      hasNew ||= !isDrawn;
    }
    // New nodes come after those already there, and so would cover overlays drawn earlier. If
    // overlay A is there and B comes in, the order is A, B until A is added again; this relies on
    // `addChild` moving a child it already has to the end.
    if (!hasNew || !this.rowObj.earliestOverlayTaskObj) return;
    for (const { node, overlapBehavior } of taskObjs) {
      if (overlapBehavior === 'overlay') this.addChild(node);
    }
  }

  /** Only tasks that reach out of the view have labels that move with it. */
  #followView(taskObjs: readonly TaskObj[]): void {
    // With a view from 100 to 200, a task from 50 to 150 has its label follow. One from 110 to 150
    // does so only if its label is still shifted, so that it can return to its place.
    const [start, end] = [this.gantt.getViewportStartTime(), this.gantt.getViewportEndTime()];
    for (const { overallStartTime, overallEndTime, node } of taskObjs) {
      const label = node?.getTaskLabel();
      if (overallStartTime < start || overallEndTime > end || label?.isShifted()) label?.follow();
    }
  }

  #drawTask(taskObj: TaskObj): void {
    const node = this.gantt.getDataLayoutManager().getTaskNode(taskObj);
    const previous = node.getParent();
    // Otherwise the former row would still count the node as its own, and release it at its next
    // render or removal while it is drawn here.
    if (previous instanceof LumoGanttRowNode && previous !== this) previous.forgetTask(node);
    const isNew = !this.#drawn.has(node);
    this.#drawn.add(node);
    node.render(this);
    // The name of the next task has to make room for this one's, whichever was drawn first.
    const next = isNew && taskObj.next?.node;
    if (next && this.#drawn.has(next)) next.renderLabel();
  }

  #renderBackground(): void {
    const { gantt } = this;
    const { y, height: h } = this.rowObj;
    const w = gantt.getContentLength();
    // Taken before the ground is made, as it tells the animation manager whether there was one. A
    // new ground starts at its final place; for an existing one the new place is only passed on as
    // the target.
    const renderState = this.#background ? 'exist' : 'add';
    if (!this.#background) {
      this.#background = new Rect(gantt.getCtx(), 0, y, w, h);
      this.#background.setPixelHinting(true);
      this.#background.setClassName(gantt.GetStyleClass('row'));
      // The ground lies in a layer of its own and not in the row, so it has to be tied to the row
      // for events.
      gantt.getEventManager().associate(this.#background, this);
      gantt.getLayers().databodyBackground.addChild(this.#background);
    }
    gantt.getAnimationManager().preAnimateRowBackground(this.#background, { y, w, h }, renderState);
  }

  #renderReferenceObjects(): void {
    const { gantt } = this;
    const { data, y, height } = this.rowObj;
    const previous = this.#referenceObjects;
    this.#referenceObjects = null;
    previous?.removeFromParent();
    previous?.destroy();
    if (!data.referenceObjects?.length) return;
    const areas = new LumoGanttReferenceObjects(gantt, 'area', data.referenceObjects);
    // The areas are made anew each time but begin where the old ones were. If the row moves from
    // 0–32 to 32–64, they start at 0 and 32 and get 32 and 64 as their target. The first ones
    // start in place.
    const [y1, y2] = previous ? [previous.getY1(), previous.getY2()] : [y, y + height];
    areas.setExtent(y1, y2);
    gantt.getEventManager().associate(areas, this);
    gantt.getLayers().rowReferenceObjects.addChild(areas);
    gantt.getAnimationManager().preAnimateRowReferenceObject(areas, { y1: y, y2: y + height });
    this.#referenceObjects = areas;
  }

  /** Between this row and the next. */
  #renderLine(): void {
    const { gantt } = this;
    if (!gantt.isHorizontalGridlinesVisible()) {
      this.#line?.removeFromParent();
      this.#line?.destroy();
      this.#line = null;
      return;
    }
    if (!this.#line) {
      this.#line = new Line(gantt.getCtx(), 0, 0, 0, 0);
      this.#line.setClassName(gantt.GetStyleClass('horizontalGridline'));
      this.#line.setPixelHinting(true);
      this.#line.setMouseEnabled(false);
      gantt.getLayers().rowReferenceObjects.addChild(this.#line);
    }
    // Half a pixel up, so that a line one pixel wide fills one row of pixels and not two by half:
    // `y` 64 and height 32 give 95.5.
    const bottom = this.rowObj.y + this.rowObj.height - 0.5;
    this.#line.setX2(gantt.getContentLength()).setY1(bottom).setY2(bottom);
  }

  #renderLabel(): void {
    const axis = this.gantt.getRowAxis();
    if (!axis) {
      this.#label?.removeFromParent();
      this.#label?.destroy();
      this.#label = null;
      return;
    }
    // Made once per row and kept until the row axis or the row goes.
    this.#label ??= new LumoGanttRowLabelContent(this.gantt, this);
    this.#label.render(axis);
  }

  #setEffect(effect: RowEffect, isShown: boolean): void {
    const className = this.gantt.GetStyleClass(effect);
    const background = this.#background;
    // The class on the ground tells whether the effect is shown, so a repeated call ends here.
    // Before the first render there is neither ground nor label, and the call leaves no trace.
    if (background && LumoGanttStyleUtils.hasClass(background, className) === isShown) return;
    for (const part of [background, this.#label?.getBackground()]) {
      if (isShown) part?.addClassName(className);
      else part?.removeClassName(className);
    }
  }
}
