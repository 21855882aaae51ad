import { DomUtils } from 'zqs/zqdomutils';
import { toTime } from 'zqs/zqlumo-timecomponent';
import { RingedObject } from 'zqs/zqlumo-toolkit';
import type { LumoTimelineSeries } from '../series/series';
import type { Timeline } from '../timeline';
import type { TimelineItem, TimelineItemType } from '../timeline-options';

type Members = Record<string, unknown>;

/** By this an item is known in new data: by its id, or else by what it says. */
export function getItemKey({ id, start, title, description, thumbnail }: TimelineItem): unknown {
  return id ?? [start, title, description, thumbnail].join('\n');
}

function isSame(record: Members, other: Members): boolean {
  const names = Object.keys(record);
  return names.length === Object.keys(other).length && names.every((name) => record[name] === other[name]);
}

/** What the application says of an item. */
export abstract class ItemRecord extends RingedObject {
  static readonly DURATION_BAR = 'duration-bar';
  static readonly DURATION_EVENT = 'duration-event';

  #record: TimelineItem = {};
  /** The members of the record, which the application may change in place. */
  #known: Members = {};
  #startTime = 0;
  #endTime: number | null = null;
  #thumbnail: string | null = null;
  #color: string | null = null;

  constructor(private readonly _series: LumoTimelineSeries) {
    super();
  }

  /** Has the item measured and drawn anew. */
  abstract forgetLook(): void;

  /** Takes over a record. Templates make new ones each time, of which most say what they did before. */
  update(record: TimelineItem): void {
    this.#record = record;
    if (isSame(record as Members, this.#known)) return;
    this.#known = { ...record };
    const context = this.getTimeline().getCtx();
    this.#startTime = toTime(context, record.start) ?? 0;
    this.#endTime = toTime(context, record.end) || null;
    this.#thumbnail = DomUtils.toMediaAddress(record.thumbnail) || null;
    this.forgetLook();
  }

  getTimeline(): Timeline {
    return this._series.getTimeline();
  }

  getSeries(): LumoTimelineSeries {
    return this._series;
  }

  getRecord(): TimelineItem {
    return this.#record;
  }

  getId(): unknown {
    return this.#record.id;
  }

  getStartTime(): number {
    return this.#startTime;
  }

  /** Nothing for an item that takes no time. */
  getEndTime(): number | null {
    return this.#endTime;
  }

  /** Whether any of it lies between the start and the end of the timeline. */
  isSeen(): boolean {
    const { start, end } = this.getTimeline().getRange();
    return this.#startTime <= end && (this.#endTime ?? this.#startTime) >= start;
  }

  /** Whether it has a bubble. Where it began before the timeline does, only its bar is to be seen. */
  hasBubble(): boolean {
    const hasBegun = this.#startTime < this.getTimeline().getRange().start;
    return this.isSeen() && (!hasBegun || this.isDurationEvent());
  }

  hasDuration(): boolean {
    return this.#endTime !== null && this.#endTime !== this.#startTime;
  }

  getTitle(): string | null {
    return this.#record.title ?? null;
  }

  getDescription(): string | null {
    return this.#record.description ?? null;
  }

  /** The address of a picture, if the page may show that. */
  getThumbnail(): string | null {
    return this.#thumbnail;
  }

  getBackground(): string | null {
    return this.#record.background ?? null;
  }

  getStyle(): string | object | null {
    return this.#record.svgStyle ?? null;
  }

  getItemType(): TimelineItemType {
    const { itemType = 'auto' } = this.#record;
    const { DURATION_BAR } = ItemRecord;
    if (this.#endTime === null) return 'event';
    if (itemType === 'auto') return DURATION_BAR;
    const timeline = this.getTimeline();
    const isPlain = timeline.isVertical() || timeline.getCtx().getThemeBehavior?.() === 'brevin';
    return itemType !== 'event' && isPlain ? DURATION_BAR : itemType;
  }

  isDurationEvent(): boolean {
    return this.getItemType() === ItemRecord.DURATION_EVENT;
  }

  hasBar(): boolean {
    return this.hasDuration() && this.getItemType() === ItemRecord.DURATION_BAR;
  }

  /** Of the bar, and of the stripe that shows which bubble belongs to it. */
  getColor(): string | null {
    return this.#record.durationFillColor ?? this.#color;
  }

  needsColor(): boolean {
    return this.hasDuration() && this.getColor() === null;
  }

  setColor(color: string): void {
    this.#color = color;
    this.forgetLook();
  }

  hasColorStripe(): boolean {
    return this.getColor() !== null;
  }

  /** @param isPublic without what the toolkit has put into the record */
  getData(isPublic = false): object {
    if (!isPublic) return this.#record;
    const entries = Object.entries(this.#record);
    return Object.fromEntries(entries.filter(([name]) => !name.startsWith('_')));
  }
}
