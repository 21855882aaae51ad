/*
 * Checks how a shape shows that it is hovered or selected: its own stroke becomes the outer ring,
 * and a copy of it, held as its first child, carries the inner one. The shape is put on the stage
 * of a fresh context before its states are switched, and then ring widths, attributes, classes or
 * computed styles are read. The last tests look at rectangles, whose written geometry depends on
 * the stroke, and at hollow shapes, whose outline must outlast the rings.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { Matrix } from '../geometry/matrix';
import { SolidFill } from '../paint/solid-fill';
import { Stroke } from '../paint/stroke';
import type { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { Circle } from '../shapes/circle';
import { Rect } from '../shapes/rect';
import type { Shape } from '../shapes/shape';
import { SimpleMarker } from '../shapes/simple-marker';
import { makeContext } from './make-context';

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

/**
 * Gives undefined while no state is shown, since the copy goes away with the rings.
 */
const getCopy = (shape: Shape) => shape.getChildAt(0) as Shape | undefined;
const makeStroke = (width: number) => new Stroke('black', 1, width);
/** The widths of the shape's own ring and of that of its copy. */
const getRings = (shape: Shape) => [shape.getStroke()?.getWidth(), getCopy(shape)?.getStroke()?.getWidth()];

describe('rings around a shape', () => {
  it('tell whether it is hovered, selected or both, and leave it as it was', () => {
    const shape = add(new SimpleMarker(context, 'square', 20, 20, 10, 10));
    shape.setMatrix(new Matrix().rotate(0.5).translate(50, 50));
    shape.setDataColor('#0a6aa1');
    shape.setSolidFill('#0a6aa1');
    shape.setSolidStroke('white', 1, 2);
    // A deep copy, as the live element changes with the steps. isEqualNode compares attributes and
    // children, so anything left over would fail the test.
    const before = stage.getElem().cloneNode(true);
    const steps = [
      () => shape.showHoverEffect(),
      () => shape.setSelected(true),
      () => shape.hideHoverEffect(),
      () => shape.setSelected(false),
    ];
    // Running a step twice must change nothing more: a second call that took the ring for the
    // shape's own stroke would lose the width of 2 that has to come back. Selection wins while
    // both states are on, so hiding the hover effect leaves 4.5 and 1.5.
    const rings = steps.map((step) => {
      step();
      step();
      return getRings(shape);
    });
    expect(rings).toEqual([
      [3.5, 1],
      [4.5, 1.5],
      [4.5, 1.5],
      [2, undefined],
    ]);
    expect(stage.getElem().isEqualNode(before)).toBe(true);
  });

  it('follow a marker that is moved, grows or changes its colour', () => {
    const shape = add(new SimpleMarker(context, 'circle', 20, 20, 10, 10));
    shape.setDataColor('red');
    shape.setSelected(true);
    shape.setCx(40).setWidth(30).setHeight(30);
    shape.setSolidFill('blue');
    const copy = getCopy(shape) as Shape;
    expect(shape.getNumChildren()).toBe(1);
    expect(copy.getDimensions(stage)).toEqual(shape.getDimensions(stage));
    expect(copy.getFill()).toEqual(new SolidFill('blue'));
    expect(copy.getStroke()?.getWidth()).toBe(1.5);
  });

  it.each([
    { kind: 'rectangle', make: () => new Rect(context, 0, 0, 10, 10).setStrokeAlignment('outer'), name: 'x' },
    { kind: 'circle', make: () => new Circle(context, 5, 5, 5), name: 'cx' },
  ])('follow a $kind', ({ make, name }) => {
    const shape = add<Rect | Circle>(make());
    shape.setSelected(true);
    if (shape instanceof Rect) shape.setX(30);
    else shape.setCx(30);
    expect(getCopy(shape)?.getElem().getAttribute(name)).toBe('30');
  });

  it('for both states at once are derived from those for one', () => {
    const shape = add(new Circle(context, 5, 5, 5));
    // The first stroke is for the copy, the second for the shape. With both states on, the inner
    // width is the 1 of hovering, but the outer one is 4, neither its 3 nor the 4.5 of selection.
    shape.setHoverStroke(makeStroke(1), makeStroke(3)).setSelectedStroke(makeStroke(1.5), makeStroke(4.5));
    shape.setSelected(true);
    shape.showHoverEffect();
    expect(getRings(shape)).toEqual([4, 1]);
  });

  it('take the place of a stroke in the inline style, which comes back after them', () => {
    const shape = add(new Circle(context, 5, 5, 5));
    shape.setStyle({ stroke: 'red', strokeWidth: 9, opacity: 0.5 });
    shape.setSelectedStroke(makeStroke(1), makeStroke(4)).setHoverStroke(makeStroke(2), makeStroke(3));
    // An inline style beats the stroke attributes of an SVG element, so the computed width is what
    // tells which ring is really drawn.
    const getStyles = () =>
      [shape, getCopy(shape)].map((drawn) => drawn && getComputedStyle(drawn.getElem()).strokeWidth);
    shape.setSelected(true);
    expect([getStyles(), shape.getStyle()]).toEqual([['4px', '1px'], 'opacity: 0.5;']);
    // New data give it again.
    shape.setStyle({ strokeWidth: '7px' });
    shape.showHoverEffect();
    expect(getStyles()).toEqual(['5px', '2px']);
    // The inline width stays away until both states have ended. What returns is the 7px set in the
    // meantime, not the first style with its 9.
    shape.setSelected(false);
    shape.hideHoverEffect();
    expect([getStyles(), shape.getStyle()]).toEqual([['7px', undefined], 'stroke-width: 7px;']);
  });

  it('are left to the theme where it knows the shape', () => {
    const shape = add(new Circle(context, 5, 5, 5));
    shape.setClassName('bar zq-lumo-default-border-color');
    shape.setFeedbackClassName('bar');
    shape.setSolidStroke('white');
    shape.setSelected(true);
    // Here class names tell the states, and the stroke keeps its own white. The copy is named
    // after the feedback class.
    expect(shape.getClassName()).toBe('bar zq-lumo-default-border-color zq-selected');
    expect([...(getCopy(shape)?.getElem().classList ?? [])]).toEqual(['bar-inner-shape', 'zq-selected']);
    expect(shape.getStroke()?.getColor()).toBe('white');
    shape.showHoverEffect();
    shape.setSelected(false);
    expect([...(getCopy(shape)?.getElem().classList ?? [])]).toEqual(['bar-inner-shape', 'zq-hover']);
  });
});

describe('a rectangle', () => {
  it.each([
    { alignment: 'outer', written: '8 8 104 54', drawn: [6, 6, 108, 58] },
    { alignment: 'inner', written: '12 12 96 46', drawn: [10, 10, 100, 50] },
    { alignment: 'center', written: '10 10 100 50', drawn: [8, 8, 104, 54] },
  ] as const)('keeps its geometry with its stroke at the $alignment', ({ alignment, written, drawn }) => {
    // A stroke is drawn half on either side of the written edge. With a width of 4 on the outer
    // side, x is written as 10 - 2 = 8 and the width as 100 + 4 = 104, so the drawn box starts at
    // 6 and is 108 wide. getX still gives 10.
    const rect = add(new Rect(context, 10, 10, 100, 50).setStrokeAlignment(alignment));
    rect.setStroke(makeStroke(4));
    const element = rect.getElem();
    expect(['x', 'y', 'width', 'height'].map((name) => element.getAttribute(name)).join(' ')).toBe(written);
    expect(rect.getX()).toBe(10);
    const { x, y, w, h } = rect.getDimensionsWithStroke();
    expect([x, y, w, h]).toEqual(drawn);
  });

  it('lets the outer ring lie around the inner one', () => {
    const rect = add(new Rect(context, 10, 10, 100, 50).setStrokeAlignment('outer'));
    rect.setSelectedStroke(makeStroke(1), makeStroke(3));
    rect.setSelected(true);
    // The inner ring of 1 covers 9 to 10, with its middle at 9.5. The outer one of 3 lies next to
    // it from 6 to 9, with its middle at 7.5.
    expect(rect.getElem().getAttribute('x')).toBe('7.5');
    expect(getCopy(rect)?.getElem().getAttribute('x')).toBe('9.5');
    rect.setSelected(false);
    expect(rect.getElem().getAttribute('x')).toBe('10');
  });
});

it('a hollow shape is an outline in the colour of its fill', () => {
  const shape = add(new Circle(context, 5, 5, 5));
  shape.setSolidFill('red', 0.5);
  const fill = shape.getFill();
  // Without a colour the outline takes colour and opacity from the fill. The next call turns the
  // effect off and has to restore both fill and stroke.
  shape.setHollow(null, 2);
  expect(shape.getFill()).toBe(SolidFill.invisibleFill());
  expect(shape.getStroke()).toEqual(new Stroke('red', 0.5, 2));
  shape.setHollow();
  expect([shape.getFill(), shape.getStroke()]).toEqual([fill, null]);
});

it('a hollow shape keeps its outline whenever it is hovered or selected', () => {
  const shape = add(new SimpleMarker(context, 'circle', 20, 20, 10, 10));
  shape.setDataColor('red');
  shape.setSolidFill('red');
  const outline = new Stroke('red', 1, 1);
  shape.showHoverEffect();
  shape.hideHoverEffect();
  shape.setHollow();
  shape.showHoverEffect();
  shape.hideHoverEffect();
  expect(shape.getStroke()).toEqual(outline);
  shape.setSelected(true);
  // While the shape is selected, this call makes it solid again and the next one hollow. The ring
  // must not be taken for its stroke, or an outline 4.5 wide would return.
  shape.setHollow();
  expect(getRings(shape)).toEqual([4.5, 1.5]);
  shape.setHollow();
  shape.setSelected(false);
  expect(shape.getStroke()).toEqual(outline);
  shape.setSelectedStroke(null, null);
  shape.setSelected(true);
  expect(shape.getStroke()).toEqual(outline);
});
