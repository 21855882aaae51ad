import { findFirst } from 'zqs/zqcore-base';
import type {
  DataProviderAddOperationEventDetail,
  DataProviderMutationEventDetail,
  Item,
} from './data-provider';
import { describeItems, describeMutation, type PlacedItem } from './item-changes';

type Detail<K, D> = DataProviderMutationEventDetail<K, D>;
type Part<K, D> = DataProviderAddOperationEventDetail<K, D>;

const getParts = <K, D>({ remove, add, update }: Detail<K, D>): Part<K, D>[] =>
  [remove, add, update].filter((part) => part != null);

/** Whether mutations tell all that is to be known of their rows, which stand in one list and not in a tree. */
export function canCompose<K, D>(details: Detail<K, D>[]): boolean {
  return details
    .flatMap(getParts)
    .every(
      ({ indexes, data, metadata, parentKeys, transient }) =>
        indexes && data && metadata && !parentKeys && !transient,
    );
}

/** How many numbers of a list pass a test, when those that do come first. */
export function countPassing<T>(list: T[], passes: (element: T, i: number) => boolean): number {
  return findFirst(list, (element, i) => !passes(element, i));
}

function toPlaced<K, D>(part: Part<K, D> | null | undefined): PlacedItem<K, D>[] {
  return (part?.indexes ?? []).map((index, i) => {
    const item = { data: part?.data?.[i], metadata: part?.metadata?.[i] } as Item<K, D>;
    return { item, index };
  });
}

const inOrder = <K, D>(rows: PlacedItem<K, D>[]) => rows.toSorted((row1, row2) => row1.index - row2.index);

/** What has become of a list by several mutations. All rows are in the order of their places. */
class ListChange<K, D> {
  /** The rows that are gone, where they stood at first. */
  removed: PlacedItem<K, D>[] = [];
  /** The new rows, where they stand by now. */
  added: PlacedItem<K, D>[] = [];
  /** The changed ones among the others, by where they stood at first. */
  readonly #updated = new Map<number, Item<K, D>>();

  get updated(): PlacedItem<K, D>[] {
    return [...this.#updated].map(([place, item]) => {
      const rank = place - countPassing(this.removed, ({ index }) => index < place);
      return { item, index: rank + countPassing(this.added, ({ index }, i) => index - i <= rank) };
    });
  }

  remove(rows: PlacedItem<K, D>[]): void {
    const gone = inOrder(rows);
    const old = gone.flatMap(({ item, index }) => {
      const place = this.#findOldPlace(index);
      return place === undefined ? [] : { item, index: place };
    });
    for (const { index } of old) this.#updated.delete(index);
    this.removed = inOrder([...this.removed, ...old]);
    let count = 0;
    this.added = this.added.flatMap(({ item, index }) => {
      while (count < gone.length && gone[count].index < index) count++;
      return gone[count]?.index === index ? [] : { item, index: index - count };
    });
  }

  /** Puts in rows one after the other. */
  add(rows: PlacedItem<K, D>[]): void {
    for (let start = 0, end = 1; start < rows.length; start = end++) {
      while (end < rows.length && rows[end].index > rows[end - 1].index) end++;
      this.#addInOrder(rows.slice(start, end));
    }
  }

  update(rows: PlacedItem<K, D>[]): void {
    for (const { item, index } of rows) {
      const place = this.#findOldPlace(index);
      if (place === undefined) this.added[this.#countAddedBefore(index)] = { item, index };
      else this.#updated.set(place, item);
    }
  }

  #addInOrder(rows: PlacedItem<K, D>[]): void {
    let count = 0;
    const added = this.added.flatMap(({ item, index }) => {
      const start = count;
      while (count < rows.length && rows[count].index <= index + count) count++;
      return [...rows.slice(start, count), { item, index: index + count }];
    });
    this.added = added.concat(rows.slice(count));
  }

  #countAddedBefore(place: number): number {
    return countPassing(this.added, ({ index }) => index < place);
  }

  /** Where the row at a place stood at first; nothing for a new one. */
  #findOldPlace(place: number): number | undefined {
    const count = this.#countAddedBefore(place);
    if (this.added[count]?.index === place) return undefined;
    const rank = place - count;
    return rank + countPassing(this.removed, ({ index }, i) => index - i <= rank);
  }
}

/** Makes one mutation of several that follow one another, and for which `canCompose` holds. */
export function composeMutations<K, D>(details: Detail<K, D>[]): Detail<K, D> {
  const change = new ListChange<K, D>();
  for (const { remove, add, update } of details) {
    change.remove(toPlaced(remove));
    change.add(toPlaced(add));
    change.update(toPlaced(update));
  }
  const { removed, added, updated } = change;
  // The keys of the rows that follow may have changed since, so only positions tell the places.
  return {
    ...describeMutation({ removed, updated }),
    ...(added.length > 0 && { add: describeItems(added) }),
  };
}
