/*
 * Turns the movement of two fingers into the zoom and pan of a canvas. Distance, middle, zoom and
 * pan are kept from the start, and each move is worked out from them, not from the move before, so
 * that limits and rounding don't add up.
 */
import { Point } from 'zqs/zqlumo-toolkit';
import type { PanZoomCanvas } from './pan-zoom-canvas';

function getMiddle(first: Point, second: Point): Point {
  return new Point((first.x + second.x) / 2, (first.y + second.y) / 2);
}

function getDistance(first: Point, second: Point): number {
  return Math.hypot(second.x - first.x, second.y - first.y);
}

/** Keeps the same content between two fingers. All places are on the canvas. */
export class Pinch {
  readonly #distance: number;
  readonly #middle: Point;
  readonly #zoom: number;
  readonly #pan: Point;

  constructor(
    private readonly canvas: PanZoomCanvas,
    first: Point,
    second: Point,
  ) {
    this.#distance = getDistance(first, second);
    this.#middle = getMiddle(first, second);
    this.#zoom = canvas.getZoom();
    this.#pan = new Point(canvas.getPanX(), canvas.getPanY());
  }

  move(first: Point, second: Point): void {
    // Fingers that came down at one point can't tell a ratio.
    if (this.#distance === 0 || this.#zoom === 0) return;
    const zoom = this.canvas.ConstrainZoom((this.#zoom * getDistance(first, second)) / this.#distance);
    const ratio = zoom / this.#zoom;
    const middle = this.canvas.isPanningEnabled() ? getMiddle(first, second) : this.#middle;
    // If the middle goes from 100 to 110 while a pan of 20 is enlarged twice, this gives 110 −
    // (100 − 20) × 2 = −50.
    const x = middle.x - (this.#middle.x - this.#pan.x) * ratio;
    const y = middle.y - (this.#middle.y - this.#pan.y) * ratio;
    this.canvas._zoomAndPanTo(zoom, x, y, middle);
  }
}
