import { listNodes, type NodeSet, type PlacedNode, type TreeDataSource } from './tree-data-source';
import type { FlatRow, FlatRows } from './tree-rows';

/** Reads the nodes of a tree as rows, in the order in which a list shows them. */
export class FlatTreeReader<K, D> {
  /** How many changes the tree has told. */
  version = 0;

  /** @param isOpen tells whether the rows below one belong to the list */
  constructor(
    private readonly tree: TreeDataSource<K, D>,
    private readonly isOpen: (row: FlatRow<K, D>) => boolean,
    private readonly fetchSize: number,
  ) {}

  /** Reads on until there are a number of rows, or no more follow. */
  async readTo(rows: FlatRows<K, D>, count: number): Promise<void> {
    while (rows.list.length < count && !rows.isComplete) {
      const block = await this.#readNext(rows);
      // What is below an open row comes before the rows behind it.
      const end = block.findIndex(this.isOpen) + 1 || block.length;
      rows.insert(rows.list.length, block.slice(0, Math.min(end, count - rows.list.length)));
      rows.isComplete = block.length === 0;
    }
  }

  /** Reads what is below a row, or the whole tree: no more rows than there is room for. */
  async readBelow(parent: FlatRow<K, D> | null, room: number): Promise<FlatRow<K, D>[]> {
    let rows: FlatRow<K, D>[] = [];
    for (const row of await this.#readChildren(parent, 0, room)) {
      if (rows.length >= room) break;
      rows.push(row);
      if (this.isOpen(row)) rows = rows.concat(await this.readBelow(row, room - rows.length));
    }
    return rows;
  }

  /** Empty at the end of the tree. */
  async #readNext(rows: FlatRows<K, D>): Promise<FlatRow<K, D>[]> {
    const last = rows.list.at(-1) ?? null;
    let parent = last && !this.isOpen(last) ? rows.find(last.parent) : last;
    let start = last && parent !== last ? last.index + 1 : 0;
    for (;;) {
      const block = await this.#readChildren(parent, start, this.fetchSize);
      if (block.length > 0 || !parent) return block;
      start = parent.index + 1;
      parent = rows.find(parent.parent);
    }
  }

  async #readChildren(parent: FlatRow<K, D> | null, start: number, most: number): Promise<FlatRow<K, D>[]> {
    const parentKey = parent?.key ?? null;
    const total = this.tree.getChildCount(parentKey);
    const count = total < 0 ? most : Math.min(total - start, most);
    if (count <= 0) return [];
    const nodes = await new Promise<NodeSet<K, D>>((success, error) =>
      this.tree.fetchChildren(parentKey, { start, count }, { success, error }),
    );
    // A source may give a level as a whole.
    return listNodes(nodes)
      .filter(({ index }) => index >= start && index < start + count)
      .map((node) => toFlatRow(node, parent, this.version));
  }
}

/** @param version how many changes the tree had told by then */
export function toFlatRow<K, D>(
  { data, metadata, index }: PlacedNode<K, D>,
  parent: FlatRow<K, D> | null,
  version: number,
): FlatRow<K, D> {
  const { key, leaf } = metadata;
  const place = { parent: parent?.key ?? null, depth: (parent?.depth ?? 0) + 1, index };
  return { data, key, leaf, ...place, version, metadata };
}
