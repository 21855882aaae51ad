import type { LumoNBoxCategoryNode } from './n-box-category-node';
import type { LumoNBoxCell } from './n-box-cell';
import type { NBoxData } from './n-box-data';
import type { LumoNBoxDrawer } from './n-box-drawer';
import { getNodeGroupId } from './n-box-groups';
import type { LumoNBoxNode } from './n-box-node';
import type { NodeList } from './n-box-node-list';

/** What a render has drawn, and from what data. */
export class NBoxDrawing {
  /** By cell index. */
  readonly cells: LumoNBoxCell[] = [];
  /** By the place of the node in the data. Not all have room, and some are only drawn when a list is scrolled to them. */
  readonly nodes = new Map<number, LumoNBoxNode>();
  /** By the ids that lists have too. */
  readonly categoryNodes = new Map<string, LumoNBoxCategoryNode>();
  drawer: LumoNBoxDrawer | null = null;
  /** The nodes of the drawer or of the maximized cell. */
  list: NodeList | null = null;

  constructor(readonly data: NBoxData) {}

  /** A node that has room, also where a list must be scrolled to it. */
  findNode(nodeIndex: number): LumoNBoxNode | null {
    if (!this.nodes.has(nodeIndex)) this.list?.drawNode(nodeIndex);
    return this.nodes.get(nodeIndex) ?? null;
  }

  /** The cells that show what they hold. */
  getOpenCells(): LumoNBoxCell[] {
    return this.cells.filter(({ cellIndex }) => !this.data.grid.isCellMinimized(cellIndex));
  }

  /** What can be selected, in its order. */
  getItems(): (LumoNBoxNode | LumoNBoxCategoryNode)[] {
    return [...this.nodes.values(), ...this.categoryNodes.values()];
  }

  /** Whether the cells have the same sizes as in another drawing, and the nodes the same groups. */
  isArrangedAs({ data }: NBoxDrawing): boolean {
    return this.#isMaximizeEqual(data) && this.#isGroupingEqual(data);
  }

  #isMaximizeEqual({ grid }: NBoxData): boolean {
    const { maximizedRow, maximizedColumn } = this.data.grid;
    return maximizedRow === grid.maximizedRow && maximizedColumn === grid.maximizedColumn;
  }

  #isGroupingEqual({ nodes, options }: NBoxData): boolean {
    const { nodes: ownNodes, options: own } = this.data;
    const isSameGroup = (i: number) =>
      getNodeGroupId(ownNodes[i], own.groupAttributes) === getNodeGroupId(nodes[i], options.groupAttributes);
    return (
      own.groupBehavior === options.groupBehavior &&
      ownNodes.length === nodes.length &&
      nodes.every((_, i) => isSameGroup(i))
    );
  }
}
