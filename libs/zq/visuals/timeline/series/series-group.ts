import { Logger } from 'zqs/zqlogger';
import { type Container, CSSStyle, Rectangle, TextUtils } from 'zqs/zqlumo-toolkit';
import type { LumoTimelineSeriesNode } from '../items/series-node';
import type { Timeline } from '../timeline';
import type { SeriesChanges } from './change-animation';
import { LumoTimelineSeries } from './series';
import { Strip } from './strip';

/** One on each side of the axis. */
export const MOST_SERIES = 2;

/** By its width it shows whether a font has come. */
const SAMPLE_TEXT = 'Timeline 0123456789';

/** The series beside the axis. */
export class SeriesGroup {
  readonly all: LumoTimelineSeries[] = [];
  /** Where they are on the component. */
  places: Rectangle[] = [];
  /** What all items have in common in their looks. */
  #look = '';
  #isContentOver = false;

  constructor(private readonly timeline: Timeline) {}

  getItems(): LumoTimelineSeriesNode[] {
    return this.all.flatMap((series) => series.getItems());
  }

  /** Also those that have no bubbles. */
  getNodes(): LumoTimelineSeriesNode[] {
    return this.all.flatMap((series) => series.getNodes());
  }

  /** Has all bubbles made anew the next time, with what the application shows there. */
  forgetBubbles(): void {
    this.#isContentOver = true;
  }

  /** Takes over new data. */
  parse(canvas: Container): SeriesChanges[] {
    this.#followLook();
    const records = this.timeline.getOptions().series ?? [];
    if (records.length > MOST_SERIES) {
      Logger.warn('A timeline shows two series. These are left out: %o', records.slice(MOST_SERIES));
    }
    const shown = records.slice(0, MOST_SERIES);
    for (const series of this.all.splice(shown.length)) {
      series.removeFromParent();
      series.destroy();
    }
    return shown.map((record, i) => {
      this.all[i] ??= new LumoTimelineSeries(this.timeline, i);
      // Moving what stands there already would have the browser lay all of it out again.
      if (!this.all[i].getParent()) canvas.addChildAt(this.all[i], i);
      return this.all[i].parse(record);
    });
  }

  /** @param length of all of the time @param canvas what people see @param axisSize across time */
  layOut(length: number, canvas: Rectangle, axisSize: number): void {
    const { timeline, all } = this;
    const [isVertical, isRtl, isAlone] = [timeline.isVertical(), timeline.isRTL(), all.length === 1];
    const size = Math.max(((isVertical ? canvas.w : canvas.h) - axisSize) / all.length, 0);
    this.places = all.map((series) => {
      // Columns change sides where people read from right to left.
      const isAfterAxis = (series.index === 1) !== (isVertical && isRtl);
      const across = isAfterAxis ? (isAlone ? 0 : size) + axisSize : 0;
      series.layOut(new Strip(isVertical, !isVertical && isRtl, isAfterAxis, length, size));
      if (isVertical) series.setTranslate(across, 0);
      else series.setTranslate(0, across);
      return isVertical
        ? new Rectangle(canvas.x + across, canvas.y, size, canvas.h)
        : new Rectangle(canvas.x, canvas.y + across, canvas.w, size);
    });
  }

  /** Where the axis is, across time. */
  getAxisStart(): number {
    const [first] = this.all;
    if (!first) return 0;
    const isFirst = this.all.length === 1 && first.getStrip().isAfterAxis;
    return isFirst ? 0 : first.getStrip().size;
  }

  find(x: number, y: number): LumoTimelineSeries | null {
    return this.all.find(({ index }) => this.places[index].containsPoint(x, y)) ?? null;
  }

  /** What lies in a part of the component. */
  findItems({ x, y, w, h }: Rectangle): LumoTimelineSeriesNode[] {
    const canvas = this.timeline.getTimeZoomCanvas();
    return this.all.flatMap((series) => {
      const dx = (canvas?.getTranslateX() ?? 0) + series.getTranslateX();
      const dy = (canvas?.getTranslateY() ?? 0) + series.getTranslateY();
      return series.findItems(new Rectangle(x - dx, y - dy, w, h));
    });
  }

  /** Items keep their sizes as long as the theme, the fonts and the options for all of them stay the same. */
  #followLook(): void {
    const { timeline } = this;
    const { styleDefaults, itemBubbleContentRenderer } = timeline.getOptions();
    const { titleStyle, descriptionStyle, ...item } = styleDefaults?.item ?? {};
    const texts = [titleStyle, descriptionStyle].map((style) => [
      TextUtils.getTextStringWidth(timeline.getCtx(), SAMPLE_TEXT, style),
      style?.getStyle(CSSStyle.COLOR),
    ]);
    const look = JSON.stringify([item, texts, Boolean(itemBubbleContentRenderer), timeline.isRTL()]);
    for (const node of this.getNodes()) {
      if (this.#isContentOver) node.erase();
      if (this.#isContentOver || look !== this.#look) node.forgetLook();
    }
    this.#look = look;
    this.#isContentOver = false;
  }
}
