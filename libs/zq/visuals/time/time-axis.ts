import { toTime } from 'zqs/zqlumo-timecomponent';
import { ArrayUtils, type ComponentCallback, type Context, CSSStyle } from 'zqs/zqlumo-toolkit';
import { AxisPainter, LumoTimeAxisStyleUtils } from './axis-drawing';
import { AxisFrame } from './axis-frame';
import {
  type AxisView,
  LumoTimeAxisDefaults,
  LumoTimeAxisParser,
  type ParsedAxis,
  type TimeAxisOptions,
} from './axis-options';
import { AxisTexts } from './axis-texts';
import { type Interval, type ListedScale, LumoTimeAxisCalendar } from './calendar';
import type { TimeConverter } from './converters';
import { getFittingLength, LABEL_PADDING } from './interval-labels';
import { getScaleName, isCustomScale, type LabelPosition, type Scale, VALID_SCALES } from './time-scales';

const VIEW_KEYS = ['_viewStartTime', '_viewEndTime', '_referenceObjects', '_throttle'];

/** Longer drawings lose their thin lines, since browsers reckon with 24 bits. */
const LONGEST_CONTENT = 8_000_000;

/** By so many intervals, a host judges whether the labels of a scale fit. */
const SAMPLED_SECTIONS = 7;
const SAMPLED_INTERVALS = 4;

/** By its width it shows whether a font has come. */
const SAMPLE_TEXT = '0123456789';

/**
 * A range of time, cut into intervals of a scale. It stands alone or in a view of time, which hands it a full record of
 * options first, and then only the part in view as that moves.
 */
export class TimeAxis extends AxisFrame {
  static readonly VALID_SCALES: readonly string[] = VALID_SCALES;

  #start = Number.NaN;
  #end = Number.NaN;
  #scale: Scale | null = null;
  #zoomOrder: Scale[] = [];
  #listedScales: Record<string, ListedScale> | null = null;
  #inlineStyle: string | object | null = null;
  #style = new CSSStyle();
  #shortDesc: string | null = null;
  #view: AxisView = {};
  #look: unknown[] = [];
  /** Pixels at which the labels of scales fit, by their names. */
  readonly #fittingLengths = new Map<string, number>();
  #preferredSize = 0;
  readonly #calendar = new LumoTimeAxisCalendar();
  readonly #texts = new AxisTexts(this.context);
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
    if (isResized) this.#painter.clear();
    this.Width = width;
    this.Height = height;
    if (options && !isMove) this.prepare(options);
    if (options) this.#view = options;
    this._prepareCanvasViewport();
    this.UpdateAriaAttributes();
    this.#draw(isMove && Boolean(options?._throttle));
    this.RenderComplete();
  }

  /**
   * Takes over options without drawing, for hosts that ask about scales before they know how long the axis will be.
   * @param length in pixels, if that is known
   */
  prepare(options: TimeAxisOptions, length?: number): void {
    this.SetOptions(options);
    this._applyParsedProperties(this.#parser.parse(this.Options));
    if (length !== undefined) this.canvasLength = length;
    const look = this.#describe();
    if (ArrayUtils.equals(look, this.#look)) return;
    this.#look = look;
    this.#painter.clear();
    this.#fittingLengths.clear();
    this.#preferredSize = 0;
  }

  /** All that labels and lines depend on, but for the size and the part in view. */
  #describe(): unknown[] {
    const { _resources = {}, _scaleLabelPosition, _cts, _cfs, converter } = this.Options;
    const converters = [_resources.converter, _resources.converterVert].flatMap((record) =>
      Object.values(record ?? {}),
    );
    const colors = [CSSStyle.COLOR, 'separator-color', CSSStyle.BACKGROUND_COLOR, CSSStyle.BORDER_COLOR];
    const isValid = this.hasValidOptions();
    return [
      this.#start,
      this.#end,
      ...[this.#scale, ...this.#zoomOrder].map(getScaleName),
      converter,
      this.isVertical(),
      _resources.firstDayOfWeek,
      _cts,
      _cfs,
      JSON.stringify(_scaleLabelPosition),
      this.#texts.measure(SAMPLE_TEXT).w,
      // Converters follow the language by themselves.
      isValid && this.formatDate(new Date(this.#start), null, 'general'),
      ...colors.map((name) => this.#style.getStyle(name)),
      ...converters,
    ];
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
    this.#start = parsed.start;
    this.#end = parsed.end;
    this.#inlineStyle = parsed.inlineStyle;
    this.#scale = parsed.scale;
    this.#calendar.set({
      firstDayOfWeek: this.Options._resources?.firstDayOfWeek,
      start: this.#start,
      listedScales: this.#listedScales,
      toTime: (value) => this.toTime(value),
    });
    this.applyStyleValues();
    this.#texts.set({
      converter: parsed.converter,
      resources: this.Options._resources,
      listedTexts: { ...parsed.customFormatScales, ...parsed.customTimeScales },
      isVertical: this.isVertical(),
      style: this.#makeLabelStyle(),
    });
  }

  #makeLabelStyle(): CSSStyle {
    const style = new CSSStyle(this.Options.labelStyle);
    const color = new CSSStyle(this.#inlineStyle).getStyle(CSSStyle.COLOR);
    return color ? style.setStyle(CSSStyle.COLOR, color) : style;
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
  }

  // Scales and the calendar

  getScale(): Scale | null {
    return this.#scale;
  }

  /** Hosts that zoom choose another one of the zoom order. */
  setTimeScale(scale: Scale): void {
    if (getScaleName(scale) === getScaleName(this.#scale)) return;
    this.#scale = scale;
    this.#look = [];
    this.#painter.clear();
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
    const isCrowded = this.getFittingLength(scale) > this.canvasLength * 1.001;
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
        labelLength: this.getLabelLength(this.#texts.getLabel(sample.start, scale)),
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
    if (type === 'general' || converter) return this.#texts.getText(date, converter, this.#scale);
    return this.#texts.getLabel(date.getTime(), this.#choose(null));
  }

  /** Pixels that a text takes along the axis. */
  getLabelLength(label: string): number {
    const { w, h } = this.#texts.measure(label);
    return this.isVertical() ? h : w;
  }

  getLabelStyle(): CSSStyle {
    return this.#texts.style;
  }

  getLabelPosition(): LabelPosition {
    const scale = this.#scale;
    const given = isCustomScale(scale) && scale.labelPosition !== 'auto' ? scale.labelPosition : undefined;
    return this.Options._scaleLabelPosition?.[getScaleName(scale) ?? ''] ?? given ?? 'center';
  }

  /** How thick the axis has to be for its labels, in pixels. */
  getPreferredSize(): number {
    this.#preferredSize ||= this.#measureSize();
    return this.#preferredSize;
  }

  #measureSize(): number {
    const scales = this.#zoomOrder.length > 0 ? this.#zoomOrder : [this.#choose(null)];
    const texts = this.isVertical() ? scales.flatMap((scale) => this.#getSampleLabels(scale)) : [SAMPLE_TEXT];
    const sizes = texts.map((text) => this.#texts.measure(text)[this.isVertical() ? 'w' : 'h']);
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
    return ((time - this.#start) * this.canvasLength) / (this.#end - this.#start);
  }

  getAxisStyle(): CSSStyle {
    return this.#style;
  }

  override GetComponentDescription(): string {
    return this.#shortDesc ?? super.GetComponentDescription();
  }

  /** There is nothing in it to work with. */
  override UpdateAriaAttributes(): void {
    super.UpdateAriaAttributes();
    if (this.IsParentRoot()) this.context.setAriaRole('img');
  }

  #choose(scale?: Scale | null): Scale {
    return scale ?? this.#scale ?? 'days';
  }

  #sample(scale: Scale): Interval[] {
    const samples = this._sampleIntervals(scale, SAMPLED_SECTIONS, SAMPLED_INTERVALS);
    return Object.entries(samples).map(([start, end]) => ({ start: Number(start), end }));
  }

  #getSampleLabels(scale: Scale): string[] {
    return this.#sample(scale).map(({ start }) => this.#texts.getLabel(start, scale));
  }

  /** Milliseconds that the longest label takes. */
  #getLeastInterval(scale: Scale): number {
    const lengths = this.#getSampleLabels(scale).map((label) => this.getLabelLength(label));
    const room = Math.max(0, ...lengths) + 2 * LABEL_PADDING;
    return (room * (this.#end - this.#start)) / Math.max(this.canvasLength, 1);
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
