/** Red, green and blue from 0 to 255 and alpha from 0 to 1, none of them rounded. */
export type Channels = [red: number, green: number, blue: number, alpha: number];

/** Hue, saturation and lightness, or hue, saturation and value, each from 0 to 1. */
export type HueTriple = [hue: number, saturation: number, level: number];

const NUMBER = '(\\d*\\.?\\d+)';
const HSV = new RegExp(`^hsva?\\(${NUMBER}, *${NUMBER}%, *${NUMBER}%(?:, *${NUMBER})?\\)$`, 'i');

let pen: CanvasRenderingContext2D | undefined;

function findHue([red, green, blue]: number[], max: number, range: number): number {
  if (range === 0) return 0;
  if (max === red) return ((green - blue) / range + (green < blue ? 6 : 0)) / 6;
  if (max === green) return ((blue - red) / range + 2) / 6;
  return ((red - green) / range + 4) / 6;
}

/** What both notations by hue need to know of a colour; the extremes of its channels are from 0 to 1. */
function analyze(...rgb: [red: number, green: number, blue: number]) {
  const channels = rgb.map((channel) => channel / 255);
  const [max, min] = [Math.max(...channels), Math.min(...channels)];
  const range = max - min;
  return { hue: findHue(channels, max, range), max, min, range };
}

/** The hue, saturation and lightness of a colour whose channels go from 0 to 255. */
export function toHsl(red: number, green: number, blue: number): HueTriple {
  const { hue, max, min, range } = analyze(red, green, blue);
  const lightness = (max + min) / 2;
  return [hue, range && range / (lightness > 0.5 ? 2 - max - min : max + min), lightness];
}

export function toHsv(red: number, green: number, blue: number): HueTriple {
  const { hue, max, range } = analyze(red, green, blue);
  return [hue, max && range / max, max];
}

function fromHsv([hue, saturation, value]: HueTriple, alpha: number): Channels {
  const getChannel = (offset: number) => {
    const sixth = (offset + hue * 6) % 6;
    return 255 * value * (1 - saturation * Math.max(0, Math.min(sixth, 4 - sixth, 1)));
  };
  return [getChannel(5), getChannel(3), getChannel(1), alpha];
}

/** The channels of a colour given by its hue, saturation and lightness. */
export function fromHsl([hue, saturation, lightness]: HueTriple, alpha = 1): Channels {
  const value = lightness + saturation * Math.min(lightness, 1 - lightness);
  return fromHsv([hue, value && 2 * (1 - lightness / value), value], alpha);
}

/** The platform writes a colour that it can read as "#rrggbb" or "rgba(r, g, b, a)" and leaves out any other. */
function normalize(text: string): string | undefined {
  pen ??= document.createElement('canvas').getContext('2d')!;
  pen.fillStyle = '#000';
  pen.fillStyle = text;
  const normalized = pen.fillStyle;
  pen.fillStyle = '#fff';
  pen.fillStyle = text;
  return pen.fillStyle === normalized ? normalized : undefined;
}

/** Reads any colour that a style sheet may hold, and the hsv notation. Throws for another text. */
export function readColor(text: string): Channels {
  const hsv = HSV.exec(text);
  if (hsv) {
    const [hue, saturation, value, alpha] = hsv.slice(1).map((part = '1') => Number(part));
    return fromHsv([hue / 360, saturation / 100, value / 100], alpha);
  }
  const normalized = normalize(text) ?? '';
  const pairs = /^#(..)(..)(..)$/.exec(normalized);
  if (pairs) return [...pairs.slice(1).map((pair) => Number.parseInt(pair, 16)), 1] as Channels;
  const numbers = /^rgba\((.+)\)$/.exec(normalized);
  if (numbers) return numbers[1].split(',').map(Number) as Channels;
  throw new Error(`Not a color: "${text}"`);
}
