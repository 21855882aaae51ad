import { type KeySet, KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';

export interface LevelItem<K = unknown> {
  key: K;
  isLeaf: boolean;
  /** Asked of leaves only. */
  isSelectable: boolean;
}

/** What a selection of leaves says about the whole tree. */
export interface LeafSelection<K = unknown> {
  leaves: KeySetImpl<K>;
  /** The leaves, and those parents all of whose leaves are selected. */
  complete: KeySetImpl<K>;
  /** Parents of which some leaves are selected. */
  partialParents: Set<K>;
}

/** All levels of a tree in which only leaves are selected, and parents stand for theirs. */
export class TreeLevels<K = unknown> {
  readonly #levels = new ZqMap<K | null, LevelItem<K>[]>();
  /** Parents, and the leaves that the user may select. */
  readonly #changeable = new ZqSet<K>();
  /** How deep the children of each parent are: 1 for the uppermost level. */
  readonly #depths = new ZqMap<K | null, number>([[null, 1]]);

  /** Where the next item of a level will be. */
  getNextPlace(parentKey: K | null): { depth: number; index: number } {
    return { depth: this.#depths.get(parentKey) ?? 1, index: this.#levels.get(parentKey)?.length ?? 0 };
  }

  /** @param parentKey null for the uppermost level, whose items may come one block after the other */
  add(parentKey: K | null, items: LevelItem<K>[]): void {
    const { depth } = this.getNextPlace(parentKey);
    this.#levels.set(parentKey, [...(this.#levels.get(parentKey) ?? []), ...items]);
    for (const { key, isLeaf, isSelectable } of items) {
      if (!isLeaf || isSelectable) this.#changeable.add(key);
      if (!isLeaf) this.#depths.set(key, depth + 1);
    }
  }

  /** @param selected keys of parents in it don't count */
  getSelection(selected: KeySet<K>): LeafSelection<K> {
    const leaves = this.#getOthers(selected);
    const completeParents: K[] = [];
    const partialParents = new ZqSet<K>();
    const visit = (parentKey: K | null) => {
      let [count, selectedCount] = [0, 0];
      for (const { key, isLeaf, isSelectable } of this.#levels.get(parentKey) ?? []) {
        if (isLeaf) {
          if (!isSelectable) continue;
          count++;
          if (!selected.has(key)) continue;
          selectedCount++;
          leaves.push(key);
          continue;
        }
        const [below, selectedBelow] = visit(key);
        count += below;
        selectedCount += selectedBelow;
        if (selectedBelow === 0) continue;
        if (selectedBelow === below) completeParents.push(key);
        else partialParents.add(key);
      }
      return [count, selectedCount];
    };
    visit(null);
    const complete = new KeySetImpl([...leaves, ...completeParents]);
    return { leaves: new KeySetImpl(leaves), complete, partialParents };
  }

  /**
   * The leaves that are selected after the user has changed what the tree shows as selected.
   * @param before what it showed, parents included
   * @param chosen the keys that the user has just selected
   */
  choose(selected: KeySet<K>, before: KeySet<K>, chosen: K[]): KeySetImpl<K> {
    const chosenKeys = new ZqSet(chosen);
    const leaves = this.#getOthers(selected);
    const visit = (parentKey: K | null, isInChosen: boolean, isInDropped: boolean) => {
      for (const { key, isLeaf, isSelectable } of this.#levels.get(parentKey) ?? []) {
        const isChosen = isInChosen || chosenKeys.has(key);
        const isDropped = isInDropped || (before.has(key) && !selected.has(key));
        if (!isLeaf) visit(key, isChosen, isDropped);
        else if (isSelectable && (isChosen || (!isDropped && selected.has(key)))) leaves.push(key);
      }
    };
    visit(null, false, false);
    return new KeySetImpl(leaves);
  }

  /** What only the page can change: leaves that the user must not select, and rows that couldn't be read. */
  #getOthers(selected: KeySet<K>): K[] {
    if (selected.isAddAll()) return [];
    return KeySetUtils.toArray(selected).filter((key) => !this.#changeable.has(key));
  }
}
