import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { DataProvider, DataProviderCapabilities, Item } from '../contract/data-provider';
import {
  type DataProviderMutationEvent,
  type DataProviderRefreshEvent,
  refreshWhole,
} from '../contract/data-provider-events';
import { giveAllInOrder } from '../contract/fetch-criteria';
import { type FlatRow, WITHOUT_CHILDREN } from './flat-row';
import { KeptRowsView } from './kept-rows-view';

/** Keeps the rows that its iterations have given, so that later ones get them without asking the provider again. */
export class CachedIteratorResultsDataProvider<K = unknown, D = unknown> extends KeptRowsView<K, D> {
  constructor(dataProvider: DataProvider<K, D>) {
    super(dataProvider, WITHOUT_CHILDREN);
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    const capability = super.getCapability(name);
    return name === 'fetchFirst' || name === 'fetchCapability'
      ? { ...capability, caching: 'visitedByCurrentIterator' }
      : capability;
  }

  protected override toItem({ item }: FlatRow<K, D>): Item<K, D> {
    return item;
  }

  /**
   * Whoever reads after the event gets the rows as they are then, since reads wait for changes. With a filter or in
   * another order, only the provider knows what a change does to them.
   */
  protected override followMutation(event: DataProviderMutationEvent<K, D>): void {
    const { remove, add, update } = event.detail;
    this.followRemoval(remove?.keys ?? []);
    if (giveAllInOrder(this.source.criteria) || !(add || update)) this.takeOver(event);
    else this.forgetRows();
    this.dispatchEvent(event);
  }

  protected override followRefresh(event: DataProviderRefreshEvent<K>): void {
    this.forgetRows();
    this.dispatchEvent(refreshWhole(event));
  }
}

registerLegacyNamespaceProp('CachedIteratorResultsDataProvider', CachedIteratorResultsDataProvider);

export default CachedIteratorResultsDataProvider;
