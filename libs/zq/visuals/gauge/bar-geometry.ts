import { clamp } from 'zqs/zqcore-base';
import { Agent, type Context, Rectangle } from 'zqs/zqlumo-toolkit';

/** Where a bar runs: from its beginning to its end, and across. */
export type BarCorners = readonly [x1: number, x2: number, y1: number, y2: number];

/** The way in which people read a bar or a row of shapes: from the left, from the right or from below. */
export class BarAxis {
  readonly isVertical: boolean;
  readonly #isMirrored: boolean;

  constructor(context: Context, orientation: string) {
    this.isVertical = orientation === 'vertical';
    this.#isMirrored = !this.isVertical && Agent.isRightToLeft(context);
  }

  getLength({ w, h }: Rectangle): number {
    return this.isVertical ? h : w;
  }

  /** The part of a box between two distances from where it begins. */
  cut(box: Rectangle, from: number, to: number): Rectangle {
    const { x, y, w, h } = box;
    if (this.isVertical) return new Rectangle(x, y + h - to, w, to - from);
    return new Rectangle(this.#isMirrored ? x + w - to : x + from, y, to - from, h);
  }

  /** How much of a box lies before a point, from 0 to 1. */
  getShare({ x, y, w, h }: Rectangle, pointX: number, pointY: number): number {
    const share = this.isVertical ? (y + h - pointY) / h : (pointX - x) / w;
    return clamp(this.#isMirrored ? 1 - share : share, 0, 1);
  }

  /** Makes a box thinner, and keeps its middle line. */
  thin({ x, y, w, h }: Rectangle, factor: number): Rectangle {
    const inset = ((this.isVertical ? w : h) * (1 - factor)) / 2;
    if (this.isVertical) return new Rectangle(x + inset, y, w - 2 * inset, h);
    return new Rectangle(x, y + inset, w, h - 2 * inset);
  }

  getCorners({ x, y, w, h }: Rectangle): BarCorners {
    if (this.isVertical) return [x, x + w, y + h, y];
    return this.#isMirrored ? [x + w, x, y, y + h] : [x, x + w, y, y + h];
  }
}
