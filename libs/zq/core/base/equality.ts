import { Logger } from './zqlogger';

type Members = Record<string, unknown>;

/** The records that are being compared, so that those within them can't lead back there for ever. */
type OpenRecords = Set<object>;

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

/** Value equality: primitives by value, lists in order, records by class and content. */
export function compareValues(value1: unknown, value2: unknown, open?: OpenRecords): boolean {
  if (value1 === value2) return true;
  if (!isRecord(value1) || !isRecord(value2)) return false;
  if (Array.isArray(value1)) return Array.isArray(value2) && _compareArrayValues(value1, value2, open);
  return !Array.isArray(value2) && innerEquals(value1, value2, open);
}

export function _compareArrayValues(list1: unknown[], list2: unknown[], open?: OpenRecords): boolean {
  if (list1.length !== list2.length) return false;
  return list1.every((value, i) => compareValues(value, list2[i], open));
}

/** Deep comparison of two records. Cycles end it with a warning, as unequal. */
export function innerEquals(record1: unknown, record2: unknown, open: OpenRecords = new Set()): boolean {
  if (record1 === record2) return true;
  if (!isRecord(record1) || !isRecord(record2)) return false;
  if (open.has(record1) || open.has(record2)) {
    Logger.warn('cyclic dependency detected', record1, record2);
    return false;
  }
  open.add(record1).add(record2);
  const equal = haveEqualContent(record1, record2, open);
  open.delete(record1);
  open.delete(record2);
  return equal;
}

function haveEqualContent(record1: object, record2: object, open: OpenRecords): boolean {
  if (record1.constructor !== record2.constructor) return false;
  // What others listen to, such as a data provider or an element, has a life of its own, whatever it shows of itself.
  if ('addEventListener' in record1) return false;
  if (record1 instanceof Set) return haveEqualMembers(record1, record2 as Set<unknown>, open);
  if (record1 instanceof Map) return haveEqualEntries(record1, record2 as Map<unknown, unknown>, open);

  const names = Object.keys(record1);
  if (names.length !== Object.keys(record2).length) return false;
  if (names.length === 0) return haveEqualText(record1, record2);
  return names.every((name) => {
    if (!Object.hasOwn(record2, name)) return false;
    return compareValues((record1 as Members)[name], (record2 as Members)[name], open);
  });
}

/** Compares what has no members, such as dates. Instances that hide their content are equal only to themselves. */
function haveEqualText(record1: object, record2: object): boolean {
  const text = JSON.stringify(record1);
  const hidesContent = text === '{}' && (record1.constructor ?? Object) !== Object;
  return !hidesContent && text === JSON.stringify(record2);
}

function haveEqualMembers(set1: Set<unknown>, set2: Set<unknown>, open: OpenRecords): boolean {
  if (set1.size !== set2.size) return false;
  // What is in both sets as it stands needs no search; a member serves only one of the other set.
  const unmatched = [...set2].filter((member) => !set1.has(member));
  for (const member of set1) {
    if (set2.has(member)) continue;
    const match = unmatched.findIndex((other) => compareValues(member, other, open));
    if (match < 0) return false;
    unmatched.splice(match, 1);
  }
  return true;
}

function haveEqualEntries(
  map1: Map<unknown, unknown>,
  map2: Map<unknown, unknown>,
  open: OpenRecords,
): boolean {
  if (map1.size !== map2.size) return false;
  const unmatched = [...map2].filter(([key]) => !map1.has(key));
  for (const [key, value] of map1) {
    if (map2.has(key)) {
      if (!compareValues(value, map2.get(key), open)) return false;
      continue;
    }
    const match = unmatched.findIndex(
      ([otherKey, otherValue]) =>
        compareValues(key, otherKey, open) && compareValues(value, otherValue, open),
    );
    if (match < 0) return false;
    unmatched.splice(match, 1);
  }
  return true;
}

/** Locator of a cell or item: its id, its index or both. An index of 0 counts as absent. */
export interface IdIndexLocator {
  id?: unknown;
  index?: unknown;
}

/** Compares locators of cells and items, given as ids or as records: by id where both have one, and by index. */
export function _compareIdIndexObject(locator1: unknown, locator2: unknown): boolean {
  if (!isRecord(locator1) || !isRecord(locator2)) {
    return locator1 === locator2 && (typeof locator1 === 'number' || typeof locator1 === 'string');
  }
  const { id: id1, index: index1 } = locator1 as IdIndexLocator;
  const { id: id2, index: index2 } = locator2 as IdIndexLocator;
  const bothIds = Boolean(id1 && id2);
  if (bothIds && id1 !== id2) return false;
  return index1 && index2 ? index1 === index2 : bothIds;
}

/** Compares lists of locators regardless of order. */
export function _compareArrayIdIndexObject(list1?: unknown[] | null, list2?: unknown[] | null): boolean {
  const locators1 = list1 ?? [];
  const locators2 = list2 ?? [];
  if (locators1.length !== locators2.length) return false;
  return locators1.every((locator) => locators2.some((other) => _compareIdIndexObject(locator, other)));
}
