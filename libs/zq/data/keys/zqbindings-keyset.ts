import ko, { type Observable } from 'knockout';
import { type ExpandAllKeySet, ExpandedKeySet } from './expanded-key-sets';
import type { Keys } from './key-sets';

type KeySet<K> = ExpandedKeySet<K> | ExpandAllKeySet<K>;

/** An observable that holds a key set. Its operations put the resulting set in place of the one that it holds. */
export interface ObservableExpandedKeySet<K = unknown> extends Observable<KeySet<K>> {
  add(keys: Keys<K>): this;
  addAll(): this;
  clear(): this;
  delete(keys: Keys<K>): this;
}

const operations: ThisType<ObservableExpandedKeySet> = {
  add(keys: Keys<unknown>) {
    this(this.peek().add(keys));
    return this;
  },
  addAll() {
    this(this.peek().addAll());
    return this;
  },
  clear() {
    this(this.peek().clear());
    return this;
  },
  delete(keys: Keys<unknown>) {
    this(this.peek().delete(keys));
    return this;
  },
};

const prototype = Object.assign(Object.create(ko.observable.fn), operations);

/** Constructed with the initial set; without one the observable holds an empty set. */
export const ObservableExpandedKeySet = function createObservable(
  initialValue: KeySet<unknown> = new ExpandedKeySet(),
) {
  return Object.setPrototypeOf(ko.observable(initialValue), prototype);
} as unknown as new <K = unknown>(
  initialValue?: KeySet<K>,
) => ObservableExpandedKeySet<K>;
