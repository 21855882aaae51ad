import {
  Agent,
  Displayable,
  IconButton,
  KeyboardHandler,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  Rect,
  type Rectangle,
  SelectionEffectUtils,
  SimpleMarker,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import type { Legend } from './legend';
import type { PlacedPart } from './legend-layout';
import type { LegendItem, LegendSection } from './legend-options';
import { LumoLegendUtils } from './legend-state';

/** Of symbols that can't be hollow, while their category is hidden. */
const HIDDEN_ALPHA = 0.35;

/** What a part of a legend stands for: an item, or the section whose title or button it is. */
export class LumoLegendObjPeer implements LogicalObject, LumoKeyboardNavigable {
  readonly #category: string | null;
  #isShowingFocus = false;
  #isHollow = false;

  /**
   * @param _displayables of an item: the ground, the symbol and the name
   * @param _entry either an item or a section. Their fields don't tell, since items may be rows with any fields.
   */
  constructor(
    private readonly _legend: Legend,
    private readonly _displayables: readonly Displayable[],
    private readonly _entry: Pick<PlacedPart, 'item' | 'section'>,
    private readonly _tooltip: string | null = null,
    private readonly _drillable = false,
  ) {
    this.#category = _entry.item ? LumoLegendUtils.getItemCategory(_entry.item) : null;
    const cursor = this.isClickable() ? SelectionEffectUtils.getSelectingCursor() : null;
    for (const displayable of _displayables) displayable.setCursor(cursor);
  }

  /** Whether a click does anything. */
  isClickable(): boolean {
    const canHide = this.#category !== null && LumoLegendUtils.canHide(this._legend.getOptions());
    return canHide || this._drillable || this.getCollapsibleSection() !== null;
  }

  /** The category of an item. A section is known by its own name. */
  getId(): string | undefined {
    const { section } = this._entry;
    return section ? LumoLegendUtils.getSectionKey(section) : (this.#category ?? undefined);
  }

  getData(): LegendItem | LegendSection | undefined {
    return this._entry.item ?? this._entry.section;
  }

  /** The section that a click opens or closes. */
  getCollapsibleSection(): LegendSection | null {
    const { section } = this._entry;
    return section?.collapsible === 'on' ? section : null;
  }

  getCategory(): string | null {
    return this.#category;
  }

  getCategories(): string[] {
    const own = this._entry.item?.categories;
    return own?.length ? own : [this.#category ?? []].flat();
  }

  getDisplayable(): Displayable {
    return this._displayables[0];
  }

  getDisplayables(): readonly Displayable[] {
    return this._displayables;
  }

  isDrillable(): boolean {
    return this._drillable;
  }

  getTooltip(): string | null {
    return this._tooltip;
  }

  getDragTransferable(): unknown {
    return this.#category;
  }

  getDragFeedback(): readonly Displayable[] {
    return this._displayables;
  }

  /** Dims the item, or brings it back. */
  highlight(_isDimmed: boolean, alpha: number): void {
    const [, symbol] = this._displayables;
    const isFaint = this.#isHidden() && !(symbol instanceof SimpleMarker);
    for (const displayable of this._displayables) {
      displayable.setAlpha(displayable === symbol && isFaint ? alpha * HIDDEN_ALPHA : alpha);
    }
  }

  /** Shows whether the category is hidden in the visualization. */
  updateVisibility(): void {
    const [ground, symbol, name] = this._displayables;
    const isHidden = this.#isHidden();
    if (symbol instanceof SimpleMarker && isHidden !== this.#isHollow) {
      symbol.setHollow();
      this.#isHollow = isHidden;
    }
    if (isHidden) name?.addClassName('zq-legend-item-hidden');
    else name?.removeClassName('zq-legend-item-hidden');
    this.highlight(false, ground.getAlpha());
    this.updateAriaLabel();
  }

  getAriaLabel(): string | null {
    const options = this._legend.getOptions();
    const { translations = {} } = options;
    const { item, section } = this._entry;
    if (section) {
      const isCollapsed = LumoLegendUtils.isSectionCollapsed(section, options);
      const state = isCollapsed ? translations.stateCollapsed : translations.stateExpanded;
      return Displayable.generateAriaLabel(section.title, [state]);
    }
    const states = [
      ...(LumoLegendUtils.canHide(options)
        ? [this.#isHidden() ? translations.stateHidden : translations.stateVisible]
        : []),
      ...(this._drillable ? [translations.stateDrillable] : []),
    ];
    const { shortDesc, text } = item ?? {};
    return shortDesc || states.length > 0 ? Displayable.generateAriaLabel(shortDesc || text, states) : null;
  }

  updateAriaLabel(): void {
    // Only what can be clicked may wait for the keyboard to bring it its label.
    this.getDisplayable().setAriaProperty('label', this.getAriaLabel(), !this.isClickable());
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable {
    if (!('keyCode' in event)) return this;
    const peers = this._legend.__getKeyboardObjects();
    return KeyboardHandler.getNextNavigable<LumoKeyboardNavigable>(this, event, peers) ?? this;
  }

  getKeyboardBoundingBox(): Rectangle {
    return this.getDisplayable().getDimensions(this._legend.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this.getDisplayable().getElem();
  }

  showKeyboardFocusEffect(): void {
    this.#isShowingFocus = true;
    const displayable = this.getDisplayable();
    if (displayable instanceof IconButton) displayable.showKeyboardFocusEffect();
    else displayable.setStroke(new Stroke(Agent.getFocusColor(), 1, 2));
    this._legend.container?.scrollIntoView(displayable);
  }

  hideKeyboardFocusEffect(): void {
    this.#isShowingFocus = false;
    const displayable = this.getDisplayable();
    if (displayable instanceof IconButton) displayable.hideKeyboardFocusEffect();
    else displayable.setStroke(null);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isShowingFocus;
  }

  // The pointer

  showHoverEffect(): void {
    const ground = this.getDisplayable();
    if (ground instanceof Rect) ground.addClassName('zq-hover');
  }

  hideHoverEffect(): void {
    this.getDisplayable().removeClassName('zq-hover');
  }

  #isHidden(): boolean {
    return LumoLegendUtils.isCategoryHidden(this.#category, this._legend.getOptions());
  }
}
