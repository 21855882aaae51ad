/*
 * Translates between locator records and the text ids of n-box parts, with one function for each
 * direction. Both share a table of the parts whose text is fixed; other texts carry the row, the
 * column, the group or the node. A node's text holds its index instead of its id, and the lookup
 * that the caller passes in converts between the two.
 */
import type { SubIdLocator } from 'zqs/zqcomponentcore';

export const ZQ_NBOX_CELL = 'zq-nbox-cell';
export const ZQ_NBOX_DIALOG = 'zq-nbox-dialog';
export const ZQ_NBOX_DIALOG_CLOSE_BUTTON = 'zq-nbox-dialog-close-button';
export const ZQ_NBOX_GROUP_NODE = 'zq-nbox-group-node';
export const ZQ_NBOX_NODE = 'zq-nbox-node';
export const ZQ_NBOX_OVERFLOW = 'zq-nbox-overflow';
export const ZQ_NBOX_TOOLTIP = 'zq-nbox-tooltip';

/** Knows the nodes by their places in the list. */
interface NodeIndex {
  getNodeIndexFromId(id: unknown): number;
  getNodeIdFromIndex(index: number): unknown;
}

/** The parts that are always called the same. */
const FIXED_PARTS = new Map([
  [ZQ_NBOX_DIALOG, 'dialog'],
  [ZQ_NBOX_DIALOG_CLOSE_BUTTON, 'dialog#closeButton'],
  [ZQ_NBOX_TOOLTIP, 'tooltip'],
]);

/** Such as "cell[High,Low]#groupNode[color:red]". Gives the `subId` itself for what is no part of an n-box. */
export function toSubId(locator: SubIdLocator, nodes: NodeIndex): string {
  const { subId, row, column, groupCategory, id } = locator;
  const cell = `cell[${row},${column}]`;
  // A group belongs to a cell only if both row and column are given; otherwise the text is just
  // "groupNode[red]".
  const isInCell = row != null && row !== '' && column != null && column !== '';
  switch (subId) {
    case ZQ_NBOX_CELL:
      return cell;
    case ZQ_NBOX_OVERFLOW:
      return `${cell}#overflow`;
    case ZQ_NBOX_GROUP_NODE:
      return `${isInCell ? `${cell}#` : ''}groupNode[${groupCategory}]`;
    case ZQ_NBOX_NODE:
      return `node[${nodes.getNodeIndexFromId(id)}]`;
    default:
      return FIXED_PARTS.get(subId) ?? subId;
  }
}

/**
 * The row ends at the first comma, so "cell[a,b,c]" gives row "a" and column "b,c". What follows
 * "#" is the part inside the cell.
 */
const CELL = /^cell\[([^,\]]*),?(.*?)\](?:#(.*))?$/;
const GROUP_NODE = /^groupNode\[(.*)\]$/;
const NODE = /^node\[(\d+)\]/;

/** An empty record for what is no part of an n-box. */
export function toLocator(subId: string, nodes: NodeIndex): Partial<SubIdLocator> {
  const [fixed] = [...FIXED_PARTS].find(([, text]) => text === subId) ?? [];
  if (fixed) return { subId: fixed };
  const [, index] = NODE.exec(subId) ?? [];
  // The index is still text here, so "0" counts as found.
  if (index) return { subId: ZQ_NBOX_NODE, id: nodes.getNodeIdFromIndex(Number(index)) };
  const [, group] = GROUP_NODE.exec(subId) ?? [];
  if (group !== undefined) return { subId: ZQ_NBOX_GROUP_NODE, groupCategory: group };
  const [, row, column, part = ''] = CELL.exec(subId) ?? [];
  if (row === undefined) return {};
  const [, groupCategory] = GROUP_NODE.exec(part) ?? [];
  if (groupCategory !== undefined) return { subId: ZQ_NBOX_GROUP_NODE, row, column, groupCategory };
  // Text after "#" that is neither a group nor "overflow" leads to the cell itself.
  return { subId: part === 'overflow' ? ZQ_NBOX_OVERFLOW : ZQ_NBOX_CELL, row, column };
}
