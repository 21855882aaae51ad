import { Context } from 'zqs/zqcontext';
import { KeyUtils, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  ContainsKeysResults,
  DataProvider,
  DataProviderMutationEventDetail,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
  ItemMetadata,
} from '../contract/data-provider';
import {
  DataProviderMutationEvent,
  DataProviderRefreshEvent,
  refreshWhole,
} from '../contract/data-provider-events';
import { describeEventRows, type EventRow } from '../contract/event-rows';
import { giveAllInOrder } from '../contract/fetch-criteria';
import type { FilterOptions } from '../contract/filter';
import { dispatchMutation } from '../contract/item-changes';
import { fetchByOffsetByIteration, throwIfAborted } from '../contract/iteration';
import { WrappingProvider } from '../views/wrapping-provider';
import { BaseChanges } from './base-changes';
import { EditBuffer, type EditItem, type EditStatus } from './edit-buffer';
import { MergedIteration, MergedReaders } from './merged-iteration';
import { BufferingDataProviderSubmittableChangeEvent } from './zqbufferingdataproviderevents';

export type { EditItem, EditOperation, EditStatus } from './edit-buffer';

export interface BufferingDataProviderOptions<K = unknown, D = unknown> extends FilterOptions {
  /** Gives the key of an added row that has none. Without it the row gets a random one. */
  keyGenerator?(data: D): K;
}

/** An item whose key may still have to be generated. */
export interface NewItem<K = unknown, D = unknown> {
  data: D;
  metadata: ItemMetadata<K | null>;
}

/**
 * Lets the user add, update and remove rows of another provider, which doesn't change. The application asks for the
 * edits, sends them to its server and tells how that went; meanwhile all reads show the rows as edited.
 */
export class BufferingDataProvider<K = unknown, D = unknown> extends WrappingProvider<K, D> {
  readonly editBuffer = new EditBuffer<K, D>();
  readonly #readers = new MergedReaders<K, D>();
  readonly #baseChanges = new BaseChanges(this.editBuffer, this.#readers);
  /** The keys that the server gave to added rows, by the generated ones. Consumers may still hold those. */
  readonly #savedKeys = new ZqMap<K, K>();
  /** Edits of rows that may be gone, until it is known. */
  readonly #doubtfulEdits = new ZqMap<K, EditItem<K, D>>();
  /** False as long as the rows that others see are just those of the wrapped provider. */
  #hasEdited = false;
  /** Whether rows may stand among others than in the wrapped provider, and not only below new ones. */
  #hasMovedRows = false;

  constructor(
    dataProvider: DataProvider<K, D>,
    readonly options: BufferingDataProviderOptions<K, D> = {},
  ) {
    super(dataProvider);
  }

  override fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const reader = this.#startReader(params);
    this.#readers.latest?.gate.open();
    this.#readers.latest = reader;
    return reader.iterable;
  }

  override async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    throwIfAborted(params.signal);
    const { results, unknownKeys } = this.#lookUp(params.keys);
    if (unknownKeys.size === 0) return { fetchParameters: params, results };
    const answer = await super.fetchByKeys({ ...params, keys: unknownKeys });
    if (results.size === 0) return answer;
    for (const [key, item] of answer.results) results.set(key, item);
    return { fetchParameters: params, results };
  }

  override async containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    const { results, unknownKeys } = this.#lookUp(params.keys);
    const keys = new ZqSet(results.keys());
    if (unknownKeys.size > 0) {
      const answer = await super.containsKeys({ ...params, keys: unknownKeys });
      if (keys.size === 0) return answer;
      for (const key of answer.results) keys.add(key);
    }
    return { containsParameters: params, results: keys };
  }

  override async fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    if (this.editBuffer.isEmpty()) return super.fetchByOffset(params);
    if (giveAllInOrder(params) && this.editBuffer.hasOnlyUpdates()) {
      const answer = await super.fetchByOffset(params);
      const results = answer.results.map((item) => this.editBuffer.getItem(item.metadata.key)?.item ?? item);
      return { ...answer, results };
    }
    const { offset = 0, size = -1 } = params;
    // One request for all rows on the way. Some of them may have been removed.
    const wholeSize = size < 0 ? size : Math.max(offset, 0) + size + this.editBuffer.countRemoved();
    // Reading along the way must not take the place of the latest reader.
    const fetchFirst = (listParams?: FetchListParameters<D>) =>
      this.#startReader({ ...listParams, size: wholeSize }).iterable;
    return fetchByOffsetByIteration({ fetchFirst }, params);
  }

  override async getTotalSize(): Promise<number> {
    const size = await this.dataProvider.getTotalSize();
    return size < 0 ? size : size + this.editBuffer.getSizeChange();
  }

  override isEmpty(): 'yes' | 'no' | 'unknown' {
    const edits = [
      ...this.editBuffer.getUnsubmittedItems().values(),
      ...this.editBuffer.getSubmittingItems().values(),
    ];
    if (edits.some(({ operation }) => operation !== 'remove')) return 'no';
    const isEmpty = this.dataProvider.isEmpty();
    return isEmpty === 'no' && edits.length > 0 ? 'unknown' : isEmpty;
  }

  /** Puts a new row before the first one. */
  addItem(item: NewItem<K, D>): void {
    const { data, metadata } = item;
    const key = metadata.key === null ? this.#generateKey(data) : metadata.key;
    const before = this.#readers.latest?.findShownKey() ?? null;
    const added = { ...item, metadata: { ...metadata, key } };
    this.editBuffer.addItem(added);
    this.#separateFromSaved(key);
    for (const reader of this.#readers) reader.put(key);
    this.#tellOfEdit({ add: describeEventRows([{ ...toEventRow(added), before }]) });
  }

  updateItem(item: Item<K, D>): void {
    const items = this.#underEachKey(item);
    this.editBuffer.updateItem(items[0]);
    this.#tellOfEdit({ update: describeEventRows(items.map(toEventRow)) });
  }

  removeItem(item: Item<K, D>): void {
    const items = this.#underEachKey(item);
    const { key } = item.metadata;
    this.editBuffer.removeItem(items[0]);
    // Nothing is left of a row that only the buffer had.
    if (!this.editBuffer.getItem(key)) this.#forgetRow(key);
    this.#tellOfEdit({ remove: describeEventRows(items.map(toEventRow)) });
  }

  /**
   * The edits to send to the server. Those of rows that are being submitted wait for that. Give all that you send the
   * status "submitting" at once: the user goes on editing, and what was changed meanwhile is another edit.
   */
  getSubmittableItems(): EditItem<K, D>[] {
    const submitting = this.editBuffer.getSubmittingItems();
    const edits = [...this.editBuffer.getUnsubmittedItems().values()];
    // Each edit asks for the list, so it is to be had fast while nothing is being submitted.
    return submitting.size === 0 ? edits : edits.filter(({ item }) => !submitting.has(item.metadata.key));
  }

  /**
   * Tells how far the server is with an edit: "submitting" as soon as it is sent, then "submitted", or "unsubmitted"
   * with the error.
   * @param newKey the key that the server gave to a row that was added under a generated one
   */
  setItemStatus(
    editItem: EditItem<K, D> | null | undefined,
    newStatus: EditStatus,
    error?: unknown,
    newKey?: K,
  ): void {
    if (!editItem) return;
    const { key } = editItem.item.metadata;
    if (newKey != null && !KeyUtils.equals(newKey, key)) {
      this.#baseChanges.generatedKeyMap.set(newKey, key);
      this.#savedKeys.set(key, newKey);
    }
    // The server may put a new row anywhere, while it stays at the top here.
    this.#hasMovedRows ||= editItem.operation === 'add';
    this.editBuffer.setItemStatus(editItem, newStatus, error);
    // The row is gone from the server, or never came there and is no longer wanted.
    const endingStatus = editItem.operation === 'remove' ? 'submitted' : 'unsubmitted';
    if (newStatus === endingStatus && !this.editBuffer.getItem(key)) this.#forgetRow(key);
    const heldBack = this.#baseChanges.release(newKey ?? key, newKey != null);
    if (newStatus === 'submitted' && heldBack) this.#takeOver(new DataProviderMutationEvent(heldBack));
    if (newStatus === 'submitted' && newKey != null) this.#moveLaterEdit(key, newKey);
    this.#tellOfSubmittable();
  }

  /** Some applications give each new row the same key. A saved one then has nothing to do with the next. */
  #separateFromSaved(key: K): void {
    const savedKey = this.#savedKeys.get(key);
    if (savedKey === undefined) return;
    this.#savedKeys.delete(key);
    this.#baseChanges.generatedKeyMap.delete(savedKey);
  }

  /** The row as the server knows it, and under the generated key where whoever edits it still has that. */
  #underEachKey(item: Item<K, D>): Item<K, D>[] {
    const key = this.#savedKeys.get(item.metadata.key);
    return key === undefined ? [item] : [{ ...item, metadata: { ...item.metadata, key } }, item];
  }

  /** What the user did with an added row while it was being submitted is now to be done under its real key. */
  #moveLaterEdit(key: K, newKey: K): void {
    const later = this.editBuffer.getUnsubmittedItems().get(key);
    if (!later) return;
    this.editBuffer.forgetUnsubmitted(key);
    const item = { ...later.item, metadata: { ...later.item.metadata, key: newKey } };
    // The row may have shown under both keys, and been removed under the real one.
    if (later.operation === 'remove' || this.editBuffer.isRemoved(newKey)) {
      this.#forgetRow(key);
      this.removeItem(item);
    } else {
      this.updateItem(item);
    }
  }

  #startReader(params: FetchListParameters<D> = {}): MergedIteration<K, D> {
    const reader = new MergedIteration(this.dataProvider, this.editBuffer, params, this.options, (items) =>
      this.#takeOverSaved(items),
    );
    this.#readers.add(reader);
    return reader;
  }

  /** Some providers announce no row that they haven't given yet. A saved one then takes its place when it is read. */
  #takeOverSaved(items: Item<K, D>[]): void {
    const { generatedKeyMap } = this.#baseChanges;
    if (generatedKeyMap.size === 0) return;
    const isShown = ({ metadata }: Item<K, D>) =>
      this.#readers.latest?.order.has(generatedKeyMap.get(metadata.key) as K);
    const saved = items.filter(isShown).map(toEventRow);
    if (saved.length > 0) this.#takeOver(new DataProviderMutationEvent({ add: describeEventRows(saved) }));
  }

  /** Splits keys into those that the edits answer and those that the wrapped provider must be asked for. */
  #lookUp(keys: Set<K>): { results: Map<K, Item<K, D>>; unknownKeys: Set<K> } {
    const results = new ZqMap<K, Item<K, D>>();
    const unknownKeys = new ZqSet<K>();
    for (const key of keys) {
      const edit = this.editBuffer.getItem(key);
      if (!edit) unknownKeys.add(key);
      else if (edit.operation !== 'remove') results.set(key, edit.item);
    }
    return { results, unknownKeys };
  }

  #generateKey(data: D): K {
    return this.options.keyGenerator ? this.options.keyGenerator(data) : (generateUUID() as K);
  }

  #forgetRow(key: K): void {
    for (const reader of this.#readers) reader.delete(key);
  }

  #tellOfEdit(detail: DataProviderMutationEventDetail<K, D>): void {
    this.#hasEdited = true;
    this.#hasMovedRows ||= this.editBuffer.countRemoved() > 0;
    this.dispatchEvent(new DataProviderMutationEvent(detail));
    this.#tellOfSubmittable();
  }

  #tellOfSubmittable(): void {
    this.dispatchEvent(new BufferingDataProviderSubmittableChangeEvent(this.getSubmittableItems()));
  }

  protected override followMutation(event: DataProviderMutationEvent<K, D>): void {
    const { latest } = this.#readers;
    latest?.noteGone(event.detail.remove?.keys ?? []);
    if (latest) latest.gate.follow(() => this.#takeOver(event));
    else this.#takeOver(event);
  }

  #takeOver(event: DataProviderMutationEvent<K, D>): void {
    const shift = this.#hasMovedRows ? undefined : this.editBuffer.getSizeChange();
    const detail = this.#baseChanges.merge(event.detail, shift);
    const changedKeys = [...(detail.add?.keys ?? []), ...(detail.update?.keys ?? [])];
    // Neither the wrapped provider's next block nor the buffer has these for the reader.
    const mustReadAnew = changedKeys.some((key) => this.#readers.latest?.isUnread(key));
    if (mustReadAnew) this.dispatchEvent(new DataProviderRefreshEvent());
    else if (this.#hasEdited) dispatchMutation(this, detail);
    else this.dispatchEvent(event);
    this.#followRemovals(event.detail);
  }

  #followRemovals({ remove, add }: DataProviderMutationEventDetail<K, D>): void {
    const removedKeys = new ZqSet(remove?.keys);
    // A row that moves is removed and added again, in one event or in two.
    for (const key of add?.keys ?? []) {
      removedKeys.delete(key);
      this.#doubtfulEdits.delete(key);
    }
    if (removedKeys.size === 0) return;
    const edits = this.#getBaseEdits().filter(([key]) => removedKeys.has(key));
    if (edits.length > 0) this.#dropLostEdits(edits);
  }

  /** Whoever reads anew waits for no block any more, and would get what waits for it only after the refresh. */
  protected override async followRefresh(event: DataProviderRefreshEvent<K>): Promise<void> {
    this.#readers.latest?.gate.open();
    this.#baseChanges.reset();
    const edits = this.#getBaseEdits();
    if (edits.length > 0) await this.#dropLostEdits(edits);
    this.#hasEdited = !this.editBuffer.isEmpty();
    this.#hasMovedRows = this.editBuffer.countRemoved() > 0 || this.editBuffer.getSubmittingItems().size > 0;
    this.dispatchEvent(refreshWhole(event));
  }

  /** The unsubmitted edits of rows that the wrapped provider had. */
  #getBaseEdits(): [K, EditItem<K, D>][] {
    return [...this.editBuffer.getUnsubmittedItems()].filter(([, { operation }]) => operation !== 'add');
  }

  /** Drops edits whose rows are gone. A view may not see all rows at the moment, so all data are asked for them. */
  async #dropLostEdits(edits: [K, EditItem<K, D>][]): Promise<void> {
    const unsubmitted = this.editBuffer.getUnsubmittedItems();
    for (const [key, editItem] of edits) this.#doubtfulEdits.set(key, editItem);
    const resolve = Context.getPageContext()
      .getBusyContext()
      .addBusyState({ description: 'looking for the rows of unsaved edits' });
    try {
      const keys = new ZqSet(edits.map(([key]) => key));
      const { results } = await this.dataProvider.fetchByKeys({ keys, scope: 'global' });
      const isLost = ([key, editItem]: [K, EditItem<K, D>]) =>
        !results.has(key) && unsubmitted.get(key) === editItem && this.#doubtfulEdits.get(key) === editItem;
      const lost = edits.filter(isLost);
      for (const [key] of lost) this.editBuffer.forgetUnsubmitted(key);
      if (lost.length > 0) this.#tellOfSubmittable();
    } catch (error) {
      Logger.warn('Unsaved edits are kept, since their rows could not be looked up: %o', error);
    } finally {
      for (const [key] of edits) this.#doubtfulEdits.delete(key);
      resolve();
    }
  }
}

/** A random UUID of version 4. The platform offers its own only to pages from secure addresses. */
function generateUUID(): string {
  if (crypto.randomUUID) return crypto.randomUUID();
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) => {
    const digit = crypto.getRandomValues(new Uint8Array(1))[0] % 16;
    return (place === 'x' ? digit : 8 + (digit % 4)).toString(16);
  });
}

function toEventRow<K, D>({ data, metadata }: Item<K, D>): EventRow<K, D> {
  return { key: metadata.key, data, metadata };
}

registerLegacyNamespaceProp('BufferingDataProvider', BufferingDataProvider);
