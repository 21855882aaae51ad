/*
 * Pins down the conventions of the geometry classes with plain numbers, without any drawing
 * context. Rectangles are checked for shared edges and empty areas, polygons for their bounding
 * box and corner order. Matrices are taken apart and recomposed, inverted and applied to points,
 * including flattened ones, for which a full decomposition or a true inverse does not exist.
 */
import { describe, expect, it } from 'vitest';
import { Matrix } from '../geometry/matrix';
import { Point } from '../geometry/point';
import { PolygonUtils } from '../geometry/polygons';
import { Rectangle } from '../geometry/rectangle';

describe('rectangles', () => {
  it('touch without having anything in common', () => {
    const [left, right] = [new Rectangle(0, 0, 10, 10), new Rectangle(10, 0, 10, 10)];
    // The two share only the edge x = 10. intersects counts that as a hit, but the overlap has no
    // width, so getIntersection gives null: a true from the first does not promise a rectangle
    // from the second.
    expect(left.intersects(right)).toBe(true);
    expect(left.getIntersection(right)).toBeNull();
    expect(left.getIntersection(new Rectangle(5, 5, 10, 10))).toEqual(new Rectangle(5, 5, 5, 5));
  });

  it('count for nothing in a union when they have no area', () => {
    const box = new Rectangle(1, 2, 3, 4);
    const line = new Rectangle(0, 0, 50, 0);
    // A plain union with the 50 by 0 line would stretch the box to 50 by 6. Rectangles without
    // area are skipped on either side, and null is treated alike, though the result is then still
    // a new object.
    expect(box.getUnion(line)).toEqual(box);
    expect(line.getUnion(box)).toEqual(box);
    expect(box.getUnion(null)).not.toBe(box);
    expect(box.getUnion(new Rectangle(-1, 0, 2, 3))).toEqual(new Rectangle(-1, 0, 5, 6));
  });
});

describe('matrices', () => {
  // Skew, turn, uneven scale and shift together leave none of the matrix entries trivial, so a
  // mixed-up entry or order of steps shows.
  const leaning = new Matrix().skew(0.3, 0).rotate(0.5).scale(2, 3).translate(5, 7);

  it.each([
    ['a rotation', new Matrix().rotate(2)],
    ['a mirrored rotation', new Matrix().scale(1, -1).rotate((74 * Math.PI) / 180)],
    ['a leaning shape', leaning],
    ['an upside-down one', leaning.scale(1, -1)],
  ])('are made again of the parts of %s', (_, matrix) => {
    const again = Matrix._recompose(matrix._decompose()!);
    // Compares the six entries rather than the parts, because different sets of parts can describe
    // the same matrix.
    for (const get of ['getA', 'getB', 'getC', 'getD', 'getTx', 'getTy'] as const) {
      expect(again[get]()).toBeCloseTo(matrix[get](), 10);
    }
  });

  it('keep the mirroring of a shape at every angle', () => {
    // Mirroring the other axis and adding half a turn gives the same matrix, so the minus sign
    // could jump between the two scales from one angle to the next. It has to stay in the y scale
    // for all 360 degrees.
    for (let degrees = 0; degrees < 360; degrees++) {
      const matrix = new Matrix().scale(1, -1).rotate((degrees * Math.PI) / 180);
      expect(matrix._decompose()![Matrix._DECOMP_SY]).toBeCloseTo(-1);
    }
  });

  it('know what is left of a flattened shape', () => {
    // _decompose gives up with null when nothing but the translation is left, whereas _getParts
    // still answers, with zeros for the rest: the turn of 0.5 is lost. Flattened in one direction
    // only, a shape gives back all its parts.
    expect(new Matrix(0, 0, 0, 0, 3, 4)._decompose()).toBeNull();
    expect(new Matrix().rotate(0.5).scale(0, 0).translate(3, 4)._getParts()).toEqual([3, 4, 0, 0, 0, 0]);
    const flat = Matrix._recompose([3, 4, 0.5, 0, 0, 2]);
    const parts = flat._getParts();
    expect(parts.map((part) => Math.round(part * 1e6) / 1e6)).toEqual([3, 4, 0.5, 0, 0, 2]);
  });

  it('lead back', () => {
    const point = leaning.invert().transformPoint(leaning.transformPoint(new Point(3, 4)));
    expect(point.x).toBeCloseTo(3);
    expect(point.y).toBeCloseTo(4);
    // This matrix squashes x to nothing and has no inverse. The result sends the point to the
    // origin instead of producing NaN or infinite coordinates.
    expect(new Matrix(0, 0, 0, 1).invert().transformPoint(point)).toEqual(new Point());
  });

  it('turn clockwise on the screen', () => {
    // The y axis points down, so going from (1, 0) to (0, 1) looks clockwise. Rounding removes the
    // tiny remainder of the cosine.
    const { x, y } = new Matrix().rotate(Math.PI / 2).transformPoint(new Point(1, 0));
    expect([Math.round(x), Math.round(y)]).toEqual([0, 1]);
  });
});

describe('polygons', () => {
  it('have a box', () => {
    expect(PolygonUtils.getDimensions([])).toEqual(new Rectangle());
    expect(PolygonUtils.getDimensions([0, 0, 4, -2, 2, 6])).toEqual(new Rectangle(0, -2, 4, 8));
  });

  it('have their first corner on top', () => {
    // Centre (10, 10) and radius 5 put the first corner at (10, 5); the others follow clockwise,
    // as a flat list of x and y.
    const points = PolygonUtils.getRegularPolygonPoints(10, 10, 4, 5);
    expect(points.map(Math.round)).toEqual([10, 5, 15, 10, 10, 15, 5, 10]);
  });
});
