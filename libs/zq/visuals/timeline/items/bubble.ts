/*
 * Measures and draws the bubble of an item: a ground with either the standard picture and texts or
 * content that the application renders. For the standard kind, measureBubble works out the size
 * without a bubble, and draw lays out the same lines, paddings and gap within the size it is
 * given, so both must change together. For the application's kind the order is reversed:
 * showContent has to run before measureContent can tell a size, and draw then touches the ground
 * alone.
 */
import { ItemContent, type ItemContext } from 'zqs/zqlumo-itemcontent';
import {
  Container,
  type CSSStyle,
  Dimension,
  Image,
  OutputText,
  Rect,
  Stroke,
  SvgShapeUtils,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { LumoTimelineStyleUtils as Styles } from '../styles';
import type { LumoTimelineSeriesNode } from './series-node';

/** Between a picture and the texts, in pixels. */
const THUMBNAIL_GAP = 8;

interface Line {
  text: string;
  style: CSSStyle;
  width: number;
  height: number;
}

/**
 * Gives a list so that an empty text adds no line and no height. Longer texts count only up to the
 * longest width allowed, and are cut to fit when drawn.
 */
function measureLine(item: LumoTimelineSeriesNode, text: string | null, style: CSSStyle): Line[] {
  if (!text) return [];
  const context = item.getTimeline().getCtx();
  const { w, h } = TextUtils.getTextStringDimensions(context, text, style);
  return [{ text, style, width: Math.ceil(Math.min(w, Styles.getLongestText())), height: h }];
}

function getLines(item: LumoTimelineSeriesNode): Line[] {
  return [
    ...measureLine(item, item.getTitle(), Styles.getItemTitleStyle(item)),
    ...measureLine(item, item.getDescription(), Styles.getItemDescriptionStyle(item)),
  ];
}

/** The size of a bubble that needn't be drawn for that. */
export function measureBubble(item: LumoTimelineSeriesNode): Dimension {
  const { top, bottom, start, end } = Styles.getBubblePadding(item);
  const lines = getLines(item);
  const thumbnail = item.getThumbnail() ? Styles.getThumbnailSize() : 0;
  // The zero keeps the maximum of an empty list from being negative infinity.
  const texts = Math.max(0, ...lines.map(({ width }) => width));
  // The gap counts only between two things. With paddings of 10, a picture of 40 and texts of 60,
  // the width is 10 + 40 + 8 + 60 + 10 = 128; without the picture it is 80.
  const gap = thumbnail > 0 && texts > 0 ? THUMBNAIL_GAP : 0;
  const height = Math.max(
    thumbnail,
    lines.reduce((sum, line) => sum + line.height, 0),
  );
  return new Dimension(start + thumbnail + gap + texts + end, Math.ceil(top + height + bottom));
}

/** What people see of an item beside the axis. */
export class Bubble extends Container {
  readonly ground: Rect;
  readonly content: ItemContent | null;
  /** The toolkit's own content. Rings around the bubble lie beside it. */
  readonly #inside: Container;

  constructor(private readonly item: LumoTimelineSeriesNode) {
    super(item.getTimeline().getCtx(), 'g');
    this.ground = new Rect(this.context, 0, 0, 0, 0);
    this.ground.setClassName('zq-timeline-bubble');
    this.addChild(this.ground);
    // Chosen once, when the bubble is made. A renderer that is set later doesn't reach this
    // bubble, and showContent does nothing once the renderer is gone.
    this.content = item.getTimeline().getOptions().itemBubbleContentRenderer
      ? new ItemContent(this.context)
      : null;
    this.#inside = this.content ?? new Container(this.context);
    this.addChild(this.#inside);
    this.setAriaRole('img');
    if (item.getTimeline().isReadByTouch()) this.setId(SvgShapeUtils.getUniqueId('item'), true);
  }

  /** Draws all that has no size of its own anew. */
  draw({ w, h }: Dimension): void {
    const { item, ground } = this;
    const options = item.getTimeline().getOptions();
    ground.setWidth(w).setHeight(h).setCornerRadius(Styles.getBubbleRadius(options));
    ground.setSolidFill(Styles.getItemFillColor(item));
    ground.setStroke(new Stroke(Styles.getItemStrokeColor(item)));
    // What the application has rendered must not be cleared below.
    if (this.content) return;
    // Removing a child moves the next one to index 0, so the first is taken until none is left.
    while (this.#inside.getNumChildren() > 0) {
      const child = this.#inside.getChildAt(0);
      child?.removeFromParent();
      child?.destroy();
    }
    // Added first, so that the picture and texts are painted over it.
    if (item.hasColorStripe()) this.#inside.addChild(item.createColorStripe());
    this.#drawInside(w, h);
  }

  /** The application's content, by what happens to the item. Its size is known only then. */
  showContent(): void {
    const { content, item } = this;
    const renderer = item.getTimeline().getOptions().itemBubbleContentRenderer;
    if (!content || !renderer) return;
    const context: ItemContext = item.getRendererContext();
    content.show(renderer, this.context.fixRendererContext?.(context) ?? context);
  }

  /**
   * Needs showContent to have run, as getBBox measures what is in the element now. For standard
   * content it gives zero, since measureBubble serves that.
   */
  measureContent(): Dimension {
    const { width, height } = this.content
      ? (this.content.getContainerElem() as SVGGraphicsElement).getBBox()
      : { width: 0, height: 0 };
    return new Dimension(Math.ceil(width), Math.ceil(height));
  }

  #drawInside(width: number, height: number): void {
    const { item } = this;
    const isRtl = item.getTimeline().isRTL();
    const padding = Styles.getBubblePadding(item);
    let start = padding.start;
    const address = item.getThumbnail();
    if (address) {
      const size = Styles.getThumbnailSize();
      // Here start counts from the side where reading begins. In a width of 200 with a start of 10
      // and a size of 40, the picture stands at 10, or at 150 from right to left.
      const x = isRtl ? width - start - size : start;
      const image = new Image(this.context, address, x, (height - size) / 2, size, size);
      image.setMouseEnabled(false);
      this.#inside.addChild(image);
      start += size + THUMBNAIL_GAP;
    }
    const lines = getLines(item);
    // Centres the lines as a block: two lines of 16 in a height of 50 begin at 9 and 25.
    let y = (height - lines.reduce((sum, line) => sum + line.height, 0)) / 2;
    // What is left once the picture, its gap and both paddings are taken off, for either
    // direction.
    const room = width - start - padding.end;
    for (const { text, style, height: lineHeight } of lines) {
      const label = new OutputText(this.context, text, isRtl ? width - start : start, y);
      label.setCSSStyle(style);
      label.setHorizAlignment(isRtl ? 'right' : 'left');
      label.setMouseEnabled(false);
      y += lineHeight;
      // Measured widths are rounded up.
      TextUtils.fitText(label, room + 1, Number.POSITIVE_INFINITY, this.#inside);
    }
  }
}
