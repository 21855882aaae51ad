/*
 * Drives animators, composites of playables and repeating timers through faked time, and checks
 * positions, end callbacks and leftover timers. A fresh context and rectangle come before the
 * clock is faked, and the real clock returns after each test. Most tests build a move of the
 * shared rectangle to x = 100 or a plain wait, hook a mock to its end, play it, and step the clock
 * on by hand. Stopping counts as an end too, so several tests count ends rather than just look for
 * one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Animator } from '../animation/animator';
import { CustomAnimation } from '../animation/canned-animations';
import { ParallelPlayable, SequentialPlayable } from '../animation/composite-playables';
import { Easing } from '../animation/easing';
import { Playable } from '../animation/playable';
import { LumoScheduler } from '../animation/scheduler';
import { LumoTimer } from '../animation/timer';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';
import { makeContext } from './make-context';

let context: LumoContext;
let shape: Rect;

beforeEach(() => {
  context = makeContext();
  shape = new Rect(context, 0, 0, 10, 10);
  // Faking `performance` along with the frames keeps the measured time in step with the advanced
  // one. What is not listed, such as `Date`, stays real.
  vi.useFakeTimers({
    toFake: ['performance', 'setTimeout', 'clearTimeout', 'requestAnimationFrame', 'cancelAnimationFrame'],
  });
});

afterEach(() => {
  vi.useRealTimers();
});

/** Moves the shape to x = 100. */
function makeMove(duration?: number, delay?: number, easing = Easing.linear): Animator {
  const animator = new Animator(context, duration, delay, easing);
  // The getter and setter are handed over unbound, and the getter also serves to look the property
  // up again, as the test of `getDestVal` does.
  animator.addProp(Animator.TYPE_NUMBER, shape, shape.getTranslateX, shape.setTranslateX, 100);
  return animator;
}

function listenToEnd(playable: Playable) {
  const onEnd = vi.fn();
  Playable.appendOnEnd(playable, onEnd);
  return onEnd;
}

/** Runs to a time after the start, and the frame that follows it. */
function pass(seconds: number): void {
  // The 16 ms are kept by the clock, so they add up: `pass(0.4)` and `pass(0.6)` together move it
  // by 1032 ms.
  vi.advanceTimersByTime(seconds * 1000 + 16);
}

describe('an animator', () => {
  it('starts from the state in which it finds the object, after its delay', () => {
    const animator = makeMove(1, 0.5);
    const onEnd = listenToEnd(animator);
    animator.play();
    // Set during the delay, so that a start value read too early, at `play`, would show up as 0
    // instead of 50.
    shape.setTranslateX(50);
    pass(0.4);
    expect(shape.getTranslateX()).toBe(50);
    pass(0.6);
    // At 1032 ms the move is about 0.53 s past its delay: 50 + 0.53 * 50 is near 77. Starting from
    // 0 would give only about 53.
    expect(shape.getTranslateX()).toBeGreaterThan(70);
    expect(shape.getTranslateX()).toBeLessThan(80);
    expect(onEnd).not.toHaveBeenCalled();
    pass(0.6);
    expect(shape.getTranslateX()).toBe(100);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it('asks for no more frames when nothing is left to move', () => {
    makeMove(0).play();
    pass(0.6);
    const frames = LumoScheduler._frameCount;
    pass(1);
    expect(LumoScheduler._frameCount).toBe(frames);
    // Fake frames count as timers too, so 0 means that no frame is pending either.
    expect(vi.getTimerCount()).toBe(0);
  });

  it('reaches its end exactly, although its curve shoots over it', () => {
    makeMove(1, 0, Easing.backOut).play(true);
    pass(0.7);
    expect(shape.getTranslateX()).toBeGreaterThan(100);
    pass(1);
    expect(shape.getTranslateX()).toBe(100);
  });

  // The last column is the expected place and also picks the first stop's argument: 100 asks for
  // the jump to the end, 0 for none.
  it.each([
    ['before it starts', false, 100],
    ['before it starts, without a jump', false, 0],
    ['on its way', true, 100],
  ])('ends once when it is stopped %s', (_, immediate, x) => {
    const animator = makeMove(1);
    const onEnd = listenToEnd(animator);
    animator.play(immediate);
    animator.stop(x === 100);
    // A second stop must neither call the listener again nor move the shape, which the row that
    // expects 0 would reveal.
    animator.stop(true);
    pass(2);
    expect(shape.getTranslateX()).toBe(x);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it('goes on where it was stopped', () => {
    const animator = makeMove(1);
    const onEnd = listenToEnd(animator);
    animator.play(true);
    pass(0.5);
    animator.stop();
    pass(5);
    animator.play(true);
    pass(0.1);
    // About 52 was reached before the stop, and 0.116 s more gives roughly 63. Had the 5 s of
    // pause counted, it would be 100 already.
    expect(shape.getTranslateX()).toBeLessThan(70);
    pass(0.5);
    expect(shape.getTranslateX()).toBe(100);
    // Once for the stop and once for the real end.
    expect(onEnd).toHaveBeenCalledTimes(2);
  });

  it('may start others and stop them when it ends', () => {
    const [first, second, third] = [makeMove(0.1), makeMove(5), makeMove(0.2)];
    const onThirdEnd = listenToEnd(third);
    Playable.appendOnEnd(first, () => {
      // `second` would run for 5 s, so a frame still pending after the half second would mean that
      // this stop had no effect.
      second.stop();
      third.play(true);
    });
    first.play(true);
    second.play(true);
    pass(0.5);
    expect(onThirdEnd).toHaveBeenCalledOnce();
    expect(vi.getTimerCount()).toBe(0);
  });

  it('leaves the others alone when it fails', () => {
    // Replaced by a mock so that the error can be counted here instead of being reported as
    // uncaught.
    const report = vi.spyOn(window, 'reportError').mockImplementation(() => {});
    const broken = makeMove(1);
    broken.addProp(
      Animator.TYPE_NUMBER,
      {},
      () => 0,
      () => {
        throw new Error('broken');
      },
      1,
    );
    const ends = [listenToEnd(broken), listenToEnd(makeMove(0.1))];
    const other = makeMove(0.1);
    ends[1] = listenToEnd(other);
    broken.play(true);
    other.play(true);
    pass(0.5);
    // The broken one lasts 1 s but only about half of that has passed, so it is the failure that
    // ends it.
    for (const onEnd of ends) expect(onEnd).toHaveBeenCalledOnce();
    expect(report).toHaveBeenCalledOnce();
    report.mockRestore();
  });

  it('tells where a property ends', () => {
    const animator = makeMove();
    expect(animator.getDestVal(shape, shape.getTranslateX)).toBe(100);
    expect(animator.getDestVal(shape, shape.getTranslateY)).toBeUndefined();
  });
});

describe('callbacks', () => {
  it('run in the order in which they were added', () => {
    const calls: string[] = [];
    const animator = makeMove();
    animator.setOnEnd(() => calls.push('set'));
    for (const name of ['f', 'g']) Playable.appendOnEnd(animator, () => calls.push(name));
    animator.setOnInit(() => calls.push('init'));
    Playable.prependOnInit(animator, () => calls.push('before init'));
    // This one is not played, so its callback must stay out of the list.
    Playable.prependOnInit(new ParallelPlayable(context), () => calls.push('never'));
    animator.play(true);
    // No time passes before the check: the end callbacks must have run by the time `stop` returns.
    animator.stop();
    expect(calls).toEqual(['before init', 'init', 'set', 'f', 'g']);
  });
});

describe('several playables', () => {
  // Changes nothing and just takes up time, which is enough to test order and durations.
  const wait = (seconds: number) => new CustomAnimation(context, null, seconds);

  it('end together with the last of them', () => {
    const children = [wait(0.5), wait(1), wait(2)];
    // The `null` among the children must be tolerated, and the longest child gives the duration.
    const together = new ParallelPlayable(context, null, ...children);
    const onEnd = listenToEnd(together);
    expect(together.getDuration()).toBe(2);
    together.play();
    pass(1.9);
    expect(onEnd).not.toHaveBeenCalled();
    pass(0.2);
    expect(onEnd).toHaveBeenCalledOnce();
    together.play();
    pass(0.1);
    // Played again after its end, it ends within 116 ms rather than after another 2 s.
    expect(onEnd).toHaveBeenCalledTimes(2);
  });

  it('play one after the other', () => {
    const [first, second] = [wait(0.5), wait(1)];
    const ends = [listenToEnd(first), listenToEnd(second)];
    const sequence = new SequentialPlayable(context, [first, second]);
    const onEnd = listenToEnd(sequence);
    expect(sequence.getDuration()).toBe(1.5);
    sequence.play(true);
    pass(0.6);
    // At 616 ms the first wait of 0.5 s is over and the second, which ends at 1.5 s, is still
    // running.
    expect(ends.map((end) => end.mock.calls.length)).toEqual([1, 0]);
    pass(1);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it('all come to their ends when a sequence is stopped', () => {
    const [first, second, third] = [makeMove(1), wait(1), makeMove(1)];
    // Only the third child moves y, so a 7 proves that the stop also reaches children whose turn
    // had not come.
    third.addProp(Animator.TYPE_NUMBER, shape, shape.getTranslateY, shape.setTranslateY, 7);
    const sequence = new SequentialPlayable(context, first, second, third);
    const onEnd = listenToEnd(sequence);
    sequence.play(true);
    sequence.stop(true);
    expect([shape.getTranslateX(), shape.getTranslateY()]).toEqual([100, 7]);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it.each([ParallelPlayable, SequentialPlayable])('are none: %o ends with the next frame', (Composite) => {
    const empty = new Composite(context, []);
    const onEnd = listenToEnd(empty);
    empty.play(true);
    // The end must not come from within `play` itself, so that a listener added right after it is
    // still told.
    expect(onEnd).not.toHaveBeenCalled();
    pass(0);
    expect(onEnd).toHaveBeenCalledOnce();
    empty.play();
    empty.stop();
    pass(1);
    // One more than before: the stop ends it, and the frame after it must not do so a second time.
    expect(onEnd).toHaveBeenCalledTimes(2);
  });
});

describe('a timer', () => {
  it('calls as often as it was told, and again when it is started again', () => {
    const callback = vi.fn();
    const timer = new LumoTimer(context, 250, callback, shape, 2);
    timer.start();
    vi.advanceTimersByTime(200);
    timer.reset();
    timer.start();
    // 449 ms after the first start but 249 after the second, so a call here would mean that
    // `reset` had kept the earlier 200 ms.
    vi.advanceTimersByTime(249);
    expect(callback).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1000);
    // Due at 250 and 500 ms after the start; the rest of the second must bring no third call.
    expect(callback).toHaveBeenCalledTimes(2);
    expect(callback.mock.contexts[0]).toBe(shape);
    expect(timer.isRunning()).toBe(false);
    timer.start();
    vi.advanceTimersByTime(1000);
    expect(callback).toHaveBeenCalledTimes(4);
  });

  it('goes on until it is stopped, also by whom it calls', () => {
    // `calls` is declared below, which works because the callback first runs when the clock
    // advances. Without a count the timer would have time for about 100 calls.
    const timer: LumoTimer = new LumoTimer(context, 10, () => ++calls === 5 && timer.stop());
    let calls = 0;
    timer.start();
    vi.advanceTimersByTime(1000);
    expect(calls).toBe(5);
  });
});
