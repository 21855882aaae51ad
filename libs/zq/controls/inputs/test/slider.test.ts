import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import $ from 'zqs/zqjquery';
import 'zqs/zqslider';
import { bind, whenReady } from '../../../test/page';
import { SliderScale } from '../slider/slider-scale';

it.each([
  [0, 10, 3, 12],
  [2, 7, 2, 8],
  [0, 0.28, 0.01, 0.28],
  [0, 100, 5, 100],
])('from %d to %d by %d ends at %d', (min, max, step, expected) => {
  expect(new SliderScale(min, max, step).max).toBe(expected);
});

it.each([
  [0, 5, 7.4, 5],
  [0, 5, 7.5, 10],
  [-10, 4, -3, -2],
  [0, 0.1, 0.7999999999999999, 0.8],
  [0, 5, -1, 0],
  [0, 5, 1000, 100],
])('on a scale from %d by %d, %d is %d', (min, step, value, expected) => {
  expect(new SliderScale(min, 100, step).align(value)).toBe(expected);
});

const getThumbs = () => [...document.querySelectorAll<HTMLElement>('.zq-slider-thumb')];

/** Presses the bar at a part of its length, and moves to another. */
function press(from: number, to = from): void {
  const bar = document.querySelector('.zq-slider-bar')!;
  const { left, top, width } = bar.getBoundingClientRect();
  const fire = (type: string, part: number) => {
    const options = {
      bubbles: true,
      clientX: left + part * width,
      clientY: top + 2,
      pointerId: 1,
      button: 0,
    };
    (type === 'pointerdown' ? bar : bar.parentElement!).dispatchEvent(new PointerEvent(type, options));
  };
  // The browser only captures pointers that it knows.
  bar.parentElement!.setPointerCapture = () => {};
  fire('pointerdown', from);
  fire('pointermove', to);
  release = () => fire('pointerup', to);
}

let release: () => void;

describe('a slider', () => {
  async function show(attributes = '') {
    const viewModel = { value: ko.observable<number | null>(30), moving: ko.observable<number | null>(null) };
    await bind(
      `<zq-slider value="{{value}}" transient-value="{{moving}}" step="10" ${attributes}></zq-slider>`,
      viewModel,
    );
    return { ...viewModel, element: document.querySelector('zq-slider')! };
  }

  it('follows the pointer, and gives its value when the user lets go', async () => {
    const { value, moving } = await show();
    press(0.5, 0.82);
    expect([value(), moving()]).toEqual([30, 80]);
    value(10);
    await whenReady();
    expect(getThumbs()[0].getAttribute('aria-valuenow')).toBe('80');
    release();
    expect(value()).toBe(80);
  });

  it('counts from the other side when reading right to left', async () => {
    const { value } = await show();
    document.dir = 'rtl';
    press(0);
    release();
    document.dir = '';
    expect(value()).toBe(100);
  });

  it('moves by the keys, unless it was locked meanwhile', async () => {
    const { value, element } = await show();
    getThumbs()[0].focus();
    await userEvent.keyboard('{ArrowRight}{ArrowUp}{ArrowLeft}');
    expect(value()).toBe(40);
    await userEvent.keyboard('{End}{PageDown}');
    expect(value()).toBe(0);
    await userEvent.keyboard('{ArrowRight>}');
    value(80);
    element.readonly = true;
    await whenReady();
    await userEvent.keyboard('{/ArrowRight}');
    expect(value()).toBe(80);
    expect(getThumbs()[0].getAttribute('aria-valuenow')).toBe('80');
  });
});

it('keeps the two ends of a range in their order', async () => {
  const value = ko.observable({ start: 20, end: 60 });
  await bind('<zq-range-slider value="{{value}}" aria-label="Speed"></zq-range-slider>', { value });
  press(0.3, 0.9);
  release();
  expect(value()).toEqual({ start: 60, end: 60 });
  press(0.2);
  release();
  expect(value()).toEqual({ start: 20, end: 60 });
  expect(getThumbs().map((thumb) => thumb.getAttribute('aria-label'))).toEqual(['Speed from', 'Speed to']);
});

it('gives an application’s own input back', () => {
  document.body.innerHTML = '<p><input></p>';
  const input = $('input') as unknown as { zqSlider(...args: unknown[]): unknown };
  input.zqSlider({ value: [10, 20], type: 'range' });
  expect(getThumbs().map((thumb) => thumb.getAttribute('aria-valuenow'))).toEqual(['10', '20']);
  expect(() => input.zqSlider('option', 'step', 0)).toThrow();
  input.zqSlider('destroy');
  expect(document.body.innerHTML).toBe('<p><input></p>');
});
