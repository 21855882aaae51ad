import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import { KeyUtils } from 'zqs/zqcore-base';
import { type DataProvider, readBlocks, type TreeDataProvider, toItems } from 'zqs/zqdataprovider';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import type { DataProviderConfig } from './provider-config';

/** The rows of one level and their keys. In a tree both lists hold nodes. */
export interface FetchedData {
  data: unknown[];
  keys: unknown[];
  /** Whether some could not be read. */
  isIncomplete?: boolean;
}

/** A row of a tree or its key. Without children, those have not been fetched. */
export interface TreeNode {
  value: unknown;
  children?: unknown[];
}

type ExpandedKeys = DataProviderConfig['expandedKeySet'];

interface FetchedNode {
  data: TreeNode;
  key: TreeNode;
  /** Nothing on the first level, whose depth is 0. */
  parent?: FetchedNode;
  depth: number;
}

/** Whether a row lies somewhere below another of the same key, as in data that lead back to themselves. */
function isBelowItself(key: unknown, parent?: FetchedNode): boolean {
  for (let node = parent; node; node = node.parent) if (KeyUtils.equals(node.key.value, key)) return true;
  return false;
}

export function isTreeProvider(provider: DataProvider): provider is TreeDataProvider {
  return DataProviderFeatureChecker.isTreeDataProvider(provider);
}

/** Gives the rows of some keys, in a tree from all levels. */
export function findRows(
  { data, keys }: FetchedData,
  wanted: ReadonlySet<unknown>,
  isTree: boolean,
  rows = new Set<unknown>(),
): Set<unknown> {
  if (wanted.size === 0) return rows;
  for (const [i, entry] of data.entries()) {
    const row = isTree ? (entry as TreeNode) : { value: entry };
    const key = isTree ? (keys[i] as TreeNode) : { value: keys[i] };
    if (wanted.has(key.value)) rows.add(row.value);
    if (row.children && key.children) {
      findRows({ data: row.children, keys: key.children }, wanted, isTree, rows);
    }
  }
  return rows;
}

/** Fetches the rows of a data provider. In a tree it goes down to where nothing is expanded any more. */
export class ProviderRows {
  /** By key, the nodes of a tree that were fetched. */
  readonly #nodes = new ZqMap<unknown, FetchedNode>();

  constructor(
    private readonly provider: DataProvider,
    private readonly maxDepth = Number.POSITIVE_INFINITY,
  ) {}

  fetchAll(expandedKeys: ExpandedKeys): Promise<FetchedData> {
    return this.#fetchLevel(this.provider, undefined, expandedKeys);
  }

  /** Whether the children of a node were fetched. */
  hasChildren(key: unknown): boolean {
    return this.#nodes.get(key)?.key.children !== undefined;
  }

  /** Fetches the children of a node, unless they are there. From then on they belong to the rows. */
  async fetchChildren(key: unknown, expandedKeys: ExpandedKeys): Promise<FetchedData> {
    const parent = this.#nodes.get(key);
    if (parent?.data.children && parent.key.children) {
      return { data: parent.data.children, keys: parent.key.children };
    }
    const children = isTreeProvider(this.provider) && this.provider.getChildDataProvider(key);
    if (!children) return { data: [], keys: [] };
    const level = await this.#fetchLevel(children, parent, expandedKeys);
    if (parent) {
      parent.data.children = level.data;
      parent.key.children = level.keys;
    }
    return level;
  }

  /** Fetches the children of those nodes that are expanded. One that fails costs only its own. */
  async fetchExpanded(keys: readonly unknown[], expandedKeys: ExpandedKeys): Promise<void> {
    const expanded = keys.filter((key) => expandedKeys?.has(key));
    const fetchOrLog = async (key: unknown) => {
      try {
        await this.fetchChildren(key, expandedKeys);
      } catch (error) {
        Logger.error('The children of %o could not be fetched: %o', key, error);
      }
    };
    await Promise.all(expanded.map(fetchOrLog));
  }

  async #fetchLevel(
    provider: DataProvider,
    parent: FetchedNode | undefined,
    expandedKeys: ExpandedKeys,
  ): Promise<FetchedData> {
    const level: FetchedData = { data: [], keys: [] };
    for await (const block of readBlocks(provider.fetchFirst({ size: -1 }))) {
      for (const { data, metadata } of toItems(block)) {
        level.data.push(data);
        level.keys.push(metadata.key);
      }
    }
    if (!isTreeProvider(this.provider)) return level;
    const nodes = level.keys.map((key, i) => this.#addNode(level.data[i], key, parent));
    const parents = nodes.filter(({ data, depth }) => !data.children && depth < this.maxDepth);
    await this.fetchExpanded(
      parents.map(({ key }) => key.value),
      expandedKeys,
    );
    return { data: nodes.map(({ data }) => data), keys: nodes.map(({ key }) => key) };
  }

  #addNode(data: unknown, key: unknown, parent?: FetchedNode): FetchedNode {
    const depth = (parent?.depth ?? -1) + 1;
    const node: FetchedNode = { data: { value: data }, key: { value: key }, parent, depth };
    if (isBelowItself(key, parent)) {
      Logger.error('The row %o lies below itself, so it has no children there.', key);
      node.data.children = [];
      node.key.children = [];
    } else {
      this.#nodes.set(key, node);
    }
    return node;
  }
}
