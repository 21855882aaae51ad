import { Matrix } from 'zqs/zqlumo-toolkit';
import { isHorizontal } from './axis-ends';
import type { AxisLabel } from './axis-info';
import type { AxisOptions } from './axis-options';

/** Turn texts by a quarter, so that they begin at the bottom or at the top. */
export const UPWARDS = new Matrix(0, 1, -1, 0);
export const DOWNWARDS = new Matrix(0, -1, 1, 0);

/** From the rim of a polar chart to its labels, in heights of a label. */
const RIM_GAP = 0.5;
/** Where a label around a circle stands centrally above or below it. */
const STEEP = 0.1;

/** Puts a label to its place along the axis. How far it stands from the axis is for whoever draws it. */
export function placeLabel(label: AxisLabel, options: AxisOptions, coord: number, height: number): void {
  if (options.position === 'tangential') {
    placeAroundCenter(label, coord, (options._radius ?? 0) + RIM_GAP * height);
  } else if (isHorizontal(options)) {
    label.setHorizAlignment('center');
    label.setX(coord);
  } else {
    label.setVertAlignment('middle');
    label.setY(options.position === 'radial' ? -coord : coord);
  }
}

/** Lets the label begin where a ray from the centre leaves the circle, and grow away from it. */
function placeAroundCenter(label: AxisLabel, angle: number, radius: number): void {
  const [x, y] = [Math.sin(angle), -Math.cos(angle)];
  label.setX(x * radius);
  label.setY(y * radius);
  label.setHorizAlignment(Math.abs(x) < STEEP ? 'center' : x > 0 ? 'left' : 'right');
  label.setVertAlignment(Math.abs(x) >= STEEP ? 'middle' : y < 0 ? 'bottom' : 'top');
}
