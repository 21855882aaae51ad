import { Logger } from './zqlogger';

export interface Checkpoint {
  name: string;
  description?: string;
  /** Milliseconds since the page was opened. */
  start: number;
  /** Milliseconds; absent until the checkpoint has ended. */
  duration?: number;
}

/** Times the steps of start-up. */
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
  /** Made by a page that times its start-up before the toolkit has loaded. */
  var __zqCheckpointManager: CheckpointManager | undefined;
}

export const CHECKPOINT_MANAGER: CheckpointManager =
  globalThis.__zqCheckpointManager ?? new CheckpointManager();
