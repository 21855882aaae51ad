import { Agent, Rectangle } from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import type { LumoNBoxCell } from './n-box-cell';
import { countPlaces, getNodeWidth, LIST_MARGIN, NODE_GAP, type NodeLayout } from './n-box-layout';
import { LumoNBoxNode } from './n-box-node';
import { LumoNBoxNodeRenderer } from './n-box-node-drawing';
import type { NodeList } from './n-box-node-list';
import { LumoNBoxOverflow } from './n-box-overflow';

/** Puts the nodes of a render side by side, in the direction of reading. */
export class NodeRows {
  readonly #renderer: LumoNBoxNodeRenderer;
  readonly #isRtl: boolean;

  constructor(
    private readonly nbox: NBox,
    private readonly layout: NodeLayout,
  ) {
    this.#renderer = new LumoNBoxNodeRenderer(nbox.getCtx(), nbox.drawing.data, layout);
    this.#isRtl = Agent.isRightToLeft(nbox.getCtx());
  }

  /**
   * Draws as many nodes as a cell has room for. The last place may have to tell how many there are besides.
   * @param members their places in the list of all
   */
  renderInCell(cell: LumoNBoxCell, members: readonly number[]): void {
    const area = cell.getChildArea();
    const container = cell.addChildContainer();
    const { columns, rows } = countPlaces(area, this.layout);
    const [places, total] = [columns * rows, members.length];
    const count = total > places ? Math.max(places - 1, 0) : total;
    for (let i = 0; i < count; i++) {
      const { x, y } = this.#getBox(i, area.w);
      container.addChild(this.#makeNode(members[i], x, y));
    }
    if (count === total || places === 0) return;
    const box = this.#getBox(count, area.w);
    container.addChild(new LumoNBoxOverflow(this.nbox, cell, total - count, members[count], box));
  }

  /**
   * Fills a list that scrolls. If it was there before, it stays where the user has scrolled it.
   * @param width without the margins of the list
   */
  renderInList(list: NodeList, members: readonly number[], width: number): void {
    const { drawing, previousDrawing } = this.nbox;
    const draw = (place: number) => {
      const box = this.#getBox(place, width);
      return this.#makeNode(members[place], box.x + LIST_MARGIN, box.y + LIST_MARGIN);
    };
    const columns = this.#countColumns(width);
    const rowDistance = this.layout.nodeHeight + NODE_GAP;
    const height = Math.ceil(members.length / columns) * rowDistance - NODE_GAP;
    list.setContent({ members, columns, rowDistance, draw }, height);
    drawing.list = list;
    const previous = previousDrawing?.list;
    if (previous && previous.getParent()?.getId() === list.getParent()?.getId()) list.replace(previous);
  }

  #makeNode(nodeIndex: number, x: number, y: number): LumoNBoxNode {
    const node = new LumoNBoxNode(this.nbox, nodeIndex, this.layout);
    node.setTranslate(x, y);
    this.#renderer.render(node);
    this.nbox.drawing.nodes.set(nodeIndex, node);
    return node;
  }

  #countColumns(width: number): number {
    return Math.max(countPlaces({ w: width, h: 0 }, this.layout).columns, 1);
  }

  /** The place of a node among those that fill a width row by row. */
  #getBox(i: number, width: number): Rectangle {
    const columns = this.#countColumns(width);
    const [w, h] = [getNodeWidth(this.layout), this.layout.nodeHeight];
    const start = (i % columns) * (w + NODE_GAP);
    const x = this.#isRtl ? width - start - w : start;
    return new Rectangle(x, Math.floor(i / columns) * (h + NODE_GAP), w, h);
  }
}
