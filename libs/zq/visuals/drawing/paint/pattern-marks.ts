import { createElement } from '../page/svg-elements';

/** Draws marks as path data into a square tile. */
type Drawing = (size: number) => string;

// Lines reach over the corners of the tile, or they would be cut there.
const drawLeft: Drawing = (size) =>
  `M-1,-1L${size + 1},${size + 1}M${size - 1},-1L${size + 1},1M-1,${size - 1}L1,${size + 1}`;
const drawRight: Drawing = (size) =>
  `M-1,${size + 1}L${size + 1},-1M-1,1L1,-1M${size - 1},${size + 1}L${size + 1},${size - 1}`;

const LINES = new Map<string, Drawing>([
  ['DiagonalLeft', drawLeft],
  ['DiagonalRight', drawRight],
  ['Crosshatch', (size) => drawLeft(size) + drawRight(size)],
]);

function drawTriangle(x: number, y: number, size: number): string {
  return `M${x},${y + size}l${size / 2},${-size}l${size / 2},${size}z`;
}

const AREAS = new Map<string, Drawing>([
  ['Checker', (size) => `M0,0H${size / 2}V${size}H${size}V${size / 2}H0z`],
  ['Triangle', (size) => drawTriangle(0, 0, size / 2) + drawTriangle(size / 2, size / 2, size / 2)],
  ['Diamond', (size) => `M0,${size / 2}L${size / 2},0L${size},${size / 2}L${size / 2},${size}z`],
]);

/** The pixels of a side of the tile that the pattern repeats. */
export function getTileSize(pattern: string): number {
  return pattern.startsWith('small') ? 8 : 16;
}

/** @param pattern a size and a shape, such as "smallChecker" */
export function createMarks(pattern: string, color: string): SVGElement {
  const size = getTileSize(pattern);
  const shape = pattern.replace(/^small|^large/, '');
  const drawLines = LINES.get(shape);
  const marks = createElement('path');
  marks.setAttribute('d', (drawLines ?? AREAS.get(shape))?.(size) ?? '');
  if (drawLines) marks.setAttribute('stroke-width', String(size / 5));
  marks.setAttribute(drawLines ? 'stroke' : 'fill', color);
  return marks;
}
