import { toTime } from 'zqs/zqlumo-timecomponent';
import {
  Agent,
  BaseComponent,
  type ComponentCallback,
  type Context,
  CSSStyle,
  type Rectangle,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { AxisPainter, LumoTimeAxisStyleUtils } from './axis-drawing';
import {
  type AxisView,
  LumoTimeAxisDefaults,
  LumoTimeAxisParser,
  type ParsedAxis,
  type TimeAxisOptions,
} from './axis-options';
import { type Interval, type ListedScale, LumoTimeAxisCalendar } from './calendar';
import type { AxisConverter, TimeConverter } from './converters';
import { getFittingLength, LABEL_PADDING } from './interval-labels';
import { getScaleName, isCustomScale, type LabelPosition, type Scale, VALID_SCALES } from './time-scales';

const VIEW_KEYS = ['_viewStartTime', '_viewEndTime', '_referenceObjects', '_throttle'];
const SIDES = ['top', 'right', 'bottom', 'left'] as const;

/** Longer drawings lose their thin lines, since browsers reckon with 24 bits. */
const LONGEST_CONTENT = 8_000_000;

/** By so many intervals, a host judges whether the labels of a scale fit. */
const SAMPLED_SECTIONS = 7;
const SAMPLED_INTERVALS = 4;

/** Scales whose intervals can't be told apart by the day alone. */
const SCALES_OF_DAY = ['milliseconds', 'seconds', 'minutes', 'hours'];

function isConverter(value?: AxisConverter | null): value is TimeConverter {
  return typeof value?.format === 'function';
}

/**
 * A range of time, cut into intervals of a scale. It stands alone or in a view of time, which hands it a full record of
 * options first, and then only the part in view as that moves.
 */
export class TimeAxis extends BaseComponent<TimeAxisOptions> {
  static readonly VALID_SCALES: readonly string[] = VALID_SCALES;

  #start = Number.NaN;
  #end = Number.NaN;
  #isVertical = false;
  #scale: Scale | null = null;
  #zoomOrder: Scale[] = [];
  #converter: AxisConverter | null = null;
  #listedScales: Record<string, ListedScale> | null = null;
  #listedTexts: Record<string, ListedScale> | null = null;
  #inlineStyle: string | object | null = null;
  #style = new CSSStyle();
  #labelStyle = new CSSStyle();
  #shortDesc: string | null = null;
  #borderWidth = LumoTimeAxisStyleUtils.DEFAULT_BORDER_WIDTH;
  #shownBorders = [false, false, false, false];
  /** Pixels along time, and across it. */
  #canvasLength = 0;
  #canvasSize = 0;
  #view: AxisView = {};
  /** Pixels at which the labels of scales fit, by their names. */
  readonly #fittingLengths = new Map<string, number>();
  readonly #calendar = new LumoTimeAxisCalendar();
  readonly #parser: LumoTimeAxisParser;
  readonly #painter: AxisPainter;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoTimeAxisDefaults(context);
    this.#parser = new LumoTimeAxisParser(context);
    this.#painter = new AxisPainter(this);
  }

  override render(options: TimeAxisOptions | null | undefined, width: number, height: number): void {
    const isMove = Boolean(options) && Object.keys(options ?? {}).every((key) => VIEW_KEYS.includes(key));
    const isResized = width !== this.Width || height !== this.Height;
    this.Width = width;
    this.Height = height;
    if (options && !isMove) {
      this.SetOptions(options);
      this._applyParsedProperties(this.#parser.parse(this.Options));
    }
    if (options) this.#view = options;
    this._prepareCanvasViewport();
    this.#draw(isMove && !isResized && Boolean(options?._throttle));
    this.RenderComplete();
  }

  override SetOptions(options?: TimeAxisOptions | null): void {
    super.SetOptions(options);
    this.Options = this.Defaults.calcOptions(options);
  }

  _applyParsedProperties(parsed: ParsedAxis): void {
    this.setIsVertical(parsed.orientation === 'vertical');
    this.#shortDesc = parsed.shortDesc;
    this.#zoomOrder = parsed.zoomOrder ? parsed.zoomOrder.toReversed() : parsed.scale ? [parsed.scale] : [];
    this.#listedScales = parsed.customTimeScales;
    this.#listedTexts = parsed.customFormatScales;
    this.#start = parsed.start;
    this.#end = parsed.end;
    this.#inlineStyle = parsed.inlineStyle;
    this.#scale = parsed.scale;
    this.#converter = parsed.converter;
    this.#calendar.set({
      firstDayOfWeek: this.Options._resources?.firstDayOfWeek,
      start: this.#start,
      listedScales: this.#listedScales,
      toTime: (value) => this.toTime(value),
    });
    this.#fittingLengths.clear();
    this.applyStyleValues();
  }

  hasValidOptions(): boolean {
    const scale = this.#scale;
    const isKnown =
      isCustomScale(scale) ||
      (scale !== null && (VALID_SCALES.includes(scale as never) || Boolean(this.#listedScales?.[scale])));
    return isKnown && Boolean(this.#start) && Boolean(this.#end) && this.#end > this.#start;
  }

  applyStyleValues(): void {
    this.#style = LumoTimeAxisStyleUtils.getAxisStyle(this.Options as Record<string, unknown>);
    this.#style.parseInlineStyle(this.#inlineStyle);
    const width = this.#style.getBorderWidth();
    // Half of the frame lies outside of the axis.
    this.#style.parseInlineStyle(`border-width:${2 * width}px;`);
    this.setBorderWidth(width);
    this.#labelStyle = new CSSStyle(this.Options.labelStyle);
    const color = new CSSStyle(this.#inlineStyle).getStyle(CSSStyle.COLOR);
    if (color) this.#labelStyle.setStyle(CSSStyle.COLOR, color);
  }

  // Scales and the calendar

  getScale(): Scale | null {
    return this.#scale;
  }

  /** Hosts that zoom choose another one of the zoom order. */
  setTimeScale(scale: Scale): void {
    this.#scale = scale;
  }

  isTimeComponentScale(scale: unknown): boolean {
    return isCustomScale(scale);
  }

  /** From the shortest scale to the longest. */
  getZoomOrder(): readonly Scale[] {
    return this.#zoomOrder;
  }

  isZoomable(): boolean {
    return Boolean(this.Options?.zoomOrder?.length);
  }

  /** A time that is one interval later or earlier. @param direction "next" or "previous" */
  getAdjacentDate(time: number, scale?: Scale | null, direction = 'next'): Date {
    return new Date(this.#calendar.getAdjacent(time, this.#choose(scale), direction));
  }

  /** The start of the interval that holds a time. */
  adjustDate(time: number | Date, scale?: Scale | null): Date {
    return new Date(this.#calendar.getStart(Number(time), this.#choose(scale)));
  }

  /** The start of the next interval. */
  getNextDate(time: number | Date, scale?: Scale | null): Date {
    return new Date(this.#calendar.getNext(Number(time), this.#choose(scale)));
  }

  /** The intervals that meet a part of the range. Where they would run together, several count as one. */
  listIntervals(start: number, end: number): Interval[] {
    const scale = this.#choose(null);
    const isCrowded = this.getFittingLength(scale) > this.#canvasLength * 1.001;
    const range = { start: Math.max(start, this.#start), end: Math.min(end, this.#end) };
    return this.#calendar.listIntervals(range, scale, isCrowded ? this.#getLeastInterval(scale) : 0);
  }

  /** Some intervals of a scale from all over the range, as the ends by the starts. */
  _sampleIntervals(
    scale: Scale,
    numSections: number,
    numIntervalsPerSection: number,
  ): Record<number, number> {
    const samples: Record<number, number> = {};
    const section = Math.floor((this.#end - this.#start) / numSections);
    for (let i = 0; i < numSections; i++) {
      const sectionEnd = Math.min(this.#start + section * (i + 1), this.#end);
      let start = this.#calendar.getStart(this.#start + section * i, scale);
      for (let j = 0; j < numIntervalsPerSection && start < sectionEnd; j++) {
        samples[start] = this.#calendar.getNext(start, scale);
        start = samples[start];
      }
      const last = this.#calendar.getStart(sectionEnd - 1, scale);
      samples[last] = this.#calendar.getNext(last, scale);
    }
    return samples;
  }

  // Zooming

  /** Pixels of the whole range at which the labels of a scale fit into their intervals. */
  getFittingLength(scale: Scale): number {
    const name = getScaleName(scale);
    let length = this.#fittingLengths.get(name);
    if (length === undefined) {
      const samples = this.#sample(scale).map((sample) => ({
        ...sample,
        labelLength: this.getLabelLength(this.#getLabel(sample.start, scale)),
      }));
      length = getFittingLength(this.#end - this.#start, samples);
      this.#fittingLengths.set(name, length);
    }
    return length;
  }

  /** How long hosts may make the content, in pixels. */
  getMaxContentLength(): number {
    const [finest] = this.#zoomOrder;
    return finest ? Math.min(this.getFittingLength(finest), LONGEST_CONTENT) : 0;
  }

  /** The finest scale of the zoom order whose labels fit into a content of that length, or else the longest scale. */
  findScale(contentLength: number): Scale | null {
    // Calculated lengths are never quite those of the limits.
    const fits = (scale: Scale) => this.getFittingLength(scale) <= contentLength * 1.001;
    return this.#zoomOrder.find(fits) ?? this.#zoomOrder.at(-1) ?? null;
  }

  // Texts

  /**
   * The label of a date, or its text in tips and for screen readers.
   * @param converter for texts alone
   * @param type "general" for a text
   */
  formatDate(date: Date, converter?: TimeConverter | null, type?: string): string {
    if (type !== 'general') {
      return converter
        ? converter.format(this.#toIso(date))
        : this.#getLabel(date.getTime(), this.#choose(null));
    }
    const { defaultDateConverter, defaultDateTimeConverter } = this.Options?._resources ?? {};
    const hasTime = date.getHours() + date.getMinutes() + date.getSeconds() > 0;
    const isOfDay = SCALES_OF_DAY.includes(getScaleName(this.#scale) ?? '');
    const byDefault = hasTime || isOfDay ? defaultDateTimeConverter : defaultDateConverter;
    return (converter ?? byDefault)?.format(this.#toIso(date)) ?? date.toLocaleString();
  }

  /** Pixels that a text takes along the axis. */
  getLabelLength(label: string): number {
    const { w, h } = this.#measure(label);
    return this.#isVertical ? h : w;
  }

  getLabelStyle(): CSSStyle {
    return this.#labelStyle;
  }

  getLabelPosition(): LabelPosition {
    const scale = this.#scale;
    const given = isCustomScale(scale) && scale.labelPosition !== 'auto' ? scale.labelPosition : undefined;
    return this.Options._scaleLabelPosition?.[getScaleName(scale) ?? ''] ?? given ?? 'center';
  }

  /** How thick the axis has to be for its labels, in pixels. */
  getPreferredSize(): number {
    const scales = this.#zoomOrder.length > 0 ? this.#zoomOrder : [this.#choose(null)];
    const texts = this.#isVertical
      ? scales.flatMap((scale) => this.#sample(scale).map(({ start }) => this.#getLabel(start, scale)))
      : ['0'];
    const sizes = texts.map((text) => {
      const { w, h } = this.#measure(text);
      return this.#isVertical ? w : h;
    });
    return Math.ceil(Math.max(...sizes) + 2 * LABEL_PADDING);
  }

  // Places

  toTime(value: unknown): number | null {
    return toTime(this.context, value);
  }

  getRange(): Interval {
    return { start: this.#start, end: this.#end };
  }

  /** Pixels from the start of the range. */
  getPosition(time: number): number {
    return ((time - this.#start) * this.#canvasLength) / (this.#end - this.#start);
  }

  /** Where a position lies on the axis, from the left or the top. */
  toPlace(position: number): number {
    const isReversed = !this.#isVertical && Agent.isRightToLeft(this.context);
    return isReversed ? this.#canvasLength - position : position;
  }

  isVertical(): boolean {
    return this.#isVertical;
  }

  setIsVertical(isVertical: boolean): void {
    this.#isVertical = isVertical;
  }

  /** Across time. */
  getSize(): number {
    return this.#canvasSize;
  }

  getAxisLength(): number {
    return this.#canvasLength;
  }

  _prepareCanvasViewport(): void {
    this.#canvasLength = this.#isVertical ? this.Height : this.Width;
    this.#canvasSize = this.#isVertical ? this.Width : this.Height;
  }

  // The frame

  getAxisStyle(): CSSStyle {
    return this.#style;
  }

  setBorderVisibility(top: boolean, right: boolean, bottom: boolean, left: boolean): void {
    this.#shownBorders = [top, right, bottom, left];
  }

  setBorderWidth(width: number): void {
    this.#borderWidth = width;
  }

  /** @param side "top", "right", "bottom" or "left"; without one, the width of those that are drawn */
  getBorderWidth(side?: string): number {
    const index = SIDES.indexOf(side as (typeof SIDES)[number]);
    return index < 0 || this.#shownBorders[index] ? this.#borderWidth : 0;
  }

  /** The frame is one outline, in which the sides that aren't drawn are gaps. */
  calcStrokeDashArray(): string {
    const [along, across] = [this.#canvasLength, this.#canvasSize];
    const [horizontal, vertical] = this.#isVertical ? [across, along] : [along, across];
    const dashes = [0];
    for (const side of SIDES) {
      const isDrawn = this.getBorderWidth(side) > 0;
      const isDash = dashes.length % 2 === 1;
      if (isDrawn !== isDash) dashes.push(0);
      dashes[dashes.length - 1] += side === 'top' || side === 'bottom' ? horizontal : vertical;
    }
    return dashes.join(',');
  }

  override GetComponentDescription(): string {
    return this.#shortDesc ?? super.GetComponentDescription();
  }

  #measure(text: string): Rectangle {
    return TextUtils.getTextStringDimensions(this.context, text, this.#labelStyle);
  }

  #choose(scale?: Scale | null): Scale {
    return scale ?? this.#scale ?? 'days';
  }

  #toIso(date: Date): string {
    const convert = this.context.getLocaleHelpers?.().dateToIsoWithTimeZoneConverter as
      | ((date: Date) => string)
      | undefined;
    return convert?.(date) ?? date.toISOString();
  }

  /** The application's text, else that of the scale. */
  #getLabel(time: number, scale: Scale): string {
    const name = getScaleName(scale);
    const listed = this.#listedScales?.[name] ?? this.#listedTexts?.[name];
    const index = listed?.times.indexOf(time) ?? -1;
    if (listed && index >= 0) return listed.labels[index] ?? '';
    const { converter, converterVert, defaultDateConverter } = this.Options._resources ?? {};
    // The default for all scales would write all hours of a day alike.
    const own = this.#converter === defaultDateConverter ? null : this.#converter;
    const byScale = this.#isVertical ? (converterVert ?? converter) : converter;
    const chosen = isConverter(own) ? own : (own?.[name] ?? byScale?.[name] ?? defaultDateConverter);
    const date = new Date(time);
    return chosen ? chosen.format(this.#toIso(date)) : date.toLocaleDateString();
  }

  #sample(scale: Scale): Interval[] {
    const samples = this._sampleIntervals(scale, SAMPLED_SECTIONS, SAMPLED_INTERVALS);
    return Object.entries(samples).map(([start, end]) => ({ start: Number(start), end }));
  }

  /** Milliseconds that the longest label takes. */
  #getLeastInterval(scale: Scale): number {
    const lengths = this.#sample(scale).map(({ start }) => this.getLabelLength(this.#getLabel(start, scale)));
    const room = Math.max(0, ...lengths) + 2 * LABEL_PADDING;
    return (room * (this.#end - this.#start)) / Math.max(this.#canvasLength, 1);
  }

  #draw(mayStay: boolean): void {
    if (!this.hasValidOptions()) {
      this.#painter.clear();
      return;
    }
    const { _viewStartTime, _viewEndTime, _referenceObjects } = this.#view;
    const view = { start: _viewStartTime ?? this.#start, end: _viewEndTime ?? this.#end };
    if (mayStay && this.#painter.covers(view)) {
      this.#painter.follow(view);
      return;
    }
    const margin = view.end - view.start;
    const range = {
      start: Math.max(view.start - margin, this.#start),
      end: Math.min(view.end + margin, this.#end),
    };
    this.#painter.draw(range, view, _referenceObjects);
  }
}
