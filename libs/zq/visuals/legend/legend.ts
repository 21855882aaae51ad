import { AllKeySetImpl } from 'zqs/zqkeyset';
import {
  BaseComponent,
  type CategoryHighlightEvent,
  CategoryRolloverHandler,
  type ComponentCallback,
  ComponentEventType,
  Container,
  type Context,
  Dimension,
  type Displayable,
  type FiredEvent,
  type LogicalObject,
  Obj,
  type Rect,
  Rectangle,
  type SimpleScrollableContainer,
} from 'zqs/zqlumo-toolkit';
import { LumoLegendAutomation } from './legend-automation';
import { LumoLegendDefaults } from './legend-defaults';
import { drawBackground, LegendPainter } from './legend-drawing';
import { LumoLegendEventManager, LumoLegendKeyboardHandler } from './legend-events';
import { type LegendLayout, layOutLegend } from './legend-layout';
import type { ExpandedSections, LegendOptions, LegendSection } from './legend-options';
import type { LumoLegendObjPeer } from './legend-peer';
import { LumoLegendUtils, walkItems } from './legend-state';

/** Pixels between a ground or border and what stands on it. */
const PADDING = 8;

function getPadding({ backgroundColor, borderColor }: LegendOptions): number {
  return backgroundColor || borderColor ? PADDING : 0;
}

function hasCollapsible(sections?: readonly LegendSection[] | null): boolean {
  return (sections ?? []).some((section) => section.collapsible === 'on' || hasCollapsible(section.sections));
}

/**
 * Says which symbol and colour stand for which category. It can let people hide categories and single them out, and is
 * drawn by itself or as part of another component, which is told what happens in it.
 */
export class Legend extends BaseComponent<LegendOptions> {
  /** Holds the sections, which may be more than there is room for. */
  container: SimpleScrollableContainer | null = null;
  _peers: LumoLegendObjPeer[] = [];
  _navigablePeers: LumoLegendObjPeer[] = [];
  #background: Rect | null = null;
  #bounds: Rectangle | null = null;
  #automation?: LumoLegendAutomation;
  readonly #events: LumoLegendEventManager;
  #isInteractive = false;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.setId(`legend1000${Math.floor(Math.random() * 1_000_000_000)}`);
    this.Defaults = new LumoLegendDefaults(context);
    this.#events = new LumoLegendEventManager(this);
    this.#events.addListeners(this);
    this.#events.setKeyboardHandler(new LumoLegendKeyboardHandler(this.#events));
    this.EventManager = this.#events;
  }

  override SetOptions(options?: Partial<LegendOptions> | null): void {
    super.SetOptions(options);
    if (!options) {
      this.Options ??= this.GetDefaults();
      return;
    }
    this.Options = this.Defaults.calcOptions(options);
    if (!this.Options._isVisibilityKnown) this.#readVisibility();
  }

  /** The room that a legend with some options takes of what it is offered. What is drawn stays as it is. */
  getPreferredSize(options: Partial<LegendOptions> | null, maxWidth: number, maxHeight: number): Dimension {
    const measured = options ? this.Defaults.calcOptions(options) : (this.Options ?? this.GetDefaults());
    const padding = getPadding(measured);
    const space = shrink(new Dimension(maxWidth, maxHeight), padding);
    return shrink(getUsedSize(layOutLegend(this.context, measured, space), space), -padding);
  }

  /** @returns the size of what is drawn */
  override render(options?: Partial<LegendOptions> | null, width?: number, height?: number): Dimension {
    this.getCache().clearCache();
    this.SetOptions(options);
    if (Number.isFinite(width) && Number.isFinite(height)) {
      this.Width = width as number;
      this.Height = height as number;
    }
    const focus = this.getKeyboardFocus();
    const isFocusShown = focus?.isShowingKeyboardFocusEffect?.();
    const offset = this.container?.getOffset() ?? 0;
    this.#clear();
    this.UpdateAriaAttributes();
    const size = this.#draw(new Dimension(this.Width, this.Height));
    this.container?.scrollTo(offset);
    this.#events.setInitialFocus((focus && this.#findNavigable(focus)) ?? this._navigablePeers[0]);
    if (focus && isFocusShown) this.setKeyboardFocus(focus, true);
    if (this.Options.highlightedCategories?.length) this.highlight(this.Options.highlightedCategories);
    this.RenderComplete();
    return size;
  }

  override highlight(categories?: readonly string[] | null): void {
    this.Options.highlightedCategories = categories?.length ? [...categories] : null;
    CategoryRolloverHandler.highlight(categories, this._peers, true);
  }

  /** Passes on what happens here. Items that are singled out elsewhere are so here too. */
  override processEvent(event: FiredEvent, source?: unknown): void {
    if (source === this) this.dispatchEvent(event);
    else if (event.type === ComponentEventType.CATEGORY_HIGHLIGHT && this.Options.hoverBehavior === 'dim') {
      // They may also be numbers, as those of series.
      this.#singleOut((event as CategoryHighlightEvent).categories as string[]);
    }
  }

  /** Shows which categories are hidden. The visualization itself is the owner's. */
  setHiddenCategories(hiddenCategories: string[]): void {
    this.Options.hiddenCategories = hiddenCategories;
    for (const peer of this._peers) peer.updateVisibility();
  }

  /** Opens or closes a section, and gives the sections that are open now. */
  toggleSection(section: LegendSection): ExpandedSections {
    const expanded = this.Options.expanded ?? new AllKeySetImpl();
    const keys = [LumoLegendUtils.getSectionKey(section)];
    const isCollapsed = LumoLegendUtils.isSectionCollapsed(section, this.Options);
    this.Options.expanded = isCollapsed ? expanded.add(keys) : expanded.delete(keys);
    const focus = this.getKeyboardFocus();
    this.render();
    if (focus) this.setKeyboardFocus(focus);
    return this.Options.expanded;
  }

  /** Moves the keyboard to what has the same id, after a render has replaced it. */
  setKeyboardFocus(navigable: LogicalObject, isShown = false): void {
    const peer = this.#findNavigable(navigable);
    if (!this.EventManager || !peer) return;
    this.EventManager.setFocusObj(peer);
    if (isShown) peer.showKeyboardFocusEffect();
    peer.updateAriaLabel();
    this.context.setActiveElement(peer.getDisplayable());
  }

  override getDimensions(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(new Rectangle(0, 0, this.Width, this.Height), target);
  }

  /** Only a legend of its own that people can work with is an application to screen readers. */
  override UpdateAriaAttributes(): void {
    const { hoverBehavior, sections } = this.Options;
    const isInteractive =
      LumoLegendUtils.canHide(this.Options) ||
      hoverBehavior === 'dim' ||
      hasCollapsible(sections) ||
      [...walkItems(sections)].some((item) => LumoLegendUtils.isDrillable(item, this.Options));
    const wasInteractive = this.#isInteractive;
    this.#isInteractive = isInteractive;
    if (isInteractive) {
      super.UpdateAriaAttributes();
    } else if (wasInteractive && this.IsParentRoot()) {
      this.context.setAriaRole(null);
      this.context.setAriaLabel(null);
    }
  }

  getAutomation(): LumoLegendAutomation {
    this.#automation ??= new LumoLegendAutomation(this);
    return this.#automation;
  }

  /** How many items a section has, with those of the sections in it. */
  static getSectionItemsCount(section: LegendSection): number {
    return [...walkItems([section])].length;
  }

  /** Takes in an item or the button of a section that has been drawn. */
  __registerObject(peer: LumoLegendObjPeer): void {
    for (const displayable of peer.getDisplayables()) this.#events.associate(displayable, peer);
    if (peer.getCategory() !== null) this._peers.push(peer);
    if (peer.isClickable() || peer.getTooltip()) this._navigablePeers.push(peer);
  }

  __getObjects(): readonly LumoLegendObjPeer[] {
    return this._peers;
  }

  __getKeyboardObjects(): readonly LumoLegendObjPeer[] {
    return this._navigablePeers;
  }

  /** What the content covers. */
  __getBounds(): Rectangle | null {
    return this.#bounds;
  }

  getBackground(): Rect | null {
    return this.#background;
  }

  /** What stands now for the same as an object of an earlier render. */
  #findNavigable(previous: LogicalObject): LumoLegendObjPeer | undefined {
    const id = previous.getId?.();
    return this._navigablePeers.find((peer) => Obj.compareValues(this.context, peer.getId(), id));
  }

  #clear(): void {
    this.#events.releaseTip();
    while (this.getNumChildren() > 0) {
      const child = this.getChildAt(0);
      child?.removeFromParent();
      child?.destroy();
    }
    this._peers = [];
    this._navigablePeers = [];
  }

  #draw(space: Dimension): Dimension {
    const padding = getPadding(this.Options);
    const room = shrink(space, padding);
    const layout = layOutLegend(this.context, this.Options, room);
    const size = shrink(getUsedSize(layout, room), -padding);
    this.#background = drawBackground(this, space);
    const content = new Container(this.context);
    content.setTranslate(padding, padding);
    this.addChild(content);
    const painter = new LegendPainter(this, content, layout, room);
    painter.drawTitle();
    this.container = painter.drawSections();
    this.#bounds = new Rectangle(painter.left, 0, size.w, size.h);
    return size;
  }

  #singleOut(categories: string[]): void {
    this.highlight(categories);
    const peer = this._peers.find((candidate) =>
      candidate.getCategories().some((category) => categories.includes(category)),
    );
    if (peer) this.container?.scrollIntoView(peer.getDisplayable());
  }

  /** An item says only once that it is hidden. From then on the list of categories does. */
  #readVisibility(): void {
    const { hiddenCategories, sections } = this.Options;
    this.Options.hiddenCategories = LumoLegendUtils.addHiddenAtFirst(hiddenCategories, sections);
    for (const item of walkItems(sections)) item.categoryVisibility = null;
  }
}

function shrink({ w, h }: Dimension, margin: number): Dimension {
  return new Dimension(Math.max(w - 2 * margin, 0), Math.max(h - 2 * margin, 0));
}

function getUsedSize({ width, height }: LegendLayout, space: Dimension): Dimension {
  return new Dimension(Math.min(width, space.w), Math.min(height, space.h));
}
