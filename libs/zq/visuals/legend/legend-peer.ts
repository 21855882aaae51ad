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
import type { LegendItem, LegendSection } from './legend-options';
import { isSection, LumoLegendUtils } from './legend-state';

/** Of symbols that can't be hollow, while their category is hidden. */
const HIDDEN_ALPHA = 0.35;

/** What a part of a legend stands for: an item, or the section whose title or button it is. */
export class LumoLegendObjPeer implements LogicalObject, LumoKeyboardNavigable {
  readonly #category: string | null;
  #isShowingFocus = false;
  #isHollow = false;

  /** @param _displayables of an item: the ground, the symbol and the name */
  constructor(
    private readonly _legend: Legend,
    private readonly _displayables: readonly Displayable[],
    private readonly _item: LegendItem | LegendSection,
    private readonly _tooltip: string | null = null,
    private readonly _drillable = false,
  ) {
    this.#category = LumoLegendUtils.getItemCategory(_item);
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
    return this.#category ?? LumoLegendUtils.getSectionKey(this._item as LegendSection);
  }

  getData(): LegendItem | LegendSection {
    return this._item;
  }

  /** The section that a click opens or closes. */
  getCollapsibleSection(): LegendSection | null {
    return isSection(this._item) && this._item.collapsible === 'on' ? this._item : null;
  }

  getCategory(): string | null {
    return this.#category;
  }

  getCategories(): string[] {
    const own = isSection(this._item) ? undefined : this._item.categories;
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
    if (isSection(this._item)) {
      const isCollapsed = LumoLegendUtils.isSectionCollapsed(this._item, options);
      const state = isCollapsed ? translations.stateCollapsed : translations.stateExpanded;
      return Displayable.generateAriaLabel(this._item.title, [state]);
    }
    const states = [
      ...(LumoLegendUtils.canHide(options)
        ? [this.#isHidden() ? translations.stateHidden : translations.stateVisible]
        : []),
      ...(this._drillable ? [translations.stateDrillable] : []),
    ];
    const { shortDesc, text } = this._item;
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
