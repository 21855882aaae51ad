/*
 * Checks where ready-made animations put shapes at the start, on the way and at the end, and how a
 * change of data is turned into animations. The tests use real shapes in a fresh context and read
 * their position, scale and alpha back. Frames run on a faked clock that each test gets anew, so
 * after play() nothing moves on until pass() advances it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { BaseAnimation } from '../animation/base-animation';
import { BlackBoxAnimationHandler } from '../animation/black-box-animation';
import { AnimFadeIn, AnimMoveBy, AnimScaleFadeIn, AnimScaleTo } from '../animation/canned-animations';
import { ParallelPlayable } from '../animation/composite-playables';
import { type AnimatedItem, DataAnimationHandler } from '../animation/data-animation';
import { AnimPopIn } from '../animation/pop-in';
import { Point } from '../geometry/point';
import { Rectangle } from '../geometry/rectangle';
import { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';
import { makeContext } from './make-context';

let context: LumoContext;

beforeEach(() => {
  context = makeContext();
  vi.useFakeTimers({ toFake: ['performance', 'requestAnimationFrame', 'cancelAnimationFrame'] });
});

afterEach(() => {
  vi.useRealTimers();
});

function addShapes(count: number): Rect[] {
  return Array.from({ length: count }, () => {
    const shape = new Rect(context, 0, 0, 40, 40);
    context.getStage().addChild(shape);
    return shape;
  });
}

/**
 * Goes two frames of 16 ms beyond the time asked for, so that the frame that reaches the end has
 * run: pass(1) advances 1032 ms, and even pass(0) lets frames run.
 */
function pass(seconds: number): void {
  vi.advanceTimersByTime(seconds * 1000 + 32);
}

const getX = (shape: Rect) => shape.getTranslateX();

describe('canned animations', () => {
  it('go on with the last value for more objects', () => {
    const shapes = addShapes(3);
    // Four objects, one of them null, share two distances: the third shape takes the last one
    // again, 20, and the null does no harm.
    new AnimMoveBy(context, [...shapes, null], [new Point(10, 0), new Point(20, 0)], 1).play();
    new AnimScaleTo(context, shapes, new Point(2, 3), 1).play();
    pass(1);
    expect(shapes.map(getX)).toEqual([10, 20, 20]);
    expect([shapes[2].getScaleX(), shapes[2].getScaleY()]).toEqual([2, 3]);
  });

  it('keep objects invisible until they fade in, and show them when they are interrupted', () => {
    const [shape] = addShapes(1);
    const together = new ParallelPlayable(context, new AnimFadeIn(context, shape, 1));
    const onEnd = vi.fn();
    together.setOnEnd(onEnd);
    together.play();
    expect(shape.getAlpha()).toBe(0);
    // stop(true) jumps to the end state instead of leaving the shape invisible, and reports the
    // end at once. The two seconds below outlast the animation and must not report it again.
    together.stop(true);
    expect(shape.getAlpha()).toBe(1);
    expect(onEnd).toHaveBeenCalledOnce();
    pass(2);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it('let objects grow out of a box', () => {
    const [shape] = addShapes(1);
    shape.setTranslate(7, 8);
    const matrix = shape.getMatrix();
    const bounds = new Rectangle(0, 0, 100, 100);
    const animation = new AnimScaleFadeIn(context, shape, bounds, BaseAnimation.DIR_C, 0.5, 1);
    animation.play();
    // At half size the shape is 20 wide, so centred in the box of 100 it starts at (100 - 20) / 2
    // = 40, not near its own 7.
    expect([shape.getScaleX(), getX(shape), shape.getAlpha()]).toEqual([0.5, 40, 0]);
    pass(1);
    // toBe asks for the very matrix object from before, so one with equal numbers would not do.
    expect(shape.getMatrix()).toBe(matrix);
    expect(shape.getAlpha()).toBe(1);
  });

  it('let objects pop up about their centres, in their place among the others', () => {
    const stage = context.getStage();
    const [, shape] = addShapes(3);
    shape.setTranslate(100, 50);
    new AnimPopIn(context, shape, true, 1).play();
    const getCenter = () => {
      const { left, top, width, height } = shape.getElem().getBoundingClientRect();
      return [left + width / 2, top + height / 2].map(Math.round);
    };
    // A shape of 40 at (100, 50) has its centre at (120, 70), and the container adds 20 and 10 on
    // the page. The centre must hold while the scale changes, hence the same numbers midway.
    expect(getCenter()).toEqual([20 + 120, 10 + 70]);
    expect(stage.getNumChildren()).toBe(3);
    pass(0.5);
    expect(getCenter()).toEqual([20 + 120, 10 + 70]);
    pass(1);
    expect(stage.getChildIndex(shape)).toBe(1);
    expect([getX(shape), shape.getTranslateY()]).toEqual([100, 50]);
  });

  it('place an object close to a side of a box', () => {
    const [object, bounds] = [new Rectangle(0, 0, 20, 10), new Rectangle(0, 0, 100, 50)];
    const align = (direction: string) => BaseAnimation.GetAlignCompassPoint(object, bounds, direction);
    expect(align(BaseAnimation.DIR_SE)).toEqual(new Point(80, 40));
    expect(align(BaseAnimation.DIR_N)).toEqual(new Point(40, 0));
    expect(align('unknown')).toEqual(new Point(40, 20));
  });
});

describe('animations by name', () => {
  const { SLIDE_TO_LEFT, SLIDE_TO_RIGHT, ZOOM, ALPHA_FADE } = BlackBoxAnimationHandler;
  const bounds = new Rectangle(0, 0, 200, 100);

  it('slide a drawing in, and the old one out', () => {
    const [old, shape] = addShapes(2);
    shape.setTranslateX(10);
    BlackBoxAnimationHandler.getInAnimation(context, SLIDE_TO_LEFT, [[shape]], bounds, 1)?.play();
    // The way in is one width of the bounds, counted from the resting place: 10 + 200 = 210. If
    // there were no animation, play() would be skipped and the shape would still be at 10.
    expect(getX(shape)).toBe(210);
    pass(1);
    expect(getX(shape)).toBe(10);
    BlackBoxAnimationHandler.getCombinedAnimation(context, SLIDE_TO_RIGHT, old, shape, bounds, 1)?.play();
    // Both travel 200 to the right: the new drawing from 10 - 200 = -190, the old one from 0.
    expect([old, shape].map(getX)).toEqual([0, -190]);
    pass(1);
    expect([old, shape].map(getX)).toEqual([200, 10]);
  });

  // The last number is the time when all is over, later than the duration of 1 that is passed. For
  // 1.3 the checks fall at 1.232 and 1.364 seconds, just before and just after it.
  it.each([
    [ZOOM, 1, 1.3],
    [ALPHA_FADE, 0, 1.5],
  ])('put one drawing in the place of another by %s', (type, oldAlpha, end) => {
    const [old, shape] = addShapes(2);
    const animation = BlackBoxAnimationHandler.getCombinedAnimation(context, type, old, shape, bounds, 1);
    animation?.play();
    pass(end - 0.1);
    expect(shape.getAlpha()).toBeGreaterThan(0.5);
    expect(shape.getAlpha()).toBeLessThan(1);
    pass(0.1);
    expect([old.getAlpha(), shape.getAlpha()]).toEqual([oldAlpha, 1]);
  });

  it('are only those that it knows', () => {
    expect(BlackBoxAnimationHandler.isSupported('auto')).toBe(false);
    expect(BlackBoxAnimationHandler.getInAnimation(context, 'auto', addShapes(1), bounds)).toBeNull();
  });
});

describe('animating changed data', () => {
  function makeItems(log: string[], ...ids: unknown[]): AnimatedItem[] {
    return ids.map((id) => ({
      getId: () => id,
      animateUpdate: (_, old) => log.push(`update ${JSON.stringify(old.getId())}`),
      animateDelete: () => log.push(`delete ${id}`),
      animateInsert: () => log.push(`insert ${id}`),
    }));
  }

  it('finds what stays by its id', () => {
    const log: string[] = [];
    const handler = new DataAnimationHandler(context, new Container(context));
    const old = makeItems(log, 'a', 0, ['x', 1], '', 0);
    // The old items come first, in their order, each deleted or updated, and the insertions
    // follow. Ids that are lists match by content, both old items with id 0 update the one new
    // item, and the null is skipped.
    handler.constructAnimation([...old, null], makeItems(log, ['x', 1], 0, 'c', ''));
    expect(log).toEqual([
      'delete a',
      'update 0',
      'update ["x",1]',
      'delete ',
      'update 0',
      'insert c',
      'insert ',
    ]);
  });

  it('does nothing out of sight', () => {
    const log: string[] = [];
    context.getContainer().style.top = '-5000px';
    const handler = new DataAnimationHandler(context, new Container(context));
    handler.constructAnimation(makeItems(log, 1), makeItems(log, 2));
    // No item is asked to animate, yet the animation still ends when played, so whoever waits for
    // its end can go on.
    expect(log).toEqual([]);
    const onEnd = vi.fn();
    const animation = handler.getAnimation();
    animation.setOnEnd(onEnd);
    animation.play();
    pass(0);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it.each([
    [false, 3],
    [true, 2.5],
  ])('plays the phases, overlapping: %s', (overlap, end) => {
    const [first, second] = addShapes(2);
    const handler = new DataAnimationHandler(context, new Container(context));
    // Phase 1 stays empty and takes no time, so one phase after the other lasts 1 + 2 = 3 seconds.
    // With overlap they share half a second, which leaves 2.5.
    handler.add(new AnimFadeIn(context, second, 2), 2);
    handler.add(new AnimFadeIn(context, first, 1), 0);
    expect(handler.getNumPlayables()).toBe(2);
    const onEnd = vi.fn();
    const animation = handler.getAnimation(overlap);
    animation.setOnEnd(onEnd);
    animation.play();
    pass(end - 0.2);
    expect(onEnd).not.toHaveBeenCalled();
    pass(0.3);
    expect(onEnd).toHaveBeenCalledOnce();
  });
});
