/*
 * Draws one month as a title with two buttons above a table of weeks. `update` first stores the
 * month and the day of the first cell, and the title, headers and cells are then derived from
 * these two. A cell's day is the grid start plus its index; `findDay` goes the same way back from
 * a node, so it answers for the month drawn last. The buttons only report that month through the
 * callback.
 */
import { type Day, getMonth, getYear, type Month } from '../date-parts';
import { CommandButton } from '../picker/command-button';
import { CalendarGrid, type GridCell } from './calendar-grid';
import { formatMonth, formatYear, getFieldName, getWeekdayNames, getWeekNumber } from './calendar-texts';
import { getGridStart, WEEKDAYS, WEEKS } from './month-days';

export interface MonthLook {
  monthNames: readonly string[];
  /** 0 for Sunday to 6 for Saturday. */
  firstWeekday: number;
  isMonthFirst: boolean;
  hasWeekNumbers: boolean;
  isDisabled: boolean;
}

/** One month of a calendar: its title, whose parts lead to other months and years, and its days. */
export class CalendarMonth {
  readonly element = document.createElement('div');
  readonly grid = new CalendarGrid(WEEKS, WEEKDAYS);
  readonly #title = makeTitle();
  readonly #monthButton: CommandButton;
  readonly #yearButton: CommandButton;
  readonly #weekdays = this.grid.element.createTHead().insertRow();
  #month: Month = 0;
  #gridStart: Day = 0;
  /** What the table has besides its days, as a text that compares. */
  #shownLook = '';

  constructor(openView: (view: 'month' | 'year', month: Month) => void) {
    // The month is read at the click, not here, so buttons made once report the month drawn last.
    this.#monthButton = new CommandButton({ className: 'zq-datepicker-month' }, () =>
      openView('month', this.#month),
    );
    this.#yearButton = new CommandButton({ className: 'zq-datepicker-year' }, () =>
      openView('year', this.#month),
    );
    this.element.className = 'zq-datepicker-group';
    this.element.append(this.#title, this.grid.element);
  }

  /** The day that the node stands for; nothing for what is no day. */
  findDay(node: Node): Day | undefined {
    // An index below 0 would still add up to a day before the grid, so it has to be ruled out as
    // well.
    const index = this.grid.findIndex(node);
    const day = this.#gridStart + index;
    return index >= 0 && getMonth(day) === this.#month ? day : undefined;
  }

  update(month: Month, look: MonthLook, getCell: (day: Day) => GridCell): void {
    this.#month = month;
    this.#gridStart = getGridStart(month, look.firstWeekday);
    this.#updateTitle(look);
    this.#updateWeeks(look);
    this.grid.update((index) => {
      const day = this.#gridStart + index;
      // The days of the neighbours stay blank.
      return getMonth(day) === month ? getCell(day) : undefined;
    });
  }

  #updateTitle({ monthNames, isMonthFirst, isDisabled: disabled }: MonthLook): void {
    const year = getYear(this.#month);
    // Months are counted through the years: 24292 is in 2024, and 24292 - 2024 * 12 = 4 picks the
    // fifth name.
    this.#monthButton.update({ label: monthNames[this.#month - year * 12], disabled });
    this.#yearButton.update({ label: formatYear(year), disabled });
    const { element: monthElement } = this.#monthButton;
    const { element: yearElement } = this.#yearButton;
    const [first, last] = isMonthFirst ? [monthElement, yearElement] : [yearElement, monthElement];
    // Appending moves nodes that are already there, which would take the focus from a button, so
    // it happens only when the order changes.
    if (this.#title.firstChild !== first || this.#title.lastChild !== last) this.#title.append(first, last);
    this.grid.element.setAttribute('aria-label', formatMonth(this.#month, monthNames));
  }

  #updateWeeks({ firstWeekday, hasWeekNumbers }: MonthLook): void {
    const names = getWeekdayNames();
    // The first day counts only with week numbers. Without them turning the page leaves the
    // headers as they are.
    const look = JSON.stringify([names.short, firstWeekday, hasWeekNumbers && this.#gridStart]);
    if (look === this.#shownLook) return;
    this.#shownLook = look;
    this.#weekdays.replaceChildren(
      ...Array.from({ length: WEEKDAYS }, (_, column) => {
        // With weeks from Monday (1), column 6 gives (1 + 6) % 7 = 0, which is Sunday.
        const weekday = (firstWeekday + column) % WEEKDAYS;
        const header = makeHeader('col', names.short[weekday]);
        header.abbr = names.long[weekday];
        return header;
      }),
    );
    for (const number of this.grid.body.querySelectorAll('th')) number.remove();
    if (!hasWeekNumbers) return;
    const corner = makeHeader('col', '');
    corner.setAttribute('aria-label', getFieldName('weekOfYear'));
    this.#weekdays.prepend(corner);
    [...this.grid.body.rows].forEach((row, index) => {
      const firstDay = this.#gridStart + index * WEEKDAYS;
      // A month is longer than a row, so a row with any of its days has one at an end. Other rows
      // get an empty header, which keeps the columns aligned.
      const isOfMonth = [firstDay, firstDay + WEEKDAYS - 1].some((day) => getMonth(day) === this.#month);
      row.prepend(makeHeader('row', isOfMonth ? String(getWeekNumber(firstDay)) : ''));
    });
  }
}

/** Says what shows. Whoever turns the pages stays on the arrow, and hears where that leads. */
export function makeTitle(): HTMLElement {
  const title = document.createElement('div');
  title.className = 'zq-datepicker-title';
  title.setAttribute('aria-live', 'polite');
  // When only one of the two labels changes, both are still read out together.
  title.setAttribute('aria-atomic', 'true');
  return title;
}

function makeHeader(scope: string, text: string): HTMLTableCellElement {
  const header = document.createElement('th');
  header.scope = scope;
  header.textContent = text;
  return header;
}
