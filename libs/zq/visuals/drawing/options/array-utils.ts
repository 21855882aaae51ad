type List<T> = readonly T[] | null | undefined;

export const ArrayUtils = {
  /** The first list with the second one inserted at an index; at any other index it comes last. */
  insert<T>(list1: readonly T[], list2: readonly T[] | null | undefined, index: number): T[] {
    if (!Array.isArray(list2)) return list1 as T[];
    const place = index >= 0 && index < list1.length ? index : list1.length;
    return list1.toSpliced(place, 0, ...list2);
  },

  /** Whether both are missing, or hold the same values in the same order. */
  equals<T>(list1: List<T>, list2: List<T>): boolean {
    if (!list1 || !list2) return !list1 && !list2;
    return list1.length === list2.length && list1.every((item, i) => item === list2[i]);
  },

  hasAnyItem<T>(list: List<T>, items: List<T>): boolean {
    return Boolean(list && items?.some((item) => list.includes(item)));
  },

  /** For many questions about what is in a list. */
  createBooleanMap<T>(list: List<T>): Map<T, true> {
    return new Map(list?.map((item) => [item, true]));
  },

  hasAnyMapItem<T>(map: ReadonlyMap<T, true> | null | undefined, items: List<T>): boolean {
    return Boolean(map && items?.some((item) => map.has(item)));
  },

  /** True also for no items. */
  hasAllMapItems<T>(map: ReadonlyMap<T, true> | null | undefined, items: List<T>): boolean {
    return !items || items.every((item) => map?.has(item));
  },

  /** Takes the item out of the list itself. */
  removeItem<T>(list: T[], item: T): void {
    const index = list.indexOf(item);
    if (index >= 0) list.splice(index, 1);
  },
};
