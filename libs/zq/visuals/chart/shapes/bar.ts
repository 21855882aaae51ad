import { type CustomAnimation, type Displayable, Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { getBarGapRatio } from '../model/bars';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { getDataItemGaps } from '../model/styles';
import { LumoChartSelectableRectangularPolygon } from './rectangular-polygon';
import { addFadeIn, animateParams, animateRemoval } from './shape-animations';
import { isTamsel } from './theme-behavior';

/**
 * A bar from its baseline to its end. The gaps to its neighbours are taken off its own size, and are filled while it is
 * selected.
 */
export class LumoChartBar extends LumoChartSelectableRectangularPolygon {
  // In pixels.
  static readonly _MAX_GAP_SIZE = 2;
  static readonly _MIN_BAR_LENGTH_FOR_GAPS = 5;
  static readonly _MIN_BAR_WIDTH_FOR_GAPS_PIXEL_HINTING = 15;
  static readonly _INDICATOR_OFFSET = 8;

  readonly _bHoriz: boolean;
  readonly _bStacked: boolean;
  readonly _barGapRatio: number;
  readonly _dataItemGaps: number;

  // Along the value axis
  _baselineCoord = 0;
  _endCoord = 0;

  // As they were given, without gaps
  _origBaselineCoord = 0;
  _origX1 = 0;
  _origX2 = 0;

  /**
   * All coordinates are pixels in the plot area, along the axes.
   * @param _axisCoord the line that bars grow from
   * @param x1 the lesser edge on the group axis
   */
  constructor(
    chart: Chart,
    readonly _axisCoord: number,
    baselineCoord: number,
    endCoord: number,
    x1: number,
    x2: number,
  ) {
    super(chart.getCtx());
    this._bHoriz = Types.isHorizontal(chart);
    this._bStacked = Data.isStacked(chart);
    this._barGapRatio = getBarGapRatio(chart);
    this._dataItemGaps = getDataItemGaps(chart);
    this._setBarCoords(baselineCoord, endCoord, x1, x2, true);
  }

  /** @param bAdjustForGap takes the coordinates for those without gaps */
  _setBarCoords(
    baselineCoord: number,
    endCoord: number,
    x1: number,
    x2: number,
    bAdjustForGap: boolean,
  ): void {
    this._baselineCoord = baselineCoord;
    this._endCoord = endCoord;
    this._x1 = x1;
    this._x2 = x2;
    if (bAdjustForGap) {
      this._origBaselineCoord = baselineCoord;
      this._origX1 = x1;
      this._origX2 = x2;
      this.#addGaps();
    }
    this._updatePoints();
  }

  #addGaps(): void {
    const length = this._endCoord - this._baselineCoord;
    if (this._dataItemGaps <= 0 || Math.abs(length) < LumoChartBar._MIN_BAR_LENGTH_FOR_GAPS) return;
    const gap = Math.ceil(LumoChartBar._MAX_GAP_SIZE * this._dataItemGaps);
    const isOnAxis = Math.abs(this._baselineCoord - this._axisCoord) < 1;
    if (this._bStacked && !isOnAxis) this._baselineCoord += Math.sign(length) * gap;
    const isWide = this._x2 - this._x1 >= LumoChartBar._MIN_BAR_WIDTH_FOR_GAPS_PIXEL_HINTING;
    if (isWide && this._barGapRatio < 1) this._x2 -= gap;
  }

  override setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    this._setBarCoords(this._origBaselineCoord, this._endCoord, this._origX1, this._origX2, !selected);
    super.setSelected(selected);
    // The single ring shows that the click has done something, although the pointer is still there.
    if (!selected && this.IsShowingHoverEffect && !isTamsel(this.getCtx()))
      this._showNestedBorders(this._hoverColor);
  }

  protected override _createPointsArray(inset = 0): number[] {
    let { _baselineCoord: baseline, _endCoord: end, _x1: x1, _x2: x2 } = this;
    if (inset > 0) {
      if (Math.min(Math.abs(x2 - x1), Math.abs(end - baseline)) < 2 * inset) return [];
      const direction = end < baseline ? -1 : 1;
      x1 += inset;
      x2 -= inset;
      baseline += direction * inset;
      end -= direction * inset;
    }
    if (this._bHoriz) return [end, x1, end, x2, baseline, x2, baseline, x1];
    return [x1, end, x2, end, x2, baseline, x1, baseline];
  }

  /** @param bFlip for a chart of the other orientation */
  override getAnimParams(bFlip = false): number[] {
    const { _baselineCoord: baseline, _endCoord: end, _x1: x1, _x2: x2 } = this;
    if (!bFlip) return [baseline, end, x1, x2];
    return this._bHoriz ? [x2, x1, baseline, end] : [x1, x2, end, baseline];
  }

  /** @param indicator follows the end of the bar */
  override setAnimParams(params: readonly number[], indicator?: Displayable | null): void {
    const [baseline, end, x1, x2] = params;
    this._setBarCoords(baseline, end, x1, x2, false);
    if (!indicator) return;
    const { x, y } = this.getIndicatorPos();
    indicator.setTranslate(x, y);
    indicator.setAlpha(1);
    indicator.getParent()?.addChild(indicator);
  }

  /** Grows the bar out of the axis. */
  getDisplayAnim(duration: number): CustomAnimation {
    const { _axisCoord: axis, _x1: x1, _x2: x2 } = this;
    return animateParams(this, duration, [axis, axis, x1, x2], this.getAnimParams());
  }

  getInsertAnim(duration: number): CustomAnimation {
    return addFadeIn(this.getDisplayAnim(duration), this);
  }

  /** Lets the bar shrink onto its baseline and fade out. */
  getDeleteAnim(duration: number): CustomAnimation {
    const { _baselineCoord: baseline, _x1: x1, _x2: x2 } = this;
    return animateRemoval(this, duration, [baseline, baseline, x1, x2]);
  }

  /** In the middle of a part of a stack, or just beyond the end of a bar. */
  getIndicatorPos(): Point {
    const { _baselineCoord: baseline, _endCoord: end } = this;
    const across = (this._x1 + this._x2) / 2;
    const offset = LumoChartBar._INDICATOR_OFFSET;
    const along = this._bStacked ? (baseline + end) / 2 : end >= baseline ? end + offset : end - offset;
    return this._bHoriz ? new Point(along, across) : new Point(across, along);
  }

  getBoundingBox(): Rectangle {
    const { _baselineCoord: baseline, _endCoord: end, _x1: x1, _x2: x2 } = this;
    const [x, w] = [Math.min(x1, x2), Math.abs(x2 - x1)];
    const [y, h] = [Math.min(end, baseline), Math.abs(end - baseline)];
    return this._bHoriz ? new Rectangle(y, x, h, w) : new Rectangle(x, y, w, h);
  }

  override getDimensionsSelf(targetCoordinateSpace?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(this.getBoundingBox(), targetCoordinateSpace);
  }
}
