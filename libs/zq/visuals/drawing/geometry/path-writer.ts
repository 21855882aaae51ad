/** Writes SVG path data, one command at a time. All coordinates are absolute. */

function write(letter: string, ...numbers: number[]): string {
  return letter + numbers.join(',');
}

export function moveTo(x: number, y: number): string {
  return write('M', x, y);
}

export function lineTo(x: number, y: number): string {
  return write('L', x, y);
}

export function horizontalLineTo(x: number): string {
  return write('H', x);
}

export function verticalLineTo(y: number): string {
  return write('V', y);
}

/**
 * @param angleExtent radians that the arc spans, which tells the short way round from the long one
 * @param direction 1 turns clockwise on the screen, 0 the other way
 */
export function arcTo(
  rx: number,
  ry: number,
  angleExtent: number,
  direction: number,
  x: number,
  y: number,
): string {
  return write('A', rx, ry, 0, angleExtent > Math.PI ? 1 : 0, direction, x, y);
}

export function closePath(): string {
  return 'Z';
}

/**
 * @param points x0, y0, x1, y1 and so on
 * @param connectWithLine goes on with the path that is being drawn instead of starting a new one
 */
export function polyline(points: readonly number[], connectWithLine?: boolean): string {
  if (points.length < 2) return '';
  let path = connectWithLine ? lineTo(points[0], points[1]) : moveTo(points[0], points[1]);
  for (let i = 2; i + 1 < points.length; i += 2) path += lineTo(points[i], points[i + 1]);
  return path;
}
