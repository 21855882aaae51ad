import type { Point } from '../geometry/point';
import type { Rectangle } from '../geometry/rectangle';
import type { Container } from '../scene/container';
import { EventFactory } from './component-events';
import { GlassPane } from './glass-pane';
import type { PanZoomEvent } from './view-events';

/** How far each edge of the view moves, in pixels. Above 0 is to the right or down. */
interface EdgeSteps {
  dxMin: number;
  dxMax: number;
  dyMin: number;
  dyMax: number;
}

type Fingers = readonly [Point, Point];

const NO_STEPS: EdgeSteps = { dxMin: 0, dxMax: 0, dyMin: 0, dyMax: 0 };

function makeEvent(subtype: string, step: EdgeSteps, total: EdgeSteps = step): PanZoomEvent {
  const { dxMin, dxMax, dyMin, dyMax } = step;
  const totals = [total.dxMin, total.dxMax, total.dyMin, total.dyMax] as const;
  return EventFactory.newPanZoomEvent(subtype, dxMin, dxMax, dyMin, dyMax, ...totals);
}

function getMiddle([first, second]: Fingers): Point {
  return { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 };
}

function getDistances([first, second]: Fingers): { dx: number; dy: number } {
  return { dx: Math.abs(first.x - second.x), dy: Math.abs(first.y - second.y) };
}

/** Turns drags, the wheel and pinches into steps of the edges of a view, whatever that shows. */
export class PanZoomHandler {
  readonly #glassPane: GlassPane;
  /** Where the pointer came down, and where it was last. */
  #dragStart: Point | null = null;
  #lastDrag: Point | null = null;
  #pinchStart: Fingers | null = null;
  #lastPinch: Fingers | null = null;

  /**
   * @param bounds of the view in the container's coordinates. Gestures must start there.
   * @param glassPaneBounds where the pointer is heard while it drags
   * @param zoomRate the part of the view by which a line of the wheel moves each edge
   */
  constructor(
    private readonly container: Container,
    private readonly bounds: Rectangle,
    glassPaneBounds: Rectangle,
    private readonly zoomRate: number,
  ) {
    this.#glassPane = new GlassPane(container, glassPaneBounds);
  }

  processDragStart(position: Point): PanZoomEvent | null {
    if (this.#dragStart || !this.isWithinBounds(position)) return null;
    this.#dragStart = this.container.stageToLocal(position);
    this.#lastDrag = this.#dragStart;
    return makeEvent('panStart', NO_STEPS);
  }

  processDragMove(position: Point): PanZoomEvent | null {
    if (!this.#dragStart) return null;
    this.#glassPane.show();
    return this.#pan('panMove', this.container.stageToLocal(position));
  }

  /** @param position nothing for a drag that is given up */
  processDragEnd(position?: Point | null): PanZoomEvent | null {
    const end = position ? this.container.stageToLocal(position) : this.#lastDrag;
    const event = end && this.#glassPane.isShown() ? this.#pan('panEnd', end) : null;
    this.#glassPane.hide();
    this.#dragStart = null;
    this.#lastDrag = null;
    return event;
  }

  /** @param amount lines, as events of the wheel tell them */
  processMouseWheel(position: Point, amount: number): PanZoomEvent | null {
    if (!this.isWithinBounds(position)) return null;
    const { x, y } = this.container.stageToLocal(position);
    const { x: left, y: top, w, h } = this.bounds;
    const part = amount * this.zoomRate;
    // What is under the pointer stays there.
    return makeEvent('zoom', {
      dxMin: part * (x - left),
      dxMax: -part * (left + w - x),
      dyMin: part * (y - top),
      dyMax: -part * (top + h - y),
    });
  }

  processPinchStart(position1: Point, position2: Point): PanZoomEvent | null {
    if (this.#pinchStart || !this.isWithinBounds(position1) || !this.isWithinBounds(position2)) return null;
    this.#pinchStart = this.#toLocal(position1, position2);
    this.#lastPinch = this.#pinchStart;
    return makeEvent('pinchStart', NO_STEPS);
  }

  processPinchMove(position1: Point, position2: Point): PanZoomEvent | null {
    if (!this.#pinchStart || !this.#lastPinch) return null;
    const fingers = this.#toLocal(position1, position2);
    const [step, total] = [this.#lastPinch, this.#pinchStart].map((from) =>
      this.#measurePinch(fingers, from),
    );
    this.#lastPinch = fingers;
    return makeEvent('pinchMove', step, total);
  }

  processPinchEnd(): PanZoomEvent | null {
    if (!this.#pinchStart || !this.#lastPinch) return null;
    const total = this.#measurePinch(this.#lastPinch, this.#pinchStart);
    this.#pinchStart = null;
    this.#lastPinch = null;
    return makeEvent('pinchEnd', NO_STEPS, total);
  }

  /** @param factor 2 shows half as much, twice as large */
  zoomBy(factor: number): PanZoomEvent {
    const part = (1 / factor - 1) / 2;
    const [dx, dy] = [part * this.bounds.w, part * this.bounds.h];
    return makeEvent('zoom', { dxMin: -dx, dxMax: dx, dyMin: -dy, dyMax: dy });
  }

  isWithinBounds(position: Point): boolean {
    const { x, y } = this.container.stageToLocal(position);
    return this.bounds.containsPoint(x, y);
  }

  getCursor(position: Point): string {
    if (!this.isWithinBounds(position)) return 'inherit';
    return this.#dragStart ? 'grabbing' : 'grab';
  }

  /** The view moves against the pointer, so that the content moves with it. */
  #pan(subtype: string, place: Point): PanZoomEvent {
    const measure = (from: Point): EdgeSteps => {
      const [dx, dy] = [from.x - place.x, from.y - place.y];
      return { dxMin: dx, dxMax: dx, dyMin: dy, dyMax: dy };
    };
    const step = measure(this.#lastDrag ?? place);
    this.#lastDrag = place;
    return makeEvent(subtype, step, measure(this.#dragStart ?? place));
  }

  #toLocal(position1: Point, position2: Point): Fingers {
    return [this.container.stageToLocal(position1), this.container.stageToLocal(position2)];
  }

  #measurePinch(now: Fingers, before: Fingers): EdgeSteps {
    const [distances, earlier] = [getDistances(now), getDistances(before)];
    // Fingers never move quite straight, so a pinch along one axis leaves the other alone.
    const zoomX = distances.dx > distances.dy / 2 ? earlier.dx / distances.dx : 1;
    const zoomY = distances.dy > distances.dx / 2 ? earlier.dy / distances.dy : 1;
    const [middle, from] = [getMiddle(now), getMiddle(before)];
    const [panX, panY] = [middle.x - from.x, middle.y - from.y];
    const { x, y, w, h } = this.bounds;
    return {
      dxMin: (1 - zoomX) * (middle.x - x) - panX,
      dxMax: (zoomX - 1) * (x + w - middle.x) - panX,
      dyMin: (1 - zoomY) * (middle.y - y) - panY,
      dyMax: (zoomY - 1) * (y + h - middle.y) - panY,
    };
  }
}
