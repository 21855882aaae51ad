/*
 * Turns colours into text and typed text back into colours. Writing picks a function from a table
 * by the `format` option, while reading ignores that option and leaves it to the `Color`
 * constructor to recognise the notation. What that constructor throws reaches the caller as a
 * `ConverterError` with translated texts.
 */
import { ZqObject } from 'zqs/zqcore-base';
import { Translations } from 'zqs/zqtranslation';
import { ConverterError } from '../validators/zqvalidation-error';
import { Converter } from '../zqconverter';
import { type HueTriple, toHsl, toHsv } from './color-notations';
import { Color } from './zqcolor';

/** "hex3" shortens the colours that have a short form, as "#f00". */
export type ColorFormat = 'rgb' | 'hsl' | 'hsv' | 'hex' | 'hex3';

export interface ColorConverterOptions {
  /** "rgb" when absent. */
  format?: ColorFormat;
}

function writeTriple(notation: string, [hue, saturation, level]: HueTriple, alpha: number): string {
  // The parts come in as fractions of 1: for rgb(255, 128, 0) in hsl, a hue of about 0.0837
  // becomes 30, giving "30, 100%, 50%".
  const triple = `${Math.round(hue * 360)}, ${Math.round(saturation * 100)}%, ${Math.round(level * 100)}%`;
  return alpha === 1 ? `${notation}(${triple})` : `${notation}a(${triple}, ${alpha})`;
}

/**
 * Alpha is left out, so a half-transparent red also gives "#ff0000".
 */
function writeHex({ _r, _g, _b }: Color): string {
  const pairs = [_r, _g, _b].map((channel) => Math.round(channel).toString(16).padStart(2, '0'));
  return `#${pairs.join('')}`;
}

const WRITERS: Record<ColorFormat, (color: Color) => string> = {
  rgb: String,
  hsl: (color) => writeTriple('hsl', toHsl(color._r, color._g, color._b), color._a),
  hsv: (color) => writeTriple('hsv', toHsv(color._r, color._g, color._b), color._a),
  hex: writeHex,
  // Shortens only when both digits of all three pairs match: "#ffcc00" becomes "#fc0", but
  // "#ffcc01" stays long.
  hex3: (color) => writeHex(color).replace(/^#(.)\1(.)\2(.)\3$/, '#$1$2$3'),
};

/** Writes colours in one of five notations and reads all of them. */
export class ColorConverter extends Converter<Color, ColorConverterOptions> {
  override format(color: Color | null | undefined): string {
    if (color == null) return '';
    const { format } = this.resolvedOptions();
    // An own-key check keeps inherited names such as "toString" from passing as formats.
    if (!Object.hasOwn(WRITERS, format)) throw new Error(`Invalid color format: "${format}"`);
    return WRITERS[format](color);
  }

  override parse(text: string | null | undefined): Color | null {
    if (!text) return null;
    try {
      // The hsv expression is anchored at both ends, so outer spaces would keep it from matching.
      return new Color(text.trim());
    } catch (cause) {
      const [summary, detail] = ['summary', 'detail'].map((part) =>
        Translations.getTranslatedString(`zq-converter.errors.colorFormatMismatch.${part}`, { value: text }),
      );
      throw new ConverterError(summary, detail, { cause });
    }
  }

  override resolvedOptions(): Required<ColorConverterOptions> {
    return { format: this.getOptions().format ?? 'rgb' };
  }
}
ZqObject.createSubclass(ColorConverter, Converter, 'zq.ColorConverter');
