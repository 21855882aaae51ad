/*
 * Everything happens while a `RowLayout` is built: the constructor reads the shared sizes and then
 * walks the tree of rows depth first. For each row the tasks are read, measured, sorted by start
 * and put into lanes, which gives the row its height. Only then does the running `#y` move on, so
 * that the next row, be it a child or a sibling, begins where this one ends. Rows under a
 * collapsed one get no record and take no room.
 */
import { clamp } from 'zqs/zqcore-base';
import { toTime } from 'zqs/zqlumo-timecomponent';
import type { Context } from 'zqs/zqlumo-toolkit';
import type { GanttOptions, GanttRow, GanttTask, TimeSpan } from '../gantt-options';
import { LumoGanttStyleUtils } from '../style-sizes';
import type { RowObj, Span, TaskObj } from './layout-records';
import { getLatestEnds } from './range-search';
import { assignLanes } from './row-lanes';

const Sizes = LumoGanttStyleUtils;

/** Of the strip on top of a bar. */
const ATTRIBUTE_HEIGHT = 4;

interface TreeLike {
  getChildDataProvider?(key: unknown): unknown;
}

/** Turns the rows of the options into records of where they and their tasks lie. */
export class RowLayout {
  readonly rowObjs: RowObj[] = [];
  readonly #provider: TreeLike | null;
  readonly #standaloneHeight: number;
  readonly #heightWithBaseline: number;
  readonly #baselineHeight: number;
  /** Of a row without tasks. */
  readonly #emptyHeight: number;
  #y = 0;

  constructor(
    private readonly context: Context,
    private readonly options: GanttOptions,
  ) {
    // Without either of these, whether a row can be expanded is told by its nested `rows`.
    this.#provider = (options.rowData ?? options.taskData ?? null) as TreeLike | null;
    this.#standaloneHeight = Sizes.getStandaloneTaskHeight(options);
    this.#heightWithBaseline = Sizes.getActualTaskHeight(options, context);
    this.#baselineHeight = Sizes.getBaselineTaskHeight(options);
    this.#emptyHeight = this.#standaloneHeight + 2 * Sizes.getRowPadding();
    // Comes last, since the walk reads all the sizes set above.
    this.#addRows(options.rows ?? [], 0, null);
  }

  #addRows(rows: readonly GanttRow[], depth: number, parent: RowObj | null): void {
    for (const data of rows) {
      // The empty height stays for a row without tasks, as `#addTasks` then returns before it sets
      // another.
      const rowObj: RowObj = {
        id: data.id,
        data,
        index: this.rowObjs.length,
        depth,
        expanded: this.#isExpanded(data),
        parent,
        y: this.#y,
        height: this.#emptyHeight,
        taskObjs: [],
        latestEnds: [],
        earliestOverlayTaskObj: null,
        numSelected: 0,
      };
      this.rowObjs.push(rowObj);
      this.#addTasks(rowObj);
      // Must follow `#addTasks`, which may change the height.
      this.#y += rowObj.height;
      if (rowObj.expanded) this.#addRows(data.rows ?? [], depth + 1, rowObj);
    }
  }

  #isExpanded({ id, _expandKey: key = id, rows }: GanttRow): boolean | undefined {
    const hasRows = this.#provider?.getChildDataProvider
      ? this.#provider.getChildDataProvider(key) !== null
      : Boolean(rows?.length);
    // `false` means collapsed, `undefined` that there is nothing to expand.
    return hasRows ? (this.options.expanded?.has(key) ?? false) : undefined;
  }

  #addTasks(rowObj: RowObj): void {
    const taskObjs = (rowObj.data.tasks ?? [])
      .map((task) => this.#readTask(task, rowObj))
      .filter((taskObj) => taskObj !== null);
    if (taskObjs.length === 0) return;
    // `getLatestEnds` and `assignLanes` both rely on this order. Tasks with equal starts keep the
    // order of the options.
    taskObjs.sort((task, other) => task.overallStartTime - other.overallStartTime);
    rowObj.taskObjs = taskObjs;
    rowObj.latestEnds = getLatestEnds(taskObjs);
    rowObj.earliestOverlayTaskObj =
      taskObjs.find(({ overlapBehavior }) => overlapBehavior === 'overlay') ?? null;
    this.#stack(rowObj);
  }

  /** Puts the tasks of a row into its lanes, and makes the row high enough for them. */
  #stack(rowObj: RowObj): void {
    // With tasks 20 and 30 high in two lanes, padding p and gap g, the tops are p and p + 20 + g,
    // and the row is 2p + 50 + g high.
    const { taskObjs } = rowObj;
    const lanes = assignLanes(taskObjs);
    const heights: number[] = [];
    for (const [i, { height }] of taskObjs.entries()) {
      // A lane is as high as its highest task. Overlay tasks count here too, in lane 0.
      heights[lanes[i]] = Math.max(heights[lanes[i]] ?? 0, height);
    }
    const tops: number[] = [];
    let bottom = Sizes.getRowPadding();
    for (const height of heights) {
      tops.push(bottom);
      bottom += height + Sizes.getLaneGap();
    }
    // The loop also adds a gap after the last lane, which is taken off again here.
    rowObj.height = Math.max(bottom - Sizes.getLaneGap() + Sizes.getRowPadding(), this.#emptyHeight);
    const last: (TaskObj | undefined)[] = [];
    for (const [i, taskObj] of taskObjs.entries()) {
      const lane = lanes[i];
      taskObj.y = tops[lane];
      // Tasks come by start, so the last one seen in a lane is the neighbour before this one.
      taskObj.previous = last[lane] ?? null;
      if (taskObj.previous) taskObj.previous.next = taskObj;
      last[lane] = taskObj;
    }
  }

  /** Nothing for a task without any time. */
  #readTask(data: GanttTask, rowObj: RowObj): TaskObj | null {
    const main = this.#readSpan(data);
    const baseline = this.#readSpan(data.baseline);
    if (!main && !baseline) return null;
    // Overtime and downtime count only for a task that has a time of its own.
    const overtime = main && this.#readSpan(data.overtime);
    const downtime = main && this.#readSpan(data.downtime);
    // Holds at least one span, so the minimum and maximum below are finite. A task from 10 to 20
    // with a baseline from 5 to 15 occupies 5 to 20.
    const spans = [main, baseline, overtime, downtime].filter((span) => span !== null);
    const { taskDefaults: defaults } = this.options;
    // Beside a main span, a baseline that counts as a milestone gets no bar and adds no height,
    // but still widens the overall time.
    const hasBaselineBar = baseline !== null && !(main && isMilestone(data, defaults, baseline));
    // A progress that is missing or not a number becomes 0, and 1.5 becomes 1. The heights are
    // zero until `#measureTask` fills them in.
    const taskObj: TaskObj = {
      id: data.id,
      data,
      rowObj,
      startTime: main?.start ?? null,
      endTime: main?.end ?? null,
      baseline,
      overtimeStartTime: overtime?.start ?? null,
      overtimeEndTime: overtime?.end ?? null,
      downtimeStartTime: downtime?.start ?? null,
      downtimeEndTime: downtime?.end ?? null,
      overallStartTime: Math.min(...spans.map(({ start }) => start)),
      overallEndTime: Math.max(...spans.map(({ end }) => end)),
      overlapBehavior: data.overlapBehavior ?? defaults.overlapBehavior ?? 'stack',
      progress: clamp(Number(data.progress?.value) || 0, 0, 1),
      y: 0,
      height: 0,
      mainHeight: 0,
      progressHeight: 0,
      baselineHeight: 0,
      attributeHeight: ATTRIBUTE_HEIGHT,
      previous: null,
      next: null,
    };
    this.#measureTask(taskObj, main !== null, hasBaselineBar);
    return taskObj;
  }

  #measureTask(taskObj: TaskObj, hasMain: boolean, hasBaselineBar: boolean): void {
    const { data } = taskObj;
    const { taskDefaults: defaults } = this.options;
    // The fallback serves for a missing size and also for a negative one or NaN, which both fail
    // the comparison.
    const measure = (size: unknown, fallback: number, total?: number) => {
      const height = size == null ? fallback : Sizes.getSizeInPixels(size, total);
      return height >= 0 ? height : fallback;
    };
    const usual = hasBaselineBar ? this.#heightWithBaseline : this.#standaloneHeight;
    taskObj.mainHeight = hasMain ? measure(data.height ?? defaults.height, usual) : 0;
    const progressSize = data.progress?.height ?? defaults.progress?.height;
    taskObj.progressHeight = hasMain ? measure(progressSize, taskObj.mainHeight, taskObj.mainHeight) : 0;
    const baselineSize = data.baseline?.height ?? defaults.baseline?.height;
    taskObj.baselineHeight = hasBaselineBar ? measure(baselineSize, this.#baselineHeight) : 0;
    const margin = hasMain && hasBaselineBar ? Sizes.getBaselineMarginTop() : 0;
    // Progress higher than the bar counts only once there is some. With a main height of 20,
    // progress height 26, margin 2 and baseline 6, the task is 34 high, but 28 at zero progress.
    taskObj.height =
      Math.max(taskObj.mainHeight, taskObj.progress > 0 ? taskObj.progressHeight : 0) +
      margin +
      taskObj.baselineHeight;
  }

  /** One end alone is a moment. */
  #readSpan(span?: TimeSpan | null): Span | null {
    if (!span) return null;
    const [start, end] = [toTime(this.context, span.start), toTime(this.context, span.end)];
    const from = start ?? end;
    // An end before the start is raised to it, so 50 to 30 becomes 50 to 50 and no span has a
    // negative length.
    return from === null ? null : { start: from, end: Math.max(end ?? from, from) };
  }
}

/** Whether a task is drawn as a diamond at the moment of a span: its own or that of its baseline. */
export function isMilestone(
  { type }: GanttTask,
  { type: defaultType }: GanttOptions['taskDefaults'],
  span: Span | null,
): boolean {
  // An explicit milestone is one whatever its span, even with none. With "auto", 100 to 100 is a
  // milestone and 100 to 101 is not.
  const kind = type ?? defaultType ?? 'auto';
  return kind === 'milestone' || (kind === 'auto' && span !== null && span.start === span.end);
}
