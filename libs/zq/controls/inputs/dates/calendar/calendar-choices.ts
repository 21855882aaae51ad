/*
 * Shows a page of months or years as a grid, under a button with the year or the span of years.
 * Each update sets the view and the first month of the page, and cells and button are worked out
 * from these two. Finding the month of a node rests on the same state, so it answers for the page
 * that was shown last.
 */
import { getOfferedYears } from '../date-limits';
import {
  type Day,
  getDayOfMonth,
  getDayParts,
  getLastDay,
  getMonth,
  getYear,
  type Month,
} from '../date-parts';
import { CommandButton } from '../picker/command-button';
import { CalendarGrid, type GridCell } from './calendar-grid';
import { CHOICE_COLUMNS } from './calendar-keys';
import { makeTitle } from './calendar-month';
import { CHOICE_MONTHS, getChoicePage, MONTHS, PAGE_MONTHS, YEARS } from './calendar-pages';
import type { CalendarSettings } from './calendar-settings';
import { formatYear, getFieldName } from './calendar-texts';

/** The months of a year, or the years of a decade, in place of the days. */
export class CalendarChoices {
  readonly element = document.createElement('div');
  readonly grid = new CalendarGrid(Math.ceil(MONTHS / CHOICE_COLUMNS), CHOICE_COLUMNS);
  readonly #yearButton: CommandButton;
  #view: 'month' | 'year' = 'month';
  #start: Month = 0;

  constructor(openYears: () => void) {
    const title = makeTitle();
    this.#yearButton = new CommandButton({ className: 'zq-datepicker-year' }, openYears);
    title.append(this.#yearButton.element);
    this.element.className = 'zq-datepicker-group zq-datepicker-choices';
    this.element.append(title, this.grid.element);
  }

  /** The month, or the January, that the node stands for. */
  findMonth(node: Node): Month {
    // The node has to be in a cell: for others the index is -1, which gives a month before the
    // page.
    return this.#start + this.grid.findIndex(node) * CHOICE_MONTHS[this.#view];
  }

  update(view: 'month' | 'year', cursor: Day, settings: CalendarSettings): void {
    // View and start come first, since the cells read both.
    this.#view = view;
    this.#start = getChoicePage(view, cursor).start;
    const disabled = settings.isDisabled || view === 'year';
    this.#yearButton.update({ label: describeYears(view, this.#start), disabled });
    this.grid.element.setAttribute('aria-label', getFieldName(view));
    const count = PAGE_MONTHS[view] / CHOICE_MONTHS[view];
    // The grid has room for the months of a year. Cells from the count on get nothing and turn
    // blank.
    this.grid.update((index) => (index < count ? this.#getCell(index, cursor, settings) : undefined));
  }

  #getCell(index: number, cursor: Day, settings: CalendarSettings): GridCell {
    const { isDisabled, monthNames, reach, selected, today } = settings;
    const size = CHOICE_MONTHS[this.#view];
    const month = this.#start + index * size;
    // Overlap is enough: when the reach begins on 15 March, March can still be chosen, but
    // February can't.
    const isInReach = getLastDay(month + size - 1) >= reach.first && getDayOfMonth(month, 1) <= reach.last;
    const holds = (day?: Day) => day !== undefined && getMonth(day) >= month && getMonth(day) < month + size;
    // A choice out of reach can still hold the cursor; only a disabled calendar has none.
    return {
      text: this.#view === 'month' ? monthNames[index] : formatYear(getYear(month)),
      isDisabled: isDisabled || !isInReach || !this.#isOffered(getYear(month), cursor, settings),
      isSelected: holds(selected),
      isPresent: holds(today),
      isCursor: holds(cursor) && !isDisabled,
    };
  }

  #isOffered(year: number, cursor: Day, { yearRange, today }: CalendarSettings): boolean {
    // The range of years limits just the view of years. Months depend on the reach alone.
    if (this.#view === 'month' || !yearRange) return true;
    const years = getOfferedYears(yearRange, getDayParts(today).fullYear, getDayParts(cursor).fullYear);
    return year >= years.first && year <= years.last;
  }
}

/** Names the year or the decade that begins with the month. */
export function describeYears(view: 'month' | 'year', start: Month): string {
  const year = getYear(start);
  return view === 'month' ? formatYear(year) : `${formatYear(year)} – ${formatYear(year + YEARS - 1)}`;
}
