/*
 * Checks that the theme's colour variables contrast enough with what lies behind them. Each row of
 * the table names a foreground, the least ratio and its grounds, and each pair becomes two
 * luminances and then one ratio.
 */
import { expect, it } from 'vitest';
import { ThemeUtils } from 'zqs/zqthemeutils';

const GROUNDS = ['page', 'surface', 'surface-sunken', 'surface-hover', 'surface-pressed', 'accent-subtle'];
const SIGNALS = ['danger', 'warning', 'success', 'info'];

/** The relative luminance of a colour, as the accessibility guidelines define it. */
function getLuminance(name: string): number {
  const [color] = ThemeUtils.getCachedCSSVarValues([`--zq-color-${name}`]);
  // Expects `#rrggbb`: `#ff8000` is cut into ff, 80 and 00, so 255, 128 and 0 before the division.
  const [red, green, blue] = [1, 3, 5].map((start) => {
    const part = Number.parseInt(color.slice(start, start + 2), 16) / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function getContrast(name1: string, name2: string): number {
  // Sorted, the order of the names doesn't matter and the ratio is at least 1: black and white
  // give 1.05 / 0.05 = 21.
  const [dark, light] = [getLuminance(name1), getLuminance(name2)].sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

it.each([
  ...['text', 'text-secondary', 'accent'].map((color) => [color, 7, GROUNDS] as const),
  ...SIGNALS.map((color) => [color, 7, [...GROUNDS, `${color}-subtle`]] as const),
  ['text-inverse', 7, ['accent', 'accent-hover', 'accent-pressed', ...SIGNALS]],
  ['border-strong', 4.5, GROUNDS],
  ['focus', 4.5, GROUNDS],
] as const)('the colour %s has a contrast of %s on its grounds', (color, contrast, grounds) => {
  for (const ground of grounds) expect(getContrast(color, ground), ground).toBeGreaterThanOrEqual(contrast);
});
