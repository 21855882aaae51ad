import { Logger } from 'zqs/zqlogger';
import { getTimer, type Timer } from 'zqs/zqtimerutils';

/** Milliseconds after the last letter. */
const TYPING_PAUSE = 200;

export interface TypedQueryOwner<T> {
  /** Finds what fits a text. */
  ask(text: string): T | Promise<T>;
  /** Keeps the page busy until the function that it gives is called. */
  addBusyState(subject: string): () => void;
  /** Shows that the answer is still to come, once that takes a while, until the function is called. */
  startLoading(): () => void;
  /** @param answer nothing when it could not be had */
  show(answer: T | undefined, text: string): void;
}

/** Asks for what fits the text that the user types. Only the answer to the latest question shows. */
export class TypedQuery<T> {
  #latest = 0;
  #timer?: Timer;
  /** What the user is typing. */
  #waiting?: string;
  /** Ends the waiting for the latest answer. */
  #drop?: () => void;

  constructor(private readonly owner: TypedQueryOwner<T>) {}

  /** Waits until the user has stopped typing. */
  async runAfterPause(text: string): Promise<void> {
    this.cancel();
    const timer = getTimer(TYPING_PAUSE);
    this.#timer = timer;
    this.#waiting = text;
    const endBusyState = this.owner.addBusyState('query results');
    if (await timer.getPromise()) this.run(text);
    endBusyState();
  }

  /** Doesn't wait any longer: the user wants to go on. */
  finishPause(): void {
    if (this.#waiting !== undefined) this.run(this.#waiting);
  }

  run(text: string): void {
    this.cancel();
    const number = this.#latest;
    const answer = this.owner.ask(text);
    if (!(answer instanceof Promise)) {
      this.owner.show(answer, text);
      return;
    }
    const dropped = new Promise<undefined>((resolve) => {
      this.#drop = () => resolve(undefined);
    });
    this.waitFor(Promise.race([answer, dropped])).then((known) => {
      if (number === this.#latest) this.owner.show(known, text);
    });
  }

  /** Gives nothing when the answer doesn't come. */
  async waitFor(answer: Promise<T | undefined>): Promise<T | undefined> {
    const ends = [this.owner.addBusyState('query results'), this.owner.startLoading()];
    try {
      return await answer;
    } catch (error) {
      Logger.warn('What fits a typed text could not be fetched: %o', error);
      return undefined;
    } finally {
      for (const end of ends) end();
    }
  }

  /** Makes what was asked before count for nothing. */
  cancel(): void {
    this.#latest++;
    this.#waiting = undefined;
    this.#timer?.clear();
    this.#drop?.();
  }
}
