import type { LumoNBoxCategoryNode } from './n-box-category-node';
import type { LumoNBoxCell } from './n-box-cell';
import type { NBoxData } from './n-box-data';
import type { LumoNBoxDrawer } from './n-box-drawer';
import { getNodeGroupId } from './n-box-groups';
import type { LumoNBoxNode } from './n-box-node';

/** What a render has drawn, and from what data. */
export class NBoxDrawing {
  /** By cell index. */
  readonly cells: LumoNBoxCell[] = [];
  /** By the place of the node in the list. Not all have room. */
  readonly nodes = new Map<number, LumoNBoxNode>();
  /** By their ids. */
  readonly categoryNodes = new Map<unknown, LumoNBoxCategoryNode>();
  drawer: LumoNBoxDrawer | null = null;

  constructor(readonly data: NBoxData) {}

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
