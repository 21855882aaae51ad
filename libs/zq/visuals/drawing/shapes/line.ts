/*
 * Draws a straight line between two points and tells its box, from the written coordinates where
 * it can and from the page where these tell nothing.
 */
import { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import { getSvgDimensions } from '../scene/measuring';
import type { LumoContext } from '../scene/rendering-context';
import { Shape } from './shape';

export class Line extends Shape {
  constructor(context: LumoContext, x1: number, y1: number, x2: number, y2: number, id?: unknown) {
    super(context, 'line', id);
    this.setX1(x1).setY1(y1).setX2(x2).setY2(y2);
  }

  getX1(): number {
    return this.GetProperty('x1') as number;
  }

  setX1(x1: number): this {
    return this._setGeometry('x1', x1, 0);
  }

  getY1(): number {
    return this.GetProperty('y1') as number;
  }

  setY1(y1: number): this {
    return this._setGeometry('y1', y1, 0);
  }

  getX2(): number {
    return this.GetProperty('x2') as number;
  }

  setX2(x2: number): this {
    return this._setGeometry('x2', x2, 0);
  }

  getY2(): number {
    return this.GetProperty('y2') as number;
  }

  setY2(y2: number): this {
    return this._setGeometry('y2', y2, 0);
  }

  override copyShape(): Line {
    return new Line(this.context, this.getX1(), this.getY1(), this.getX2(), this.getY2());
  }

  override getDimensionsSelf(target?: Displayable | null): Rectangle {
    const [x1, y1, x2, y2] = [this.getX1(), this.getY1(), this.getX2(), this.getY2()];
    // The ends may come in either order: from 10, 2 to 4, 8 the box is 4, 2, 6, 6. A level or
    // upright line has a side of 0.
    const box = new Rectangle(Math.min(x1, x2), Math.min(y1, y2), Math.abs(x2 - x1), Math.abs(y2 - y1));
    return this.ConvertCoordSpaceRect(box, target);
  }

  override getDimensions(target?: Displayable | null): Rectangle {
    const { x, y, w, h } = super.getDimensions(target);
    // All four must be 0, since a box with a place or with one side is a usable answer.
    const isEmpty = x === 0 && y === 0 && w === 0 && h === 0;
    // A group that holds nothing but straight lines measures as empty.
    if (isEmpty && this.getNumChildren() > 0) {
      // The measured box still has to be converted, whereas the one from the base class was
      // already asked for in the target's coordinates.
      return this.ConvertCoordSpaceRect(getSvgDimensions(this.element), target);
    }
    return new Rectangle(x, y, w, h);
  }
}
