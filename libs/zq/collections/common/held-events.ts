import {
  type DataProviderMutationEvent,
  type DataProviderRefreshEvent,
  joinEvents,
} from 'zqs/zqdataprovider';

export type HeldEvent<K = unknown, D = unknown> =
  | { type: 'mutate'; event: DataProviderMutationEvent<K, D> }
  | { type: 'refresh'; event: DataProviderRefreshEvent<K> };

/** Whether all rows are to be fetched anew, not only those below some rows of a tree or behind one of a list. */
export function isFullRefresh({ type, event }: HeldEvent): boolean {
  return type === 'refresh' && !event.detail?.keys && event.detail?.disregardAfterKey == null;
}

/** The events of a data provider that have come while their collection was fetching or rendering. */
export class HeldEvents<K = unknown, D = unknown> {
  #events: HeldEvent<K, D>[] = [];
  /** Whether events have come since they were joined. */
  #areApart = false;
  #reading = new AbortController();

  /** Ends the reading of rows once all are to come anew, or none. */
  get signal(): AbortSignal {
    return this.#reading.signal;
  }

  get isEmpty(): boolean {
    return this.#events.length === 0;
  }

  /** Whether one of the events takes a row away, if only to put it elsewhere. */
  takesAway(key: K): boolean {
    return this.#events.some(({ type, event }) => type === 'mutate' && event.detail.remove?.keys.has(key));
  }

  /** Whether one of the events tells of a row as new. */
  bringsNew(key: K): boolean {
    return (
      this.#events.some(({ type, event }) => type === 'mutate' && event.detail.add?.keys.has(key)) &&
      !this.takesAway(key)
    );
  }

  hold(event: HeldEvent<K, D>): void {
    this.#events.push(event);
    this.#areApart = true;
    if (isFullRefresh(event as HeldEvent)) this.#reading.abort();
  }

  /** Whether all rows are to come anew, so that those that come now needn't be shown. */
  hasFullRefresh(): boolean {
    return this.signal.aborted;
  }

  /** The event to handle next. One that brings all rows anew makes the others needless. */
  take(): HeldEvent<K, D> | undefined {
    const refresh = this.#events.find((event) => isFullRefresh(event as HeldEvent));
    if (refresh) {
      this.clear();
      return refresh;
    }
    if (this.#areApart) this.#join();
    return this.#events.shift();
  }

  /** Nobody wants the rows that are still being read. */
  abandon(): void {
    this.#reading.abort();
  }

  clear(): void {
    this.#events = [];
    this.#reading = new AbortController();
  }

  #join(): void {
    const events = joinEvents(this.#events.map(({ event }) => event));
    this.#events = events.map((event) => ({ type: event.type, event }) as HeldEvent<K, D>);
    this.#areApart = false;
  }
}
