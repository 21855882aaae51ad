/*
 * Checks how colour texts are read, written, derived and mixed, how gradients and leading colours
 * are taken out of style texts, and which entries a cache drops. A text goes into a static helper
 * and the result is compared; only for addresses are shapes drawn and the markup searched.
 */
import { describe, expect, it } from 'vitest';
import { PatternFill } from '../paint/pattern-fill';
import { Rect } from '../shapes/rect';
import { Cache } from '../style/cache';
import { ColorUtils } from '../style/colors';
import { GradientParser, LumoColorParser } from '../style/css-gradient';
import { makeContext } from './make-context';

const { getAlpha, getBlue, getGreen, getRed } = ColorUtils;

describe('reading colours', () => {
  // With eight digits the alpha comes first: #80102030 has the alpha 128 / 255 and the red 16.
  // Single digits are doubled, so the a in #1af gives 0xaa = 170, and missing channels count as 0.
  // An unknown name gives opaque black, while none gives an alpha of 0.
  it.each([
    ['#102030', [16, 32, 48, 1]],
    ['#80102030', [16, 32, 48, 128 / 255]],
    ['#FFfFfFFF', [255, 255, 255, 1]],
    ['#1af', [17, 170, 255, 1]],
    ['#1020', [16, 32, 0, 1]],
    ['#10', [16, 0, 0, 1]],
    ['rgb(1, 2,3)', [1, 2, 3, 1]],
    ['rgba(1,2,3, .5)', [1, 2, 3, 0.5]],
    ['rgb(1 2 3 / 50%)', [1, 2, 3, 0.5]],
    ['hsl(120, 100%, 50%)', [0, 255, 0, 1]],
    ['teal', [0, 128, 128, 1]],
    ['var(--zq-color-danger)', [144, 28, 21, 1]],
    ['var(--not-there, var(--nor-there, rgb(1, 2, 3)))', [1, 2, 3, 1]],
    ['none', [0, 0, 0, 0]],
    ['redish', [0, 0, 0, 1]],
  ])('%s', (text, channels) => {
    const found = [getRed, getGreen, getBlue, getAlpha].map((read) => read(text));
    found.forEach((channel, i) => {
      expect(channel).toBeCloseTo(channels[i], 2);
    });
  });
});

describe('writing colours', () => {
  // A text that already has the wanted form comes back as it is, spaces included; the others are
  // written anew without spaces.
  it.each([
    ['#80102030', 'rgb(16,32,48)', 'rgba(16,32,48,0.5019607843137255)'],
    ['rgba(1, 2, 3, 0.5)', 'rgb(1, 2, 3)', 'rgba(1, 2, 3, 0.5)'],
    ['rgb(1,2,3)', 'rgb(1,2,3)', 'rgba(1,2,3,1)'],
    ['black', 'rgb(0,0,0)', 'rgba(0,0,0,1)'],
  ])('%s without and with its alpha', (text, rgb, rgba) => {
    expect(ColorUtils.getRGB(text)).toBe(rgb);
    expect(ColorUtils.getRGBA(text)).toBe(rgba);
  });

  it('changes the alpha', () => {
    expect(ColorUtils.setAlpha('#102030', 0.2)).toBe('rgba(16,32,48,0.2)');
    // An alpha of 0 is a value like any other; only a missing one leaves the colour alone.
    expect(ColorUtils.setAlpha('rgb(1,2,3)', 0)).toBe('rgba(1,2,3,0)');
    expect(ColorUtils.setAlpha('teal')).toBe('teal');
  });
});

describe('an address in place of a colour', () => {
  // Upper case, quotes, a CSS escape for the u and the fallback of a variable all still make an
  // address for a browser.
  it.each([
    'url(http://elsewhere/x)',
    'URL( "//elsewhere/x") red',
    '\\75 rl(http://elsewhere/x)',
    'var(--none, url(http://elsewhere/x))',
  ])('is never drawn: %s', (color) => {
    const context = makeContext();
    const rect = new Rect(context, 0, 0, 10, 10);
    context.getStage().addChild(rect);
    rect.setSolidFill(color);
    rect.setSolidStroke(color);
    rect.setStyle({ fill: color, stroke: color });
    const patterned = new Rect(context, 0, 0, 10, 10);
    context.getStage().addChild(patterned);
    patterned.setFill(new PatternFill('smallChecker', color, color));
    expect(context.getSvgDocument().outerHTML).not.toContain('elsewhere');
  });

  it.each(['url(#steel)', 'URL("#steel") red', 'burlywood', 'var(--steel\\.5, rgb(1, 2, 3))', undefined])(
    'is something else than %s',
    (color) => {
      expect(ColorUtils.fixColorForPlatform(color as string, 0.5)).toEqual({ color, alpha: 0.5 });
    },
  );
});

describe('deriving colours', () => {
  it('keeps hue, saturation and lightness in their ranges', () => {
    // The hue stops at the end of its range, which is red again; if it wrapped, 500 would be 140,
    // a green.
    expect(ColorUtils.adjustHSL('#ff0000', 500, 0, 0)).toBe('#ff0000');
    expect(ColorUtils.adjustHSL('#808080', 0, 0, 2)).toBe('#ffffff');
    expect(ColorUtils.adjustHSL('rgba(255,0,0,0.5)', 120, 0, 0)).toBe('rgba(0,255,0,0.5)');
  });

  it('keeps channels in two digits each', () => {
    expect(ColorUtils.makePound(0, 9.6, 255)).toBe('#000aff');
    expect(ColorUtils.getBrighter('#000000', 0.5)).toBe('#808080');
    expect(ColorUtils.getDarker('#ffffff', 1)).toBe('#000000');
  });

  it('finds the readable colour for a text', () => {
    // Here the better contrast changes sides: by the WCAG formula a gray of 117 has about 4.61
    // with white and 4.56 with black, one of 118 about 4.54 and 4.62.
    expect(ColorUtils.getContrastingTextColor('rgb(117,117,117)')).toBe('#FFFFFF');
    expect(ColorUtils.getContrastingTextColor('rgb(118,118,118)')).toBe('#000000');
  });

  it('mixes two colours', () => {
    // The alpha is mixed on its own, 1 and 0 giving 0.5, and does not weigh the channels, where
    // 127.5 is rounded to 128.
    expect(ColorUtils.interpolateColor('#000000', 'rgba(255,255,255,0)', 0.5)).toBe('rgba(128,128,128,0.5)');
  });
});

describe('gradients of styles', () => {
  // Ratios are spread evenly where no colour has one; beside red 30% the others stay undefined.
  it.each([
    ['linear-gradient(#000, #fff, #000)', 180, [0, 0.5, 1]],
    ['linear-gradient(to right, RGBA(0, 0, 0, .5), red 30%, blue)', 90, [undefined, 0.3, undefined]],
    ['linear-gradient(0deg, teal)', 0, [0]],
    ['linear-gradient(to bottom left, teal 0%, teal 12.5%)', 225, [0, 0.125]],
  ])('%s', (text, angle, ratios) => {
    const gradient = GradientParser.parseCSSGradient(text)!;
    expect([gradient.angle, gradient.ratios]).toEqual([angle, ratios]);
    expect(gradient.colors).toHaveLength(ratios.length);
  });

  it('leaves other backgrounds alone', () => {
    expect(GradientParser.parseCSSGradient('url("a.png")')).toBeNull();
    expect(GradientParser.parseCSSGradient(null)).toBeNull();
  });

  it('takes the first colour off a text', () => {
    const colors: string[] = [];
    // Returns the rest of the text and appends the colour to the array. When there is no colour,
    // the text comes back trimmed and the array stays as it is.
    expect(LumoColorParser.parseLeadingColor(' rgb(1,2,3) 5%', colors)).toBe(' 5%');
    expect(LumoColorParser.parseLeadingColor('black x', colors)).toBe(' x');
    expect(LumoColorParser.parseLeadingColor('nothing ', colors)).toBe('nothing');
    expect(colors).toEqual(['rgb(1,2,3)', '#000000']);
  });

  it.each([
    [" 'a'b' ", "a'b"],
    ["'open", 'open'],
    ['plain ', 'plain'],
  ])('removes the quotes of %s', (text, bare) => {
    expect(GradientParser.removeQuotes(text, "'")).toBe(bare);
  });
});

it('forgets what was not asked for longest', () => {
  const cache = new Cache<number>(100);
  // The limit of 100 may be passed for a while: after 125 entries the first is still there.
  // Reading it makes it recent, so the next put drops 1 and others but keeps 0, and 100 of the
  // numbers are left.
  for (let i = 0; i < 125; i++) cache.put(`${i}`, i);
  expect(cache.get('0')).toBe(0);
  cache.put('new', 1);
  const kept = Array.from({ length: 125 }, (_, i) => cache.get(`${i}`)).filter(
    (value) => value !== undefined,
  );
  expect(kept).toHaveLength(100);
  expect(kept).toContain(0);
  expect(kept).not.toContain(1);
});
