import { TimeComponentKeyboardHandler } from 'zqs/zqlumo-timecomponent';
import { type LogicalObject, LumoKeyboardEvent, type LumoKeyboardNavigable } from 'zqs/zqlumo-toolkit';
import type { LumoGanttDependencyNode } from '../dependencies/dependency-node';
import type { Gantt } from '../gantt';
import type { DependencyObj, RowObj, TaskObj } from '../layout/layout-records';
import type { LumoGanttRowLabelContent } from '../rows/row-label';
import type { LumoGanttTaskNode } from '../tasks/task-node';
import type { LumoGanttEventManager } from './event-manager';

const { OPEN_ANGLED_BRACKET, CLOSE_ANGLED_BRACKET, DOWN_ARROW, UP_ARROW, LEFT_ARROW, RIGHT_ARROW } =
  LumoKeyboardEvent;

/** Anything that the keyboard can be at. */
export type Navigable = LogicalObject & LumoKeyboardNavigable;

type Key = Pick<LumoKeyboardEvent, 'keyCode'>;

const getStart = ({ startTime, overallStartTime }: TaskObj) => startTime ?? overallStartTime;
const getEnd = ({ endTime, overallEndTime }: TaskObj) => endTime ?? overallEndTime;

/** Milliseconds between the ends that a line joins. */
export function getDistance({ type, predecessorTaskObj: from, successorTaskObj: to }: DependencyObj): number {
  const start = type === 'startStart' || type === 'startFinish' ? getStart(from) : getEnd(from);
  const end = type === 'startStart' || type === 'finishStart' ? getStart(to) : getEnd(to);
  return Math.abs(end - start);
}

/**
 * Leads the keyboard along the tasks of a row, from row to row, and by Alt and < or > onto the lines between tasks. The
 * label of a row comes before its first task.
 */
export class LumoGanttKeyboardHandler extends TimeComponentKeyboardHandler {
  constructor(
    manager: LumoGanttEventManager,
    private readonly gantt: Gantt,
  ) {
    super(manager);
  }

  override isNavigationEvent(event: LumoKeyboardEvent): boolean {
    const isBracket = event.keyCode === OPEN_ANGLED_BRACKET || event.keyCode === CLOSE_ANGLED_BRACKET;
    return isBracket ? event.altKey : super.isNavigationEvent(event);
  }

  getNextOfTask(node: LumoGanttTaskNode, event: LumoKeyboardEvent): Navigable {
    const layout = this.gantt.getDataLayoutManager();
    // New data may have come in since the task was clicked.
    const taskObj = layout.findTaskObj(node.getId()) ?? node.getLayoutObject();
    const { rowObj } = taskObj;
    const rowObjs = layout.getRowObjs();
    switch (event.keyCode) {
      case UP_ARROW:
        return this.#findAcross(rowObj.index - 1, -1, taskObj) ?? node;
      case DOWN_ARROW:
        return this.#findAcross(rowObj.index + 1, 1, taskObj) ?? node;
      case LEFT_ARROW:
      case RIGHT_ARROW:
        break;
      case OPEN_ANGLED_BRACKET:
      case CLOSE_ANGLED_BRACKET:
        return this.#getLine(
          this.getFirstNavigableDependencyLine(taskObj, event, this.#getLines(taskObj)),
          node,
        );
      default:
        return node;
    }
    const step = this.#getStep(event);
    const next = rowObj.taskObjs[rowObj.taskObjs.indexOf(taskObj) + step];
    if (next) return layout.ensureInDOM(next, 'task');
    const label = step < 0 && this.#getLabel(rowObj);
    if (label) return label;
    const index = rowObj.index + step;
    if (this.gantt.getRowAxis() || !rowObjs[index]) return node;
    return step < 0 ? this._findPreviousTask(index, node) : this._findNextTask(index, node);
  }

  getNextOfLabel(label: LumoGanttRowLabelContent, event: LumoKeyboardEvent): Navigable {
    const layout = this.gantt.getDataLayoutManager();
    const rowObj = label.getRowLayoutObject();
    const { keyCode } = event;
    if (keyCode === UP_ARROW || keyCode === DOWN_ARROW) {
      const next = layout.getRowObjs()[rowObj.index + (keyCode === DOWN_ARROW ? 1 : -1)];
      return (next && this.#getLabel(next)) || label;
    }
    const isArrow = keyCode === LEFT_ARROW || keyCode === RIGHT_ARROW;
    const [first] = rowObj.taskObjs;
    return isArrow && this.#getStep(event) > 0 && first ? layout.ensureInDOM(first, 'task') : label;
  }

  /** Up and down lead to other lines of the task that the keyboard came from, left and right to the tasks. */
  getNextOfDependency(line: LumoGanttDependencyNode, event: LumoKeyboardEvent): Navigable {
    const dependencyObj = line.getLayoutObject();
    const { predecessorTaskObj, successorTaskObj } = dependencyObj;
    const { keyCode } = event;
    if (keyCode === UP_ARROW || keyCode === DOWN_ARROW) {
      const origin = this.gantt.getDataLayoutManager().findTaskObj(this.#origin) ?? predecessorTaskObj;
      const lines = this.#getLines(origin);
      return this.#getLine(this.getNextNavigableDependencyLine(origin, dependencyObj, event, lines), line);
    }
    const isForward = this.#isForward(event);
    return this.gantt
      .getDataLayoutManager()
      .ensureInDOM(isForward ? successorTaskObj : predecessorTaskObj, 'task');
  }

  /** The last task of a row, or of the nearest one above it that has any. */
  _findPreviousTask<T>(rowIndex: number, current: T): LumoGanttTaskNode | T {
    return this.#findTask(rowIndex, -1, current);
  }

  /** The first task of a row, or of the nearest one below it that has any. */
  _findNextTask<T>(rowIndex: number, current: T): LumoGanttTaskNode | T {
    return this.#findTask(rowIndex, 1, current);
  }

  /** The nearest line that leads on in time by >, or back by <. */
  getFirstNavigableDependencyLine(
    taskObj: TaskObj | null,
    event: Key,
    lines?: readonly DependencyObj[] | null,
  ): DependencyObj | null {
    if (!taskObj) return null;
    const isForward = this.#isForward(event);
    const leading = (lines ?? []).filter(
      ({ predecessorTaskObj, successorTaskObj }) =>
        (isForward ? successorTaskObj : predecessorTaskObj) !== taskObj,
    );
    // Sorting keeps the order of lines that are equally near.
    return leading.toSorted((line, other) => getDistance(line) - getDistance(other))[0] ?? null;
  }

  /** The next line round a task, from the nearest to the farthest and on with the nearest. */
  getNextNavigableDependencyLine(
    taskObj: TaskObj | null,
    current: DependencyObj | null,
    { keyCode }: Key,
    lines?: readonly DependencyObj[] | null,
  ): DependencyObj | null {
    if (!lines) return null;
    if (!current) return lines[0] ?? null;
    if (!taskObj) return current;
    const sorted = lines.toSorted((line, other) => getDistance(line) - getDistance(other));
    const index = sorted.indexOf(current);
    if (index < 0) return sorted[0] ?? null;
    const step = keyCode === DOWN_ARROW ? 1 : -1;
    return sorted[(index + step + sorted.length) % sorted.length];
  }

  /** The id of the task from which the keyboard has come to a line. */
  #origin: unknown;

  /** 1 leads on in time. */
  #getStep({ keyCode }: Key): number {
    return (keyCode === RIGHT_ARROW) === this.gantt.isRTL() ? -1 : 1;
  }

  #isForward({ keyCode }: Key): boolean {
    const isRight = keyCode === CLOSE_ANGLED_BRACKET || keyCode === RIGHT_ARROW;
    return isRight !== this.gantt.isRTL();
  }

  #getLabel(rowObj: RowObj): LumoGanttRowLabelContent | null {
    return this.gantt.getDataLayoutManager().ensureInDOM(rowObj, 'row').getRowLabelContent();
  }

  #findTask<T>(rowIndex: number, step: number, current: T): LumoGanttTaskNode | T {
    const layout = this.gantt.getDataLayoutManager();
    const rowObjs = layout.getRowObjs();
    for (let i = rowIndex; rowObjs[i]; i += step) {
      const taskObj = rowObjs[i].taskObjs.at(step < 0 ? -1 : 0);
      if (taskObj) return layout.ensureInDOM(taskObj, 'task');
    }
    return current;
  }

  /** In the next row that has tasks, the one that is the closest in time. */
  #findAcross(rowIndex: number, step: number, from: TaskObj): LumoGanttTaskNode | null {
    const layout = this.gantt.getDataLayoutManager();
    const rowObjs = layout.getRowObjs();
    let index = rowIndex;
    while (rowObjs[index]?.taskObjs.length === 0) index += step;
    const taskObjs = rowObjs[index]?.taskObjs ?? [];
    const getGap = (taskObj: TaskObj) =>
      Math.max(
        taskObj.overallStartTime - from.overallEndTime,
        from.overallStartTime - taskObj.overallEndTime,
        0,
      );
    let best: TaskObj | null = null;
    for (const taskObj of taskObjs) if (!best || getGap(taskObj) < getGap(best)) best = taskObj;
    return best && layout.ensureInDOM(best, 'task');
  }

  #getLines(taskObj: TaskObj): DependencyObj[] {
    return this.gantt
      .getDataLayoutManager()
      .getDependencyObjs()
      .filter(({ predecessorTaskObj: from, successorTaskObj: to }) => from === taskObj || to === taskObj);
  }

  #getLine(dependencyObj: DependencyObj | null, current: Navigable): Navigable {
    if (!dependencyObj) return current;
    const focus = this.gantt.getKeyboardFocus() as Partial<LumoGanttTaskNode> | null;
    if (focus?.nodeType === 'task') this.#origin = focus.getId?.();
    const node = this.gantt.getDataLayoutManager().getDependencyNode(dependencyObj);
    node.render();
    return node;
  }
}
