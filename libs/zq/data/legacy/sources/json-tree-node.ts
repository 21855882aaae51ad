import { Assert } from 'zqs/zqcore-base';
import { compareKeys } from '../item-order';
import type { NodeMetadata, NodeSet, TreeSortOrder } from './tree-data-source';

type Attributes = Record<string, unknown>;

/** A node as an application gives it. Its attributes stand in a record of their own, or beside its children. */
export interface JsonNode {
  id?: unknown;
  attr?: Attributes;
  children?: JsonNode[];
  [attribute: string]: unknown;
}

/** A node of the source's own: neither its order nor what a page writes into it reaches the application's records. */
export class JsonTreeNode {
  readonly #record: JsonNode;
  children?: JsonTreeNode[];
  /** Set once the node has been fetched. */
  leaf?: boolean;

  constructor(
    node: JsonNode,
    public parent: JsonTreeNode | null,
  ) {
    this.#record = { ...node, ...(node.attr && { attr: { ...node.attr } }) };
    this.children = node.children?.map((child) => new JsonTreeNode(child, this));
  }

  get data(): unknown {
    return this.#record.attr ?? this.#record;
  }

  /** An id that is empty or 0 counts only where the attributes have none. */
  get key(): unknown {
    const { id, attr } = this.#record;
    return id || (attr?.id ?? id);
  }

  /** By each of them the node can be found. */
  get ids(): unknown[] {
    return [this.key, this.#record.attr?.id].filter((id) => id != null);
  }

  get metadata(): NodeMetadata {
    return { key: this.key, leaf: this.leaf ?? !this.children?.length, depth: this.depth };
  }

  /** 0 at the top level, whose parent is the root. */
  get depth(): number {
    return this.parent ? this.parent.depth + 1 : -1;
  }

  /** The keys of the nodes above, the topmost first. */
  get path(): unknown[] {
    return this.parent?.parent ? [...this.parent.path, this.parent.key] : [];
  }

  isWithin(node: JsonTreeNode): boolean {
    return this === node || Boolean(this.parent?.isWithin(node));
  }

  /** Sorts all levels below. A direction that is none leaves them as they are. */
  sort(order: TreeSortOrder): void {
    if (order.direction === 'ascending') this.children?.sort((a, b) => a.#compare(b, order.key));
    if (order.direction === 'descending') this.children?.sort((a, b) => b.#compare(a, order.key));
    for (const child of this.children ?? []) child.sort(order);
  }

  /** Only a value that both nodes have among their attributes is taken from there. */
  #compare(other: JsonTreeNode, name: string): number {
    const [record1, record2] = [this.#record, other.#record];
    const [value1, value2] = [record1.attr?.[name], record2.attr?.[name]];
    if (value1 != null && value2 != null) return compareKeys(value1, value2);
    return compareKeys(record1[name], record2[name]);
  }
}

/** Children of one node, from a position on. */
export class JsonNodeSet implements NodeSet {
  constructor(
    private readonly nodes: JsonTreeNode[],
    private readonly parentKey: unknown,
    private readonly start = 0,
  ) {}

  getParent(): unknown {
    return this.parentKey;
  }

  getStart(): number {
    return this.start;
  }

  getCount(): number {
    return this.nodes.length;
  }

  getData(index: number): unknown {
    return this.#getNode(index).data;
  }

  getMetadata(index: number): NodeMetadata {
    return this.#getNode(index).metadata;
  }

  getChildNodeSet(index: number): JsonNodeSet | null {
    const { children, key } = this.#getNode(index);
    return children?.length ? new JsonNodeSet(children, key) : null;
  }

  #getNode(index: number): JsonTreeNode {
    const node = this.nodes[index - this.start];
    Assert.assert(node, 'index out of bounds');
    return node;
  }
}
