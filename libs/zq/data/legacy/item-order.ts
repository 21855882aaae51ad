/**
 * An order of items as the older data layer takes it: names of attributes, separated by commas; a function that gives
 * what to sort an item by, which may be a text of several parts; or a function that compares two items.
 */
export type ItemOrder<T> = string | ((item: T) => unknown) | ((item1: T, item2: T) => number);

interface OrderOptions<T> {
  read(item: T, attribute: string): unknown;
  /** -1 turns the order of the values around. What a function of two items says holds as it is. */
  direction?: number;
  /** What functions are called on. */
  context?: unknown;
}

/** The order of single values. What is missing comes first, and values of different kinds go by their kind. */
export function compareKeys(value1: unknown, value2: unknown): number {
  const isMissing1 = value1 == null || Number.isNaN(value1);
  const isMissing2 = value2 == null || Number.isNaN(value2);
  if (isMissing1 || isMissing2) return Number(isMissing2) - Number(isMissing1);
  const [kind1, kind2] = [typeof value1, typeof value2];
  if (kind1 !== kind2) return kind1 < kind2 ? -1 : 1;
  return value1 < value2 ? -1 : Number(value1 > value2);
}

function toParts(key: unknown): unknown[] {
  return typeof key === 'string' ? key.split(',') : [key];
}

/** Without an order all items are equal. */
export function makeItemComparator<T>(
  order: ItemOrder<T> | null | undefined,
  { read, direction = 1, context }: OrderOptions<T>,
): (item1: T, item2: T) => number {
  if (typeof order === 'function' && order.length > 1) {
    return (item1, item2) => (order as (item1: T, item2: T) => number).call(context, item1, item2);
  }
  let getKeys: (item: T) => unknown[] = () => [];
  if (typeof order === 'string') {
    const names = order.split(',').map((name) => name.trim());
    getKeys = (item) => names.map((name) => read(item, name));
  } else if (order) {
    getKeys = (item) => toParts((order as (item: T) => unknown).call(context, item));
  }
  return (item1, item2) => {
    const [keys1, keys2] = [getKeys(item1), getKeys(item2)];
    for (let i = 0; i < Math.max(keys1.length, keys2.length); i++) {
      const result = compareKeys(keys1[i], keys2[i]);
      if (result !== 0) return direction < 0 ? -result : result;
    }
    return 0;
  };
}
