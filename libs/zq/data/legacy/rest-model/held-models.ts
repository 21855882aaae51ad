import type { Model } from './model';
import { isId, toIndexKey } from './model-ids';

/** Where a model stands. */
interface Holding {
  /** In how many positions. None when it is only kept until its record is fetched again. */
  count: number;
  /** Where it was found last. */
  position: number;
  indexKey: unknown;
  /** Whether the page has put it there, so that its position isn't one of the server's, even once it is saved. */
  isOwn?: boolean;
}

function isKept(model: Model, { isOwn }: Holding): boolean {
  return isOwn || model._isUnsaved();
}

/** The models of a collection by their positions. A position is empty until its model is fetched. */
export class HeldModels {
  list: (Model | undefined)[] = [];
  /** The model that was used longest ago comes first. */
  readonly #holdings = new Map<Model, Holding>();
  readonly #byId = new Map<unknown, Model[]>();
  readonly #byClientId = new Map<unknown, Model>();

  get length(): number {
    return this.list.length;
  }

  /** Finds a model by its id or its client id, also one without a position. */
  find(id: unknown, cid: unknown): Model | undefined {
    const candidates = [...(this.#byId.get(toIndexKey(id)) ?? []), this.#byClientId.get(cid)];
    return candidates.find((model) => model?.Match(id, cid));
  }

  /** Another model of the same record. */
  findTwin(model: Model): Model | undefined {
    return this.#byId.get(toIndexKey(model.id))?.find((held) => held !== model && held.Match(model.id, null));
  }

  has(model: Model): boolean {
    return this.#holdings.has(model);
  }

  indexOf(model: Model): number {
    const holding = this.#holdings.get(model);
    if (!holding || holding.count === 0) return -1;
    if (this.list[holding.position] !== model) holding.position = this.list.indexOf(model);
    return holding.position;
  }

  /** How many models only the page knows. */
  countLocal(): number {
    return [...this.#holdings.keys()].filter((model) => model._isLocal() && this.indexOf(model) >= 0).length;
  }

  /** Whether a position is one that the page has added to those of the server. */
  isOwn(position: number): boolean {
    const model = this.list[position];
    return Boolean(model && this.#holdings.get(model)?.isOwn);
  }

  countOwnBefore(position: number): number {
    let count = 0;
    for (const [model, { isOwn }] of this.#holdings) {
      const index = isOwn ? this.indexOf(model) : -1;
      if (index >= 0 && index < position) count++;
    }
    return count;
  }

  /** The position of a record of the server, given how many of its records come before. */
  findPlace(offset: number): number {
    let position = offset;
    for (;;) {
      const next = offset + this.countOwnBefore(position);
      if (next === position) return position;
      position = next;
    }
  }

  extend(length: number): void {
    if (this.list.length < length) this.list.length = length;
  }

  insert(position: number, model: Model): void {
    // What the server has may also come block by block from the page.
    const isOwn = model._isLocal() || position < this.length;
    this.list.splice(position, 0, model);
    this.#enter(model, position).isOwn = isOwn;
  }

  /** Notes that the page has put a model where it stands, whatever the server has there. */
  own(model: Model): void {
    const holding = this.#holdings.get(model);
    if (holding) holding.isOwn = true;
  }

  /** Fills a position, and gives the model that has left the collection by that. */
  set(position: number, model: Model): Model | undefined {
    const before = this.list[position];
    this.list[position] = model;
    this.#enter(model, position).isOwn = false;
    return before && this.#leave(before) ? before : undefined;
  }

  /** Gives whether the model has left the collection; it may stand in it twice. */
  remove(position: number): boolean {
    const [model] = this.list.splice(position, 1);
    return model ? this.#leave(model, true) : false;
  }

  reorder(models: Model[]): void {
    this.list = models;
  }

  /** Notes that models are in use. */
  touch(models: Iterable<Model>): void {
    for (const model of models) {
      const holding = this.#holdings.get(model);
      if (!holding) continue;
      this.#holdings.delete(model);
      this.#holdings.set(model, holding);
    }
  }

  /**
   * Empties the positions of the models that were used longest ago until no more than a number are held. What the
   * page itself has put there or edited stays.
   */
  evict(limit: number): Model[] {
    const evicted: Model[] = [];
    for (const [model, holding] of this.#holdings) {
      if (this.#holdings.size <= limit) break;
      if (isKept(model, holding)) continue;
      for (let index = this.indexOf(model); index >= 0; index = this.indexOf(model)) {
        this.list[index] = undefined;
      }
      this.drop(model);
      evicted.push(model);
    }
    return evicted;
  }

  /** How many models `evict` leaves in any case. */
  countKept(): number {
    return [...this.#holdings].filter(([model, holding]) => isKept(model, holding)).length;
  }

  /**
   * Empties all positions, and gives the models that have left. Edited ones are kept for when their records are fetched
   * again, and new ones stand behind the rest.
   */
  forget(length: number): Model[] {
    const models = [...this.#holdings.keys()];
    this.list = new Array(length);
    for (const holding of this.#holdings.values()) holding.count = 0;
    const left = models.filter((model) => !model._isUnsaved());
    for (const model of left) this.drop(model);
    for (const model of models) if (model._isLocal()) this.insert(this.list.length, model);
    return left;
  }

  clear(): Model[] {
    const models = [...this.#holdings.keys()];
    this.list = [];
    for (const model of models) this.drop(model);
    return models;
  }

  /** Lets go of a model that stands in no position. */
  drop(model: Model): void {
    this.#removeId(model, this.#holdings.get(model)?.indexKey);
    this.#holdings.delete(model);
    this.#byClientId.delete(model.cid);
  }

  /** A model has got another id. */
  updateId(model: Model): void {
    const holding = this.#holdings.get(model);
    if (!holding) return;
    this.#removeId(model, holding.indexKey);
    this.#addId(model, holding);
  }

  #enter(model: Model, position: number): Holding {
    const holding: Holding = this.#holdings.get(model) ?? { count: 0, position, indexKey: undefined };
    const isKnown = this.#holdings.delete(model);
    holding.count++;
    holding.position = position;
    this.#holdings.set(model, holding);
    if (isKnown) return holding;
    this.#addId(model, holding);
    this.#byClientId.set(model.cid, model);
    return holding;
  }

  /** @param completely lets go of an edited model too */
  #leave(model: Model, completely = false): boolean {
    const holding = this.#holdings.get(model) as Holding;
    holding.count--;
    if (holding.count > 0 || (!completely && model._isUnsaved())) return false;
    this.drop(model);
    return true;
  }

  #addId(model: Model, holding: Holding): void {
    holding.indexKey = isId(model.id) ? toIndexKey(model.id) : undefined;
    if (holding.indexKey === undefined) return;
    const models = this.#byId.get(holding.indexKey);
    if (models) models.push(model);
    else this.#byId.set(holding.indexKey, [model]);
  }

  #removeId(model: Model, indexKey: unknown): void {
    const rest = (this.#byId.get(indexKey) ?? []).filter((held) => held !== model);
    if (rest.length > 0) this.#byId.set(indexKey, rest);
    else this.#byId.delete(indexKey);
  }
}
