import type { SortCriterion } from './data-provider';
import { readPath } from './row-access';

export type Comparator<T = unknown> = (value1: T, value2: T) => number;

const collators = new Map<string, Intl.Collator>();

/** Texts sort as people of the page's language expect, and numbers within them by their value. */
function getCollator(): Intl.Collator {
  const { lang } = document.documentElement;
  let collator = collators.get(lang);
  if (!collator) {
    collator = new Intl.Collator(lang || undefined, { numeric: true });
    collators.set(lang, collator);
  }
  return collator;
}

function compareNaturally(value1: unknown, value2: unknown): number {
  if (value1 === value2) return 0;
  // What has no value comes first.
  if (value1 == null || value2 == null) return Number(value1 != null) - Number(value2 != null);
  if (typeof value1 === 'string' && typeof value2 === 'string') return getCollator().compare(value1, value2);
  const [order1, order2] = [value1, value2] as [number, number];
  return order1 < order2 ? -1 : Number(order1 > order2);
}

export const SortUtils = {
  /** The order of field values that sorting on the client uses. */
  getNaturalSortComparator: (): Comparator => compareNaturally,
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
