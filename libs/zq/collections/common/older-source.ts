/**
 * Tells older data sources from other data, and gives them the form of data providers. They belong to modules that may be
 * absent: then nothing is one of them.
 */
import zq from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import { loadModule } from 'zqs/zqloader';

const TREE_ADAPTER = 'zqs/zqtreedataprovideradapter';

/** It listens to its source until it is destroyed. */
export type OlderSourceAdapter = DataProvider & { destroy(): void };

const isInstance = (data: unknown, className: string) =>
  Boolean(zq[className] && data instanceof zq[className]);

export const isOlderTable = (data: unknown) => isInstance(data, 'TableDataSource');

/** Whether the rows of an older table are those of an array. */
export const isOlderArray = (data: unknown) => isInstance(data, 'ArrayTableDataSource');

export const isOlderSource = (data: unknown) => isOlderTable(data) || isInstance(data, 'TreeDataSource');

export function adaptOlderTable(source: unknown): OlderSourceAdapter {
  return new zq.TableDataSourceAdapter(source);
}

/** The adapter of trees loads with the first one. */
export async function adaptOlderTree(source: unknown): Promise<OlderSourceAdapter> {
  type Adapter = new (source: unknown) => OlderSourceAdapter;
  const { default: TreeAdapter } = await loadModule<{ default: Adapter }>(TREE_ADAPTER);
  return new TreeAdapter(source);
}
