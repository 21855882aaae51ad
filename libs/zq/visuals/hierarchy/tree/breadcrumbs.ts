import { KeyUtils } from 'zqs/zqcore-base';
import {
  Agent,
  type ComponentCallback,
  Container,
  type Context,
  type CSSStyle,
  type Displayable,
  type LogicalObject,
  OutputText,
  Rect,
  type Rectangle,
  RingedObject,
  type RingKeeper,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { LumoBreadcrumbsEventManager } from './breadcrumbs-events';

export interface Crumb {
  id: unknown;
  label: string;
}

export interface BreadcrumbsStyles {
  /** Of those that lead back. */
  labelStyle: CSSStyle;
  /** Of the last one, which says where people are. */
  disabledLabelStyle: CSSStyle;
}

/** Pixels around each text, so that fingers hit it. */
const PADDING = { x: 6, y: 7 };
const SEPARATOR = '/';
/** With less room for each, in pixels, those farthest up are left out. Those below them lead there too. */
const LEAST_WIDTH = 44;

/** The width at which long texts must end, so that all have room. */
export function findLongestWidth(widths: readonly number[], room: number): number {
  let rest = room;
  const sorted = [...widths].sort((a, b) => a - b);
  for (const [i, width] of sorted.entries()) {
    const share = rest / (sorted.length - i);
    if (width > share) return Math.max(share, 0);
    rest -= width;
  }
  return Number.POSITIVE_INFINITY;
}

/** What a crumb stands for. */
export class LumoBreadcrumbsPeer extends RingedObject implements LogicalObject {
  constructor(
    private readonly crumb: Crumb,
    private readonly displayable: Container,
    private readonly text: OutputText,
    private readonly drillable: boolean,
  ) {
    super();
  }

  getId(): unknown {
    return this.crumb.id;
  }

  isDrillable(): boolean {
    return this.drillable;
  }

  getDisplayable(): Container {
    return this.displayable;
  }

  getAriaLabel(): string {
    return this.crumb.label;
  }

  /** All of a text that is cut short. */
  getTooltip(): string | null {
    return this.text.isTruncated() ? this.crumb.label : null;
  }

  getNextNavigable(): this {
    return this;
  }

  getKeyboardBoundingBox(): Rectangle {
    return this.displayable.getDimensions(this.displayable.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this.displayable.getElem();
  }

  protected override showRing(ring: RingKeeper): void {
    ring.show(this.displayable, this.displayable.getDimensions());
  }
}

/** Names the levels above the part of a tree that people see, and leads back there. */
export class LumoBreadcrumbs extends Container {
  readonly #manager: LumoBreadcrumbsEventManager;
  #peers: LumoBreadcrumbsPeer[] = [];
  /** Of the row, and how much of that is taken, in pixels. */
  #width = 0;
  #end = 0;

  /** @param callback is told of the id that people want to go back to */
  constructor(context: Context, callback: ComponentCallback, callbackObj: unknown) {
    super(context);
    this.#manager = new LumoBreadcrumbsEventManager(this, callback, callbackObj);
    this.#manager.addListeners(this);
  }

  getEventManager(): LumoBreadcrumbsEventManager {
    return this.#manager;
  }

  /** Those that lead somewhere. */
  getLinks(): readonly LumoBreadcrumbsPeer[] {
    return this.#peers.filter((peer) => peer.isDrillable());
  }

  hasKeyboard(): boolean {
    return this.#peers.some((peer) => peer.isShowingKeyboardFocusEffect());
  }

  /**
   * @param path from the top level down to where people are
   * @returns the height of the row, in pixels
   */
  render(path: readonly Crumb[], width: number, styles: BreadcrumbsStyles): number {
    const crumbs = path.slice(-Math.max(Math.floor(width / LEAST_WIDTH), 2));
    const focused = this.getLinks().find((link) => link.isShowingKeyboardFocusEffect());
    this.#clear();
    this.#width = width;
    const { labelStyle, disabledLabelStyle } = styles;
    const texts = crumbs.map(({ label }, i) => {
      const text = new OutputText(this.context, label, PADDING.x, PADDING.y);
      text.setCSSStyle(i < crumbs.length - 1 ? labelStyle : disabledLabelStyle);
      return text;
    });
    const separatorWidth = TextUtils.getTextStringWidth(this.context, SEPARATOR, labelStyle);
    const taken = texts.length * 2 * PADDING.x + (texts.length - 1) * separatorWidth;
    const widths = texts.map((text) => text.getDimensions().w);
    const longest = findLongestWidth(widths, width - taken);
    for (const [i, text] of texts.entries()) {
      if (i > 0) this.#append(this.#createSeparator(labelStyle), separatorWidth);
      const label = new Container(this.context);
      TextUtils.fitText(text, longest, Number.POSITIVE_INFINITY, label, 0);
      this.#addCrumb(crumbs[i], label, text, i < texts.length - 1);
    }
    // New data must not take the keyboard away.
    const next = focused && this.getLinks().find((link) => KeyUtils.equals(link.getId(), focused.getId()));
    this.#manager.setFocus(next);
    next?.showKeyboardFocusEffect();
    return TextUtils.getTextStringHeight(this.context, labelStyle) + 2 * PADDING.y;
  }

  override _release(): void {
    this.#manager.removeListeners(this);
    this.#manager.destroy();
    super._release();
  }

  #clear(): void {
    for (let child = this.getChildAt(0); child; child = this.getChildAt(0)) {
      this.removeChild(child);
      child.destroy();
    }
    this.#peers = [];
    this.#end = 0;
  }

  /** Puts a part behind all others, as people read them. */
  #append(part: Displayable, width: number): void {
    this.addChild(part);
    part.setTranslate(Agent.isRightToLeft(this.context) ? this.#width - this.#end - width : this.#end, 0);
    this.#end += width;
  }

  #createSeparator(style: CSSStyle): OutputText {
    const text = new OutputText(this.context, SEPARATOR, 0, PADDING.y);
    text.setCSSStyle(style);
    text.setMouseEnabled(false);
    return text;
  }

  #addCrumb(crumb: Crumb, label: Container, text: OutputText, isLink: boolean): void {
    const { w, h } = text.getDimensions();
    const ground = new Rect(this.context, 0, 0, w + 2 * PADDING.x, h + 2 * PADDING.y);
    ground.setInvisibleFill();
    label.addChildAt(ground, 0);
    label.setClassName(isLink ? 'zq-lumo-crumb' : null);
    if (isLink) label.setAriaRole('link');
    label.setAriaProperty('label', crumb.label);
    const peer = new LumoBreadcrumbsPeer(crumb, label, text, isLink);
    this.#manager.associate(label, peer);
    this.#peers.push(peer);
    this.#append(label, ground.getWidth());
  }
}
