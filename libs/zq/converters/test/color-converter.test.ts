/*
 * Checks how the colour converter writes colours in its notations, reads CSS-like texts and
 * rejects the rest. Writing and reading are tested against fixed texts, so that rounding, clamping
 * and shortening show up as exact differences.
 */
import { expect, test } from 'vitest';
import { Color } from 'zqs/zqcolor';
import { ColorConverter, type ColorFormat } from 'zqs/zqconverter-color';
import { ConverterError } from 'zqs/zqvalidation-error';

function write(color: Color, format?: ColorFormat): string {
  return new ColorConverter({ format }).format(color);
}

// The short hex form needs equal digits in each pair: #112233 becomes #123, but #808080 stays
// long. Both hex forms drop the alpha value.
test.each([
  ['rgb(255, 0, 0)', 'hsl(0, 100%, 50%)', 'hsv(0, 100%, 100%)', '#ff0000', '#f00'],
  ['rgb(128, 128, 128)', 'hsl(0, 0%, 50%)', 'hsv(0, 0%, 50%)', '#808080', '#808080'],
  ['rgb(0, 128, 255)', 'hsl(210, 100%, 50%)', 'hsv(210, 100%, 100%)', '#0080ff', '#0080ff'],
  ['rgb(17, 34, 51)', 'hsl(210, 50%, 13%)', 'hsv(210, 67%, 20%)', '#112233', '#123'],
  ['rgba(255, 0, 0, 0.5)', 'hsla(0, 100%, 50%, 0.5)', 'hsva(0, 100%, 100%, 0.5)', '#ff0000', '#f00'],
])('writes %s in each notation', (rgb, hsl, hsv, hex, hex3) => {
  const color = new Color(rgb);
  const written = (['rgb', 'hsl', 'hsv', 'hex', 'hex3'] as const).map((format) => write(color, format));
  expect(written).toEqual([rgb, hsl, hsv, hex, hex3]);
  expect(write(color)).toBe(rgb);
});

// Results are whole channels: half of 255 is 127.5 and gives 128. Values beyond their range are
// clamped, so 200% acts as 100% and an alpha of 5 as 1, which leaves plain rgb.
test.each([
  ['#0080ff', 'rgb(0, 128, 255)'],
  [' rebeccapurple ', 'rgb(102, 51, 153)'],
  ['hsl(210, 100%, 50%)', 'rgb(0, 128, 255)'],
  ['hsv(210, 100%, 50%)', 'rgb(0, 64, 128)'],
  ['hsva(120, 50%, 100%, 0)', 'rgba(128, 255, 128, 0)'],
  ['hsva(0, 0%, 200%, 5)', 'rgb(255, 255, 255)'],
  ['rgb(0 0 0 / 30%)', 'rgba(0, 0, 0, 0.3)'],
])('reads %s', (text, rgb) => {
  expect(String(new ColorConverter().parse(text))).toBe(rgb);
});

test('explains what is no colour', () => {
  const converter = new ColorConverter();
  expect(converter.parse('')).toBeNull();
  // Blanks are an error here, unlike the empty text. The keyword and the variable are valid in CSS
  // but name no colour by themselves.
  for (const text of ['  ', 'redish', '#12', 'inherit', 'var(--color)', 'hsv(1.2.3, 0%, 0%)']) {
    expect(() => converter.parse(text), text).toThrow(ConverterError);
  }
});

test('refuses a notation that it does not know', () => {
  expect(() => write(Color.BLACK, 'toString' as ColorFormat)).toThrow('Invalid color format: "toString"');
});

test('keeps the precision of a colour given by its hue', () => {
  const color = new Color({ h: 210, s: 33.3, l: 66.6, a: 0.4 });
  expect(write(color, 'hsl')).toBe('hsla(210, 33%, 67%, 0.4)');
  // Blue is the strongest channel: (0.666 + 0.334 × 0.333) × 255 is about 198.2. The rounded 33%
  // and 67% would give about 198.6 and fail.
  expect(color.getBlue()).toBeCloseTo(198.2, 1);
  expect(color.isEqual(new Color({ h: 210, s: 33.3, l: 66.6 }))).toBe(false);
  expect(new Color('black').isEqual(Color.BLACK)).toBe(true);
});
