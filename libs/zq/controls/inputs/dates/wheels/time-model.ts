import type { ConverterInstance } from 'zqs/zqconverter';
import { IntlConverterUtils } from 'zqs/zqconverterutils-i18n';
import { type Clock, getPresentClock } from '../clock';
import type { Range } from '../date-limits';
import type { TimeLayout } from './time-layout';
import { type TimePart, WheelModel } from './wheel-model';

export type WheelName = 'hour' | 'minute' | 'ampm';

/** What a time picker is given. All in minutes; times count since midnight. */
export interface TimeSettings {
  value: number;
  range: Range;
  increment: number;
}

const HOUR = 60;
const DAY = 24 * HOUR;

export function isoToMinutes(clock: Clock): number {
  const { hours, minutes } = IntlConverterUtils._dateTime(clock, ['hours', 'minutes']);
  return hours * HOUR + minutes;
}

/** The present time, where a picker shall offer it and it can be chosen. */
export function getOfferedNow(
  settings: { footerLayout?: string } | undefined,
  { first, last }: Range,
  converter: ConverterInstance,
): number | undefined {
  const now = isoToMinutes(getPresentClock(converter));
  return settings?.footerLayout?.includes('now') && now >= first && now <= last ? now : undefined;
}

/** Puts a time into a clock. */
export function setMinutes(clock: Clock, time: number): Clock {
  return IntlConverterUtils._dateTime(clock, { hours: Math.floor(time / HOUR), minutes: time % HOUR });
}

function getPart(name: WheelName, hasHalves: boolean): TimePart {
  if (name === 'minute') return { unit: 1, span: HOUR };
  if (name === 'ampm') return { unit: DAY / 2, span: DAY };
  return { unit: HOUR, span: hasHalves ? DAY / 2 : DAY };
}

function replacePart(time: number, { unit, span }: TimePart, number: number): number {
  const rest = time % span;
  return time - rest + number * unit + (rest % unit);
}

/** The time that the user makes of another one by turning wheels. Only what was turned becomes another. */
export class TimePickerModel implements TimeSettings {
  value = 0;
  range: Range = { first: 0, last: DAY - 1 };
  increment = 1;
  /** Called when the time or what surrounds it has changed. */
  onChange?: () => void;
  readonly #wheels: ReadonlyMap<WheelName, WheelModel>;
  readonly #turned = new Set<WheelModel>();

  constructor({ wheels }: TimeLayout) {
    const hasHalves = wheels.some(({ name }) => name === 'ampm');
    this.#wheels = new Map(
      wheels.map(({ name, format }) => [name, new WheelModel(this, getPart(name, hasHalves), format)]),
    );
  }

  getWheelModel(name: WheelName): WheelModel | undefined {
    return this.#wheels.get(name);
  }

  /** Takes in what has changed outside. Wheels that the user has turned stay where they are. */
  setProperties({ value, range, increment }: TimeSettings): void {
    const former = this.value;
    this.value = value;
    for (const { part } of this.#turned) {
      this.value = replacePart(this.value, part, Math.floor((former % part.span) / part.unit));
    }
    this.range = range;
    this.increment = increment;
    this.#refreshSettings();
  }

  /** Gives up what the user has turned. */
  reset(): void {
    this.#turned.clear();
  }

  turn(wheel: WheelModel, number: number): void {
    const former = this.value;
    this.value = this.#keepInRange(replacePart(former, wheel.part, number));
    this.#turned.add(wheel);
    for (const other of this.#wheels.values()) {
      const { unit, span } = other.part;
      const hasChanged = Math.floor((former % span) / unit) !== Math.floor((this.value % span) / unit);
      if (hasChanged) this.#turned.add(other);
    }
    this.#refreshSettings();
  }

  /** The nearest time that can be chosen, in whole steps where there is one. */
  #keepInRange(time: number): number {
    const { increment, range } = this;
    if (time >= range.first && time <= range.last) return time;
    const first = Math.ceil(range.first / increment) * increment;
    const last = Math.floor(range.last / increment) * increment;
    const limit = time < range.first ? first : last;
    const isInRange = limit >= range.first && limit <= range.last;
    if (isInRange) return limit;
    return time < range.first ? range.first : range.last;
  }

  /** The user chooses a whole time at once. */
  turnAll(time: number): void {
    this.value = this.#keepInRange(time);
    for (const wheel of this.#wheels.values()) this.#turned.add(wheel);
    this.#refreshSettings();
  }

  #refreshSettings(): void {
    for (const wheel of this.#wheels.values()) wheel.refresh();
    this.onChange?.();
  }
}
