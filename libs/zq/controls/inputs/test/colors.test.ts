/*
 * Checks the conversion of colours to rounded HSL text, the speed of a held key, and a colour
 * spectrum that is worked by keys, pointer and sliders in a real browser page. The spectrum tests
 * mostly begin with `show`, which binds the element to two observables: `value` for the colour
 * that is taken, and `moving` for the one under way. User input goes in through the parts that
 * `getPart` finds, and the results are read from the observables and the ARIA attributes.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { Color } from 'zqs/zqcolor';
import 'zqs/zqcolorspectrum';
import $ from 'zqs/zqjquery';
import { bind, switchLocale, whenReady } from '../../../test/page';
import { getRoundedHsl, toHslColor } from '../spectrum/hsl-color';
import { KeySpeed } from '../spectrum/key-speed';

it.each([
  ['rgb(51, 102, 153)', 'hsl(210, 50%, 40%)'],
  ['rgb(128, 128, 128)', 'hsl(0, 0%, 50.2%)'],
  ['rgba(0, 0, 255, 0.5)', 'hsla(240, 100%, 50%,0.5)'],
])('%s is %s', (color, expected) => {
  expect(getRoundedHsl(toHslColor(new Color(color)))).toBe(expected);
});

it('lets a held key go faster after many presses, or after a while', () => {
  const speed = new KeySpeed();
  // Presses `count` times at one moment and gives only the last speed.
  const press = (count: number, now = 0) => Array.from({ length: count }, () => speed.press(now)).at(-1);
  expect([press(25), press(1)]).toEqual([1, 3]);
  speed.end();
  // Time counts from the first press after `end`: at 1400 the speed is still 1, one later it is 3.
  expect([press(1), press(1, 1400), press(1, 1401)]).toEqual([1, 1, 3]);
  speed.end();
  expect(press(1, 1500)).toBe(1);
});

describe('a colour spectrum', () => {
  // The default start is rgb(64, 149, 191), which later tests expect where nothing was changed.
  async function show(start = new Color({ h: 200, s: 50, l: 50 })) {
    const value = ko.observable(start);
    const moving = ko.observable<Color>();
    await bind(
      '<zq-color-spectrum value="{{value}}" transient-value="{{moving}}" label-hint="Colour"></zq-color-spectrum>',
      { value, moving },
    );
    const element = document.querySelector('zq-color-spectrum')!;
    const getPart = (subId: string) => element.getNodeBySubId({ subId }) as HTMLElement;
    const getSliders = () =>
      ['hue', 'opacity'].map((name) =>
        Number(getPart(`zq-${name}-slider-thumb`).getAttribute('aria-valuenow')),
      );
    return { value, moving, element, getPart, getSliders };
  }

  it('moves its thumb by key, and takes the colour when the key is let go', async () => {
    const { value, moving, getPart } = await show();
    const thumb = getPart('zq-spectrum-thumb');
    // The share of saturation that one pixel of width stands for, since an arrow key moves the
    // thumb by a pixel.
    const pixel = 100 / getPart('zq-spectrum').clientWidth;
    thumb.focus();
    // Presses the key twice and leaves it down, so that only the transient value may have moved.
    await userEvent.keyboard('{ArrowLeft>2}');
    const expected = String(new Color({ h: 200, s: 50 - 2 * pixel, l: 50 }));
    expect([String(moving()), String(value())]).toEqual([expected, 'rgb(64, 149, 191)']);
    await userEvent.keyboard('{/ArrowLeft}');
    expect(String(value())).toBe(expected);
    await userEvent.keyboard('{End}');
    expect(String(value())).toBe('rgb(0, 0, 0)');
    expect(thumb.getAttribute('aria-valuetext')).toBe(
      'Hue 200°, saturation 100%, lightness 0%, opacity 100%',
    );
  });

  it('speaks of all parts of a colour in the same digits', async () => {
    await switchLocale('ar-EG');
    const { getPart } = await show();
    const text = getPart('zq-spectrum-thumb').getAttribute('aria-valuetext');
    // `\p{Nd}` finds digits of any script, so a part written in other digits than these fails the
    // comparison.
    expect(text!.match(/\p{Nd}+/gu)).toEqual(['200', '50', '50', '100']);
  });

  it('keeps its hue where the user picks a grey, and takes that of a colour from outside', async () => {
    const { value, getPart, getSliders } = await show();
    const area = getPart('zq-spectrum');
    const { left, top, height } = area.getBoundingClientRect();
    // One pixel from the left edge the colour is almost grey, yet red and blue still differ.
    await userEvent.click(area, { position: { x: 1, y: height / 2 } });
    expect([new Set([value().getRed(), value().getBlue()].map(Math.round)).size, getSliders()]).toEqual([
      2,
      [200, 1],
    ]);
    // Exactly on the left edge saturation is 0, and the colour alone no longer tells the hue.
    const press = { clientX: left, clientY: top + height / 2, isPrimary: true, bubbles: true };
    area.dispatchEvent(new PointerEvent('pointerdown', press));
    document.dispatchEvent(new PointerEvent('pointerup', press));
    expect([String(value()), getSliders()]).toEqual(['rgb(128, 128, 128)', [200, 1]]);
    // The area is painted with the pure hue: 200 degrees at full saturation gives a green of 170.
    expect(area.style.backgroundColor).toBe('rgb(0, 170, 255)');
    value(new Color('rgba(100, 100, 100, 0.5)'));
    await whenReady();
    expect(getSliders()).toEqual([0, 0.5]);
  });

  it('changes hue and opacity by its sliders', async () => {
    const { value, element, getPart } = await show(new Color('rgba(255, 0, 0, 0.5)'));
    const hear = vi.fn();
    element.addEventListener('zqoptionchange', hear);
    getPart('zq-hue-slider-thumb').focus();
    await userEvent.keyboard('{ArrowUp}');
    getPart('zq-opacity-slider-thumb').focus();
    await userEvent.keyboard('{End}');
    // One degree of hue adds 255 / 60 to green, which rounds to 4. The alpha is gone because End
    // made the colour opaque.
    expect([String(value()), hear.mock.calls]).toEqual(['rgb(255, 4, 0)', []]);
    const bar = getPart('zq-opacity-slider-bar');
    expect(element.getSubIdByNode(bar)).toEqual({ subId: 'zq-opacity-slider-bar' });
  });

  it('takes its name from the label of a plain element', () => {
    document.body.innerHTML = '<label for="paint">Paint</label><div id="paint"></div>';
    ($('#paint') as unknown as { zqColorSpectrum(): void }).zqColorSpectrum();
    const thumb = document.querySelector('.zq-colorspectrum-thumb')!;
    const label = document.getElementById(thumb.getAttribute('aria-labelledby')!);
    expect(label?.textContent).toBe('Paint');
  });

  it('takes nothing while it is disabled', async () => {
    const { value, element, getPart } = await show();
    element.disabled = true;
    await userEvent.click(getPart('zq-spectrum'));
    await userEvent.click(getPart('zq-hue-slider-bar'), { position: { x: 8, y: 1 } });
    expect([String(value()), element.querySelector('[tabindex="0"]')]).toEqual(['rgb(64, 149, 191)', null]);
  });
});
