/*
 * Makes the outlines of bars and rings, as shapes that can be animated. Each shape keeps the
 * numbers that its path was built from, hands them out as animation parameters, and rebuilds the
 * path when it is given others. The initial parameters describe the same shape without any length,
 * so that an indicator can grow from its beginning.
 */
import { type Context, Path, PathUtils, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { BarCorners } from '../bar-geometry';
import type { StatusMeterGaugeOptions } from './status-meter-options';

type Ring = readonly [startAngle: number, angleExtent: number, innerRadius: number, outerRadius: number];
type BarOptions = Pick<StatusMeterGaugeOptions, 'orientation' | 'borderRadius' | 'plotArea'>;

const DEFAULT_RADIUS = '15%';

/** The outline of a bar between two corners, with round corners of its own. */
export function getBarOutline(options: BarOptions, [x1, x2, y1, y2]: BarCorners): string {
  const { orientation, borderRadius, plotArea } = options;
  // Corners may run backwards, from right to left or from the bottom up. Size and top left corner
  // are therefore taken without regard to direction.
  const [w, h] = [Math.abs(x1 - x2), Math.abs(y2 - y1)];
  // Plot area and indicator both get their outline here, so a radius set for the plot area holds
  // for both.
  const radius =
    plotArea.borderRadius && plotArea.borderRadius !== 'auto' ? plotArea.borderRadius : borderRadius;
  return PathUtils.rectangleWithBorderRadius(
    Math.min(x1, x2),
    Math.min(y1, y2),
    w,
    h,
    radius,
    orientation === 'vertical' ? w : h,
    DEFAULT_RADIUS,
  );
}

/** A bar that begins at its first corner. */
export class BarShape extends Path {
  #corners: BarCorners;

  constructor(
    context: Context,
    private readonly options: BarOptions,
    corners: BarCorners,
  ) {
    super(context, getBarOutline(options, corners));
    this.#corners = corners;
  }

  getAnimParams(): readonly number[] {
    return this.#corners;
  }

  setAnimParams(corners: readonly number[]): void {
    this.#corners = corners as BarCorners;
    this.setCmds(getBarOutline(this.options, this.#corners));
  }

  getInitialAnimParams(): readonly number[] {
    // Puts the second corner on the first along the bar: a horizontal [0, 80, 0, 20] begins as [0,
    // 0, 0, 20].
    const [x1, x2, y1, y2] = this.#corners;
    return this.options.orientation === 'vertical' ? [x1, x2, y1, y1] : [x1, x1, y1, y2];
  }
}

/** The part of the ring that tells of the value. */
export class LumoStatusMeterGaugeCircularIndicator extends Path {
  #ring: Ring;

  constructor(
    context: Context,
    private readonly bounds: Rectangle,
    ...ring: Ring
  ) {
    super(context, PathUtils.createCircularPathCmd(bounds.getCenter(), ...ring));
    this.#ring = ring;
  }

  getAnimParams(): readonly number[] {
    return this.#ring;
  }

  setAnimParams(ring: readonly number[]): void {
    this.#ring = ring as unknown as Ring;
    this.setCmds(PathUtils.createCircularPathCmd(this.bounds.getCenter(), ...this.#ring));
  }

  getInitialAnimParams(): readonly number[] {
    // Just the extent becomes 0. Start and radii stay, so the arc sweeps open at its full
    // thickness.
    const [start, , innerRadius, outerRadius] = this.#ring;
    return [start, 0, innerRadius, outerRadius];
  }
}
