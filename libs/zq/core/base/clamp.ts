/** The number itself where it lies between two bounds, else the nearer one. Where the bounds cross, `min` holds. */
export function clamp(value: number, min: number, max: number): number {
  return Math.max(min, Math.min(value, max));
}
