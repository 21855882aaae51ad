/*
 * Checks how circular meters, bars and ratings turn values into shapes and pointer positions or
 * keys into values. Tables run the pure helpers on plain numbers, while the component tests send
 * synthetic pointer events to the slider element at places computed from its measured box. Two
 * callbacks are followed: onInput for a value while it is being changed, onCommit for the one that
 * is saved at the end. Several tests never pass the new value back, so the component has to cope
 * with an owner that is slow or refuses.
 */
import { useState } from 'preact/hooks';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/theme/brevin.css';
import { getCircleSection, getClipPath, getPolygonCoord } from '../meters/circle';
import { getValue as getCircleValue, getThresholdsBuffer } from '../meters/circle-geometry';
import { getComponentSize, getRefLinesInfo } from '../meters/meter-bar';
import { MeterCircle } from '../meters/meter-circle';
import { getValue as getRating, getRatingAriaProps, RatingGauge } from '../meters/rating-gauge';
import { findThreshold, getLumoThresholdColor, getTrackColor } from '../meters/thresholds';
import { show, showAgain } from './fixtures';

/**
 * Ascending, with max included in its band: 30 is still in the first, 30.5 in the second, and 101
 * in none.
 */
const thresholds = [{ max: 30, accessibleLabel: 'low' }, { max: 70, color: 'danger' }, { max: 100 }];
const lineSize = 'var(--zq-c-PRIVATE-DO-NOT-USE-meter-bar-refline-size)';
const trackSize = 'var(--zq-c-PRIVATE-DO-NOT-USE-meter-bar-md-size)';
const danger = 'var(--zq-c-PRIVATE-DO-NOT-USE-lumo-threshold-danger)';
/**
 * Without arguments there are no reference lines; an explicit undefined makes one line that has no
 * position.
 */
const getBarSize = (...positions: ('start' | 'end' | undefined)[]) =>
  getComponentSize(getRefLinesInfo(positions.map((position) => ({ value: 1, position }))), 'md');

/**
 * A rating that starts at 100 and is 200 wide, so each of five stars takes 40 pixels. The pointer
 * at 190 is 2.25 stars in and rounds up to 3, or to 2.5 in half steps. At 110 it is only a quarter
 * into the first star and gives 0. Read from the right, 130 is 4.25 stars in and gives 5.
 */
const row = { current: { x: 100, width: 200 } };

// Angles count anticlockwise from the right-hand side, so 90 is the top, while coordinates are
// parts of the box with y going down. Left to right, a section runs clockwise from its start: from
// 90 over 90 degrees it goes top, upper right corner, right, then to the centre. In the top half
// the box ends at the centre line, so the centre lies at 50% 100%.
it.each([
  ['a corner', getPolygonCoord(45, 'full'), { x: 1, y: 0 }],
  ['a negative angle', getPolygonCoord(-90, 'full'), { x: 0.5, y: 1 }],
  ['the upper half', getCircleSection(180, 180, false), 'top'],
  ['the lower half of other readers', getCircleSection(180, 180, true), 'bottom'],
  ['more than a half', getCircleSection(180, 200, false), 'full'],
  ['a quarter', getClipPath(90, 90, false, 'full'), 'polygon(50% 0%, 100% 0%, 100% 50%, 50% 50%)'],
  ['the same for other readers', getClipPath(0, 90, true, 'full'), getClipPath(90, 90, false, 'full')],
  ['a quarter of a half', getClipPath(180, 90, false, 'top'), 'polygon(0% 100%, 0% 0%, 50% 0%, 50% 100%)'],
  ['nothing', getClipPath(90, 0, false, 'full'), 'polygon(50% 0%, 50% 0%, 50% 50%)'],
  ['no extent at all', getClipPath(90, Number.NaN, false, 'full'), getClipPath(90, 0, false, 'full')],
  ['no gap', getThresholdsBuffer(0, 360, true, false, false), { startOffset: 0, extentOffset: 0 }],
  [
    'bands',
    [-5, 30, 30.5, 100, 101].map((v) => findThreshold(v, thresholds)?.max),
    [30, 30, 70, 100, undefined],
  ],
  ['a track', getTrackColor('track', thresholds[1], 'red'), danger],
  ['a track without a colour', getTrackColor('track', thresholds[2], 'red'), 'red'],
  ['any colour', getLumoThresholdColor('#ff0000'), '#ff0000'],
  ['a bar', getBarSize(), trackSize],
  ['a bar with a line', getBarSize(undefined), lineSize],
  ['a bar with two', getBarSize('start', 'end'), `calc((2 * ${lineSize}) - ${trackSize})`],
  ['stars', [110, 130, 190, 300].map((x) => getRating(x, 5, 1, row, false)), [0, 1, 3, 5]],
  ['stars of other readers', getRating(130, 5, 1, row, true), 5],
  ['half stars', getRating(190, 5, 0.5, row, false), 2.5],
  ['stars that nobody has measured', getRating(190, 5, 1, { current: null }, false), -1],
])('tells %s', (_, result, expected) => {
  expect(result).toEqual(expected);
});

it('cuts out a whole ring at every value', () => {
  for (let value = 0; value <= 100; value++) {
    const corners = getClipPath(90, value * 3.6, false, 'full').split(',').length;
    // The path has its start, a point at each further multiple of 45 degrees, its end and the
    // centre. A value of 30 covers 108 degrees: 90, 45, 0 and -18 plus the centre make 5, as does
    // ceil(2.4) + 2. At 0 start and end coincide, but three points remain.
    expect(corners).toBe(Math.max(3, Math.ceil((value * 3.6) / 45) + 2));
  }
});

it.each([
  // Range, start, extent, right to left; then the pointer's angle and the value there.
  [0, 100, 90, 360, false, { 0: 25, 270: 50, 180: 75 }],
  [20, 120, 90, 360, false, { 0: 45, 270: 70, 180: 95 }],
  [0, 90, 90, 270, true, { 180: 30, 270: 60, 45: undefined }],
  [10, 20, 180, 180, false, { 90: 15, 270: undefined }],
])('finds the values from %d to %d from %d degrees on', (min, max, start, extent, isRtl, values) => {
  // The centre is at 80, 90, from which the pointer below is placed 40 pixels away.
  const box = { current: new DOMRect(30, 40, 100, 100) };
  for (const [angle, value] of Object.entries(values)) {
    const turn = (Number(angle) * Math.PI) / 180;
    // Subtracts the sine because y grows downwards on the screen. In the first row, angle 0 is a
    // quarter turn clockwise from the start at 90, which gives 25 of 100. In the third, 45 lies
    // 315 degrees along an arc of 270, so there is no value.
    const pointer = { clientX: 80 + 40 * Math.cos(turn), clientY: 90 - 40 * Math.sin(turn) };
    expect(getCircleValue(pointer, min, max, 1, box, start, extent, 'full', isRtl), angle).toBe(value);
  }
});

it('is turned by pointer and keys, but not by a finger that scrolls', async () => {
  const [onInput, onCommit] = [vi.fn(), vi.fn()];
  const meter = (
    <MeterCircle value={1} max={5} step={0.1} onInput={onInput} onCommit={onCommit} datatip={null} />
  );
  const host = show(meter);
  const element = host.querySelector<HTMLElement>('[role="slider"]')!;
  // Points at the right edge at half height, a quarter of the way round: 1.25 of 5, which the step
  // of 0.1 turns into 1.3.
  const point = (type: string, button = 0) => {
    const { right, top, height } = element.getBoundingClientRect();
    const place = { clientX: right - 3, clientY: top + height / 2, pointerId: 1, bubbles: true, button };
    // The browser throws when a pointer is captured that isn't really active, and a synthetic
    // event makes none active.
    element.setPointerCapture = () => {};
    element.dispatchEvent(new PointerEvent(type, place));
  };
  // The press reports 1.3, the move to the same place nothing, and the cancel takes it back to 1.
  // The last move comes without a press and is ignored.
  for (const type of ['pointerdown', 'pointermove', 'pointercancel', 'pointermove']) point(type);
  expect(onInput.mock.calls).toEqual([[{ value: 1.3 }], [{ value: 1 }]]);
  // Neither a menu nor what is dropped there turns it.
  for (const type of ['pointerdown', 'pointerup']) point(type, 2);
  expect(onInput).toHaveBeenCalledTimes(2);
  expect(onCommit).not.toHaveBeenCalled();
  // Each press counts, since the owner may have changed the value in between.
  for (const type of ['pointerdown', 'pointerup', 'pointerdown', 'pointerup']) point(type);
  expect(onInput).toHaveBeenCalledTimes(4);
  expect(onCommit).toHaveBeenLastCalledWith({ value: 1.3 });

  element.focus();
  // Two key presses and one release: 1, 1.1, 1.2, saved on release. Plain addition would give
  // 1.2000000000000002, so the result must be rounded to the step.
  await userEvent.keyboard('{ArrowRight>2/}');
  expect(onCommit).toHaveBeenLastCalledWith({ value: 1.2 });
  showAgain(host, meter, { direction: 'rtl' });
  await userEvent.keyboard('{ArrowRight}');
  // Right to left, the same key lowers the value. It starts again from 1, as the owner never took
  // over 1.2.
  expect(onCommit).toHaveBeenLastCalledWith({ value: 0.9 });
});

describe('whoever leaves a rating', () => {
  const onCommit = vi.fn();
  let stars: HTMLElement;

  beforeEach(() => {
    onCommit.mockReset();
    // Its owner waits for the server, and gives no new value meanwhile.
    stars = show(<RatingGauge value={3} onCommit={onCommit} />).querySelector<HTMLElement>(
      '[role="slider"]',
    )!;
  });

  // Aims at the middle of a star: for the fourth that is 3.5 fifths of the width, well away from
  // its neighbours.
  const press = (type: string, star: number) => {
    const { left, width } = stars.getBoundingClientRect();
    stars.setPointerCapture = () => {};
    stars.dispatchEvent(
      new PointerEvent(type, { clientX: left + (width * (star - 0.5)) / 5, bubbles: true }),
    );
  };

  it.each<[string, () => unknown, number[]]>([
    ['has only gone past', () => {}, []],
    ['has chosen a star', () => ['pointerdown', 'pointerup'].map((type) => press(type, 4)), [4]],
    ['still presses one', () => press('pointerdown', 4), [4]],
    ['has only scrolled there', () => ['pointerdown', 'pointercancel'].map((type) => press(type, 4)), []],
    ['has pressed a key', () => userEvent.keyboard('{ArrowRight}'), [4]],
    ['still holds one', () => userEvent.keyboard('{ArrowRight>}'), [4]],
  ])('and %s, saves no other value', async (_, enter, saved) => {
    stars.focus();
    await enter();
    // Leaving must save a press or key that is still held, but not save again what the release has
    // already saved.
    stars.blur();
    // The key comes up only after the focus has gone, and this late release must not save a second
    // time.
    await userEvent.keyboard('{/ArrowRight}');
    expect(onCommit.mock.calls.map(([{ value }]) => value)).toEqual(saved);
  });
});

it('saves what a meter shows of a press that ended beside its track, once that is left', async () => {
  const onCommit = vi.fn();
  function Owner() {
    const [value, setValue] = useState(1);
    // An upper half circle that runs from left to right, so its lower right end stands for 5.
    const props = { value, max: 5, startAngle: 180, angleExtent: 180 };
    return <MeterCircle {...props} onInput={(detail) => setValue(detail.value)} onCommit={onCommit} />;
  }
  const element = show(<Owner />).querySelector<HTMLElement>('[role="slider"]')!;
  const { right, bottom } = element.getBoundingClientRect();
  element.setPointerCapture = () => {};
  // A finger that drags gives no focus.
  for (const [type, below] of [
    ['pointerdown', -1],
    ['pointerup', 9],
  ] as const) {
    element.dispatchEvent(
      new PointerEvent(type, { clientX: right - 3, clientY: bottom + below, bubbles: true }),
    );
  }
  // The release 9 pixels below the box hits no value and saves nothing, yet the meter goes on
  // showing the 5 of the press.
  await expect.poll(() => element.ariaValueNow).toBe('5');
  expect(onCommit).not.toHaveBeenCalled();
  // blur does nothing to an element without focus, so the save that follows also shows that the
  // meter took the focus itself when pressed.
  element.blur();
  expect(onCommit.mock.calls).toEqual([[{ value: 5 }]]);
  element.focus();
  element.blur();
  expect(onCommit).toHaveBeenCalledOnce();
});

it('shows the value of a rating that can’t be changed any more, wherever the pointer is', async () => {
  const host = show(<RatingGauge value={4} />);
  const countFilled = () => host.querySelectorAll('path[class*="_selected"]:first-child').length;
  // The second star previews a rating of 2. The pointer stays there, so only the switch to
  // read-only can bring back the 4.
  await userEvent.hover(host.querySelectorAll('svg')[1]);
  await expect.poll(countFilled).toBe(2);
  showAgain(host, <RatingGauge value={4} isReadonly />);
  await expect.poll(countFilled).toBe(4);
});

it('takes no value from a mouse that passes by, after a press during which it couldn’t be changed', () => {
  const onInput = vi.fn();
  const host = show(<RatingGauge value={2} onInput={onInput} />);
  const stars = host.querySelector<HTMLElement>('[role="slider"]')!;
  const { left, right } = stars.getBoundingClientRect();
  stars.setPointerCapture = () => {};
  const point = (type: string, clientX: number) =>
    stars.dispatchEvent(new PointerEvent(type, { clientX, bubbles: true }));
  point('pointerdown', right - 1);
  // The press is still on when the rating becomes read-only, and it is released before that ends.
  // If the release went unnoticed, the later move would count as dragging and report another
  // value.
  showAgain(host, <RatingGauge value={5} onInput={onInput} isReadonly />);
  point('pointerup', right - 1);
  showAgain(host, <RatingGauge value={5} onInput={onInput} />);
  point('pointermove', left + 1);
  expect(onInput.mock.calls).toEqual([[{ value: 5 }]]);
});

it('tells screen readers what a rating means', () => {
  const base = { value: 3, max: 5, tooltip: 'Last shift', thresholds: [{ max: 5, accessibleLabel: 'good' }] };
  const fixed = getRatingAriaProps({ ...base, isReadonly: true });
  expect(fixed).toMatchObject({
    'aria-valuetext': '3 good',
    'aria-label': 'Last shift',
    'aria-readonly': true,
  });
  // Disabled wins over read-only, and the tooltip no longer serves as a label.
  const disabled = getRatingAriaProps({ ...base, isReadonly: true, isDisabled: true });
  expect(disabled).toMatchObject({
    'aria-label': undefined,
    'aria-readonly': undefined,
    'aria-disabled': true,
  });
});

it.each([
  ['ltr', '70% 0% 0%'],
  ['rtl', '0% 0% 70%'],
])('fills a part of a star (%s)', (direction, insets) => {
  const host = show(<RatingGauge value={0.3} max={1} />, { direction });
  const [, filled] = host.querySelectorAll<HTMLElement>('[style*="clip-path"]');
  // An inset lists top, right, bottom, left. A value of 0.3 hides 70% on the side where the star
  // ends: the right, or the left when read right to left.
  expect(filled.style.clipPath).toBe(`inset(0% ${insets})`);
});
