import { Logger } from './zqlogger';

export interface Checkpoint {
  name: string;
  description?: string;
  /** Milliseconds since the page was opened. */
  start: number;
  /** Milliseconds; absent until the checkpoint has ended. */
  duration?: number;
}

/**
 * Times the steps of start-up. A page that wants to time what comes before the core makes one and keeps it in the
 * global `__zqCheckpointManager`, where the core finds it.
 */
export class CheckpointManager {
  readonly #records = new Map<string, Checkpoint>();

  startCheckpoint(name: string, description?: string): void {
    this.#records.set(name, { name, description, start: performance.now() });
  }

  endCheckpoint(name: string): void {
    const record = this.#records.get(name);
    if (record) record.duration = performance.now() - record.start;
  }

  getRecord(name: string): Checkpoint | undefined {
    return this.#records.get(name);
  }

  matchRecords(pattern: string | RegExp): Checkpoint[] {
    return [...this.#records.values()].filter(({ name }) => name.search(pattern) >= 0);
  }

  dump(pattern: string | RegExp): void {
    Logger.info(() => {
      const lines = this.matchRecords(pattern).map(({ name, description, start, duration }) => {
        const explanation = description === undefined ? '' : ` (${description})`;
        return `\n${name}${explanation}:\nstart: ${start}\tduration: ${duration}`;
      });
      return `Checkpoint Records:${lines.join('')}`;
    });
  }
}

declare global {
  var __zqCheckpointManager: CheckpointManager | undefined;
}
