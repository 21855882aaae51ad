import type { CoreRouterState } from './core-routes';
import { type Listener, Signal } from './signal';

/** Hands in a promise that the announcement waits for. */
export type Wait = (promise: Promise<unknown>) => void;

/** Announces states to subscribers, who may each make it wait. */
export class Announcement<T> {
  readonly #signal = new Signal<T>();

  /** @param describe makes what the subscribers get */
  constructor(private readonly describe: (state: CoreRouterState, wait: Wait) => T) {}

  /** Gives the function that ends the subscription. */
  subscribe(subscriber: Listener<T>): () => void {
    return this.#signal.add(subscriber);
  }

  /** Resolves once all promises of the subscribers have, and fails with the first that does. */
  async publish(state: CoreRouterState): Promise<void> {
    const promises: Promise<unknown>[] = [];
    this.#signal.dispatch(this.describe(state, (promise) => promises.push(promise)));
    await Promise.all(promises);
  }
}
