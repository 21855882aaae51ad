/** What listeners get: a wrapped event of the page, or an event that a component sends itself. */
export interface FiredEvent {
  readonly type: string;
}

/** A method, so that it may ask for the events of its own type only. */
export type EventCallback = { call(event: FiredEvent): void }['call'];

interface Entry {
  callback: EventCallback;
  receiver: unknown;
}

/** Callbacks in the order in which they were added, the same one more than once if need be. */
export class ListenerList {
  #entries: (Entry | null)[] = [];
  /** How many events are going round. Until they are through, what is removed leaves a gap, or others were skipped. */
  #rounds = 0;
  #hasGaps = false;

  isEmpty(): boolean {
    return this.#entries.every((entry) => entry === null);
  }

  add(callback: EventCallback, receiver: unknown): void {
    this.#entries.push({ callback, receiver });
  }

  /** Removes the pair that was added first. */
  remove(callback: EventCallback, receiver: unknown): void {
    const index = this.#entries.findIndex(
      (entry) => entry?.callback === callback && entry.receiver === receiver,
    );
    if (index < 0) return;
    this.#entries[index] = null;
    this.#hasGaps = true;
    this.#closeGaps();
  }

  /** Calls also those that are added meanwhile. */
  fire(event: FiredEvent): void {
    this.#rounds++;
    try {
      for (let i = 0; i < this.#entries.length; i++) {
        const entry = this.#entries[i];
        entry?.callback.call(entry.receiver, event);
      }
    } finally {
      this.#rounds--;
      this.#closeGaps();
    }
  }

  #closeGaps(): void {
    if (this.#rounds > 0 || !this.#hasGaps) return;
    this.#entries = this.#entries.filter((entry) => entry !== null);
    this.#hasGaps = false;
  }
}
