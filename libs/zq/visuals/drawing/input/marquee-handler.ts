import { clamp } from 'zqs/zqcore-base';
import type { Point } from '../geometry/point';
import { Rectangle } from '../geometry/rectangle';
import type { Fill } from '../paint/fill';
import type { Stroke } from '../paint/stroke';
import type { Container } from '../scene/container';
import { Rect } from '../shapes/rect';
import { EventFactory } from './component-events';
import { GlassPane } from './glass-pane';
import type { MarqueeEvent } from './view-events';

/** A marquee that the user is drawing. */
interface Drawing {
  origin: Point;
  isHorizontal: boolean;
  isVertical: boolean;
  /** What it covers now. */
  area: Rectangle;
}

/** Lets the user draw a rectangle over a component, to select or to enlarge what lies in it. */
export class MarqueeHandler {
  readonly #glassPane: GlassPane;
  readonly #marquee: Rect;
  #drawing: Drawing | null = null;

  /**
   * All rectangles are in the container's coordinates.
   * @param bounds where a marquee can start that is resized along both axes
   * @param glassPaneBounds where the pointer is heard while it draws
   * @param horizontalBounds where one can start that is resized only horizontally
   * @param verticalBounds where one can start that is resized only vertically
   */
  constructor(
    private readonly container: Container,
    private readonly bounds: Rectangle,
    glassPaneBounds: Rectangle,
    fill: Fill | null,
    stroke: Stroke | null,
    private readonly allowsHorizontal = true,
    private readonly allowsVertical = true,
    private readonly horizontalBounds?: Rectangle | null,
    private readonly verticalBounds?: Rectangle | null,
  ) {
    this.#glassPane = new GlassPane(container, glassPaneBounds);
    this.#marquee = new Rect(container.getCtx(), 0, 0, 0, 0);
    this.#marquee.setClassName('zq-lumo-marquee');
    this.#marquee.setFill(fill);
    this.#marquee.setStroke(stroke);
  }

  processDragStart(position: Point, ctrlKey = false): MarqueeEvent | null {
    if (this.#drawing) return null;
    const origin = this.container.stageToLocal(position);
    const isInside = this.bounds.containsPoint(origin.x, origin.y);
    const isOnlyVertical = !isInside && this.#contains(this.verticalBounds, origin);
    const isOnlyHorizontal = !isInside && !isOnlyVertical && this.#contains(this.horizontalBounds, origin);
    if (!isInside && !isOnlyVertical && !isOnlyHorizontal) return null;
    this.#drawing = {
      origin,
      isHorizontal: this.allowsHorizontal && !isOnlyVertical,
      isVertical: this.allowsVertical && !isOnlyHorizontal,
      area: new Rectangle(origin.x, origin.y, 0, 0),
    };
    return this.#makeEvent('start', this.#drawing, ctrlKey);
  }

  processDragMove(position: Point, ctrlKey = false): MarqueeEvent | null {
    const drawing = this.#drawing;
    if (!drawing) return null;
    drawing.area = this.#getArea(drawing, this.container.stageToLocal(position));
    this.#marquee._setBox(drawing.area);
    this.#glassPane.show();
    if (this.#marquee.getParent() !== this.#glassPane) this.#glassPane.addChild(this.#marquee);
    return this.#makeEvent('move', drawing, ctrlKey);
  }

  /** Gives an event only if a marquee was drawn. */
  processDragEnd(_position?: Point | null, ctrlKey = false): MarqueeEvent | null {
    const drawing = this.#drawing;
    return this.cancelMarquee() && drawing ? this.#makeEvent('end', drawing, ctrlKey) : null;
  }

  /** Tells whether there was a marquee to remove. */
  cancelMarquee(): boolean {
    const wasDrawn = this.#glassPane.isShown();
    this.#drawing = null;
    this.#glassPane.hide();
    return wasDrawn;
  }

  getCursor(position: Point): string {
    const place = this.container.stageToLocal(position);
    const areas = [this.bounds, this.horizontalBounds, this.verticalBounds];
    return areas.some((area) => this.#contains(area, place)) ? 'crosshair' : 'inherit';
  }

  #contains(area: Rectangle | null | undefined, { x, y }: Point): boolean {
    return area?.containsPoint(x, y) ?? false;
  }

  /** From the origin to the pointer, inside the bounds, and all of them along an axis that isn't resized. */
  #getArea({ origin, isHorizontal, isVertical }: Drawing, pointer: Point): Rectangle {
    const { x, y, w, h } = this.bounds;
    const [endX, endY] = [clamp(pointer.x, x, x + w), clamp(pointer.y, y, y + h)];
    return new Rectangle(
      isHorizontal ? Math.min(origin.x, endX) : x,
      isVertical ? Math.min(origin.y, endY) : y,
      isHorizontal ? Math.abs(endX - origin.x) : w,
      isVertical ? Math.abs(endY - origin.y) : h,
    );
  }

  #makeEvent(subtype: 'start' | 'move' | 'end', drawing: Drawing, ctrlKey: boolean): MarqueeEvent {
    const { isHorizontal, isVertical, area } = drawing;
    return EventFactory.newMarqueeEvent(
      subtype,
      isHorizontal ? area.x : null,
      isVertical ? area.y : null,
      isHorizontal ? area.w : null,
      isVertical ? area.h : null,
      ctrlKey,
    );
  }
}
