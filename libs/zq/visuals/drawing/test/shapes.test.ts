/*
 * Compares what shapes say about their geometry with what the browser measures on their elements.
 * Shapes are put on the stage of a fresh drawing for this, as an element that is not rendered has
 * no usable box. Further tests cover styles turned into SVG properties, targets shared through the
 * definitions of a drawing, and markers with their types, pictures and hollow state.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { Rectangle } from '../geometry/rectangle';
import type { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { ImageMarker } from '../shapes/image-marker';
import { Line } from '../shapes/line';
import { Path } from '../shapes/path';
import { Polygon, Polyline } from '../shapes/polygon';
import { Rect } from '../shapes/rect';
import type { Shape } from '../shapes/shape';
import { SimpleMarker } from '../shapes/simple-marker';
import { Use } from '../shapes/use';
import { CSSStyle } from '../style/css-style';
import { makeContext } from './make-context';

const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg"/>')}`;

let context: LumoContext;
let stage: Container;

beforeEach(() => {
  context = makeContext();
  stage = context.getStage();
});

function add<S extends Shape>(shape: S): S {
  stage.addChild(shape);
  return shape;
}

const getMeasured = (shape: Shape) => {
  const { x, y, width, height } = (shape.getElem() as SVGGraphicsElement).getBBox();
  return new Rectangle(x, y, width, height);
};

// The line runs backwards from 5, 10 to 1, 2, so its box must start at 1, 2 and measure 4 by 8.
// The polygon has a point above zero, which moves its top to -2.
it.each<[string, () => Shape]>([
  ['line', () => new Line(context, 5, 10, 1, 2)],
  ['polygon', () => new Polygon(context, [0, 0, 4, -2, 2, 6])],
  ['polyline', () => new Polyline(context, [0, 0, 4, -2, 2, 6])],
  ...['circle', 'diamond', 'triangleUp', 'plus', 'star', 'human', 'M0,0h20v10z'].map(
    (type): [string, () => Shape] => [
      `${type} marker`,
      () => new SimpleMarker(context, type, 20, 20, 10, 30),
    ],
  ),
])('a %s knows the box that it fills', (_name, make) => {
  const shape = add(make());
  const [known, measured] = [shape.getDimensions(), getMeasured(shape)];
  // The points of a star lie on a circle, which they don't fill.
  const digits = shape instanceof SimpleMarker && shape.getType() === 'star' ? -1 : 1;
  // toBeCloseTo allows a difference of half a unit in the last digit: 0.05 for 1 digit, and 5 for
  // -1.
  for (const side of ['x', 'y', 'w', 'h'] as const) expect(known[side]).toBeCloseTo(measured[side], digits);
});

it('a line has its box also when it holds others', () => {
  const line = add(new Line(context, 0, 5, 20, 5));
  line.addChild(new Line(context, 0, 5, 10, 5));
  expect(line.getDimensions()).toEqual(new Rectangle(0, 5, 20, 0));
});

it('a rectangle takes its ground and border from a style', () => {
  const rect = add(new Rect(context, 0, 0, 10, 10));
  // The two radii go to rx and ry. In CSS itself they would belong to different corners.
  rect.setCSSStyle(
    new CSSStyle('background-color: red; border-color: blue; border-width: 2px; border-radius: 4px 8px'),
  );
  const { fill, stroke, strokeWidth, rx, ry } = getComputedStyle(rect.getElem());
  expect([fill, stroke, strokeWidth, rx, ry]).toEqual([
    'rgb(255, 0, 0)',
    'rgb(0, 0, 255)',
    '2px',
    '4px',
    '8px',
  ]);
});

it('any number of uses draw one target', () => {
  const target = new Path(context, 'M0,0h10v10z');
  const [first, second] = [new Use(context, 0, 0, target), new Use(context, 20, 0, target)].map(add);
  expect(context.getDefs().childElementCount).toBe(1);
  const [left, right] = [first, second].map((use) => use.getElem().getBoundingClientRect());
  expect([right.left - left.left, right.width]).toEqual([20, 10]);
  // The definition is shared and must live as long as a use needs it, so just the last destroy may
  // remove it.
  first.destroy();
  expect(getMeasured(second).w).toBe(10);
  second.destroy();
  expect(context.getDefs().childElementCount).toBe(0);
});

it('a use draws its own target, also when another drawing has one of the same name', () => {
  // References are looked up by id in the whole page. If both target elements had the same id,
  // both uses would draw the first one and the widths would be 10 and 10.
  const widths = [context, makeContext()].map((drawing, i) => {
    const use = new Use(drawing, 0, 0, new Rect(drawing, 0, 0, 10 + i, 10, 'star'));
    drawing.getStage().addChild(use);
    return getMeasured(use).w;
  });
  expect(widths).toEqual([10, 11]);
});

describe('a marker', () => {
  it('can have its corners on whole pixels', () => {
    // The width 7 grows to 8 and the centre goes to 10, 21, which puts the corners at 6 and 14
    // across, and at 17 and 25 down. An odd size around a whole centre would end on half pixels.
    const marker = new SimpleMarker(context, 'square', 10.4, 20.6, 7, 8, null, null, true);
    expect([marker.getCx(), marker.getCy(), marker.getWidth(), marker.getHeight()]).toEqual([10, 21, 8, 8]);
  });

  it.each([
    { type: 'circle', keepsRatio: false, drawn: 'ellipse', size: [10, 30] },
    { type: 'square', keepsRatio: null, drawn: 'square', size: [10, 10] },
    { type: null, keepsRatio: null, drawn: 'rectangle', size: [10, 30] },
    { type: 'ellipse', keepsRatio: null, drawn: 'ellipse', size: [10, 30] },
    { type: 'M0,0h20v10z', keepsRatio: false, drawn: 'M0,0h20v10z', size: [10, 30] },
  ])('of type $type is distorted only where that is wanted', ({ type, keepsRatio, drawn, size }) => {
    // A circle that may be distorted is drawn as an ellipse and reports that type. A square with
    // null keeps its ratio and fits the smaller side, so 10 by 30 becomes 10 by 10.
    const marker = add(new SimpleMarker(context, type, 0, 0, 10, 30, null, keepsRatio));
    const { w, h } = getMeasured(marker);
    expect(marker.getType()).toBe(drawn);
    expect([w, h]).toEqual(size);
  });

  it('with a picture shows its states by other pictures', () => {
    const marker = add(new ImageMarker(context, 10, 10, 20, 20, '0', 'a.png', 'b.png', 'c.png'));
    const getSource = () => marker.getElem().getAttribute('href');
    const sources = [
      () => marker.showHoverEffect(),
      () => marker.setSelected(true),
      () => marker.hideHoverEffect(),
      () => marker.setSelected(false),
    ].map((step) => {
      step();
      return getSource();
    });
    expect(sources).toEqual(['c.png', 'b.png', 'b.png', 'a.png']);
    expect(marker.getElem().hasAttribute('clip-path')).toBe(false);
  });

  it('with a round picture can be moved and grow', () => {
    const marker = add(new ImageMarker(context, 0, 0, 20, 20, '50%', PICTURE));
    marker.setTranslate(100, 100);
    marker.setWidth(40);
    const { x, y } = stage.getCtx().getContainer().getBoundingClientRect();
    // elementFromPoint counts from the window, so the offset of the drawing is added. The point
    // 118, 100 is hit only if the clip has grown with the picture, as the old one ended at 110.
    // The point 119, 91 lies in the picture's box but about 21 from its centre, and is cut off.
    const isAt = (left: number, top: number) =>
      document.elementFromPoint(x + left, y + top) === marker.getElem();
    expect([isAt(100, 100), isAt(118, 100), isAt(119, 91)]).toEqual([true, true, false]);
  });

  it('with a picture can be hollow and get it back', () => {
    const marker = add(new ImageMarker(context, 10, 10, 20, 20, '50%', 'a.png'));
    const markup = stage.getElem().innerHTML;
    marker.setHollow('red', 2);
    expect(getComputedStyle(marker.getElem()).display).toBe('none');
    expect(marker.getChildAt(0)?.getElem().getAttribute('stroke-width')).toBe('2');
    // The markup must come back to the letter, so not even an empty attribute may remain.
    marker.setHollow();
    expect(stage.getElem().innerHTML).toBe(markup);
  });
});
