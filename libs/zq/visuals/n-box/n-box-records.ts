import type { NBoxValue } from './n-box-options';

/** The id of a group, or the attributes that its nodes have in common, with their values. */
export type GroupKey = string | Record<string, unknown>;

/** What there is to know of the symbol of a node. */
export interface MarkerRecord {
  shape: string | null;
  color: string | null;
}

export interface NodeRecord {
  selected: boolean;
  tooltip: string | null;
  color: string;
  indicatorColor: string;
  label?: string;
  secondaryLabel?: string;
  icon: MarkerRecord | null;
  indicatorIcon: MarkerRecord | null;
}

/** A group as it is drawn. */
export interface GroupNodeRecord {
  selected: boolean;
  color: string;
  indicatorColor: string | null;
  tooltip: string | null;
  size: number;
  /** The symbol that all nodes of the group share. */
  indicatorIcon: MarkerRecord | null;
}

export interface CellRecord {
  label: string | null;
  /** The colour of the cell. */
  background: string | null;
  getNodeCount(): number;
  rowValue: NBoxValue;
  columnValue: NBoxValue;
  cellIndex: number;
}

/** The open list of a group. */
export interface DialogRecord {
  label: string;
  getNodeCount(): number;
  /** By attribute, what the nodes of the group have in common. */
  groupInfo: Record<string, string>;
}
