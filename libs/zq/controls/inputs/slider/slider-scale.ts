/** The numbers that a slider can have, and where they are along its bar. */
export class SliderScale {
  readonly min: number;
  /** The first number on a step that isn't below the bound that the application gave. */
  readonly max: number;
  readonly step: number;

  constructor(min: number, max: number, step: number) {
    this.min = min;
    this.step = step;
    const steps = Math.max(0, max - min) / step;
    // Fractions aren't exact: 0.28 / 0.01 is a little more than 28.
    const isWhole = Math.abs(steps - Math.round(steps)) < 1e-9;
    this.max = isWhole ? Math.max(min, max) : clean(min + Math.ceil(steps) * step);
  }

  /** The nearest number on a step. Halfway between two, the upper one. */
  align(value: number): number {
    if (value <= this.min) return this.min;
    if (value >= this.max) return this.max;
    const rest = (value - this.min) % this.step;
    const lower = value - rest;
    return clean(rest * 2 >= this.step ? lower + this.step : lower);
  }

  /** How far along the bar a number is, from 0 to 1. */
  toFraction(value: number): number {
    return this.max === this.min ? 0 : (this.align(value) - this.min) / (this.max - this.min);
  }

  fromFraction(fraction: number): number {
    return this.align(this.min + fraction * (this.max - this.min));
  }
}

/** Takes away what computing with fractions leaves. */
function clean(value: number): number {
  return Number(value.toFixed(5));
}
