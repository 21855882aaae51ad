import { clamp } from 'zqs/zqcore-base';
import { OverviewUtils } from './overview-utils';

/** A piece of an overview, in pixels from its left or its top. */
export interface Span {
  from: number;
  to: number;
}

/** One direction of an overview: a range of values along it, and the window that marks a part of them. */
export class OverviewAxis {
  #window: Span;
  /** The window before the user began to change it. */
  #held: Span;

  /**
   * @param length pixels on which the range lies
   * @param isReversed whether the values grow from right to left
   */
  constructor(
    readonly min: number,
    readonly max: number,
    readonly length: number,
    readonly isReversed = false,
  ) {
    this.#window = { from: 0, to: length };
    this.#held = this.#window;
  }

  getWindow(): Span {
    return this.#window;
  }

  /** The values at the window's edges, the lower one first. */
  getRange(): [start: number, end: number] {
    return this.#toRange(this.#window);
  }

  getHeldRange(): [start: number, end: number] {
    return this.#toRange(this.#held);
  }

  /** Puts the window around some values, as far as the limits go. */
  setRange(start: number, end: number, limits: Span): void {
    const places = [start, end].map((value) =>
      this.#mirror(OverviewUtils.getDatePosition(this.min, this.max, value, this.length)),
    );
    const from = Math.max(Math.min(...places), limits.from);
    this.#window = { from, to: clamp(Math.max(...places), limits.from, limits.to) };
  }

  /** Remembers the window. What drags it next begins there. */
  hold(): void {
    this.#held = this.#window;
  }

  /** @param travel pixels from where the window was held */
  drag(travel: number, limits: Span): void {
    const { from, to } = this.#held;
    const size = to - from;
    const start = clamp(from + travel, limits.from, limits.to - size);
    this.#window = { from: start, to: start + size };
  }

  /**
   * Moves one edge. The other one only gives way where the window would become too small at the end of the overview.
   * @param isStart whether it is the left or the upper one
   */
  dragEdge(isStart: boolean, travel: number, limits: Span, minSize: number): void {
    const { from, to } = this.#held;
    if (isStart) {
      const start = clamp(from + travel, limits.from, to - minSize);
      this.#window = { from: start, to: Math.max(to, start + minSize) };
    } else {
      const end = Math.min(Math.max(to + travel, from + minSize), limits.to);
      this.#window = { from: Math.min(from, end - minSize), to: end };
    }
  }

  /** Makes the window larger or smaller around its middle. */
  scale(factor: number, limits: Span, minSize: number): void {
    const { from, to } = this.#window;
    const size = clamp((to - from) * factor, minSize, limits.to - limits.from);
    const start = clamp((from + to - size) / 2, limits.from, limits.to - size);
    this.#window = { from: start, to: start + size };
  }

  #toRange({ from, to }: Span): [number, number] {
    const [start, end] = this.isReversed ? [to, from] : [from, to];
    const toValue = (place: number) =>
      OverviewUtils.getPositionDate(this.min, this.max, this.#mirror(place), this.length);
    return [toValue(start), toValue(end)];
  }

  #mirror(place: number): number {
    return this.isReversed ? this.length - place : place;
  }
}
