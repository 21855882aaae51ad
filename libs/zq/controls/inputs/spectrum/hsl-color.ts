import { type Color, type HslRecord, toHsl } from 'zqs/zqcolor';

/** Degrees, percents and the alpha from 0 to 1, all with their fractions. */
export type HslColor = Required<HslRecord>;

export function toHslColor(color: Color): HslColor {
  const [h, s, l] = toHsl(color.getRed(), color.getGreen(), color.getBlue());
  return { h: h * 360, s: s * 100, l: l * 100, a: color.getAlpha() };
}

/** A colour in whole degrees and hundredths of a percent, as style sheets write it. */
export function getRoundedHsl({ h, s, l, a }: HslColor): string {
  const round = (value: number) => Math.round(value * 100) / 100;
  const channels = `${Math.round(h)}, ${round(s)}%, ${round(l)}%`;
  return a < 1 ? `hsla(${channels},${a})` : `hsl(${channels})`;
}
