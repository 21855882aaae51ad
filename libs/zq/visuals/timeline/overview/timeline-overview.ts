import { type GivenOverviewOptions, Overview, OverviewUtils } from 'zqs/zqlumo-overview';
import {
  ArrayUtils,
  type ComponentCallback,
  type Context,
  type Displayable,
  EventFactory,
  type LumoMouseEvent,
  type LumoTouchEvent,
  Rect,
} from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import { TimeAxis } from 'zqs/zqtimeaxis-toolkit';
import { TimelineAxes } from '../axes';
import type { LumoTimelineSeriesNode } from '../items/series-node';
import type { Timeline } from '../timeline';
import { findMarkerSize, stackMarkers } from './marker-places';

/** Of a round marker, and of a bar with the room to the next, in pixels. */
const LARGEST_MARKER = 12;
const BAR = { size: 4, step: 6 };
const SHORTEST_BAR = 2;
const AXIS_SIZE = 18;

const TRANSPARENT = 'rgba(0,0,0,0)';
const BORDER_COLOR = '#5c6872';
const FILTER_COLOR = 'rgba(5,65,135,0.1)';

/** The small view of all of a timeline, with a marker for each item. */
export class TimelineOverview extends Overview {
  /** By the ids of their items. */
  #markers = new ZqMap<unknown, Rect>();
  #items = new Map<Displayable, LumoTimelineSeriesNode>();
  #selected: Rect[] = [];
  readonly #axis = new TimeAxis(this.context);
  #drawn: unknown[] = [];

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
    const across =
      isVertical && timeline.isRTL() ? 0 : timeline[isVertical ? 'getWidth' : 'getHeight']() - size;
    this.setTranslate(isVertical ? across : x, isVertical ? y : across);
    // New data doesn't take the window out of the user's hand.
    if (this._moveDrawable && width === this.Width && height === this.Height) return;
    const state = this.#describe(timeline, width, height);
    // Most changes of the data don't show here.
    if (ArrayUtils.equals(state, this.#drawn)) {
      this.followView();
      return;
    }
    this.#drawn = state;
    this.render(this.#makeOptions(timeline, isVertical ? height : width), width, height);
    this.#showSelection();
  }

  /** All that the drawing depends on, but for the part in view. */
  #describe(timeline: Timeline, width: number, height: number): unknown[] {
    const { start, end } = timeline.getRange();
    const items = timeline
      .getItems()
      .flatMap((item) => [item, item.getStartTime(), item.getEndTime(), item.getColor()]);
    return [width, height, start, end, timeline.isVertical(), timeline.isZoomable(), ...items];
  }

  /** Brings the window to what is in view. */
  followView(): void {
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

  override renderData(width: number, height: number): void {
    this.#markers = new ZqMap();
    this.#items = new Map();
    const items = this._timeline.getItems().toSorted((a, b) => a.getStartTime() - b.getStartTime());
    const room =
      (this.isVertical() ? width - this.getTimeAxisWidth() : height - this.getTimeAxisHeight()) - 2;
    const bars = items.filter((item) => item.hasBar());
    const levels = bars.reduce((most, { durationLevel }) => Math.max(most, durationLevel), 0);
    // Where many things take place at once, their bars share the room.
    const step = Math.min(BAR.step, room / 2 / Math.max(levels, 1));
    for (const item of bars) this.#addBar(item, step, room);
    const points = items.filter((item) => !item.hasBar());
    const ground = levels * step;
    const places = points.map((item) => this.getTimePlace(item.getStartTime()));
    // Right to left, the last come first.
    const order = places.map((_, i) => i).sort((a, b) => places[a] - places[b]);
    const sorted = order.map((i) => places[i]);
    const size = findMarkerSize(sorted, LARGEST_MARKER, room - ground);
    const { heights } = stackMarkers(sorted, size, Number.POSITIVE_INFINITY);
    for (const [i, index] of order.entries()) {
      this.#addMarker(points[index], sorted[i], room - ground - heights[i], size, size, size / 2);
    }
  }

  // Hands

  override HandleShapeMouseOver(event: LumoMouseEvent): Displayable | null {
    const drawable = super.HandleShapeMouseOver(event);
    const item = drawable && this.#items.get(drawable);
    if (!item) return drawable;
    const title = item.getTitle();
    if (title) this.context.getTooltipManager().showDatatip(event.pageX, event.pageY, title, '#000000');
    if (this._timeline.isSelectionSupported() && !item.isSelected()) {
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
    const isMulti = OverviewUtils.supportsTouch() || 'touches' in event || event.ctrlKey || event.shiftKey;
    this._timeline.EventManager.ProcessSelectionEventHelper(item, isMulti);
    this._timeline.updateScrollForItemSelection(item);
    return drawable;
  }

  // What the timeline tells of its items

  highlightItem(id: unknown): void {
    this.#markers.get(id)?.addClassName('zq-hover');
  }

  unhighlightItem(id: unknown): void {
    this.#markers.get(id)?.removeClassName('zq-hover');
  }

  selSelectItem(id: unknown): void {
    const marker = this.#markers.get(id);
    if (!marker || this.#selected.includes(marker)) return;
    this.#selected.at(-1)?.removeClassName('zq-active');
    this.#selected.push(marker);
    marker.addClassName('zq-selected');
    marker.addClassName('zq-active');
  }

  selUnselectItem(id: unknown): void {
    const marker = this.#markers.get(id);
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

  #addBar(item: LumoTimelineSeriesNode, step: number, room: number): void {
    const [start, end] = [item.getStartTime(), item.getEndTime() ?? 0].map((time) => this.getTimePlace(time));
    const limit = this.getOverviewSize();
    const [from, to] = [Math.max(Math.min(start, end), 0), Math.min(Math.max(start, end), limit)];
    const length = Math.max(to - from, SHORTEST_BAR);
    const middle = Math.min(from + length / 2, limit - length / 2);
    const size = Math.min(BAR.size, Math.max(step - 1, 1));
    const distance = item.durationLevel * step - step / 2;
    this.#addMarker(item, middle, room - distance, length, size, 0);
  }

  /** @param along the middle of the marker, as `across` is from the far side */
  #addMarker(
    item: LumoTimelineSeriesNode,
    along: number,
    across: number,
    length: number,
    size: number,
    radius: number,
  ): void {
    // The labels of columns stand where people begin to read.
    const middle = this.isVertical() && !this.isRTL() ? this.Width - across : across;
    const [start, top] = [along - length / 2, middle - size / 2];
    const marker = this.isVertical()
      ? new Rect(this.context, top, start, size, length, 'marker')
      : new Rect(this.context, start, top, length, size, 'marker');
    marker.setCornerRadius(radius);
    marker.setClassName('zq-timeline-marker');
    const color = item.getColor();
    if (color) marker.setSolidFill(color);
    else marker.addClassName('zq-timeline-marker-plain');
    this.addChild(marker);
    this.#items.set(marker, item);
    if (item.getId() != null) this.#markers.set(item.getId(), marker);
  }

  #makeOptions(timeline: Timeline, length: number): GivenOverviewOptions {
    const range = timeline.getRange();
    const [start, end] = [timeline.getViewportStartTime(), timeline.getViewportEndTime()];
    const isVertical = timeline.isVertical();
    const { overviewHandleHor, overviewHandleVert } = timeline._resources as Record<string, string>;
    const edges = isVertical
      ? { yMin: range.start, yMax: range.end, y1: start, y2: end }
      : { xMin: range.start, xMax: range.end, x1: start, x2: end };
    return {
      ...edges,
      orientation: isVertical ? 'vertical' : 'horizontal',
      featuresOff: timeline.isZoomable() ? '' : 'zoom',
      animationOnClick: 'off',
      ticks: this.#getTicks(timeline, length),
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
  #getTicks(timeline: Timeline, length: number) {
    this.#axis.prepare(TimelineAxes.getOverviewOptions(timeline.getOptions()), length);
    const { start, end } = timeline.getRange();
    return this.#axis
      .listIntervals(start, end)
      .filter((interval) => interval.start >= start)
      .map((interval) => ({ time: interval.start, label: this.#axis.formatDate(new Date(interval.start)) }));
  }
}
