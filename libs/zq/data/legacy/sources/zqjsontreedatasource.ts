import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import type { Callbacks } from '../../grid/callbacks';
import { type JsonNode, JsonNodeSet, JsonTreeNode } from './json-tree-node';
import { type NodeRange, TreeDataSource, type TreeSortOrder } from './tree-data-source';

export type { JsonNode } from './json-tree-node';

/** Where a moved node goes: next to another one, or to the end of its children. */
export type MovePosition = 'before' | 'after' | 'inside';

/** Feeds a tree with nested records. */
export class JsonTreeDataSource extends TreeDataSource {
  declare _root: JsonTreeNode;
  declare _nodes: Map<unknown, JsonTreeNode>;

  /** @param data the nodes of the top level, or one node above them, which isn't shown */
  constructor(data: JsonNode | JsonNode[]) {
    super(data);
  }

  override Init(data: JsonNode | JsonNode[]): void {
    super.Init();
    this._root = new JsonTreeNode(Array.isArray(data) ? { children: data } : data, null);
    this._nodes = new ZqMap();
    this._enter(this._root);
  }

  override getChildCount(parentKey: unknown): number {
    return this._getChildren(parentKey).length;
  }

  override fetchChildren(parentKey: unknown, range?: NodeRange | null, callbacks?: Callbacks | null): void {
    const { start = 0, count = -1 } = range ?? {};
    const children = this._getChildren(parentKey).slice(start, count < 0 ? undefined : start + count);
    for (const child of children) child.leaf = !child.children;
    callbacks?.success?.(new JsonNodeSet(children, parentKey ?? null, start));
  }

  /** Gives the children only: each leads to those below it. */
  override fetchDescendants(parentKey: unknown, callbacks?: Callbacks | null): void {
    this.fetchChildren(parentKey, null, callbacks);
  }

  override sort(criteria: TreeSortOrder, callbacks?: Callbacks | null): void {
    this._root.sort(criteria);
    callbacks?.success?.();
  }

  override getCapability(feature: string): string | null {
    return feature === 'sort' || feature === 'move' ? 'full' : null;
  }

  /** Moves a node with all that is below it. Without another node it goes to the end of the top level. */
  move(key: unknown, referenceKey: unknown, position: MovePosition, callbacks?: Callbacks | null): void {
    const node = this._nodes.get(key);
    const reference = referenceKey == null ? this._root : this._nodes.get(referenceKey);
    if (!node || !reference || (reference.isWithin(node) && reference !== node)) {
      callbacks?.error?.(new Error('A node can only move to a place that is there, and not below itself'));
      return;
    }
    if (reference !== node) this._move(node, reference, reference === this._root ? 'inside' : position);
    callbacks?.success?.();
  }

  _move(node: JsonTreeNode, reference: JsonTreeNode, position: MovePosition): void {
    const source = node.parent as JsonTreeNode;
    const target = position === 'inside' ? reference : (reference.parent as JsonTreeNode);
    const oldIndex = source.children?.indexOf(node) as number;
    source.children?.splice(oldIndex, 1);
    this._tell('delete', node, oldIndex);

    target.children ??= [];
    const place = target.children.indexOf(reference);
    const index = position === 'inside' ? target.children.length : place + (position === 'after' ? 1 : 0);
    target.children.splice(index, 0, node);
    node.parent = target;
    source.leaf = target.leaf = undefined;
    this._tell('insert', node, index);
  }

  _tell(operation: 'insert' | 'delete', node: JsonTreeNode, index: number): void {
    const parent = node.path;
    this._announce({ operation, index, parent, data: new JsonNodeSet([node], parent.at(-1) ?? null, index) });
  }

  /** None for a key that no node has. */
  _getChildren(parentKey: unknown): JsonTreeNode[] {
    return (parentKey == null ? this._root : this._nodes.get(parentKey))?.children ?? [];
  }

  /** Where nodes share a key, the first one counts. */
  _enter(node: JsonTreeNode): void {
    for (const id of node.ids) if (!this._nodes.has(id)) this._nodes.set(id, node);
    for (const child of node.children ?? []) this._enter(child);
  }
}
ZqObject.createSubclass(JsonTreeDataSource, TreeDataSource, 'zq.JsonTreeDataSource');

registerLegacyNamespaceProp('JsonTreeDataSource', JsonTreeDataSource);

export default JsonTreeDataSource;
