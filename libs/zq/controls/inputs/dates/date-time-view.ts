import type { ConverterInstance } from 'zqs/zqconverter';
import type { CalendarOwner } from './calendar/calendar';
import type { CalendarSettings } from './calendar/calendar-settings';
import { CalendarView } from './calendar/calendar-view';
import type { Range } from './date-limits';
import { type Day, dayToIso } from './date-parts';
import { DateTimeSwitcher } from './date-time-switcher';
import { getDefaultConverter } from './default-converters';
import { CommandButton } from './picker/command-button';
import type { PickerView } from './picker/picker-view';
import { setMinutes, type TimeSettings } from './wheels/time-model';
import { TimeWheels } from './wheels/time-wheels';

export interface DateTimeOwner extends CalendarOwner {
  /** The day of the value, or the one to begin with. */
  getStartDay(): Day;
  /** What the wheels show for a day that was chosen, or else for the value. */
  getTimeSettings(day?: Day): TimeSettings;
  /** The present time, where the picker offers it. */
  getOfferedNow(range: Range): number | undefined;
  /** Makes what was typed the value before something else is chosen. */
  enterTyped(event: Event): void;
  /** The user is done; without a choice they have taken it back. Times are minutes since midnight. */
  chooseDateTime(choice: { day: Day; time: number } | undefined, event: Event): void;
}

/** A calendar and wheels, of which one shows at a time. What is chosen there counts once the user is done. */
export class DateTimeView implements PickerView, CalendarOwner {
  readonly element = document.createElement('div');
  readonly #calendar: CalendarView;
  readonly #wheels: TimeWheels;
  readonly #timeSide = document.createElement('div');
  readonly #now: CommandButton;
  readonly #timeFooter = document.createElement('div');
  readonly #switcher: DateTimeSwitcher;
  #isTimeShown = false;
  /** The day that was chosen here. */
  #day?: Day;

  constructor(
    private readonly owner: DateTimeOwner,
    private readonly timeConverter: ConverterInstance,
  ) {
    this.#calendar = new CalendarView(this);
    this.#wheels = new TimeWheels(timeConverter);
    this.#wheels.model.onChange = () => this.#updateSwitcher();
    this.#switcher = new DateTimeSwitcher({
      cancel: (event) => owner.chooseDateTime(undefined, event),
      finish: (event) => owner.chooseDateTime({ day: this.#getDay(), time: this.#wheels.model.value }, event),
      switchSide: () => {
        this.showSide(this.#isTimeShown ? 'date' : 'time');
        this.focus();
      },
    });
    this.#now = new CommandButton({ className: 'zq-timepicker-now' }, () => {
      const now = this.#getNow();
      if (now !== undefined) this.#wheels.model.turnAll(now);
    });
    this.#timeFooter.className = 'zq-timepicker-footer';
    this.#timeFooter.append(this.#now.element);
    this.#timeSide.className = 'zq-timepicker-content';
    this.#timeSide.append(this.#wheels.element, this.#timeFooter);
    const sides = document.createElement('div');
    sides.className = 'zq-datetimepicker-sides';
    sides.append(this.#calendar.element, this.#timeSide);
    this.element.append(this.#switcher.header, sides, this.#switcher.footer);
  }

  open(): void {
    this.#day = undefined;
    this.#wheels.open(this.owner.getTimeSettings());
    this.#calendar.open();
    this.showSide('date');
  }

  update(): void {
    this.#wheels.model.setProperties(this.owner.getTimeSettings(this.#day));
    this.#calendar.update();
    this.#updateSwitcher();
  }

  follow(): void {
    this.#day = undefined;
    this.#wheels.open(this.owner.getTimeSettings());
    this.#calendar.follow();
    this.#updateSwitcher();
  }

  focus(options?: FocusOptions): void {
    if (this.#isTimeShown) this.#wheels.focus(options);
    else this.#calendar.focus(options);
  }

  destroy(): void {
    this.#calendar.destroy();
    this.#wheels.destroy();
  }

  showSide(side: 'date' | 'time'): void {
    this.#isTimeShown = side === 'time';
    this.#calendar.element.classList.toggle('zq-datetimepicker-away', this.#isTimeShown);
    this.#timeSide.classList.toggle('zq-datetimepicker-away', !this.#isTimeShown);
    this.#updateSwitcher();
  }

  // What the calendar asks

  getCalendarSettings(): CalendarSettings {
    return { ...this.owner.getCalendarSettings(), selected: this.#getDay() };
  }

  /** The time that was typed stays. */
  chooseDay(day: Day, event: Event): void {
    this.owner.enterTyped(event);
    this.#day = day;
    this.update();
  }

  getTranslatedString(key: string, parameters?: object): string {
    return this.owner.getTranslatedString(key, parameters);
  }

  #getDay(): Day {
    return this.#day ?? this.owner.getStartDay();
  }

  #getNow(): number | undefined {
    return this.owner.getOfferedNow(this.#wheels.model.range);
  }

  #updateSwitcher(): void {
    this.#now.update({ label: this.owner.getTranslatedString('currentTimeText') });
    this.#timeFooter.hidden = this.#getNow() === undefined;
    this.#switcher.update({
      isTimeShown: this.#isTimeShown,
      text: this.#isTimeShown ? this.#describeTime() : this.#describeDay(),
      getText: (key) => this.owner.getTranslatedString(key),
    });
  }

  #describeDay(): string {
    return getDefaultConverter('date').format(dayToIso(this.#getDay()));
  }

  #describeTime(): string {
    // Any day will do.
    const clock = setMinutes('2000-01-01T00:00:00', this.#wheels.model.value);
    return String(this.timeConverter.format?.(clock) ?? '');
  }
}
