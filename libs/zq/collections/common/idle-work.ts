import { DataCollectionUtils } from 'zqs/zqdatacollection-common';

/** Milliseconds that one piece of the work may take, so that the page still moves smoothly. */
const PIECE = 8;
/** Milliseconds that the work as a whole waits for the page to have time left. Then it goes on with every frame. */
const PATIENCE = 100;

/**
 * Gives the function that calls the callback off. Some web views can't tell when they are idle.
 * @param patience milliseconds
 */
function whenIdle(callback: () => void, patience: number): () => void {
  if (patience > 0 && DataCollectionUtils.isRequestIdleCallbackSupported()) {
    const id = requestIdleCallback(callback, { timeout: Math.ceil(patience) });
    return () => cancelIdleCallback(id);
  }
  const id = requestAnimationFrame(callback);
  return () => cancelAnimationFrame(id);
}

/** Does something for each of many items, in the time that the page has left. */
export class IdleWork {
  #callOff?: () => void;

  /**
   * Starts with the first item, and forgets what was still to do before.
   * @param startsNow for what the user is waiting to see
   * @returns false when the work was cancelled
   */
  run<T>(items: readonly T[], work: (item: T, place: number) => void, startsNow = false): Promise<boolean> {
    this.cancel();
    const patienceEnd = performance.now() + PATIENCE;
    return new Promise((resolve, reject) => {
      let next = 0;
      const wait = () => {
        const stop = whenIdle(goOn, patienceEnd - performance.now());
        this.#callOff = () => {
          stop();
          resolve(false);
        };
      };
      const goOn = () => {
        this.#callOff = undefined;
        const end = performance.now() + PIECE;
        try {
          while (next < items.length && performance.now() < end) {
            work(items[next], next);
            next++;
          }
        } catch (error) {
          reject(error);
          return;
        }
        if (next < items.length) wait();
        else resolve(true);
      };
      if (startsNow) goOn();
      else wait();
    });
  }

  cancel(): void {
    this.#callOff?.();
    this.#callOff = undefined;
  }
}
