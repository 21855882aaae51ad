import type { HeldEvents } from 'zqs/zqheldevents';
import ZqSet from 'zqs/zqset';
import { getKeys, type ItemPlaces, locate, type Spot } from './item-places';

/**
 * What a list knows of rows that have come while events waited. Nobody can tell whether they are from before these events
 * or from after them.
 */
export class LateRows<K, D> {
  readonly #keys = new ZqSet<K>();
  /** The rows that an event takes to where the list has not read yet, as far as it can tell. Reading on moves them. */
  readonly #strayKeys = new ZqSet<K>();

  constructor(
    private readonly events: HeldEvents<K, D>,
    private readonly places: ItemPlaces<K, D>,
  ) {}

  get isEmpty(): boolean {
    return this.#keys.size === 0;
  }

  has(key: K): boolean {
    return this.#keys.has(key);
  }

  /** To be called with the rows of each block before they show. */
  note(keys: K[]): void {
    if (!this.events.isEmpty) for (const key of keys) this.#keys.add(key);
  }

  /** To be called when no event waits any more. */
  settle(): void {
    this.#keys.clear();
  }

  isStray(key: K): boolean {
    return this.#strayKeys.has(key);
  }

  addStrays(keys: K[]): void {
    for (const key of keys) this.#strayKeys.add(key);
  }

  removeStrays(keys: K[]): void {
    for (const key of keys) this.#strayKeys.delete(key);
  }

  forgetStrays(): void {
    this.#strayKeys.clear();
  }

  /** Whether a row comes beside a stray one, and so has to wait for its place, too. */
  isAmongStrays({ element }: Spot, list: HTMLElement): boolean {
    if (this.#strayKeys.size === 0) return false;
    const previous = element ? element.previousElementSibling : list.lastElementChild;
    return [element, previous].some((neighbour) =>
      getKeys<K>(neighbour).some((key) => this.#strayKeys.has(key)),
    );
  }

  /** Whether a row has come where only a later event takes it. What is to go before it can't be told from that. */
  isAhead(key: K): boolean {
    return this.#keys.has(key) && this.events.takesAway(key);
  }

  /** A position that an event tells, among rows of which some have come that a later event will tell of as new. */
  adjustIndex(list: HTMLElement, index: number): number {
    if (this.events.isEmpty) return index;
    const early = [...this.#keys]
      .filter((key) => this.events.bringsNew(key))
      .flatMap((key) => locate(this.places, key) ?? [])
      .filter((place) => place.list === list)
      .map((place) => place.index)
      .sort((place1, place2) => place1 - place2);
    // Only of a last row does the position alone tell the place. Another one right there comes behind it.
    return early.reduce((adjusted, place) => (place < adjusted ? adjusted + 1 : adjusted), index);
  }
}
