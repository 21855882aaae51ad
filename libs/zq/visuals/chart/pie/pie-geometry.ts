import { Math as LumoMath, Point } from 'zqs/zqlumo-toolkit';

/** How much lower than wide a pie in three dimensions looks. */
export const THREED_TILT = 0.59;

/** The point of an ellipse at an angle: degrees from the right, against the clock. */
export function reflectAngleOverYAxis(angle: number, cx: number, cy: number, rx: number, ry: number): Point {
  const radians = LumoMath.degreesToRads(angle);
  return new Point(cx + rx * Math.cos(radians), cy - ry * Math.sin(radians));
}

/** An angle from 0 up to 360 degrees. */
export function normalizeAngle(angle: number): number {
  return ((angle % 360) + 360) % 360;
}
