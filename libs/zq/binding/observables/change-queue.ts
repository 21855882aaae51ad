import { services } from 'zqs/zqservices';

/** Collects the changes that reach one component through its bindings. */
export interface ChangeTracker<Changes = unknown> {
  /** Gives the changes that wait, and forgets them. */
  flushChanges(): Changes;
  applyChanges(changes: Changes): void;
}

interface Delivery {
  tracker: ChangeTracker;
  changes: unknown;
}

/** How long changes are collected before they are delivered together, in milliseconds. */
const COLLECTING_TIME = 1;

/** Bindings that change each other for ever must not keep the page from all else. */
const MAX_ROUNDS = 10;

class ChangeQueue {
  #trackers = new Set<ChangeTracker>();
  /** Shared by all deliveries, so that one which runs inside another goes on where that one stands. */
  readonly #deliveries: Delivery[] = [];
  #timer?: ReturnType<typeof setTimeout>;
  #nextDelivery = Promise.resolve();
  #announceDelivery?: () => void;

  /** Announces that a tracker has changes to deliver. */
  registerComponentChanges(tracker: ChangeTracker): void {
    this.#trackers.add(tracker);
    this.#startTimer();
  }

  /** Resolves once the changes that wait now have reached their components. */
  getThrottlePromise(): Promise<void> {
    return this.#nextDelivery;
  }

  /** Delivers now what would be delivered when the timer fires. */
  deliverChanges(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    // Whoever waits goes on after this task's work, and so after the delivery.
    this.#announceDelivery?.();
    const trackers = this.#trackers;
    this.#trackers = new Set();
    for (const tracker of trackers) this.#deliveries.push({ tracker, changes: tracker.flushChanges() });
    try {
      for (let next = this.#deliveries.shift(); next; next = this.#deliveries.shift()) {
        next.tracker.applyChanges(next.changes);
      }
    } finally {
      // After a failure the others still get their changes.
      if (this.#deliveries.length > 0) this.#startTimer();
    }
  }

  /** Delivers until nothing waits any more: elements hand on to others what they are given. */
  deliverAllChanges(): void {
    this.deliverChanges();
    for (let round = 1; this.#trackers.size > 0 && round < MAX_ROUNDS; round++) this.deliverChanges();
  }

  #startTimer(): void {
    if (this.#timer !== undefined) return;
    this.#timer = setTimeout(() => this.deliverChanges(), COLLECTING_TIME);
    this.#nextDelivery = new Promise((resolve) => {
      this.#announceDelivery = resolve;
    });
  }
}

/** The page's one queue of component changes: it delivers them together, in the order of their first change. */
export const GlobalChangeQueue = new ChangeQueue();

services.deliverBindingUpdates = () => GlobalChangeQueue.deliverAllChanges();
services.whenBindingUpdatesDelivered = () => GlobalChangeQueue.getThrottlePromise();
