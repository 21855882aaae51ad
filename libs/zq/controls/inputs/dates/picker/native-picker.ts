/** The phone's own picker, which the app's bridge puts into the window. */
import type { ConverterInstance } from 'zqs/zqconverter';
import { KesI18nUtils } from 'zqs/zqconverterutils-i18n';
import { Logger } from 'zqs/zqlogger';
import { type Clock, findShownClock } from '../clock';
import type { Limits } from '../date-limits';

export interface NativePickerOptions {
  /** Where it begins. The phone knows no other zone than its own, so only what its clock shows counts. */
  date: Date;
  mode: 'date' | 'time' | 'datetime';
  /** Milliseconds since the epoch, by the phone's clock. */
  minDate?: number;
  maxDate?: number;
  /** Not all phones can do this. */
  minuteInterval?: number;
}

interface NativePickerBridge {
  /** Some phones call the first function without a date when the user cancels. */
  show(options: NativePickerOptions, pick: (date?: Date) => void, fail: (reason: unknown) => void): void;
}

function getBridge(): NativePickerBridge | undefined {
  return (window as { datePicker?: NativePickerBridge }).datePicker;
}

export function hasNativePicker(): boolean {
  return typeof getBridge()?.show === 'function';
}

/** The date at which the phone's clock shows the same. */
export function clockToNative(clock: Clock): Date {
  const date = KesI18nUtils._isoToLocalDateIgnoreTimezone(clock);
  date.setMilliseconds(0);
  return date;
}

/** The limits as the phone's clock shows them. What holds for each day can't be told to it. */
export function getNativeLimits(
  { min, max }: Limits,
  converter: ConverterInstance,
): Pick<NativePickerOptions, 'minDate' | 'maxDate'> {
  const toTime = (limit?: string | null) => {
    const clock = limit?.startsWith('T') ? undefined : findShownClock(limit, converter);
    return clock ? clockToNative(clock).getTime() : undefined;
  };
  const [minDate, maxDate] = [toTime(min), toTime(max)];
  // A member without a value would count as one.
  return { ...(minDate !== undefined && { minDate }), ...(maxDate !== undefined && { maxDate }) };
}

export class NativePicker {
  /** Tells the answer to the latest question from others. */
  #latest = 0;
  #isShowing = false;

  get isShowing(): boolean {
    return this.#isShowing;
  }

  /**
   * Shows the phone's picker.
   * @param finish called once, with the time that the phone's clock shows, or with nothing when the user has cancelled
   */
  show(options: NativePickerOptions, finish: (picked?: Clock) => void): void {
    const number = ++this.#latest;
    const end = (result?: Date) => {
      if (!this.#isShowing || number !== this.#latest) return;
      this.#isShowing = false;
      const isDate = result instanceof Date && !Number.isNaN(result.getTime());
      finish(isDate ? KesI18nUtils.dateToLocalIso(result) : undefined);
    };
    const fail = (reason: unknown) => {
      if (String(reason).startsWith('cancel')) {
        end();
        return;
      }
      if (number === this.#latest) this.#isShowing = false;
      Logger.error(`Error: native date or time picker failed: ${reason}`);
    };
    this.#isShowing = true;
    try {
      getBridge()!.show(options, end, fail);
    } catch (error) {
      fail(error);
    }
  }

  /** What the user picks from now on comes too late. */
  abandon(): void {
    this.#latest++;
    this.#isShowing = false;
  }
}
