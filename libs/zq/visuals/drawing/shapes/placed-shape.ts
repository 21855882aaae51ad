import { Shape } from './shape';

/** What stands with its upper left corner at a point. */
export abstract class PlacedShape extends Shape {
  getX(): number {
    return this.GetProperty('x') as number;
  }

  setX(x: number): this {
    return this._setGeometry('x', x, 0);
  }

  getY(): number {
    return this.GetProperty('y') as number;
  }

  setY(y: number): this {
    return this._setGeometry('y', y, 0);
  }
}
