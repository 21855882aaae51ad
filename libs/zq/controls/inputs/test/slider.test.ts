/*
 * Checks sliders with one and two thumbs in a real browser, and the arithmetic of their scale on
 * its own. A case binds a slider to an observable, presses and moves by pointer events at parts of
 * the bar's length, and compares the observable with what the thumbs announce. The function that
 * sends these events is shared: each press sets it anew for its own bar, and it also ends a press
 * that a test left open. Several cases change the page in the middle of a press, since the user's
 * movement has to survive that.
 */
import ko from 'knockout';
import { afterEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import $ from 'zqs/zqjquery';
import 'zqs/zqslider';
import { bind, whenReady } from '../../../test/page';
import { SliderScale } from '../slider/slider-scale';

// The end moves up to the next full step counted from the minimum: from 0 by 3 a maximum of 10
// becomes 12. In floating point 0.28 / 0.01 is slightly more than 28, which must not add a 29th
// step.
it.each([
  [0, 10, 3, 12],
  [2, 7, 2, 8],
  [0, 0.28, 0.01, 0.28],
  [0, 100, 5, 100],
])('from %d to %d by %d ends at %d', (min, max, step, expected) => {
  expect(new SliderScale(min, max, step).max).toBe(expected);
});

// Rounds to the nearest step counted from the minimum, halves upwards: from 1 by 2 the stops are
// 1, 3, 5, so 4 becomes 5. The result must be exact as well, 0.3 and not 3 * 0.1 =
// 0.30000000000000004. Values beyond the scale go to its ends.
it.each([
  [0, 5, 7.4, 5],
  [0, 5, 7.5, 10],
  [1, 2, 4, 5],
  [-10, 4, -3, -2],
  [0, 0.1, 0.35, 0.3],
  [0, 0.1, 0.7999999999999999, 0.8],
  [0, 5, -1, 0],
  [0, 5, 1000, 100],
])('on a scale from %d by %d, %d is %d', (min, step, value, expected) => {
  expect(new SliderScale(min, 100, step).align(value)).toBe(expected);
});

const getThumbs = () => [...document.querySelectorAll<HTMLElement>('.zq-slider-thumb')];
const getNow = () => getThumbs().map((thumb) => Number(thumb.getAttribute('aria-valuenow')));

/**
 * Set by press and used afterwards to move or release. The empty start lets afterEach call it even
 * when nothing was pressed.
 */
let fire: (type: string, part: number) => void = () => {};
// Ends a press that a test left open, so that it cannot go on into the next test.
afterEach(() => fire('pointercancel', 0));

/** Presses the bar at a part of its length, or a thumb at a distance from its middle, and moves on along the bar. */
function press(part: number, to = part, { thumb, pointerType = 'mouse' }: PressOptions = {}): void {
  const bar = document.querySelector('.zq-slider-bar')!;
  // Measured once for each press, so later parts refer to the bar as it was when the press began.
  const { left, top, width } = bar.getBoundingClientRect();
  fire = (type, at) => {
    const clientX = left + at * width;
    const place = {
      clientX,
      clientY: top + 2,
      pointerType,
      isPrimary: true,
      bubbles: true,
      cancelable: true,
    };
    // Only the press itself hits the thumb or the bar. Moves and releases go to the document,
    // because a pointer may leave the bar while it is down.
    const target = type === 'pointerdown' ? (thumb ?? bar) : document;
    target.dispatchEvent(new PointerEvent(type, place));
  };
  fire('pointerdown', part);
  // Without a second place there is no move at all, as with a plain click or tap.
  if (to !== part) fire('pointermove', to);
}

interface PressOptions {
  thumb?: HTMLElement;
  pointerType?: string;
}

describe('a slider', () => {
  async function show(attributes = '') {
    // Two observables tell the committed value from the one that follows the pointer.
    const viewModel = { value: ko.observable<number | null>(30), moving: ko.observable<number | null>(null) };
    await bind(
      `<zq-slider value="{{value}}" transient-value="{{moving}}" step="10" ${attributes}></zq-slider>`,
      viewModel,
    );
    return { ...viewModel, element: document.querySelector('zq-slider')! };
  }

  it('takes a press on the bar at once, and where it is moved when the user lets go', async () => {
    const { value, moving } = await show();
    press(0.5, 0.82);
    // The press commits 50 at once. The move to 82 % rounds to 80 and shows only in the transient
    // value.
    expect([value(), moving()]).toEqual([50, 80]);
    // The page's 10 must not pull the thumb away while it is held. The release then puts 80 in its
    // place.
    value(10);
    await whenReady();
    expect([getNow(), moving(), document.activeElement]).toEqual([[80], 80, getThumbs()[0]]);
    fire('pointerup', 0.82);
    expect(value()).toBe(80);
  });

  it('moves with a thumb at the distance at which that was taken', async () => {
    const { value } = await show();
    const [thumb] = getThumbs();
    press(0.34, 0.34, { thumb });
    fire('pointermove', 0.341);
    fire('pointerup', 0.341);
    expect(value()).toBe(30);
    // The thumb stands at 30 and is taken at 34, so that distance of 4 is subtracted from each
    // place: 54 - 4 = 50.
    press(0.34, 0.54, { thumb });
    fire('pointerup', 0.54);
    expect(value()).toBe(50);
  });

  it('goes on being moved while the page changes its scale, as for a recording that grows', async () => {
    const { value, moving, element } = await show('max="100"');
    press(0.5, 0.8);
    const [thumb] = getThumbs();
    element.max = 200;
    await whenReady();
    // The thumb has to be the same element as before, since replacing it would lose the focus and
    // the press.
    expect([getThumbs()[0], document.activeElement, getNow(), moving()]).toEqual([thumb, thumb, [80], 80]);
    expect(thumb.getAttribute('aria-valuemax')).toBe('200');
    fire('pointermove', 0.75);
    // The move gave 0.75 * 200 = 150. The release cuts that to the new end, 120, and doesn't work
    // out the place again as 0.75 * 120 = 90.
    element.max = 120;
    fire('pointerup', 0.75);
    expect(value()).toBe(120);
  });

  it('lets a finger scroll, and takes its tap', async () => {
    const { value } = await show();
    press(0.9, 0.9, { pointerType: 'touch' });
    // The browser cancels a touch when it turns it into scrolling. A finger therefore commits only
    // on release, unlike the mouse, whose press counts at once.
    fire('pointercancel', 0.9);
    expect([value(), getNow()]).toEqual([30, [30]]);
    press(0.9, 0.9, { pointerType: 'touch' });
    fire('pointerup', 0.9);
    expect(value()).toBe(90);
  });

  it('counts from the other side when reading right to left', async () => {
    const { value } = await show();
    // Set after the slider was bound, so the direction has to be looked up at the time of the
    // press. The left edge is then the greatest number, and the right arrow key lowers it.
    document.dir = 'rtl';
    press(0);
    fire('pointerup', 0);
    expect(value()).toBe(100);
    await userEvent.keyboard('{ArrowRight}');
    expect(value()).toBe(90);
  });

  it('moves by the keys, unless it was locked meanwhile', async () => {
    const { value, moving, element } = await show();
    getThumbs()[0].focus();
    // Two presses without a release go from 30 to 50 in the transient value only. The letter must
    // not end or disturb that.
    await userEvent.keyboard('{ArrowRight>2}a');
    expect([value(), moving()]).toEqual([30, 50]);
    await userEvent.keyboard('{/ArrowRight}{ArrowLeft}');
    expect(value()).toBe(40);
    await userEvent.keyboard('{End}{PageDown}');
    expect(value()).toBe(90);
    await userEvent.keyboard('{ArrowLeft>}');
    value(20);
    // The key is still down when the slider is locked. Its release must not commit the pending
    // step over the page's 20.
    element.readonly = true;
    await whenReady();
    await userEvent.keyboard('{/ArrowLeft}');
    expect([value(), getNow(), getThumbs()[0].title]).toEqual([20, [20], 'read only']);
  });

  // By 10 from 0 a maximum of 35 is passed at 40, which can be reached and is valid. The message
  // names this end, not the 35.
  it('ends above a greatest number that no step meets, and tells of values beyond', async () => {
    const { value, element } = await show('max="35"');
    expect(getThumbs()[0].getAttribute('aria-valuemax')).toBe('40');
    getThumbs()[0].focus();
    await userEvent.keyboard('{End}');
    expect([value(), element.valid]).toEqual([40, 'valid']);
    value(50);
    await whenReady();
    expect([element.valid, element.textContent]).toEqual([
      'invalidShown',
      expect.stringContaining('between 0 and 40'),
    ]);
    element.max = 60;
    // Read without waiting: the new maximum has to clear the error and show the thumb at 50
    // immediately.
    expect([element.valid, getNow()]).toEqual(['valid', [50]]);
    expect(() => Reflect.set(element, 'step', 0)).toThrow('greater than 0');
  });

  it('follows an input of the browser that is bound to the same observable', async () => {
    const load = ko.observable<unknown>(30);
    const main = await bind(
      '<zq-slider value="{{load}}"></zq-slider><input type="number" data-bind="value: load">',
      { load },
    );
    const input = main.querySelector('input:last-child')!;
    await userEvent.fill(input, '70');
    // Goes back to the thumb, which stands before the input, so that the next key moves the
    // slider.
    await userEvent.tab({ shift: true });
    await whenReady();
    expect(getNow()).toEqual([70]);
    await userEvent.keyboard('{ArrowUp}');
    // Knockout's value binding writes text, so the observable holds "70". The step has to
    // calculate with a number, or 1 would be appended to give "701".
    expect(load()).toBe(71);
    await userEvent.clear(input);
    await userEvent.tab();
    await whenReady();
    // The emptied input writes an empty text, which shows as the least number.
    expect(getNow()).toEqual([0]);
  });

  it('is called by its label, and its number what the converter makes of it', async () => {
    const converter = new IntlNumberConverter({ style: 'unit', unit: 'byte' });
    await bind('<zq-slider label-hint="Size" value="20" converter="[[converter]]"></zq-slider>', {
      converter,
    });
    const [thumb] = getThumbs();
    const label = document.getElementById(thumb.getAttribute('aria-labelledby')!);
    expect([label?.textContent, thumb.getAttribute('aria-valuetext')]).toEqual(['Size', '20B']);
  });
});

describe('a range', () => {
  async function show(start: unknown, attributes = 'label-hint="Speed"') {
    const value = ko.observable(start);
    await bind(`<zq-range-slider value="{{value}}" ${attributes}></zq-range-slider>`, { value });
    return value;
  }

  it('keeps its two ends in their order', async () => {
    const value = await show({ start: 20, end: 60 });
    // 30 is nearer to the start at 20 than to the end at 60, so the start is taken. It cannot pass
    // the end and stops at 60.
    press(0.3, 0.9);
    fire('pointerup', 0.9);
    expect(value()).toEqual({ start: 60, end: 60 });
    press(0.2);
    fire('pointerup', 0.2);
    expect(value()).toEqual({ start: 20, end: 60 });
    press(0.8, 0.9);
    // The page moves the start while the user holds the end. The release must change only the end
    // and keep the new start of 40.
    value({ start: 40, end: 60 });
    await whenReady();
    fire('pointerup', 0.9);
    expect(value()).toEqual({ start: 40, end: 90 });
  });

  it('moves of two thumbs in one place the one that can go there', async () => {
    const value = await show({ start: 60, end: 60 });
    // The upper thumb is pressed, but moving down would put it below the lower one, so the start
    // moves to 30 instead.
    press(0.6, 0.3, { thumb: getThumbs()[1] });
    fire('pointerup', 0.3);
    expect(value()).toEqual({ start: 30, end: 60 });
    value({ start: 60, end: 60 });
    await whenReady();
    press(0.8);
    fire('pointerup', 0.8);
    expect(value()).toEqual({ start: 60, end: 80 });
  });

  it('is open at ends that are not set, and moves the upper thumb of two at the least number', async () => {
    const value = await show(null);
    expect(getNow()).toEqual([0, 100]);
    press(0.1);
    fire('pointerup', 0.1);
    // An open end is drawn at 100 but stays null when the other end moves, so that it isn't fixed
    // unasked.
    expect(value()).toEqual({ start: 10, end: null });
    value({ start: 0, end: 0 });
    await whenReady();
    press(0.5);
    // At 0 the lower thumb has nowhere to go but up, past the other, so the end is moved. The
    // press alone commits this; afterEach lets go.
    expect(value()).toEqual({ start: 0, end: 50 });
  });

  // Wherever the name comes from, each thumb has to add which end it is, or both would be
  // announced alike.
  it.each(['label-hint="Speed"', 'aria-label="Speed"', 'label-edge="none" label-hint="Speed"'])(
    'tells its thumbs apart with %s',
    async (attributes) => {
      await show(null, attributes);
      const names = getThumbs().map((thumb) => thumb.getAttribute('aria-label'));
      expect(names).toEqual(['Speed from', 'Speed to']);
    },
  );
});

// Value, maximum and the disabled state are read from the input's own attributes when the widget
// is made.
it('takes its start from an application’s own input', () => {
  document.body.innerHTML = '<input type="range" value="7" max="20" disabled>';
  ($('input') as unknown as { zqSlider(): void }).zqSlider();
  const [thumb] = getThumbs();
  expect([getNow(), thumb.ariaValueMax, thumb.ariaDisabled]).toEqual([[7], '20', 'true']);
});

it('gives an application’s own input back', () => {
  document.body.innerHTML = '<p><input style="width: 100px;"></p>';
  const input = $('input') as unknown as { zqSlider(...args: unknown[]): unknown };
  input.zqSlider({ value: [10, 20], type: 'range' });
  expect(getNow()).toEqual([10, 20]);
  // The input's width is handed on to the container, which takes its place in the layout.
  expect(document.querySelector<HTMLElement>('.zq-slider-container')?.style.width).toBe('100px');
  const bar = input.zqSlider('getNodeBySubId', { subId: 'zq-slider-bar-value' });
  expect(input.zqSlider('getSubIdByNode', bar)).toEqual({ subId: 'zq-slider-bar-value' });
  input.zqSlider('destroy');
  // Compares the whole markup, so no wrapper, class or changed style may be left behind.
  expect(document.body.innerHTML).toBe('<p><input style="width: 100px;"></p>');
});
