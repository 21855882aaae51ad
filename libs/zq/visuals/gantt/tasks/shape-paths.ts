import { CSSStyle, PathUtils } from 'zqs/zqlumo-toolkit';
import type { PartBox } from './task-geometry';

const { moveTo, lineTo, horizontalLineTo, verticalLineTo, closePath, arcTo } = PathUtils;

/** What reading a radius costs can be saved for the most common ones. */
function isSquare(radius: string): boolean {
  return radius === '0' || radius === '0px';
}

/** A bar. @param isReversed whether `x` is its right edge */
export function getRectPath({ x, y, w, h }: PartBox, radius: string, isReversed: boolean): string {
  if (isSquare(radius)) {
    const end = horizontalLineTo(isReversed ? x - w : x + w);
    return moveTo(x, y) + end + verticalLineTo(y + h) + horizontalLineTo(x) + closePath();
  }
  const left = isReversed ? x - w : x;
  return PathUtils.rectangleWithBorderRadius(left, y, w, h, radius, Math.min(w, h), '0');
}

/** A square on its corner, of which both diagonals are as long as it is high. `x` is its middle, `y` its top. */
export function getDiamondPath({ x, y, h }: PartBox, radius: string): string {
  const half = h / 2;
  if (isSquare(radius)) {
    return (
      moveTo(x, y) + lineTo(x + half, y + half) + lineTo(x, y + h) + lineTo(x - half, y + half) + closePath()
    );
  }
  const wanted = new CSSStyle({ 'border-radius': radius }).getBorderRadius();
  // Half a side, which is all that two corners can share.
  const r = Math.min(wanted, h / (2 * Math.SQRT2));
  const d = r / Math.SQRT2;
  const turn = (toX: number, toY: number) => arcTo(r, r, 0, 1, toX, toY);
  return (
    moveTo(x - d, y + d) +
    turn(x + d, y + d) +
    lineTo(x + half - d, y + half - d) +
    turn(x + half - d, y + half + d) +
    lineTo(x + d, y + h - d) +
    turn(x - d, y + h - d) +
    lineTo(x - half + d, y + half + d) +
    turn(x - half + d, y + half - d) +
    closePath()
  );
}

/** A beam that rests on its two ends. */
export function getSummaryPath({ x, y, w, h }: PartBox, isReversed: boolean): string {
  const direction = isReversed ? -1 : 1;
  const beam = h * 0.45;
  const foot = Math.min(h * 0.5, w / 2) * direction;
  const end = x + w * direction;
  return (
    moveTo(x, y) +
    horizontalLineTo(end) +
    verticalLineTo(y + h) +
    lineTo(end - foot, y + beam) +
    horizontalLineTo(x + foot) +
    lineTo(x, y + h) +
    closePath()
  );
}
