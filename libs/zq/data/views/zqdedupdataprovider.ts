/*
 * Drops rows whose keys earlier blocks of the same iteration have given. Each `fetchFirst` starts
 * an empty key set that its own blocks fill; the newest set is also kept in the view, where
 * mutations are compared with it to tell new rows from known ones.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqSet from 'zqs/zqset';
import type {
  DataProviderCapabilities,
  FetchListIterable,
  FetchListParameters,
} from '../contract/data-provider';
import {
  type DataProviderMutationEvent,
  type DataProviderRefreshEvent,
  refreshWhole,
} from '../contract/data-provider-events';
import { selectRows } from '../contract/event-rows';
import { dispatchMutation } from '../contract/item-changes';
import { makeIterable, toBlock, toItems } from '../contract/iteration';
import { WrappingProvider } from './wrapping-provider';

/**
 * Gives no row twice in an iteration, as a provider may when rows change while it is read. A row that is announced as
 * new although the latest iteration has given it counts as changed.
 */
export class DedupDataProvider<K = unknown, D = unknown> extends WrappingProvider<K, D> {
  /** What the latest iteration has given. */
  #givenKeys = new ZqSet<K>();

  override fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const iterator = super.fetchFirst(params)[Symbol.asyncIterator]();
    const givenKeys = new ZqSet<K>();
    this.#givenKeys = givenKeys;
    return makeIterable(async () => {
      for (;;) {
        const { value, done } = await iterator.next();
        const items = toItems(value).filter(({ metadata }) => !givenKeys.has(metadata.key));
        for (const { metadata } of items) givenKeys.add(metadata.key);
        // A block left empty is skipped unless it is the last. Blocks with keys 1, 2, then 1, 2
        // again, then 2, 3 reach the reader as 1, 2 and 3.
        if (items.length > 0 || done)
          return { value: toBlock(items, value?.fetchParameters ?? params), done: Boolean(done) };
      }
    });
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    return name === 'dedup' ? { type: 'iterator' } : super.getCapability(name);
  }

  protected override followMutation(event: DataProviderMutationEvent<K, D>): void {
    const { remove, add } = event.detail;
    // Removal is applied first, so a key that one event both removes and adds counts as new.
    for (const key of remove?.keys ?? []) this.#givenKeys.delete(key);
    const known = selectRows(add, (key) => this.#givenKeys.has(key));
    if (!known) {
      super.followMutation(event);
      return;
    }
    const { keys, data, metadata } = known;
    const added = selectRows(add, (key) => !this.#givenKeys.has(key));
    // After keys 1 and 2 were given, an add of 2 and 9 goes out as an add of 9, then as an update
    // of 2. The update carries no indexes, as those belong to the add.
    dispatchMutation(this, { ...event.detail, add: added });
    dispatchMutation(this, { update: { keys, data, metadata } });
  }

  protected override followRefresh(event: DataProviderRefreshEvent<K>): void {
    super.followRefresh(refreshWhole(event));
  }
}

registerLegacyNamespaceProp('DedupDataProvider', DedupDataProvider);

export default DedupDataProvider;
