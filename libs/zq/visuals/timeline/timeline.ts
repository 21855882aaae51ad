/*
 * Shows series of items along a time axis and keeps the axes, the series, the pages and the
 * overview in step with one view of time, held in _viewStartTime and _viewEndTime. A render
 * prepares the axes, checks the options, parses the series, chooses the view and lays everything
 * out; if the items are missing or wrong, a text takes the place of the content. Later moves of
 * the view go through applyTimeZoomCanvasPosition, which lays out anew if the content length has
 * changed and otherwise just has the parts follow. #laidOutLength ties these paths together: it is
 * 0 until a layout exists, and moves are ignored until then. Scrolling across time belongs to a
 * single series and changes neither the view nor the layout.
 */
import { KeyUtils } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { placeKeyboardFocus } from 'zqs/zqlumo-items';
import { type ParsedTimeOptions, TimeComponent, type TimeWheelEvent, toTime } from 'zqs/zqlumo-timecomponent';
import {
  Agent,
  type ComponentCallback,
  ComponentEventType,
  Container,
  type Context,
  EventFactory,
  type FiredEvent,
  type Point,
  Rectangle,
  type SelectionEvent,
  SelectionHandler,
  type SimpleScrollbar,
  type SimpleScrollbarEvent,
  SvgShapeUtils,
} from 'zqs/zqlumo-toolkit';
import type { Interval, Scale, TimeAxis } from 'zqs/zqtimeaxis-toolkit';
import { TimelineAxes } from './axes';
import { LumoTimelineRenderer } from './frame';
import { TimelineAutomation } from './interaction/automation';
import { LumoTimelineEventManager } from './interaction/event-manager';
import { LumoTimelineKeyboardHandler } from './interaction/keyboard-handler';
import { getItemKey } from './items/item-record';
import { LumoTimelineSeriesNode } from './items/series-node';
import { OverviewLink } from './overview/overview-link';
import type { TimelineOverview } from './overview/timeline-overview';
import { Pages } from './pages';
import { animateChanges, type SeriesChanges } from './series/change-animation';
import type { LumoTimelineSeries } from './series/series';
import { MOST_SERIES, SeriesGroup } from './series/series-group';
import { LumoTimelineStyleUtils as Styles } from './styles';
import { LumoTimelineDefaults, type TimelineItem, type TimelineOptions } from './timeline-options';
import { centerItem, chooseViewport, revealItem } from './viewport';

/** Events on an axis of time, which people scroll, zoom and page through. */
export class Timeline extends TimeComponent<TimelineOptions> {
  /**
   * Narrows the type alone: "declare" creates no field, so nothing resets what the base class may
   * have stored under this name.
   */
  declare EventManager: LumoTimelineEventManager;
  /** All but the text that stands in place of missing data. */
  readonly #content = new Container(this.context);
  /**
   * Holds the canvas that _timeZoomCanvas names. The clip is set on this container, not on the
   * canvas inside it.
   */
  readonly #window = new Container(this.context);
  readonly #frame: LumoTimelineRenderer;
  readonly #axes = new TimelineAxes(this.context);
  readonly #series = new SeriesGroup(this);
  /**
   * Fields are initialised from top to bottom, so #content has to stay declared above this one.
   */
  readonly #overview = new OverviewLink(this, this.#content);
  /**
   * Null unless the navigation is discrete. Other methods test this field to choose between
   * turning a page and moving the view freely, so #chooseViewport has to set it on a render before
   * they run.
   */
  #pages: Pages | null = null;
  /**
   * Null where the selection mode is neither single nor multiple, which is also how
   * isSelectionSupported knows.
   */
  #selectionHandler: SelectionHandler | null = null;
  /** The item with wrong times that the log has named last. */
  #wrongKey: unknown;
  /**
   * Set while the text for missing or wrong data is shown; whoever removes the text also sets this
   * back to null.
   */
  #emptyText: { removeFromParent(): void; destroy(): void } | null = null;
  #automation?: TimelineAutomation;
  /** Pixels of the content when it was last laid out; 0 while there is none. */
  #laidOutLength = 0;
  /** Whether the user has zoomed since the options were given, which still name the scale from before that. */
  #isZoomed = false;
  /** The one that is scrolled across time. */
  #panSeries: LumoTimelineSeries | null = null;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoTimelineDefaults(context);
    this.addChild(this.#content);
    this.#frame = new LumoTimelineRenderer(this, this.#content);
    this.#content.addChild(this.#window);
    this._timeZoomCanvas = new Container(context, 'g', 'iCanvas');
    this.#window.addChild(this._timeZoomCanvas);
    this.EventManager = new LumoTimelineEventManager(this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new LumoTimelineKeyboardHandler(this.EventManager));
  }

  // Options

  override Parse(options: TimelineOptions): ParsedTimeOptions {
    // Where toTime gives null, NaN takes its place, so that the parsed start and end are numbers
    // in either case.
    const read = (value: unknown) => toTime(this.context, value) ?? Number.NaN;
    this._isVertical = options.orientation === 'vertical';
    const hasOverview = options.overview?.rendered === 'on';
    // This reads this.Options and not the argument, so the options have to be stored before they
    // are parsed. An overview or pages take over moving through time, and the scrollbar for it
    // goes off.
    const isPaged = this.isDiscreteNavigationMode();
    return {
      start: read(options.start),
      end: read(options.end),
      timeDirScrollbar: hasOverview || isPaged ? 'off' : 'on',
      contentDirScrollbar: 'on',
    };
  }

  /**
   * Cuts the canvas out of the component in a fixed order: first the strip of the overview, then
   * the frame is prepared with the rest, and last the room for the page arrows goes off both ends.
   * In a horizontal timeline, a space with x 0 and w 800 and an offset of 40 gives a _startX of 40
   * and a _canvasLength of 720.
   */
  override applyStyleValues(): void {
    const space = new Rectangle(0, 0, this.Width, this.Height);
    const hasOverview = this.Options.overview?.rendered === 'on';
    if (hasOverview) {
      const size = Styles.getOverviewSize() + Styles.getBubbleSpacing();
      space[this._isVertical ? 'w' : 'h'] -= size;
      // In a vertical timeline read from right to left the overview takes the left side, so the
      // rest begins after it.
      if (this._isVertical && this.isRTL()) space.x += size;
    }
    // Series beyond MOST_SERIES get no place, and a missing list counts as 0.
    this.#frame.prepare(space, Math.min(this.Options.series?.length ?? 0, MOST_SERIES));
    const offset = this.getDiscreteOffset();
    this._startX = space.x + (this._isVertical ? 0 : offset);
    this._startY = space.y + (this._isVertical ? offset : 0);
    // Stays at least 1, even if the arrows need more than there is: a width of 60 with an offset
    // of 40 would give -20.
    this._canvasLength = Math.max((this._isVertical ? space.h : space.w) - 2 * offset, 1);
    this._canvasSize = Math.max(this._isVertical ? space.w : space.h, 0);
  }

  /**
   * Replaces the selection handler just when the mode changes, so that a selection outlives new
   * options with the same mode. With no handler and no mode both sides of the comparison are
   * undefined, and nothing happens either.
   */
  override SetOptions(options?: Partial<TimelineOptions> | null): void {
    super.SetOptions(options);
    const { selectionMode: mode } = this.Options;
    const isSelectable = mode === SelectionHandler.TYPE_SINGLE || mode === SelectionHandler.TYPE_MULTIPLE;
    if (this.#selectionHandler?.getType() === mode) return;
    this.#selectionHandler?.clearSelection(true);
    this.#selectionHandler = isSelectable ? new SelectionHandler(this.context, mode) : null;
    this.EventManager.setSelectionHandler(this.#selectionHandler);
  }

  /**
   * Asks the minor axis as it was last prepared, which is why render calls this after
   * #axes.prepare.
   */
  override hasValidOptions(): boolean {
    return this.#axes.minor.hasValidOptions() && this.hasValidSeriesItems();
  }

  /**
   * A single wrong item makes the whole timeline invalid. An item is wrong if its start can't be
   * read or if it ends before it starts: from 1000 to 1000 is fine, from 1000 to 999 is not, and a
   * missing end is allowed.
   */
  hasValidSeriesItems(): boolean {
    const isWrong = ({ start, end }: TimelineItem) => {
      const from = toTime(this.context, start);
      const to = toTime(this.context, end);
      return from === null || (to !== null && to < from);
    };
    const lists = (this.Options.series ?? []).map(({ items }) => items);
    // The outer search finds the first list with a wrong item, the inner one the item in it.
    const wrongItem = lists.find((items) => items?.some(isWrong))?.find(isWrong);
    const key = wrongItem && getItemKey(wrongItem);
    // Validity is asked for on renders and on turns of the wheel, so the log names an item again
    // only after another wrong one or a valid state came between.
    if (wrongItem && !KeyUtils.equals(key, this.#wrongKey)) {
      Logger.error('A timeline shows nothing, since the times of this item are wrong: %o', wrongItem);
    }
    this.#wrongKey = key;
    return !wrongItem;
  }

  // Drawing

  override render(options: Partial<TimelineOptions> | null | undefined, width: number, height: number): void {
    // All stands where it belongs before it is laid out anew.
    this.StopAnimation(true);
    // Tips stay interrupted until #finishRender resumes them, which may be after an animation.
    this.EventManager.interruptTip();
    // Has to be read before the series are parsed, since having none is what marks the first
    // display.
    const isFirst = this.#series.all.length === 0;
    // Size, content length and scale are noted before super.render and #axes.prepare can replace
    // them; the end of this method compares the places, and a zoomed timeline gets its scale back.
    const scale = this.#describeScale();
    const axisScale = this.#axes.minor.getScale();
    let changes: SeriesChanges[] = [];
    // While this is 0, a move of the view during super.render returns early instead of laying out
    // series that don't fit the new options yet. It stays 0 if the empty text is shown.
    this.#laidOutLength = 0;
    super.render(options, width, height);
    this.#axes.prepare(this.Options);
    // A render without options, as after a change of size, keeps the user's zoom. New options end
    // it, except in the middle of a pinch.
    if (options && !this.isPinching()) this.#isZoomed = false;
    // The options still name the scale from before the zoom, so the scale is chosen again, with
    // the one shown until now as the least.
    if (this.#isZoomed) this.#chooseScale(axisScale);
    const hasItems = Boolean(this.Options.series?.some(({ items }) => items?.length));
    if (!this.hasValidOptions() || !hasItems) {
      this.#renderEmptyText(hasItems);
    } else {
      this.#emptyText?.removeFromParent();
      this.#emptyText?.destroy();
      this.#emptyText = null;
      this.#content.setVisible(true);
      // Without new options the nodes stay as they are and there are no changes to animate.
      if (options) changes = this.#series.parse(this._timeZoomCanvas!);
      // The order matters from here on: the view is chosen with the scale that is now set, the
      // layout needs the view, and the selection and the keyboard need items that have been laid
      // out.
      this.#chooseViewport();
      this.#layOut();
      this.#frame.renderNavigationArrows();
      this.renderTimeZoomCanvas(this.#window);
      this.#frame.renderZoomControls();
      this.#overview.render();
      this.applyInitialSelections();
      this.#placeKeyboard();
    }
    this.renderAriaLiveRegion(SvgShapeUtils.getUniqueId('liveRegion'));
    this.EventManager.followRender();
    this.UpdateAriaAttributes();
    const type = isFirst ? this.Options.animationOnDisplay : this.Options.animationOnDataChange;
    // During a drag the items take their new places at once, so that no animation works against
    // the pointer.
    const mayAnimate = this.MayAnimate() && type === 'auto' && !this.EventManager.isDragging();
    // When all places are others, nobody could follow the items.
    if (this.#describeScale() !== scale) for (const change of changes) change.kept = [];
    const animation = mayAnimate ? animateChanges(this, changes) : null;
    if (animation) {
      // Removed displayables stay until the animation is over, because #finishRender is what
      // destroys them.
      animation.setOnEnd(() => this.#finishRender(changes), this);
      this.PlayAnimation(animation);
    } else {
      this.#finishRender(changes);
    }
  }

  /**
   * Sums up what the places of items in pixels depend on, such as "800,400,2400". If the text
   * differs after a render, the items are not animated from their old places.
   */
  #describeScale(): string {
    return [this.Width, this.Height, this.#laidOutLength].join();
  }

  /**
   * Ends a render, at once or after its animation. It also runs when the next render stops that
   * animation: the removed displayables are destroyed then too, but tips stay interrupted and no
   * completion is reported.
   */
  #finishRender(changes: readonly SeriesChanges[]): void {
    this.#finishChanges(changes);
    this.ResumeListening();
    // Else the next render has begun, which will tell the host itself.
    const isOver = !this.AnimationStopped;
    // Both fields are reset before the early return, so that the next render doesn't find a
    // stopped animation.
    this.Animation = null;
    this.AnimationStopped = false;
    if (!isOver) return;
    this.EventManager.resumeTip();
    this.RenderComplete();
  }

  override renderTimeZoomCanvas(container: Container): void {
    super.renderTimeZoomCanvas(container);
    const { x, y, w, h } = this.getCanvasBounds();
    const offset = this.getDiscreteOffset();
    // What lies beside a page shows below the arrows.
    const [dx, dy] = this._isVertical ? [0, offset] : [offset, 0];
    // With pages, a canvas from 40 to 760 and an offset of 40 are clipped from 0 to 800. Without
    // pages the offset is 0 and the clip is the canvas itself.
    LumoTimelineRenderer.clip(container, new Rectangle(x - dx, y - dy, w + 2 * dx, h + 2 * dy));
  }

  /** Called after each move of the view. Where the zoom has changed, the scale and all places follow. */
  override applyTimeZoomCanvasPosition(): void {
    super.applyTimeZoomCanvasPosition();
    // Nothing has been laid out, either because a render is still under way or because the empty
    // text is shown.
    if (this.#laidOutLength === 0) return;
    const length = this.getContentLength();
    // Compares the ratio and not the difference, so that rounding doesn't cause a new layout: at
    // 2000 pixels, changes of up to 0.002 count as none.
    if (Math.abs(length / this.#laidOutLength - 1) > 1e-6) {
      this.#isZoomed = true;
      // The scale has to be set before the layout, which ends by drawing the axes with it.
      this.#chooseScale();
      this.#layOut();
    }
    this.#followView();
  }

  /** @param least a scale that stays where there is no longer room for all of its labels */
  #chooseScale(least: Scale | null = null): void {
    const { minor } = this.#axes;
    // The scale that fits the content length is taken unless the least one needs more length. If
    // they need 1800 and 3000 pixels, the least one stays; a missing scale counts as 0.
    const fitting = minor.findScale(this.getContentLength());
    const getLength = (scale: Scale | null) => (scale ? minor.getFittingLength(scale) : 0);
    const scale = getLength(least) > getLength(fitting) ? least : fitting;
    // Where zooming is off, the scale from the options stays untouched.
    if (scale && this.isZoomable()) minor.setTimeScale(scale);
  }

  /** Lays the series out beside the axis, whatever the zoom and the size are now. */
  #layOut(): void {
    // Stored first, because #followView passes it to the axes and later moves compare against it.
    // The texts come after the series, since they are put at the places that the series have just
    // been given.
    this.#laidOutLength = this.getContentLength();
    this.#series.layOut(this.#laidOutLength, this.getCanvasBounds(), this.#axes.getVisibleSize());
    this.#frame.renderTexts(this.#series.places);
    this.#followView();
  }

  /**
   * Brings the parts up to date with the present view without laying anything out, so it is also
   * enough after scrolling a series.
   */
  #followView(): void {
    const view = { start: this.getViewportStartTime(), end: this.getViewportEndTime() };
    // The overview and the application also bring the view to where no page begins.
    if (this.#pages && !this.#pages.has(view)) this.#pages = new Pages(view, this.getRange());
    const offset = this.getDiscreteOffset();
    // Widened by the offset on both sides, so that items beside a page are there below the arrows;
    // the clip is widened in the same way.
    const [start, end] = [this.getDatePos(view.start) - offset, this.getDatePos(view.end) + offset];
    // The lines across the series ask the axes where they are.
    this.#axes.render(this._timeZoomCanvas!, this.#series.getAxisStart(), this.#laidOutLength, view);
    for (const series of this.#series.all) series.follow(start, end);
    this.#frame.followView();
    this.getOverview()?.followView();
  }

  #chooseViewport(): void {
    const range = this.getRange();
    const view = chooseViewport(
      range,
      this._viewStartTime,
      this._viewEndTime,
      this.#axes.minor,
      this._canvasLength,
    );
    this._viewStartTime = view.start;
    this._viewEndTime = view.end;
    // Continuous navigation drops the pages. Existing pages keep the current one and just learn
    // the new range, so a render doesn't send the user back to the first page.
    if (!this.isDiscreteNavigationMode()) this.#pages = null;
    else if (this.#pages) this.#pages.range = range;
    else this.#pages = new Pages(view, range);
  }

  #renderEmptyText(hasItems: boolean): void {
    const { labelInvalidData = '', labelNoData = '' } = this.Options.translations ?? {};
    // Also removes an earlier empty text, so that two never lie on top of each other.
    this.clearComponent();
    const space = new Rectangle(0, 0, this.Width, this.Height);
    // Takes the first series whose text is not empty. It counts just where there are no items; if
    // there are items, the options are invalid and the text says so.
    const ownText = this.Options.series?.find(({ emptyText }) => emptyText)?.emptyText;
    const text = hasItems ? labelInvalidData : (ownText ?? labelNoData);
    this.#emptyText = this.renderEmptyText(
      this,
      text,
      space,
      this.EventManager,
      Styles.getEmptyTextStyle(this.Options),
    );
  }

  /** Leaves nothing but the ground. */
  clearComponent(): void {
    this.#emptyText?.removeFromParent();
    this.#emptyText?.destroy();
    this.#emptyText = null;
    // Parsing an empty record has a series report what it no longer needs, which is destroyed at
    // once, without an animation.
    for (const series of this.#series.all) this.#finishChanges([series.parse({})]);
    this.#content.setVisible(false);
    this.#frame.removeZoomControls();
    // The focus may be on a node that has just been destroyed.
    this.EventManager.setFocus(null);
  }

  /**
   * Render calls this only when the animation has ended, because the animation may still show what
   * was removed.
   */
  #finishChanges(changes: readonly SeriesChanges[]): void {
    for (const { removed } of changes) {
      for (const displayable of removed) {
        displayable.removeFromParent();
        displayable.destroy();
      }
    }
  }

  // The parts

  getSeries(): readonly LumoTimelineSeries[] {
    return this.#series.all;
  }

  getItems(): LumoTimelineSeriesNode[] {
    return this.#series.getItems();
  }

  /** Also those that began before the timeline does, of which people see only the bars. */
  getSeenItems(): LumoTimelineSeriesNode[] {
    return this.#series.getNodes().filter((item) => item.isSeen());
  }

  /** What lies in a part of the component. */
  findItems(area: Rectangle): LumoTimelineSeriesNode[] {
    return this.#series.findItems(area);
  }

  getOverview(): TimelineOverview | null {
    return this.#overview.overview;
  }

  /** Across time, in pixels. */
  getOverviewSize(): number {
    return Styles.getOverviewSize();
  }

  getTimeAxis(): TimeAxis {
    return this.#axes.minor;
  }

  /** The axis of the longer intervals, if there is one. */
  getSeriesTimeAxis(): TimeAxis | null {
    return this.#axes.major;
  }

  /** For when the application shows something else in bubbles, or when that has ended with the page. */
  forgetBubbles(): void {
    this.#series.forgetBubbles();
  }

  getSeriesPlace(index: number): Rectangle {
    // Comes from the last layout, so it is out of date between new options and #layOut.
    return this.#series.places[index];
  }

  getRange(): Interval {
    return { start: this._start, end: this._end };
  }

  /**
   * Feelers exist in horizontal timelines alone, and there they are on unless the options say
   * "off".
   */
  isFeelerEnabled(): boolean {
    return !this._isVertical && this.Options.itemDefaults?.feelers !== 'off';
  }

  /** Whether fingers explore the page. */
  isReadByTouch(): boolean {
    return Agent.isTouchDevice();
  }

  getAutomation(): TimelineAutomation {
    this.#automation ??= new TimelineAutomation(this);
    return this.#automation;
  }

  // Selection

  isSelectionSupported(): boolean {
    return this.#selectionHandler !== null;
  }

  getSelectionHandler(): SelectionHandler | null {
    return this.#selectionHandler;
  }

  applyInitialSelections(): void {
    const handler = this.#selectionHandler;
    // While the user is selecting, the options may not have the latest ids yet, since processEvent
    // writes them with the selection event. The handler's own ids are used then, so that a render
    // in between loses nothing.
    const selection = this.EventManager.isSelecting() ? handler?.getSelectedIds() : this.Options.selection;
    handler?.processInitialSelections(selection, selection ? this.getSeenItems() : null);
  }

  /**
   * Stores a copy, so that later changes to the caller's array don't reach the options. No event
   * is sent from here.
   */
  override select(selection: readonly unknown[]): void {
    this.Options.selection = [...selection];
    this.applyInitialSelections();
  }

  /**
   * Stores the selection before the event goes on, so that a listener that renders again finds the
   * new one. Events that the overview claims are not passed to the base class.
   */
  override processEvent(event: FiredEvent, source?: unknown): void {
    if (event.type === ComponentEventType.SELECTION) {
      this.Options.selection = (event as SelectionEvent).selection;
    }
    if (!this.#overview.follow(event)) super.processEvent(event, source);
  }

  findItem(id: unknown): LumoTimelineSeriesNode | undefined {
    return this.getSeenItems().find((item) => KeyUtils.equals(item.getId(), id));
  }

  // Zooming and scrolling

  isZoomable(): boolean {
    return this.#axes.minor.isZoomable() && !this.isDiscreteNavigationMode();
  }

  /**
   * Where nothing zooms, the least and the greatest length are both the present one, which leaves
   * no room for a zoom.
   */
  override getMinContentLength(): number {
    return this.isZoomable() ? this._canvasLength : this.getContentLength();
  }

  override getMaxContentLength(): number {
    if (!this.isZoomable()) return this.getContentLength();
    // Not less than the canvas, so that the greatest length can't fall below the least: 500 from
    // the axis and a canvas of 720 give 720.
    return Math.max(this.#axes.minor.getMaxContentLength(), this._canvasLength);
  }

  override createViewportChangeEvent(): FiredEvent {
    const scale = this.#axes.minor.getScale();
    // A scale is either a name or an object with a name; without a scale the event carries an
    // empty text.
    const name = typeof scale === 'string' ? scale : (scale?.name ?? '');
    const [start, end] = [this.getViewportStartTime(), this.getViewportEndTime()];
    return EventFactory.newTimelineViewportChangeEvent(start, end, name);
  }

  /** Where nothing zooms, the page scrolls. */
  override HandleMouseWheel(event: TimeWheelEvent): void {
    if (!this.hasValidOptions() || !this.isZoomable()) return;
    super.HandleMouseWheel(event);
    const { zoomWheelDelta, zoomTime = 0, zoomCompLoc = 0 } = event;
    if (!zoomWheelDelta) return;
    // The event has page coordinates while the bounds are in those of the stage, so they are
    // converted before the test. Turns of the wheel outside the graphical area don't zoom.
    const { x, y } = this.context.pageToStageCoords(event.pageX, event.pageY);
    if (!this.getGraphicalAreaBounds().containsPoint(x, y)) return;
    this.handleZoomWheel(this.getContentLength() * zoomWheelDelta, zoomTime, zoomCompLoc, true);
  }

  override processScrollbarEvent(event: SimpleScrollbarEvent, scrollbar: SimpleScrollbar): void {
    super.processScrollbarEvent(event, scrollbar);
    // The scrollbars across time may be missing, a single one or a list, and flat() makes a list
    // of each case. The position in it is the index of the series; -1 means another scrollbar,
    // which the base class has dealt with.
    const index = [this.contentDirScrollbar ?? []].flat().indexOf(scrollbar);
    if (index < 0) return;
    this.#series.all[index].setScroll(event.newMin);
    this.#followView();
  }

  override beginDragPan(position: Point): void {
    // Fixed at the start, so that the same series scrolls for the whole drag even if the pointer
    // leaves it.
    this.#panSeries = this.#series.find(position.x, position.y);
    super.beginDragPan(position);
  }

  override panBy(dx: number, dy = 0): void {
    // Pages are turned.
    if (!this.isDiscreteNavigationMode()) super.panBy(dx, dy);
    // The part of the movement across time: dx in a vertical timeline, dy in a horizontal one. The
    // view is followed again just if the series has really scrolled.
    const travel = this._isVertical ? dx : dy;
    if (travel === 0 || !this.#getScrolledSeries()?.scrollBy(travel)) return;
    this.#followView();
  }

  override canPanBy(dx: number, dy: number): boolean {
    // The comparison tells whether the movement is mostly sideways, and a vertical timeline turns
    // the answer round. With dx 10 and dy 3 this is true for a horizontal timeline and false for a
    // vertical one.
    const isAlongTime = Math.abs(dx) > Math.abs(dy) !== this._isVertical;
    return !(isAlongTime && this.isDiscreteNavigationMode()) && super.canPanBy(dx, dy);
  }

  protected override canScrollBy(length: number): boolean {
    return this.#getScrolledSeries()?.canScrollBy(length) ?? false;
  }

  /**
   * The series being dragged comes first, then that of the focused item, then the first one. The
   * focus may be something without getSeries, hence the optional call.
   */
  #getScrolledSeries(): LumoTimelineSeries | undefined {
    const focus = this.EventManager.getFocus() as Partial<LumoTimelineSeriesNode> | null;
    return this.#panSeries ?? focus?.getSeries?.() ?? this.#series.all[0];
  }

  override endDragPan(): void {
    this.#panSeries = null;
    super.endDragPan();
  }

  /** Brings an item that the keyboard goes to into view, as little as that takes. */
  updateScrollForItemNavigation(item: LumoTimelineSeriesNode): void {
    // Null means that the item already is in view along time, and then it is enough to follow the
    // scrolled series. The item is drawn before the view moves, so that the focus has something to
    // show on.
    const view = revealItem(this, item);
    item.getSeries().showItem(item);
    item.getSeries().ensureDrawn(item);
    if (!view) this.#followView();
    else if (this.#pages) this.discreteScrollIntoViewport(item);
    else this.#moveView(view);
  }

  /** Brings an item to the middle. */
  updateScrollForItemSelection(item: LumoTimelineSeriesNode): void {
    // Scrolls the series without redrawing; both ways below end in a redraw for the new view.
    item.getSeries().showItem(item);
    if (this.#pages) this.discreteScrollIntoViewport(item);
    else this.#moveView(centerItem(this, item));
  }

  /**
   * Sets both times before the canvas is placed by them, and then tells the application, unless a
   * drag is under way.
   */
  #moveView({ start, end }: Interval): void {
    this._viewStartTime = start;
    this._viewEndTime = end;
    this.applyTimeZoomCanvasPosition();
    // While an item is dragged, the view may still go back.
    if (!this.EventManager.isDragging()) this.dispatchEvent(this.createViewportChangeEvent());
  }

  // The keyboard

  /** Has the keyboard begin where the user looks, if there is an item. */
  bringFocusIntoView(): void {
    const focus = this.EventManager.getFocus();
    const isInView = (item: LumoTimelineSeriesNode) => revealItem(this, item) === null;
    if (!(focus instanceof LumoTimelineSeriesNode) || isInView(focus)) return;
    // People may have clicked it where the edge cuts it.
    const isSeen = this.findItems(this.getGraphicalAreaBounds()).includes(focus);
    // Takes the first item that is wholly in view. If there is none, the focus stays where it is.
    if (!isSeen) this.EventManager.setFocus(this.getItems().find(isInView) ?? focus);
  }

  /** The keyboard goes to the nearest item when its own is gone. */
  #placeKeyboard(): void {
    const before = this.EventManager.getFocus();
    let closest: LumoTimelineSeriesNode | undefined;
    if (before instanceof LumoTimelineSeriesNode) {
      // The old node may be gone, so its neighbours are looked up in the series that now has the
      // same index. If there are fewer series than before, the list is empty.
      const series = this.#series.all[before.getSeries().index];
      closest = LumoTimelineKeyboardHandler.getClosestItem(before, series?.getItems() ?? []);
    }
    placeKeyboardFocus(this.EventManager, this.getItems(), closest);
    const focus = this.EventManager.getFocus();
    const isNew = focus instanceof LumoTimelineSeriesNode && focus !== before;
    // Scrolls just for people who see the keyboard focus; for others the view stays put when the
    // focus changes.
    if (isNew && focus.isShowingKeyboardFocusEffect()) this.updateScrollForItemNavigation(focus);
  }

  // Pages

  isDiscreteNavigationMode(): boolean {
    return this.Options.viewportNavigationMode === 'discrete';
  }

  /** Pixels on either side of a page, where the arrows are. */
  getDiscreteOffset(): number {
    return this.isDiscreteNavigationMode() ? Styles.getNavButtonBackgroundWidth() : 0;
  }

  canTurnPage(steps: number): boolean {
    return this.#pages?.canTurn(steps) ?? false;
  }

  turnPage(steps: number): void {
    // Does nothing without pages or where there is no page to turn to, so no event is sent then.
    if (this.#pages?.turn(steps)) this.#moveView(this.#pages.current);
  }

  /** Turns to the page that an item is on. Where that is the present one, it may still have been scrolled to the item. */
  discreteScrollIntoViewport(item: LumoTimelineSeriesNode): void {
    // The start time decides, so an item that spans several pages leads to the one it begins on.
    if (this.#pages?.turnTo(item.getDragStartTime())) this.#moveView(this.#pages.current);
    else this.#followView();
  }
}
