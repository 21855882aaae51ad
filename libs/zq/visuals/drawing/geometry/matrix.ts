import { Point } from './point';

/** Translation x and y, rotation and skew along x in radians, scale x and y. */
export type MatrixParts = [tx: number, ty: number, rotation: number, skew: number, sx: number, sy: number];

/**
 * A transform that never changes: x' = a·x + b·y + tx and y' = c·x + d·y + ty. SVG writes its numbers in another
 * order, which `toSvg` knows.
 */
export class Matrix {
  static readonly _DECOMP_TX = 0;
  static readonly _DECOMP_TY = 1;
  static readonly _DECOMP_R = 2;
  static readonly _DECOMP_SX = 4;
  static readonly _DECOMP_SY = 5;

  /** Without arguments the identity. */
  constructor(
    private readonly a = 1,
    private readonly b = 0,
    private readonly c = 0,
    private readonly d = 1,
    private readonly tx = 0,
    private readonly ty = 0,
  ) {}

  getA(): number {
    return this.a;
  }

  getB(): number {
    return this.b;
  }

  getC(): number {
    return this.c;
  }

  getD(): number {
    return this.d;
  }

  getTx(): number {
    return this.tx;
  }

  getTy(): number {
    return this.ty;
  }

  /** This transform followed by another. */
  concat({ a, b, c, d, tx, ty }: Matrix): Matrix {
    return new Matrix(
      this.a * a + this.c * b,
      this.b * a + this.d * b,
      this.a * c + this.c * d,
      this.b * c + this.d * d,
      this.tx * a + this.ty * b + tx,
      this.tx * c + this.ty * d + ty,
    );
  }

  translate(tx: number, ty: number): Matrix {
    return new Matrix(this.a, this.b, this.c, this.d, this.tx + tx, this.ty + ty);
  }

  scale(sx: number, sy: number): Matrix {
    return this.concat(new Matrix(sx, 0, 0, sy));
  }

  /** @param angle radians, clockwise on the screen */
  rotate(angle: number): Matrix {
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    return this.concat(new Matrix(cos, -sin, sin, cos));
  }

  /** @param ax radians by which the y axis leans along x, `ay` by which the x axis leans along y */
  skew(ax: number, ay: number): Matrix {
    return this.concat(new Matrix(1, Math.tan(ax), Math.tan(ay), 1));
  }

  transformPoint({ x, y }: Point): Point {
    return new Point(this.a * x + this.b * y + this.tx, this.c * x + this.d * y + this.ty);
  }

  /** The way back. What was flattened has none: everything then comes from the origin. */
  invert(): Matrix {
    const { a, b, c, d, tx, ty } = this;
    const determinant = this._determinant();
    if (determinant === 0) return new Matrix(0, 0, 0, 0);
    return new Matrix(
      d / determinant,
      -b / determinant,
      -c / determinant,
      a / determinant,
      (b * ty - tx * d) / determinant,
      (tx * c - a * ty) / determinant,
    );
  }

  equals(other?: Matrix | null): boolean {
    return (
      other != null &&
      this.a === other.a &&
      this.b === other.b &&
      this.c === other.c &&
      this.d === other.d &&
      this.tx === other.tx &&
      this.ty === other.ty
    );
  }

  /** The value of an SVG transform attribute. */
  toSvg(): string {
    return `matrix(${this.a},${this.c},${this.b},${this.d},${this.tx},${this.ty})`;
  }

  _determinant(): number {
    return this.a * this.d - this.b * this.c;
  }

  /** The parts from which `_recompose` makes this transform again; none for one that flattens. */
  _decompose(): MatrixParts | null {
    if (this._determinant() === 0) return null;
    const sx = Math.hypot(this.a, this.c);
    const [a, c] = [this.a / sx, this.c / sx];
    const shear = a * this.b + c * this.d;
    const [b, d] = [this.b - a * shear, this.d - c * shear];
    const length = Math.hypot(b, d);
    // A mirrored shape keeps its mirroring in the scale. Rounding keeps the determinant from being exactly -1.
    const sy = a * d - b * c < 0 ? -length : length;
    return [this.tx, this.ty, Math.atan2(c, a), Math.atan(shear / sy), sx, sy];
  }

  /**
   * As `_decompose`, but also tells what is left of a transform that flattens, so that a shape that was scaled to
   * nothing comes back: each scale from its own column, the rotation from one that isn't empty.
   */
  _getParts(): MatrixParts {
    const parts = this._decompose();
    if (parts) return parts;
    const { a, b, c, d, tx, ty } = this;
    const [sx, height] = [Math.hypot(a, c), Math.hypot(b, d)];
    if (sx > 0) return [tx, ty, Math.atan2(c, a), 0, sx, height];
    // Upside down and turned half round look the same here. Most such shapes were mirrored.
    const sy = d < 0 ? -height : height;
    return [tx, ty, height > 0 ? Math.atan2(-b / sy, d / sy) : 0, 0, 0, sy];
  }

  static _recompose([tx, ty, rotation, skew, sx, sy]: MatrixParts): Matrix {
    return new Matrix().scale(sx, sy).skew(skew, 0).rotate(rotation).translate(tx, ty);
  }
}
