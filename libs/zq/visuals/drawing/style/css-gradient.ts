import { getColorFromName, readColor, readHex } from './color-channels';

const GD_LINEAR = 'linear-gradient';

/** What a style says of a linear gradient. */
export class CssGradient {
  /** The direction in degrees, from straight up clockwise. */
  angle = 180;
  colors: string[] = [];
  alphas: number[] = [];
  /** From 0 to 1; nothing for a stop without a place of its own among others that have one. */
  ratios: (number | undefined)[] = [];

  setColors(colors: string[]): void {
    this.colors = colors;
  }

  setAlphas(alphas: number[]): void {
    this.alphas = alphas;
  }

  setRatios(ratios: (number | undefined)[]): void {
    this.ratios = ratios;
  }
}

/** The text when it is a colour in hexadecimal digits. */
function parseHexColor(text: string): string | null {
  return /^#[\da-f]+$/i.test(text) && readHex(text) ? text : null;
}

/** Adds the colour that the text starts with to the list, and gives the rest. */
function parseLeadingColor(text: string, colors: string[]): string {
  const trimmed = text.trim();
  if (/^rgb/i.test(trimmed)) {
    const end = trimmed.indexOf(')') + 1;
    if (end > 0) colors.push(trimmed.slice(0, end));
    return trimmed.slice(end);
  }
  const [word] = trimmed.split(' ', 1);
  const color = getColorFromName(word) ?? parseHexColor(word);
  if (!color) return trimmed;
  colors.push(color);
  return trimmed.slice(word.length);
}

/** Splits at commas outside of parentheses. */
function splitArguments(text: string): string[] {
  return text.match(/(?:[^,(]|\([^)]*\))+/g) ?? [];
}

/** The degrees of a direction such as "to right" or "45deg"; nothing for another text. */
function readAngle(text: string): number | undefined {
  if (text.startsWith('to ')) {
    const leads = (side: string) => Number(text.includes(side));
    const angle = Math.atan2(leads('right') - leads('left'), leads('top') - leads('bottom'));
    return ((angle * 180) / Math.PI + 360) % 360;
  }
  return text.endsWith('deg') ? Number.parseFloat(text) : undefined;
}

function readLinearGradient(text: string): CssGradient {
  const gradient = new CssGradient();
  const colors: string[] = [];
  const ratios: (number | undefined)[] = [];
  for (const part of splitArguments(text)) {
    const count = colors.length;
    const rest = parseLeadingColor(part, colors).trim();
    if (colors.length > count) {
      ratios.push(rest.endsWith('%') ? Number.parseFloat(rest) / 100 : undefined);
    } else if (count === 0) {
      gradient.angle = readAngle(rest) ?? gradient.angle;
    }
  }
  const isSpread = ratios.every((ratio) => ratio === undefined);
  gradient.setColors(colors);
  gradient.setAlphas(colors.map((color) => readColor(color)[3]));
  gradient.setRatios(isSpread ? ratios.map((_, i) => i / Math.max(ratios.length - 1, 1)) : ratios);
  return gradient;
}

/** The linear gradient that a background is, or nothing for another background. */
function parseCSSGradient(text?: string | null): CssGradient | null {
  const trimmed = text?.trim() ?? '';
  if (!trimmed.startsWith(GD_LINEAR)) return null;
  return readLinearGradient(trimmed.slice(trimmed.indexOf('(') + 1, trimmed.lastIndexOf(')')));
}

/** The text between its quotes; all behind the opening one when there is no closing one. */
function removeQuotes(text: string, open: string, close = open): string {
  const trimmed = text.trim();
  if (trimmed[0] !== open) return trimmed;
  const end = trimmed.lastIndexOf(close);
  return trimmed.slice(1, end > 0 ? end : undefined);
}

export const LumoColorParser = { parseHexColor, parseLeadingColor };
export const GradientParser = { GD_LINEAR, parseCSSGradient, removeQuotes };
