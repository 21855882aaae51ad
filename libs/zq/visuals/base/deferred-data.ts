import type { PlainRecord } from 'zqs/zqcore-base';
import { LumoJsonPath } from './option-path';

/**
 * Where options may hold data that comes later: under "root" the names of such options, under the name of an option
 * that holds a list the places in each of its records.
 */
export interface DeferredDataPaths {
  root?: readonly string[];
  [listName: string]: readonly string[] | undefined;
}

/** Data that has been promised for a place in the options. */
export interface DeferredValue {
  target: PlainRecord;
  path: string;
  promise: PromiseLike<unknown>;
}

function isPromise(value: unknown): value is PromiseLike<unknown> {
  return typeof (value as PromiseLike<unknown> | null | undefined)?.then === 'function';
}

function findIn(
  target: PlainRecord,
  paths: readonly string[],
  getContext: (record: PlainRecord) => unknown,
): DeferredValue[] {
  return paths.flatMap((path) => {
    const place = new LumoJsonPath(target, path);
    const value = place.getValue();
    const data = typeof value === 'function' ? value(getContext(target)) : value;
    if (data !== value) place.setValue(data, true);
    return isPromise(data) ? [{ target, path, promise: data }] : [];
  });
}

/**
 * Finds what is still to come. An application may also give functions that fetch the data, which are called here.
 * @param getContext what these functions are told about the record that they stand in
 */
export function findDeferredValues(
  options: PlainRecord,
  { root = [], ...lists }: DeferredDataPaths,
  getContext: (record: PlainRecord) => unknown,
): DeferredValue[] {
  const inLists = Object.entries(lists).flatMap(([name, paths = []]) => {
    const records = options[name];
    return Array.isArray(records) ? records.flatMap((record) => findIn(record, paths, getContext)) : [];
  });
  return [...findIn(options, root, getContext), ...inLists];
}
