import { arcTo, closePath, lineTo, moveTo } from './path-writer';

/** Of the corners from the top left one clockwise. */
type Radii = number[];

function writeOutline(x: number, y: number, w: number, h: number, across: Radii, down: Radii): string {
  const [rx1, rx2, rx3, rx4] = across.map((radius) => Math.min(radius, w / 2));
  const [ry1, ry2, ry3, ry4] = down.map((radius) => Math.min(radius, h / 2));
  const [right, bottom] = [x + w, y + h];
  const quarter = Math.PI / 2;
  return (
    moveTo(x + rx1, y) +
    lineTo(right - rx2, y) +
    arcTo(rx2, ry2, quarter, 1, right, y + ry2) +
    lineTo(right, bottom - ry3) +
    arcTo(rx3, ry3, quarter, 1, right - rx3, bottom) +
    lineTo(x + rx4, bottom) +
    arcTo(rx4, ry4, quarter, 1, x, bottom - ry4) +
    lineTo(x, y + ry1) +
    arcTo(rx1, ry1, quarter, 1, x + rx1, y) +
    closePath()
  );
}

/** The radii that a style gives for one to four corners, as margins are given for sides. */
function readRadii(text: string, base: number): Radii {
  const radii = text
    .trim()
    .split(/\s+/)
    .map((length) => {
      const amount = Math.max(Number.parseFloat(length) || 0, 0);
      return length.endsWith('%') ? (amount * base) / 100 : amount;
    });
  const [first, second = first, third = first, fourth = second] = radii;
  return [first, second, third, fourth];
}

/** A rectangle with circular corners; no radius exceeds half a side. */
export function roundedRectangle(
  x: number,
  y: number,
  w: number,
  h: number,
  topLeft: number,
  topRight: number,
  bottomRight: number,
  bottomLeft: number,
): string {
  const radii = [topLeft, topRight, bottomRight, bottomLeft];
  return writeOutline(x, y, w, h, radii, radii);
}

/**
 * @param borderRadius as in a style, such as "4px", "50%" or "8px 8px 0 0"
 * @param radiusBase the length that percentages refer to
 * @param defaultRadius stands in for a radius that is absent or "auto"
 */
export function rectangleWithBorderRadius(
  x: number,
  y: number,
  w: number,
  h: number,
  borderRadius: string | null | undefined,
  radiusBase: number,
  defaultRadius: string,
): string {
  const radius = !borderRadius || borderRadius === 'auto' ? defaultRadius : borderRadius;
  const [across, down = across] = String(radius).split('/');
  return writeOutline(x, y, w, h, readRadii(across, radiusBase), readRadii(down, radiusBase));
}
