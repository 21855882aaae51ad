import { ZqObject } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import ZqSet from 'zqs/zqset';
import { WorkQueue } from '../../contract/work-queue';
import { DataSource } from '../../grid/data-source';
import { AllKeySetImpl, type KeySet, KeySetImpl } from '../../keys/key-sets';
import { followEvents } from '../event-following';
import { FlatTreeReader, toFlatRow } from './flat-tree-reader';
import {
  getParentKey,
  listNodes,
  type NodeRange,
  type NodeSet,
  type TreeChange,
  type TreeDataSource,
} from './tree-data-source';
import { type FlatRow, FlatRows } from './tree-rows';

export interface FlattenedTreeOptions {
  /** How many nodes to fetch at a time. Default: 25. */
  fetchSize?: number | string;
  /** The most rows that are held. What doesn't fit is read once others have gone. Default: 500. */
  maxCount?: number | string;
  /** The keys of the rows that are expanded at the start, or "all". */
  expanded?: unknown[] | 'all';
}

/** A row that has gone, with the position that it had. */
export interface RemovedRow<K = unknown, D = unknown> {
  key: K;
  index: number;
  data: D;
}

function readNumber(value: number | string | undefined, defaultValue: number): number {
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? defaultValue : number;
}

/** Keeps the rows of a tree in step with what is expanded, and with the tree. */
export abstract class FlatTreeSource<K, D> extends DataSource {
  declare _tree: TreeDataSource<K, D>;
  declare _reader: FlatTreeReader<K, D>;
  declare _maxCount: number;
  declare _expandedKeys: KeySet<K>;
  /** Replaced as a whole when everything has to be read again. */
  declare _rows: FlatRows<K, D>;
  declare _queue: WorkQueue;
  declare _endFollowing: () => void;

  constructor(tree: TreeDataSource<K, D>, options?: FlattenedTreeOptions, ...further: unknown[]) {
    super(tree, options, ...further);
  }

  override Init(tree: TreeDataSource<K, D>, options: FlattenedTreeOptions = {}): void {
    super.Init();
    this._tree = tree;
    const fetchSize = readNumber(options.fetchSize, 25);
    this._reader = new FlatTreeReader(tree, (row) => this._isOpen(row), fetchSize);
    this._maxCount = readNumber(options.maxCount, 500);
    this._expandedKeys =
      options.expanded === 'all' ? new AllKeySetImpl() : new KeySetImpl(options.expanded as K[] | undefined);
    this._rows = new FlatRows();
    this._queue = new WorkQueue();
    this._endFollowing = followEvents<FlatTreeSource<K, D>>(this, tree, { change: followChange });
  }

  /** The rows from a position on as others get them. */
  abstract _toNodeSet(start: number, rows: FlatRow<K, D>[]): NodeSet<K, D>;

  /** Called when rows have come, with the key of the row that they are under. */
  insertRows(_index: number, _parentKey: K | null, _nodes: NodeSet<K, D>): void {}

  /** Called when rows have gone. */
  removeRows(_rows: RemovedRow<K, D>[]): void {}

  /** Called when the data of rows has changed. */
  updateRows(_index: number, _nodes: NodeSet<K, D>): void {}

  /** Called when all rows must be read again. */
  resetRows(): void {}

  /** Forgets the rows, so that they are read again. */
  refresh(): void {
    this._rows = new FlatRows();
  }

  _isExpanded(key: K): boolean {
    return this._expandedKeys.has(key);
  }

  /** Whether the rows below one belong to the list. */
  _isOpen({ key, leaf }: FlatRow<K, D>): boolean {
    return !leaf && this._isExpanded(key);
  }

  /** @param range a count of -1 asks for all rows from the start on */
  _readRows({ start, count }: NodeRange): Promise<NodeSet<K, D>> {
    return this._queue.run(async () => {
      const end = count < 0 ? this._maxCount : Math.min(start + count, this._maxCount);
      let rows: FlatRows<K, D>;
      do {
        rows = this._rows;
        await this._reader.readTo(rows, end);
      } while (rows !== this._rows);
      return this._toNodeSet(start, rows.list.slice(start, end));
    });
  }

  async _expand(key: K): Promise<void> {
    const row = this._rows.find(key);
    if (!row) return;
    const isOpen = this._isOpen(row);
    this._expandedKeys = this._expandedKeys.add([row.key]);
    try {
      if (!isOpen) await this._insertBelow(row);
      this.handleEvent('expand', { rowKey: row.key });
    } catch (error) {
      Logger.error('The rows below another one could not be read: %o', error);
      this._expandedKeys = this._expandedKeys.delete([row.key]);
      // Row expanders wait for an answer.
      this.handleEvent('collapse', { rowKey: row.key });
    }
  }

  _collapse(key: K): void {
    const row = this._rows.find(key);
    if (!row) return;
    this._expandedKeys = this._expandedKeys.delete([row.key]);
    const position = this._rows.list.indexOf(row);
    this._remove(position + 1, this._rows.findEnd(position));
    this.handleEvent('collapse', { rowKey: row.key });
  }

  async _insertBelow(row: FlatRow<K, D>): Promise<void> {
    if (!this._isOpen(row)) return;
    const rows = this._rows;
    const position = rows.list.indexOf(row) + 1;
    const below = await this._reader.readBelow(row, this._maxCount - position);
    if (rows !== this._rows) return;
    this._removeMoved(below);
    // Others may follow for which there was no room.
    if (below.length >= this._maxCount - position) rows.isComplete = false;
    this._insert(rows.list.indexOf(row) + 1, row.key, below);
  }

  /** Nodes that have moved meanwhile are among those that were read, and still stand in their old places. */
  _removeMoved(read: FlatRow<K, D>[]): void {
    const keys = new ZqSet(read.map(({ key }) => key));
    for (let position = this._rows.list.length - 1; position >= 0; position--) {
      if (keys.has(this._rows.list[position]?.key)) this._remove(position, this._rows.findEnd(position));
    }
  }

  _insert(position: number, parentKey: K | null, added: FlatRow<K, D>[]): void {
    if (added.length === 0) return;
    this._rows.insert(position, added);
    this.insertRows(position, parentKey, this._toNodeSet(position, added));
    this._remove(this._maxCount, this._rows.list.length);
  }

  _remove(start: number, end: number): void {
    const removed = this._rows.list
      .slice(start, end)
      .map(({ key, data }, i) => ({ key, data, index: start + i }));
    if (removed.length === 0) return;
    const rows = this._rows;
    const wasFull = rows.list.length === this._maxCount;
    rows.list.splice(start, removed.length);
    // Rows that had to make room come again when the list is read on.
    if (start === this._maxCount) rows.isComplete = false;
    this.removeRows(removed);
    // By then the list has followed what else the tree has told.
    if (wasFull) this._queue.runChange('reading rows that have room again', () => this._fillUp(rows));
  }

  /** Has rows come for which there was no room, unless all are to be read again. */
  async _fillUp(rows: FlatRows<K, D>): Promise<void> {
    if (rows !== this._rows) return;
    const start = rows.list.length;
    try {
      await this._reader.readTo(rows, this._maxCount);
    } finally {
      const added = rows.list.slice(start);
      if (rows === this._rows && added.length > 0)
        this.insertRows(start, added[0].parent, this._toNodeSet(start, added));
    }
  }

  /** @param version the number of the change: what was read later holds it already */
  async _follow(change: TreeChange<K, D>, version: number): Promise<void> {
    const parentKey = getParentKey(change);
    const parent = this._rows.find(parentKey);
    if (parentKey !== null && !parent) return;
    if (change.operation === 'refresh') await this._reread(parent);
    if (change.operation === 'insert') await this._followInsertion(change, parent, version);
    if (change.operation === 'delete') this._followDeletion(change, parent, version);
    if (change.operation === 'update') await this._followUpdate(change);
  }

  async _reread(parent: FlatRow<K, D> | null): Promise<void> {
    if (!parent) {
      this.refresh();
      this.resetRows();
      return;
    }
    const position = this._rows.list.indexOf(parent);
    this._remove(position + 1, this._rows.findEnd(position));
    await this._insertBelow(parent);
  }

  async _followInsertion(
    { index, data: nodes }: TreeChange<K, D>,
    parent: FlatRow<K, D> | null,
    version: number,
  ): Promise<void> {
    if (parent) parent.leaf = false;
    if (!nodes || (parent && !this._isOpen(parent))) return;
    const row = toFlatRow({ ...listNodes(nodes)[0], index }, parent, version);
    if (this._rows.indexOf(row.key) >= 0) return;
    const position = this._rows.makeRoom(parent, index, version);
    if (position === null || position >= this._maxCount) return;
    this._insert(position, row.parent, [row]);
    await this._insertBelow(row);
  }

  async _followUpdate({ data: nodes }: TreeChange<K, D>): Promise<void> {
    const node = nodes && listNodes(nodes)[0];
    const row = node && this._rows.find(node.metadata.key);
    if (!row) return;
    const wasOpen = this._isOpen(row);
    Object.assign(row, { data: node.data, leaf: node.metadata.leaf, metadata: node.metadata });
    const position = this._rows.list.indexOf(row);
    this.updateRows(position, this._toNodeSet(position, [row]));
    if (this._isOpen(row) !== wasOpen) await this._reread(row);
  }

  _followDeletion(
    { index, data: nodes }: TreeChange<K, D>,
    parent: FlatRow<K, D> | null,
    version: number,
  ): void {
    // The source needn't tell which one has gone, only where it stood.
    const position = nodes
      ? this._rows.indexOf(nodes.getMetadata(nodes.getStart()).key)
      : this._rows.findChild(parent, index, version);
    const row = this._rows.list[position];
    if (row && row.version < version) this._remove(position, this._rows.findEnd(position));
    this._rows.closeGap(parent, index, version);
  }
}
// Apart from the class, so that nothing here holds the source.
function followChange<K, D>(source: FlatTreeSource<K, D>, change: TreeChange<K, D>): void {
  const version = ++source._reader.version;
  source._queue.runChange('following a change of the tree', () => source._follow(change, version));
}

ZqObject.createSubclass(FlatTreeSource, DataSource, 'zq.FlatTreeSource');
