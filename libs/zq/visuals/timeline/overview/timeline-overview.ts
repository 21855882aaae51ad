/*
 * Draws a timeline's whole time range in small, with bars near the axis for items that take time
 * and stacked markers above them for the rest. A call of renderFor compares the frame and the item
 * data with those of the last drawing, and then does nothing, redraws the markers that changed, or
 * renders everything. While the user holds the window, drawing is put off until endDragPan.
 * Pointer events find their item through the drawn shape, whereas the timeline reaches a shape by
 * the id of its item, so both maps are rebuilt together with the markers.
 */
import { type GivenOverviewOptions, Overview, type OverviewTick, OverviewUtils } from 'zqs/zqlumo-overview';
import {
  ArrayUtils,
  type ComponentCallback,
  Container,
  type Context,
  type Displayable,
  EventFactory,
  type LumoMouseEvent,
  type LumoTouchEvent,
  SimpleMarker,
} from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import { TimeAxis } from 'zqs/zqtimeaxis-toolkit';
import { TimelineAxes } from '../axes';
import type { LumoTimelineSeriesNode } from '../items/series-node';
import { assignLevels } from '../series/duration-levels';
import type { Timeline } from '../timeline';
import { findMarkerSize, stackMarkers } from './marker-places';

/** Of a round marker, and of a bar with the room to the next, in pixels. */
const LARGEST_MARKER = 12;
/**
 * A bar 4 pixels thick in a step of 6 leaves 2 pixels to the next level.
 */
const BAR = { size: 4, step: 6 };
const SHORTEST_BAR = 2;
const AXIS_SIZE = 18;

const TRANSPARENT = 'rgba(0,0,0,0)';
const BORDER_COLOR = '#5c6872';
const FILTER_COLOR = 'rgba(5,65,135,0.1)';

interface Marker {
  item: LumoTimelineSeriesNode;
  /** Pixels from the start of the time to the middle, and from the far side to it. */
  along: number;
  /**
   * Counted towards the axis, so a larger value lies nearer to it.
   */
  across: number;
  /**
   * Along time, while size is the thickness across it; the two are equal for round markers.
   */
  length: number;
  size: number;
  isRound: boolean;
}

interface DrawnMarker {
  shape: SimpleMarker;
  /** All that its drawing depends on. */
  look: unknown[];
}

/** What an item's marker looks like, wherever it stands. */
function describeLook(item: LumoTimelineSeriesNode): unknown[] {
  // Whatever #drawMarker reads from the item has to be listed here too, or a change of it would
  // leave the old shape standing.
  const { markerShape, markerScaleX, markerScaleY, markerFillColor, markerOpacity } = item.getRecord();
  return [markerShape, markerScaleX, markerScaleY, markerFillColor ?? item.getColor(), markerOpacity];
}

/** The small view of all of a timeline, with a marker for each item. */
export class TimelineOverview extends Overview {
  #markers = new Map<LumoTimelineSeriesNode, DrawnMarker>();
  /** By the ids of their items. */
  #shapes = new ZqMap<unknown, SimpleMarker>();
  #items = new Map<Displayable, LumoTimelineSeriesNode>();
  /**
   * The parent of the marker shapes. renderData replaces it, so it mustn't be kept elsewhere.
   */
  #layer = new Container(this.context);
  /**
   * In the order of selection; the marker selected last carries the class zq-active.
   */
  #selected: SimpleMarker[] = [];
  /**
   * Separate from the timeline's own axis, because #getTicks prepares it with other options and
   * another length.
   */
  readonly #axis = new TimeAxis(this.context);
  /** What the last drawing was made for. */
  #frame: unknown[] = [];
  #data: unknown[] = [];
  /** Whether there is something new that waits until nobody holds the window. */
  #isLate = false;

  constructor(
    context: Context,
    callback: ComponentCallback,
    private readonly _timeline: Timeline,
  ) {
    super(context, callback, _timeline);
  }

  /** Draws all items, and the window over what is in view. */
  renderFor(timeline: Timeline): void {
    const { x, y, w, h } = timeline.getGraphicalAreaBounds();
    const isVertical = timeline.isVertical();
    const size = timeline.getOverviewSize();
    const [width, height] = isVertical ? [size, h] : [w, size];
    // A vertical overview stands at the right edge, or at the left one in right-to-left pages; a
    // horizontal one lies at the bottom. With a height of 400 and a size of 60 it begins at 340.
    const across =
      isVertical && timeline.isRTL() ? 0 : timeline[isVertical ? 'getWidth' : 'getHeight']() - size;
    this.setTranslate(isVertical ? across : x, isVertical ? y : across);
    // New data doesn't take the window out of the user's hand, even if it leaves less room.
    this.#isLate = this._moveDrawable !== null;
    // #frame and #data stay as they were, so the later call still sees the difference and draws
    // it.
    if (this.#isLate) return;
    this.#draw(timeline, width, height);
    this.followView();
  }

  /** Most changes of the data don't show here. */
  #draw(timeline: Timeline, width: number, height: number): void {
    const isVertical = timeline.isVertical();
    const { start, end } = timeline.getRange();
    const ticks = this.#getTicks(timeline, isVertical ? height : width);
    // The language of the page may change.
    const labels = ticks.map(({ label }) => label);
    // Kept flat, so that the labels are compared one by one with the numbers. Whatever
    // #makeOptions takes from the timeline and isn't listed here reaches the screen only with the
    // next full render. The viewport is left out on purpose of speed: followView moves the window
    // without a new drawing.
    const frame = [width, height, start, end, isVertical, timeline.isZoomable(), ...labels];
    const isFramed = ArrayUtils.equals(frame, this.#frame);
    // The item itself is part of the list, so a new item object with the same times counts as a
    // change, as does another order.
    const data = timeline
      .getSeenItems()
      .flatMap((item) => [item, item.getStartTime(), item.getEndTime(), ...describeLook(item)]);
    if (isFramed && ArrayUtils.equals(data, this.#data)) return;
    this.#frame = frame;
    this.#data = data;
    // With the same frame the axis and the window can stay, and #drawMarkers reuses the shapes
    // that still fit.
    if (isFramed) this.#drawMarkers();
    else this.render(this.#makeOptions(timeline, ticks), width, height);
    this.#showSelection();
  }

  override endDragPan(): void {
    super.endDragPan();
    // Comes after the base class has ended its drag, since renderFor puts the work off again for
    // as long as _moveDrawable is set.
    if (this.#isLate) this.renderFor(this._timeline);
  }

  /** Brings the window to what is in view. */
  followView(): void {
    // There are no options before the first render, and a window in the user's hand mustn't be
    // pulled away.
    if (this._moveDrawable || !this.Options) return;
    const [start, end] = [this._timeline.getViewportStartTime(), this._timeline.getViewportEndTime()];
    const axis = this.isVertical() ? this.yAxis : this.xAxis;
    const limits = this.isVertical() ? this.getLimitsY() : this.getLimitsX();
    axis.setRange(start, end, limits);
    this.placeWindow();
  }

  override isLeftAndRightFilterRendered(): boolean {
    return true;
  }

  override renderData(): void {
    // Forgetting the old shapes makes #drawMarkers create every marker anew, so that all of them
    // land in the new layer.
    this.#markers = new Map();
    this.#layer = new Container(this.context);
    this.addChild(this.#layer);
    this.#drawMarkers();
  }

  /** Draws those anew that look different from before. */
  #drawMarkers(): void {
    const before = this.#markers;
    this.#markers = new Map();
    this.#shapes = new ZqMap();
    this.#items = new Map();
    for (const marker of this.#placeMarkers()) {
      const { item } = marker;
      // Compared by position, so #placeBar and #placeMarkers have to build their markers with the
      // same order of keys.
      const look = [...Object.values(marker), ...describeLook(item)];
      const known = before.get(item);
      const isSame = known !== undefined && ArrayUtils.equals(look, known.look);
      // What is left in the old map after the loop belongs to items that are gone or look
      // different, and is destroyed below.
      if (isSame) before.delete(item);
      const shape = isSame ? known.shape : this.#drawMarker(marker);
      this.#markers.set(item, { shape, look });
      this.#items.set(shape, item);
      // Items without an id get a marker that reacts to the pointer, but can't be highlighted or
      // selected by id.
      if (item.getId() != null) this.#shapes.set(item.getId(), shape);
    }
    for (const { shape } of before.values()) {
      shape.removeFromParent();
      shape.destroy();
    }
  }

  /** What takes time gets a bar at the axis, and the rest stands above. */
  #placeMarkers(): Marker[] {
    // toSorted makes a copy, so the timeline's own list keeps its order.
    const items = this._timeline.getSeenItems().toSorted((a, b) => a.getStartTime() - b.getStartTime());
    const room =
      (this.isVertical() ? this.Width - this.getTimeAxisWidth() : this.Height - this.getTimeAxisHeight()) - 2;
    const bars = items.filter((item) => item.hasDuration());
    const levels = assignLevels(
      bars.map((item) => ({ start: item.getStartTime(), end: item.getEndTime() ?? 0 })),
    );
    // Levels count from 1 at the axis. Without bars this is 0, and the points get the whole room.
    const highest = levels.reduce((most, level) => Math.max(most, level), 0);
    // Where many things take place at once, their bars share the room.
    const step = Math.min(BAR.step, room / 2 / Math.max(highest, 1));
    const ground = room - highest * step;
    const points = items
      .filter((item) => !item.hasDuration())
      .map((item) => ({ item, along: this.getTimePlace(item.getStartTime()) }))
      // Right to left, the last come first.
      .sort((a, b) => a.along - b.along);
    // stackMarkers looks back only as far as neighbours are near, which needs places in ascending
    // order.
    const places = points.map(({ along }) => along);
    const size = findMarkerSize(places, LARGEST_MARKER, ground);
    // Without a limit the stacking never stops early, so there is a height for each point to be
    // read by index below.
    const { heights } = stackMarkers(places, size, Number.POSITIVE_INFINITY);
    return [
      ...bars.map((item, i) => this.#placeBar(item, room - (levels[i] - 0.5) * step, step)),
      ...points.map((point, i) => ({
        ...point,
        across: ground - heights[i],
        length: size,
        size,
        isRound: true,
      })),
    ];
  }

  #placeBar(item: LumoTimelineSeriesNode, across: number, step: number): Marker {
    const [start, end] = [item.getStartTime(), item.getEndTime() ?? 0].map((time) => this.getTimePlace(time));
    const limit = this.getOverviewSize();
    // Right to left, the end comes before the start, hence the sorting by minimum and maximum.
    // Parts outside the overview are cut off.
    const [from, to] = [Math.max(Math.min(start, end), 0), Math.min(Math.max(start, end), limit)];
    const length = Math.max(to - from, SHORTEST_BAR);
    // Keeps a lengthened bar inside. With a limit of 100, a bar from 99.5 to 100 becomes 2 long
    // and has its middle at 99 instead of 100.5.
    const along = Math.min(from + length / 2, limit - length / 2);
    // Leaves a pixel between levels that had to move together: a step of 3 gives bars of 2. Below
    // a step of 2 the thickness stays at 1.
    const size = Math.min(BAR.size, Math.max(step - 1, 1));
    return { item, along, across, length, size, isRound: false };
  }

  #drawMarker({ item, along, across, length, size, isRound }: Marker): SimpleMarker {
    const { markerShape = SimpleMarker.CIRCLE, markerScaleX = 1, markerScaleY = 1 } = item.getRecord();
    const { markerFillColor: color = item.getColor(), markerOpacity = 1 } = item.getRecord();
    // The labels of columns stand where people begin to read.
    const middle = this.isVertical() && !this.isRTL() ? this.Width - across : across;
    // Time runs down a vertical overview, so the two directions change places.
    const [x, y, width, height] = this.isVertical()
      ? [middle, along, size, length]
      : [along, middle, length, size];
    // The shape and the scales of the record apply to round markers; a bar keeps the length that
    // its time gives it.
    const shape = isRound
      ? this.#makeShape(markerShape, x, y, width * markerScaleX, height * markerScaleY)
      : this.#makeShape(SimpleMarker.RECTANGLE, x, y, width, height);
    shape.setClassName('zq-timeline-marker');
    if (color) shape.setSolidFill(color);
    else shape.addClassName('zq-timeline-marker-plain');
    shape.setAlpha(markerOpacity);
    this.#layer.addChild(shape);
    return shape;
  }

  #makeShape(type: string, x: number, y: number, width: number, height: number): SimpleMarker {
    return new SimpleMarker(this.context, type, x, y, width, height, null, width === height, false, 'marker');
  }

  // Hands

  override HandleShapeMouseOver(event: LumoMouseEvent): Displayable | null {
    const drawable = super.HandleShapeMouseOver(event);
    const item = drawable && this.#items.get(drawable);
    // The base class also reports shapes that aren't markers, and these are passed on untouched.
    if (!item) return drawable;
    const text = item.getRecord().markerShortDesc ?? item.getTitle();
    if (text) this.context.getTooltipManager().showDatatip(event.pageX, event.pageY, text, '#000000');
    if (this._timeline.isSelectionSupported() && !item.isSelected()) {
      // The timeline answers by showing the hover effect on its item without calling back, so the
      // marker here is highlighted separately.
      this.dispatchEvent(EventFactory.newTimelineOverviewEvent('highlight', item.getId()));
      this.highlightItem(item.getId());
    }
    return drawable;
  }

  override HandleShapeMouseOut(event: LumoMouseEvent): Displayable | null {
    const drawable = super.HandleShapeMouseOut(event);
    const item = drawable && this.#items.get(drawable);
    if (!item) return drawable;
    this.context.getTooltipManager().hideTooltip();
    // Not tied to the conditions of the mouse-over, because a click may have selected the item in
    // the meantime and its highlight must still go.
    this.dispatchEvent(EventFactory.newTimelineOverviewEvent('unhighlight', item.getId()));
    this.unhighlightItem(item.getId());
    return drawable;
  }

  override HandleShapeClick(
    event: LumoMouseEvent | LumoTouchEvent,
    pageX: number,
    pageY: number,
  ): Displayable | null {
    const drawable = super.HandleShapeClick(event, pageX, pageY);
    const item = drawable && this.#items.get(drawable);
    if (!item || !this._timeline.isSelectionSupported()) return drawable;
    // Where touch is supported there may be no modifier key to hold, so a tap adds to the
    // selection like a click with Ctrl or Shift.
    const isMulti = OverviewUtils.supportsTouch() || 'touches' in event || event.ctrlKey || event.shiftKey;
    this._timeline.EventManager.ProcessSelectionEventHelper(item, isMulti);
    this._timeline.updateScrollForItemSelection(item);
    return drawable;
  }

  // What the timeline tells of its items

  highlightItem(id: unknown): void {
    this.#shapes.get(id)?.addClassName('zq-hover');
  }

  unhighlightItem(id: unknown): void {
    this.#shapes.get(id)?.removeClassName('zq-hover');
  }

  selSelectItem(id: unknown): void {
    const marker = this.#shapes.get(id);
    // The same id may be reported twice, by the item and by #showSelection; a second entry would
    // upset the order. After A and then B, both are selected but only B is active.
    if (!marker || this.#selected.includes(marker)) return;
    this.#selected.at(-1)?.removeClassName('zq-active');
    this.#selected.push(marker);
    marker.addClassName('zq-selected');
    marker.addClassName('zq-active');
  }

  selUnselectItem(id: unknown): void {
    // Ids without a marker are ignored, since the timeline also reports items that aren't drawn
    // here.
    const marker = this.#shapes.get(id);
    if (!marker) return;
    this.#selected = this.#selected.filter((other) => other !== marker);
    marker.removeClassName('zq-selected');
    marker.removeClassName('zq-active');
  }

  /** The drawings of the last render are gone, so the selection is shown by ids. */
  #showSelection(): void {
    this.#selected = [];
    for (const id of this._timeline.getSelectionHandler()?.getSelectedIds() ?? []) this.selSelectItem(id);
  }

  #makeOptions(timeline: Timeline, ticks: OverviewTick[]): GivenOverviewOptions {
    const range = timeline.getRange();
    const [start, end] = [timeline.getViewportStartTime(), timeline.getViewportEndTime()];
    const isVertical = timeline.isVertical();
    const { overviewHandleHor, overviewHandleVert } = timeline._resources as Record<string, string>;
    // The outer pair is the whole range of the timeline and the inner pair the window in view,
    // given on the axis that carries the time.
    const edges = isVertical
      ? { yMin: range.start, yMax: range.end, y1: start, y2: end }
      : { xMin: range.start, xMax: range.end, x1: start, x2: end };
    return {
      ...edges,
      orientation: isVertical ? 'vertical' : 'horizontal',
      featuresOff: timeline.isZoomable() ? '' : 'zoom',
      animationOnClick: 'off',
      ticks,
      timeAxisInfo: isVertical ? { width: 2 * AXIS_SIZE } : { height: AXIS_SIZE },
      labelStyle: timeline.getTimeAxis().getLabelStyle(),
      style: {
        overviewBackgroundColor: TRANSPARENT,
        windowBackgroundColor: TRANSPARENT,
        timeAxisBarColor: TRANSPARENT,
        windowBorderTopColor: BORDER_COLOR,
        windowBorderRightColor: BORDER_COLOR,
        windowBorderBottomColor: BORDER_COLOR,
        windowBorderLeftColor: BORDER_COLOR,
        leftFilterPanelColor: FILTER_COLOR,
        rightFilterPanelColor: FILTER_COLOR,
        handleBackgroundClass: overviewHandleHor,
        vertHandleBackgroundClass: overviewHandleVert,
        handleSize: 16,
        handleFillColor: TRANSPARENT,
      },
    };
  }

  /** The starts of the longest intervals whose labels fit here. */
  #getTicks(timeline: Timeline, length: number): OverviewTick[] {
    this.#axis.prepare(TimelineAxes.getOverviewOptions(timeline.getOptions()), length);
    const { start, end } = timeline.getRange();
    return this.#axis
      .listIntervals(start, end)
      .filter((interval) => interval.start >= start)
      .map((interval) => ({ time: interval.start, label: this.#axis.formatDate(new Date(interval.start)) }));
  }
}
