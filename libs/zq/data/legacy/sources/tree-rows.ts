import { KeyUtils } from 'zqs/zqcore-base';
import type { NodeMetadata } from './tree-data-source';

/** A node of a tree as a row of a list. */
export interface FlatRow<K = unknown, D = unknown> {
  data: D;
  key: K;
  leaf: boolean;
  /** The key of the row above it in the tree; null at the top level. */
  parent: K | null;
  /** 1 at the top level, as row expanders count. */
  depth: number;
  /** The position among the rows with the same parent. */
  index: number;
  /** How many changes the tree had told when it gave the row. */
  version: number;
  /** What the tree source tells of the node. */
  metadata: NodeMetadata<K>;
}

/** The rows that are at hand: the first ones of the list, without a gap. */
export class FlatRows<K, D> {
  list: FlatRow<K, D>[] = [];
  /** Whether no row follows the last one. */
  isComplete = false;

  /** -1 when it isn't at hand. */
  indexOf(key: K): number {
    return this.list.findIndex((row) => KeyUtils.equals(row.key, key));
  }

  find(key: K | null): FlatRow<K, D> | null {
    return key === null ? null : (this.list[this.indexOf(key)] ?? null);
  }

  /**
   * The position of the row that stood at an index among its siblings when a change was told; -1 when it isn't at hand.
   * @param version the number of the change
   */
  findChild(parent: FlatRow<K, D> | null, index: number, version: number): number {
    return this.list.findIndex(
      (row) =>
        row.index === index && row.version < version && KeyUtils.equals(row.parent, parent?.key ?? null),
    );
  }

  insert(position: number, rows: FlatRow<K, D>[]): void {
    this.list = this.list.slice(0, position).concat(rows, this.list.slice(position));
  }

  /** The position behind a row and all that is below it. */
  findEnd(position: number): number {
    const { depth } = this.list[position];
    const next = this.list.findIndex((row, i) => i > position && row.depth <= depth);
    return next < 0 ? this.list.length : next;
  }

  /**
   * Makes room for a node among its siblings, and gives the position where its row goes. Null when that isn't among the
   * rows at hand, so that the row comes when the list is read on.
   * @param version the number of the change
   */
  makeRoom(parent: FlatRow<K, D> | null, index: number, version: number): number | null {
    const siblings = this.#moveSiblings(parent, index, 1, version);
    const following = siblings.find((row) => row.index > index);
    if (following) return this.list.indexOf(following);
    const before = siblings.at(-1) ?? parent;
    const isLast = siblings.length > 0;
    const position = before ? this.list.indexOf(before) : -1;
    const end = isLast ? this.findEnd(position) : position + 1;
    return end < this.list.length || this.isComplete ? end : null;
  }

  /** Tells the siblings behind a node that has gone. */
  closeGap(parent: FlatRow<K, D> | null, index: number, version: number): void {
    this.#moveSiblings(parent, index + 1, -1, version);
  }

  /** Rows that were read after the change stand where it has put them. */
  #moveSiblings(
    parent: FlatRow<K, D> | null,
    start: number,
    distance: number,
    version: number,
  ): FlatRow<K, D>[] {
    const siblings = this.list.filter((row) => KeyUtils.equals(row.parent, parent?.key ?? null));
    for (const row of siblings) if (row.version < version && row.index >= start) row.index += distance;
    return siblings;
  }
}
