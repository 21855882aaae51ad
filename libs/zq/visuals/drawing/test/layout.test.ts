/*
 * Checks the arithmetic behind placing parts, sizing bubbles and finding out whether pixels are
 * already covered. Placing a part also shrinks the rectangle passed in, so successive calls stack
 * parts into what is left. The pixel maps add up opacity and can be nested, with coarse blocks
 * handing on to finer maps.
 */
import { describe, expect, it } from 'vitest';
import { Rectangle } from '../geometry/rectangle';
import { LayoutUtils } from '../layout/layout-utils';
import { PixelMap } from '../layout/pixel-map';
import { Rect } from '../shapes/rect';
import { makeContext } from './make-context';

describe('placing parts', () => {
  // On top, a 30 by 20 part is centred at (100 - 30) / 2 = 35 and takes 20 plus the gap of 5 from
  // the height, leaving 55 from y = 25. An unknown side changes nothing.
  it.each([
    ['top', [35, 0], [0, 25, 100, 55]],
    ['bottom', [35, 60], [0, 0, 100, 55]],
    ['start', [0, 30], [35, 0, 65, 80]],
    ['end', [70, 30], [0, 0, 65, 80]],
    ['elsewhere', [0, 0], [0, 0, 100, 80]],
  ])('at the %s', (side, [x, y], space) => {
    const part = new Rect(makeContext(), 0, 0, 30, 20);
    const left = new Rectangle(0, 0, 100, 80);
    LayoutUtils.position(left, side as 'top', part, 30, 20, 5);
    expect([part.getTranslateX(), part.getTranslateY()]).toEqual([x, y]);
    expect(left).toEqual(Rectangle.create(space));
  });

  it('follows the reading direction, and takes no gap for what has no area', () => {
    const context = makeContext();
    context.setReadingDirection('rtl');
    const part = new Rect(context, 0, 0, 0, 20);
    const space = new Rectangle(0, 0, 100, 80);
    // From right to left, the start is the right edge, x = 100. A part of no width must not cost
    // the gap of 5 either, so the space keeps its full width.
    LayoutUtils.position(space, 'start', part, 0, 20, 5);
    expect(part.getTranslateX()).toBe(100);
    expect(space.w).toBe(100);
    LayoutUtils.align(space, 'end', part, 30);
    expect(part.getX()).toBe(0);
  });
});

// A value of 0 gets no bubble rather than the smallest. With a narrow range the sizes do not fill
// their limits: 20 is twice 10, and 37.61 / 26.59 is the root of 2, so the area doubles. When all
// values are equal, the size is the geometric mean, the root of 4 * 9 = 6.
it.each([
  [0, 1, 100, 10, 20, 0],
  [1, 1, 100, 10, 20, 10],
  [100, 1, 100, 10, 20, 20],
  [10, 10, 20, 10, 100, 26.59],
  [20, 10, 20, 10, 100, 37.61],
  [7, 7, 7, 4, 9, 6],
  [7, 7, 7, 5, 5, 5],
])('a bubble of %d between %d and %d', (value, minValue, maxValue, minSize, maxSize, size) => {
  expect(LayoutUtils.getBubbleSize(value, minValue, maxValue, minSize, maxSize)).toBeCloseTo(size, 2);
});

describe('covered pixels', () => {
  it('are covered once enough lies over them', () => {
    const map = new PixelMap();
    map.obscure(3, 3, 3, 3, 0.5);
    expect(map.isObscured(3, 3, 3, 3)).toBe(false);
    // Corners are inclusive, so the first call covered a single pixel. That one now has 0.5 + 0.5
    // = 1, its neighbours only 0.5, and one such pixel is enough to make the larger area count as
    // uncovered.
    map.obscure(3, 3, 4, 4, 0.5);
    expect(map.isObscured(3, 3, 3, 3)).toBe(true);
    expect(map.isObscured(3, 3, 4, 4)).toBe(false);
  });

  it('cover blocks, also far from the origin', () => {
    const inner = new PixelMap();
    const map = new PixelMap(10, new PixelMap(2, inner));
    map.obscure(1995, -5, 2014, 1, 1);
    expect(map.isObscured(1995, 0, 2014, 1)).toBe(true);
    expect(map.isObscured(1995, 0, 2015, 1)).toBe(false);
    map.obscure(2000, 0, 2009, 9, 1);
    // With the finest map forced to say no, the answer can only come from the blocks of the
    // coarser maps, which the call above filled completely.
    inner.isObscured = () => false;
    expect(map.isObscured(2000, 0, 2009, 9)).toBe(true);
  });
});
