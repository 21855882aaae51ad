export type Schedule = (task: () => void) => void;

/** Runs tasks one after the other. One that fails doesn't keep the others from running. */
export function runAll(tasks: Iterable<() => void>): void {
  for (const task of tasks) {
    try {
      task();
    } catch (error) {
      reportError(error);
    }
  }
}

/** Gathers what is asked for within a task, since a page may hold thousands of elements that all ask at once. */
export function createBatch(schedule: Schedule): Schedule {
  let waiting: (() => void)[] | undefined;
  return (task) => {
    if (waiting) {
      waiting.push(task);
      return;
    }
    const tasks = [task];
    waiting = tasks;
    schedule(() => {
      waiting = undefined;
      runAll(tasks);
    });
  };
}
