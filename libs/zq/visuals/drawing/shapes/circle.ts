/*
 * Draws a circle whose centre and radius live only in the node's written properties, from which
 * the getters, the copy and the bounding box are all taken.
 */
import { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { Shape } from './shape';

export class Circle extends Shape {
  constructor(context: LumoContext, cx: number, cy: number, r: number, id?: unknown) {
    super(context, 'circle', id);
    this.setCx(cx).setCy(cy).setRadius(r);
  }

  getCx(): number {
    return this.GetProperty('cx') as number;
  }

  setCx(cx: number): this {
    return this._setGeometry('cx', cx, 0);
  }

  getCy(): number {
    return this.GetProperty('cy') as number;
  }

  setCy(cy: number): this {
    return this._setGeometry('cy', cy, 0);
  }

  getRadius(): number {
    return this.GetProperty('r') as number;
  }

  setRadius(r: number): this {
    // SVG allows no negative radius, so -3 becomes 0 and nothing is drawn.
    return this._setGeometry('r', Math.max(r, 0), 0);
  }

  override copyShape(): Circle {
    return new Circle(this.context, this.getCx(), this.getCy(), this.getRadius());
  }

  override getDimensionsSelf(target?: Displayable | null): Rectangle {
    const r = this.getRadius();
    // A centre of 10, 20 and a radius of 5 give the box 5, 15, 10, 10. The stroke isn't counted.
    return this.ConvertCoordSpaceRect(
      new Rectangle(this.getCx() - r, this.getCy() - r, 2 * r, 2 * r),
      target,
    );
  }
}
