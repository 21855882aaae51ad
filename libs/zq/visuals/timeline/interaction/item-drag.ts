import { Config } from 'zqs/zqconfig';
import {
  type DragMode,
  DragRecord,
  EdgePanning,
  KeyboardDrag,
  moveInterval,
  resize,
} from 'zqs/zqlumo-timeviews';
import { AriaUtils, EventFactory, type Point } from 'zqs/zqlumo-toolkit';
import type { LumoTimelineSeriesNode } from '../items/series-node';
import { LumoTimelineStyleUtils as Styles } from '../styles';
import type { Timeline } from '../timeline';
import { getClosestDate } from '../viewport';
import { LumoTimelineTooltipUtils } from './tooltips';

/** Milliseconds for which an item is held beside a page before that is turned. */
const PAGE_TIME = 2000;
/** Between two steps of a view that scrolls. */
const STEP_TIME = 250;

/** By mode, the translations that say what can be done now. */
const TEXTS: Record<DragMode, readonly string[]> = {
  move: ['itemMoveInitiated', 'itemMoveInitiatedInstruction'],
  resizeStart: ['itemResizeStartInitiated', 'itemResizeInitiatedInstruction'],
  resizeEnd: ['itemResizeEndInitiated', 'itemResizeInitiatedInstruction'],
};

/** How a step reads. There is no unit for quarters. */
const UNITS: Record<string, [count: number, unit: string]> = { quarters: [3, 'month'] };

function writeScale(scale: string): string {
  const [count, unit] = UNITS[scale] ?? [1, scale.slice(0, -1)];
  const options = { style: 'unit', unit, unitDisplay: 'long', numberingSystem: 'latn' } as const;
  return new Intl.NumberFormat(Config.getLocale(), options).format(count);
}

type Drag = KeyboardDrag<LumoTimelineSeriesNode>;

/** What people move or resize in a timeline, with a pointer or by keys. The data stays as it is: the page hears of it. */
export class ItemDrag {
  /** The item that the user has taken hold of, and others that are selected and move along. */
  #drags: Drag[] = [];
  #isByKeyboard = false;
  /** Milliseconds from the start of the item to where it was grabbed. */
  #grabbed = 0;
  #pointer: Point | null = null;
  readonly #record: DragRecord;
  readonly #scrolling: EdgePanning<'next' | 'previous'>;
  readonly #paging: EdgePanning<'next' | 'previous'>;

  constructor(private readonly timeline: Timeline) {
    this.#record = new DragRecord(timeline);
    const findEdge = () => this.#findEdge();
    this.#scrolling = new EdgePanning({
      findEdge,
      step: (edge) => this.#scroll(edge),
      interval: STEP_TIME,
    });
    this.#paging = new EdgePanning({
      findEdge,
      step: (edge) => {
        timeline.turnPage(edge === 'next' ? 1 : -1);
        this.#followPointer();
      },
      delay: PAGE_TIME,
      interval: PAGE_TIME,
    });
  }

  isOn(): boolean {
    return this.#drags.length > 0;
  }

  isByKeyboard(): boolean {
    return this.isOn() && this.#isByKeyboard;
  }

  getItem(): LumoTimelineSeriesNode | null {
    return this.#drags[0]?.item ?? null;
  }

  /** Whether the application lets an item be moved or resized so. */
  allows(item: LumoTimelineSeriesNode, mode: DragMode): boolean {
    const { dnd, itemDefaults } = this.timeline.getOptions();
    if (mode === 'move') return dnd?.move?.items === 'enabled';
    return itemDefaults?.resizable === 'enabled' && item.hasDuration();
  }

  /** @param place where the pointer has taken hold of the item, along the canvas; nothing for the keyboard */
  start(item: LumoTimelineSeriesNode, mode: DragMode, place?: number): boolean {
    if (this.isOn() || !this.allows(item, mode)) return false;
    const { timeline } = this;
    const others = mode === 'move' && item.isSelected() ? this.#getOtherSelected(item) : [];
    this.#drags = [item, ...others].map((each) => {
      const start = each.getStartTime();
      const times = { start, end: each.getEndTime() ?? start };
      return new KeyboardDrag(each, mode, times, timeline.getTimeAxis().getScale());
    });
    this.#isByKeyboard = place === undefined;
    this.#grabbed = place === undefined ? 0 : timeline.getTimeAt(place) - this.#drags[0].value;
    this.#record.remember();
    timeline.registerAndConstructGlassPane();
    this.#show();
    if (this.#isByKeyboard) {
      const texts = TEXTS[mode].map((key) => this.#translate(key));
      if (others.length > 0) texts.splice(1, 0, this.#translate('itemMoveSelectionInfo', others.length));
      this.#say(texts.join(' '));
    }
    return true;
  }

  step(steps: number): void {
    for (const drag of this.#drags) drag.step(steps, this.timeline.getRange());
    this.#show();
    const item = this.getItem();
    if (!item) return;
    this.timeline.updateScrollForItemNavigation(item);
    this.#describe();
  }

  changeScale(steps: number): void {
    for (const drag of this.#drags) drag.changeScale(steps);
    this.#describe(writeScale(this.#drags[0].scale));
  }

  /** @param pointer on the stage */
  follow(pointer: Point): void {
    this.#pointer = pointer;
    this.#followPointer();
    if (this.timeline.isDiscreteNavigationMode()) this.#paging.follow();
    else this.#scrolling.follow();
  }

  /** Called when all has been drawn anew. An item that is gone can't be dragged any more. */
  followRender(): void {
    if (!this.isOn()) return;
    if (!this.timeline.getSeenItems().includes(this.#drags[0].item)) {
      this.cancel();
      return;
    }
    const nodes = this.#getNodes();
    this.#drags = this.#drags.filter(({ item }) => nodes.has(item));
    this.#show();
  }

  commit(): void {
    const [drag] = this.#drags;
    if (!drag) return;
    const write = (time: number) => new Date(time).toISOString();
    const itemContexts = this.#drags.map(({ item }) => item.getDataContext());
    const { start, end } = drag.times;
    const detail = { itemContexts, value: write(drag.value), start: write(start), end: write(end) };
    this.#record.keep();
    this.timeline.dispatchEvent(
      drag.mode === 'move'
        ? EventFactory.newTimelineMoveEvent(detail)
        : EventFactory.newTimelineResizeEvent(detail, drag.mode === 'resizeStart' ? 'start' : 'end'),
    );
    this.#end();
  }

  cancel(): void {
    const [drag] = this.#drags;
    if (!drag) return;
    if (this.#isByKeyboard)
      this.#say(this.#translate(drag.mode === 'move' ? 'itemMoveCancelled' : 'itemResizeCancelled'));
    const { item } = drag;
    this.#end();
    this.#record.restore();
    if (this.timeline.isDiscreteNavigationMode()) this.timeline.discreteScrollIntoViewport(item);
  }

  #end(): void {
    this.#scrolling.stop();
    this.#paging.stop();
    this.#pointer = null;
    const drags = this.#drags;
    this.#drags = [];
    const nodes = this.#getNodes();
    for (const { item } of drags) {
      item.setDraggedTimes(null);
      if (nodes.has(item)) item.getSeries().followDrag(item);
    }
    this.timeline.unregisterAndDestroyGlassPane();
  }

  /** Of all that the data still have. */
  #getNodes(): Set<LumoTimelineSeriesNode> {
    return new Set(this.timeline.getSeries().flatMap((series) => series.getNodes()));
  }

  #getOtherSelected(item: LumoTimelineSeriesNode): LumoTimelineSeriesNode[] {
    const selection = this.timeline.getSelectionHandler()?.getSelection() as
      | LumoTimelineSeriesNode[]
      | undefined;
    return (selection ?? []).filter((other) => other !== item);
  }

  #show(times = this.#drags.map((drag) => drag.times)): void {
    for (const [i, { item }] of this.#drags.entries()) {
      item.setDraggedTimes(times[i]);
      item.getSeries().followDrag(item);
    }
  }

  /** Brings what is dragged to the pointer, and to the nearest line of an axis. */
  #followPointer(): void {
    const { timeline } = this;
    const [drag] = this.#drags;
    if (!this.#pointer || !drag) return;
    const { x, y } = timeline.getGraphicalAreaBounds();
    const place = timeline.isVertical() ? this.#pointer.y - y : this.#pointer.x - x;
    const time = getClosestDate(timeline, timeline.getTimeAt(place) - this.#grabbed);
    const travel = time - drag.value;
    for (const other of this.#drags) {
      const moved = moveInterval(other.times, 'milliseconds', travel);
      other.setTimes(drag.mode === 'move' ? moved : resize(other.times, drag.mode, time));
    }
    this.#show();
  }

  /** In a page, things are held over what lies beside it. */
  #findEdge(): 'next' | 'previous' | null {
    const { timeline } = this;
    if (!this.isOn() || !this.#pointer) return null;
    const width = Styles.getNavButtonBackgroundWidth();
    const offset = timeline.getDiscreteOffset();
    const { x, w } = timeline.getGraphicalAreaBounds();
    const [left, right] = [x - offset, x + w + offset];
    const isLeft = this.#pointer.x > left && this.#pointer.x < left + width;
    const isRight = this.#pointer.x > right - width && this.#pointer.x < right;
    if (!isLeft && !isRight) return null;
    const edge = isRight !== timeline.isRTL() ? 'next' : 'previous';
    const isStuck = timeline.isDiscreteNavigationMode() && !timeline.canTurnPage(edge === 'next' ? 1 : -1);
    return isStuck ? null : edge;
  }

  #scroll(edge: 'next' | 'previous'): void {
    const { timeline } = this;
    const start = this.#drags[0].times.start;
    const axis = timeline.getTimeAxis();
    const next = axis.getAdjacentDate(start, axis.getScale(), edge).getTime();
    timeline.panBy((timeline.getDatePos(next) - timeline.getDatePos(start)) * (timeline.isRTL() ? -1 : 1));
    this.#followPointer();
  }

  #describe(prefix = ''): void {
    const item = this.getItem();
    const text = item && LumoTimelineTooltipUtils.getDatatip(item, false);
    this.#say([prefix, AriaUtils.toSpokenText(String(text ?? ''))].filter(Boolean).join('. '));
  }

  #say(text: string): void {
    this.timeline.updateLiveRegionText(text);
  }

  #translate(key: string, count?: number): string {
    const pattern = this.timeline.getOptions().translations?.[key] ?? '';
    return count === undefined ? pattern : pattern.replace('{0}', String(count));
  }
}
