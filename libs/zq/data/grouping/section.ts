import ko from 'knockout';
import type { Item } from '../contract/data-provider';
import { ReadingPlaces } from '../contract/reading-places';

/**
 * A group of rows with the same label, or of further sections. Group headers are bound to it: what it tells of its
 * surroundings follows them.
 */
export class Section<K = unknown, D = unknown> {
  readonly active = true;
  /** 0 at the top level. */
  readonly depth: number;
  /** The rows of a leaf section, or the keys of the sections in an enclosing one. */
  readonly children = ko.observableArray<D | K>();
  /** The same children as items. */
  readonly childData = ko.observableArray<Item<K, D | Section<K, D>>>();
  readonly _places = new ReadingPlaces();
  /** Whether a reader was told that the section ends. */
  _isRead = false;

  /**
   * @param _path the text form of the labels that lead to it
   * @param _enclosing absent for the root, which stands for the tree and is never shown
   */
  constructor(
    readonly key: K,
    readonly _path: string,
    readonly _enclosing?: Section<K, D>,
  ) {
    this.depth = _enclosing ? _enclosing.depth + 1 : -1;
  }

  /** The key of the enclosing section; null at the top level. */
  get parent(): K | null {
    return this._enclosing?._enclosing ? this._enclosing.key : null;
  }

  get previous(): K | null {
    return this.#getSiblings()[this.#getSiblings().indexOf(this) - 1]?.key ?? null;
  }

  get next(): K | null {
    return this.#getSiblings()[this.#getSiblings().indexOf(this) + 1]?.key ?? null;
  }

  get previousLeaf(): K | null {
    const leaves = this.#getAllLeaves();
    return leaves[leaves.indexOf(this._getLeaves()[0]) - 1]?.key ?? null;
  }

  get nextLeaf(): K | null {
    const leaves = this.#getAllLeaves();
    return leaves[leaves.indexOf(this._getLeaves().at(-1) ?? this) + 1]?.key ?? null;
  }

  /** The position among the children of the enclosing section. */
  index(): number {
    return this._enclosing?.childData().findIndex(({ data }) => data === this) ?? -1;
  }

  /** The number of rows up to the end of this section. */
  cutoffIndex(): number {
    const leaves = this.#getAllLeaves();
    const end = leaves.indexOf(this._getLeaves().at(-1) ?? this) + 1;
    return leaves.slice(0, end).reduce((count, leaf) => count + leaf.children().length, 0);
  }

  _insert(index: number, item: Item<K, D | Section<K, D>>): void {
    this.children.splice(index, 0, item.data instanceof Section ? item.data.key : item.data);
    this.childData.splice(index, 0, item);
    this._places.insert(index);
  }

  _remove(index: number): void {
    this.children.splice(index, 1);
    this.childData.splice(index, 1);
    this._places.remove(index);
  }

  _replace(index: number, item: Item<K, D>): void {
    this.children.splice(index, 1, item.data);
    this.childData.splice(index, 1, item);
  }

  /** The sections in it that hold rows, in the order in which they are shown; itself when it is one. */
  _getLeaves(): Section<K, D>[] {
    const sections = this.#getSections();
    return sections.length > 0 ? sections.flatMap((section) => section._getLeaves()) : [this];
  }

  #getSections(): Section<K, D>[] {
    return this.childData().flatMap(({ data }) => (data instanceof Section ? data : []));
  }

  #getSiblings(): Section<K, D>[] {
    return this._enclosing ? this._enclosing.#getSections() : [];
  }

  #getAllLeaves(): Section<K, D>[] {
    let root: Section<K, D> = this;
    while (root._enclosing) root = root._enclosing;
    return root._getLeaves();
  }
}
