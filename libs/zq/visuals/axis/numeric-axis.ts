import { clamp } from 'zqs/zqcore-base';
import { type Context, OutputText, type Rectangle, TextUtils } from 'zqs/zqlumo-toolkit';
import { getAxisEnds, isHorizontal, type LabelOverflow, NO_OVERFLOW } from './axis-ends';
import { type AxisLabel, LumoAxisInfo } from './axis-info';
import type { AxisOptions, LabelConverter } from './axis-options';
import { DataAxisInfoMixin } from './data-axis-info';
import { placeLabel } from './label-places';
import { clean, type Ends, listSteps } from './numeric-range';
import { findNumericScale, type NumericScale } from './numeric-scale';
import { LinearScaleAxisValueFormatter } from './value-formatter';

/** Numbers with fewer digits are read more easily as they are, unless the application wants them shortened. */
const LEAST_SHORTENED = 10_000;

/** The steps between two powers of ten. */
const MAX_STEPS_BETWEEN = 5;

/** Ticks between two labels, however small the page wants them. */
const MAX_MINOR_COUNT = 100;

/** An axis of numbers. Its labels stand at equal steps, which are powers of ten on a logarithmic one. */
export class LumoDataAxisInfo extends DataAxisInfoMixin(LumoAxisInfo) {
  /** How many times larger than as a whole the axis can be seen. */
  static readonly MAX_ZOOM = 64;

  /** Whether labels are whole steps from 0 instead of from the least value. */
  ZeroBaseline: boolean;
  Converter: LabelConverter | null;
  _axisValueFormatter: LinearScaleAxisValueFormatter | null;
  #logScaleUnit: number;
  readonly #overflow: LabelOverflow;

  constructor(context: Context, options: AxisOptions, space: Rectangle) {
    super(context, options, space);
    const scale = findNumericScale(options, space, this.getTickLabelHeight());
    this.IsLog = scale.isLog;
    this.LinearGlobalMin = scale.globalMin;
    this.LinearGlobalMax = scale.globalMax;
    this.LinearMinValue = scale.min;
    this.LinearMaxValue = scale.max;
    this.ZeroBaseline = !scale.isLog && options.baselineScaling !== 'min' && !options._majorTickCount;
    this.#logScaleUnit = scale.scaleUnit;
    this.#setTicks(scale);
    this.Converter = options.tickLabel.converter ?? null;
    this._axisValueFormatter = this.#createFormatter();
    this.#overflow = isHorizontal(options) ? this.#measureOverflow() : NO_OVERFLOW;
    [this.MinCoord, this.MaxCoord] = getAxisEnds(options, space, true, this.#overflow);
  }

  // Places and ranges

  override getStartCoord(): number {
    return this.MinCoord;
  }

  override getEndCoord(): number {
    return this.MaxCoord;
  }

  override getViewportMin(): number {
    return this.linearToActual(this.LinearMinValue)!;
  }

  override getViewportMax(): number {
    return this.linearToActual(this.LinearMaxValue)!;
  }

  override getGlobalMin(): number {
    return this.linearToActual(this.LinearGlobalMin)!;
  }

  override getGlobalMax(): number {
    return this.linearToActual(this.LinearGlobalMax)!;
  }

  override getLinearViewportMin(): number {
    return this.LinearMinValue;
  }

  override getLinearViewportMax(): number {
    return this.LinearMaxValue;
  }

  override getLinearGlobalMin(): number {
    return this.LinearGlobalMin;
  }

  override getLinearGlobalMax(): number {
    return this.LinearGlobalMax;
  }

  override getDataMin(): number | null {
    return this.Options.dataMin ?? null;
  }

  override getDataMax(): number | null {
    return this.Options.dataMax ?? null;
  }

  override getMinExtent(): number {
    return (this.LinearGlobalMax - this.LinearGlobalMin) / LumoDataAxisInfo.MAX_ZOOM;
  }

  /** Numbers belong to no groups: items have the room from one label to the next. */
  override getGroupWidth(): number {
    return Math.abs(this.MaxCoord - this.MinCoord) / this.MajorTickCount;
  }

  override getLeftOverflow(): number {
    return this.#overflow.left;
  }

  override getRightOverflow(): number {
    return this.#overflow.right;
  }

  // Ticks

  /** The first label and gridline, as a linear value. It stays the same while the user moves along the axis. */
  getMinLabel(): number {
    const { MajorIncrement, Options } = this;
    const isFollowing = Options._continuousExtent === 'on' && Options.min == null;
    const isFromZero = this.ZeroBaseline || (isFollowing && !Options._majorTickCount);
    const offset = (Options._firstTickOffset ?? 0) * MajorIncrement;
    const anchor = isFromZero ? 0 : this.LinearGlobalMin + offset;
    const steps = (this.LinearMinValue - anchor) / MajorIncrement;
    return Math.ceil(steps - this.MAJOR_TICK_INCREMENT_BUFFER) * MajorIncrement + anchor;
  }

  override getMajorTickCoords(): number[] {
    return this.#getMajorValues().map((value) => this.GetUnboundedCoordAt(value)!);
  }

  override getMinorTickCoords(): number[] {
    if (this.#isBetweenPowers()) return [];
    const values: number[] = [];
    // The ticks before the first label belong to a step that begins outside.
    for (let i = -1; i <= this.MajorTickCount; i++) {
      const base = i * this.MajorIncrement + this.getMinLabel();
      for (const distance of this.#getMinorDistances()) {
        const value = base + distance;
        if (value > this.LinearMaxValue) break;
        if (value >= this.LinearMinValue) values.push(value);
      }
    }
    return values.map((value) => this.GetUnboundedCoordAt(value)!);
  }

  override getMajorTickCount(): number {
    return this.MajorTickCount;
  }

  override getMinorTickCount(): number {
    return this.MinorTickCount;
  }

  override getFirstTickOffset(): number {
    return (this.getMinLabel() - this.LinearMinValue) / this.MajorIncrement;
  }

  override getLogScaleUnit(): number {
    return this.#logScaleUnit;
  }

  /** Makes the steps of a logarithmic axis larger until there are no more than some other axis has. */
  override alignLogScaleToTickCount(scaleUnit: number, tickCount: number): number {
    let unit = scaleUnit;
    if (!this.IsLog || !(tickCount > 0)) return unit;
    while (tickCount < this.MajorTickCount) {
      this.MajorIncrement = 0;
      this.MajorTickCount = 0;
      this.MinorIncrement = 0;
      this.MinorTickCount = 0;
      unit += 1;
      this.CalcMajorMinorIncr(unit);
    }
    this.#logScaleUnit = unit;
    return unit;
  }

  // Labels

  override getLabels(context: Context, level = 0): (AxisLabel | null)[] | null {
    if (level > 0) return null;
    const labels = this.#getMajorValues().map((value) => this.#createLabel(context, value));
    if (this.Position === 'tangential') return labels;
    return this.SkipLabels(labels, this.GetLabelDims(labels, context.getStage()));
  }

  _formatValue(value: number): string {
    const { Converter, _axisValueFormatter } = this;
    if (Converter?.format) {
      const text = _axisValueFormatter
        ? _axisValueFormatter.format(value, Converter as { format(value: number): string })
        : Converter.format(value as never);
      return text ?? '';
    }
    if (_axisValueFormatter) return _axisValueFormatter.format(value);
    const decimals = Math.max(Math.ceil(-Math.log10(this.MajorIncrement)), 0);
    // What lies in the middle goes away from 0, also where the nearest number to it is a little less.
    const factor = 10 ** decimals;
    return ((Math.sign(value) * Math.round(Math.abs(value) * factor * (1 + 1e-12))) / factor).toFixed(
      decimals,
    );
  }

  #setTicks({ ownStep, scaleUnit }: NumericScale): void {
    const { minStep, minorStep, _majorTickCount, _minorTickCount } = this.Options;
    this.MAJOR_TICK_INCREMENT_BUFFER = 1e-9;
    this.MINOR_TICK_COUNT = 2;
    this._minMajorIncrement = minStep ?? 0;
    this.MajorTickCount = _majorTickCount ?? 0;
    this.MinorTickCount = _minorTickCount ?? 0;
    this.MajorIncrement = _majorTickCount ? 0 : ownStep;
    this.MinorIncrement = (!_minorTickCount && minorStep) || 0;
    this.CalcMajorMinorIncr(scaleUnit);
  }

  #getMajorValues(): number[] {
    const ends: Ends = [this.getViewportMin(), this.getViewportMax()];
    const values = this.#isBetweenPowers()
      ? listSteps(ends, MAX_STEPS_BETWEEN).map(Math.log10)
      : this.#getWholeIncrements();
    if (!this.Options._skipHighestTick) return values;
    return values.filter((value) => this.LinearMaxValue - value > this.#getMargin());
  }

  /** Whether there is one power of ten in sight at most, which doesn't tell what the others are. */
  #isBetweenPowers(): boolean {
    return this.IsLog && this.#getWholeIncrements().length < 2;
  }

  #getMargin(): number {
    return this.MAJOR_TICK_INCREMENT_BUFFER * this.MajorIncrement;
  }

  /** Counted and not added up, so that errors don't grow. */
  #getWholeIncrements(): number[] {
    const first = this.getMinLabel();
    const values: number[] = [];
    for (let i = 0; i <= this.MajorTickCount; i++) {
      const sum = i * this.MajorIncrement + first;
      const value = this.IsLog ? sum : clean(sum, this.MajorIncrement);
      if (value - this.LinearMaxValue > this.#getMargin()) break;
      values.push(value);
    }
    return values;
  }

  /** Within a power of ten, ticks stand at its multiples. */
  #getMinorDistances(): number[] {
    if (this.IsLog && this.MajorIncrement === 1 && this.MinorIncrement === 1) {
      return Array.from({ length: 8 }, (_, i) => Math.log10(i + 2));
    }
    const count = clamp(Math.ceil(this.MinorTickCount) - 1, 0, MAX_MINOR_COUNT);
    return Array.from({ length: count }, (_, i) => (i + 1) * this.MinorIncrement);
  }

  #createLabel(context: Context, linearValue: number): AxisLabel {
    // Converters of the application write all digits that they get.
    const value = this.IsLog ? Number((10 ** linearValue).toPrecision(12)) : linearValue;
    const label = new OutputText(context, this._formatValue(value));
    label.setCSSStyle(this.Options.tickLabel.style);
    placeLabel(label, this.Options, this.GetUnboundedCoordAt(linearValue)!, this.getTickLabelHeight());
    return label;
  }

  /**
   * Shortens all labels alike. Those of a logarithmic axis are too far apart for that, and a converter knows best what to
   * make of a value.
   */
  #createFormatter(): LinearScaleAxisValueFormatter {
    const { translations = {}, tickLabel } = this.Options;
    const [min, max] = [this.getViewportMin(), this.getViewportMax()];
    const canShorten = !this.IsLog && translations.labelScalingSuffixThousand !== undefined;
    const ownScaling = this.Converter?.format ? 'none' : this.#chooseScaling(Math.max(-min, max));
    const scaling = canShorten ? (tickLabel.scaling ?? ownScaling) : 'none';
    const precision = this.IsLog ? 'off' : 'on';
    return new LinearScaleAxisValueFormatter(min, max, this.MajorIncrement, scaling, precision, translations);
  }

  /** Long numbers are shortened, unless they differ only in their last digits. */
  #chooseScaling(greatest: number): string {
    const isLong = greatest >= LEAST_SHORTENED && this.MajorIncrement >= greatest / LEAST_SHORTENED;
    return isLong ? 'auto' : 'none';
  }

  /** The first and the last label have their middle at the ends of the axis. */
  #measureOverflow(): LabelOverflow {
    const { tickLabel, leftBuffer = 0, rightBuffer = 0, isRTL, _leastOverflow = NO_OVERFLOW } = this.Options;
    if (tickLabel.rendered === 'off') return _leastOverflow;
    const [first, last] = [this.getGlobalMin(), this.getGlobalMax()].map((value) => {
      return TextUtils.getTextStringWidth(this.getCtx(), this._formatValue(value), tickLabel.style) / 2;
    });
    const [left, right] = isRTL ? [last, first] : [first, last];
    return {
      left: Math.max(Math.ceil(left - leftBuffer), _leastOverflow.left),
      right: Math.max(Math.ceil(right - rightBuffer), _leastOverflow.right),
    };
  }
}
LumoAxisInfo.registerConstructor('data', LumoDataAxisInfo);
