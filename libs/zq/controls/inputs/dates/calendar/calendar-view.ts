import { FocusUtils } from 'zqs/zqfocusutils';
import type { PickerView } from '../picker/picker-view';
import { Calendar, type CalendarOwner } from './calendar';

/** A calendar as the picker of a field. */
export class CalendarView implements PickerView {
  readonly element = document.createElement('div');
  readonly #calendar: Calendar;

  constructor(private readonly owner: CalendarOwner) {
    this.#calendar = new Calendar(owner);
    this.element.className = 'zq-datepicker-content';
    this.element.append(this.#calendar.element);
  }

  open(): void {
    this.#calendar.open(this.owner.getCalendarSettings().selected);
  }

  /** Goes to another value, but not while the user is looking for one here. */
  update(): void {
    const { selected } = this.owner.getCalendarSettings();
    const isInUse = FocusUtils.containsFocus(this.element) || this.element.matches(':hover');
    if (selected === undefined || isInUse) this.#calendar.update();
    else this.#calendar.follow(selected);
  }

  focus(options?: FocusOptions): void {
    this.#calendar.focus(options);
  }

  destroy(): void {
    this.#calendar.destroy();
  }
}
