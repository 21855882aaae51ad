import ZqMap from 'zqs/zqmap';
import { type CellCounts, countNodes, makeHiddenTest } from './n-box-filters';
import { NBoxGrid } from './n-box-grid';
import {
  type CellGroups,
  getCategoryNode,
  getCategoryNodeLabels,
  groupNodes,
  type NodeGroup,
} from './n-box-groups';
import type { NBoxNode, NBoxOptions } from './n-box-options';

const NO_GROUPS: CellGroups = new Map();

/**
 * One set of options, with what follows from them. A render works with one of its own, so that an animation still knows
 * what was there before.
 */
export class NBoxData {
  readonly grid: NBoxGrid;
  readonly nodes: readonly NBoxNode[];
  /** By node the index of its cell. -1 for nodes that can't be seen, since they are hidden or in no cell. */
  readonly cellIndexes: readonly number[];
  readonly groups: CellGroups;
  /** A node that names no row or no column there is; nothing where all have a place. */
  readonly lostNode?: NBoxNode;
  #counts?: CellCounts;
  #cellMembers?: number[][];
  #nodeIndexes?: ZqMap<unknown, number>;

  constructor(readonly options: NBoxOptions) {
    this.grid = new NBoxGrid(options);
    this.nodes = options.nodes ?? [];
    const isHidden = makeHiddenTest(options);
    const places = this.nodes.map((node) => this.grid.getCellIndex(node));
    this.lostNode = this.nodes[places.indexOf(-1)];
    this.cellIndexes = places.map((cellIndex, i) => (isHidden(this.nodes[i]) ? -1 : cellIndex));
    this.groups = this.getGrouping() ? groupNodes(this.nodes, this.cellIndexes, options) : NO_GROUPS;
  }

  /** Whether nodes are drawn in groups. */
  getGrouping(): boolean {
    const { groupBehavior, cellContent } = this.options;
    const isGrouping = groupBehavior === 'withinCell' || groupBehavior === 'acrossCells';
    return isGrouping && cellContent !== 'counts';
  }

  getNodeId(nodeIndex: number): unknown {
    return this.nodes[nodeIndex].id ?? nodeIndex;
  }

  /** -1 for an id that no node has. */
  getNodeIndex(id: unknown): number {
    this.#nodeIndexes ??= new ZqMap(this.nodes.map((_, i) => [this.getNodeId(i), i]));
    return this.#nodeIndexes.get(id) ?? -1;
  }

  /** By cell, the places in the list of the nodes that can be seen there. */
  getCellMembers(): readonly (readonly number[])[] {
    this.#cellMembers ??= this.#findCellMembers();
    return this.#cellMembers;
  }

  getCounts(): CellCounts {
    const { length } = this.grid.cells;
    this.#counts ??= countNodes(this.nodes, this.cellIndexes, length, this.options);
    return this.#counts;
  }

  /** Has the highlighted nodes counted anew. */
  setHighlightedCategories(categories: string[]): void {
    this.options.highlightedCategories = categories;
    this.#counts = undefined;
  }

  /** By cell, and there in their order. */
  getGroups(): NodeGroup[] {
    return [...this.groups.values()].flatMap((groups) => [...groups.values()]);
  }

  /** The group of a drawn one's id; nothing where there is none. */
  getCategoryNode(id: string): NodeGroup | null {
    return getCategoryNode(this.groups, id);
  }

  /** The group whose nodes are listed. */
  getDrawerGroup(): NodeGroup | null {
    const { _drawer: drawer } = this.options;
    return drawer ? this.getCategoryNode(drawer.id) : null;
  }

  getMembers({ nodeIndices }: NodeGroup): NBoxNode[] {
    return nodeIndices.map((index) => this.nodes[index]);
  }

  getGroupLabel(group: NodeGroup): string {
    const { translations, groupAttributes, _groupLabels } = this.options;
    if (group.otherNode) return translations?.labelOther ?? '';
    return getCategoryNodeLabels(this.getMembers(group), groupAttributes, _groupLabels).join(', ');
  }

  #findCellMembers(): number[][] {
    const members = this.grid.cells.map((): number[] => []);
    this.cellIndexes.forEach((cellIndex, i) => {
      if (cellIndex >= 0) members[cellIndex].push(i);
    });
    return members;
  }
}
