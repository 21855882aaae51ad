import { clamp } from 'zqs/zqcore-base';
import {
  BackgroundMultilineText,
  BackgroundOutputText,
  type CSSStyle,
  MultilineText,
  OutputText,
  type Rectangle,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { isHorizontal } from './axis-ends';
import type { AxisLabel } from './axis-info';
import type { LumoGroupAxisInfo } from './group-axis';
import { placeLabel, UPWARDS } from './label-places';
import type { LabelDims } from './label-skipping';

/**
 * How names are written that may be too long: in several lines, turned by a quarter, or in one line and only as many of
 * them as there is room for. A few that can be read are better than the first letters of all.
 */
type Writing = 'wrapped' | 'turned' | 'whole';

/** Writes the names of categories, in several lines, turned or only some of them as there is room. */
export class GroupLabelBuilder {
  readonly #indexes = new Map<AxisLabel, number>();
  /** By level. */
  readonly #writings: Writing[] = [];

  constructor(
    private readonly axis: LumoGroupAxisInfo,
    private readonly space: Rectangle,
  ) {}

  /** The labels of a level that have room. */
  build(level: number): (AxisLabel | null)[] {
    const { axis } = this;
    const isBeside = axis.Position === 'left' || axis.Position === 'right';
    // Names that are written across their categories need only their height.
    const distance = isBeside || this.isRotated() ? axis.getTickLabelHeight() : undefined;
    const step = this.#getStep(level, distance);
    const indexes = this.#listMeasured(level, step);
    const stage = axis.getCtx().getStage();
    let labels = indexes.map((i) => this.#create(i, level));
    if (axis.Position === 'tangential') {
      return axis.SkipTangentialLabels(labels, axis.GetLabelDims(labels, stage));
    }
    let dims = axis.GetLabelDims(labels, stage, level);
    if (this.#getWriting(level) === 'wrapped' && axis._calculateMaxWrap(dims, labels)) {
      labels = indexes.map((i) => this.#create(i, level));
      dims = axis.GetLabelDims(labels, stage, level);
    }
    let skipCount = 0;
    while (axis.IsOverlapping(dims, skipCount)) skipCount += 1;
    // Counted from the first category and not from the first in sight, so that labels stay while the user moves on.
    const isKept = (_: unknown, i: number) => skipCount === 0 || indexes[i] % ((skipCount + 1) * step) === 0;
    const kept = labels.filter(isKept);
    return isBeside || this.isRotated() ? kept : this.#keepInBounds(kept, dims.filter(isKept));
  }

  getIndex(label: AxisLabel): number | null {
    return this.#indexes.get(label) ?? null;
  }

  isRotated(): boolean {
    return this.#getWriting(0) === 'turned';
  }

  /** What the label of one of the innermost categories takes along the axis. */
  getWidth(index: number): number {
    const { axis } = this;
    if (this.isRotated()) return axis.getTickLabelHeight();
    const level = axis._numLevels - 1;
    const text = axis.getLabelAt(index, level) ?? '';
    const width = TextUtils.getTextStringWidth(axis.getCtx(), text, this.#getStyle(index, level));
    const canWrap = this.#getWriting(level) === 'wrapped' && /\s/.test(text);
    return canWrap ? Math.min(width, axis.getGroupWidth()) : width;
  }

  /** Moves labels inwards that reach beyond what there is at the ends of the axis. What is in their way goes. */
  #keepInBounds(labels: readonly (AxisLabel | null)[], dims: readonly LabelDims[]): (AxisLabel | null)[] {
    const { leftBuffer = 0, rightBuffer = 0 } = this.axis.Options;
    const [start, end] = [this.space.x - leftBuffer, this.space.x + this.space.w + rightBuffer];
    let last: LabelDims = null;
    return labels.map((label, i) => {
      const box = dims[i];
      if (!label || !box) return label;
      const distance = clamp(box.x, start, end - box.w) - box.x;
      box.x += distance;
      if (this.axis.IsOverlapping([last, box], 0)) return null;
      last = box;
      if (distance !== 0) label.setX(label.getX() + distance);
      return label;
    });
  }

  /** How many categories of a level there are to each one that could have a label. */
  #getStep(level: number, distance?: number): number {
    return Math.max(Math.floor(this.axis.getSkipIncrement(distance) / this.#countLeaves(level)), 1);
  }

  /** How many of the innermost categories one of a level holds on average. */
  #countLeaves(level: number): number {
    return this.axis._groupCount / this.axis._levelsArray[level].length;
  }

  /** Every so many of the categories in sight. */
  #listMeasured(level: number, step: number): number[] {
    const [first, end] = this.axis._getVisibleEntries(level);
    const indexes: number[] = [];
    for (let i = Math.ceil(first / step) * step; i < end; i += step) indexes.push(i);
    return indexes;
  }

  /** Stays the same when the axis gives some of its length to its first and last label. */
  #getWriting(level: number): Writing {
    this.#writings[level] ??= this.#chooseWriting(level);
    return this.#writings[level];
  }

  #chooseWriting(level: number): Writing {
    const { axis } = this;
    const isWide = axis.getGroupWidth() * this.#countLeaves(level) >= axis._ROTATE_THRESHOLD;
    if (isWide || !isHorizontal(axis.Options) || this.#fitUpright(level)) return 'wrapped';
    return axis.isAutoRotate() ? 'turned' : 'whole';
  }

  #fitUpright(level: number): boolean {
    return this.#listMeasured(level, this.#getStep(level)).every((i) => {
      const text = this.axis.getLabelAt(i, level) ?? '';
      const lineCount = this.#countLines(text, this.#getStyle(i, level), this.#getRoom(i, level));
      return lineCount <= this.axis._maxLineWrap;
    });
  }

  /** Infinity for a text with a word that is too long. */
  #countLines(text: string, style: CSSStyle, width: number): number {
    const measure = (part: string) => TextUtils.getTextStringWidth(this.axis.getCtx(), part, style);
    let count = 0;
    let line = '';
    for (const word of text.split(/\s+/)) {
      if (measure(word) > width) return Number.POSITIVE_INFINITY;
      const longer = `${line} ${word}`;
      const isNewLine = count === 0 || measure(longer) > width;
      if (isNewLine) count += 1;
      line = isNewLine ? word : longer;
    }
    return count;
  }

  #getStyle(index: number, level: number): CSSStyle {
    const { style } = this.axis.Options.tickLabel;
    return this.axis.getLabelStyleAt(index, level)?.mergeUnder(style) ?? style;
  }

  #create(index: number, level: number): AxisLabel | null {
    const text = this.axis.getLabelAt(index, level);
    const coord = this.axis._getLabelCoord(level, index);
    if (!text || coord === null) return null;
    const style = this.#getStyle(index, level);
    const label = this.#createWrapped(text, style, index, level) ?? createLine(this.axis, text, style);
    this.#indexes.set(label, index);
    if (this.isRotated()) {
      label.setHorizAlignment('center');
      label.setVertAlignment('middle');
      label.setMatrix(UPWARDS.translate(coord, 0));
    } else {
      placeLabel(label, this.axis.Options, coord, this.axis.getTickLabelHeight());
    }
    return label;
  }

  #createWrapped(text: string, style: CSSStyle, index: number, level: number): AxisLabel | null {
    const { axis } = this;
    const canWrap = axis._maxLineWrap > 1 && axis.Position !== 'tangential';
    if (!canWrap || this.#getWriting(level) !== 'wrapped') return null;
    const width = this.#getRoom(index, level);
    if (TextUtils.getTextStringWidth(axis.getCtx(), text, style) < width) return null;
    const label = style.hasBackgroundStyles()
      ? new BackgroundMultilineText(axis.getCtx(), text, 0, 0, style)
      : new MultilineText(axis.getCtx(), text, 0, 0);
    label.setCSSStyle(style);
    label.setMaxLines(axis._maxLineWrap);
    return label.wrapText(width, Number.POSITIVE_INFINITY, 1) ? label : null;
  }

  /** The width that a label can take: that of its category, or of all that there is beside the plot area. */
  #getRoom(index: number, level: number): number {
    if (!isHorizontal(this.axis.Options)) return this.space.w;
    let [start, end] = [this.axis.getStartIdx(index, level)! - 0.5, this.axis.getEndIdx(index, level)! + 0.5];
    // The label of a category that holds others stands in the middle of what is in sight of it.
    if (end - start > 1) {
      start = Math.max(start, this.axis.MinValue);
      end = Math.min(end, this.axis.MaxValue);
    }
    const [startCoord, endCoord] = [start, end].map((value) => this.axis.getUnboundedCoordAt(value)!);
    return Math.max(Math.abs(endCoord - startCoord) - this.axis.getTickLabelHeight() / 4, 1);
  }
}

function createLine(axis: LumoGroupAxisInfo, text: string, style: CSSStyle): AxisLabel {
  const context = axis.getCtx();
  if (style.hasBackgroundStyles()) return new BackgroundOutputText(context, text, 0, 0, style);
  const label = new OutputText(context, text);
  label.setCSSStyle(style);
  return label;
}
