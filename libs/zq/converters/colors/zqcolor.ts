import { clamp } from 'zqs/zqcore-base';
import { type Channels, fromHsl, readColor } from './color-notations';

export { type Channels, fromHsl, type HueTriple, toHsl } from './color-notations';

/** Hue in degrees, saturation and lightness in percent, alpha from 0 to 1. */
export interface HslRecord {
  h: number;
  s: number;
  l: number;
  /** 1 when absent. */
  a?: number;
}

/** A colour that never changes. Its channels go from 0 to 255, possibly with fractions, and its alpha from 0 to 1. */
export class Color {
  static readonly BLACK = new Color({ h: 0, s: 0, l: 0 });

  readonly _r: number;
  readonly _g: number;
  readonly _b: number;
  readonly _a: number;

  /** @param source any colour of a style sheet as text; another text throws */
  constructor(source: string | HslRecord) {
    const [red, green, blue, alpha]: Channels =
      typeof source === 'string'
        ? readColor(source)
        : fromHsl([source.h / 360, source.s / 100, source.l / 100], source.a ?? 1);
    this._r = clamp(red, 0, 255);
    this._g = clamp(green, 0, 255);
    this._b = clamp(blue, 0, 255);
    this._a = clamp(alpha, 0, 1);
  }

  getRed(): number {
    return this._r;
  }

  getGreen(): number {
    return this._g;
  }

  getBlue(): number {
    return this._b;
  }

  getAlpha(): number {
    return this._a;
  }

  /** Whether both look the same. */
  isEqual(other: Color): boolean {
    return this.toString() === other.toString();
  }

  /** The colour for a style, as "rgb(255, 0, 0)" or "rgba(255, 0, 0, 0.5)". */
  toString(): string {
    const channels = [this._r, this._g, this._b].map(Math.round).join(', ');
    return this._a === 1 ? `rgb(${channels})` : `rgba(${channels}, ${this._a})`;
  }
}
