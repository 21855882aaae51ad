import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { Color } from 'zqs/zqcolor';
import 'zqs/zqcolorspectrum';
import { bind } from '../../../test/page';

it('picks saturation and lightness by key, and the hue stays through grey', async () => {
  const value = ko.observable(new Color('hsl(200, 50%, 50%)'));
  const moving = ko.observable<Color>();
  await bind('<zq-color-spectrum value="{{value}}" transient-value="{{moving}}"></zq-color-spectrum>', {
    value,
    moving,
  });
  const thumb = document.querySelector<HTMLElement>('.zq-colorspectrum-thumb')!;
  const [hue, opacity] = document.querySelectorAll<HTMLElement>('.zq-slider-thumb');
  thumb.focus();

  await userEvent.keyboard('{ArrowLeft>}');
  expect(String(moving())).toBe('rgb(65, 149, 190)');
  expect(String(value())).toBe('rgb(64, 149, 191)');
  await userEvent.keyboard('{/ArrowLeft}');
  expect(String(value())).toBe('rgb(65, 149, 190)');

  await userEvent.keyboard('{Home}');
  expect(String(value())).toBe('rgb(255, 255, 255)');
  expect(hue.getAttribute('aria-valuenow')).toBe('200');

  value(new Color('rgba(255, 0, 0, 0.5)'));
  await expect
    .poll(() => [hue, opacity].map((part) => part.getAttribute('aria-valuenow')))
    .toEqual(['0', '0.5']);

  hue.focus();
  await userEvent.keyboard('{ArrowUp}');
  expect(String(value())).toBe('rgba(255, 4, 0, 0.5)');
});
