import { Color } from 'zqs/zqcolor';
import { clamp } from 'zqs/zqcore-base';
import { LumoMath } from '../geometry/lumo-math';
import { Cache } from './cache';
import {
  getColorFromName,
  makePound,
  makeRGB,
  makeRGBA,
  readColor,
  readHex,
  writeColor,
} from './color-channels';

const adjustedColors = new Cache<string>(100);
const textColors = new Cache<string>(200);

/** The colour without its alpha, as "rgb(0,0,0)". */
function getRGB(color: string): string {
  const text = getColorFromName(color) ?? color;
  if (text[0] === '#') return `rgb(${readHex(text)?.slice(0, 3) ?? ''})`;
  return text.startsWith('rgba(') ? `rgb(${text.slice(5, text.lastIndexOf(','))})` : text;
}

/** The colour with its alpha, as "rgba(0,0,0,1)". */
function getRGBA(color: string): string {
  const text = getColorFromName(color) ?? color;
  if (text[0] === '#') return `rgba(${readHex(text) ?? ''})`;
  return text.startsWith('rgb(') ? `rgba(${text.slice(4, -1)},1)` : text;
}

function setAlpha(color: string, alpha?: number | null): string {
  if (alpha == null) return color;
  const [red, green, blue] = readColor(color);
  return makeRGBA(red, green, blue, alpha);
}

/** Hue in degrees, saturation and lightness from 0 to 1. */
function rgb2hsl(red: number, green: number, blue: number): { h: number; s: number; l: number } {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const [max, min] = [Math.max(r, g, b), Math.min(r, g, b)];
  const [l, range] = [(max + min) / 2, max - min];
  if (range === 0) return { h: 0, s: 0, l };
  let sixths = (r - g) / range + 4;
  if (max === r) sixths = (g - b) / range + (g < b ? 6 : 0);
  else if (max === g) sixths = (b - r) / range + 2;
  return { h: sixths * 60, s: range / (l > 0.5 ? 2 - max - min : max + min), l };
}

function hsl2rgb(h: number, s: number, l: number): { r: number; g: number; b: number } {
  const color = new Color({ h, s: s * 100, l: l * 100 });
  return { r: color.getRed(), g: color.getGreen(), b: color.getBlue() };
}

/**
 * A shade of a colour.
 * @param dh degrees to add to the hue, which stays between 0 and 360
 * @param ds what to add to the saturation, and `dl` to the lightness; both stay between 0 and 1
 */
function adjustHSL(color: string, dh: number, ds: number, dl: number): string {
  const key = `${color}:${dh}:${ds}:${dl}`;
  let adjusted = adjustedColors.get(key);
  if (adjusted === undefined) {
    const [red, green, blue, alpha] = readColor(color);
    const { h, s, l } = rgb2hsl(red, green, blue);
    const { r, g, b } = hsl2rgb(clamp(h + dh, 0, 360), clamp(s + ds, 0, 1), clamp(l + dl, 0, 1));
    adjusted = writeColor([r, g, b, alpha]);
    adjustedColors.put(key, adjusted);
  }
  return adjusted;
}

/** @param fraction from 0 for the colour itself to 1 for the target's */
function moveTowards(color: string, target: number, fraction: number): string {
  const [red, green, blue, alpha] = readColor(color);
  const move = (channel: number) => clamp(LumoMath.interpolateNumber(channel, target, fraction), 0, 255);
  return writeColor([move(red), move(green), move(blue), alpha]);
}

function interpolateColor(start: string, end: string, fraction: number): string {
  const [from, to] = [readColor(start), readColor(end)];
  const [red, green, blue, alpha] = from.map((channel, i) =>
    LumoMath.interpolateNumber(channel, to[i], fraction),
  );
  return makeRGBA(red, green, blue, alpha);
}

/** How bright a colour looks, from 0 to 1, as the guidelines for contrast define it. */
function getLuminance(color: string): number {
  const [red, green, blue] = readColor(color).map((channel) => {
    const value = channel / 255;
    return value < 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function getContrastRatioByLuminance(luminance1: number, luminance2: number): number {
  return (Math.max(luminance1, luminance2) + 0.05) / (Math.min(luminance1, luminance2) + 0.05);
}

/** Black or white, whichever reads better on the background. */
function getContrastingTextColor(background: string): string {
  let color = textColors.get(background);
  if (color === undefined) {
    const luminance = getLuminance(background);
    const [white, black] = [1, 0].map((other) => getContrastRatioByLuminance(luminance, other));
    color = white > black ? '#FFFFFF' : '#000000';
    textColors.put(background, color);
  }
  return color;
}

/** An address in place of a colour, also one spelt by escapes. What the page itself defines begins with "#". */
const ADDRESS = /url\((?!\s*["']?#)|\\[^,)]*\(/i;

/**
 * What drawings write for a colour and its alpha. Colours reach the page as they were given; only the readers here
 * take eight digits as alpha first. Data may hold an address instead, which each page that shows it would ask.
 */
function fixColorForPlatform<A extends number | null | undefined>(
  color: string,
  alpha: A,
): { color: string; alpha: A } {
  return { color: ADDRESS.test(color) ? 'none' : color, alpha };
}

/** Reads, writes and derives colours, which are texts everywhere. */
export const ColorUtils = {
  adjustHSL,
  fixColorForPlatform,
  getAlpha: (color: string): number => readColor(color)[3],
  getBlue: (color: string): number => readColor(color)[2],
  /** @param factor from 0 for the same colour to 1 for white */
  getBrighter: (color: string, factor: number): string => moveTowards(color, 255, factor),
  getColorFromName,
  getContrastingTextColor,
  getContrastRatioByLuminance,
  /** @param factor from 0 for the same colour to 1 for black */
  getDarker: (color: string, factor: number): string => moveTowards(color, 0, factor),
  getGreen: (color: string): number => readColor(color)[1],
  getLuminance,
  getPound(color: string): string {
    const [red, green, blue] = readColor(color);
    return makePound(red, green, blue);
  },
  getRed: (color: string): number => readColor(color)[0],
  getRGB,
  getRGBA,
  hsl2rgb,
  interpolateColor,
  makePound,
  makeRGB,
  makeRGBA,
  rgb2hsl,
  setAlpha,
};
