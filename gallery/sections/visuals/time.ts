/*
 * Draws the computed orders of four machines on a time canvas that can be moved and zoomed, once
 * across and once from top to bottom. The section makes a Schedule for a drawing, puts it on the
 * stage and renders it with a viewport inside the week. When the canvas is placed anew, the
 * Schedule reads the viewport from its base class, passes it to the scrollbar and replaces the
 * ticks and orders. Ranges that the component reports come back through the callback and become
 * the text in view.
 */
import ko from 'knockout';
import {
  TimeComponent,
  TimeComponentEventManager,
  TimeComponentKeyboardHandler,
  type TimeOptions,
  type TimeWheelEvent,
} from 'zqs/zqlumo-timecomponent';
import {
  BaseComponentDefaults,
  type ComponentCallback,
  Container,
  type Context,
  EventFactory,
  type FiredEvent,
  Line,
  OutputText,
  Rect,
  SimpleScrollbar,
} from 'zqs/zqlumo-toolkit';
import '../../drawing';
import type { Draw } from '../../drawing';
import '../../icons.css';

const HOUR = 3_600_000;
/**
 * Months count from 0, so this is midnight UTC on Monday, 5 January 2026. Day labels depend on
 * whole days counted from here, so it has to stay a midnight in the zone that TIMES formats in.
 */
const START = Date.UTC(2026, 0, 5);
const COLORS = ['#0a6aa1', '#c8590f', '#00745a', '#7a5c00'];
/** The distances of ticks, in hours. The first that leaves room for the labels counts. */
const STEPS = [0.25, 1, 3, 6, 12, 24];
/** Across time: a line of text, or the longest label. */
const AXIS_SIZES = { horizontal: 28, vertical: 76 };
const SCROLLBAR_SIZE = 10;

/** What four machines do for a week: from, to, and whose order it is. */
const ORDERS = Array.from({ length: 60 }, (_, i) => {
  // Every four orders begin a new round 11 hours later, and each machine starts 2 hours after the
  // one before. Order 7 (i = 6) starts at hour 11 + 4 = 15 and lasts 5 + 42 % 5 = 7 hours. No
  // order lasts longer than 9 hours, so those of one machine can't overlap, and the last ends at
  // hour 168, just when the week does.
  const start = START + (Math.floor(i / 4) * 11 + (i % 4) * 2) * HOUR;
  return { start, end: start + (5 + ((i * 7) % 5)) * HOUR, machine: i % 4, name: `Order ${i + 1}` };
});

const TIMES = {
  hour: new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit', timeZone: 'UTC' }),
  day: new Intl.DateTimeFormat(undefined, { weekday: 'short', day: 'numeric', timeZone: 'UTC' }),
};

interface ScheduleOptions extends TimeOptions {
  isVertical?: boolean;
}

/** The orders of some machines, beside each other. Only what is in view is drawn. */
class Schedule extends TimeComponent<ScheduleOptions> {
  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new BaseComponentDefaults<ScheduleOptions>({ brevin: {} }, context);
    const manager = new TimeComponentEventManager(this);
    manager.setKeyboardHandler(new TimeComponentKeyboardHandler(manager));
    manager.addListeners(this);
    this.EventManager = manager;
  }

  override Parse({ start, end, isVertical }: ScheduleOptions) {
    // Only an explicit true turns the drawing, so a missing option means across. The direction
    // goes into a field because the returned object carries nothing but the two times.
    this._isVertical = isVertical === true;
    return { start: start as number, end: end as number };
  }

  override applyStyleValues(): void {
    // Length runs along time and size across it, whichever way the drawing is turned. The
    // scrollbar and a gap of 8 come off the size: a height of 300 leaves 282 for axis and
    // machines.
    const room = SCROLLBAR_SIZE + 8;
    this._canvasLength = this._isVertical ? this.Height : this.Width;
    this._canvasSize = (this._isVertical ? this.Width : this.Height) - room;
  }

  override hasValidOptions(): boolean {
    return this._end > this._start;
  }

  override getMaxContentLength(): number {
    // An hour gets at most 200 pixels, so the week of this page can grow to 168 * 200 = 33,600.
    return ((this._end - this._start) / HOUR) * 200;
  }

  override createViewportChangeEvent(): FiredEvent {
    const [start, end] = [this.getViewportStartTime(), this.getViewportEndTime()];
    return EventFactory.newTimelineViewportChangeEvent(start, end, 'hours');
  }

  override render(options: ScheduleOptions | null, width: number, height: number): void {
    super.render(options, width, height);
    // The ground covers the whole drawing and goes in first, so that whatever is added later lies
    // above it.
    const ground = new Rect(this.context, 0, 0, width, height);
    ground.setInvisibleFill();
    this.addChild(ground);
    const window = new Container(this.context);
    this.addChild(window);
    this.timeDirScrollbar = new SimpleScrollbar(this.context, this.processScrollbarEvent, this);
    this.addChild(this.timeDirScrollbar);
    this.#renderScrollbar(this.timeDirScrollbar);
    this.renderTimeZoomCanvas(window);
    const button = { imageSize: 24, posY: 40 };
    // A vertical drawing has its scrollbar at the right edge, so the buttons move left by its
    // width. With a width of 400 they stand at 318 and 354, 12 pixels apart.
    const edge = this._isVertical ? width - SCROLLBAR_SIZE : width;
    this.renderZoomControls({
      zoomInProps: { ...button, class: 'gallery-add', posX: edge - 72 },
      zoomOutProps: { ...button, class: 'gallery-remove', posX: edge - 36 },
    });
    this.RenderComplete();
  }

  override HandleMouseWheel(event: TimeWheelEvent): void {
    super.HandleMouseWheel(event);
    // The delta is a factor for the present length: 1.1 on a length of 2,000 hands on 2,200.
    // Without a delta, or with 0, the base class alone deals with the event.
    const { zoomWheelDelta, zoomTime = 0, zoomCompLoc = 0 } = event;
    if (zoomWheelDelta) {
      this.handleZoomWheel(this.getContentLength() * zoomWheelDelta, zoomTime, zoomCompLoc, true);
    }
  }

  override applyTimeZoomCanvasPosition(): void {
    // The base class goes first; the scrollbar and the drawing then read one and the same
    // viewport. The scrollbar may not exist yet, hence the question mark.
    super.applyTimeZoomCanvasPosition();
    this.timeDirScrollbar?.setViewportRange(this.getViewportStartTime(), this.getViewportEndTime());
    this.#draw();
  }

  #renderScrollbar(scrollbar: SimpleScrollbar): void {
    const [viewportMin, viewportMax] = [this.getViewportStartTime(), this.getViewportEndTime()];
    const range = { min: this._start, max: this._end, viewportMin, viewportMax };
    // Only horizontal time is mirrored for languages written from right to left; from top to
    // bottom it runs the same for all.
    const isReversed = !this._isVertical && this.isRTL();
    const [width, height] = this._isVertical ? [SCROLLBAR_SIZE, this.Height] : [this.Width, SCROLLBAR_SIZE];
    // The bar's full side gives an offset of 0 and its thin side pushes it to the far edge: the
    // bottom when time runs across, the right when it runs down.
    scrollbar.setTranslate(this.Width - width, this.Height - height);
    scrollbar.render({ ...range, isHorizontal: !this._isVertical, isReversed }, width, height);
  }

  #draw(): void {
    const canvas = this._timeZoomCanvas;
    // The list shrinks with each removal, so the first child is taken until none is left. Ticks
    // are drawn before orders to keep their lines underneath.
    while (canvas && canvas.getNumChildren() > 0) {
      const child = canvas.getChildAt(0);
      child?.removeFromParent();
      child?.destroy();
    }
    this.#drawTicks();
    const [from, to] = [this.getViewportStartTime(), this.getViewportEndTime()];
    // Any overlap counts, so an order that began before the viewport is still drawn. One that ends
    // exactly where the viewport begins is not.
    for (const order of ORDERS) if (order.end > from && order.start < to) this.#drawOrder(order);
  }

  /** A box between two times on the canvas, beginning and as long as given across time. */
  #addBox(start: number, end: number, across: number, size: number): Rect {
    // Mirroring measures from the other end of the content: with a length of 1,000, a box from 100
    // that is 50 long lands at 1,000 - 100 - 50 = 850.
    const [from, length] = [this.getDatePos(start), this.getDatePos(end) - this.getDatePos(start)];
    const isReversed = !this._isVertical && this.isRTL();
    const place = isReversed ? this.getContentLength() - from - length : from;
    const box = this._isVertical
      ? new Rect(this.context, across, place, size, length)
      : new Rect(this.context, place, across, length, size);
    this._timeZoomCanvas?.addChild(box);
    return box;
  }

  #addText(text: string, box: Rect, color: string): void {
    const label = new OutputText(this.context, text, 0, box.getY() + 6);
    const isRtl = this.isRTL();
    label.setHorizAlignment(isRtl ? 'right' : 'left');
    label.setX(isRtl ? box.getX() + box.getWidth() - 6 : box.getX() + 6);
    label.setSolidFill(color);
    label.setMouseEnabled(false);
    // Across, a label needs 6 pixels of room on both sides or it is left out: one of 50 needs a
    // box of 62. From top to bottom the length of the box says nothing about the room for text, so
    // the label is added in any case.
    if (this._isVertical || label.getDimensions().w + 12 <= box.getWidth()) {
      this._timeZoomCanvas?.addChild(label);
    }
  }

  #getAxisSize(): number {
    return this._isVertical ? AXIS_SIZES.vertical : AXIS_SIZES.horizontal;
  }

  #drawOrder({ start, end, machine, name }: (typeof ORDERS)[number]): void {
    const axis = this.#getAxisSize();
    // The 4 is the number of machines in ORDERS and must change along with it. With a canvas size
    // of 268 and an axis of 28, a machine gets 60; the third then starts at 28 + 120 + 3 = 151 and
    // its boxes are 54 thick, which leaves 3 free on either side.
    const size = (this._canvasSize - axis) / 4;
    const box = this.#addBox(start, end, axis + machine * size + 3, size - 6);
    box.setSolidFill(COLORS[machine]);
    box.setCornerRadius(4);
    this.#addText(name, box, '#ffffff');
  }

  #drawTicks(): void {
    // The position one hour after the start serves as the width of an hour. At 30 pixels, steps of
    // 1 hour give 30 and steps of 3 give 90, so 3 is the first to reach 72. If even 24 hours are
    // too narrow, they are used all the same.
    const hour = this.getDatePos(this._start + HOUR);
    const step = (STEPS.find((hours) => hours * hour >= 72) ?? 24) * HOUR;
    // Rounding down from the start of the schedule, not of the viewport, keeps ticks at the same
    // times while the canvas moves. A viewport from hour 25 with steps of 3 begins with the tick
    // at 24, whose label may still be partly in view.
    const first = Math.floor((this.getViewportStartTime() - this._start) / step) * step + this._start;
    for (let time = first; time < this.getViewportEndTime(); time += step) {
      const box = this.#addBox(time, time + step, 0, this.#getAxisSize());
      box.setInvisibleFill();
      const isDay = (time - this._start) % (24 * HOUR) === 0;
      this.#addText((isDay ? TIMES.day : TIMES.hour).format(time), box, '#3e4b55');
      // A mirrored box begins at its right edge, so the line for its time goes there.
      const start = this.isRTL() ? box.getX() + box.getWidth() : box.getX();
      const [x1, y1, x2, y2] = this._isVertical
        ? [0, box.getY(), this._canvasSize, box.getY()]
        : [start, 0, start, this._canvasSize];
      const line = new Line(this.context, x1, y1, x2, y2);
      line.setSolidStroke('#c3ccd4');
      this._timeZoomCanvas?.addChild(line);
    }
  }
}

export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Drag, turn the wheel, pinch or scroll; +, − and Shift with Page keys do the same</figcaption>
    <div class="gallery-drawing" tabindex="0" role="application" data-bind="drawing: drawWeek"></div>
    <p>In view: <zq-bind-text value="[[shown]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>From top to bottom</figcaption>
    <div class="gallery-drawing" tabindex="0" role="application" data-bind="drawing: drawColumn"></div>
  </figure>
</div>`;

export default class TimeSection {
  readonly shown = ko.observable('');

  /**
   * Arrow functions keep their section when the binding calls them as plain functions.
   */
  readonly drawWeek: Draw = (context, width, height) => this.#draw(context, width, height, false);
  readonly drawColumn: Draw = (context, width, height) => this.#draw(context, width, height, true);

  #draw(context: Context, width: number, height: number, isVertical: boolean): void {
    const schedule = new Schedule(context, this.#tell, this);
    context.getStage().addChild(schedule);
    const [start, end] = [START, START + 7 * 24 * HOUR];
    // The first view runs from hour 24 to hour 60, a day and a half out of seven.
    const viewport = { viewportStart: start + 24 * HOUR, viewportEnd: start + 60 * HOUR };
    schedule.render({ start, end, ...viewport, isVertical }, width, height);
  }

  #tell(event: FiredEvent): void {
    // Events without a range are passed over. The test is for undefined, so that a time of 0 would
    // still count.
    const { viewportStart, viewportEnd } = event as { viewportStart?: number; viewportEnd?: number };
    if (viewportStart === undefined || viewportEnd === undefined) return;
    const format = (time: number) => `${TIMES.day.format(time)} ${TIMES.hour.format(time)}`;
    this.shown(`${format(viewportStart)} – ${format(viewportEnd)}`);
  }
}
