import { FocusUtils } from 'zqs/zqfocusutils';
import type { Day } from '../date-parts';
import type { PickerView } from '../picker/picker-view';
import { Calendar, type CalendarOwner } from './calendar';
import type { CalendarSettings } from './calendar-settings';

/** A calendar as the picker of a field. */
export class CalendarView implements PickerView, CalendarOwner {
  readonly element = document.createElement('div');
  readonly #calendar: Calendar;
  /** Where the calendar has gone by itself, or with a choice. */
  #place?: Day;

  constructor(private readonly owner: CalendarOwner) {
    this.#calendar = new Calendar(this);
    this.element.className = 'zq-datepicker-content';
    this.element.append(this.#calendar.element);
  }

  open(): void {
    this.#calendar.open(this.owner.getCalendarSettings().selected);
    this.#place = this.#calendar.cursor;
  }

  /** Goes to another value, but not while the user is looking for one here and has left the former. */
  update(): void {
    const { selected } = this.owner.getCalendarSettings();
    const isInUse = FocusUtils.containsFocus(this.element) || this.element.matches(':hover');
    const isAway = isInUse && this.#calendar.cursor !== this.#place;
    if (selected === undefined || isAway) this.#calendar.update();
    else this.#calendar.follow(selected);
    this.#place = selected ?? this.#place;
  }

  follow(): void {
    this.#place = this.#calendar.cursor;
    this.update();
  }

  focus(options?: FocusOptions): void {
    this.#calendar.focus(options);
  }

  destroy(): void {
    this.#calendar.destroy();
  }

  // What the calendar asks

  getCalendarSettings(): CalendarSettings {
    return this.owner.getCalendarSettings();
  }

  /** Nobody looks for a day any more, so the calendar goes along when the page corrects the choice at once. */
  chooseDay(day: Day, event: Event): void {
    this.#place = day;
    this.owner.chooseDay(day, event);
  }

  getTranslatedString(key: string, parameters?: object): string {
    return this.owner.getTranslatedString(key, parameters);
  }
}
