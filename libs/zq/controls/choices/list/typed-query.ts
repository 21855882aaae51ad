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

interface Question<T> {
  text: string;
  answer: T | Promise<T>;
  /** Then the answer is worth nothing. An open list still repeats the question once there are other choices. */
  hasFailed?: boolean;
}

/** Asks for what fits the text that the user types. Only the answer to the latest question shows. */
export class TypedQuery<T> {
  #latest = 0;
  #asked?: Question<T>;
  /** What the user has done to an answer that is still to come. */
  #actions: (() => void)[] = [];
  #timer?: Timer;
  /** What the user is typing. */
  #waiting?: string;
  /** Ends the waiting for the latest answer, while there is any. */
  #drop?: () => void;

  constructor(private readonly owner: TypedQueryOwner<T>) {}

  /** Whether what the user has typed is still to be answered. */
  get isPending(): boolean {
    return this.#waiting !== undefined || this.#drop !== undefined;
  }

  /** Whether the user has gone on already, counting on the answer. */
  get isAwaited(): boolean {
    return this.#actions.length > 0;
  }

  /**
   * Does something to what fits the text, once that shows. Whoever types ahead of a slow answer gets the same as who
   * waits for it. Another text makes the action count for nothing.
   */
  whenAnswered(action: () => void): void {
    if (this.#waiting !== undefined) this.run(this.#waiting);
    if (this.isPending) this.#actions.push(action);
    else action();
  }

  /** What fits a text, without showing it. The latest question isn't asked twice, unless it has failed. */
  ask(text: string): T | Promise<T> {
    const asked = this.#asked;
    return asked?.text === text && !asked.hasFailed ? asked.answer : this.owner.ask(text);
  }

  /** Waits until the user has stopped typing. */
  async runAfterPause(text: string): Promise<void> {
    this.cancel();
    this.forget();
    const timer = getTimer(TYPING_PAUSE);
    this.#timer = timer;
    this.#waiting = text;
    const endBusyState = this.owner.addBusyState('query results');
    if (await timer.getPromise()) this.run(text);
    endBusyState();
  }

  run(text: string): void {
    this.cancel();
    const number = this.#latest;
    const answer = this.owner.ask(text);
    const asked: Question<T> = { text, answer };
    this.#asked = asked;
    if (!(answer instanceof Promise)) {
      this.owner.show(answer, text);
      return;
    }
    answer.catch(() => {
      asked.hasFailed = true;
    });
    const dropped = new Promise<undefined>((resolve) => {
      this.#drop = () => resolve(undefined);
    });
    this.waitFor(Promise.race([answer, dropped])).then((known) => {
      if (number === this.#latest) this.#finish(known, text);
    });
  }

  /** Asks once more, since there may be other answers by now. What the user is still typing will be asked anyway. */
  repeat(): void {
    if (!this.#asked) return;
    const actions = this.#actions;
    this.run(this.#asked.text);
    for (const action of actions) this.whenAnswered(action);
  }

  /** There may be other answers by now. */
  forget(): void {
    this.#asked = undefined;
  }

  #finish(answer: T | undefined, text: string): void {
    const actions = this.#actions;
    this.#actions = [];
    this.#drop = undefined;
    this.owner.show(answer, text);
    for (const action of actions) action();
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
    this.#actions = [];
    this.#timer?.clear();
    this.#drop?.();
    this.#drop = undefined;
  }
}
