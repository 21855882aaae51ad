import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqSet from 'zqs/zqset';
import type {
  DataProvider,
  DataProviderAddOperationEventDetail,
  DataProviderCapabilities,
  DataProviderMutationEventDetail,
  FetchListIterable,
  FetchListParameters,
} from '../contract/data-provider';
import {
  type DataProviderMutationEvent,
  DataProviderRefreshEvent,
  refreshWhole,
} from '../contract/data-provider-events';
import { getMovedKeys, selectRows } from '../contract/event-rows';
import { giveAllInOrder } from '../contract/fetch-criteria';
import { dispatchMutation } from '../contract/item-changes';
import { makeIterable, toBlock, toItems } from '../contract/iteration';
import { joinLateEvents } from '../contract/joined-events';
import { ChangeGate } from './change-gate';
import { WrappingProvider } from './wrapping-provider';

/** What an iteration has given, and what has been told since its latest block was asked for. */
interface Given<K, D> {
  keys: Set<K>;
  isDone: boolean;
  isInOrder: boolean;
  isFiltered: boolean;
  gate: ChangeGate;
  changes: DataProviderMutationEvent<K, D>[];
}

/**
 * Tells only of rows that the latest iteration has given, and of new ones among them. Further rows come, as they are
 * then, when the iteration goes on; where it filters or sorts, new ones make its consumer read anew. Until there is an
 * iteration, it tells everything.
 */
export class MutateEventFilteringDataProvider<K = unknown, D = unknown> extends WrappingProvider<K, D> {
  /** What the latest iteration has given. */
  #given?: Given<K, D>;

  /**
   * @param shownKeys in a tree, the keys that the latest iterations of all levels have given
   * @param isLevel whether it tells only of its own rows, while the root of the tree tells of all
   */
  constructor(
    dataProvider: DataProvider<K, D>,
    private readonly shownKeys: Set<K> = new ZqSet(),
    private readonly isLevel = false,
  ) {
    super(dataProvider);
  }

  override fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const iterator = super.fetchFirst(params)[Symbol.asyncIterator]();
    this.#given?.gate.open();
    for (const key of this.#given?.keys ?? []) this.shownKeys.delete(key);
    const gate = new ChangeGate(params.signal);
    const isFiltered = Boolean(params.filterCriterion);
    const given: Given<K, D> = {
      keys: new ZqSet(),
      isDone: false,
      isInOrder: giveAllInOrder(params),
      isFiltered,
      gate,
      changes: [],
    };
    this.#given = given;
    const readBlock = async () => {
      for (;;) {
        const result = await iterator.next();
        given.isDone = Boolean(result.done);
        const items = toItems(result.value);
        // Events may have told of some already. Those that are still to be told as gone go with this block, too.
        const isGone = (key: K) => given.changes.some(({ detail }) => detail.remove?.keys.has(key));
        const others = items.filter(({ metadata: { key } }) => !given.keys.has(key) || isGone(key));
        for (const { metadata } of others) {
          given.keys.add(metadata.key);
          if (given === this.#given) this.shownKeys.add(metadata.key);
        }
        if (others.length === items.length) return result;
        if (others.length > 0 || result.done || given.changes.length > 0)
          return { value: toBlock(others, result.value.fetchParameters), done: result.done };
      }
    };
    return makeIterable(() => gate.read(readBlock));
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    return name === 'eventFiltering' ? { type: 'iterator' } : super.getCapability(name);
  }

  protected override followMutation(event: DataProviderMutationEvent<K, D>): void {
    const given = this.#given;
    if (!given) {
      super.followMutation(event);
      return;
    }
    if (given.changes.push(event) > 1) return;
    const isLate = given.gate.isClosed;
    given.gate.follow(() => {
      // A refresh has made them needless.
      if (given.changes.length === 0) return;
      const { changes } = given;
      const sum = joinLateEvents(changes);
      given.changes = [];
      if (sum) this.#tellWhatShows(sum, isLate ? changes : []);
      else this.dispatchEvent(new DataProviderRefreshEvent());
    });
  }

  /** @param lateChanges what it is the sum of, if rows that were given may be from after some of that */
  #tellWhatShows(
    detail: DataProviderMutationEventDetail<K, D>,
    lateChanges: DataProviderMutationEvent<K, D>[],
  ): void {
    const toldKeys = this.isLevel ? this.#given?.keys : this.shownKeys;
    // With a filter, a change may bring in any row, and whoever shows it has read it elsewhere.
    const isShown = (key: K) => Boolean(this.#given?.isFiltered || toldKeys?.has(key));
    const remove = selectRows(detail.remove, isShown);
    for (const key of remove?.keys ?? []) {
      toldKeys?.delete(key);
      this.#given?.keys.delete(key);
    }
    if (detail.add && !this.#given?.isInOrder && (detail.add.parentKeys ?? [null]).includes(null)) {
      dispatchMutation(this, { remove, update: selectRows(detail.update, isShown) });
      this.dispatchEvent(new DataProviderRefreshEvent());
      return;
    }
    const add = selectRows(detail.add, (key, i, part) => this.#takeIn(key, i, part));
    const hasLeft = (change: DataProviderMutationEvent<K, D>) => this.#hasPutAmongGiven(change, detail);
    // A row that has moved behind the others comes once more, unless it was given with its new place.
    const mayBeLost = getMovedKeys({ remove, add: detail.add })?.size !== getMovedKeys({ remove, add })?.size;
    if (lateChanges.length > 0 && (mayBeLost || (lateChanges.length > 1 && lateChanges.some(hasLeft))))
      this.dispatchEvent(new DataProviderRefreshEvent());
    else dispatchMutation(this, { remove, add, update: selectRows(detail.update, isShown) });
  }

  /** What waits for a block is older than the refresh, and would come after it. */
  protected override followRefresh(event: DataProviderRefreshEvent<K>): void {
    if (this.#given) {
      this.#given.changes = [];
      this.#given.gate.open();
    }
    super.followRefresh(refreshWhole(event));
  }

  /**
   * Whether a change has put rows among the given ones that stand behind them in the end. Some providers don't give these
   * any more.
   */
  #hasPutAmongGiven(
    { detail: { add } }: DataProviderMutationEvent<K, D>,
    sum: DataProviderMutationEventDetail<K, D>,
  ): boolean {
    const { keys } = this.#given!;
    const isBehind = (key: K) => !keys.has(key) && sum.add?.keys.has(key);
    return [...(add?.keys ?? [])].some((key, i) => isBehind(key) && keys.has(add?.addBeforeKeys?.[i] as K));
  }

  #addKey(key: K): void {
    this.shownKeys.add(key);
    this.#given?.keys.add(key);
  }

  /** Gives whether a new row stands among those that were given, which it joins then. */
  #takeIn(
    key: K,
    i: number,
    { parentKeys, addBeforeKeys, indexes }: DataProviderAddOperationEventDetail<K, D>,
  ): boolean {
    const { keys, isDone } = this.#given ?? { keys: this.shownKeys, isDone: true };
    const parentKey = parentKeys?.[i] ?? null;
    // Whoever shows the children of a row reads them from the provider of that level.
    if (parentKey !== null) {
      const isBelowShown = this.shownKeys.has(parentKey);
      // One that has only moved would else count as gone from now on.
      if (isBelowShown) this.shownKeys.add(key);
      return isBelowShown;
    }
    const follower = addBeforeKeys?.[i] ?? null;
    const isAmongGiven = addBeforeKeys
      ? follower !== null && keys.has(follower)
      : (indexes?.[i] ?? keys.size) < keys.size;
    if (isDone || isAmongGiven) this.#addKey(key);
    return isDone || isAmongGiven;
  }
}

registerLegacyNamespaceProp('MutateEventFilteringDataProvider', MutateEventFilteringDataProvider);

export default MutateEventFilteringDataProvider;
