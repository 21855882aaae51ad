/*
 * Draws a rectangle whose stroke may lie on its edge, outside of it or inside. The fields hold the
 * box as the caller gave it, while the element's attributes hold that box grown or shrunk to make
 * room for the stroke. Changes of position, size or alignment therefore end in writeGeometry(),
 * which hands the plain box to the shown copy, where there is one, and then writes the attributes.
 * Corner radii go through _setGeometry() instead and have no field.
 */
import { Rectangle } from '../geometry/rectangle';
import type { Stroke } from '../paint/stroke';
import type { Displayable } from '../scene/displayable';
import { addMargin } from '../scene/measuring';
import type { LumoContext } from '../scene/rendering-context';
import { CSSStyle } from '../style/css-style';
import { Shape } from './shape';

/** Where the stroke lies: on the edge, outside of it or inside. */
export type StrokeAlignment = 'center' | 'outer' | 'inner';

/** A style length, or pixels. */
type Radius = string | number;

const ATTRIBUTES_BY_STYLE = [
  [CSSStyle.BACKGROUND_COLOR, 'fill'],
  [CSSStyle.BORDER_COLOR, 'stroke'],
  [CSSStyle.BORDER_WIDTH, 'stroke-width'],
] as const;

/** A rectangle, also with round corners. */
export class Rect extends Shape {
  declare private x: number;
  declare private y: number;
  declare private width: number;
  declare private height: number;
  declare private strokeAlignment: StrokeAlignment;

  constructor(context: LumoContext, x: number, y: number, width: number, height: number, id?: unknown) {
    super(context, 'rect', id);
    this.strokeAlignment = 'center';
    this.x = x;
    this.y = y;
    this.width = width;
    this.height = height;
    this.writeGeometry();
  }

  getX(): number {
    return this.x;
  }

  setX(x: number): this {
    this.x = x;
    return this.writeGeometry();
  }

  getY(): number {
    return this.y;
  }

  setY(y: number): this {
    this.y = y;
    return this.writeGeometry();
  }

  getWidth(): number {
    return this.width;
  }

  setWidth(width: number): this {
    this.width = width;
    return this.writeGeometry();
  }

  getHeight(): number {
    return this.height;
  }

  setHeight(height: number): this {
    this.height = height;
    return this.writeGeometry();
  }

  getRx(): Radius | undefined {
    return this.GetProperty('rx') ?? undefined;
  }

  setRx(rx?: Radius | null): this {
    return this._setGeometry('rx', rx, 0);
  }

  getRy(): Radius | undefined {
    return this.GetProperty('ry') ?? undefined;
  }

  setRy(ry?: Radius | null): this {
    return this._setGeometry('ry', ry, 0);
  }

  setCornerRadius(radius: Radius): this {
    return this.setRx(radius).setRy(radius);
  }

  /** The geometry stays as it was set, wherever the stroke lies. */
  setStrokeAlignment(alignment: StrokeAlignment): this {
    this.strokeAlignment = alignment;
    return this.writeGeometry();
  }

  /**
   * The base class must take the stroke first, because _getStrokeOffset() reads its width back. A
   * centred stroke has offset 0 at any width, so the attributes can stay.
   */
  override setStroke(stroke?: Stroke | null): void {
    super.setStroke(stroke);
    if (this.strokeAlignment !== 'center') this.writeGeometry();
  }

  /** Takes the ground, the border and the round corners of a style. They don't count as fill and stroke. */
  override setCSSStyle(style?: CSSStyle | null): void {
    super.setCSSStyle(style);
    if (!style) {
      this.setStyle(null);
      return;
    }
    for (const [property, attribute] of ATTRIBUTES_BY_STYLE) {
      const value = style.getStyle(property);
      if (value) this.SetSvgProperty(attribute, value);
    }
    // "4px 8px" gives rx 4px and ry 8px. A single "4px" sets rx alone, and SVG lets a missing ry
    // follow rx.
    const [rx, ry] = style.getStyle(CSSStyle.BORDER_RADIUS)?.trim().split(' ') ?? [];
    if (rx) this.setRx(rx);
    if (ry) this.setRy(ry);
  }

  override copyShape(): Rect {
    return new Rect(this.context, this.x, this.y, this.width, this.height)
      .setRx(this.getRx())
      .setRy(this.getRy())
      .setStrokeAlignment(this.strokeAlignment);
  }

  override getDimensionsSelf(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(new Rectangle(this.x, this.y, this.width, this.height), target);
  }

  /**
   * The base class adds half the stroke, as for a centred one. With a stroke of 4, an outer one
   * thus reaches 2 + 2 = 4 beyond the box, an inner one 2 - 2 = 0.
   */
  override GetElemDimensionsWithStroke(): Rectangle {
    return addMargin(super.GetElemDimensionsWithStroke(), this._getStrokeOffset());
  }

  /** How far the element reaches beyond the geometry, so that the stroke comes to lie where it should. */
  _getStrokeOffset(): number {
    // Take an outer ring of 4.5 and an inner ring of 1.5. Aligned outside, the shape gets 2.25 +
    // 1.5 = 3.75 and its copy 0.75, so the rings cover 1.5 to 6 and 0 to 1.5 beyond the box.
    // Aligned inside, the shape gets -2.25 and the copy -0.75 - 4.5 = -5.25.
    const half = (this.getStroke()?.getWidth() ?? 0) / 2;
    if (this.strokeAlignment === 'center' || half === 0) return 0;
    if (this.strokeAlignment === 'outer')
      return half + (this.GetHoverSelectionInnerStroke()?.getWidth() ?? 0);
    return -half - (this.GetHoverSelectionOuterStroke()?.getWidth() ?? 0);
  }

  _setBox({ x, y, w, h }: Rectangle): this {
    Object.assign(this, { x, y, width: w, height: h });
    return this.writeGeometry();
  }

  private writeGeometry(): this {
    const box = new Rectangle(this.x, this.y, this.width, this.height);
    const copy = this._getShownCopy();
    if (copy instanceof Rect) copy._setBox(box);
    const { x, y, w, h } = addMargin(box, this._getStrokeOffset());
    // An inner stroke can use up the whole box: width 10 with a stroke of 12 would leave -2, and
    // SVG allows no negative size.
    return this.SetSvgProperty('x', x, 0)
      .SetSvgProperty('y', y, 0)
      .SetSvgProperty('width', Math.max(w, 0), 0)
      .SetSvgProperty('height', Math.max(h, 0), 0);
  }
}
