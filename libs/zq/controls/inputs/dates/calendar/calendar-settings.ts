import type { Range } from '../date-limits';
import type { Day } from '../date-parts';

/** What an application says of a day. */
export interface DayLook {
  disabled?: boolean;
  /** Classes for its cell, separated by blanks. */
  className?: string;
}

/** What a calendar shows, as it is now. */
export interface CalendarSettings {
  /** The days that can be chosen. */
  range: Range;
  /** The days that can be gone to. */
  reach: Range;
  today: Day;
  /** The day that is chosen. */
  selected?: Day;
  isDisabled: boolean;
  /** Whether no day can be chosen, while the pages can still be turned. */
  isReadOnly: boolean;
  /** The months that show at once. */
  layout: readonly [rows: number, columns: number];
  /** How many months show before the one that the calendar is opened for. */
  leadingMonths: number;
  yearRange?: string | null;
  monthNames: readonly string[];
  hasWeekNumbers: boolean;
  hasTodayButton: boolean;
  getDayLook(day: Day): DayLook;
}
