import { Agent, type Container, Rectangle } from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import type { LumoNBoxCell } from './n-box-cell';
import { countPlaces, getNodeWidth, LIST_MARGIN, NODE_GAP, type NodeLayout } from './n-box-layout';
import { LumoNBoxNode } from './n-box-node';
import { LumoNBoxNodeRenderer } from './n-box-node-drawing';
import { LumoNBoxOverflow } from './n-box-overflow';
import type { NodeScroller } from './n-box-scroller';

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
    for (let i = 0; i < count; i++) this.#renderNode(container, members[i], this.#getBox(i, area.w));
    if (count === total || places === 0) return;
    const box = this.#getBox(count, area.w);
    container.addChild(new LumoNBoxOverflow(this.nbox, cell, total - count, members[count], box));
  }

  /**
   * Draws all nodes into a list that scrolls.
   * @param width without the margins of the list
   * @param previous what the list was before, which stays where the user has scrolled it
   */
  renderInList(
    list: NodeScroller,
    members: readonly number[],
    width: number,
    previous: NodeScroller | null,
  ): void {
    members.forEach((nodeIndex, i) => {
      const box = this.#getBox(i, width);
      box.x += LIST_MARGIN;
      box.y += LIST_MARGIN;
      this.#renderNode(list.getScrollingPane(), nodeIndex, box);
    });
    list.prepareContent();
    if (previous) list.scrollTo(previous.getOffset());
  }

  #renderNode(container: Container, nodeIndex: number, { x, y }: Rectangle): void {
    const node = new LumoNBoxNode(this.nbox, nodeIndex, this.layout);
    node.setTranslate(x, y);
    this.#renderer.render(node);
    container.addChild(node);
    this.nbox.drawing.nodes.set(nodeIndex, node);
  }

  /** The place of a node among those that fill a width row by row. */
  #getBox(i: number, width: number): Rectangle {
    const columns = Math.max(countPlaces({ w: width, h: 0 }, this.layout).columns, 1);
    const [w, h] = [getNodeWidth(this.layout), this.layout.nodeHeight];
    const start = (i % columns) * (w + NODE_GAP);
    const x = this.#isRtl ? width - start - w : start;
    return new Rectangle(x, Math.floor(i / columns) * (h + NODE_GAP), w, h);
  }
}
