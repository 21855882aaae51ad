/** What tells whether tasks get in each other's way. Times are in milliseconds. */
export interface LaneTask {
  overallStartTime: number;
  overallEndTime: number;
  /** "overlay" for a task that may cover others. */
  overlapBehavior: string;
}

/** Whether two tasks want the same place. One that begins when the other ends does not. */
export function isOverlap(task: LaneTask, other: LaneTask): boolean {
  const { overallStartTime: start, overallEndTime: end } = task;
  const { overallStartTime: otherStart, overallEndTime: otherEnd } = other;
  // Two milestones of one time last no time at all, but have the same place.
  return (start < otherEnd && otherStart < end) || (start === otherStart && end === otherEnd);
}

/**
 * Lets the tasks of a row share it, like lanes of a road: each goes into the first lane that is free.
 * @param tasks in the order of their starts
 * @returns the lane of each
 */
export function assignLanes(tasks: readonly LaneTask[]): number[] {
  /** The last task of each lane, which is also the last there to end. */
  const lanes: LaneTask[] = [];
  return tasks.map((task) => {
    if (task.overlapBehavior === 'overlay') return 0;
    const free = lanes.findIndex((last) => !isOverlap(last, task));
    const lane = free < 0 ? lanes.length : free;
    lanes[lane] = task;
    return lane;
  });
}
