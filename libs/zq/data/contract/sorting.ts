import { Config } from 'zqs/zqconfig';
import type { SortCriterion } from './data-provider';
import { readPath } from './row-access';

export type Comparator<T = unknown> = (value1: T, value2: T) => number;

export const SortUtils = {
  /**
   * The order of field values that sorting on the client uses: texts as people of the page's language expect, numbers
   * within them by their value, and what has no value first. Ask for it once for each sorting.
   */
  getNaturalSortComparator(): Comparator {
    const { compare } = new Intl.Collator(Config.getLocale(), { numeric: true });
    return (value1, value2) => {
      if (value1 === value2) return 0;
      if (value1 == null || value2 == null) return Number(value1 != null) - Number(value2 != null);
      if (typeof value1 === 'string' || typeof value2 === 'string')
        return compare(String(value1), String(value2));
      return value1 < value2 ? -1 : Number(value1 > value2);
    };
  },
};

/** Compares rows by the first criterion, ties by the next. */
export function makeRowComparator<D>(criteria: SortCriterion[]): Comparator<D> {
  const compare = SortUtils.getNaturalSortComparator();
  return (row1, row2) => {
    for (const { attribute, direction } of criteria) {
      const order = compare(readPath(row1, attribute), readPath(row2, attribute));
      if (order !== 0) return direction === 'descending' ? -order : order;
    }
    return 0;
  };
}
