import { type Context, Rect, type Rectangle, SimpleScrollableContainer } from 'zqs/zqlumo-toolkit';
import { LIST_MARGIN } from './n-box-layout';
import type { LumoNBoxNode } from './n-box-node';

/** The nodes of a list, in rows of the same height. */
export interface ListContent {
  /** By their place in the list, the places that the nodes have among all. */
  members: readonly number[];
  /** How many stand side by side. */
  columns: number;
  /** Pixels from one row to the next. */
  rowDistance: number;
  /** Makes the node at a place in the list. */
  draw(place: number): LumoNBoxNode;
}

/**
 * Holds the nodes of a cell or of a group, and scrolls where they don't fit. Nodes are drawn when they come into sight,
 * or when somebody asks for them.
 */
export class NodeList extends SimpleScrollableContainer {
  /** Called when more nodes have been drawn than there were after the render. */
  onLateNodes: (() => void) | null = null;
  #content: ListContent | null = null;
  /** The list that stands here after the next render. */
  #successor: NodeList | null = null;
  /** The places in the list that are drawn already, in their order. */
  readonly #drawn: number[] = [];

  /** @param area the room for the nodes, around which their rings need some more */
  constructor(context: Context, { x, y, w, h }: Rectangle) {
    super(context, w + 2 * LIST_MARGIN, h + 2 * LIST_MARGIN, 'asNeeded');
    this.setTranslate(x - LIST_MARGIN, y - LIST_MARGIN);
  }

  /** @param height of all rows in pixels */
  setContent(content: ListContent, height: number): void {
    this.#content = content;
    const room = new Rect(this.context, LIST_MARGIN, LIST_MARGIN, 1, height);
    room.setInvisibleFill();
    room.setMouseEnabled(false);
    this.getScrollingPane().addChild(room);
    this.prepareContent();
  }

  /** Goes on where the user has scrolled another list. A finger that is still on that one now scrolls this. */
  replace(previous: NodeList): void {
    this.scrollTo(previous.getOffset());
    previous.#successor = this;
  }

  override getOffset(): number {
    return this.#successor?.getOffset() ?? super.getOffset();
  }

  override scrollTo(offset: number): void {
    if (this.#successor) {
      this.#successor.scrollTo(offset);
      return;
    }
    super.scrollTo(offset);
    const { columns = 1, rowDistance = 1 } = this.#content ?? {};
    // With a row more on both sides, since arrow keys lead there.
    const start = Math.floor((this.getOffset() - LIST_MARGIN) / rowDistance) - 1;
    const end = Math.ceil((this.getOffset() + this._getAvailSize()) / rowDistance) + 1;
    // The first node is where the keyboard comes in.
    this.#draw(0, 1);
    this.#draw(start * columns, end * columns);
  }

  /** Draws a node also where it can't be seen. */
  drawNode(nodeIndex: number): void {
    const place = this.#content?.members.indexOf(nodeIndex) ?? -1;
    if (place >= 0) this.#draw(place, place + 1);
  }

  /** @param end the first place that isn't meant any more */
  #draw(start: number, end: number): void {
    const content = this.#content;
    if (!content) return;
    const drawn = new Set(this.#drawn);
    for (let place = Math.max(start, 0); place < Math.min(end, content.members.length); place++) {
      if (drawn.has(place)) continue;
      const next = this.#drawn.findIndex((other) => other > place);
      const index = next < 0 ? this.#drawn.length : next;
      this.#drawn.splice(index, 0, place);
      // The first child makes the room.
      this.getScrollingPane().addChildAt(content.draw(place), index + 1);
    }
    if (this.#drawn.length > drawn.size) this.onLateNodes?.();
  }
}
