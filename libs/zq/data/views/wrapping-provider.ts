/*
 * Stands in front of another provider: requests go to the wrapped one, and its mutate and refresh
 * events come out again through this object's own listeners. Subclasses override single requests
 * or the two follow methods, and reach the provider's plain answer through super.
 */
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  ContainsKeysResults,
  DataProvider,
  DataProviderCapabilities,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
} from '../contract/data-provider';
import type { DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { runUnlessAborted } from '../contract/iteration';
import { listenWhileAlive } from '../contract/listening';
import { GenericEventTarget } from '../contract/zqeventtarget';

/** Passes everything on to another provider and its events back. What is built on it changes what it is for. */
export abstract class WrappingProvider<K, D> extends GenericEventTarget implements DataProvider<K, D> {
  /**
   * The callbacks use the wrapper they are handed and not `this`, since a closure over `this`
   * would itself hold a reference to the wrapper.
   */
  constructor(readonly dataProvider: DataProvider<K, D>) {
    super();
    listenWhileAlive(dataProvider, 'mutate', this, (wrapper, event: DataProviderMutationEvent<K, D>) =>
      wrapper.followMutation(event),
    );
    listenWhileAlive(dataProvider, 'refresh', this, (wrapper, event: DataProviderRefreshEvent<K>) =>
      wrapper.followRefresh(event),
    );
  }

  fetchFirst(params?: FetchListParameters<D>): FetchListIterable<K, D> {
    return this.dataProvider.fetchFirst(params);
  }

  /**
   * The request starts inside the callback, so the signal is looked at first. KeptRowsView calls
   * this through super with just the keys that its list lacks.
   */
  fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    return runUnlessAborted(params.signal, () => this.dataProvider.fetchByKeys(params));
  }

  containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    return runUnlessAborted(params.signal, () => this.dataProvider.containsKeys(params));
  }

  fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    return runUnlessAborted(params.signal, () => this.dataProvider.fetchByOffset(params));
  }

  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null;
  getCapability(name: keyof DataProviderCapabilities): object | null {
    return this.dataProvider.getCapability(name);
  }

  getTotalSize(): Promise<number> {
    return this.dataProvider.getTotalSize();
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    return this.dataProvider.isEmpty();
  }

  /**
   * The method is optional in a provider. Where it is missing or gives nothing, a ZqSet with the
   * same initial keys takes its place.
   */
  createOptimizedKeySet(initialSet?: Set<K>): Set<K> {
    return this.dataProvider.createOptimizedKeySet?.(initialSet) ?? new ZqSet(initialSet);
  }

  createOptimizedKeyMap<V>(initialMap?: Map<K, V>): Map<K, V> {
    return this.dataProvider.createOptimizedKeyMap?.(initialMap) ?? new ZqMap(initialMap);
  }

  /**
   * An override has to dispatch the event itself, or listeners of this view hear nothing.
   * CachedIteratorResultsDataProvider first queues the change for its list, so that reads begun by
   * a listener wait for it.
   */
  protected followMutation(event: DataProviderMutationEvent<K, D>): void {
    this.dispatchEvent(event);
  }

  protected followRefresh(event: DataProviderRefreshEvent<K>): void {
    this.dispatchEvent(event);
  }
}
