import ko, { type Observable } from 'knockout';
import { type ExpandedKeySet, services } from 'zqs/zqservices';

/** An observable that holds a key set. Its operations put the resulting set in place of the one that it holds. */
export interface ObservableExpandedKeySet<K = unknown> extends Observable<ExpandedKeySet<K>> {
  add(keys: Iterable<K>): this;
  addAll(): this;
  clear(): this;
  delete(keys: Iterable<K>): this;
}

function createEmptySet(): ExpandedKeySet {
  if (services.createExpandedKeySet) return services.createExpandedKeySet();
  throw new Error('Load "zqs/zqkeyset" before an ObservableExpandedKeySet is created without a value');
}

const operations: ThisType<ObservableExpandedKeySet> = {
  add(keys: Iterable<unknown>) {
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
  delete(keys: Iterable<unknown>) {
    this(this.peek().delete(keys));
    return this;
  },
};

const prototype = Object.assign(Object.create(ko.observable.fn), operations);

/** Constructed with the initial set; without one the observable holds an empty set. */
export const ObservableExpandedKeySet = function createObservable(initialValue?: ExpandedKeySet) {
  return Object.setPrototypeOf(ko.observable(initialValue ?? createEmptySet()), prototype);
} as unknown as new <K = unknown>(
  initialValue?: ExpandedKeySet<K>,
) => ObservableExpandedKeySet<K>;
