import { KeyUtils } from 'zqs/zqcore-base';
import type { Crumb } from './breadcrumbs';
import { getNodeId, type TreeNodeOptions } from './tree-options';

type Records = readonly TreeNodeOptions[] | null | undefined;

/** Which part of a tree people see. */
export interface TreePlace {
  /** The node that they have gone into, or null for the whole tree. */
  id: unknown;
  record: TreeNodeOptions | null;
  /** What is above that node, the nearest first. Null as an id stands for the whole tree. */
  ancestors: readonly Crumb[];
  /** Those that nodes have because of what is above. */
  categories: readonly string[];
}

export const WHOLE_TREE: TreePlace = { id: null, record: null, ancestors: [], categories: [] };

/** The records from the top level down to the one of an id; nothing if there is none. */
export function findPath(records: Records, id: unknown): TreeNodeOptions[] | null {
  for (const record of records ?? []) {
    if (KeyUtils.equals(getNodeId(record), id)) return [record];
    const path = findPath(record.nodes, id);
    if (path) return [record, ...path];
  }
  return null;
}

/** Where a node lies in the whole tree. */
export interface NodeWay {
  /** How many levels there are above it. */
  depth: number;
  /** The ids of the nodes beside it and beside those above it. */
  beside: unknown[];
}

/** Gives nothing for a node that isn't there. */
export function findWay(records: Records, id: unknown): NodeWay | null {
  const path = findPath(records, id);
  if (!path) return null;
  const levels = [records, ...path.slice(0, -1).map(({ nodes }) => nodes)];
  const beside = levels.flatMap((level, i) => (level ?? []).filter((record) => record !== path[i]));
  return { depth: path.length - 1, beside: beside.map(getNodeId) };
}

/** What the records from the top level down give to those below them. */
function getCategories(path: readonly TreeNodeOptions[]): readonly string[] {
  const last = path.findLastIndex(({ categories }) => categories);
  const ids = path.slice(last + 1).map((record) => String(getNodeId(record)));
  return [...(path[last]?.categories ?? []), ...ids];
}

function makePlace(records: Records, path: readonly TreeNodeOptions[], labelOfAll: string): TreePlace {
  const record = path[path.length - 1];
  const above = path.slice(0, -1);
  const crumbs: Crumb[] = above.map((parent) => ({ id: getNodeId(parent), label: parent.label ?? '' }));
  // There is a way out also where no node holds all others.
  if (records && records.length > 1) crumbs.unshift({ id: null, label: labelOfAll });
  return { id: getNodeId(record), record, ancestors: crumbs.reverse(), categories: getCategories(above) };
}

/**
 * Finds the place where people want to be. When the node is gone that they were in, they are in the nearest one above it
 * that is left.
 * @param id null for the whole tree, as for a node that has never been there
 * @param before where they were
 */
export function findPlace(records: Records, id: unknown, before: TreePlace, labelOfAll: string): TreePlace {
  const isStaying = KeyUtils.equals(id, before.id);
  const ids = [id, ...(isStaying ? before.ancestors.map((ancestor) => ancestor.id) : [])];
  for (const candidate of ids) {
    const path = candidate == null ? null : findPath(records, candidate);
    if (path) return makePlace(records, path, labelOfAll);
  }
  return WHOLE_TREE;
}
