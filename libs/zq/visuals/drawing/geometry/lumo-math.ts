/** Angles in radians, and what the platform's `Math` lacks. */
export const LumoMath = {
  TWO_PI: 2 * Math.PI,
  HALF_PI: Math.PI / 2,

  degreesToRads(degrees: number): number {
    return (degrees * Math.PI) / 180;
  },

  log10(value: number): number {
    return Math.log10(value);
  },

  /** The value at a fraction of the way, which may lie outside 0 to 1. */
  interpolateNumber(start: number, end: number, fraction: number): number {
    // Rounding would miss the end by a hair.
    return fraction === 1 ? end : start + (end - start) * fraction;
  },
} as const;
