import { LengthValidator } from 'zqs/zqvalidator-length';

/** Cuts texts to a maximum, counted as the length validator counts. */
export class LengthFilter {
  /** @param max the number of characters; without it nothing is cut */
  constructor(readonly max?: number | null) {}

  /**
   * Takes out what is too much just before a place in the text, where it was typed or pasted.
   * @param end default: the end of the text
   */
  filter(text: string, end = text.length): string {
    const excess = this.max ? -this.count(text) + this.max : 0;
    if (excess >= 0) return text;
    const before = this.#split(text.slice(0, end));
    const after = this.#split(text.slice(end));
    const isEnough = before.length + excess >= 0;
    const kept = isEnough ? before.slice(0, excess) : [...before, ...after].slice(0, this.max!);
    // No half of a character stays.
    return kept.join('').replace(/[\ud800-\udbff]$/, '') + (isEnough ? after.join('') : '');
  }

  /** How many more characters fit. */
  getRemaining(text: string): number {
    return Math.max(0, (this.max ?? Number.POSITIVE_INFINITY) - this.count(text));
  }

  count(text: string): number {
    return this.#split(text).length;
  }

  #split(text: string): string[] {
    return LengthValidator.defaults.countBy.toLowerCase() === 'codepoint' ? [...text] : text.split('');
  }
}
