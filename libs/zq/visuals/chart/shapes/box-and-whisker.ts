/*
 * Draws one box plot item from seven numbers: two edges across the box and five coordinates along
 * the value axis. The constructor creates whiskers and segments and then renders; the border
 * shapes and the median line are made during that first drawing. Rendering places the whiskers and
 * then picks the rings from the hover and selection state, and the widths of the rings decide how
 * far the segments and the median line are inset. Animations write the seven numbers back and
 * render again, so each step takes the same path as the first drawing.
 */
import { clamp } from 'zqs/zqcore-base';
import {
  Animator,
  Container,
  type CustomAnimation,
  type Displayable,
  type Fill,
  Line,
  Polygon,
  SelectionEffectUtils,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import type { BoxPlotPart, ResolvedBoxPlotStyle } from '../model/options';
import {
  getDataItemGaps,
  getSelectedInnerColor,
  getSelectedOuterColor,
  getSizeInPixels,
} from '../model/styles';
import { getRectangleFill } from '../plot/fills';
import { LumoChartBar } from './bar';
import { INNER_BORDER_WIDTH, OUTER_BORDER_WIDTH, OUTER_BORDER_WIDTH_HOVER } from './nested-borders';
import { addFadeIn, animateParams, animateRemoval } from './shape-animations';
import { isTamsel } from './theme-behavior';

/**
 * The line runs from a quartile out to the tip; the end lies across it there.
 */
type Whisker = readonly [line: Line, end: Line];

/**
 * A box from the first to the third quartile, cut in two at the median, with whiskers out to the lowest and the highest
 * value. All coordinates are pixels along the axes.
 */
export class LumoChartBoxAndWhisker extends Container {
  readonly _bHoriz: boolean;
  readonly _innerColor: string;
  readonly _outerColor: string;
  readonly _hoverColor: string;
  readonly _borderColor: string | null;
  readonly _borderWidth: number;
  readonly _q2Box: Polygon;
  readonly _q3Box: Polygon;
  /**
   * Added after both segments, so that it is painted over them.
   */
  _medianLine: Line | null = null;
  /**
   * Both border shapes are made once and reused. One that isn't needed turns invisible and keeps
   * its old points.
   */
  _outerBorderShape: Polygon | null = null;
  _innerBorderShape: Polygon | null = null;
  readonly #lowWhisker: Whisker;
  readonly #highWhisker: Whisker;
  protected IsSelected = false;
  protected IsShowingHoverEffect = false;

  /**
   * The whole geometry, from which each drawing is worked out. After a change `_render` has to
   * run. Along the value axis the numbers may rise or fall from low to high, so code that needs
   * the lesser one has to sort.
   */
  _x1: number;
  _x2: number;
  _low: number;
  _q1: number;
  _q2: number;
  _q3: number;
  _high: number;

  constructor(
    readonly _chart: Chart,
    xCoord: number,
    boxWidth: number,
    lowCoord: number,
    q1Coord: number,
    q2Coord: number,
    q3Coord: number,
    highCoord: number,
    readonly _styleOptions: ResolvedBoxPlotStyle,
  ) {
    super(_chart.getCtx());
    // The width has to exceed the limit of 15: a box of 15 pixels gets no gap, one of 16 does.
    const hasGap =
      getDataItemGaps(_chart) > 0 && boxWidth > LumoChartBar._MIN_BAR_WIDTH_FOR_GAPS_PIXEL_HINTING;
    this._bHoriz = Types.isHorizontal(_chart);
    this._innerColor = getSelectedInnerColor(_chart);
    this._outerColor = getSelectedOuterColor(_chart);
    this._hoverColor = SelectionEffectUtils.getHoverBorderColor(_styleOptions._color);
    this._borderColor = _styleOptions.borderColor;
    this._borderWidth = _styleOptions.borderWidth;
    this._x1 = xCoord - boxWidth / 2;
    // Only this edge gives way. Around 50, a box 20 wide goes from 40 to 59, and its whiskers
    // stand at 49.5.
    this._x2 = xCoord + boxWidth / 2 - (hasGap ? 1 : 0);
    [this._low, this._q1, this._q2, this._q3, this._high] = [lowCoord, q1Coord, q2Coord, q3Coord, highCoord];
    // Edges and style options must be set before this, since the parts read them. The order is
    // also that of painting: the whiskers come first and lie below the box.
    this.#lowWhisker = this.#createWhisker();
    this.#highWhisker = this.#createWhisker();
    this._q2Box = this.#createSegment('q2');
    this._q3Box = this.#createSegment('q3');
    this._render();
  }

  #createWhisker(): Whisker {
    return [this.#createLine('whisker'), this.#createLine('whiskerEnd')];
  }

  #createLine(part: BoxPlotPart): Line {
    const line = new Line(this.getCtx(), 0, 0, 0, 0);
    line.setPixelHinting(true);
    this._applyCustomStyle(line, part);
    this.addChild(line);
    return line;
  }

  #createSegment(part: 'q2' | 'q3'): Polygon {
    const segment = new Polygon(this.getCtx());
    const color = this._styleOptions[`${part}Color`] ?? this._styleOptions._color;
    // The fill is made for the width at creation. Later changes of the edges don't make a new one.
    segment.setFill(getRectangleFill(this._chart, color, null, this._x2 - this._x1));
    this._applyCustomStyle(segment, part);
    this.addChild(segment);
    return segment;
  }

  /** Gives a part its style class and inline style. */
  _applyCustomStyle(shape: Line | Polygon, part: BoxPlotPart): void {
    const options = this._styleOptions;
    // An empty string in the first option still wins over the second, and then no class is set.
    const className = options[`${part}ClassName`] ?? options[`${part}SvgClassName`];
    const style = options[`${part}Style`] ?? options[`${part}SvgStyle`];
    if (className) shape.setClassName(className);
    if (style) shape.setStyle(style);
  }

  /** Draws everything where it is now. */
  _render(): void {
    this.#placeWhisker(this.#lowWhisker, this._low, this._q1);
    this.#placeWhisker(this.#highWhisker, this._high, this._q3);
    this.#showState();
  }

  #placeWhisker([line, end]: Whisker, tip: number, foot: number): void {
    const middle = (this._x1 + this._x2) / 2;
    const width = this._x2 - this._x1;
    // The length is resolved against the width of the box, and half of it goes to each side. With
    // 10 pixels, a box from 40 to 60 has its end line from 45 to 55.
    const half = getSizeInPixels(this._styleOptions.whiskerEndLength ?? '0%', width) / 2;
    this.#placeLine(line, middle, foot, middle, tip);
    this.#placeLine(end, middle - half, tip, middle + half, tip);
  }

  #placeLine(line: Line, x1: number, y1: number, x2: number, y2: number): void {
    // Callers give x across the box and y along the value axis; horizontal charts swap the two.
    if (this._bHoriz) line.setX1(y1).setY1(x1).setX2(y2).setY2(x2);
    else line.setX1(x1).setY1(y1).setX2(x2).setY2(y2);
  }

  // Borders

  /** Draws rings inside the edges of the box, and what is in it within them. */
  _drawBorders(
    outerBorderColor?: string | null,
    outerBorderWidth?: number,
    innerBorderColor?: string | null,
    innerBorderWidth?: number,
  ): void {
    // The inner shape has to exist first, because the outer one is inserted right below it. From
    // the bottom up come outer, inner and segments, all filled, and a ring is the rim that the
    // next shape leaves uncovered.
    this._innerBorderShape ??= this.#createBorderShape();
    this._outerBorderShape ??= this.#createBorderShape(this._innerBorderShape);
    let inset = 0;
    // With an outer width of 2 and an inner width of 1, the outer shape fills the whole box, the
    // inner one starts 2 pixels in, and the segments 3 pixels in.
    inset += this.#drawBorder(this._outerBorderShape, inset, outerBorderColor, outerBorderWidth);
    // Without an outer ring there is no inner one either, whatever width was asked for.
    const innerWidth = inset > 0 ? innerBorderWidth : 0;
    inset += this.#drawBorder(this._innerBorderShape, inset, innerBorderColor, innerWidth);
    this._q2Box.setPoints(this._createQ2PointsArray(inset));
    this._q3Box.setPoints(this._createQ3PointsArray(inset));
    this._drawMedianLine(inset);
  }

  #createBorderShape(above: Displayable = this._q2Box): Polygon {
    const shape = new Polygon(this.getCtx());
    this.addChildAt(shape, this.getChildIndex(above));
    return shape;
  }

  /** The width of what is drawn. */
  #drawBorder(shape: Polygon, inset: number, color?: string | null, width?: number): number {
    // Returning 0 lets whatever comes next start at the same inset, as if this ring did not exist.
    if (!color || !width) {
      shape.setInvisibleFill();
      return 0;
    }
    shape.setPoints(this._createBoxPointsArray(inset));
    shape.setSolidFill(color);
    return width;
  }

  _drawMedianLine(inset: number): void {
    this._medianLine ??= this.#createLine('median');
    // The rings shorten the line at both ends, but its place on the value axis stays that of the
    // median.
    this.#placeLine(this._medianLine, this._x1 + inset, this._q2, this._x2 - inset, this._q2);
  }

  _createBoxPointsArray(inset: number): number[] {
    const [q1, q3] = this.#getInsetBox(inset);
    return this._createPointsArray(this._x1 + inset, this._x2 - inset, q1, q3);
  }

  /** Both quartiles, moved towards each other. They meet in the middle of a box that is too small. */
  #getInsetBox(inset: number): [q1: number, q3: number] {
    const { _q1: q1, _q3: q3 } = this;
    const middle = (q1 + q3) / 2;
    // From 100 to 96 with an inset of 3, the height of 4 is less than 6, so both become 98. From
    // 100 to 60 they become 97 and 63.
    if (Math.abs(q3 - q1) < 2 * inset) return [middle, middle];
    const direction = q1 < q3 ? 1 : -1;
    return [q1 + direction * inset, q3 - direction * inset];
  }

  _createQ2PointsArray(inset: number): number[] {
    return this.#createSegmentPoints(this._q1, this._q2, inset);
  }

  _createQ3PointsArray(inset: number): number[] {
    return this.#createSegmentPoints(this._q2, this._q3, inset);
  }

  /** What of a segment lies within the rings; nothing for one that they cover. */
  #createSegmentPoints(start: number, end: number, inset: number): number[] {
    const box = this.#getInsetBox(inset);
    // The first quartile may be the greater number, and the clamp needs its bounds in order.
    const [low, high] = [Math.min(...box), Math.max(...box)];
    // With quartiles at 100, 98 and 60 and an inset of 3, the box is 97 to 63. The first segment
    // shrinks to 97 on both sides and is dropped; the second goes from 97 to 63.
    const [from, to] = [start, end].map((coord) => clamp(coord, low, high));
    const [x1, x2] = [this._x1 + inset, this._x2 - inset];
    // Without an inset even a flat segment keeps its four corners, as when the box starts to grow
    // out of the median.
    return inset > 0 && (from === to || x1 >= x2) ? [] : this._createPointsArray(x1, x2, from, to);
  }

  _createPointsArray(x1: number, x2: number, y1: number, y2: number): number[] {
    // The corners follow each other round the rectangle in both orientations.
    return this._bHoriz ? [y1, x1, y1, x2, y2, x2, y2, x1] : [x1, y1, x2, y1, x2, y2, x1, y2];
  }

  // Hover and selection

  isSelected(): boolean {
    return this.IsSelected;
  }

  isHoverEffectShown(): boolean {
    return this.IsShowingHoverEffect;
  }

  showHoverEffect(): void {
    if (this.IsShowingHoverEffect) return;
    this.IsShowingHoverEffect = true;
    this.#showState();
  }

  hideHoverEffect(): void {
    if (!this.IsShowingHoverEffect) return;
    this.IsShowingHoverEffect = false;
    this.#showState();
  }

  /**
   * Only the rings change. The edges stay, including a gap taken off at creation.
   */
  setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    this.IsSelected = selected;
    this.#showState();
  }

  #showState(): void {
    const { IsSelected, IsShowingHoverEffect, _innerColor } = this;
    if (!IsSelected && !IsShowingHoverEffect) {
      // The border from the options is a single ring, shown only at rest; hover and selection
      // rings take its place.
      this._drawBorders(this._borderColor, this._borderWidth);
      return;
    }
    // In the "tamsel" look a selected item doesn't answer to the pointer.
    const isHoverSeen = IsShowingHoverEffect && !(IsSelected && isTamsel(this.getCtx()));
    const color = isHoverSeen ? this._hoverColor : this._outerColor;
    // The width depends on selection alone, so hovering over a selected box can change the colour
    // but not the inset.
    const width = IsSelected ? OUTER_BORDER_WIDTH : OUTER_BORDER_WIDTH_HOVER;
    this._drawBorders(color, width, _innerColor, INNER_BORDER_WIDTH);
  }

  // Animations

  _getAnimParams(): number[] {
    // The order has to match `_setAnimParams` and `#getEmptyState`, since the numbers are told
    // apart only by position.
    return [this._x1, this._x2, this._low, this._q1, this._q2, this._q3, this._high];
  }

  _setAnimParams(params: readonly number[]): void {
    [this._x1, this._x2, this._low, this._q1, this._q2, this._q3, this._high] = params;
    this._render();
  }

  getAnimParams(): number[] {
    return this._getAnimParams();
  }

  setAnimParams(params: readonly number[]): void {
    this._setAnimParams(params);
  }

  /**
   * This and the other fill accessors are handed over unbound in `getUpdateAnim`, so they must
   * work on whichever box they are called with.
   */
  _getQ2Fill(): Fill | null {
    return this._q2Box.getFill();
  }

  _setQ2Fill(fill: Fill | null): void {
    this._q2Box.setFill(fill);
  }

  _getQ3Fill(): Fill | null {
    return this._q3Box.getFill();
  }

  _setQ3Fill(fill: Fill | null): void {
    this._q3Box.setFill(fill);
  }

  /** Grows the box and its whiskers out of the median. */
  getDisplayAnim(duration: number): CustomAnimation {
    return animateParams(this, duration, this.#getEmptyState(), this._getAnimParams());
  }

  getInsertAnim(duration: number): CustomAnimation {
    return addFadeIn(this.getDisplayAnim(duration), this);
  }

  /**
   * The box collapses onto its median at full width, the reverse of how it appears.
   */
  getDeleteAnim(duration: number): CustomAnimation {
    return animateRemoval(this, duration, this.#getEmptyState());
  }

  #getEmptyState(): number[] {
    const median = this._q2;
    // A box from 40 to 59 with its median at 80 gives 40, 59 and then five times 80.
    return [this._x1, this._x2, median, median, median, median, median];
  }

  /** Moves the box and its colours from those of the item before a change. */
  getUpdateAnim(duration: number, oldShape: LumoChartBoxAndWhisker): CustomAnimation {
    const animation = animateParams(this, duration, oldShape._getAnimParams(), this._getAnimParams());
    const segments = [
      [this._getQ2Fill, this._setQ2Fill],
      [this._getQ3Fill, this._setQ3Fill],
    ] as const;
    for (const [getFill, setFill] of segments) {
      const [oldFill, fill] = [getFill.call(oldShape), getFill.call(this)];
      // Equal fills need no animation and stay as they are.
      if (fill?.equals(oldFill)) continue;
      animation.getAnimator().addProp(Animator.TYPE_FILL, this, getFill, setFill, fill);
      // The new fill was read and registered as the target above, so the shape can now go back to
      // the old one, from which the change starts.
      setFill.call(this, oldFill);
    }
    return animation;
  }
}
