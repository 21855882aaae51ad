import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { registerModules } from 'zqs/zqloader';
import type { Callbacks } from '../../grid/callbacks';
import { DataSource } from '../../grid/data-source';

// Components that get a tree source load its adapter.
registerModules({ 'zqs/zqtreedataprovideradapter': () => import('../adapters/zqtreedataprovideradapter') });

export interface NodeMetadata<K = unknown> {
  key: K;
  /** Whether it has no children. */
  leaf: boolean;
  depth?: number;
  [field: string]: unknown;
}

/** Nodes with the same parent, or some of them. They are numbered as the parent's children are. */
export interface NodeSet<K = unknown, D = unknown> {
  /** Null at the top level. */
  getParent(): K | null;
  getStart(): number;
  getCount(): number;
  getData(index: number): D;
  getMetadata(index: number): NodeMetadata<K>;
  /** The children of a node when they are at hand. */
  getChildNodeSet?(index: number): NodeSet<K, D> | null;
}

export interface NodeRange {
  start: number;
  /** -1 for all from the start on. */
  count: number;
}

export interface TreeSortOrder {
  key: string;
  /** "none" drops the order. */
  direction: 'ascending' | 'descending' | 'none';
  axis?: 'row' | 'column';
}

/** What a "change" event tells of one node. */
export interface TreeChange<K = unknown, D = unknown> {
  source: unknown;
  operation: 'insert' | 'delete' | 'update' | 'refresh';
  /** The position among the parent's children. */
  index: number;
  /** The keys of all nodes above, the topmost first; or the parent's alone. */
  parent: K[] | K | null;
  /** Begins with the node; absent for a refresh. */
  data?: NodeSet<K, D>;
}

export interface TreeNode<K, D> {
  data: D;
  metadata: NodeMetadata<K>;
}

/** A node with its position among its siblings. */
export interface PlacedNode<K = unknown, D = unknown> extends TreeNode<K, D> {
  index: number;
}

export function listNodes<K, D>(nodes: NodeSet<K, D>): PlacedNode<K, D>[] {
  return Array.from({ length: nodes.getCount() }, (_, i) => {
    const index = nodes.getStart() + i;
    return { data: nodes.getData(index), metadata: nodes.getMetadata(index), index };
  });
}

/** Nodes that are at hand. */
export class HeldNodes<K = unknown, D = unknown> implements NodeSet<K, D> {
  constructor(
    private readonly parent: K | null,
    private readonly start: number,
    private readonly nodes: TreeNode<K, D>[],
  ) {}

  getParent(): K | null {
    return this.parent;
  }

  getStart(): number {
    return this.start;
  }

  getCount(): number {
    return this.nodes.length;
  }

  getData(index: number): D {
    return this.nodes[index - this.start].data;
  }

  getMetadata(index: number): NodeMetadata<K> {
    return this.nodes[index - this.start].metadata;
  }
}

/** The key of the node above the changed one; null at the top level. */
export function getParentKey<K>({ parent }: Pick<TreeChange<K>, 'parent'>): K | null {
  return Array.isArray(parent) ? ((parent.at(-1) as K | undefined) ?? null) : parent;
}

/** The older way to feed nodes to a tree. It calls back with node sets, and tells of changes by the event "change". */
export abstract class TreeDataSource<K = unknown, D = unknown> extends DataSource {
  /** The number of a node's children, or of all at the top level for null; -1 as long as it isn't known. */
  abstract getChildCount(parentKey: K | null): number;
  abstract fetchChildren(
    parentKey: K | null,
    range?: NodeRange | null,
    callbacks?: Callbacks | null,
    options?: object,
  ): void;
  /** Fetches the children of a node with all that is below them. */
  abstract fetchDescendants(parentKey: K | null, callbacks?: Callbacks | null, options?: object): void;
  /** Sorts the children of every node. */
  abstract sort(criteria: TreeSortOrder, callbacks?: Callbacks | null): void;
  /** "full" for "sort" when the source can sort. */
  abstract getCapability(feature: string): string | null;

  /** Ends what the source has begun elsewhere. */
  Destroy?(): void;

  _announce(change: Omit<TreeChange<K, D>, 'source'>): void {
    this.handleEvent('change', { source: this, ...change });
  }
}
ZqObject.createSubclass(TreeDataSource, DataSource, 'zq.TreeDataSource');

registerLegacyNamespaceProp('TreeDataSource', TreeDataSource);
