import { Context } from 'zqs/zqcontext';
import { Logger } from 'zqs/zqlogger';
import { waitUnlessAborted } from './iteration';

/** Runs work one after the other, so that none of it sees what another has half done. */
export class WorkQueue {
  #latest: Promise<unknown> = Promise.resolve();
  readonly #waiting = new AbortController();

  run<T>(work: () => T | Promise<T>): Promise<T> {
    const result = this.#latest.then(work);
    this.#latest = result.catch(() => {});
    return result;
  }

  /** Runs work that no reader waits for, so that the page has to. Its failure is written to the log. */
  runChange(description: string, change: () => unknown): Promise<void> {
    return this.watchChange(
      description,
      this.run(async () => {
        await change();
      }),
    );
  }

  /** Has the page wait for a change that takes its turn by itself. Its failure is written to the log. */
  watchChange(description: string, work: Promise<void>): Promise<void> {
    const resolve = Context.getPageContext().getBusyContext().addBusyState({ description });
    const result = waitUnlessAborted(work, this.#waiting.signal).finally(resolve);
    result.catch((error) => Logger.error(`${description} failed: %o`, error));
    return result;
  }

  /** Lets nobody wait for the changes any longer. What is under way goes on unseen, and may never end. */
  abandon(): void {
    this.#waiting.abort();
  }
}
