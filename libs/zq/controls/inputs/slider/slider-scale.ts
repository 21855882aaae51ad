/** The numbers that a slider can have, and where they are along its bar. */
export class SliderScale {
  readonly min: number;
  /** The first number on a step that isn't below the bound that the application gave. */
  readonly max: number;
  readonly step: number;

  constructor(min: number, max: number, step: number) {
    this.min = min;
    this.step = step;
    const steps = (max - min) / step;
    const nearest = Math.round(steps);
    // Fractions aren't exact: 0.28 / 0.01 is a little more than 28.
    const isWhole = Math.abs(steps - nearest) < 1e-9;
    this.max = isWhole ? max : clean(min + Math.ceil(steps) * step);
  }

  /** The nearest number on a step. Halfway between two, the upper one. */
  align(value: number): number {
    if (value <= this.min) return this.min;
    if (value >= this.max) return this.max;
    const steps = clean((value - this.min) / this.step);
    return Math.min(this.max, clean(this.min + Math.floor(steps + 0.5) * this.step));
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
