import {
  Agent,
  type Container,
  type Context,
  type CSSStyle,
  type Dimension,
  hasMembers,
  IconButton,
  OutputText,
  Rect,
  SimpleScrollableContainer,
  TextUtils,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import type { Legend } from './legend';
import { BUTTON_ROOM, BUTTON_SIZE, type LegendLayout, type PlacedPart } from './legend-layout';
import type { LegendItem, LegendOptions, LegendSection } from './legend-options';
import { LumoLegendObjPeer } from './legend-peer';
import { LumoLegendUtils } from './legend-state';
import { createSymbol } from './legend-symbols';

/** How far the ground of an item reaches beyond it at the sides, in pixels. */
const GROUND_MARGIN = 5;

/** How much of the free room lies before the content, seen from where people begin to read. */
function getShareBefore({ halign }: LegendOptions, isRtl: boolean): number {
  if (halign === 'center') return 0.5;
  return halign === 'end' || halign === (isRtl ? 'left' : 'right') ? 1 : 0;
}

/** A ground that can be seen, or at least takes what is dropped there. */
export function drawBackground(legend: Legend, { w, h }: Dimension): Rect | null {
  const { backgroundColor, borderColor, dnd } = legend.getOptions();
  const takesPart = [dnd?.drop?.legend, dnd?.drag?.series].some(hasMembers);
  if (!backgroundColor && !borderColor && !takesPart) return null;
  const background = new Rect(legend.getCtx(), 0, 0, w, h);
  if (backgroundColor) background.setSolidFill(backgroundColor);
  else background.setInvisibleFill();
  if (backgroundColor || borderColor) background.setClassName('zq-legend-ground');
  if (borderColor) {
    background.setSolidStroke(borderColor);
    background.setPixelHinting(true);
  }
  legend.addChild(background);
  return background;
}

/** Draws the parts of a legend where its layout has placed them. */
export class LegendPainter {
  readonly #context: Context;
  readonly #options: LegendOptions;
  readonly #isRtl: boolean;
  /** Free room on the side on which people begin to read. */
  readonly #before: number;

  constructor(
    private readonly legend: Legend,
    private readonly content: Container,
    private readonly layout: LegendLayout,
    private readonly space: Dimension,
  ) {
    this.#context = legend.getCtx();
    this.#options = legend.getOptions();
    this.#isRtl = Agent.isRightToLeft(this.#context);
    this.#before = Math.max(space.w - layout.width, 0) * getShareBefore(this.#options, this.#isRtl);
  }

  /** The left edge of the content. */
  get left(): number {
    return this.#toLeft({ x: 0, w: Math.min(this.layout.width, this.space.w) });
  }

  drawTitle(): void {
    const { title } = this.layout;
    if (!title) return;
    const { title: text, _sectionTitleStyle: style } = this.#options;
    this.#drawText(text, style, title, this.content).setAriaProperty('hidden', null, true);
  }

  drawSections(): SimpleScrollableContainer {
    const { top, parts } = this.layout;
    const { w, h } = this.space;
    const container = new SimpleScrollableContainer(this.#context, w, Math.max(h - top, 0), 'asNeeded');
    container.setTranslateY(top);
    this.content.addChild(container);
    for (const part of parts) {
      if (part.item) this.#drawItem(part.item, part, container.getScrollingPane());
      else if (part.section) this.#drawSectionTitle(part.section, part, container.getScrollingPane());
    }
    container.prepareContent();
    return container;
  }

  #drawItem(item: LegendItem, part: PlacedPart, parent: Container): void {
    const { symbolWidth: w, symbolHeight: h, layout, textStyle, _hoverBorderRadius: radius } = this.#options;
    const ground = new Rect(
      this.#context,
      this.#toLeft(part) - GROUND_MARGIN,
      part.y,
      part.w + 2 * GROUND_MARGIN,
      part.h,
    );
    ground.setInvisibleFill();
    ground.setClassName('zq-legend-item-ground');
    ground.setStrokeAlignment('inner').setCornerRadius(Number.parseInt(radius ?? '0', 10));
    parent.addChild(ground);

    const box = { x: this.#toLeft({ ...part, w }), y: part.y, w, h, rowHeight: part.h };
    const symbol = createSymbol(this.#context, box, item);
    parent.addChild(symbol);

    const name = this.#drawText(item.text, textStyle, part, parent, w + layout.symbolGapWidth);
    // All that happens to the item happens to its ground, which is what screen readers know.
    for (const displayable of [symbol, name]) displayable.setMouseEnabled(false);
    const isDrillable = LumoLegendUtils.isDrillable(item, this.#options);
    const peer = new LumoLegendObjPeer(
      this.legend,
      [ground, symbol, name],
      { item },
      getWholeText(name),
      isDrillable,
    );
    this.legend.__registerObject(peer);
    peer.updateVisibility();
    if (peer.isClickable()) ground.setAriaRole('button');
    else if (peer.getAriaLabel()) ground.setAriaRole('img', true);
    else name.setAriaProperty('hidden', null, true);
  }

  #drawSectionTitle(section: LegendSection, part: PlacedPart, parent: Container): void {
    const isCollapsible = section.collapsible === 'on';
    if (isCollapsible) this.#drawButton(section, part, parent);
    const { _sectionTitleStyle: style } = this.#options;
    const title = this.#drawText(section.title, style, part, parent, isCollapsible ? BUTTON_ROOM : 0);
    // The button of a section says its title.
    if (!isCollapsible) title.setAriaProperty('hidden', null, true);
    const peer = new LumoLegendObjPeer(this.legend, [title], { section }, getWholeText(title));
    this.legend.getEventManager()?.associate(title, peer);
  }

  /** Opens and closes a section. The legend hears of the click through the peer. */
  #drawButton(section: LegendSection, part: PlacedPart, parent: Container): void {
    const { _resources: { open = '', closed = '' } = {} } = this.#options;
    const classes = LumoLegendUtils.isSectionCollapsed(section, this.#options) ? closed : open;
    const icon = { style: ToolkitUtils.getIconStyle(this.#context, classes), size: BUTTON_SIZE };
    const button = new IconButton(this.#context, 'borderless', icon, null, section.id);
    button.setTranslate(this.#toLeft({ ...part, w: BUTTON_SIZE }), part.y + (part.h - BUTTON_SIZE) / 2);
    parent.addChild(button);
    const peer = new LumoLegendObjPeer(this.legend, [button], { section });
    this.legend.__registerObject(peer);
    button.setAriaRole('button');
    peer.updateAriaLabel();
  }

  /** Writes a text into a part, behind something else that is as wide as the indent. */
  #drawText(
    text: string | null | undefined,
    style: CSSStyle,
    part: PlacedPart,
    parent: Container,
    indent = 0,
  ): OutputText {
    const width = part.w - indent;
    const left = this.#toLeft({ x: part.x + indent, w: width });
    const label = new OutputText(this.#context, text, this.#isRtl ? left + width : left, part.y + part.h / 2);
    if (this.#isRtl) label.alignRight();
    label.alignMiddle();
    label.setCSSStyle(style);
    // A part is as wide as its text, give or take the last digits.
    if (text) TextUtils.fitText(label, width + 1, Number.POSITIVE_INFINITY, parent);
    return label;
  }

  #toLeft({ x, w }: Pick<PlacedPart, 'x' | 'w'>): number {
    return this.#isRtl ? this.space.w - this.#before - x - w : this.#before + x;
  }
}

/** What to show as a tip for a text that is cut. */
function getWholeText(text: OutputText): string | null {
  return text.isTruncated() ? text.getUntruncatedTextString() : null;
}
