import { Point } from './point';

/** A width and a height. */
export class Dimension {
  constructor(
    public w = 0,
    public h = 0,
  ) {}
}

function hasArea({ w, h }: Rectangle): boolean {
  return w !== 0 && h !== 0;
}

/** A box by its top left corner and its size. Without arguments it has no area. */
export class Rectangle {
  constructor(
    public x = 0,
    public y = 0,
    public w = 0,
    public h = 0,
  ) {}

  /** @param values x, y, width and height */
  static create([x, y, w, h]: readonly number[]): Rectangle {
    return new Rectangle(x, y, w, h);
  }

  clone(): Rectangle {
    return new Rectangle(this.x, this.y, this.w, this.h);
  }

  getCenter(): Point {
    return new Point(this.x + this.w / 2, this.y + this.h / 2);
  }

  /** Whether the point lies inside or on an edge. */
  containsPoint(x: number, y: number): boolean {
    return x >= this.x && x <= this.x + this.w && y >= this.y && y <= this.y + this.h;
  }

  /** The box around both. One without area counts for nothing. */
  getUnion(other?: Rectangle | null): Rectangle {
    if (!other || !hasArea(other)) return this.clone();
    if (!hasArea(this)) return other.clone();
    const x = Math.min(this.x, other.x);
    const y = Math.min(this.y, other.y);
    return new Rectangle(
      x,
      y,
      Math.max(this.x + this.w, other.x + other.w) - x,
      Math.max(this.y + this.h, other.y + other.h) - y,
    );
  }

  /** What both cover, or nothing when they share an edge at most. */
  getIntersection(other?: Rectangle | null): Rectangle | null {
    if (!other || !hasArea(this) || !hasArea(other)) return null;
    const x = Math.max(this.x, other.x);
    const y = Math.max(this.y, other.y);
    const w = Math.min(this.x + this.w, other.x + other.w) - x;
    const h = Math.min(this.y + this.h, other.y + other.h) - y;
    return w > 0 && h > 0 ? new Rectangle(x, y, w, h) : null;
  }

  /** Whether both overlap or touch. */
  intersects(other?: Rectangle | null): boolean {
    return (
      other != null &&
      hasArea(this) &&
      hasArea(other) &&
      other.x <= this.x + this.w &&
      other.x + other.w >= this.x &&
      other.y <= this.y + this.h &&
      other.y + other.h >= this.y
    );
  }
}
