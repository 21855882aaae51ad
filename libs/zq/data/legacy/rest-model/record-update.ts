import type { Collection } from './collection';
import { EventType } from './events';
import type { Model } from './model';
import type { AddOptions } from './model-list';

export interface UpdateOptions extends AddOptions {
  /** Whether records that the collection lacks are added. Default: true. */
  add?: boolean;
  /** Whether models take over the values of their records. Default: true. */
  merge?: boolean;
  /** Whether models without a record are removed. Default: true. */
  remove?: boolean;
}

/** Brings a collection to a list of records. What the server doesn't have stays when the records come from there. */
export class RecordUpdate {
  readonly #before: Model[];
  /** The models that stay, in the order of the records. */
  readonly #kept = new Set<Model>();
  readonly #added: Model[] = [];
  #needsSorting = false;

  constructor(
    private readonly collection: Collection,
    private readonly options: UpdateOptions,
  ) {
    this.#before = collection.models.filter((model) => model !== undefined);
  }

  read(record: unknown): Model | undefined {
    return this.collection._newModel(record, this.options.parse, this.options);
  }

  /** @param held the model of the collection that the record is for */
  take(record: unknown, model: Model, held: Model | null | undefined): void {
    const { collection, options } = this;
    const { add = true, merge = true, silent } = options;
    if (held) {
      this.#kept.add(held);
      if (!merge) return;
      const given = collection._omitDefaults(record, model, options);
      const needsSorting = held.Merge(given, collection.comparator, silent, Boolean(options.fillIn));
      this.#needsSorting ||= needsSorting;
    } else if (add) {
      model._isFetched = Boolean(options.fillIn);
      this.#kept.add(model);
      this.#added.push(model);
    }
  }

  finish(): void {
    const { collection, options } = this;
    const { add = true, remove = true, silent } = options;
    if (this.#needsSorting && collection._keepsOrder()) collection.sort({ silent });
    if (this.#added.length > 0) collection.add(this.#added, { ...options, merge: false });
    if (!remove) return;
    for (const model of this.#before) if (this.#isNewer(model)) this.#kept.add(model);
    for (const model of this.#before.reverse()) {
      if (!this.#kept.has(model)) collection._removeInternal(model, -1, { silent });
    }
    if (add && !collection._hasComparator() && !collection.IsVirtual()) this.#arrange();
  }

  /** Whether a model holds what the server that sent the records doesn't have yet. */
  #isNewer(model: Model): boolean {
    return Boolean(this.options.fillIn) && model._isUnsaved();
  }

  /** The models stand in the order of their records then. */
  #arrange(): void {
    const { collection, options } = this;
    const arranged = [...this.#kept].filter((model) => collection._held.has(model));
    if (arranged.every((model, i) => model === collection.models[i])) return;
    collection._held.reorder(arranged);
    collection.TriggerInternal(options.silent, EventType.SORT, collection, null, options);
  }
}
