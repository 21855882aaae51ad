import { Context } from 'zqs/zqcontext';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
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
  Item,
} from '../contract/data-provider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { getCriteria, haveSameCriteria } from '../contract/fetch-criteria';
import { dispatchMutation } from '../contract/item-changes';
import { makeIterable, runUnlessAborted, toBlock, waitUnlessAborted } from '../contract/iteration';
import { listenWhileAlive } from '../contract/listening';
import { type Place, ReadingPlaces } from '../contract/reading-places';
import { GenericEvent, GenericEventTarget } from '../contract/zqeventtarget';
import { type PageChange, PagingModel, type SizeConfidence } from '../contract/zqpagingmodel';
import { describeChange } from '../providers/array-changes';
import { getExactSize, type Page, type PageRequest, readPage } from './page-reading';

const DEFAULT_PAGE_SIZE = 25;

type Change<K, D> = DataProviderMutationEvent<K, D> | DataProviderRefreshEvent<K>;

/**
 * Shows one page of another provider at a time. A collection reads the rows of the page from it, while a paging
 * control moves it from page to page. Until the control has asked for the first page, reads wait.
 */
export class PagingDataProviderView<K = unknown, D = unknown>
  extends GenericEventTarget
  implements DataProvider<K, D>, PagingModel
{
  #wanted: PageRequest<D> = { page: 0, pageSize: DEFAULT_PAGE_SIZE };
  #shown?: Page<K, D>;
  /** Where iterations stand on the shown page. */
  readonly #places = new ReadingPlaces();
  /** The reading of the wanted page, while it lasts. */
  #reading?: Promise<void>;
  /** Ends the request under way when another page is wanted. */
  #request = new AbortController();
  /** Ends the waiting for the first page. */
  #start = (_isShown: boolean) => {};
  /** Whether the first page could be read, until somebody has waited for it. */
  #isStarted?: Promise<boolean> = new Promise((resolve) => {
    this.#start = resolve;
  });

  /** What the provider has told that the shown page doesn't hold yet. */
  #changes: Change<K, D>[] = [];

  constructor(readonly dataProvider: DataProvider<K, D>) {
    super();
    for (const type of ['mutate', 'refresh']) {
      listenWhileAlive(dataProvider, type, this, (view, change: Change<K, D>) => view.#followChange(change));
    }
  }

  /** -1 while no page is shown. */
  getPage(): number {
    return this.#shown?.page ?? -1;
  }

  /** The page that somebody has asked for before the paging control does, or the first. */
  __getFirstPage(): number {
    return this.#shown ? 0 : this.#wanted.page;
  }

  getPageCount(): number {
    return this.#shown ? Math.ceil(this.#shown.totalSize / this.#shown.pageSize) : -1;
  }

  async setPage(
    page: number,
    { pageSize = this.#wanted.pageSize }: { pageSize?: number } = {},
  ): Promise<null> {
    // An address without a page gives no number.
    this.#want({ ...getCriteria(this.#wanted), page: Math.max(page, 0) || 0, pageSize });
    try {
      await this.#showWanted();
    } finally {
      this.#start(this.#shown !== undefined);
    }
    return null;
  }

  getStartItemIndex(): number {
    return this.#shown ? this.#shown.page * this.#shown.pageSize : 0;
  }

  getEndItemIndex(): number {
    const count = this.#shown?.items.length ?? 0;
    return count > 0 ? this.getStartItemIndex() + count - 1 : -1;
  }

  totalSize(): number {
    return this.#shown ? getExactSize(this.#shown) : -1;
  }

  totalSizeConfidence(): SizeConfidence {
    return this.#shown?.confidence ?? 'atLeast';
  }

  /** An iteration in another order, or with another filter, begins on the first page of those rows. */
  fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const { size = -1, signal } = params;
    let place: Place | undefined;
    return makeIterable(async () => {
      await this.#awaitStart();
      if (!place && !haveSameCriteria(params, this.#wanted)) {
        this.#want({ ...this.#wanted, ...getCriteria(params), page: 0 });
        await this.#showWanted();
      }
      const { items } = await this.#getPage();
      place ??= this.#places.add();
      const block = items.slice(place.offset, size > 0 ? place.offset + size : undefined);
      place.offset += block.length;
      return { value: toBlock(block, params), done: block.length === 0 };
    }, signal);
  }

  async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    const { itemsByKey } = await this.#getPage(params.signal);
    if (params.scope === 'global') {
      if (this.dataProvider.fetchByKeys) return this.dataProvider.fetchByKeys(params);
      throw new Error('Global scope not supported for this dataprovider');
    }
    const results = new ZqMap<K, Item<K, D>>();
    for (const key of params.keys) {
      const item = itemsByKey.get(key);
      if (item) results.set(key, item);
    }
    return { fetchParameters: params, results };
  }

  async containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    const { itemsByKey } = await this.#getPage(params.signal);
    const { results } = await this.dataProvider.containsKeys(params);
    const keys = params.scope === 'global' ? results : [...results].filter((key) => itemsByKey.has(key));
    return { containsParameters: params, results: new ZqSet(keys) };
  }

  /** Gives the page from an offset in it to its end, whatever size is asked for. */
  async fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    const page = await this.#getPage(params.signal);
    const offset = Math.max(params.offset ?? 0, 0);
    const fetchParameters = { ...getCriteria(page), offset, size: page.pageSize };
    return { fetchParameters, results: page.items.slice(offset), done: true };
  }

  /** Whoever reads in blocks has to iterate, since `fetchByOffset` doesn't. */
  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null {
    return name === 'fetchByOffset' ? null : this.dataProvider.getCapability(name);
  }

  /** The number of rows on the page. */
  async getTotalSize(): Promise<number> {
    return (await this.#getPage()).items.length;
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    if (!this.#shown) return 'unknown';
    return this.#shown.items.length > 0 ? 'no' : 'yes';
  }

  /** The page as it is once all that is under way has been done. */
  #getPage(signal?: AbortSignal): Promise<Page<K, D>> {
    return runUnlessAborted(signal, () => this.#awaitPage());
  }

  async #awaitPage(): Promise<Page<K, D>> {
    await this.#awaitStart();
    await (this.#shown && this.#changes.length === 0 ? this.#reading : this.#showWanted());
    return this.#shown!;
  }

  /** Those who wait for a first page that can't be read are refused. Later reads try again. */
  async #awaitStart(): Promise<void> {
    const isStarted = await this.#isStarted;
    this.#isStarted = undefined;
    if (isStarted !== false || this.#shown) return;
    throw new Error('Paging DataProvider View incorrectly initialized');
  }

  async #followChange(change: Change<K, D>): Promise<void> {
    if (this.#isStarted && !this.#shown && !this.#reading) return;
    this.#changes.push(change);
    // Who looks for something in these rows begins on the first page of what is found.
    if (this.#shown && 'filterCriterionChanged' in change) this.#want({ ...this.#wanted, page: 0 });
    // Single changes may come faster than any page does, and wait for it.
    if (change instanceof DataProviderRefreshEvent) this.#request.abort();
    const resolve = Context.getPageContext()
      .getBusyContext()
      .addBusyState({ description: 'reading a page again after a change of its rows' });
    try {
      await this.#showWanted();
    } catch (error) {
      Logger.error('A page could not be read again: %o', error);
      // The next read tries again, and its reader says so when that fails, too.
      this.dispatchEvent(new DataProviderRefreshEvent());
    } finally {
      resolve();
    }
  }

  #want(request: PageRequest<D>): void {
    this.#wanted = request;
    this.#request.abort();
  }

  #showWanted(): Promise<void> {
    this.#reading ??= this.#readWanted();
    return this.#reading;
  }

  /** Reads until nothing has changed meanwhile, neither the rows nor what is wanted. */
  async #readWanted(): Promise<void> {
    try {
      do {
        const wanted = this.#wanted;
        const { length } = this.#changes;
        const isOvertaken = () => wanted !== this.#wanted || length < this.#changes.length;
        this.#request = new AbortController();
        const { signal } = this.#request;
        try {
          const latest = length > 0 ? undefined : this.#shown;
          const page = await waitUnlessAborted(readPage(this.dataProvider, wanted, latest, signal), signal);
          if (!page || isOvertaken()) continue;
          // An address may name a page that is no longer there.
          const isLost = !this.#shown && page.page > 0 && page.items.length === 0 && getExactSize(page) < 0;
          if (isLost) this.#want({ ...wanted, page: 0 });
          else this.#show(page);
        } catch (error) {
          if (isOvertaken()) continue;
          // Once the rows have changed, the page that shows may be none of theirs.
          if (this.#shown && length === 0) this.#wanted = this.#shown;
          throw error;
        }
      } while (this.#wanted !== this.#shown || this.#changes.length > 0);
    } finally {
      this.#reading = undefined;
    }
  }

  #show(page: Page<K, D>): void {
    const pageCount = this.getPageCount();
    const [before, changes] = [this.#shown, this.#changes];
    this.#shown = page;
    this.#wanted = page;
    this.#changes = [];

    const detail: PageChange = { page: page.page, previousPage: before?.page ?? -1 };
    if (detail.page !== detail.previousPage) {
      this.dispatchEvent(new GenericEvent(PagingModel.EventType.PAGE, { detail }));
    }
    if (this.getPageCount() !== pageCount) this.dispatchEvent(new GenericEvent('pagecount'));
    if (before) this.#announceRows(before, page, changes);
    // Those who were refused before ask again.
    else if (!this.#isStarted) this.dispatchEvent(new DataProviderRefreshEvent());
  }

  /** Who asked for other criteria gets the rows from the iteration that asked. */
  #announceRows(before: Page<K, D>, page: Page<K, D>, changes: Change<K, D>[]): void {
    if (before === page || !haveSameCriteria(before, page)) return;
    const isOtherPage = before.page !== page.page || before.pageSize !== page.pageSize;
    const mutations = changes.filter((change) => change instanceof DataProviderMutationEvent);
    if (isOtherPage || mutations.length < changes.length) {
      this.dispatchEvent(new DataProviderRefreshEvent());
      return;
    }
    const parts = mutations.flatMap(({ detail }) => [detail.remove, detail.add, detail.update]);
    const touchedKeys = new ZqSet(parts.flatMap((part) => [...(part?.keys ?? [])]));
    // A remote provider gives new items for rows that are still the same.
    const items = page.items.map((item) => {
      const { key } = item.metadata;
      return touchedKeys.has(key) ? item : (before.itemsByKey.get(key) ?? item);
    });
    const change = describeChange(before.items, items, 0);
    this.#places.follow(change);
    dispatchMutation(this, change);
  }
}

registerLegacyNamespaceProp('PagingDataProviderView', PagingDataProviderView);

export default PagingDataProviderView;
