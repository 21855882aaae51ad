import { clamp } from 'zqs/zqcore-base';
import { type Context, MultilineText, type Rectangle } from 'zqs/zqlumo-toolkit';
import { getAxisEnds, isHorizontal, type LabelOverflow, NO_OVERFLOW } from './axis-ends';
import { type AxisLabel, LumoAxisInfo } from './axis-info';
import type { AxisOptions } from './axis-options';
import { GroupLabelBuilder } from './group-labels';
import { findEntryFrom } from './group-levels';
import { GroupLookup } from './group-lookup';
import { UnevenGroups } from './group-scale';
import type { LabelDims } from './label-skipping';

/** What part of the axis labels may take away from it at each end. */
const MAX_OVERFLOW = 0.2;

/** An axis of categories, which may lie in others. */
export class LumoGroupAxisInfo extends GroupLookup {
  /** In pixels. Categories that are narrower, which most words are too long for, may have their labels turned. */
  _ROTATE_THRESHOLD = 80;
  /** The lines that a label may take. */
  _maxLineWrap = 3;
  /** Where the part to be seen begins and ends. */
  MinValue: number;
  MaxValue: number;
  StartCoord: number;
  EndCoord: number;
  /** How wide the categories are beside each other, unless they are all alike. */
  _groupWidthRatios: readonly number[] | null;
  /** Whether gridlines go through the labels instead of between them. */
  _renderGridAtLabels: boolean;
  /** The labels that are shown, by level. */
  _labels: (AxisLabel | null)[][] = [];
  /** The innermost level with labels. */
  _lastRenderedLevel = 0;

  readonly #unevenGroups: UnevenGroups | null;
  readonly #globalMin: number;
  readonly #globalMax: number;
  #overflow = NO_OVERFLOW;
  readonly #labelBuilder: GroupLabelBuilder;

  constructor(context: Context, options: AxisOptions, space: Rectangle) {
    super(context, options, space);
    const { groupWidthRatios, isGridAtLabels, offset = 0 } = this.content;
    this._groupWidthRatios = groupWidthRatios ?? null;
    this.#unevenGroups = groupWidthRatios ? new UnevenGroups(groupWidthRatios) : null;
    this._renderGridAtLabels = isGridAtLabels === true;
    // Around a circle, the last category is followed by the first.
    const isCircle = options.position === 'tangential';
    this.#globalMin = isCircle ? 0 : (options.min ?? -offset);
    this.#globalMax = isCircle ? this._groupCount : (options.max ?? this._groupCount - 1 + offset);
    const { viewportMin, viewportMax } = isCircle ? {} : options;
    this.MinValue = Math.max(viewportMin ?? this.#globalMin, this.#globalMin);
    this.MaxValue = Math.min(viewportMax ?? this.#globalMax, this.#globalMax);
    if (this.MaxValue <= this.MinValue) this.#showAll();
    [this.StartCoord, this.EndCoord] = getAxisEnds(options, space, false);
    this.#labelBuilder = new GroupLabelBuilder(this, space);
    // On an axis that is shorter for their sake, the first and the last label need a little more.
    for (let pass = 0; pass < 2 && isHorizontal(options); pass++) {
      this.#overflow = this.#measureOverflow();
      [this.StartCoord, this.EndCoord] = getAxisEnds(options, space, false, this.#overflow);
    }
  }

  // Places and ranges

  override getUnboundedCoordAt(value: number | null): number | null {
    if (value === null) return null;
    const [min, max, place] = [this.MinValue, this.MaxValue, value].map((each) => this.#toWidth(each));
    return this.StartCoord + ((place - min) / (max - min)) * (this.EndCoord - this.StartCoord);
  }

  override getUnboundedValAt(coord: number | null): number | null {
    if (coord === null) return null;
    const [min, max] = [this.#toWidth(this.MinValue), this.#toWidth(this.MaxValue)];
    const width = min + ((coord - this.StartCoord) / (this.EndCoord - this.StartCoord)) * (max - min);
    return this.#unevenGroups ? this.#unevenGroups.getValueAfter(width) : width;
  }

  override getStartCoord(): number {
    return this.StartCoord;
  }

  override getEndCoord(): number {
    return this.EndCoord;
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
    return 0;
  }

  override getDataMax(): number {
    return this._groupCount - 1;
  }

  /** One category must be seen as a whole. */
  override getMinExtent(): number {
    return 1;
  }

  /** On average. Around a circle it is an angle. */
  override getGroupWidth(): number {
    return Math.abs((this.EndCoord - this.StartCoord) / (this.MaxValue - this.MinValue));
  }

  override getLeftOverflow(): number {
    return this.#overflow.left;
  }

  override getRightOverflow(): number {
    return this.#overflow.right;
  }

  // Ticks

  override getMajorTickCoords(): number[] {
    const isCircle = this.Position === 'tangential';
    return this.#getTickCoords(0, isCircle ? this._groupCount : this._groupCount - 1);
  }

  override getMinorTickCoords(): number[] {
    return this._numLevels > 1 ? this.#getTickCoords(1, this._groupCount - 1) : [];
  }

  /** Where the categories of a level end in sight, except at the end of the axis. */
  _getBoundaryCoords(level: number, lastBoundary = this._groupCount - 1): number[] {
    const entries = this._levelsArray[level].slice(...this._getVisibleEntries(level));
    return entries.flatMap(({ end }) => {
      return end + 0.5 < lastBoundary ? (this.getCoordAt(end + 0.5) ?? []) : [];
    });
  }

  /** The indexes of the categories of a level in sight: of the first, and of what follows the last. */
  _getVisibleEntries(level: number): [first: number, end: number] {
    const entries = this._levelsArray[level];
    const last = findEntryFrom(entries, Math.floor(this.MaxValue + 0.5));
    const isLastSeen = entries[last]?.start <= this.MaxValue + 0.5;
    return [findEntryFrom(entries, Math.ceil(this.MinValue - 0.5)), isLastSeen ? last + 1 : last];
  }

  #getTickCoords(level: number, lastBoundary: number): number[] {
    if (!this._renderGridAtLabels) return this._getBoundaryCoords(level, lastBoundary);
    const entries = this._levelsArray[level].slice(...this._getVisibleEntries(level));
    return entries.flatMap(({ start, end }) => this.getCoordAt((start + end) / 2) ?? []);
  }

  // Labels

  /** The innermost categories stand beside the plot area. */
  override getLevels(): number[] {
    return Array.from({ length: this._numLevels }, (_, i) => this._numLevels - 1 - i);
  }

  override getLabels(_context: Context, level = 0): (AxisLabel | null)[] | null {
    if (level >= this._numLevels) return null;
    this._labels[level] ??= this.#labelBuilder.build(level);
    if (this._labels[level].length > 0) this._lastRenderedLevel = Math.max(this._lastRenderedLevel, level);
    return this._labels[level];
  }

  /** The index of a label's category within its level. */
  override getLabelIdx(label: AxisLabel): number | null {
    return this.#labelBuilder.getIndex(label);
  }

  /** Where the middle of a category is, or that of its part in sight. */
  _getLabelCoord(level: number, index: number): number | null {
    let [start, end] = [this.getStartIdx(index, level), this.getEndIdx(index, level)];
    if (start === null || end === null) return null;
    if (start < this.MinValue && end > this.MinValue) start = this.MinValue;
    if (end > this.MaxValue && start < this.MaxValue) end = this.MaxValue;
    return this.getCoordAt((start + end) / 2);
  }

  /** Lines are drawn between the labels of the levels before this one. It hasn't room for all, or is the innermost. */
  getSeparatorStartLevel(): number {
    for (let level = 0; level < this._lastRenderedLevel; level++) {
      const [first, end] = this._getVisibleEntries(level);
      if (this._labels[level]?.length !== end - first) return level;
    }
    return this._lastRenderedLevel;
  }

  /** Whether there is so little room that labels may be turned. */
  isAutoRotate(): boolean {
    const canRotate = this._numLevels === 1 && this.Options.tickLabel.rotation === 'auto';
    return canRotate && isHorizontal(this.Options) && this.getGroupWidth() < this._ROTATE_THRESHOLD;
  }

  /** Labels are turned only where they wouldn't all fit as they are. */
  override isLabelRotated(): boolean {
    return this.#labelBuilder.isRotated();
  }

  /**
   * Only every so many labels are measured, since the others would hardly have room.
   * @param distance from one label to the next at least, in pixels
   */
  getSkipIncrement(distance = this._ROTATE_THRESHOLD / 2): number {
    const isCircle = this.Position === 'tangential';
    const groupWidth = this.getGroupWidth() * (isCircle ? (this.Options._radius ?? 1) : 1);
    const increment = Math.max(Math.floor(distance / groupWidth), 1);
    // While the user moves on, fewer labels will do, but none goes where each category has its own.
    return increment > 1 && this.Options._duringZoomAndScroll ? 4 * increment : increment;
  }

  /** Allows fewer lines until wrapped labels have room. Tells whether they must be wrapped anew. */
  _calculateMaxWrap(dims: readonly LabelDims[], labels: readonly (AxisLabel | null)[]): boolean {
    const before = this._maxLineWrap;
    while (this._maxLineWrap > 1 && this.IsOverlapping(dims, 0)) {
      labels.forEach((label, i) => {
        const box = dims[i];
        if (!box || !(label instanceof MultilineText) || label.getLineCount() !== this._maxLineWrap) return;
        const lineHeight = label.getLineHeight();
        box.y += lineHeight / 2;
        box.h -= lineHeight;
      });
      this._maxLineWrap -= 1;
    }
    return this._maxLineWrap < before;
  }

  #toWidth(value: number): number {
    return this.#unevenGroups ? this.#unevenGroups.getWidthBefore(value) : value;
  }

  /** Something must be seen of an axis that says otherwise. */
  #showAll(): void {
    [this.MinValue, this.MaxValue] = [this.#globalMin, this.#globalMax];
    if (this.MaxValue > this.MinValue) return;
    this.MinValue -= 0.5;
    this.MaxValue = this.MinValue + 1;
  }

  /** The first and the last label have their middle at their categories, wherever the user is now. */
  #measureOverflow(): LabelOverflow {
    const { leftBuffer = 0, rightBuffer = 0, isRTL, tickLabel } = this.Options;
    if (tickLabel.rendered === 'off' || this._groupCount === 0) return NO_OVERFLOW;
    const length = Math.abs(this.EndCoord - this.StartCoord);
    const groupWidth = length / (this.#globalMax - this.#globalMin);
    const distance = (this.content.offset ?? 0) * groupWidth;
    const [first, last] = [0, this._groupCount - 1].map((index) => {
      const half = this.#labelBuilder.getWidth(index) / 2;
      return clamp(half - distance, 0, MAX_OVERFLOW * length);
    });
    const [left, right] = isRTL ? [last, first] : [first, last];
    return {
      left: Math.max(Math.ceil(left - leftBuffer), 0),
      right: Math.max(Math.ceil(right - rightBuffer), 0),
    };
  }
}
LumoAxisInfo.registerConstructor('group', LumoGroupAxisInfo);
