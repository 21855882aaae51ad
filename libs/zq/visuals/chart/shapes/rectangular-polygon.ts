import { type Context, type Fill, Polygon, SelectionEffectUtils, type Stroke } from 'zqs/zqlumo-toolkit';
import {
  addRing,
  INNER_BORDER_WIDTH,
  type ItemLook,
  OUTER_BORDER_WIDTH,
  OUTER_BORDER_WIDTH_HOVER,
  paintNestedBorders,
} from './nested-borders';
import { isTamsel } from './theme-behavior';

/** The rectangle of an item. It shows with rings inside its edges that it is hovered or selected. */
export class LumoChartSelectableRectangularPolygon extends Polygon {
  static readonly OUTER_BORDER_WIDTH = OUTER_BORDER_WIDTH;
  static readonly OUTER_BORDER_WIDTH_HOVER = OUTER_BORDER_WIDTH_HOVER;
  static readonly INNER_BORDER_WIDTH = INNER_BORDER_WIDTH;

  _x1 = 0;
  _x2 = 0;
  _y1 = 0;
  _y2 = 0;
  protected _dataColor = '';
  protected _hoverColor = '';
  protected _innerColor = '';
  protected _outerColor = '';
  protected OuterChild: Polygon | null = null;
  protected InnerChild: Polygon | null = null;
  #look: ItemLook = { fill: null, stroke: null };

  /** @param arPoints any two opposite corners as the first and the third of four: x0, y0 and so on */
  constructor(context: Context, arPoints?: readonly number[] | null, id?: unknown) {
    super(context, undefined, id);
    if (arPoints) this.setAnimParams(arPoints);
  }

  /** Takes other corners, in the form that `getPoints` gives them. */
  setAnimParams(arPoints: readonly number[]): void {
    const [x1, y1, , , x2, y2] = arPoints;
    this._x1 = Math.min(x1, x2);
    this._x2 = Math.max(x1, x2);
    this._y1 = Math.min(y1, y2);
    this._y2 = Math.max(y1, y2);
    this._updatePoints();
  }

  getAnimParams(): readonly number[] {
    return this.getPoints();
  }

  /** @param stroke around the item when it has no rings */
  setStyleProperties(
    fill: Fill,
    stroke: Stroke | null,
    dataColor: string,
    innerColor: string,
    outerColor: string,
    className?: string | null,
    style?: object | null,
  ): void {
    this.#look = { fill, stroke, className, style };
    this._hoverColor = SelectionEffectUtils.getHoverBorderColor(dataColor);
    this._innerColor = innerColor;
    this._outerColor = outerColor;
    this._dataColor = dataColor;
    if (style) this.setStyle(style);
    if (className) this.setClassName(className);
    this.setFill(fill);
    if (stroke) this.setStroke(stroke);
  }

  override showHoverEffect(): void {
    if (this.IsShowingHoverEffect) return;
    this.IsShowingHoverEffect = true;
    this._showState();
  }

  override hideHoverEffect(): void {
    if (!this.IsShowingHoverEffect) return;
    this.IsShowingHoverEffect = false;
    this._showState();
  }

  override setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    this.IsSelected = selected;
    this._showState();
  }

  /** The rings are this class' own matter. */
  override UpdateSelectionEffect(): void {}

  protected _showState(): void {
    this._showNestedBorders(...this._getBorderColors());
  }

  /** In the "tamsel" look a selected item doesn't answer to the pointer. Elsewhere the pointer comes first. */
  protected _getBorderColors(): string[] {
    const isTamselLook = isTamsel(this.getCtx());
    const isHovered = this.IsShowingHoverEffect && !(isTamselLook && this.IsSelected);
    if (isHovered) return [isTamselLook ? this._dataColor : this._hoverColor, this._innerColor];
    return this.IsSelected ? [this._outerColor, this._innerColor] : [];
  }

  protected _showNestedBorders(...colors: string[]): void {
    if (!this.OuterChild && colors.length === 0) return;
    const [outerChild, innerChild] = this._initializeSelectionEffects();
    paintNestedBorders([this, outerChild, innerChild], this.#look, colors);
  }

  protected _initializeSelectionEffects(): [Polygon, Polygon] {
    this.OuterChild ??= addRing(this, new Polygon(this.getCtx()));
    this.InnerChild ??= addRing(this, new Polygon(this.getCtx()));
    this.#placeCopies(this.OuterChild, this.InnerChild);
    return [this.OuterChild, this.InnerChild];
  }

  #placeCopies(outerChild: Polygon, innerChild: Polygon): void {
    const outerWidth = this.IsSelected ? OUTER_BORDER_WIDTH : OUTER_BORDER_WIDTH_HOVER;
    outerChild.setPoints(this._createPointsArray(outerWidth));
    innerChild.setPoints(this._createPointsArray(outerWidth + INNER_BORDER_WIDTH));
  }

  /** Draws the rectangle where it is now, with its rings. */
  protected _updatePoints(): void {
    this.setPoints(this._createPointsArray());
    if (this.OuterChild && this.InnerChild) this.#placeCopies(this.OuterChild, this.InnerChild);
  }

  /** @param inset pixels between the edges and the corners; nothing is left of a smaller rectangle */
  protected _createPointsArray(inset = 0): number[] {
    const [x1, x2, y1, y2] = [this._x1 + inset, this._x2 - inset, this._y1 + inset, this._y2 - inset];
    if (inset > 0 && (x1 > x2 || y1 > y2)) return [];
    return [x1, y1, x2, y1, x2, y2, x1, y2];
  }
}
