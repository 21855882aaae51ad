import type { TaskObj } from '../layout/layout-records';
import { LumoGanttStyleUtils } from '../style-sizes';

/** Of a part in its task. Where people read from right to left, `x` is the right edge. A diamond has no width. */
export interface PartBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Where a task lies in the content, and its parts in the task. Those that it doesn't have are absent. */
export interface TaskGeometry {
  x: number;
  y: number;
  main: PartBox | null;
  baseline: PartBox | null;
  progress: PartBox | null;
  overtime: PartBox | null;
  downtime: PartBox | null;
  attribute: PartBox | null;
}

/** What places a task. */
export interface TaskPlan {
  /** Pixels between a time and the start of the content. */
  getPosition(time: number): number;
  /** Of the content, if time runs from right to left. */
  reversedLength: number | null;
  /** Whether the bar or the baseline is a diamond. */
  isMilestone(part: 'main' | 'baseline'): boolean;
  hasAttribute: boolean;
}

/** However short a task is, something of it can be seen. */
const SHORTEST_BAR = 2;

/** Places all parts of a task. Drawing, labels, lines and drags read it here. */
export function placeTask(taskObj: TaskObj, plan: TaskPlan): TaskGeometry {
  const { startTime, endTime, baseline, mainHeight, progressHeight, baselineHeight } = taskObj;
  const { getPosition, reversedLength } = plan;
  const start = getPosition(startTime ?? baseline?.start ?? 0);
  const direction = reversedLength === null ? 1 : -1;
  const place = (from: number, to: number, y: number, h: number, isDiamond = false): PartBox => {
    const x = getPosition(from);
    const w = isDiamond ? 0 : Math.max(getPosition(to) - x, SHORTEST_BAR);
    return { x: (x - start) * direction || 0, y, w, h };
  };
  const isMilestone = startTime !== null && plan.isMilestone('main');
  const hasProgress = startTime !== null && !isMilestone && taskObj.progress > 0;
  const upper = Math.max(mainHeight, hasProgress ? progressHeight : 0);
  const mainY = (upper - mainHeight) / 2;
  const geometry: TaskGeometry = {
    x: reversedLength === null ? start : reversedLength - start,
    y: taskObj.rowObj.y + taskObj.y,
    main: null,
    baseline: null,
    progress: null,
    overtime: null,
    downtime: null,
    attribute: null,
  };
  if (startTime !== null && endTime !== null) {
    const main = place(startTime, endTime, mainY, mainHeight, isMilestone);
    geometry.main = main;
    if (hasProgress) {
      const y = (upper - progressHeight) / 2;
      geometry.progress = { x: main.x, y, w: main.w * taskObj.progress, h: progressHeight };
    }
    const { overtimeStartTime, overtimeEndTime, downtimeStartTime, downtimeEndTime } = taskObj;
    if (!isMilestone && overtimeStartTime !== null && overtimeEndTime !== null) {
      geometry.overtime = place(overtimeStartTime, overtimeEndTime, mainY, mainHeight);
    }
    if (!isMilestone && downtimeStartTime !== null && downtimeEndTime !== null) {
      geometry.downtime = place(downtimeStartTime, downtimeEndTime, mainY, mainHeight);
    }
    if (plan.hasAttribute && !isMilestone) geometry.attribute = { ...main, h: taskObj.attributeHeight };
  }
  if (baseline) {
    const margin = startTime === null ? 0 : LumoGanttStyleUtils.getBaselineMarginTop();
    const isDiamond = plan.isMilestone('baseline');
    // The diamond of the plan lies behind that of the task.
    const isBehind = isDiamond && startTime !== null;
    const [y, h] = isBehind ? [mainY, mainHeight] : [upper + margin, baselineHeight];
    geometry.baseline = place(baseline.start, baseline.end, y, h, isDiamond);
  }
  return geometry;
}
