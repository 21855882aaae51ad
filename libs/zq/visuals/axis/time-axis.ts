import { Config } from 'zqs/zqconfig';
import { LocaleData } from 'zqs/zqlocaledata';
import { Agent, type Context, type Rectangle } from 'zqs/zqlumo-toolkit';
import { getAxisEnds, isHorizontal } from './axis-ends';
import { type AxisLabel, LumoAxisInfo } from './axis-info';
import type { AxisOptions } from './axis-options';
import { getRowTexts, getWholeTexts, type TimeTexts } from './time-label-texts';
import { TimeLabelWriter, type TimeRows } from './time-labels';
import { countBefore, getDataRange, type TimeRange, TimeSequence } from './time-scale';
import * as Steps from './time-steps';
import * as Texts from './time-texts';

const { TIME_DAY, TIME_HOUR, TIME_MINUTE, TIME_MONTH_MIN, TIME_SECOND, TIME_YEAR_MIN } = Steps;

/** More labels than this would never fit, however small their step is. */
const MAX_STEP_COUNT = 1000;

/** An axis of times. Its labels follow the calendar, in the words of the locale. */
export class LumoTimeAxisInfo extends LumoAxisInfo {
  static readonly TIME_SECOND = TIME_SECOND;
  static readonly TIME_MINUTE = TIME_MINUTE;
  static readonly TIME_HOUR = TIME_HOUR;
  static readonly TIME_DAY = TIME_DAY;
  static readonly TIME_MONTH_MIN = TIME_MONTH_MIN;
  static readonly TIME_MONTH_MAX = Steps.TIME_MONTH_MAX;
  static readonly TIME_YEAR_MIN = TIME_YEAR_MIN;
  static readonly TIME_YEAR_MAX = Steps.TIME_YEAR_MAX;
  static readonly _getAMString = Texts.getAMString;
  static readonly _getPMString = Texts.getPMString;
  static readonly _getDMYOrder = Texts.getDMYOrder;
  static readonly _getGCDInterval = Steps.getGCD;
  static readonly _calculateGranularInterval = Steps.countUnits;

  /** What is to be seen, in milliseconds. */
  MinValue: number;
  MaxValue: number;
  _startCoord: number;
  _endCoord: number;
  _timeRange: number;
  /** From one label to the next. */
  _step: number;
  /** In which the labels count: that of the granularity, or a larger one where these have no room. */
  _labelUnit: number;
  /** Whether all groups are equally far apart. */
  _skipGaps: boolean;
  _groups: readonly number[];
  _averageInterval: number;
  _locale = Config.getLocale().toLowerCase().replaceAll('_', '-');
  _monthResources: readonly string[] = LocaleData.getMonthNames('abbreviated');

  readonly #data: TimeRange;
  readonly #sequence: TimeSequence;
  readonly #globalMin: number;
  readonly #globalMax: number;
  #rows?: TimeRows;

  constructor(context: Context, options: AxisOptions, space: Rectangle) {
    super(context, options, space);
    const { timeAxisType, _content = {} } = options;
    this.#data = getDataRange(options);
    this._averageInterval = this.#data.averageInterval;
    this._groups = _content.times ?? [];
    this._skipGaps = timeAxisType === 'skipGaps' && this._groups.length > 0;
    this.#sequence = new TimeSequence(this._groups, this._averageInterval);
    [this.#globalMin, this.#globalMax] = this.#findGlobalRange(_content.offset ?? 0);
    [this.MinValue, this.MaxValue] = this.#findViewport();
    this._timeRange = this.MaxValue - this.MinValue;
    this._step = this.#findStep();
    this._labelUnit = this._calculateGranularity();
    [this._startCoord, this._endCoord] = getAxisEnds(options, space, false);
    this.#setLabelBounds(space);
  }

  // Places and ranges

  override getUnboundedCoordAt(time: number | null): number | null {
    if (time === null) return null;
    const [min, max] = [this.getLinearViewportMin(), this.getLinearViewportMax()];
    const ratio = (this.actualToLinear(time)! - min) / (max - min);
    return this._startCoord + ratio * (this._endCoord - this._startCoord);
  }

  override getUnboundedValAt(coord: number | null): number | null {
    if (coord === null) return null;
    const [min, max] = [this.getLinearViewportMin(), this.getLinearViewportMax()];
    const ratio = (coord - this._startCoord) / (this._endCoord - this._startCoord);
    return this.linearToActual(min + ratio * (max - min));
  }

  /** Without gaps, the index of a group grows evenly and not the time. */
  override actualToLinear(time: number | null): number | null {
    return time !== null && this._skipGaps ? this._timeToIndex(time) : time;
  }

  override linearToActual(value: number | null): number | null {
    return value !== null && this._skipGaps ? this._indexToTime(value) : value;
  }

  _timeToIndex(time: number): number {
    return this.#sequence.toIndex(time);
  }

  _indexToTime(index: number): number {
    return this.#sequence.toTime(index);
  }

  override getStartCoord(): number {
    return this._startCoord;
  }

  override getEndCoord(): number {
    return this._endCoord;
  }

  override getViewportMin(): number {
    return this.MinValue;
  }

  override getViewportMax(): number {
    return this.MaxValue;
  }

  override getGlobalMin(): number {
    return this.#globalMin;
  }

  override getGlobalMax(): number {
    return this.#globalMax;
  }

  override getDataMin(): number {
    return this.#data.dataMin;
  }

  override getDataMax(): number {
    return this.#data.dataMax;
  }

  override getMinExtent(): number {
    return this._skipGaps ? 1 : this._averageInterval;
  }

  override getGroupWidth(): number {
    const [start, end] = this._skipGaps
      ? [this._indexToTime(0), this._indexToTime(1)]
      : [this.MinValue, this.MinValue + this._averageInterval];
    return Math.abs(this.getUnboundedCoordAt(end)! - this.getUnboundedCoordAt(start)!);
  }

  override getGroup(index: number): number | null {
    return this._groups[index] ?? null;
  }

  // Ticks and labels

  /** The starts of periods, or the labelled times where no periods are named. */
  override getMajorTickCoords(): number[] {
    const [moments, periods] = this.#getRows();
    // The first period has begun before the axis.
    return periods ? getCoords(periods.coords.slice(1)) : getCoords(moments.coords, moments.labels);
  }

  override getMinorTickCoords(): number[] {
    const [moments, periods] = this.#getRows();
    return periods ? getCoords(moments.coords, moments.labels) : [];
  }

  override getLevels(): number[] {
    return this._isOneLevel ? [0] : [0, 1];
  }

  override getLabels(_context: Context, level = 0): (AxisLabel | null)[] | null {
    return this.#getRows()[level]?.labels ?? null;
  }

  get _isOneLevel(): boolean {
    return this.#getRows()[1] === null;
  }

  get _level1Labels(): readonly (AxisLabel | null)[] {
    return this.#getRows()[0].labels;
  }

  get _level1Coords(): readonly (number | null)[] {
    return this.#getRows()[0].coords;
  }

  get _level2Coords(): readonly (number | null)[] {
    return this.#getRows()[1]?.coords ?? [];
  }

  /** How far a label reaches beyond its bounds: negative at the left or top. */
  _getLabelOverflow(coord: number, length: number, isStartAligned: boolean, isRtl: boolean): number {
    const { _minOverflowCoord = 0, _maxOverflowCoord = 0 } = this.Options;
    const before = isStartAligned ? (isRtl ? length : 0) : length / 2;
    const start = coord - before;
    if (start < _minOverflowCoord) return Math.floor(start - _minOverflowCoord);
    const end = start + length;
    return end > _maxOverflowCoord ? Math.ceil(end - _maxOverflowCoord) : 0;
  }

  _calculateGranularity(): number {
    return Steps.getGranularity(this._step, this._timeRange);
  }

  _getMixedFrequencyStep(): number {
    return Steps.getMixedFrequencyStep(this._timeRange);
  }

  // Texts

  override formatLabel(time: number): string {
    const [first, second] = this._formatAxisLabel(new Date(time), null, true);
    if (second === null) return first;
    const hasTimesOfDay = this._timeRange < TIME_MONTH_MIN && this._step < TIME_DAY;
    const isSecondFirst = Texts.getDMYOrder(this._locale) === 'YMD' || hasTimesOfDay;
    return isSecondFirst ? `${second} ${first}` : `${first} ${second}`;
  }

  _formatDate(date: Date, showDay: boolean, showMonth: boolean, showYear: boolean): string {
    const parts = { day: showDay, month: showMonth, year: showYear };
    return Texts.formatDate(date, this._locale, this._monthResources, parts);
  }

  _formatTime(date: Date, showMinute: boolean, showSecond: boolean): string {
    const parts = { minutes: showMinute, seconds: showSecond };
    return Texts.formatTime(date, this._locale, Agent.isRightToLeft(this.getCtx()), parts);
  }

  /** @param isWhole for a text that stands by itself and not in a row of labels */
  _formatAxisLabel(date: Date, previous: Date | null, isWhole: boolean): TimeTexts {
    const { converter } = this.Options.tickLabel;
    // Converters of dates read texts and not milliseconds.
    if (converter?.format) return [converter.format(date.toISOString() as never) ?? '', null];
    return isWhole ? getWholeTexts(this, date) : getRowTexts(this, date, previous);
  }

  /** From one item to the next: the least distance where they follow a rhythm, or else the average. */
  getDataInterval(): number {
    return Steps.getRegularStep(this._groups) || this._averageInterval;
  }

  #findGlobalRange(offset: number): [min: number, max: number] {
    const { dataMin, dataMax } = this.#data;
    const last = this._groups.length - 1;
    const margin = offset * this._averageInterval;
    let [min, max] = this._skipGaps
      ? [this._indexToTime(-offset), this._indexToTime(last + offset)]
      : [dataMin - margin, dataMax + margin];
    // A single group stands in the middle.
    if (max <= min) [min, max] = [min - this._averageInterval / 2, max + this._averageInterval / 2];
    const [fixedMin, fixedMax] = [this.Options.min ?? min, this.Options.max ?? max];
    return fixedMax > fixedMin ? [fixedMin, fixedMax] : [min, max];
  }

  #findViewport(): [min: number, max: number] {
    const min = Math.max(this.Options.viewportMin ?? this.#globalMin, this.#globalMin);
    const max = Math.min(this.Options.viewportMax ?? this.#globalMax, this.#globalMax);
    return max > min ? [min, max] : [this.#globalMin, this.#globalMax];
  }

  #findStep(): number {
    const { step } = this.Options;
    if (step && step > 0 && this._timeRange / step <= MAX_STEP_COUNT) return step;
    return this._isMixedFrequency ? this._getMixedFrequencyStep() : this.getDataInterval();
  }

  get _isMixedFrequency(): boolean {
    return this.Options.timeAxisType === 'mixedFrequency';
  }

  /** Labels beside the plot area may reach beyond its ends by half their height. */
  #setLabelBounds({ x, y, w, h }: Rectangle): void {
    const { leftBuffer = 0, rightBuffer = 0 } = this.Options;
    const half = this.getTickLabelHeight() / 2;
    const isAcross = isHorizontal(this.Options);
    this.Options._minOverflowCoord = isAcross ? x - leftBuffer : y - half;
    this.Options._maxOverflowCoord = isAcross ? x + w + rightBuffer : y + h + half;
  }

  /** Measuring takes time, and not everybody who asks for a place needs labels. */
  #getRows(): TimeRows {
    this.#rows ??= this.#writeRows();
    return this.#rows;
  }

  /** Goes from seconds to years until the labels have room. */
  #writeRows(): TimeRows {
    const writer = new TimeLabelWriter(this);
    let times = this.#listTimes(this._labelUnit);
    // Groups with gaps between them may miss all the times that people expect.
    const isCalendar = this._isMixedFrequency || (this._step <= this._labelUnit && !this._skipGaps);
    let rows = isCalendar ? writer.writeRows(times, this._labelUnit) : null;
    for (const unit of isCalendar ? Steps.getLargerUnits(this._labelUnit) : []) {
      const fewer = rows ? [] : this.#listTimes(unit);
      if (fewer.length === 0) break;
      this._labelUnit = unit;
      times = fewer;
      rows = writer.writeRows(times, unit);
    }
    return rows ?? writer.writeRows(times, null)!;
  }

  /** The times in sight that may have a label. */
  #listTimes(unit: number): readonly number[] {
    const { MinValue, MaxValue, _groups, _step } = this;
    if (this._isMixedFrequency) return Steps.listTimes(MinValue, MaxValue, Math.max(unit, _step));
    const times = _groups.slice(countBefore(_groups, MinValue), countBefore(_groups, MaxValue + 1));
    return unit > _step ? Steps.keepFirstOfPeriods(times, unit) : times;
  }
}

/** @param labels if a coordinate counts only with its label */
function getCoords(coords: readonly (number | null)[], labels?: readonly (AxisLabel | null)[]): number[] {
  return coords.filter((coord, i): coord is number => coord !== null && (!labels || labels[i] !== null));
}
LumoAxisInfo.registerConstructor('time', LumoTimeAxisInfo);
