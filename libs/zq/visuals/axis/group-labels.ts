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

/** Writes the names of categories, in several lines, turned or only some of them as there is room. */
export class GroupLabelBuilder {
  readonly #indexes = new Map<AxisLabel, number>();
  #isRotated?: boolean;

  constructor(
    private readonly axis: LumoGroupAxisInfo,
    private readonly space: Rectangle,
  ) {}

  /** The labels of a level that have room. */
  build(level: number): (AxisLabel | null)[] {
    const indexes = this.#listMeasured(level);
    const stage = this.axis.getCtx().getStage();
    let labels = indexes.map((i) => this.#create(i, level));
    if (this.axis.Position === 'tangential') {
      return this.axis.SkipTangentialLabels(labels, this.axis.GetLabelDims(labels, stage));
    }
    let dims = this.axis.GetLabelDims(labels, stage, level);
    if (this.axis._calculateMaxWrap(dims, labels, this.isRotated())) {
      labels = indexes.map((i) => this.#create(i, level));
      dims = this.axis.GetLabelDims(labels, stage, level);
    }
    let skipCount = 0;
    while (this.axis.IsOverlapping(dims, skipCount)) skipCount += 1;
    if (skipCount === 0) return labels;
    // Counted from the first category and not from the first in sight, so that labels stay while the user moves on.
    const step = (skipCount + 1) * this.#getStep(level);
    return labels.filter((_, i) => indexes[i] % step === 0);
  }

  getIndex(label: AxisLabel): number | null {
    return this.#indexes.get(label) ?? null;
  }

  isRotated(): boolean {
    this.#isRotated ??= this.axis.isAutoRotate() && !this.#fitsUpright();
    return this.#isRotated;
  }

  /** What the label of one of the innermost categories takes along the axis. */
  getWidth(index: number): number {
    const { axis } = this;
    if (this.isRotated()) return axis.getTickLabelHeight();
    const level = axis._numLevels - 1;
    const text = axis.getLabelAt(index, level) ?? '';
    const width = TextUtils.getTextStringWidth(axis.getCtx(), text, this.#getStyle(index, level));
    return /\s/.test(text) ? Math.min(width, axis.getGroupWidth()) : width;
  }

  #getStep(level: number): number {
    return this.axis._numLevels === 1 && level === 0 ? this.axis.getSkipIncrement() : 1;
  }

  /** The categories in sight, or only every so many of them if there are more than could have a label. */
  #listMeasured(level: number): number[] {
    const [first, end] = this.axis._getVisibleEntries(level);
    const step = this.#getStep(level);
    const indexes: number[] = [];
    for (let i = Math.ceil(first / step) * step; i < end; i += step) indexes.push(i);
    return indexes;
  }

  #fitsUpright(): boolean {
    const width = this.axis.getGroupWidth() - this.axis.getTickLabelHeight() / 4;
    return this.#listMeasured(0).every((i) => {
      const text = this.axis.getLabelAt(i, 0) ?? '';
      return this.#countLines(text, this.#getStyle(i, 0), width) <= this.axis._maxLineWrap;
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
    if (axis._maxLineWrap === 1 || axis.Position === 'tangential' || this.isRotated()) return null;
    const width = this.#getRoom(index, level);
    const isRotationEnabled = axis.isAutoRotate();
    if (!axis._isTextWrapNeeded(axis.getCtx(), text, style, isRotationEnabled, width)) return null;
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
    return Math.max(Math.abs(endCoord - startCoord) - this.axis.GetTickLabelGapSize() - 1, 1);
  }
}

function createLine(axis: LumoGroupAxisInfo, text: string, style: CSSStyle): AxisLabel {
  const context = axis.getCtx();
  if (style.hasBackgroundStyles()) return new BackgroundOutputText(context, text, 0, 0, style);
  const label = new OutputText(context, text);
  label.setCSSStyle(style);
  return label;
}
