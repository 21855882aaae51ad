import { clamp, type PlainRecord } from 'zqs/zqcore-base';
import { TimeComponent } from 'zqs/zqlumo-timecomponent';
import {
  ClipPath,
  ColorUtils,
  Container,
  CSSStyle,
  Line,
  Point,
  Rect,
  type Rectangle,
  ResourceUtils,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import { getItemKey } from '../items/item-record';
import { LumoTimelineSeriesNode } from '../items/series-node';
import { LumoTimelineStyleUtils as Styles } from '../styles';
import type { Timeline } from '../timeline';
import type { TimelineItem, TimelineSeriesRecord } from '../timeline-options';
import { stackBubbles } from './bubble-rows';
import type { SeriesChanges } from './change-animation';
import { assignLevels } from './duration-levels';
import { SeriesLines } from './series-lines';
import type { Strip } from './strip';

/** Of a bubble before its line, in pixels. */
const LEAD = 10;
/** Bars are at least so long, or nobody would see them. */
const SHORTEST_BAR = 3;
/** Bars are large, and their colours strong. */
const BAR_TINT = 0.6;

/** A part of the strip, in pixels: along time, and from the axis. */
interface Area {
  start: number;
  end: number;
  from: number;
  to: number;
}

/** One of the strips beside the axis, with its items. Only those that are in view or near are drawn. */
export class LumoTimelineSeries extends Container {
  readonly #lines: SeriesLines;
  readonly #ground: Rect;
  readonly #clip = new Container(this.context);
  /** Scrolls across time. */
  readonly #canvas = new Container(this.context, 'g');
  readonly #durations = new Container(this.context);
  readonly #feelers = new Container(this.context);
  readonly #bubbles = new Container(this.context);
  #record: TimelineSeriesRecord = {};
  /** The record with all its items, as applications get it. Each bubble of theirs is told of it. */
  #publicRecord: object | null = null;
  /** All that the data has, in the order of their starts. */
  #nodes: LumoTimelineSeriesNode[] = [];
  /** Those of them that have bubbles. */
  #items: LumoTimelineSeriesNode[] = [];
  #strip!: Strip;
  #colorCount = 0;
  #extent = 0;
  #scroll = 0;
  #drawn: Area | null = null;

  constructor(
    private readonly _timeline: Timeline,
    readonly index: number,
  ) {
    super(_timeline.getCtx(), 'g');
    this.#ground = new Rect(this.context, 0, 0, 0, 0);
    this.#lines = new SeriesLines(this);
    this.addChild(this.#ground);
    this.addChild(this.#lines);
    this.addChild(this.#clip);
    this.#clip.addChild(this.#canvas);
    for (const layer of [this.#durations, this.#feelers, this.#bubbles]) this.#canvas.addChild(layer);
    this.setAriaRole('group');
  }

  getTimeline(): Timeline {
    return this._timeline;
  }

  /** Those that have bubbles, in the order of their starts. The keyboard leads from one to the next. */
  getItems(): readonly LumoTimelineSeriesNode[] {
    return this.#items;
  }

  /** Also those that are out of the timeline's range, or of which only the bar reaches into it. */
  getNodes(): readonly LumoTimelineSeriesNode[] {
    return this.#nodes;
  }

  isEmpty(): boolean {
    return !this.#nodes.some((item) => item.isSeen());
  }

  getLabel(): string | null {
    return this.#record.label ?? null;
  }

  getRecordId(): unknown {
    return this.#record.id;
  }

  getEmptyText(): string {
    return this.#record.emptyText ?? this._timeline.getOptions().translations?.labelNoData ?? '';
  }

  /** @param isPublic as renderers and templates of applications get it */
  getData(isPublic = false): object {
    if (!isPublic) return this.#record;
    this.#publicRecord ??= this.#copyRecord();
    return this.#publicRecord;
  }

  #copyRecord(): object {
    const { emptyText, id, itemLayout, label, svgStyle, items } = this.#record;
    const data = { emptyText, id, itemLayout, label, svgStyle, items };
    return TimeComponent.sanitizeData(data as PlainRecord, 'series');
  }

  GetComponentDescription(): string {
    const { labelAndValue = '{0}: {1}', labelSeries = '' } = this._timeline.getOptions().translations ?? {};
    return ResourceUtils.format(labelAndValue, [labelSeries, this.getLabel() ?? String(this.index + 1)]);
  }

  /** Takes over new data. Items that stay keep their drawing and their state. */
  parse(record: TimelineSeriesRecord): SeriesChanges {
    const known = new Set(this.#nodes);
    const findNode = this.#makeFinder();
    const changes: SeriesChanges = { removed: [], kept: [], added: [] };
    this.#record = record;
    this.#publicRecord = null;
    this.#nodes = (record.items ?? []).map((item) => {
      const node = findNode(item);
      node.update(item);
      return node;
    });
    this.#nodes.sort((a, b) => a.getStartTime() - b.getStartTime());
    this.#items = this.#nodes.filter((node) => node.hasBubble());
    for (const node of this.#items) {
      const { bubble } = node;
      if (bubble) {
        const place = new Point(bubble.getTranslateX(), bubble.getTranslateY());
        changes.kept.push({ item: node, before: place });
      } else if (!known.has(node)) changes.added.push(node);
    }
    for (const node of this.#nodes) if (node.hasBubble() || !node.bubble) known.delete(node);
    for (const node of known) this.#remove(node, changes);
    this.#prepareDurations();
    this.#drawn = null;
    return changes;
  }

  /** Puts everything where it belongs, after the data, the size or the zoom has changed. */
  layOut(strip: Strip): void {
    this.#strip = strip;
    const box = strip.toBox({ start: 0, length: strip.length, distance: 0, size: strip.size });
    const style = new CSSStyle(this.#record.svgStyle);
    const color = style.getStyle(CSSStyle.BACKGROUND_COLOR);
    this.#ground.setSolidFill(
      color ?? this._timeline.getOptions().seriesStyleDefaults?.backgroundColor ?? 'none',
    );
    this.#drawBorder(box, style);
    const clip = new ClipPath();
    clip.addRect(0, 0, box.w, box.h);
    this.#clip.setClipPath(clip);
    this.setAriaProperty('label', this.GetComponentDescription());
    this.#prepareItems();
    this.setScroll(this.#scroll);
    this.#drawn = null;
  }

  /** Lines are drawn on both sides of an outline, and all of the border lies inside. */
  #drawBorder({ w, h }: Rectangle, style: CSSStyle): void {
    const color = style.getStyle(CSSStyle.BORDER_COLOR);
    const width = color ? style.getBorderWidth() || 1 : 0;
    this.#ground.setX(width / 2).setY(width / 2);
    this.#ground.setWidth(Math.max(w - width, 0)).setHeight(Math.max(h - width, 0));
    this.#ground.setStroke(color ? new Stroke(color, 1, width) : null);
  }

  getStrip(): Strip {
    return this.#strip;
  }

  /** How far the items reach from the axis, in pixels. */
  getExtent(): number {
    return Math.max(this.#extent, this.#strip.size);
  }

  getScroll(): number {
    return this.#scroll;
  }

  /** Scrolls across time. @param scroll pixels between the axis and what is in view */
  setScroll(scroll: number): boolean {
    const before = this.#scroll;
    this.#scroll = this.#limitScroll(scroll);
    const shift = this.#strip.isAfterAxis ? -this.#scroll : this.#scroll;
    if (this.#strip.isVertical) this.#canvas.setTranslate(shift, 0);
    else this.#canvas.setTranslate(0, shift);
    return this.#scroll !== before;
  }

  /** Whether there is more to see that way. @param length pixels, to the right or down, as for `scrollBy` */
  canScrollBy(length: number): boolean {
    return this.#limitScroll(this.#scroll + this.#toScroll(length)) !== this.#scroll;
  }

  scrollBy(length: number): boolean {
    return this.setScroll(this.#scroll + this.#toScroll(length));
  }

  #toScroll(length: number): number {
    return this.#strip.isAfterAxis ? length : -length;
  }

  #limitScroll(scroll: number): number {
    return clamp(scroll, 0, this.getExtent() - this.#strip.size);
  }

  /** Scrolls as little as is needed for an item to be seen whole. */
  showItem(item: LumoTimelineSeriesNode): void {
    const { h, w } = item.getSize();
    const size = this.#strip.isVertical ? w : h;
    const gap = Styles.getBubbleSpacing();
    const farthest = item.distance + size + gap - this.#strip.size;
    // In the nearest row, the axis comes along.
    const nearest = item.distance <= this.#getFirstDistance() ? 0 : item.distance - gap;
    this.setScroll(Math.min(Math.max(this.#scroll, farthest), nearest));
  }

  /**
   * Draws what is in view and around it.
   * @param start pixels from the start of the content, as is the end
   */
  follow(start: number, end: number): void {
    const [from, to] = [this.#scroll, this.#scroll + this.#strip.size];
    const drawn = this.#drawn;
    const isDrawn = drawn && drawn.start <= start && drawn.end >= end && drawn.from <= from && drawn.to >= to;
    if (isDrawn) return;
    const [length, size] = [end - start, this.#strip.size];
    const area = { start: start - length, end: end + length, from: from - size, to: to + size };
    // At the ends of the content there is no more to draw.
    this.#drawn = {
      start: area.start <= 0 ? Number.NEGATIVE_INFINITY : area.start,
      end: area.end >= this.#strip.length ? Number.POSITIVE_INFINITY : area.end,
      from: area.from <= 0 ? Number.NEGATIVE_INFINITY : area.from,
      to: area.to >= this.getExtent() ? Number.POSITIVE_INFINITY : area.to,
    };
    this.#lines.draw(Math.max(area.start, 0), Math.min(area.end, this.#strip.length));
    for (const item of this.#items) {
      // The application's content is always there, and people must not see it elsewhere.
      if (this.#isIn(item, area) || item.bubble?.content) this.#drawItem(item);
      else if (!this.#isHeld(item)) item.erase();
    }
    for (const item of this.#nodes) this.#drawBar(item, area);
    this.#connectForTouch();
  }

  /** Draws an item wherever it is, so that it can be found or have the keyboard. */
  ensureDrawn(item: LumoTimelineSeriesNode): void {
    if (!item.bubble && item.hasBubble()) this.#drawItem(item);
  }

  /** Brings an item to where a drag has brought its times. */
  followDrag(item: LumoTimelineSeriesNode): void {
    this.#place(item);
    this.ensureDrawn(item);
    // It lies over those that it passes.
    const isLast = this.#bubbles.getChildAt(this.#bubbles.getNumChildren() - 1) === item.bubble;
    if (item.bubble && item.isDragged() && !isLast) this.#bubbles.addChild(item.bubble);
    if (item.bubble) this.#drawItem(item);
    this.#drawBar(item, { start: 0, end: this.#strip.length, from: 0, to: this.getExtent() });
  }

  /** All that lies in a part of the strip, be it drawn or not. @param area in the coordinates of the series */
  findItems(area: Rectangle): LumoTimelineSeriesNode[] {
    const [dx, dy] = [this.#canvas.getTranslateX(), this.#canvas.getTranslateY()];
    return this.#items.filter((item) => {
      const { x, y, w, h } = this.#getBox(item);
      const [left, top] = [x + dx, y + dy];
      return left < area.x + area.w && left + w > area.x && top < area.y + area.h && top + h > area.y;
    });
  }

  /** Finds the items of records among those that there are. Each serves one record, also where several are the same. */
  #makeFinder(): (record: TimelineItem) => LumoTimelineSeriesNode {
    const before = new ZqMap<unknown, LumoTimelineSeriesNode[]>();
    for (const node of this.#nodes.toReversed()) {
      const key = getItemKey(node.getRecord());
      const same = before.get(key);
      if (same) same.push(node);
      else before.set(key, [node]);
    }
    return (record) => before.get(getItemKey(record))?.pop() ?? new LumoTimelineSeriesNode(this);
  }

  #remove(node: LumoTimelineSeriesNode, changes: SeriesChanges): void {
    if (node.bubble) changes.removed.push(node.bubble);
    // Else the keyboard would go with the control that it is in.
    const isUsed = node.getTargetElem()?.contains(document.activeElement);
    if (isUsed) this.context.getContainer().focus({ preventScroll: true });
    node.bubble = null;
    node.erase();
  }

  #prepareDurations(): void {
    const colors = Styles.getColorsArray(this._timeline.getOptions());
    const bars = this.#nodes.filter((item) => item.hasBar() && item.isSeen());
    for (const item of this.#nodes) item.durationLevel = 0;
    const spans = bars.map((item) => ({ start: item.getStartTime(), end: item.getEndTime() ?? 0 }));
    for (const [i, level] of assignLevels(spans).entries()) bars[i].durationLevel = level;
    for (const item of this.#nodes) {
      if (!item.needsColor()) continue;
      item.setColor(colors[this.#colorCount % colors.length]);
      this.#colorCount += 1;
    }
  }

  #getFirstDistance(): number {
    const levels = this.#nodes.reduce((most, { durationLevel }) => Math.max(most, durationLevel), 0);
    const room = this.#strip.isVertical && levels === 0 ? 0 : 20;
    return room + Styles.getBubbleSpacing() + 10 * levels;
  }

  /** Works out where all items are, without drawing any but those whose size only their content tells. */
  #prepareItems(): void {
    const hasOwnContent = Boolean(this._timeline.getOptions().itemBubbleContentRenderer);
    const stale = hasOwnContent ? this.#items.filter((item) => item.isStale()) : [];
    // All are in the page before the first is measured, or the browser would lay it out for each.
    for (const item of stale) item.showContent(this.#bubbles);
    for (const item of stale) item.getSize();
    for (const item of stale) item.refresh();
    for (const item of this.#items) this.#place(item);
    const boxes = this.#items.map((item) => {
      const { w, h } = item.getSize();
      const [length, size] = this.#strip.isVertical ? [h, w] : [w, h];
      return { start: this.#getStart(item), length, size };
    });
    const first = this.#getFirstDistance();
    const gap = Styles.getBubbleSpacing();
    const { distances, extent } = stackBubbles(boxes, first, gap);
    this.#extent = extent;
    const far = Math.max(extent, this.#strip.size) - gap;
    const isFromFarSide = this.#isFromFarSide();
    for (const [i, item] of this.#items.entries()) {
      item.distance = isFromFarSide ? far - (distances[i] - first) - boxes[i].size : distances[i];
    }
  }

  #isFromFarSide(): boolean {
    const { itemLayout = 'auto' } = this.#record;
    return itemLayout !== 'auto' && (itemLayout === 'topToBottom') !== this.#strip.isAfterAxis;
  }

  #place(item: LumoTimelineSeriesNode): void {
    const [start, end] = [item.getDragStartTime(), item.getDragEndTime()];
    item.loc = this._timeline.getDatePos(start);
    if (end === null || end === start || item.isDurationEvent()) return;
    const span = this._timeline.getDatePos(end) - item.loc;
    item.loc += Math.min(Styles.getDurationFeelerOffset(), span / 2);
  }

  /** Of the bubble along time. It never leaves the content. */
  #getStart(item: LumoTimelineSeriesNode): number {
    if (item.isDurationEvent()) return item.loc;
    const { w, h } = item.getSize();
    const length = this.#strip.isVertical ? h : w;
    return clamp(item.loc - LEAD, 0, this.#strip.length - length);
  }

  #getBox(item: LumoTimelineSeriesNode): Rectangle {
    const { w, h } = item.getSize();
    const [length, size] = this.#strip.isVertical ? [h, w] : [w, h];
    return this.#strip.toBox({ start: this.#getStart(item), length, distance: item.distance, size });
  }

  #isIn(item: LumoTimelineSeriesNode, { start, end, from, to }: Area): boolean {
    const { w, h } = item.getSize();
    const [length, size] = this.#strip.isVertical ? [h, w] : [w, h];
    const place = this.#getStart(item);
    return place < end && place + length > start && item.distance < to && item.distance + size > from;
  }

  /** What the user is at stays. */
  #isHeld(item: LumoTimelineSeriesNode): boolean {
    return this._timeline.getEventManager()?.getFocus() === item || item.isDragged();
  }

  #drawItem(item: LumoTimelineSeriesNode): void {
    const manager = this._timeline.getEventManager();
    if (!item.bubble) {
      manager?.associate(item.draw(this.#bubbles), item);
    } else {
      manager?.associate(item.bubble, item);
      item.refresh();
    }
    const { x, y } = this.#getBox(item);
    item.bubble?.setTranslate(x, y);
    if (!this._timeline.isFeelerEnabled()) {
      item.feeler?.removeFromParent();
      item.feeler?.destroy();
      item.feeler = null;
      return;
    }
    if (!item.feeler) {
      item.feeler = new Line(this.context, 0, 0, 0, 0);
      item.feeler.setClassName('zq-timeline-feeler');
      item.feeler.setMouseEnabled(false);
      this.#feelers.addChild(item.feeler);
    }
    const from = item.hasBar() ? item.getDurationSize() : 0;
    const line = this.#strip.toBox({
      start: item.loc,
      length: 0,
      distance: from,
      size: Math.max(item.distance - from, 0),
    });
    item.feeler
      .setX1(line.x)
      .setX2(line.x + line.w)
      .setY1(line.y)
      .setY2(line.y + line.h);
  }

  /** Bars that began before the view still reach into it. */
  #drawBar(item: LumoTimelineSeriesNode, { start, end }: Area): void {
    const [from, to] = [item.getDragStartTime(), item.getDragEndTime() ?? 0].map((time) =>
      this._timeline.getDatePos(time),
    );
    if (item.durationLevel === 0 || from > end || to < start) {
      item.bar?.removeFromParent();
      item.bar?.destroy();
      item.bar = null;
      return;
    }
    if (!item.bar) {
      item.bar = new Rect(this.context, 0, 0, 0, 0);
      item.bar.setClassName('zq-timeline-duration');
      this._timeline.getEventManager()?.associate(item.bar, item);
      item.showState();
    }
    const length = Math.max(to - from, SHORTEST_BAR);
    const box = this.#strip.toBox({ start: from, length, distance: 0, size: item.getDurationSize() });
    item.bar.setX(box.x).setY(box.y).setWidth(box.w).setHeight(box.h);
    const color = item.getColor() ?? 'none';
    item.bar.setSolidFill(ColorUtils.getBrighter(color, BAR_TINT));
    item.bar.setStroke(new Stroke(color));
    this.#layerBar(item);
  }

  /** Bars of lower levels lie over the others. */
  #layerBar(item: LumoTimelineSeriesNode): void {
    while (this.#durations.getNumChildren() < item.durationLevel) {
      this.#durations.addChildAt(new Container(this.context), 0);
    }
    const layer = this.#durations.getChildAt(this.#durations.getNumChildren() - item.durationLevel);
    if (item.bar && item.bar.getParent() !== layer) (layer as Container).addChild(item.bar);
  }

  /** Fingers that explore the page go from one item to the next in time. */
  #connectForTouch(): void {
    if (!this._timeline.isReadByTouch()) return;
    const bubbles = this.#items.flatMap(({ bubble }) => bubble ?? []);
    for (const [i, bubble] of bubbles.entries()) {
      bubble.setAriaProperty('flowto', bubbles[i + 1]?.getElem().id ?? null);
    }
  }
}
