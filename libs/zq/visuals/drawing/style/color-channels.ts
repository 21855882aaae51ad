import { Color } from 'zqs/zqcolor';
import { Cache } from './cache';
import { resolveVariable } from './style-variables';

/** Red, green and blue from 0 to 255, and alpha from 0 to 1. */
export type Channels = [red: number, green: number, blue: number, alpha: number];

const BLACK: Channels = [0, 0, 0, 1];

/** What the platform makes of words and of notations that are not read here; nothing for what is no colour. */
const platformColors = new Cache<Channels | null>(200);

function readByPlatform(text: string): Channels | null {
  let channels = platformColors.get(text);
  if (channels === undefined) {
    try {
      const color = new Color(text);
      channels = [color.getRed(), color.getGreen(), color.getBlue(), color.getAlpha()];
    } catch {
      channels = null;
    }
    platformColors.put(text, channels);
  }
  return channels;
}

/** Two digits a channel, or one that counts twice. Eight digits put alpha first, not last as styles do. */
export function readHex(text: string): Channels | null {
  const number = Number.parseInt(text.slice(1), 16);
  const pair = (place: number) => (number >> (place * 8)) & 255;
  switch (text.length) {
    case 7:
      return [pair(2), pair(1), pair(0), 1];
    case 9:
      return [pair(2), pair(1), pair(0), (number >>> 24) / 255];
    case 4:
      return [(number >> 8) * 17, ((number >> 4) & 15) * 17, (number & 15) * 17, 1];
    case 5:
      return [pair(1), pair(0), 0, 1];
    case 3:
      return [pair(0), 0, 0, 1];
    default:
      return null;
  }
}

/** The colour that a plain word such as "teal" stands for. */
export function getColorFromName(name: string): string | null {
  if (name === 'none' || !/^[a-z]+$/i.test(name)) return null;
  const channels = readByPlatform(name);
  return channels && writeColor(channels);
}

/** Reads any colour. What is none counts as black, "none" as transparent. */
export function readColor(color: string): Channels {
  const text = resolveVariable(color);
  if (text[0] === '#') return readHex(text) ?? BLACK;
  if (text === 'none') return [0, 0, 0, 0];
  if (text.startsWith('rgb') && /[,|]/.test(text)) {
    const pieces = text.slice(text.indexOf('(') + 1).split(/[,)|]/);
    const [red = 0, green = 0, blue = 0, alpha] = pieces.map((piece) => Number.parseFloat(piece) || 0);
    return [red, green, blue, pieces[3]?.trim() ? alpha : 1];
  }
  return readByPlatform(text) ?? BLACK;
}

export function makeRGB(red: number, green: number, blue: number): string {
  return `rgb(${Math.round(red)},${Math.round(green)},${Math.round(blue)})`;
}

export function makeRGBA(red: number, green: number, blue: number, alpha: number): string {
  return `rgba(${Math.round(red)},${Math.round(green)},${Math.round(blue)},${alpha})`;
}

export function makePound(red: number, green: number, blue: number): string {
  const number = (Math.round(red) << 16) | (Math.round(green) << 8) | Math.round(blue);
  return `#${number.toString(16).padStart(6, '0')}`;
}

/** The shortest text for a colour. */
export function writeColor([red, green, blue, alpha]: Channels): string {
  return alpha === 1 ? makePound(red, green, blue) : makeRGBA(red, green, blue, alpha);
}
