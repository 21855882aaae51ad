/*
 * Checks the arithmetic behind treemaps, sunbursts and breadcrumbs on plain numbers, without
 * drawing anything. The layouts turn sizes into rectangles or wedges, and are held to general
 * properties, such as areas in proportion to sizes, as well as to worked examples. Breadcrumbs are
 * checked for the order in which Tab goes through them and for the width at which they are cut.
 */
import { describe, expect, it, test } from 'vitest';
import { Rectangle } from 'zqs/zqlumo-toolkit';
import {
  containsAngle,
  layoutRings,
  normalizeAngle,
  type RingNode,
  type Wedge,
} from '../sunburst/sunburst-layout';
import { findLongestWidth } from '../tree/breadcrumbs';
import { getUpdatedCrumbIndex } from '../tree/breadcrumbs-events';
import { toSize } from '../tree/tree-options';
import { getDivision, squarify } from '../treemap/treemap-layout';

const QUARTER = Math.PI / 2;

describe('treemap layouts', () => {
  const LAYOUTS = ['squarified', 'sliceAndDiceHorizontal', 'sliceAndDiceVertical'];
  // These go through toSize first, which has to make finite numbers of undefined, NaN and
  // infinity, or the total couldn't be shared out. In the last list 37 and 100 have no common
  // factor, so the values 0 to 99 come 50 times each, unsorted and with 50 zeros.
  const SIZES = [
    ['equal', [1, 1, 1, 1, 1]],
    ['few and many', [1000, 1, 30, 2, 2, 500, 0.1]],
    ['missing, zero and negative', [3, undefined, 0, -4, 2, Number.NaN, Number.POSITIVE_INFINITY]],
    ['one', [7]],
    ['thousands', Array.from({ length: 5000 }, (_, i) => (i * 37) % 100)],
  ] as const;

  test.each(LAYOUTS.flatMap((layout) => SIZES.map(([name, sizes]) => [layout, name, sizes] as const)))(
    '%s: fills the parent without overlaps with sizes that are %s',
    (layout, _, values) => {
      const sizes = values.map(toSize);
      // It doesn't start at zero, so a layout that ignores its origin fails. The far edges are at
      // 410 and 320.
      const space = new Rectangle(10, 20, 400, 300);
      const places = getDivision(layout, 0)(sizes, space);
      const total = sizes.reduce((sum, size) => sum + size, 0);
      expect(places).toHaveLength(sizes.length);
      for (const [i, { x, y, w, h }] of places.entries()) {
        expect(w * h).toBeCloseTo((sizes[i] / total) * space.w * space.h, 3);
        expect(Math.min(x - 10, y - 20, 410 - x - w, 320 - y - h)).toBeGreaterThan(-0.001);
      }
      // Areas that add up, all of them inside: what overlaps would leave a hole. It would show at their middles.
      const drawn = places.filter(({ w, h }) => w * h > 0).slice(0, 100);
      const covering = drawn.map((place) => {
        const { x, y } = place.getCenter();
        return drawn.filter((other) => other.containsPoint(x, y)).length;
      });
      expect(Math.max(...covering)).toBe(1);
    },
  );

  it('come as close to squares as rows allow, the largest first', () => {
    // The sizes add up to 24, which is 6 by 4, so each size is also an area. The first two share a
    // column 12 / 4 = 3 wide, each 2 high. The next two lie in a row 3 wide and 7 / 3 high.
    const places = squarify([6, 6, 4, 3, 2, 2, 1], new Rectangle(0, 0, 6, 4));
    expect(places[1]).toEqual(new Rectangle(0, 0, 3, 2));
    expect(places[0]).toEqual(new Rectangle(0, 2, 3, 2));
    expect(places[2].h).toBeCloseTo(7 / 3);
    expect(places[3].h).toBeCloseTo(7 / 3);
  });

  it('leave nothing for what adds up to nothing', () => {
    const places = squarify([0, 0], new Rectangle(0, 0, 6, 4));
    expect(places.map(({ w, h }) => w * h)).toEqual([0, 0]);
  });
});

describe('rings', () => {
  class Ring implements RingNode {
    wedge!: Wedge;

    constructor(
      private readonly size: number,
      private readonly children: Ring[] = [],
      private readonly radius = 1,
    ) {}

    getSize = () => this.size;
    getChildNodes = () => this.children as unknown as readonly this[];
    __getRadius = () => this.radius;

    setWedge(wedge: Wedge): void {
      this.wedge = wedge;
    }
  }

  it('share the radius by their thickness and the angle by sizes', () => {
    const leaf = new Ring(5);
    const [small, large, none] = [new Ring(1, [leaf]), new Ring(3), new Ring(0)];
    // Thicknesses of 0.5, 1 and 1 share a radius of 100, which is 40 for each unit and puts the
    // edges at 20, 60 and 100. Sorting places the 3 before the 1, which then starts after three
    // quarters.
    const root = new Ring(4, [small, large, none], 0.5);
    layoutRings(root, 100, 0, true);
    expect(root.wedge).toEqual({ innerRadius: 0, outerRadius: 20, startAngle: 0, angleExtent: 4 * QUARTER });
    expect(large.wedge).toMatchObject({ innerRadius: 20, outerRadius: 60, startAngle: 0 });
    expect(small.wedge).toMatchObject({ startAngle: 3 * QUARTER, angleExtent: QUARTER });
    expect(leaf.wedge).toMatchObject({ innerRadius: 60, outerRadius: 100, startAngle: 3 * QUARTER });
    expect(none.wedge.angleExtent).toBe(0);
    layoutRings(root, 100, 0, false);
    expect(small.wedge.startAngle).toBe(0);
  });

  test.each([
    [1, true],
    [2, true],
    [1 + 2 * Math.PI, true],
    [2 - 4 * Math.PI, true],
    [0.99, false],
    [2.01, false],
    [-1, false],
  ])('cover the angle %s: %s', (angle, isCovered) => {
    // Both ends belong to the wedge, which goes from 1 to 2, and whole turns make no difference: 2
    // - 4π is its end again.
    const wedge = { innerRadius: 1, outerRadius: 2, startAngle: 1, angleExtent: 1 };
    expect(containsAngle(wedge, angle)).toBe(isCovered);
  });

  it('know each angle by one number', () => {
    // In degrees, 270 becomes -90 and 450 becomes 90, while half a turn stays positive.
    const angles = [3 * QUARTER, -3 * QUARTER, 9 * QUARTER, Math.PI].map(normalizeAngle);
    for (const [i, angle] of [-QUARTER, QUARTER, QUARTER, Math.PI].entries()) {
      expect(angles[i]).toBeCloseTo(angle);
    }
  });
});

describe('breadcrumbs', () => {
  test.each([
    [true, [0, 1, -1]],
    [false, [1, 0, -1]],
  ])('are gone through by Tab, forwards: %s', (isForward, expected) => {
    // -1 means that no crumb is active: Tab starts from it and comes back to it after both crumbs.
    let index = -1;
    const indices = expected.map(() => {
      index = getUpdatedCrumbIndex(index, isForward, 2);
      return index;
    });
    expect(indices).toEqual(expected);
  });

  it('shorten only those that are longer than their share', () => {
    // 20 fits and leaves 130 for the other two, 65 each. In the second call the three add up to
    // exactly 210, so there is no limit.
    expect(findLongestWidth([20, 100, 90], 150)).toBe(65);
    expect(findLongestWidth([20, 100, 90], 210)).toBe(Number.POSITIVE_INFINITY);
  });
});
