/*
 * Checks how CSSStyle reads declarations from text or from a record, takes shorthands apart, and
 * merges one style with another. In the reading and shorthand cases a new style is built and asked
 * at once; the merging cases share two styles, so they change only clones of them. getStyle is
 * asked by hyphenated names, whichever spelling was put in.
 */
import { describe, expect, it } from 'vitest';
import { CSSStyle } from '../style/css-style';

const get = (style: CSSStyle, ...names: string[]) => names.map((name) => style.getStyle(name));

describe('reading a style', () => {
  it('knows semicolons that end nothing', () => {
    const url = "url(data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg'/>)";
    // Semicolons in the brackets of url() and between quotes belong to the value. The doubled one
    // ends an empty declaration, broken has no colon and the 5 has no name; none of these may harm
    // the quotes that come after them.
    const style = new CSSStyle(`background-image: ${url}; color : red ;; broken; : 5; quotes: "a;b"`);
    expect(get(style, 'background-image', 'color', 'broken', 'quotes')).toEqual([url, 'red', null, '"a;b"']);
  });

  it('takes records with names of either spelling', () => {
    const style = new CSSStyle({ borderTopColor: 'red', 'font-weight': 600, color: null });
    expect(get(style, 'border-top-color', 'font-weight', 'color')).toEqual(['red', '600', null]);
    expect(
      CSSStyle.cssStringToObject(CSSStyle.cssObjectToString({ fontSize: '12px', color: 'red' })),
    ).toEqual({
      fontSize: '12px',
      color: 'red',
    });
  });

  it.each([
    ['medium', '16px'],
    [14, '14px'],
    ['1.2em', '1.2em'],
    ['var(--zq-font-size-title)', '1.25rem'],
    ['inherit', CSSStyle.DEFAULT_FONT_SIZE],
  ])('gives the font size %s', (size, expected) => {
    expect(new CSSStyle({ fontSize: size }).getFontSize()).toBe(expected);
  });
});

describe('shorthands', () => {
  it.each([
    ['1px solid rgb(185, 185, 180)', '1px', 'rgb(185,185,180)'],
    ['dashed teal thick', '5px', 'teal'],
    ['2px none', '2px', 'red'],
    ['none', '0', 'red'],
  ])('the border "%s"', (border, width, color) => {
    // The red set first shows what a shorthand without a colour leaves alone. The words may come
    // in another order, and thick becomes 5px; none alone gives the width 0, but 2px none keeps
    // its 2px.
    const style = new CSSStyle(`border-color: red; border: ${border}`);
    expect(get(style, 'border-width', 'border-color')).toEqual([width, color]);
  });

  it('a border of one side', () => {
    const style = new CSSStyle('border-left: 3px solid #123456');
    expect(get(style, 'border-left-width', 'border-left-color')).toEqual(['3px', '#123456']);
    expect(style.getBorderWidth()).toBe(3);
  });

  it.each([
    ['5px', [5, 5, 5, 5]],
    ['2px  4px', [2, 4, 2, 4]],
    ['1px 2px 3px', [1, 2, 3, 2]],
    ['1px 2px 3px 4px', [1, 2, 3, 4]],
    ['1px 2px 3px 4px 5px', [9, 9, 9, 9]],
  ])('the padding "%s"', (padding, sides) => {
    // The 9px set first must survive a shorthand of five values, which is dropped whole. Of three
    // values the second serves right and left: 1px 2px 3px gives 1, 2, 3, 2.
    const style = new CSSStyle(`padding: 9px; padding: ${padding}`);
    const { PADDING_BOTTOM, PADDING_LEFT, PADDING_RIGHT, PADDING_TOP } = CSSStyle;
    const names = [PADDING_TOP, PADDING_RIGHT, PADDING_BOTTOM, PADDING_LEFT];
    expect(names.map((name) => style.getPadding(name))).toEqual(sides);
  });

  it.each([
    ['repeat no-repeat', 'repeat-x'],
    ['no-repeat repeat', 'repeat-y'],
    ['repeat repeat', 'repeat'],
    ['round space', 'round space'],
  ])('the background repetition "%s"', (value, expected) => {
    expect(new CSSStyle({ backgroundRepeat: value }).getStyle('background-repeat')).toBe(expected);
  });
});

describe('merging styles', () => {
  const defaults = new CSSStyle('padding: 1px 2px; color: black');
  const own = new CSSStyle('padding: 8px; font-size: 12px');

  it('lets one padding win over four', () => {
    const merged = CSSStyle.mergeStyles([defaults, null, own]);
    expect(merged.getPadding(CSSStyle.PADDING_TOP)).toBe(8);
    // Merging under keeps what the style has itself: its single 8px covers all four sides,
    // although defaults brings 1 and 2 for them.
    expect(own.clone().mergeUnder(defaults).getPadding(CSSStyle.PADDING_LEFT)).toBe(8);
    expect(merged.getStyle('color')).toBe('black');
    expect(defaults.getPadding(CSSStyle.PADDING_TOP)).toBe(1);
  });

  it('knows styles in which texts have the same size', () => {
    const larger = own.clone().setStyle('font-size', '13px');
    expect(own.clone().setStyle('color', 'red').hashCodeForTextMeasurement()).toBe(
      own.hashCodeForTextMeasurement(),
    );
    expect(larger.hashCodeForTextMeasurement()).not.toBe(own.hashCodeForTextMeasurement());
  });
});
