/** The calendar: months under their titles, and other months and years to jump to. It knows no field. */
import { clamp } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import type { TouchGestures } from 'zqs/zqtouchgestures';
import { addMonths, type Day, getDayOfMonth, getDayParts, getMonth, type Month } from '../date-parts';
import { CommandButton } from '../picker/command-button';
import { CalendarChoices, describeYears } from './calendar-choices';
import type { CalendarGrid, GridCell } from './calendar-grid';
import { getDayByKey } from './calendar-keys';
import { CalendarMonth } from './calendar-month';
import { type CalendarView, canTurn, getChoicePage, PAGE_MONTHS, type Page } from './calendar-pages';
import type { CalendarSettings } from './calendar-settings';
import { formatDay, formatMonth, getFirstWeekday, isMonthPriorToYear } from './calendar-texts';
import { slidePage, watchPageSwipes } from './page-swipes';

/**
 * The settings are asked for again at every `open` and `update`, so the owner calls one of these
 * when something has changed.
 */
export interface CalendarOwner {
  getCalendarSettings(): CalendarSettings;
  chooseDay(day: Day, event: Event): void;
  getTranslatedString(key: string, parameters?: object): string;
}

/**
 * Cursor, view and first month say where the calendar is. Methods that move it change these first
 * and then call `update`, which draws everything from them. Nothing is drawn before the first
 * `open`, `follow` or `update`.
 */
export class Calendar {
  readonly element = document.createElement('div');
  readonly #body = document.createElement('div');
  readonly #footer = document.createElement('div');
  readonly #previous: CommandButton;
  readonly #next: CommandButton;
  readonly #today: CommandButton;
  readonly #choices = new CalendarChoices(() => this.#openView('year'));
  /**
   * Kept from one drawing to the next and given other months to show, so that turning a page makes
   * no new tables.
   */
  readonly #months: CalendarMonth[] = [];
  readonly #gestures?: TouchGestures;
  #settings: CalendarSettings;
  #view: CalendarView = 'day';
  /** Where a chosen year leads back to. */
  #viewBeforeYears: CalendarView = 'day';
  /** The day where the keys are. */
  #cursor: Day = 0;
  /**
   * Counts in the day view only; the pages of months and years follow from the cursor.
   */
  #firstMonth: Month = 0;

  constructor(private readonly owner: CalendarOwner) {
    // The owner is asked while the calendar is still being made, so it must be able to answer by
    // then.
    this.#settings = owner.getCalendarSettings();
    this.#previous = this.#makeArrow('prev', -1);
    this.#next = this.#makeArrow('next', 1);
    this.#today = new CommandButton({ className: 'zq-datepicker-current' }, () => this.#goToToday());
    this.#body.className = 'zq-datepicker-months';
    // Listening on the body covers whatever parts are shown in it, so they can be exchanged
    // freely.
    this.#body.addEventListener('click', (event) => this.#handleClick(event));
    this.#body.addEventListener('keydown', (event) => this.#handleKey(event));
    this.#footer.className = 'zq-datepicker-buttonpane';
    this.#footer.append(this.#today.element);
    this.element.className = 'zq-datepicker';
    this.element.append(this.#previous.element, this.#next.element, this.#body, this.#footer);
    if (!DomUtils.isTouchSupported()) return;
    this.#gestures = watchPageSwipes(this.#body, (direction) => this.turnPage(direction));
  }

  get cursor(): Day {
    return this.#cursor;
  }

  /** Begins at a day; without one at today, or the day next to it that can be reached. */
  open(day?: Day): void {
    this.#settings = this.owner.getCalendarSettings();
    // Only today is brought into reach; a day that is passed in is taken as it is.
    this.#cursor = day ?? this.#keepInReach(this.#settings.today);
    this.#view = 'day';
    this.#drawAroundCursor();
  }

  /** Moves to the day that is chosen now. The months stay as they are when it is in one of them. */
  follow(day: Day): void {
    this.#cursor = day;
    this.#keepCursorInSight();
    this.update();
  }

  /** Draws what has changed. Who has the focus in a cell goes on with the cursor, and nobody else. */
  update(): void {
    this.#settings = this.owner.getCalendarSettings();
    // Looked up before drawing, because drawing may remove the element that has the focus.
    const hadFocus = FocusUtils.containsFocus(this.#body);
    const isInCell = hadFocus && document.activeElement?.closest('td');
    if (this.#view === 'day') this.#drawDays();
    else this.#choices.update(this.#view, this.#cursor, this.#settings);
    this.#show(this.#view === 'day' ? this.#months : [this.#choices]);
    this.#updateButtons();
    // From a cell the focus moves along with the cursor. From elsewhere in the body, such as a
    // title button, it moves only if its element has gone.
    if (isInCell || (hadFocus && !FocusUtils.containsFocus(this.#body))) this.focus();
  }

  focus(options?: FocusOptions): void {
    // Days of neighbouring months stay blank, so the cursor's day is drawn in no more than one of
    // the months.
    for (const { grid } of this.#getParts()) grid.getCursor()?.focus(options);
  }

  turnPage(direction: 1 | -1): void {
    // Swipes come here without passing a button that could be disabled, so the limits are checked
    // here too.
    if (this.#settings.isDisabled || !canTurn(direction, this.#getPage(), this.#settings.reach)) return;
    const months = direction * PAGE_MONTHS[this.#view];
    this.#cursor = addMonths(this.#cursor, months);
    // Moving the first month by as much as the cursor keeps the cursor in the same place among
    // several months. In the day view this is one month, however many show.
    this.#firstMonth += months;
    this.update();
    slidePage(this.#body, direction);
    // There may be no further page, and then the arrow can't keep the focus.
    if (document.activeElement?.matches(':disabled')) this.focus();
  }

  destroy(): void {
    this.#gestures?.destroy();
  }

  // Where the calendar is

  #goToToday(): void {
    // Needs no check against the reach, since `#updateButtons` hides the footer when today lies
    // outside it.
    this.#cursor = this.#settings.today;
    this.#view = 'day';
    this.#drawAroundCursor();
    this.focus();
  }

  #drawAroundCursor(): void {
    const [rows, columns] = this.#settings.layout;
    // Where there is room for it, since the cursor has to show.
    const leadingMonths = Math.min(this.#settings.leadingMonths, rows * columns - 1);
    // With three months showing and five leading ones wanted, min(5, 3 - 1) = 2 puts the cursor's
    // month last.
    this.#firstMonth = getMonth(this.#cursor) - leadingMonths;
    this.update();
  }

  #keepInReach(day: Day): Day {
    const { first, last } = this.#settings.reach;
    return clamp(day, first, last);
  }

  /**
   * Shifts the months no further than needed. If 100 and 101 show, `end` is 102; a cursor in 103
   * moves the first month by 103 - 102 + 1 = 2, so that 102 and 103 show.
   */
  #keepCursorInSight(): void {
    const { start, end } = this.#getMonthsPage();
    const month = getMonth(this.#cursor);
    if (month < start) this.#firstMonth = month;
    else if (month >= end) this.#firstMonth += month - end + 1;
  }

  #getMonthsPage(): Page {
    const [rows, columns] = this.#settings.layout;
    return { start: this.#firstMonth, end: this.#firstMonth + rows * columns };
  }

  #getPage(): Page {
    return this.#view === 'day' ? this.#getMonthsPage() : getChoicePage(this.#view, this.#cursor);
  }

  #openView(view: 'month' | 'year'): void {
    if (this.#settings.isDisabled) return;
    // Has to come before the view changes: years opened from the months lead back there, and those
    // opened from the days lead back to the days.
    if (view === 'year') this.#viewBeforeYears = this.#view;
    this.#view = view;
    this.update();
    this.focus();
  }

  // What it shows

  #getParts(): readonly { element: HTMLElement; grid: CalendarGrid }[] {
    return this.#view === 'day' ? this.#months : [this.#choices];
  }

  #show(parts: readonly { element: HTMLElement }[]): void {
    const elements = parts.map(({ element }) => element);
    const { children } = this.#body;
    // Replacing the children takes them out of the document for a moment, and the focus with them,
    // so it is done only when other parts are to show.
    const isShown = children.length === elements.length && elements.every((one, i) => one === children[i]);
    if (!isShown) this.#body.replaceChildren(...elements);
  }

  #drawDays(): void {
    const { start, end } = this.#getMonthsPage();
    while (this.#months.length < end - start) this.#months.push(this.#makeMonth());
    // Cuts off months that a smaller layout no longer needs; their elements leave the page in
    // `#show`.
    this.#months.length = end - start;
    const look = {
      monthNames: this.#settings.monthNames,
      hasWeekNumbers: this.#settings.hasWeekNumbers,
      isDisabled: this.#settings.isDisabled,
      firstWeekday: getFirstWeekday(),
      isMonthFirst: isMonthPriorToYear(),
    };
    const getCell = (day: Day) => this.#getCell(day);
    this.#months.forEach((month, index) => void month.update(start + index, look, getCell));
    this.#body.style.setProperty('--zq-datepicker-columns', String(this.#settings.layout[1]));
  }

  #getCell(day: Day): GridCell {
    // `getDayLook` is taken off the settings and called alone, so it can't rely on `this`.
    const { range, today, selected, isDisabled, isReadOnly, getDayLook } = this.#settings;
    const { disabled, className } = getDayLook(day);
    // Both ends belong to the range. It decides what can be chosen, while the reach decides where
    // the cursor and the pages can go.
    const isInRange = day >= range.first && day <= range.last;
    return {
      text: String(getDayParts(day).date),
      label: formatDay(day),
      isDisabled: isDisabled || isReadOnly || !isInRange || disabled === true,
      isSelected: day === selected,
      isPresent: day === today,
      isCursor: day === this.#cursor && !isDisabled,
      className,
    };
  }

  #makeMonth(): CalendarMonth {
    return new CalendarMonth((view, month) => {
      // The views of months and years find their page from the cursor, so it first goes to the
      // month whose title was used.
      this.#cursor = getDayOfMonth(month, getDayParts(this.#cursor).date);
      this.#openView(view);
    });
  }

  #makeArrow(name: 'prev' | 'next', direction: 1 | -1): CommandButton {
    const icon = `zq-clickable-icon-nocontext zq-icon-directional zq-datepicker-${name}-arrow`;
    return new CommandButton({ className: `zq-datepicker-${name}-icon`, icon }, () =>
      this.turnPage(direction),
    );
  }

  #updateButtons(): void {
    const { hasTodayButton, isDisabled, reach, today } = this.#settings;
    const page = this.#getPage();
    const size = PAGE_MONTHS[this.#view];
    const updateArrow = (button: CommandButton, direction: 1 | -1, key: string, start: Month) =>
      button.update({
        label: this.owner.getTranslatedString(key, { period: this.#describePage(start) }),
        disabled: isDisabled || !canTurn(direction, page, reach),
      });
    // Each label names what newly comes into sight. With months 100 and 101 showing, the arrows
    // name 99 and 102; among the years they name the decades on either side.
    updateArrow(this.#previous, -1, 'previous', page.start - size);
    updateArrow(this.#next, 1, 'next', page.end);
    this.#today.update({ label: this.owner.getTranslatedString('currentText'), disabled: isDisabled });
    this.#footer.hidden = !hasTodayButton || today < reach.first || today > reach.last;
  }

  #describePage(start: Month): string {
    return this.#view === 'day'
      ? formatMonth(start, this.#settings.monthNames)
      : describeYears(this.#view, start);
  }

  // What the user does

  #handleClick(event: Event): void {
    const target = event.target as HTMLElement;
    // Cells that are not enabled, and whatever else is in the body, are passed over.
    if (target.closest('a.zq-enabled')) this.#choose(target, event);
  }

  #choose(target: HTMLElement, event: Event): void {
    const day = this.#findDay(target);
    if (day === undefined) return;
    this.#cursor = day;
    if (this.#view === 'day') {
      // Nothing is drawn here. The new choice shows once the owner has taken it into its settings
      // and has the calendar updated.
      this.owner.chooseDay(day, event);
      return;
    }
    // A chosen month leads to its days, a chosen year to where the years were opened from. The
    // view has to be set before drawing.
    this.#view = this.#view === 'year' ? this.#viewBeforeYears : 'day';
    this.#drawAroundCursor();
    this.focus();
  }

  /** The day that a cell stands for. Another month or year keeps what it can of the former day. */
  #findDay(target: HTMLElement): Day | undefined {
    if (this.#view === 'day') {
      return this.#months.map((month) => month.findDay(target)).find((day) => day !== undefined);
    }
    const { month, date } = getDayParts(this.#cursor);
    const start = this.#choices.findMonth(target);
    // A year's cell gives only where the year starts, so the cursor's month within its year is
    // added to that.
    return getDayOfMonth(this.#view === 'year' ? start + month : start, date);
  }

  #handleKey(event: KeyboardEvent): void {
    const target = event.target as HTMLElement;
    const key = getPressedKey(event);
    // Shift is let through, because `getDayByKey` turns by a year with it.
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    if (this.#settings.isDisabled || !target.closest('td')) return;
    if (key === 'Enter' || key === ' ') {
      // On a cell that can't be chosen nothing happens, but the key still counts as handled.
      if (target.matches('a.zq-enabled')) this.#choose(target, event);
    } else {
      const day = getDayByKey(
        this.#cursor,
        { key, shiftKey: event.shiftKey },
        { view: this.#view, firstWeekday: getFirstWeekday(), isLeftToRight: isLeftToRight() },
      );
      // Keys without a meaning here, such as Tab and Escape, leave before the event is stopped and
      // keep their usual effect.
      if (day === undefined) return;
      // A step beyond the reach ends at its first or last day instead of being ignored.
      this.follow(this.#keepInReach(day));
    }
    // What a key has done isn't done again, neither by its click nor by scrolling.
    event.preventDefault();
    // Keeps listeners further out from acting on the same key.
    event.stopPropagation();
  }
}

function isLeftToRight(): boolean {
  return DomUtils.getReadingDirection() === 'ltr';
}
