import { KeyUtils } from 'zqs/zqcore-base';
import type { Rectangle } from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import { LumoGanttDependencyNode } from '../dependencies/dependency-node';
import type { Gantt } from '../gantt';
import type { GanttDependency } from '../gantt-options';
import { LumoGanttRowNode } from '../rows/row-node';
import { LumoGanttTaskNode } from '../tasks/task-node';
import type { DependencyObj, RowObj, TaskObj } from './layout-records';
import { findInRange, findRowIndRange } from './range-search';
import { RowLayout } from './row-layout';

/** What is in view: rows by their indexes, and times in milliseconds. */
export interface GanttViewport {
  minRowInd: number;
  maxRowInd: number;
  viewStartTime: number;
  viewEndTime: number;
}

/** How much more than the view is drawn on either side, as a part of it. Labels of tasks outside may reach in. */
const BUFFER = 0.25;

function takeNode<T>(nodes: ZqMap<unknown, T>, id: unknown): T | undefined {
  const node = nodes.get(id);
  if (node) nodes.delete(id);
  return node;
}

/**
 * Knows where all rows, tasks and lines lie, and draws those in view. What is drawn goes on to stand for the same
 * things when new data comes in.
 */
export class LumoGanttDataLayoutManager {
  /** The view has moved over what is drawn. */
  static readonly VPC_TRANSLATE = 'translate';
  /** All may be out of date, and moves to where it belongs now. */
  static readonly VPC_ANIMATE = 'animate';
  /** All may be out of date. */
  static readonly VPC_REFRESH = 'refresh';

  #rowObjs: RowObj[] = [];
  #dependencyObjs: DependencyObj[] = [];
  #drawnRows = new Set<RowObj>();
  #drawnDependencies = new Set<DependencyObj>();
  /** The tasks that have a node, drawn or not. */
  #taskObjsWithNode = new Set<TaskObj>();
  /** Made when somebody asks for a task by its id. */
  #taskObjsById: ZqMap<unknown, TaskObj> | null = null;
  #highlighted: ReadonlySet<TaskObj> = new Set();
  /** Their labels may stand where lines still lead to the bars. */
  readonly #newlyLabelled = new Set<TaskObj>();

  constructor(private readonly gantt: Gantt) {}

  getRowObjs(): readonly RowObj[] {
    return this.#rowObjs;
  }

  getDependencyObjs(): readonly DependencyObj[] {
    return this.#dependencyObjs;
  }

  /** Pixels. */
  getContentHeight(): number {
    const last = this.#rowObjs.at(-1);
    return last ? last.y + last.height : 0;
  }

  /** Reads the options anew. What is drawn is taken over by the things of the same ids. */
  calcLayout(): void {
    const { gantt } = this;
    const options = gantt.getOptions();
    const [oldRows, oldTasks] = [this.#drawnRows, this.#taskObjsWithNode];
    this.#rowObjs = new RowLayout(gantt.getCtx(), options).rowObjs;
    this.#drawnRows = new Set();
    this.#taskObjsWithNode = new Set();
    this.#taskObjsById = null;
    this.#highlighted = new Set();
    this.#takeNodesOver(oldRows, oldTasks);
    this.#layOutDependencies(options.dependencies ?? []);
  }

  /** Takes everything off the chart. */
  clear(): void {
    for (const { node } of this.#drawnRows) node?.remove(false);
    for (const { node } of this.#taskObjsWithNode) node?.destroy();
    for (const dependencyObj of this.#drawnDependencies) this.#removeDependency(dependencyObj);
    this.#rowObjs = [];
    this.#dependencyObjs = [];
    this.#drawnRows.clear();
    this.#taskObjsWithNode.clear();
    this.#taskObjsById = null;
    this.#highlighted = new Set();
  }

  // Looking things up

  findRowIndRange(rowObjs: readonly RowObj[], yMin: number, yMax: number) {
    return findRowIndRange(rowObjs, yMin, yMax);
  }

  /** The tasks of a row that meet a range. Where an end is excluded, they must not reach beyond it. */
  findTaskObjsRange(
    { taskObjs, latestEnds }: RowObj,
    start: number,
    isStartInclusive: boolean,
    end: number,
    isEndInclusive: boolean,
  ): TaskObj[] {
    const found = findInRange(taskObjs, latestEnds, start, end);
    if (isStartInclusive && isEndInclusive) return found;
    return found.filter(
      ({ overallStartTime, overallEndTime }) =>
        (isStartInclusive || overallStartTime > start) && (isEndInclusive || overallEndTime < end),
    );
  }

  findTaskObj(id: unknown): TaskObj | undefined {
    if (!this.#taskObjsById) {
      this.#taskObjsById = new ZqMap();
      for (const { taskObjs } of this.#rowObjs) {
        for (const taskObj of taskObjs) {
          if (!this.#taskObjsById.has(taskObj.id)) this.#taskObjsById.set(taskObj.id, taskObj);
        }
      }
    }
    return this.#taskObjsById.get(id);
  }

  getParentRowObj({ parent }: RowObj): RowObj | null {
    return parent;
  }

  /** From the top one down. */
  getDrawnRows(): LumoGanttRowNode[] {
    const rowObjs = [...this.#drawnRows].sort((row, other) => row.index - other.index);
    return rowObjs.flatMap(({ node }) => node ?? []);
  }

  /** How many tasks people see. */
  getNumViewportTasks(): number {
    const { minRowInd, maxRowInd, viewStartTime, viewEndTime } = this.gantt.getViewPort();
    let count = 0;
    for (const { taskObjs, latestEnds } of this.#rowObjs.slice(minRowInd, maxRowInd + 1)) {
      count += findInRange(taskObjs, latestEnds, viewStartTime, viewEndTime).length;
    }
    return count;
  }

  /** The tasks whose bars meet a rectangle of the content. */
  getLayoutObjectsInBBox({ x, y, w, h }: Rectangle): { taskObjs: TaskObj[] } {
    const { gantt } = this;
    const [left, right] = gantt.isRTL() ? [gantt.mirror(x + w), gantt.mirror(x)] : [x, x + w];
    const [start, end] = [gantt.getPosDate(left), gantt.getPosDate(right)];
    const { minRowInd, maxRowInd } = findRowIndRange(this.#rowObjs, y, y + h);
    const taskObjs = this.#rowObjs
      .slice(minRowInd, maxRowInd + 1)
      .flatMap((rowObj) => findInRange(rowObj.taskObjs, rowObj.latestEnds, start, end))
      .filter(({ rowObj, y: top, height }) => rowObj.y + top < y + h && rowObj.y + top + height > y);
    return { taskObjs };
  }

  // Nodes

  /** The node of a task. A new one is empty until it is drawn. */
  getTaskNode(taskObj: TaskObj): LumoGanttTaskNode {
    taskObj.node ??= new LumoGanttTaskNode(this.gantt, taskObj);
    this.#taskObjsWithNode.add(taskObj);
    return taskObj.node;
  }

  /** Follows the selection of a task. One that nobody sees needs no node but for that. */
  noteSelected(taskObj: TaskObj, isSelected: boolean): void {
    taskObj.rowObj.numSelected += isSelected ? 1 : -1;
    taskObj.rowObj.node?.updateSelection();
    if (!isSelected && taskObj.node?.getParent() === null) this.#dropTaskNode(taskObj);
  }

  /** Takes a task out of the drawing. It stays the same while it is selected. */
  releaseTask(node: LumoGanttTaskNode, isGone: boolean): void {
    node.removeFromParent();
    if (isGone || !node.isSelected()) this.#dropTaskNode(node.getLayoutObject());
  }

  /** Draws something that may lie out of view. */
  ensureInDOM(taskObj: TaskObj, kind: 'task'): LumoGanttTaskNode;
  ensureInDOM(rowObj: RowObj, kind: 'row'): LumoGanttRowNode;
  ensureInDOM(layoutObj: TaskObj | RowObj, kind: 'task' | 'row'): LumoGanttTaskNode | LumoGanttRowNode {
    const taskObj = kind === 'task' ? (layoutObj as TaskObj) : null;
    const rowObj = taskObj ? taskObj.rowObj : (layoutObj as RowObj);
    if (!this.#drawnRows.has(rowObj)) this.#renderRow(rowObj, [], false);
    const row = rowObj.node as LumoGanttRowNode;
    if (!taskObj) return row;
    if (taskObj.node?.getParent() !== row) row.renderTask(taskObj);
    return taskObj.node as LumoGanttTaskNode;
  }

  // Drawing

  /** Called when the label of a task has been placed. */
  noteLabelled(taskObj: TaskObj): void {
    this.#newlyLabelled.add(taskObj);
  }

  /** Draws what is in view, and takes away what isn't. @param action tells whether what is drawn is still right */
  renderViewport(viewport: GanttViewport, action: string): void {
    const { minRowInd, maxRowInd, viewStartTime, viewEndTime } = viewport;
    const isUpdate = action !== LumoGanttDataLayoutManager.VPC_TRANSLATE;
    const kept = this.gantt.getKeptTaskObjs();
    const margin = (viewEndTime - viewStartTime) * BUFFER;
    const wanted = new Set(this.#rowObjs.slice(minRowInd, maxRowInd + 1));
    for (const { rowObj } of kept) wanted.add(rowObj);
    const keptLabel = this.gantt.getKeptRowObj();
    if (keptLabel) wanted.add(keptLabel);
    for (const rowObj of this.#drawnRows) if (!wanted.has(rowObj)) this.#removeRow(rowObj, false);
    for (const rowObj of wanted) {
      const { taskObjs, latestEnds } = rowObj;
      const found = findInRange(taskObjs, latestEnds, viewStartTime - margin, viewEndTime + margin);
      const others = kept.filter((taskObj) => taskObj.rowObj === rowObj && !found.includes(taskObj));
      this.#renderRow(rowObj, others.length > 0 ? [...found, ...others] : found, isUpdate);
    }
    this.#renderDependencies(viewport, isUpdate);
  }

  /** Lets some tasks stand out from all others. None lets all look alike. */
  highlightTasks(taskObjs: ReadonlySet<TaskObj>): void {
    const { gantt } = this;
    if (gantt.getEventManager().isDnDDragging()) return;
    if (taskObjs.size > 0) gantt.dimDatabody();
    else gantt.undimDatabody();
    for (const { node } of this.#highlighted) node?.highlight(false);
    for (const { node } of taskObjs) node?.highlight(true);
    this.#highlighted = taskObjs;
  }

  isHighlighted(taskObj: TaskObj): boolean {
    return this.#highlighted.has(taskObj);
  }

  #renderRow(rowObj: RowObj, taskObjs: readonly TaskObj[], isUpdate: boolean): void {
    rowObj.node ??= new LumoGanttRowNode(this.gantt, rowObj);
    this.#drawnRows.add(rowObj);
    rowObj.node.render(this.gantt.getLayers().databody, taskObjs, isUpdate);
  }

  #removeRow(rowObj: RowObj, isGone: boolean): void {
    rowObj.node?.remove(isGone);
    rowObj.node = undefined;
    this.#drawnRows.delete(rowObj);
  }

  #dropTaskNode(taskObj: TaskObj): void {
    taskObj.node?.destroy();
    taskObj.node = undefined;
    this.#taskObjsWithNode.delete(taskObj);
  }

  /** A node serves one record, however many have its id. */
  #takeNodesOver(oldRows: Set<RowObj>, oldTasks: Set<TaskObj>): void {
    const rowNodes = new ZqMap([...oldRows].map(({ id, node }) => [id, node as LumoGanttRowNode]));
    const taskNodes = new ZqMap([...oldTasks].map(({ id, node }) => [id, node as LumoGanttTaskNode]));
    for (const rowObj of this.#rowObjs) {
      if (rowNodes.size === 0 && taskNodes.size === 0) break;
      const rowNode = rowNodes.size > 0 ? takeNode(rowNodes, rowObj.id) : undefined;
      if (rowNode) {
        rowNode.setLayoutObject(rowObj);
        rowObj.node = rowNode;
        this.#drawnRows.add(rowObj);
      }
      for (const taskObj of taskNodes.size > 0 ? rowObj.taskObjs : []) {
        const node = takeNode(taskNodes, taskObj.id);
        if (!node) continue;
        node.setLayoutObject(taskObj, !KeyUtils.equals(node.getLayoutObject().rowObj.id, rowObj.id));
        taskObj.node = node;
        this.#taskObjsWithNode.add(taskObj);
        if (node.isSelected()) rowObj.numSelected += 1;
      }
    }
    this.#removeLeftOvers(rowNodes, taskNodes, oldRows, oldTasks);
  }

  /** What has left the data, or shared its id with something else. */
  #removeLeftOvers(
    rowNodes: ZqMap<unknown, LumoGanttRowNode>,
    taskNodes: ZqMap<unknown, LumoGanttTaskNode>,
    oldRows: Set<RowObj>,
    oldTasks: Set<TaskObj>,
  ): void {
    const animations = this.gantt.getAnimationManager();
    const taken = new Set([...this.#taskObjsWithNode].map(({ node }) => node));
    for (const { node } of oldTasks) {
      if (!node || taken.has(node)) continue;
      const row = node.getParent();
      animations.preAnimateRemove([node], () => {
        if (row instanceof LumoGanttRowNode) row.forgetTask(node);
        node.removeFromParent();
        node.destroy();
      });
    }
    const takenRows = new Set([...this.#drawnRows].map(({ node }) => node));
    for (const { node } of oldRows) if (node && !takenRows.has(node)) node.remove(true);
    rowNodes.clear();
    taskNodes.clear();
  }

  // Dependencies

  #layOutDependencies(dependencies: readonly GanttDependency[]): void {
    const nodes = new ZqMap<unknown, LumoGanttDependencyNode>();
    for (const { node, data, index } of this.#drawnDependencies) if (node) nodes.set(data.id ?? index, node);
    this.#drawnDependencies.clear();
    this.#dependencyObjs = dependencies.flatMap((data, index) => {
      const predecessorTaskObj = this.findTaskObj(data.predecessorTaskId);
      const successorTaskObj = this.findTaskObj(data.successorTaskId);
      if (!predecessorTaskObj || !successorTaskObj) return [];
      const type = data.type ?? 'finishStart';
      const dependencyObj: DependencyObj = {
        type,
        predecessorTaskObj,
        successorTaskObj,
        data,
        _itemData: data._itemData,
        index,
      };
      const node = nodes.size > 0 ? takeNode(nodes, data.id ?? index) : undefined;
      if (node) {
        node.setLayoutObject(dependencyObj);
        dependencyObj.node = node;
        this.#drawnDependencies.add(dependencyObj);
      }
      return [dependencyObj];
    });
    for (const node of nodes.values()) {
      this.gantt.getAnimationManager().preAnimateRemove([node], () => {
        node.removeFromParent();
        node.destroy();
      });
    }
  }

  /** Draws the lines that cross the view, also those between tasks that lie outside of it. */
  #renderDependencies(viewport: GanttViewport, isUpdate: boolean): void {
    const focus = this.gantt.getKeyboardFocus();
    for (const dependencyObj of this.#dependencyObjs) {
      const isDrawn = this.#drawnDependencies.has(dependencyObj);
      const isWanted = crosses(dependencyObj, viewport) || (isDrawn && dependencyObj.node === focus);
      const { predecessorTaskObj: from, successorTaskObj: to } = dependencyObj;
      if (!isWanted) {
        if (isDrawn) this.#removeDependency(dependencyObj);
      } else if (!isDrawn || isUpdate || this.#newlyLabelled.has(from) || this.#newlyLabelled.has(to)) {
        this.getDependencyNode(dependencyObj).render();
      }
    }
    this.#newlyLabelled.clear();
  }

  /** The node of a dependency, which may have to be drawn. */
  getDependencyNode(dependencyObj: DependencyObj): LumoGanttDependencyNode {
    dependencyObj.node ??= new LumoGanttDependencyNode(this.gantt, dependencyObj);
    this.#drawnDependencies.add(dependencyObj);
    return dependencyObj.node;
  }

  #removeDependency(dependencyObj: DependencyObj): void {
    dependencyObj.node?.removeFromParent();
    dependencyObj.node?.destroy();
    dependencyObj.node = undefined;
    this.#drawnDependencies.delete(dependencyObj);
  }
}

function crosses(
  { predecessorTaskObj: from, successorTaskObj: to }: DependencyObj,
  { minRowInd, maxRowInd, viewStartTime, viewEndTime }: GanttViewport,
): boolean {
  const [fromRow, toRow] = [from.rowObj.index, to.rowObj.index];
  return (
    Math.min(fromRow, toRow) <= maxRowInd &&
    Math.max(fromRow, toRow) >= minRowInd &&
    Math.min(from.overallStartTime, to.overallStartTime) <= viewEndTime &&
    Math.max(from.overallEndTime, to.overallEndTime) >= viewStartTime
  );
}
