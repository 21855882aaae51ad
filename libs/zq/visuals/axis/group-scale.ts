import { clamp } from 'zqs/zqcore-base';

/** Lays categories of different widths in a row. Each is centred about its index, as are those that are alike. */
export class UnevenGroups {
  /** The widths of all categories before each one. */
  readonly #before: number[] = [];

  constructor(private readonly ratios: readonly number[]) {
    let sum = 0;
    for (const ratio of ratios) {
      this.#before.push(sum);
      sum += ratio;
    }
  }

  /** The width of all that lies before a value. Beyond the ends, the first and the last category go on. */
  getWidthBefore(value: number): number {
    const index = clamp(Math.ceil(value - 0.5), 0, this.ratios.length - 1);
    return this.#before[index] + (value - index + 0.5) * this.ratios[index];
  }

  getValueAfter(width: number): number {
    const next = this.#before.findIndex((before) => before >= width);
    const index = clamp((next < 0 ? this.ratios.length : next) - 1, 0, this.ratios.length - 1);
    return index - 0.5 + (width - this.#before[index]) / this.ratios[index];
  }
}
