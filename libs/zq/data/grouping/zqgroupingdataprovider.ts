import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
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
  TreeDataProvider,
} from '../contract/data-provider';
import { type DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { addParentKey } from '../contract/event-rows';
import { type Criteria, haveSameCriteria } from '../contract/fetch-criteria';
import { describeMutation, dispatchMutation } from '../contract/item-changes';
import { containsKeysByFetch, runUnlessAborted } from '../contract/iteration';
import { listenWhileAlive } from '../contract/listening';
import { type KeyAttributes, readKey } from '../contract/row-access';
import { GenericEventTarget } from '../contract/zqeventtarget';
import { WITHOUT_CHILDREN } from '../views/flat-row';
import { GroupedRows } from './grouped-rows';
import { Section } from './section';
import { type Grouped, SectionLevel } from './section-level';
import type { SectionChanges } from './section-tree';

export { Section } from './section';

export interface GroupingDataProviderOptions {
  /** The field that holds a row's key, "id" when absent; see `KeyAttributes`. */
  keyAttributes?: KeyAttributes;
}

/**
 * Gives the label of a row's section, or a list of labels that lead to it from the outermost section. Rows without a
 * label stand beside the sections.
 */
export type GroupingFunction<D> = (row: D) => string | string[] | null | undefined;

/**
 * Presents the rows of a plain provider as a tree of sections. Rows are read as far as the readers of the sections want
 * them, so a provider whose rows are in the order of the sections is best.
 */
export class GroupingDataProvider<K = unknown, D = unknown>
  extends GenericEventTarget
  implements TreeDataProvider<K, Grouped<K, D>>
{
  #criteria: Criteria<D> = {};
  #rows: GroupedRows<K, D>;
  readonly #levels = new WeakMap<Section<K, D>, SectionLevel<K, D>>();
  readonly #clientId = Symbol('sections');

  constructor(
    readonly dataProvider: DataProvider<K, D>,
    private readonly groupingFunction: GroupingFunction<D>,
    private readonly options: GroupingDataProviderOptions = {},
    /** Whether a changed row goes to the section of its new label. */
    private readonly movesRows = false,
  ) {
    super();
    this.#rows = this.#makeRows();
    listenWhileAlive(dataProvider, 'mutate', this, (view, event: DataProviderMutationEvent<K, D>) =>
      view.#rows.takeOver(event),
    );
    listenWhileAlive(dataProvider, 'refresh', this, (view) => view.#refresh());
  }

  /** Filters are left to the provider whose rows are grouped. */
  fetchFirst(params: FetchListParameters<Grouped<K, D>> = {}): FetchListIterable<K, Grouped<K, D>> {
    const { sortCriteria, attributes } = params;
    const criteria = { sortCriteria, attributes };
    if (!haveSameCriteria(criteria, this.#criteria)) {
      this.#criteria = criteria;
      this.#beginAnew();
    }
    return this.#rows.iterate(this.#rows.root, params);
  }

  /** Gives rows as the provider below has them, regardless of their sections. */
  async fetchByOffset(
    params: FetchByOffsetParameters<Grouped<K, D>>,
  ): Promise<FetchByOffsetResults<K, Grouped<K, D>>> {
    const { results, done, fetchParameters } = await runUnlessAborted(params.signal, () =>
      this.dataProvider.fetchByOffset(params as FetchByOffsetParameters<D>),
    );
    return {
      results: results.map((item) => ({ data: item.data, metadata: { key: this.#getKey(item) } })),
      done,
      fetchParameters,
    };
  }

  /** Finds the rows and sections that were read. */
  async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, Grouped<K, D>>> {
    const rows = this.#rows;
    const results = new ZqMap<K, Item<K, Grouped<K, D>>>();
    await rows.whenCurrent();
    for (const key of params.keys) {
      const item = rows.get(key);
      if (item) results.set(key, item);
    }
    return { fetchParameters: params, results };
  }

  containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    return containsKeysByFetch(this, params);
  }

  getChildDataProvider(parentKey: K): TreeDataProvider<K, Grouped<K, D>> | null {
    const section = this.#rows.get(parentKey)?.data;
    if (!(section instanceof Section)) return null;
    let level = this.#levels.get(section);
    if (!level) {
      level = new SectionLevel(this, this.#rows, section);
      this.#levels.set(section, level);
    }
    return level;
  }

  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null;
  getCapability(name: keyof DataProviderCapabilities): object | null {
    if (name === 'fetchByKeys') return { implementation: 'lookup' };
    return name === 'fetchFirst' || name === 'sort' ? this.dataProvider.getCapability(name) : null;
  }

  /** The number of children at the top level. */
  async getTotalSize(): Promise<number> {
    return this.#rows.count(this.#rows.root);
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    return this.dataProvider.isEmpty();
  }

  #makeRows(): GroupedRows<K, D> {
    const source = {
      ...WITHOUT_CHILDREN,
      provider: this.dataProvider,
      criteria: this.#criteria,
      clientId: this.#clientId,
    };
    const grouping = {
      getLabels: (row: D) => this.#getLabels(row),
      getKey: (item: Item<K, D>) => this.#getKey(item),
      movesRows: this.movesRows,
    };
    const rows: GroupedRows<K, D> = new GroupedRows(
      source,
      grouping,
      (changes) => {
        if (rows === this.#rows) this.#announce(changes);
      },
      () => {
        if (rows === this.#rows) this.#refresh();
      },
    );
    return rows;
  }

  #getLabels(row: D): K[] {
    const labels = this.groupingFunction(row);
    if (typeof labels === 'string') return [labels as K];
    return Array.isArray(labels) ? (labels as K[]) : [];
  }

  #getKey({ data, metadata }: Item<K, D>): K {
    return (readKey(data, this.options.keyAttributes) ?? metadata.key) as K;
  }

  /** Nobody waits for what is still under way, or hears of it. */
  #beginAnew(): void {
    this.#rows.abandon();
    this.#rows = this.#makeRows();
  }

  #refresh(): void {
    this.#beginAnew();
    this.dispatchEvent(new DataProviderRefreshEvent());
  }

  #announce(changes: SectionChanges<K, D>): void {
    for (const [section, change] of changes.getSteps()) {
      const detail = describeMutation(change);
      const level = this.#levels.get(section);
      if (level) dispatchMutation(level, detail);
      const isTopLevel = section._enclosing === undefined;
      dispatchMutation(this, addParentKey(detail, isTopLevel ? null : section.key));
    }
  }
}

registerLegacyNamespaceProp('GroupingDataProvider', GroupingDataProvider);

export default GroupingDataProvider;
