import type { PlainRecord } from 'zqs/zqcore-base';
import { type ChangeTracker, GlobalChangeQueue } from '../provider/zqbindingprovider';
import { OperationCounts } from './operation-counts';

/** Collects the options that a component's bindings change, for the next delivery. */
export class ComponentChangeTracker implements ChangeTracker<PlainRecord> {
  #changes: PlainRecord = {};
  readonly #suspensions = new OperationCounts('ComponentChangeTracker suspendCount underflow');

  /** @param apply sets the options on the component */
  constructor(private readonly apply: (changes: PlainRecord) => void) {}

  queueChange(option: string, value: unknown): void {
    if (this.#suspensions.isUnderWay(option)) return;
    this.#changes[option] = value;
    GlobalChangeQueue.registerComponentChanges(this);
  }

  /**
   * Drops changes of the option until as many calls of `resume`: the component itself is the cause of them. What
   * waits for delivery is older than the component's own value.
   */
  suspend(option: string): void {
    delete this.#changes[option];
    this.#suspensions.start(option);
  }

  resume(option: string): void {
    this.#suspensions.end(option);
  }

  flushChanges(): PlainRecord {
    const changes = this.#changes;
    this.#changes = {};
    return changes;
  }

  applyChanges(changes: PlainRecord): void {
    this.apply(changes);
  }
}
