import { clamp } from 'zqs/zqcore-base';
import type { TimePickerModel } from './time-model';

/** Which part of a time a wheel stands for, in minutes. */
export interface TimePart {
  /** From one number to the next: 60 for hours. */
  unit: number;
  /** What the whole wheel makes up: a day, half a day or an hour. */
  span: number;
}

function getGreatestDivisor(a: number, b: number): number {
  return b === 0 ? a : getGreatestDivisor(b, a % b);
}

/** Never below 0. */
function modulo(number: number, divisor: number): number {
  return ((number % divisor) + divisor) % divisor;
}

/** Wheels with more positions than this go on behind the last one with the first. */
const LONGEST_LIST = 4;

/**
 * One wheel of a time picker. Its positions are whole numbers that go on beyond one turn, so that they tell which way
 * it has turned.
 */
export class WheelModel {
  /** The numbers between two positions. */
  #step = 1;
  #size = 1;
  #position = 0;
  /** The wheel's part of the time, which may be between two positions. */
  #value = 0;
  #typed = '';
  /** Called when the wheel has another position, other limits or other steps. */
  onChange?: () => void;

  constructor(
    private readonly time: TimePickerModel,
    readonly part: TimePart,
    private readonly format: (value: number) => string,
  ) {}

  /** What the wheel shows in its middle, or turns to. */
  get position(): number {
    return this.#position;
  }

  /** How many positions one turn has. */
  get size(): number {
    return this.#size;
  }

  get isWrapped(): boolean {
    return this.#size > LONGEST_LIST;
  }

  get text(): string {
    return this.getText(this.#position) ?? '';
  }

  /** Nothing where the wheel has no position. */
  getText(position: number): string | undefined {
    return this.#has(position) ? this.format(this.#getValue(position)) : undefined;
  }

  /** Whether no time with this position is within the limits. */
  isDisabled(position: number): boolean {
    const { unit, span } = this.part;
    const { value, range } = this.time;
    const start = value - (value % span) + this.#getValue(position) * unit;
    return start > range.last || start + unit - 1 < range.first;
  }

  /** The user turns the wheel. Beyond the limits the time ends at them. */
  turnTo(position: number): void {
    const end = this.isWrapped ? position : clamp(position, 0, this.#size - 1);
    if (end !== this.#position) this.#choose(end);
  }

  /** Goes to the first position that begins with what the user types, or begins anew with this character. */
  type(character: string): void {
    for (const typed of new Set([this.#typed + character, character])) {
      const position = this.#findTyped(typed);
      if (position === undefined) continue;
      this.#typed = typed;
      this.#choose(this.#position + this.#getWay(position));
      return;
    }
  }

  eraseLast(): void {
    this.#typed = this.#typed.slice(0, -1);
    const position = this.#typed ? this.#findTyped(this.#typed) : undefined;
    if (position !== undefined) this.#choose(this.#position + this.#getWay(position));
  }

  endTyping(): void {
    this.#typed = '';
  }

  /** Follows the time: its value, limits and steps. */
  refresh(): void {
    const { unit, span } = this.part;
    const divisor = getGreatestDivisor(this.time.increment, span);
    if (divisor === span) this.#step = span / unit;
    else this.#step = divisor % unit === 0 ? divisor / unit : 1;
    this.#size = Math.max(1, Math.floor(span / unit / this.#step));
    this.#value = Math.floor((this.time.value % span) / unit);
    // Between two positions a wheel stands at the lower one.
    this.#position += this.#getWay(Math.floor(this.#value / this.#step));
    this.onChange?.();
  }

  /** Makes the position a part of the time, also where the wheel stood there and the time was between two positions. */
  #choose(position: number): void {
    this.#position = position;
    this.time.turn(this, this.#toValue(position));
  }

  #has(position: number): boolean {
    return this.isWrapped || (position >= 0 && position < this.#size);
  }

  /** Where the wheel stands, it tells the time as it is. */
  #getValue(position: number): number {
    return position === this.#position ? this.#value : this.#toValue(position);
  }

  #toValue(position: number): number {
    return modulo(position, this.#size) * this.#step;
  }

  /** The shorter way to a position of the first turn. A wheel that ends somewhere has only one. */
  #getWay(position: number): number {
    if (!this.isWrapped) return position - this.#position;
    const way = position - modulo(this.#position, this.#size);
    return Math.abs(way) > this.#size / 2 ? way - Math.sign(way) * this.#size : way;
  }

  #findTyped(typed: string): number | undefined {
    const texts = Array.from({ length: this.#size }, (_, position) =>
      this.format(this.#toValue(position)).toLowerCase(),
    );
    const isNumber = /^\d+$/.test(typed);
    const exact = isNumber ? texts.findIndex((text) => Number(text) === Number(typed)) : -1;
    const position = exact >= 0 ? exact : texts.findIndex((text) => text.startsWith(typed.toLowerCase()));
    return position >= 0 ? position : undefined;
  }
}
