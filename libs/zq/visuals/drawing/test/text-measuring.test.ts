/*
 * Checks that the size computed for a text without drawing it agrees with the box that the browser
 * gives for a drawn one. It also covers the default font of a drawing, the search for the largest
 * font that fits a box, and the widest of several texts.
 */
import { describe, expect, it } from 'vitest';
import { Dimension } from '../geometry/rectangle';
import { createElement } from '../page/svg-elements';
import { CSSStyle } from '../style/css-style';
import { TextUtils } from '../text/text-utils';
import { makeContext } from './make-context';

const TEXT = 'Pressure in vessel 4';

describe('a text measured without drawing it', () => {
  // Some of these values are not valid CSS, such as "20 px" with a blank or the weight "semibold".
  // Measuring has to treat them as drawing does.
  it.each([
    [null],
    ['font-size: 1.5em; font-weight: bold'],
    ['font-size: 150%; font-style: italic'],
    ['font-size: 2rem; font-family: serif'],
    ['font-size: 11; font-variant: tabular-nums'],
    ['font-size: var(--zq-font-size-title); font-weight: var(--zq-font-weight-strong)'],
    ['font-family: inherit; font-weight: semibold; font-size: 20 px'],
  ])('is as large as when it is drawn, in the style %s', (source) => {
    const context = makeContext();
    const style = source ? new CSSStyle(source) : null;
    const drawn = createElement('text');
    drawn.textContent = TEXT;
    style?.applyStylesToElement(drawn);
    context.getStage().getElem().append(drawn);
    const { y, width, height } = drawn.getBBox();
    const measured = TextUtils.getTextStringDimensions(context, TEXT, style);
    expect(Math.abs(measured.w - width)).toBeLessThan(1);
    expect(Math.abs(measured.h - height)).toBeLessThan(1.5);
    expect(Math.abs(measured.y - y)).toBeLessThan(1.5);
  });

  it('takes the font of its drawing', () => {
    const context = makeContext();
    const before = TextUtils.getTextStringWidth(context, TEXT);
    context.setDefaultFontSize('28px');
    // A width remembered for the text without its font would give 1 here and not 2.
    expect(TextUtils.getTextStringWidth(context, TEXT) / before).toBeCloseTo(28 / 14, 1);
  });

  it('finds the largest font for a box', () => {
    const context = makeContext();
    const style = new CSSStyle('font-size: 12px');
    const find = (w: number, h: number) =>
      TextUtils.getOptimalFontSize(context, TEXT, style, new Dimension(w, h));
    // The size stays between 8px and 50px, and 8px is given even where it does not fit.
    expect(find(5000, 5000)).toBe('50px');
    expect(find(1, 1)).toBe('8px');
    const size = Number.parseFloat(find(200, 50));
    const measure = (fontSize: number) =>
      TextUtils.getTextStringWidth(context, TEXT, new CSSStyle({ fontSize }));
    expect(measure(size)).toBeLessThanOrEqual(200);
    expect(measure(size + 1)).toBeGreaterThan(200);
    expect(style.getFontSize()).toBe('12px');
  });

  it('is compared with others', () => {
    const context = makeContext();
    expect(TextUtils.getMaxTextStringWidth(context, [null, ''])).toBe(0);
    const [small, large] = [new CSSStyle('font-size: 5px'), new CSSStyle('font-size: 30px')];
    // Styles belong to the texts by their place, and widths are compared, not font sizes: the long
    // text at 5px beats the "b" at 30px.
    const width = TextUtils.getMaxTextStringWidth(context, ['a long text', 'b'], [small, large]);
    expect(width).toBe(TextUtils.getTextStringWidth(context, 'a long text', small));
  });
});
