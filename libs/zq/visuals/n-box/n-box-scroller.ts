import { type Context, type Rectangle, SimpleScrollableContainer } from 'zqs/zqlumo-toolkit';
import { LIST_MARGIN } from './n-box-layout';

/** Holds all nodes of a cell or of a group, and scrolls where they don't fit. */
export class NodeScroller extends SimpleScrollableContainer {
  /** One turn of the wheel leads almost two rows on. */
  protected override readonly pixelsPerLine = 30;

  /** @param area the room for the nodes, around which their rings need some more */
  constructor(context: Context, { x, y, w, h }: Rectangle) {
    super(context, w + 2 * LIST_MARGIN, h + 2 * LIST_MARGIN, 'asNeeded');
    this.setTranslate(x - LIST_MARGIN, y - LIST_MARGIN);
  }
}
