import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { type CallbackObjects, type Callbacks, callBack } from '../../grid/callbacks';
import { KeySetImpl } from '../../keys/key-sets';
import { FlatTreeSource } from './flat-tree-source';
import {
  HeldNodes,
  type NodeMetadata,
  type NodeRange,
  type NodeSet,
  type TreeDataSource,
} from './tree-data-source';
import type { FlatRow } from './tree-rows';

export type { FlattenedTreeOptions, RemovedRow } from './flat-tree-source';

/**
 * Shows a tree as a list, in which the rows below an expanded one follow it. Whoever uses it overrides `insertRows`,
 * `removeRows` and `resetRows` to tell of changes, and hears "expand" and "collapse" with the `rowKey`.
 */
export class FlattenedTreeDataSource<K = unknown, D = unknown> extends FlatTreeSource<K, D> {
  Destroy(): void {
    this._endFollowing();
    this.refresh();
    this._tree.Destroy?.();
  }

  expand(key: K): void {
    this._queue.runChange('expanding a row', () => this._expand(key));
  }

  collapse(key: K): void {
    this._queue.runChange('collapsing a row', () => this._collapse(key));
  }

  /** Calls back with the rows of a range, as far as there are any. */
  fetchRows(range: NodeRange, callbacks?: Callbacks | null, callbackObjects?: CallbackObjects | null): void {
    callBack(this._readRows(range), callbacks, callbackObjects);
  }

  getWrappedDataSource(): TreeDataSource<K, D> {
    return this._tree;
  }

  getExpandedKeys(): K[] {
    return this._expandedKeys instanceof KeySetImpl
      ? [...this._expandedKeys.values()]
      : this._rows.list.filter((row) => this._isOpen(row)).map(({ key }) => key);
  }

  getMaxCount(): number {
    return this._maxCount;
  }

  /** The positions of the first and the last row that are held. */
  getFetchedRange(): { start: number; end: number } {
    return { start: 0, end: this._rows.list.length - 1 };
  }

  /** Whether no row follows the last one that is held. */
  isComplete(): boolean {
    return this._rows.isComplete;
  }

  /** -1 for a row that isn't held. */
  getIndex(key: K): number {
    return this._rows.indexOf(key);
  }

  getKey(index: number): K | null {
    return this._rows.list[index]?.key ?? null;
  }

  /** The keys of the rows above one, the topmost first. */
  getAncestors(key: K): K[] {
    const parent = this._rows.find(key)?.parent ?? null;
    return parent === null ? [] : [...this.getAncestors(parent), parent];
  }

  /** Completes the metadata of a row by the state that its expander shows. */
  insertMetadata(key: K, metadata: Partial<NodeMetadata<K>>): void {
    if (metadata.leaf) metadata.state = 'leaf';
    else metadata.state = this._isExpanded(key) ? 'expanded' : 'collapsed';
  }

  /** What row expanders need to know of a row; null for one that isn't held. */
  getRowMetadata(index: number): NodeMetadata<K> | null {
    const row = this._rows.list[index];
    return row ? this._describe(row).metadata : null;
  }

  _describe(row: FlatRow<K, D>): { data: D; metadata: NodeMetadata<K> } {
    const { data, key, leaf, depth, index, parent } = row;
    const metadata = { ...row.metadata, key, leaf, depth, index, parentKey: parent };
    this.insertMetadata(key, metadata);
    return { data, metadata };
  }

  _toNodeSet(start: number, rows: FlatRow<K, D>[]): NodeSet<K, D> {
    return new HeldNodes(
      null,
      start,
      rows.map((row) => this._describe(row)),
    );
  }
}
ZqObject.createSubclass(FlattenedTreeDataSource, FlatTreeSource, 'zq.FlattenedTreeDataSource');

registerLegacyNamespaceProp('FlattenedTreeDataSource', FlattenedTreeDataSource);

export default FlattenedTreeDataSource;
