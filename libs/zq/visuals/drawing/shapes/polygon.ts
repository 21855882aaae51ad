/*
 * Draws closed and open shapes from one flat list of coordinates. The list is kept beside the
 * attribute, so that copies and bounding boxes work on numbers and needn't read the text back.
 */
import { PolygonUtils } from '../geometry/polygons';
import type { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { Shape } from './shape';

/** x0, y0, x1, y1 and so on. */
type Points = readonly number[];

/** A shape given by its corners. */
abstract class PointsShape extends Shape {
  declare private points: Points;

  constructor(context: LumoContext, type: string, points: Points = [], id?: unknown) {
    super(context, type, id);
    this.setPoints(points);
  }

  getPoints(): Points {
    return this.points;
  }

  setPoints(points: Points): this {
    // The list itself is kept, not a copy. Changing it in place wouldn't reach the page, so new
    // corners must come through here.
    this.points = points;
    const copy = this._getShownCopy();
    // A copy that is shown has to follow, or it would keep the old corners.
    if (copy instanceof PointsShape) copy.setPoints(points);
    return this.SetSvgProperty('points', points.join(' '));
  }

  override getDimensionsSelf(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(PolygonUtils.getDimensions(this.points), target);
  }
}

/**
 * SVG joins the last corner to the first.
 */
export class Polygon extends PointsShape {
  constructor(context: LumoContext, points?: Points, id?: unknown) {
    super(context, 'polygon', points, id);
  }

  override copyShape(): Polygon {
    return new Polygon(this.context, this.getPoints());
  }
}

/**
 * The last point isn't joined to the first.
 */
export class Polyline extends PointsShape {
  constructor(context: LumoContext, points?: Points, id?: unknown) {
    super(context, 'polyline', points, id);
  }

  override copyShape(): Polyline {
    return new Polyline(this.context, this.getPoints());
  }
}
