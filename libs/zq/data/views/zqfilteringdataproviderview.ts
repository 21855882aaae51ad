import { ZqObject } from 'zqs/zqcore-base';
import type {
  DataProvider,
  DataProviderCapabilities,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  TreeDataProvider,
} from '../contract/data-provider';
import { type DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { isEmptySearch, searchesText, toFilter } from '../contract/filter';
import type { FilterCriterion } from '../contract/filter-definition';
import { dispatchMutation } from '../contract/item-changes';
import { makeIterable } from '../contract/iteration';
import { LevelViews } from '../providers/level-views';
import { ArrayDataProvider } from '../providers/zqarraydataprovider';
import { type FetchedCount, GivenRows } from './given-rows';
import { WrappingProvider } from './wrapping-provider';

/** What all levels of a tree filter by. */
interface SharedCriterion<D> {
  current?: FilterCriterion<D> | null;
}

/**
 * Filters all that is read through it by one criterion, and tells only of changes among the rows that pass. A new
 * criterion makes its readers read anew. The provider beneath has to know how to filter.
 */
export class FilteringDataProviderView<K = unknown, D = unknown> extends WrappingProvider<K, D> {
  /** Only there for trees, by which others tell them from lists. */
  declare readonly getChildDataProvider?: (parentKey: K) => FilteringDataProviderView<K, D> | null;
  #fetched: FetchedCount = { count: 0, done: false };
  /** What the latest iteration has given, if it filters. */
  #given?: GivenRows<K, D>;
  /**
   * Whether its reader may hold rows of the iteration before and only want those behind them. Then nobody tells what
   * becomes of these until the first block has come.
   */
  #mayGoOn = false;

  /** @param dataProvider without one, the view is empty */
  constructor(
    dataProvider: DataProvider<K, D> = new ArrayDataProvider<K, D>([]),
    private readonly criterion: SharedCriterion<D> = {},
  ) {
    super(dataProvider);
    if (!isTree(dataProvider)) return;
    const levels = new LevelViews<TreeDataProvider<K, D>, FilteringDataProviderView<K, D>>(
      (level) => new FilteringDataProviderView(level, criterion),
    );
    this.getChildDataProvider = (parentKey) => levels.get(dataProvider.getChildDataProvider(parentKey));
  }

  /** The event that a change raises has a member `filterCriterionChanged`, since the rows themselves are the same. */
  setFilterCriterion(criterion?: FilterCriterion<D> | null): void {
    const previous = this.criterion.current;
    this.criterion.current = criterion;
    if (ZqObject.compareValues(getDefinition(previous), getDefinition(criterion))) return;
    this.#forgetGiven();
    const event = new DataProviderRefreshEvent<K>();
    Object.defineProperty(event, 'filterCriterionChanged', { value: true });
    this.dispatchEvent(event);
  }

  /** What the latest iteration has given. */
  getFetchedDataCount(): FetchedCount {
    return this.#fetched;
  }

  override fetchFirst(params?: FetchListParameters<D>): FetchListIterable<K, D> {
    const before = this.#given;
    this.#forgetGiven();
    this.#mayGoOn = Boolean(before?.fetched.count);
    if (before?.hasUntold) this.dispatchEvent(new DataProviderRefreshEvent());
    const criterion = this.criterion.current;
    if (!criterion) return this.#readAll(params);
    const filter = !searchesText(criterion) ? toFilter(criterion) : undefined;
    const given = new GivenRows(
      this.dataProvider,
      this.#addCriterion(params),
      (row) => filter?.filter(row),
      (detail) => {
        if (given === this.#given) dispatchMutation(this, detail);
      },
      () => {
        if (given === this.#given) this.followRefresh(new DataProviderRefreshEvent());
      },
    );
    this.#given = given;
    this.#fetched = given.fetched;
    return given.iterate();
  }

  override fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    return super.fetchByOffset(this.#addCriterion(params));
  }

  /** The provider counts all its rows. Those that pass are counted here, where they are at hand. */
  override async getTotalSize(): Promise<number> {
    const { current } = this.criterion;
    if (!current || isEmptySearch(current)) return super.getTotalSize();
    if (this.getCapability('fetchFirst')?.iterationSpeed !== 'immediate') return -1;
    const { results } = await this.fetchByOffset({ offset: 0, size: -1 });
    return results.length;
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    const tellsOfGiven = name === 'eventFiltering' && this.criterion.current;
    return tellsOfGiven ? { type: 'iterator' } : super.getCapability(name);
  }

  protected override followMutation(event: DataProviderMutationEvent<K, D>): void {
    const { remove, add, update } = event.detail;
    const given = this.#given;
    if (!this.criterion.current) super.followMutation(event);
    else if (given && !this.getChildDataProvider && !(this.#mayGoOn && given.isAwaited)) {
      given.follow(event.detail);
    } else {
      // In a tree a row may have to show only because of others below it.
      dispatchMutation(this, { remove: remove && { ...remove, indexes: undefined } });
      if (add || update) this.dispatchEvent(new DataProviderRefreshEvent());
    }
  }

  protected override followRefresh(event: DataProviderRefreshEvent<K>): void {
    this.#forgetGiven();
    super.followRefresh(event);
  }

  /** Whoever gets all rows follows their changes as the provider tells them. */
  #readAll(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const iterator = super.fetchFirst(params)[Symbol.asyncIterator]();
    const fetched = { count: 0, done: false };
    this.#fetched = fetched;
    return makeIterable(async () => {
      const result = await iterator.next();
      fetched.count += result.value?.data.length ?? 0;
      fetched.done = Boolean(result.done);
      return result;
    }, params.signal);
  }

  #forgetGiven(): void {
    this.#given?.abandon();
    this.#given = undefined;
    this.#fetched = { count: 0, done: false };
  }

  /** What is looked for counts over what the reader asks for. */
  #addCriterion<P extends FetchListParameters<D>>(params?: P): P {
    const { current } = this.criterion;
    return { ...params, ...(current && { filterCriterion: current }) } as P;
  }
}

function isTree<K, D>(provider: DataProvider<K, D>): provider is TreeDataProvider<K, D> {
  return 'getChildDataProvider' in provider;
}

/** Filters that can test rows have a function of their own each, which says nothing about what they test. */
function getDefinition(criterion?: object | null): object {
  return Object.fromEntries(Object.entries(criterion ?? {}).filter(([name]) => name !== 'filter'));
}

export default FilteringDataProviderView;
