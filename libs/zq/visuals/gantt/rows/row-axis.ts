import { Agent, ClipPath, Container, type CSSStyle, Line, Rect, TextUtils } from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { RowObj } from '../layout/layout-records';
import { LumoGanttStyleUtils } from '../style-sizes';

const Sizes = LumoGanttStyleUtils;

/** Pixels on either side of the labels. */
const PADDING = 8;

/** As much of the chart labels take at most where the page leaves it to them, since the tasks need room as well. */
const LARGEST_PART = 0.4;

function isEmpty(style?: string | object | null): boolean {
  return !style || (typeof style === 'object' && Object.keys(style).length === 0);
}

/** The column with the labels of the rows. It scrolls along with them. */
export class LumoGanttRowAxis extends Container {
  #defaultLabelCSSStyle: CSSStyle | null = null;
  #width = 0;
  /** Holds the labels, and scrolls with the rows. */
  readonly content = new Container(this.context);
  /** Lies in the chart, behind the labels and beside the axes of time. */
  readonly #background: Rect;
  /** Beside the axes of time, below or above which labels disappear. */
  readonly #edge: Line;

  constructor(private readonly gantt: Gantt) {
    super(gantt.getCtx());
    this.#background = new Rect(gantt.getCtx(), 0, 0, 0, 0);
    this.#background.setClassName(gantt.GetStyleClass('rowAxisBackground'));
    this.#background.setPixelHinting(true);
    gantt.addChild(this.#background);
    this.#edge = new Line(gantt.getCtx(), 0, 0, 0, 0);
    this.#edge.setClassName(gantt.GetStyleClass('rowAxisEdge'));
    this.#edge.setPixelHinting(true);
    gantt.addChild(this.#edge);
    this.addChild(this.content);
  }

  getWidth(): number {
    return this.#width;
  }

  getPadding(): number {
    return PADDING;
  }

  /** Forgets what belongs to the last options, and takes the width that the labels need. */
  measure(totalWidth: number, rowObjs: readonly RowObj[]): number {
    this.#defaultLabelCSSStyle = null;
    const { width, maxWidth, calculatedWidth } = this._getAvailableWidth(totalWidth);
    const { rowAxis } = this.gantt.getOptions();
    if (width >= 0) {
      this.#width = calculatedWidth;
      return this.#width;
    }
    const texts = rowObjs.map(({ data }) => String(data.label ?? ''));
    const styles = rowObjs.map(({ data }) => this._getCSSStyle(data.labelStyle));
    const content = this._getMaxTextContentWidth(texts, styles, rowObjs);
    const wanted = rowAxis.label?.renderer ? Number.POSITIVE_INFINITY : content && content + 2 * PADDING;
    const hasOwnLimit = rowAxis.maxWidth != null && rowAxis.maxWidth !== 'none';
    const limit = hasOwnLimit ? maxWidth : maxWidth * LARGEST_PART;
    this.#width = Math.ceil(Math.min(wanted, limit));
    return this.#width;
  }

  /** Where the label of a row begins, behind the room for its button. */
  getContentStart(rowObj: RowObj): number {
    return PADDING + (this.gantt.isRowsHierarchical() ? this.getLabelContentIndentSize(rowObj) : 0);
  }

  getDefaultRowLabelStyle(useCache = false): CSSStyle {
    const options = this.gantt.getOptions();
    if (!useCache) return Sizes.getRowLabelStyle(options);
    this.#defaultLabelCSSStyle ??= Sizes.getRowLabelStyle(options);
    return this.#defaultLabelCSSStyle;
  }

  /** Rows without a style of their own share one. */
  _getCSSStyle(labelStyle?: string | object | null): CSSStyle {
    if (isEmpty(labelStyle)) return this.getDefaultRowLabelStyle(true);
    const style = this.getDefaultRowLabelStyle();
    style.parseInlineStyle(labelStyle as Record<string, string>);
    return style;
  }

  /** In pixels. A `width` of -1 stands for as much as the labels need. */
  _getAvailableWidth(total: number): { maxWidth: number; width: number; calculatedWidth: number } {
    const { width: ownWidth, maxWidth: ownMaxWidth } = this.gantt.getOptions().rowAxis;
    const read = (size: unknown, keyword: string) =>
      size == null || size === keyword ? Number.NaN : Sizes.getSizeInPixels(size, total);
    const limit = read(ownMaxWidth, 'none');
    const wanted = read(ownWidth, 'max-content');
    const maxWidth = Number.isNaN(limit) ? total : Math.min(limit, total);
    const width = Number.isNaN(wanted) ? -1 : wanted;
    return { maxWidth, width, calculatedWidth: width < 0 ? maxWidth : Math.min(width, maxWidth) };
  }

  getLabelContentIndentSize({ depth }: RowObj): number {
    const { getRowLabelButtonSize, getRowLabelButtonContentGapSize, getRowLabelIndentSize } = Sizes;
    return depth * getRowLabelIndentSize() + getRowLabelButtonSize() + getRowLabelButtonContentGapSize();
  }

  _getMaxTextContentWidth(
    texts: readonly string[],
    styles: readonly CSSStyle[],
    rowObjs: readonly RowObj[],
  ): number {
    if (!this.gantt.isRowsHierarchical()) {
      return TextUtils.getMaxTextStringWidth(this.context, [...texts], [...styles]);
    }
    let width = 0;
    for (const [i, text] of texts.entries()) {
      const isBlank = !text && rowObjs[i].expanded === undefined;
      const indent = isBlank ? 0 : this.getLabelContentIndentSize(rowObjs[i]);
      width = Math.max(width, indent + TextUtils.getTextStringWidth(this.context, text, styles[i]));
    }
    return width;
  }

  /**
   * Puts the column beside the chart, of which it shows only what lies beside the rows.
   * @param x its left edge @param height with the room beside the axes
   */
  adjustPosition(x: number, height: number): void {
    const { gantt } = this;
    this.content.setTranslateX(x);
    const clip = new ClipPath();
    const top = gantt.getDatabodyStart() + gantt.getStartYOffset();
    clip.addRect(x, top, this.#width, gantt.getDatabodyHeight());
    this.setClipPath(clip);
    const edge = gantt.getAxisPosition() === 'top' ? top - 0.5 : top + gantt.getDatabodyHeight() + 0.5;
    this.#edge
      .setX1(x)
      .setX2(x + this.#width)
      .setY1(edge)
      .setY2(edge);
    // The line between both is the chart's.
    this.#background.setX(Agent.isRightToLeft(this.context) ? x - 1 : x);
    this.#background.setWidth(this.#width).setHeight(height);
  }

  override _release(): void {
    for (const part of [this.#background, this.#edge]) {
      part.removeFromParent();
      part.destroy();
    }
    super._release();
  }
}
