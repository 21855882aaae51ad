import {
  Circle,
  type Context,
  Matrix,
  Polygon,
  Polyline,
  Rect,
  type Shape,
  type Stroke,
} from 'zqs/zqlumo-toolkit';

/** What a connector wants to know of its link. */
export interface ConnectedLink {
  getLinkColor(): string;
  /** The width that the link is drawn with, in pixels. */
  GetAppliedLinkWidth(): number;
}

/** x0, y0, x1, y1 and so on. */
type Points = readonly number[] | null | undefined;

export const START = 0;
export const END = 1;

/** How much of a link's width beyond the first pixel makes its arrows larger. */
const GROWTH = 0.5;
/** The length of the straight arrow on a link of one pixel, and of the one with a notch. */
const ARROW_LENGTH = 5;
const CONCAVE_LENGTH = 6;
/** How wide they are, as a part of their length. */
const ARROW_WIDTH = 0.8;
/** How much of the arrow with a notch lies beyond the notch. */
const CONCAVE_TIP = 0.78;

const NO_MATRIX = new Matrix();

/** The transform that each shape had before it was placed, so that placing it again adds nothing. */
const originalMatrices = new WeakMap<Shape, Matrix>();

function getScale(linkWidth: number): number {
  return 1 + (linkWidth - 1) * GROWTH;
}

function getCircleRadius(strokeWidth: number): number {
  return 2 + strokeWidth;
}

function getRectangleLength(strokeWidth: number): number {
  return 4 + 2 * strokeWidth;
}

/** An arrow with its base at the end of the link. */
function createFilledArrow(context: Context, linkWidth: number, color: string): Shape {
  const length = ARROW_LENGTH * getScale(linkWidth);
  const half = (length * ARROW_WIDTH) / 2;
  const arrow = new Polygon(context, [0, -half, length, 0, 0, half]);
  arrow.setSolidFill(color);
  return arrow;
}

/** An arrow whose notch is at the end of the link. */
function createConcaveArrow(context: Context, linkWidth: number, color: string): Shape {
  const length = CONCAVE_LENGTH * getScale(linkWidth);
  const [tip, barbs, half] = [CONCAVE_TIP * length, (CONCAVE_TIP - 1) * length, (length * ARROW_WIDTH) / 2];
  const arrow = new Polygon(context, [barbs, -half, tip, 0, barbs, half, 0, 0]);
  arrow.setSolidFill(color);
  return arrow;
}

function createOpenArrow(context: Context, linkWidth: number, stroke: Stroke): Shape {
  const [arm, tip] = [3 * linkWidth, (stroke.getWidth() * Math.SQRT2) / 2];
  return withStroke(new Polyline(context, [tip - arm, -arm, tip, 0, tip - arm, arm]), stroke);
}

function createRectangle(context: Context, stroke: Stroke, radius: number): Shape {
  const length = getRectangleLength(stroke.getWidth());
  return withStroke(new Rect(context, 0, -length / 2, length, length).setCornerRadius(radius), stroke);
}

function withStroke(shape: Shape, stroke: Stroke): Shape {
  shape.setStroke(stroke);
  return shape;
}

/** Where the link comes from and the end that the connector stands at. */
function getLastStep(points: Points, position: number): [x1: number, y1: number, x2: number, y2: number] {
  if (!points || points.length < 2) return [-1, 0, 0, 0];
  const inOrder = position === END ? points.slice(-4) : [...points.slice(2, 4), ...points.slice(0, 2)];
  const [x, y] = inOrder.slice(-2);
  if (points.length >= 4) return [inOrder[0], inOrder[1], x, y];
  return [position === END ? x - 1 : x + 1, y, x, y];
}

/** The marks at the ends of links. Their shapes begin at the end of the link and lead out along x. */
export const LumoDiagramLinkConnectorUtils = {
  /** @returns nothing for a type that there is no mark for */
  CreateConnectorShape(context: Context, type: string, stroke: Stroke, link: ConnectedLink): Shape | null {
    const width = link.GetAppliedLinkWidth();
    switch (type) {
      case 'arrow':
        return createFilledArrow(context, width, link.getLinkColor());
      case 'arrowConcave':
        return createConcaveArrow(context, width, link.getLinkColor());
      case 'arrowOpen':
        return createOpenArrow(context, width, stroke);
      case 'circle': {
        const radius = getCircleRadius(stroke.getWidth());
        return withStroke(new Circle(context, radius, 0, radius), stroke);
      }
      case 'rectangle':
        return createRectangle(context, stroke, 0);
      case 'rectangleRounded':
        return createRectangle(context, stroke, 2);
      default:
        return null;
    }
  },

  CalcConnectorTransform(connector: Shape, points: Points, position: number): Matrix {
    const original = originalMatrices.get(connector) ?? connector.getMatrix();
    originalMatrices.set(connector, original);
    const [x1, y1, x2, y2] = getLastStep(points, position);
    const placed = NO_MATRIX.rotate(Math.atan2(y2 - y1, x2 - x1)).translate(x2, y2);
    return original.concat(placed);
  },

  /** Brings a connector to its end of the link. */
  TransformConnector(connector: Shape, points: Points, position: number): void {
    connector.setMatrix(LumoDiagramLinkConnectorUtils.CalcConnectorTransform(connector, points, position));
  },

  /** How far a connector reaches beyond the end of the link, in pixels. Layouts leave that free. */
  getStandardConnectorOffset(
    type: string | null | undefined,
    linkWidth: number,
    strokeWidth: number,
  ): number {
    switch (type) {
      case 'arrowOpen':
        return strokeWidth * Math.SQRT2;
      case 'arrow':
        return ARROW_LENGTH * getScale(linkWidth);
      case 'arrowConcave':
        return CONCAVE_TIP * CONCAVE_LENGTH * getScale(linkWidth);
      case 'circle':
        return 2 * getCircleRadius(strokeWidth) + strokeWidth / 2;
      case 'rectangle':
      case 'rectangleRounded':
        return getRectangleLength(strokeWidth) + strokeWidth / 2;
      default:
        return 0;
    }
  },
};
