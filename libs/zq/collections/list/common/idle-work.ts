import { DataCollectionUtils } from 'zqs/zqdatacollection-common';

/** Milliseconds that one piece of the work may take, so that the page still moves smoothly. */
const PIECE = 8;
/** Milliseconds after which the work goes on also when the page has no time left. */
const PATIENCE = 100;

/** Gives the function that calls the callback off. Some web views can't tell when they are idle. */
function whenIdle(callback: () => void): () => void {
  if (DataCollectionUtils.isRequestIdleCallbackSupported()) {
    const id = requestIdleCallback(callback, { timeout: PATIENCE });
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
    return new Promise((resolve) => {
      let next = 0;
      const wait = () => {
        const stop = whenIdle(goOn);
        this.#callOff = () => {
          stop();
          resolve(false);
        };
      };
      const goOn = () => {
        this.#callOff = undefined;
        const end = performance.now() + PIECE;
        while (next < items.length && performance.now() < end) {
          work(items[next], next);
          next++;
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
