/*
 * Filters rows in the view when the provider beneath can't apply the criterion itself. Both reads
 * ask `#canPassOn` first: if it agrees, the request goes down unchanged; otherwise the provider is
 * iterated without the criterion and each row is tested here.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type {
  DataProviderCapabilities,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
} from '../contract/data-provider';
import { canFilter, FILTER_CAPABILITY, toFilter } from '../contract/filter';
import type { FilterCriterion } from '../contract/filter-definition';
import { fetchByOffsetByIteration, makeIterable, toBlock, toItems } from '../contract/iteration';
import { WrappingProvider } from './wrapping-provider';

/** Makes every provider one that can filter: what it can't do itself is done here, with all the rows that it gives. */
export class ListDataProviderView<K = unknown, D = unknown> extends WrappingProvider<K, D> {
  override fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const { filterCriterion, signal } = params;
    if (!filterCriterion || this.#canPassOn(filterCriterion)) return super.fetchFirst(params);
    const passes = this.makeItemTest(filterCriterion);
    const { size = 1 } = params;
    // A size of 0 or none still asks for one passing row, a negative one for all. Whole blocks are
    // kept, so more may come: with size 25 and 10 of 25 rows passing in each block, three are read
    // and 30 rows given.
    const wanted = size < 0 ? Number.POSITIVE_INFINITY : Math.max(size, 1);
    const iterator = super.fetchFirst({ ...params, filterCriterion: undefined })[Symbol.asyncIterator]();
    return makeIterable(async () => {
      const passed: Item<K, D>[] = [];
      let hasEnded = false;
      while (!hasEnded && passed.length < wanted) {
        const { value, done } = await iterator.next();
        const items = toItems(value);
        // Tests may be asynchronous and run side by side; going by index afterwards keeps the
        // provider's order.
        const arePassed = await Promise.all(items.map(passes));
        for (const [i, item] of items.entries()) if (arePassed[i]) passed.push(item);
        hasEnded = Boolean(done);
      }
      return { value: toBlock(passed, params), done: hasEnded };
    }, signal);
  }

  override fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    const { filterCriterion } = params;
    // The provider's offsets count rows that fail too, so this iterates the view itself rather
    // than the provider.
    return !filterCriterion || this.#canPassOn(filterCriterion)
      ? super.fetchByOffset(params)
      : fetchByOffsetByIteration(this, params);
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    return name === 'filter' ? FILTER_CAPABILITY : super.getCapability(name);
  }

  protected makeItemTest(criterion: FilterCriterion<D>): (item: Item<K, D>) => boolean | Promise<boolean> {
    const filter = toFilter(criterion);
    return ({ data }) => filter.filter(data);
  }

  #canPassOn(criterion: FilterCriterion<D>): boolean {
    // Asks `super`, since the override above claims filtering for every provider.
    return canFilter(super.getCapability('filter'), criterion);
  }
}

registerLegacyNamespaceProp('ListDataProviderView', ListDataProviderView);

export default ListDataProviderView;
