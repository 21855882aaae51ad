import ZqMap from 'zqs/zqmap';
import type { Item } from '../contract/data-provider';
import type { AddedItem, PlacedItem } from '../contract/item-changes';
import { Section } from './section';

/** A row or a section, as the tree gives it. */
export type SectionItem<K, D> = Item<K, D | Section<K, D>>;

/** What has changed among the children of one section. */
export interface LevelChange<K, D> {
  removed: PlacedItem<K, D | Section<K, D>>[];
  added: AddedItem<K, D | Section<K, D>>[];
  updated: PlacedItem<K, D | Section<K, D>>[];
}

/** The changes of a tree by the sections that they concern. */
export class SectionChanges<K, D> extends Map<Section<K, D>, LevelChange<K, D>> {
  /** The sections that rows have left. */
  readonly leftSections = new ZqMap<K, Section<K, D>>();
  /** Whether one of these rows has come to another section. */
  haveMoved = false;

  of(section: Section<K, D>): LevelChange<K, D> {
    let change = this.get(section);
    if (!change) {
      change = { removed: [], added: [], updated: [] };
      this.set(section, change);
    }
    return change;
  }

  /** What is to be told one after the other. Rows that move leave before any come, or they would pass for gone. */
  *getSteps(): Generator<[Section<K, D>, Partial<LevelChange<K, D>>]> {
    if (!this.haveMoved) yield* this;
    else
      for (const part of ['removed', 'added', 'updated'] as const)
        for (const [section, change] of this) yield [section, { [part]: change[part] }];
  }
}

interface Place<K, D> {
  item: SectionItem<K, D>;
  section: Section<K, D>;
}

/** Rows in their sections. Its operations enter what they change into the changes that they get. */
export class SectionTree<K, D> {
  readonly root = new Section<K, D>(null as K, '');
  readonly #places = new ZqMap<K, Place<K, D>>();
  readonly #sectionsByPath = new Map<string, Section<K, D>>();

  get(key: K): SectionItem<K, D> | undefined {
    return this.#places.get(key)?.item;
  }

  /** Whether a row stands in another section than the one that labels lead to. */
  isUnderOthers(key: K, labels: K[]): boolean {
    const place = this.#places.get(key);
    return place !== undefined && place.section._path !== (labels.length > 0 ? JSON.stringify(labels) : '');
  }

  /**
   * Puts a row into its section, which it gives.
   * @param labels lead from the top level to the section; a row without any stands at the top level itself
   * @param getFollowers gives the keys of the rows behind it, in their order
   */
  add(
    item: Item<K, D>,
    labels: K[],
    getFollowers: () => Iterable<K>,
    changes: SectionChanges<K, D>,
  ): Section<K, D> {
    let section = this.root;
    // What is in a new section comes with it, but who knows a row has to hear where it has gone.
    let isInNewSection = false;
    labels.forEach((label, depth) => {
      const labelPath = labels.slice(0, depth + 1);
      const path = JSON.stringify(labelPath);
      let child = this.#sectionsByPath.get(path);
      if (!child) {
        // Sections in different places may have the same label, but keys are unique.
        const key = this.#places.has(label) ? (labelPath as K) : label;
        child = new Section(key, path, section);
        this.#sectionsByPath.set(path, child);
        const added = this.#insert({ data: child, metadata: { key } }, section, getFollowers());
        if (!isInNewSection) changes.of(section).added.push(added);
        isInNewSection = true;
      }
      section = child;
    });
    const added = this.#insert(item, section, getFollowers());
    const leftSection = changes.leftSections.get(item.metadata.key);
    if (leftSection && leftSection !== section) changes.haveMoved = true;
    if (!isInNewSection || leftSection) changes.of(section).added.push(added);
    return section;
  }

  /** Removes rows, and the sections that they leave empty. */
  remove(keys: K[], changes: SectionChanges<K, D>): void {
    const itemsBySection = new Map<Section<K, D>, SectionItem<K, D>[]>();
    for (const key of keys) {
      const place = this.#places.get(key);
      if (!place) continue;
      this.#places.delete(key);
      changes.leftSections.set(key, place.section);
      const items = itemsBySection.get(place.section);
      if (items) items.push(place.item);
      else itemsBySection.set(place.section, [place.item]);
    }
    const emptySections: Section<K, D>[] = [];
    for (const [section, items] of itemsBySection) {
      const removed = items.map((item) => ({ item, index: section.childData.indexOf(item) }));
      removed.sort((place1, place2) => place1.index - place2.index);
      for (const { index } of removed.toReversed()) section._remove(index);
      changes.of(section).removed.push(...removed);
      if (section !== this.root && section.childData.peek().length === 0) emptySections.push(section);
    }
    for (const { _path } of emptySections) this.#sectionsByPath.delete(_path);
    if (emptySections.length > 0)
      this.remove(
        emptySections.map(({ key }) => key),
        changes,
      );
  }

  /** Replaces a row. It keeps its place. */
  update(item: Item<K, D>, changes: SectionChanges<K, D>): void {
    const place = this.#places.get(item.metadata.key);
    if (!place) return;
    const index = place.section.childData.indexOf(place.item);
    place.section._replace(index, item);
    place.item = item;
    changes.of(place.section).updated.push({ item, index });
  }

  #insert(
    item: SectionItem<K, D>,
    section: Section<K, D>,
    followers: Iterable<K>,
  ): AddedItem<K, D | Section<K, D>> {
    const index = this.#findIndex(section, followers);
    const before = section.childData.peek()[index]?.metadata.key ?? null;
    section._insert(index, item);
    this.#places.set(item.metadata.key, { item, section });
    return { item, index, before };
  }

  /** Where something belongs in a section that comes before the given rows; at the end when none of them is in it. */
  #findIndex(section: Section<K, D>, followers: Iterable<K>): number {
    for (const key of followers) {
      let place = this.#places.get(key);
      while (place && place.section !== section) place = this.#places.get(place.section.key);
      if (place) return section.childData.indexOf(place.item);
    }
    return section.childData.peek().length;
  }
}
