/*
 * Measures busy states, deep comparison and deep merging in two ways: against a plain counterpart
 * written here, and against themselves at ten times the size. The ratio shows what the toolkit
 * adds to the bare work, while the growth shows whether the time stays near proportion to the
 * size. Comparing and merging take their input from the same maker of nested records, whose
 * content depends only on the number of leaves.
 */
import { expect, it } from 'vitest';
import { Context } from 'zqs/zqcontext';
import { CollectionUtils, KeyUtils, type PlainRecord } from 'zqs/zqcore-base';
import { measureGrowth, measureRatio } from './measure';

const SIZES: [number, number] = [1000, 10_000];

/**
 * Null has to be ruled out by itself, because its type is also 'object'. Arrays count as records
 * here.
 */
function isRecord(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null;
}

/** A record of as many leaves, in groups of ten, each group three levels deep. */
function makeRecord(leaves: number): PlainRecord {
  // The number of leaves has to be a multiple of ten. For 1000 there are 100 groups, and group 3
  // holds the values 3 to 12 under settings.values.
  const groups = Array.from({ length: leaves / 10 }, (_, group) => {
    const values = Array.from({ length: 10 }, (_, i) => [`value${i}`, group + i]);
    return [`group${group}`, { settings: { values: Object.fromEntries(values) } }];
  });
  return Object.fromEntries(groups);
}

function addAndResolveBusyStates(count: number): void {
  const page = Context.getPageContext().getBusyContext();
  const resolvers = Array.from({ length: count }, () => page.addBusyState({ description: 'work' }));
  // All states are added before the first is resolved, so the context holds the full count at its
  // peak. Resolving each one matters beyond this run, as the page's context is shared by all runs.
  for (const resolve of resolvers) resolve();
}

function fillAndEmptySet(count: number): void {
  const states = new Set<object>();
  const resolvers = Array.from({ length: count }, () => {
    // Each state is an object of its own. A set of the equal descriptions would hold a single
    // entry, and there would be nothing to compare with.
    const state = { description: 'work' };
    states.add(state);
    return () => states.delete(state);
  });
  for (const resolve of resolvers) resolve();
}

function plainlyEqual(value1: unknown, value2: unknown): boolean {
  if (!isRecord(value1) || !isRecord(value2)) return value1 === value2;
  const names = Object.keys(value1);
  // Comparing the counts first lets the walk over the names of one record suffice: a name that
  // only the second has would otherwise go unseen.
  if (names.length !== Object.keys(value2).length) return false;
  return names.every((name) => plainlyEqual(value1[name], value2[name]));
}

function plainlyMerge(target: PlainRecord, source: PlainRecord): PlainRecord {
  for (const name of Object.keys(source)) {
    const value = source[name];
    // A branch that the target lacks starts as an empty record, so nested records of the source
    // are copied rather than shared.
    target[name] = isRecord(value) ? plainlyMerge((target[name] ?? {}) as PlainRecord, value) : value;
  }
  return target;
}

it('adds and resolves busy states', async () => {
  const [, count] = SIZES;
  const ratio = await measureRatio(
    'Adding and resolving 10,000 busy states',
    () => addAndResolveBusyStates(count),
    () => fillAndEmptySet(count),
  );
  expect(ratio).toBeLessThan(15);
  const growth = await measureGrowth('Busy states', SIZES, (size) => () => addAndResolveBusyStates(size));
  expect(growth).toBeLessThan(2);
});

it('compares deep records', async () => {
  const [, leaves] = SIZES;
  // Two records are built apart from each other, so that they have equal values but no object in
  // common. Equal records are also the dearest case, as no difference ends the walk early.
  const [record1, record2] = [makeRecord(leaves), makeRecord(leaves)];
  const ratio = await measureRatio(
    'Comparing records of 10,000 values',
    () => KeyUtils.equals(record1, record2),
    () => plainlyEqual(record1, record2),
  );
  expect(ratio).toBeLessThan(4);
  const growth = await measureGrowth('Comparing records', SIZES, (size) => {
    const [smaller1, smaller2] = [makeRecord(size), makeRecord(size)];
    return () => KeyUtils.equals(smaller1, smaller2);
  });
  expect(growth).toBeLessThan(2);
});

it('merges deep records', async () => {
  const source = makeRecord(SIZES[1]);
  const ratio = await measureRatio(
    'Merging records of 10,000 values',
    () => CollectionUtils.mergeDeep({}, source),
    () => plainlyMerge({}, source),
  );
  expect(ratio).toBeLessThan(4);
  const growth = await measureGrowth('Merging records', SIZES, (size) => {
    const record = makeRecord(size);
    return () => CollectionUtils.mergeDeep({}, record);
  });
  expect(growth).toBeLessThan(2);
});
