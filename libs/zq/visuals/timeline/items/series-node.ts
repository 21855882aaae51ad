import { getActionableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import type { ItemContext } from 'zqs/zqlumo-itemcontent';
import {
  type Container,
  type Dimension,
  Displayable,
  type Line,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoMouseEvent,
  Rect,
  Rectangle,
  ResourceUtils,
  type RingKeeper,
  type ShortDesc,
  type TipContent,
} from 'zqs/zqlumo-toolkit';
import { LumoTimelineKeyboardHandler } from '../interaction/keyboard-handler';
import { LumoTimelineTooltipUtils } from '../interaction/tooltips';
import { LumoTimelineStyleUtils as Styles } from '../styles';
import { Bubble, measureBubble } from './bubble';
import { ItemRecord } from './item-record';

/** What the renderer of a bubble is told. */
export interface TimelineBubbleContext extends ItemContext {
  data: object;
  /** The row, where items come from a data provider. */
  itemData?: unknown;
  seriesData: object;
  state: ItemState;
  previousState: ItemState;
  /** Pixels, for an item with a duration. */
  durationWidth?: number;
  /** The room for the content, in pixels, where the item has no more. */
  contentWidth?: number;
  /** The most that the content can take, in pixels. */
  maxAvailableWidth: number;
}

export interface ItemState {
  focused: boolean;
  hovered: boolean;
  selected: boolean;
}

const AT_REST: ItemState = { focused: false, hovered: false, selected: false };

/** An item of a timeline, whether it is drawn now or not. It lives as long as the application has one of its id. */
export class LumoTimelineSeriesNode extends ItemRecord implements LogicalObject {
  /** What is drawn of it, while that is in view. */
  bubble: Bubble | null = null;
  feeler: Line | null = null;
  bar: Rect | null = null;
  /** Of its bar, from 1; 0 without one. */
  durationLevel = 0;
  /** Pixels from the start of the content, and from the axis to the bubble. */
  loc = 0;
  distance = 0;
  #size: Dimension | null = null;
  #isStale = true;
  #state = AT_REST;
  #previousState = AT_REST;
  /** Where a drag has brought it. */
  #draggedTimes: { start: number; end: number } | null = null;

  /** Has the item measured and drawn anew. */
  override forgetLook(): void {
    this.#size = null;
    this.#isStale = true;
  }

  /** Whether the item has changed since it was drawn, if it was. */
  isStale(): boolean {
    return this.#isStale;
  }

  /** Pixels from the axis to the far side of the bar. */
  getDurationSize(): number {
    return 10 * this.durationLevel + 17;
  }

  createColorStripe(): Rect {
    const { w, h } = this.getSize();
    const [start, top] = [Styles.getColorStripeMarginStart(), Styles.getColorStripeMarginTop()];
    const width = Styles.getColorStripeWidth();
    const x = this.getTimeline().isRTL() ? w - start - width : start;
    const height = h - top - Styles.getColorStripeMarginBottom();
    const stripe = new Rect(this.getTimeline().getCtx(), x, top, width, height);
    stripe.setCornerRadius(Styles.getColorStripeBorderRadius());
    stripe.setSolidFill(this.getColor() ?? 'none');
    stripe.setMouseEnabled(false);
    return stripe;
  }

  /** Of the bubble. */
  getSize(): Dimension {
    this.#size ??= this.bubble?.content ? this.bubble.measureContent() : measureBubble(this);
    const size = this.#size;
    return this.isDurationEvent() ? Object.assign(size, { w: this.getDurationWidth() }) : size;
  }

  /** As wide as the time that the item takes. */
  getDurationWidth(): number {
    const timeline = this.getTimeline();
    const { start, end } = this.#draggedTimes ?? {
      start: this.getStartTime(),
      end: this.getEndTime() ?? this.getStartTime(),
    };
    const width = timeline.getDatePos(end) - timeline.getDatePos(start);
    return Math.max(width, Styles.getMinDurationEvent(this));
  }

  /** Pixels for the content; nothing where the content decides. */
  getAvailableContentWidth(durationWidth = this.getDurationWidth()): number | undefined {
    if (!this.isDurationEvent()) return undefined;
    const stripe = this.hasColorStripe()
      ? Styles.getColorStripeMarginStart() + Styles.getColorStripeWidth()
      : 0;
    return Math.floor(durationWidth - stripe);
  }

  /** Makes the bubble, which the series puts into its place. */
  draw(parent: Container): Bubble {
    const bubble = this.showContent(parent);
    this.refresh();
    return bubble;
  }

  /** Does all that comes before the bubble can be measured: only in the page does the application's content have a size. */
  showContent(parent: Container): Bubble {
    this.bubble ??= new Bubble(this);
    if (!this.bubble.getParent()) parent.addChild(this.bubble);
    this.#isStale = true;
    this.bubble.showContent();
    if (this.bubble.content) this.#size = null;
    return this.bubble;
  }

  /** Brings the bubble to the item's size and looks. */
  refresh(): void {
    const { bubble } = this;
    if (!bubble || (!this.#isStale && !this.isDurationEvent())) return;
    this.#isStale = false;
    bubble.draw(this.getSize());
    if (this.isShowingKeyboardFocusEffect()) {
      // The ring goes round the new size.
      super.hideKeyboardFocusEffect();
      super.showKeyboardFocusEffect();
    }
    this.showState();
    this.#updateAriaLabel();
  }

  erase(): void {
    const parts = [this.bubble, this.feeler, this.bar];
    this.bubble = null;
    this.feeler = null;
    this.bar = null;
    this.hideKeyboardFocusEffect();
    for (const drawn of parts) {
      drawn?.removeFromParent();
      drawn?.destroy();
    }
  }

  // State

  isSelectable(): boolean {
    return this.getTimeline().isSelectionSupported();
  }

  isSelected(): boolean {
    return this.#state.selected;
  }

  setSelected(selected: boolean): void {
    this.#changeState({ selected });
    const overview = this.getTimeline().getOverview();
    if (selected) overview?.selSelectItem(this.getId());
    else overview?.selUnselectItem(this.getId());
  }

  /** @param ignoreOverview whether the pointer is there already */
  showHoverEffect(ignoreOverview = false): void {
    this.#changeState({ hovered: true });
    if (!ignoreOverview) this.getTimeline().getOverview()?.highlightItem(this.getId());
  }

  hideHoverEffect(ignoreOverview = false): void {
    this.#changeState({ hovered: false });
    if (!ignoreOverview) this.getTimeline().getOverview()?.unhighlightItem(this.getId());
  }

  override showKeyboardFocusEffect(): void {
    if (!this.#state.focused) this.#changeState({ focused: true });
    super.showKeyboardFocusEffect();
  }

  override hideKeyboardFocusEffect(): void {
    super.hideKeyboardFocusEffect();
    if (this.#state.focused) this.#changeState({ focused: false });
  }

  // What there is to say

  getRendererContext(): TimelineBubbleContext {
    const contentWidth = this.getAvailableContentWidth();
    return {
      data: this.getData(true),
      itemData: this.getRecord()._itemData,
      seriesData: this.getSeries().getData(true),
      previousState: this.#previousState,
      state: this.#state,
      durationWidth: this.isDurationEvent() ? this.getDurationWidth() : undefined,
      contentWidth,
      maxAvailableWidth: contentWidth ?? Styles.getLongestText(),
    };
  }

  getDataContext(): object {
    return {
      data: this.getData(true),
      seriesData: this.getSeries().getData(true),
      itemData: this.getRecord()._itemData,
      color: this.getDatatipColor(),
      component: this.getTimeline().getOptions()._widgetConstructor,
    };
  }

  getDatatip(): TipContent | true | null {
    const timeline = this.getTimeline();
    const renderer = timeline.getOptions().tooltip?.renderer;
    if (renderer) {
      const manager = timeline.getCtx().getTooltipManager();
      return manager.getCustomTooltip(renderer, this.getDataContext()) ?? null;
    }
    const shortDesc = this.getRecord().shortDesc as ShortDesc<object> | undefined;
    if (shortDesc != null)
      return Displayable.resolveShortDesc(shortDesc, () => this.getDataContext()) ?? null;
    return LumoTimelineTooltipUtils.getDatatip(this, true);
  }

  getDatatipColor(): string | null {
    return LumoTimelineTooltipUtils.getDatatipColor(this);
  }

  /** What screen readers say where the page has all values left out of the tips. */
  getLabel(): string {
    const { translations = {} } = this.getTimeline().getOptions();
    const axis = this.getTimeline().getTimeAxis();
    const write = (time: number) => axis.formatDate(new Date(time), null, 'general');
    const say = (pattern = '{0}', time: number) => ResourceUtils.format(pattern, [write(time)]);
    return [
      say(translations.accessibleItemStart, this.getDragStartTime()),
      this.hasDuration() && say(translations.accessibleItemEnd, this.getDragEndTime() ?? 0),
      [this.getTitle(), this.getDescription()].filter(Boolean).join(', '),
    ]
      .filter(Boolean)
      .join(' ');
  }

  getAriaLabel(): string {
    const { translations = {} } = this.getTimeline().getOptions();
    const content = this.bubble?.content?.getContainerElem();
    const states = [
      ...(this.isSelectable()
        ? [this.isSelected() ? translations.stateSelected : translations.stateUnselected]
        : []),
      ...(content && getActionableElementsInNode(content).length > 0
        ? [translations.accessibleContainsControls]
        : []),
    ];
    const { shortDesc } = this.getRecord();
    const text = shortDesc ?? LumoTimelineTooltipUtils.getDatatip(this, false) ?? this.getLabel();
    return Displayable.generateAriaLabel(text as ShortDesc<object>, states, () => this.getDataContext());
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoTimelineSeriesNode | null {
    const timeline = this.getTimeline();
    const handler = timeline.getEventManager()?.getKeyboardHandler();
    if (!(event instanceof LumoKeyboardEvent) || handler?.isMultiSelectEvent(event)) return this;
    if (!(handler instanceof LumoTimelineKeyboardHandler) || !handler.isNavigationEvent(event)) return null;
    const lists = timeline.getSeries().map((series) => series.getItems());
    return handler.getNextNavigable(this, event, lists) ?? this;
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    const stage = target ?? this.getTimeline().getCtx().getStage();
    return this.bubble?.getDimensions(stage) ?? new Rectangle(0, 0, 0, 0);
  }

  getTargetElem(): Element | null {
    return (this.bubble ?? this.bar)?.getElem() ?? null;
  }

  getDisplayable(): Displayable | null {
    return this.bubble;
  }

  getDisplayables(): Displayable[] {
    return [this.bubble, this.bar].filter((drawn) => drawn !== null);
  }

  protected override showRing(ring: RingKeeper): void {
    const { w, h } = this.getSize();
    if (this.bubble) ring.show(this.bubble, new Rectangle(0, 0, w, h), 3);
  }

  // Drags

  /** The item's own times, or those that a drag has brought it to. */
  getDragStartTime(): number {
    return this.#draggedTimes?.start ?? this.getStartTime();
  }

  getDragEndTime(): number | null {
    return this.getEndTime() === null ? null : (this.#draggedTimes?.end ?? this.getEndTime());
  }

  isDragged(): boolean {
    return this.#draggedTimes !== null;
  }

  /** @param times nothing when the drag is over */
  setDraggedTimes(times: { start: number; end: number } | null): void {
    this.#draggedTimes = times;
    this.bubble?.ground[times ? 'addClassName' : 'removeClassName']('zq-timeline-item-dragged');
  }

  getDragTransferable(): unknown {
    return [this.getId()];
  }

  getDragFeedback(): Displayable | null {
    return this.bubble;
  }

  #changeState(change: Partial<ItemState>): void {
    this.#previousState = this.#state;
    this.#state = { ...this.#state, ...change };
    this.showState();
    this.bubble?.showContent();
    if ('selected' in change) this.#updateAriaLabel();
  }

  /** Lets the bubble and the bar look as what the user does with them. */
  showState(): void {
    const { hovered, selected } = this.#state;
    const names = {
      'zq-hover': hovered,
      'zq-selected': selected,
      'zq-timeline-item-dragged': this.isDragged(),
    };
    for (const shape of [this.bubble?.ground, this.bar]) {
      for (const [name, isOn] of Object.entries(names))
        shape?.[isOn ? 'addClassName' : 'removeClassName'](name);
    }
  }

  #updateAriaLabel(): void {
    this.bubble?.setAriaProperty('label', this.getAriaLabel());
  }
}
