import { Container, type Context, CustomAnimation, type Fill, type Stroke } from 'zqs/zqlumo-toolkit';
import { LumoChartSelectableRectangularPolygon } from './rectangular-polygon';
import { addAlpha, addFadeIn, addParams } from './shape-animations';

/** The looks of one of the two bars. */
export interface CandlestickLook {
  fill: Fill;
  stroke: Stroke | null;
  color: string;
  className?: string | null;
  style?: object | null;
}

/** A thin bar from the lowest to the highest price, and over it a wide one from the first to the last price. */
export class LumoChartCandlestick extends Container {
  /** Of the thin bar, as a part of the wide one's. */
  static readonly _BAR_WIDTH = 0.3;

  readonly _rangeShape: LumoChartSelectableRectangularPolygon | null = null;
  readonly _changeShape: LumoChartSelectableRectangularPolygon;

  /** All coordinates are pixels along the axes. */
  constructor(
    context: Context,
    xCoord: number,
    barWidth: number,
    openCoord: number,
    closeCoord: number,
    lowCoord?: number | null,
    highCoord?: number | null,
  ) {
    super(context);
    // Even widths around a whole pixel have sharp edges.
    const changeWidth = Math.max(2 * Math.round(barWidth / 2), 1);
    const rangeWidth = Math.min(
      2 * Math.ceil((LumoChartCandlestick._BAR_WIDTH * changeWidth) / 2),
      changeWidth,
    );
    const center = Math.round(xCoord);
    if (lowCoord != null && highCoord != null) {
      this._rangeShape = this.#addBar(center, rangeWidth, lowCoord, highCoord);
    }
    this._changeShape = this.#addBar(center, changeWidth, openCoord, closeCoord);
    this.setPixelHinting(true);
  }

  #addBar(center: number, width: number, y1: number, y2: number): LumoChartSelectableRectangularPolygon {
    const left = center - width / 2;
    const right = left + width;
    const corners = [left, y1, right, y1, right, y2, left, y2];
    const bar = new LumoChartSelectableRectangularPolygon(this.getCtx(), corners);
    this.addChild(bar);
    return bar;
  }

  /** @param innerColor of the rings of selected items, as is `outerColor` */
  setLooks(change: CandlestickLook, range: CandlestickLook, innerColor: string, outerColor: string): void {
    const looks = [
      [this._changeShape, change],
      [this._rangeShape, range],
    ] as const;
    for (const [shape, { fill, stroke, color, className, style }] of looks) {
      shape?.setStyleProperties(fill, stroke, color, innerColor, outerColor, className, style);
    }
  }

  isSelected(): boolean {
    return this._changeShape.isSelected();
  }

  setSelected(selected: boolean): void {
    this._rangeShape?.setSelected(selected);
    this._changeShape.setSelected(selected);
  }

  showHoverEffect(): void {
    this._rangeShape?.showHoverEffect();
    this._changeShape.showHoverEffect();
  }

  hideHoverEffect(): void {
    this._rangeShape?.hideHoverEffect();
    this._changeShape.hideHoverEffect();
  }

  /** Grows both bars out of their middles. */
  getDisplayAnim(duration: number): CustomAnimation {
    const animation = new CustomAnimation(this.getCtx(), this, duration);
    for (const bar of this.#getBars()) {
      const end = bar.getPoints();
      addParams(animation, bar, end);
      bar.setAnimParams(LumoChartCandlestick._getInitialPoints(end));
    }
    return animation;
  }

  getInsertAnim(duration: number): CustomAnimation {
    return addFadeIn(this.getDisplayAnim(duration), this);
  }

  getDeleteAnim(duration: number): CustomAnimation {
    const animation = new CustomAnimation(this.getCtx(), this, duration);
    for (const bar of this.#getBars()) {
      addParams(animation, bar, LumoChartCandlestick._getInitialPoints(bar.getPoints()));
    }
    return addAlpha(animation, this, 0);
  }

  /** The corners of a bar with nothing left of its height. */
  static _getInitialPoints(points: readonly number[]): number[] {
    const middle = (points[1] + points[5]) / 2;
    return points.map((coord, i) => (i % 2 === 0 ? coord : middle));
  }

  #getBars(): LumoChartSelectableRectangularPolygon[] {
    return [this._rangeShape, this._changeShape].filter((bar) => bar !== null);
  }
}
