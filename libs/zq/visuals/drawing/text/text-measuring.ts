import { Dimension, Rectangle } from '../geometry/rectangle';
import type { LumoContext } from '../scene/rendering-context';
import { Cache } from '../style/cache';
import { CSSStyle } from '../style/css-style';
import { resolveVariable } from '../style/style-variables';

type Style = CSSStyle | null | undefined;

/** How texts in one style come out, whatever they say. */
interface FontRecord {
  /** As a canvas takes it. */
  font: string;
  /** From the baseline to the top and the bottom of a line, in pixels. */
  ascent: number;
  descent: number;
}

/** The fonts that a drawing has used, which end with it. */
const fontsByContext = new WeakMap<LumoContext, Cache<FontRecord>>();
const FONTS_PER_CONTEXT = 200;

/** In pixels, between which an optimal size is looked for. */
const SMALLEST_FONT_SIZE = 9;
const LARGEST_FONT_SIZE = 50;

const pen = document.createElement('canvas').getContext('2d')!;
/** The font set last. Setting one takes longer than measuring a short text. */
let currentFont = '';

function useFont(font: string): void {
  if (font === currentFont) return;
  pen.font = font;
  currentFont = font;
}

/** The canvas stands in no page: it can't tell what a relative size refers to. */
function toPixels(size: string, context: LumoContext): string {
  const [, amount, unit] = /^([\d.]+)(em|rem|%)?$/.exec(size) ?? [];
  if (!amount) return size;
  if (!unit) return `${size}px`;
  const base =
    unit === 'rem' ? getComputedStyle(document.documentElement).fontSize : context.getDefaultFontSize();
  const factor = Number(amount) / (unit === '%' ? 100 : 1);
  return `${factor * Number.parseFloat(base)}px`;
}

/**
 * Whether a canvas can read a value. It would go on with the font before, where drawings take what is set around
 * the text.
 */
function isReadable(name: string, value: string): boolean {
  return CSS.supports(name, value) && !/^(?:inherit|initial|unset|revert.*)$|var\(/.test(value);
}

function makeFont(context: LumoContext, style: Style): string {
  const get = (name: string, fallback: string) => {
    const value = resolveVariable(style?.getStyle(name) ?? '');
    return value && isReadable(name, value) ? value : fallback;
  };
  const defaultSize = toPixels(context.getDefaultFontSize(), context);
  const size = toPixels(style?.getFontSize() ?? defaultSize, context);
  return [
    get('font-style', 'normal'),
    // Of the variants, a font in one text may name only this one.
    get('font-variant', 'normal') === 'small-caps' ? 'small-caps' : 'normal',
    get('font-weight', 'normal'),
    isReadable('font-size', size) ? size : defaultSize,
    get('font-family', context.getDefaultFontFamily()),
  ].join(' ');
}

function measureFont(font: string): FontRecord {
  // The page may have come to have the font since it was set last. Safari only looks for it after another one.
  useFont('1px serif');
  useFont(font);
  const { fontBoundingBoxAscent, fontBoundingBoxDescent } = pen.measureText('Hg');
  return { font, ascent: fontBoundingBoxAscent, descent: fontBoundingBoxDescent };
}

function getFont(context: LumoContext, style: Style): FontRecord {
  let fonts = fontsByContext.get(context);
  if (!fonts) {
    fonts = new Cache(FONTS_PER_CONTEXT);
    fontsByContext.set(context, fonts);
  }
  const defaults = `${context.getDefaultFontSize()} ${context.getDefaultFontFamily()}`;
  const key = `${style?.hashCodeForTextMeasurement() ?? ''} ${defaults}`;
  let record = fonts.get(key);
  if (!record) {
    record = measureFont(makeFont(context, style));
    fonts.put(key, record);
  }
  return record;
}

/** Has texts in a font measured anew, since it has been loaded. Gives whether the drawing has any. */
export function forgetFont(context: LumoContext, family: string): boolean {
  const name = family.replace(/^["']|["']$/g, '').toLowerCase();
  const fonts = fontsByContext.get(context)?.values() ?? [];
  const isUsed = [...fonts].some(({ font }) => font.toLowerCase().includes(name));
  if (isUsed) fontsByContext.delete(context);
  return isUsed;
}

/** The width in pixels that a text takes in a style, without drawing it. */
export function getTextStringWidth(context: LumoContext, text: string, style?: Style): number {
  useFont(getFont(context, style).font);
  return pen.measureText(text).width;
}

/** The height of a line, which is the same for every text. */
export function getTextStringHeight(context: LumoContext, style?: Style): number {
  const { ascent, descent } = getFont(context, style);
  return ascent + descent;
}

/** The box of a text that starts at the origin, with its baseline there. */
export function getTextStringDimensions(context: LumoContext, text: string, style?: Style): Rectangle {
  const { ascent, descent } = getFont(context, style);
  return new Rectangle(0, -ascent, getTextStringWidth(context, text, style), ascent + descent);
}

/** @param styles one for all texts, or a list with one for each */
export function getMaxTextStringWidth(
  context: LumoContext,
  texts: readonly (string | null | undefined)[],
  styles?: Style | readonly Style[],
): number {
  let width = 0;
  texts.forEach((text, i) => {
    const style = Array.isArray(styles) ? styles[i] : (styles as Style);
    if (text) width = Math.max(width, getTextStringWidth(context, text, style));
  });
  return width;
}

/** The largest width and the largest height among texts, each perhaps of another. */
export function getMaxTextDimensions(
  texts: readonly ({ getDimensions(): Rectangle } | null | undefined)[],
): Dimension {
  const largest = new Dimension();
  for (const text of texts) {
    if (!text) continue;
    const { w, h } = text.getDimensions();
    largest.w = Math.max(largest.w, w);
    largest.h = Math.max(largest.h, h);
  }
  return largest;
}

/** The largest whole font size, such as "12px", at which a text fits a box. It is never above 50 pixels. */
export function getOptimalFontSize(
  context: LumoContext,
  text: string,
  style: Style,
  { w, h }: Dimension,
): string {
  const trial = style?.clone() ?? new CSSStyle();
  let size = Math.max(SMALLEST_FONT_SIZE, Math.round(Math.min(w / text.length, h / 2)));
  for (; size <= LARGEST_FONT_SIZE; size++) {
    trial.setFontSize('font-size', size, context);
    const needed = getTextStringDimensions(context, text, trial);
    if (needed.w > w || needed.h > h) break;
  }
  return `${Math.min(size - 1, LARGEST_FONT_SIZE)}px`;
}
