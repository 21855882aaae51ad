import { addMonths, type Day, getDayOfMonth, getDayParts, getWeekday } from '../date-parts';
import { type CalendarView, CHOICE_MONTHS, getChoicePage, MONTHS, PAGE_MONTHS } from './calendar-pages';
import { getDistance, WEEKDAYS } from './month-days';

/** Months and years to choose from stand in as many columns. */
export const CHOICE_COLUMNS = 3;

interface Surroundings {
  view: CalendarView;
  isLeftToRight: boolean;
  /** 0 for Sunday to 6 for Saturday. */
  firstWeekday: number;
}

/** The cells between the cursor and where an arrow leads. */
function countSteps(key: string, columns: number, isLeftToRight: boolean): number {
  const forwards = isLeftToRight ? 1 : -1;
  switch (key) {
    case 'ArrowRight':
      return forwards;
    case 'ArrowLeft':
      return -forwards;
    case 'ArrowDown':
      return columns;
    case 'ArrowUp':
      return -columns;
    default:
      return 0;
  }
}

/** The day to which a key moves the cursor of a calendar; nothing for other keys. */
export function getDayByKey(
  cursor: Day,
  { key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>,
  { view, isLeftToRight, firstWeekday }: Surroundings,
): Day | undefined {
  const steps = countSteps(key, view === 'day' ? WEEKDAYS : CHOICE_COLUMNS, isLeftToRight);
  if (steps) return view === 'day' ? cursor + steps : addMonths(cursor, steps * CHOICE_MONTHS[view]);
  if (key === 'PageUp' || key === 'PageDown') {
    const months = view === 'day' && shiftKey ? MONTHS : PAGE_MONTHS[view];
    return addMonths(cursor, key === 'PageUp' ? -months : months);
  }
  if (key !== 'Home' && key !== 'End') return undefined;
  if (view === 'day') {
    const start = cursor - getDistance(firstWeekday, getWeekday(cursor));
    return key === 'Home' ? start : start + WEEKDAYS - 1;
  }
  const { start, end } = getChoicePage(view, cursor);
  return getDayOfMonth(key === 'Home' ? start : end - CHOICE_MONTHS[view], getDayParts(cursor).date);
}
