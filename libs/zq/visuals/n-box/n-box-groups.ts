import { KeyUtils } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { NBoxNode, NBoxOptions } from './n-box-options';

/** Holds all small groups together, and is their id. */
export const OTHER_ID = 'other';

/** By which nodes belong together if they name no group themselves. */
const DEFAULT_ATTRIBUTES = ['color', 'indicatorColor'];

/** Nodes that are drawn as one. */
export interface NodeGroup {
  id: string;
  /** Positions in the list of nodes. */
  nodeIndices: number[];
  /** The index of the cell that holds the group; nothing for one across cells. */
  cell?: number;
  otherNode?: boolean;
}

export type GroupMap = ReadonlyMap<string, NodeGroup>;

/** By cell index. Groups across cells are all under null. */
export type CellGroups = ReadonlyMap<number | null, GroupMap>;

const WHOLE_NUMBER = /^(?:0|[1-9]\d*)$/;

/** Puts whole numbers first, from the lowest on. All else stays in its order. */
export function orderByText<T>(items: Iterable<T>, getText: (item: T) => string): T[] {
  const [numbers, others]: [T[], T[]] = [[], []];
  for (const item of items) (WHOLE_NUMBER.test(getText(item)) ? numbers : others).push(item);
  const collator = (a: string, b: string) => a.length - b.length || (a < b ? -1 : Number(a > b));
  return [...numbers.sort((a, b) => collator(getText(a), getText(b))), ...others];
}

function readAttribute(node: NBoxNode, name: string): string {
  const value = Object.hasOwn(node, name) ? (node as unknown as Record<string, unknown>)[name] : null;
  return value == null ? '' : String(value);
}

/** The name that a node gives its group, which may be a number in the data. */
function getOwnGroup({ groupCategory }: NBoxNode): string | null | undefined {
  return typeof groupCategory === 'number' ? String(groupCategory) : groupCategory;
}

/** Such as "color:red;indicatorColor:blue". An attribute without a value stands there by its name alone. */
export function getNodeGroupId(node: NBoxNode, attributes?: readonly string[] | null): string {
  const ownGroup = getOwnGroup(node);
  if (ownGroup) return ownGroup;
  const parts = (attributes ?? DEFAULT_ATTRIBUTES).map((name) => {
    const value = readAttribute(node, name);
    return value ? `${name}:${value}` : name;
  });
  return parts.join(';');
}

/**
 * Folds small groups into one.
 * @param limit how many nodes a group must have to stand by itself
 */
export function _processOtherThreshold(groups: GroupMap, limit: number): GroupMap {
  if (limit <= 1) return groups;
  const all = [...groups.values()];
  if (!all.some(({ nodeIndices }) => nodeIndices.length < limit)) return groups;
  // A group that happens to have the same id would be lost otherwise.
  const isFolded = ({ id, nodeIndices }: NodeGroup) => nodeIndices.length < limit || id === OTHER_ID;
  const nodeIndices = all.filter(isFolded).flatMap((group) => group.nodeIndices);
  const remaining = all.filter((group) => !isFolded(group));
  const other: NodeGroup = { id: OTHER_ID, nodeIndices, otherNode: true, cell: all[0].cell };
  return new Map([...remaining, other].map((group) => [group.id, group]));
}

/** @param cellIndexes of each node; those with -1 are in no group */
export function groupNodes(
  nodes: readonly NBoxNode[],
  cellIndexes: readonly number[],
  {
    groupBehavior,
    groupAttributes,
    otherThreshold,
  }: Pick<NBoxOptions, 'groupBehavior' | 'groupAttributes' | 'otherThreshold'>,
): CellGroups {
  const cells = new Map<number | null, Map<string, NodeGroup>>();
  nodes.forEach((node, i) => {
    if (cellIndexes[i] < 0) return;
    const cell = groupBehavior === 'withinCell' ? cellIndexes[i] : undefined;
    const groups = cells.get(cell ?? null) ?? new Map<string, NodeGroup>();
    cells.set(cell ?? null, groups);
    const id = getNodeGroupId(node, groupAttributes);
    const group = groups.get(id);
    if (group) group.nodeIndices.push(i);
    else groups.set(id, { id, nodeIndices: [i], cell });
  });
  const indexes = [...cells.keys()].sort((a, b) => (a ?? 0) - (b ?? 0));
  return new Map(
    indexes.map((index) => {
      const groups = orderByText(cells.get(index)!, ([id]) => id);
      return [index, _processOtherThreshold(new Map(groups), otherThreshold * nodes.length)];
    }),
  );
}

/** The id of what is drawn for a group. Those within cells have the cell index before theirs. */
export function getCategoryNodeId({ id, cell }: NodeGroup): string {
  return cell === undefined ? id : `${cell}:${id}`;
}

/** What a selection knows a drawn group by. A node may be called the same. */
export function getSelectionId(group: NodeGroup): object {
  return { group: getCategoryNodeId(group) };
}

/** Nothing for an id that no group has. */
export function getCategoryNode(cells: CellGroups, id: string): NodeGroup | null {
  const acrossCells = cells.get(null);
  if (acrossCells) return acrossCells.get(id) ?? null;
  const end = id.indexOf(':');
  return end < 0 ? null : (cells.get(Number(id.slice(0, end)))?.get(id.slice(end + 1)) ?? null);
}

/** The categories that all nodes of a group have. */
export function getSharedCategories(members: readonly NBoxNode[]): string[] {
  let shared = members[0]?.categories ?? [];
  for (const { categories } of members.slice(1)) {
    if (shared.length === 0) break;
    shared = shared.filter((category) => categories?.includes(category));
  }
  return [...shared];
}

/**
 * What people read of a group: the name that its nodes give it, else what they have in common.
 * @param labels in place of some values
 */
export function getCategoryNodeLabels(
  members: readonly NBoxNode[],
  attributes?: readonly string[] | null,
  labels?: Record<string, string> | null,
): string[] {
  const [first] = members;
  if (!first) return [];
  const ownGroup = getOwnGroup(first);
  if (ownGroup) return [ownGroup];
  const shared = getSharedCategories(members);
  const values = (attributes ?? DEFAULT_ATTRIBUTES).map((name) => readAttribute(first, name)).filter(Boolean);
  const groupCategories = shared.length > 0 ? shared : values;
  return groupCategories.map((text) => (labels && Object.hasOwn(labels, text) && labels[text]) || text);
}

/** The value that all nodes of a group have; nothing where they differ or the first one has none. */
export function findCommonValue<K extends 'color' | 'indicatorColor' | 'indicatorIcon'>(
  members: readonly NBoxNode[],
  name: K,
): NonNullable<NBoxNode[K]> | null {
  const value = members[0]?.[name];
  return value && members.every((node) => KeyUtils.equals(node[name], value)) ? value : null;
}

type GetId = (nodeIndex: number) => unknown;

/** Whether all nodes of a group are selected. */
export function isGroupSelected(
  { nodeIndices }: NodeGroup,
  selection: readonly unknown[] | null | undefined,
  getId: GetId,
): boolean {
  if (!selection) return false;
  const selected = new ZqSet(selection);
  return nodeIndices.every((index) => selected.has(getId(index)));
}

/**
 * The selection in terms of what is drawn: a group in place of its nodes, if it has all of them.
 * @param groups without the one whose nodes are listed, since those are selected one by one
 */
export function selectGroups(
  selection: readonly unknown[],
  groups: readonly NodeGroup[],
  getId: GetId,
): unknown[] {
  const selected = new ZqSet(selection);
  const isWhole = ({ nodeIndices }: NodeGroup) =>
    nodeIndices.length > 0 && nodeIndices.every((index) => selected.has(getId(index)));
  const whole = groups.filter(isWhole);
  const replaced = new ZqSet(whole.flatMap(({ nodeIndices }) => nodeIndices.map(getId)));
  return [...selection.filter((id) => !replaced.has(id)), ...whole.map(getSelectionId)];
}

/** The way back: the nodes of selected groups in place of those, each id once. */
export function selectMembers(
  ids: readonly unknown[],
  groups: readonly NodeGroup[],
  getId: GetId,
): unknown[] {
  const groupsById = new ZqMap<unknown, NodeGroup>(groups.map((group) => [getSelectionId(group), group]));
  const members = ids.flatMap((id) => groupsById.get(id)?.nodeIndices.map(getId) ?? [id]);
  return orderByText(new ZqSet(members), String);
}
