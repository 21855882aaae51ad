import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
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
  /** The first level is 0. */
  depth: number;
}

export function isTreeProvider(provider: DataProvider): provider is TreeDataProvider {
  return DataProviderFeatureChecker.isTreeDataProvider(provider);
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
    return this.#fetchLevel(this.provider, 0, expandedKeys);
  }

  /** Fetches the children of a node, unless they are there. From then on they belong to the rows. */
  async fetchChildren(key: unknown, expandedKeys: ExpandedKeys): Promise<FetchedData> {
    const parent = this.#nodes.get(key);
    if (parent?.data.children && parent.key.children) {
      return { data: parent.data.children, keys: parent.key.children };
    }
    const children = isTreeProvider(this.provider) && this.provider.getChildDataProvider(key);
    if (!children) return { data: [], keys: [] };
    const level = await this.#fetchLevel(children, (parent?.depth ?? -1) + 1, expandedKeys);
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

  async #fetchLevel(provider: DataProvider, depth: number, expandedKeys: ExpandedKeys): Promise<FetchedData> {
    const level: FetchedData = { data: [], keys: [] };
    for await (const block of readBlocks(provider.fetchFirst({ size: -1 }))) {
      for (const { data, metadata } of toItems(block)) {
        level.data.push(data);
        level.keys.push(metadata.key);
      }
    }
    if (!isTreeProvider(this.provider)) return level;
    const nodes = level.keys.map((key, i) => this.#addNode(level.data[i], key, depth));
    if (depth < this.maxDepth) await this.fetchExpanded(level.keys, expandedKeys);
    return { data: nodes.map(({ data }) => data), keys: nodes.map(({ key }) => key) };
  }

  #addNode(data: unknown, key: unknown, depth: number): FetchedNode {
    const node = { data: { value: data }, key: { value: key }, depth };
    this.#nodes.set(key, node);
    return node;
  }
}
