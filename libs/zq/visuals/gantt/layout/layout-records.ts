import type { LumoGanttDependencyNode } from '../dependencies/dependency-node';
import type { DependencyType, GanttDependency, GanttRow, GanttTask } from '../gantt-options';
import type { LumoGanttRowNode } from '../rows/row-node';
import type { LumoGanttTaskNode } from '../tasks/task-node';

/** A row where it lies now. Lengths are pixels of the content. */
export interface RowObj {
  id: unknown;
  data: GanttRow;
  /** Among the rows that are shown. */
  index: number;
  depth: number;
  /** Whether the rows below it are shown; nothing for a row that can't have any. */
  expanded?: boolean;
  parent: RowObj | null;
  y: number;
  height: number;
  /** In the order of their starts. */
  taskObjs: TaskObj[];
  /** For each task the latest end up to there. */
  latestEnds: number[];
  earliestOverlayTaskObj: TaskObj | null;
  /** How many of its tasks are selected. */
  numSelected: number;
  /** There while the row is drawn. */
  node?: LumoGanttRowNode;
}

export interface Span {
  start: number;
  end: number;
}

/** A task where it lies now. Times are milliseconds, lengths pixels. */
export interface TaskObj {
  id: unknown;
  data: GanttTask;
  rowObj: RowObj;
  /** Of the task itself; nothing for one that has only a baseline. */
  startTime: number | null;
  endTime: number | null;
  baseline: Span | null;
  overtimeStartTime: number | null;
  overtimeEndTime: number | null;
  downtimeStartTime: number | null;
  downtimeEndTime: number | null;
  /** All that the task occupies. */
  overallStartTime: number;
  overallEndTime: number;
  overlapBehavior: string;
  /** How much of the bar is done, from 0 to 1. */
  progress: number;
  /** From the top of the row. */
  y: number;
  height: number;
  mainHeight: number;
  progressHeight: number;
  baselineHeight: number;
  attributeHeight: number;
  /** The neighbours in the same lane, which the label must leave alone. */
  previous: TaskObj | null;
  next: TaskObj | null;
  /** There while the task is drawn, selected or has the keyboard. */
  node?: LumoGanttTaskNode;
}

export interface DependencyObj {
  type: DependencyType;
  predecessorTaskObj: TaskObj;
  successorTaskObj: TaskObj;
  data: GanttDependency;
  _itemData: unknown;
  /** Among the dependencies of the options. */
  index: number;
  node?: LumoGanttDependencyNode;
}
