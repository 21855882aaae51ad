/*
 * Draws the top of a slice as one path and marks hover and selection with two smaller copies of
 * its outline laid inside it. The two setters keep geometry and colours, because later changes of
 * state are painted from them. Selecting and hovering flip a flag and then share one step, which
 * picks the ring colours, fits the ring outlines and paints.
 */
import { type Context, type Fill, Path, SelectionEffectUtils, type Stroke } from 'zqs/zqlumo-toolkit';
import {
  addRing,
  INNER_BORDER_WIDTH,
  type ItemLook,
  OUTER_BORDER_WIDTH,
  OUTER_BORDER_WIDTH_HOVER,
  paintNestedBorders,
} from '../shapes/nested-borders';
import { isTamsel } from '../shapes/theme-behavior';
import { makeWedgePath, type WedgeParams } from './wedge-path';

/** The top of a slice, which shows with rings inside its edges that it is hovered or selected. */
export class LumoChartSelectableWedge extends Path {
  static readonly _OUTER_BORDER_WIDTH = OUTER_BORDER_WIDTH;
  static readonly _OUTER_BORDER_WIDTH_HOVER = OUTER_BORDER_WIDTH_HOVER;
  static readonly _INNER_BORDER_WIDTH = INNER_BORDER_WIDTH;

  protected OuterChild: Path | null = null;
  protected InnerChild: Path | null = null;
  protected _hoverColor = '';
  protected _innerColor = '';
  protected _outerColor = '';
  #look: ItemLook = { fill: null, stroke: null };
  #wedge: WedgeParams | null = null;

  constructor(context: Context, id?: unknown) {
    super(context, null, id);
  }

  setWedgeParams(
    cx: number,
    cy: number,
    rx: number,
    ry: number,
    start: number,
    extent: number,
    gap: number | null,
    innerRadius: number,
  ): void {
    this.#wedge = { cx, cy, rx, ry, start, extent, gap: gap ?? 0, innerRadius };
    this.setCmds(this._makeWedgePath(0));
    // Rings that already exist must be fitted to the new geometry; before the first change of
    // state there are none.
    if (this.OuterChild) this._initializeSelectionEffects();
  }

  /**
   * A larger inset gives a smaller outline: with a gap of 2 and an inset of 1, a straight side
   * lies 2 / 2 + 1 = 2 pixels from the line between two slices.
   */
  _makeWedgePath(inset: number): string {
    return this.#wedge ? makeWedgePath(this.#wedge, inset) : '';
  }

  /** @param dataColor that the ring of a hovered slice is derived from */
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
    const isPlain = isTamsel(this.getCtx());
    this._hoverColor = isPlain ? dataColor : SelectionEffectUtils.getHoverBorderColor(dataColor);
    this._innerColor = innerColor;
    this._outerColor = outerColor;
    if (style) this.setStyle(style);
    if (className) this.setClassName(className);
    this.setFill(fill);
    if (stroke) this.setStroke(stroke);
  }

  override setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    // Set before painting, as both the choice of colours and the width of the outer ring read it.
    this.IsSelected = selected;
    this.#showState();
  }

  override showHoverEffect(): void {
    if (this.IsShowingHoverEffect) return;
    this.IsShowingHoverEffect = true;
    this.#showState();
  }

  override hideHoverEffect(): void {
    if (!this.IsShowingHoverEffect) return;
    this.IsShowingHoverEffect = false;
    this.#showState();
  }

  /** The rings are this class' own matter. */
  override UpdateSelectionEffect(): void {}

  #showState(): void {
    // Hover wins over selection, except where isTamsel holds: there a selected slice keeps its
    // selection colours under the pointer.
    const isHovered = this.IsShowingHoverEffect && !(this.IsSelected && isTamsel(this.getCtx()));
    if (isHovered) this._showNestedBorders(this._hoverColor, this._innerColor);
    else if (this.IsSelected) this._showNestedBorders(this._outerColor, this._innerColor);
    else this._showNestedBorders();
  }

  _showNestedBorders(...colors: string[]): void {
    const [outerChild, innerChild] = this._initializeSelectionEffects();
    paintNestedBorders([this, outerChild, innerChild], this.#look, colors);
  }

  _initializeSelectionEffects(): [Path, Path] {
    const isWide = this.IsSelected || isTamsel(this.getCtx());
    const outerWidth = isWide ? OUTER_BORDER_WIDTH : OUTER_BORDER_WIDTH_HOVER;
    // Each ring is made once and reused, but its outline is computed on every call, because the
    // outer width can differ between hover and selection.
    this.OuterChild ??= addRing(this, new Path(this.getCtx()));
    this.InnerChild ??= addRing(this, new Path(this.getCtx()));
    this.OuterChild.setCmds(this._makeWedgePath(outerWidth));
    this.InnerChild.setCmds(this._makeWedgePath(outerWidth + INNER_BORDER_WIDTH));
    return [this.OuterChild, this.InnerChild];
  }
}
