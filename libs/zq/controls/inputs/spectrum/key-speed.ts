/** Pixels that a key press moves at first, and once the key has been held for a while. */
const SLOW = 1;
const FAST = 3;
/** Milliseconds and presses, the browser's repetitions among them, after which it goes faster. */
const SLOW_TIME = 1400;
const SLOW_PRESSES = 25;

/** Lets a held key gather speed. */
export class KeySpeed {
  #start?: number;
  #presses = 0;

  /**
   * @param now the `timeStamp` of the press
   * @returns how many pixels this press moves
   */
  press(now: number): number {
    if (this.#start === undefined) {
      this.#start = now;
      this.#presses = 0;
    }
    this.#presses++;
    return now - this.#start > SLOW_TIME || this.#presses > SLOW_PRESSES ? FAST : SLOW;
  }

  /** The key was let go. */
  end(): void {
    this.#start = undefined;
  }
}
