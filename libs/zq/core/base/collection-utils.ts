export type PlainRecord = Record<string, unknown>;

/** Members that would reach into every object's prototype if a record from outside could set them. */
function isSafeName(name: string): boolean {
  return name !== '__proto__';
}

/** Whether a path stays inside its record: some names lead from there to what all objects share. */
export function isSafePath(names: readonly string[]): boolean {
  return !names.some((name) => name === '__proto__' || name === 'constructor' || name === 'prototype');
}

/**
 * What a copy shares with its source: each value whose name is true here. A record here tells the same of what lies
 * under its name, for a list of each item.
 */
export interface SharedPaths {
  [name: string]: true | SharedPaths;
}

function copyDeep(value: unknown, shared?: SharedPaths): unknown {
  if (Array.isArray(value)) return value.map((item) => copyDeep(item, shared));
  return CollectionUtils.isPlainObject(value) ? layOver({}, value, shared) : value;
}

function layOver(target: PlainRecord, source: PlainRecord, shared?: SharedPaths): PlainRecord {
  for (const [name, value] of Object.entries(source)) {
    if (value === undefined || !isSafeName(name)) continue;
    const current = target[name];
    const entry = shared?.[name];
    if (entry === true) target[name] = value;
    else if (CollectionUtils.isPlainObject(value) && CollectionUtils.isPlainObject(current)) {
      layOver(current, value, entry);
    } else target[name] = copyDeep(value, entry);
  }
  return target;
}

/** Deep merge and copy of plain records, on which option defaults, metadata and locale data rely. */
export class CollectionUtils {
  /** True for records made by a literal or as a new empty object; false for lists, dates and class instances. */
  static isPlainObject(value: unknown): value is PlainRecord {
    try {
      return value != null && Object.getPrototypeOf(value) === Object.prototype;
    } catch {
      return false;
    }
  }

  /** Merges the sources into the target, from left to right. Nested plain records merge, all else replaces. */
  static mergeDeep<T>(target: T, ...sources: unknown[]): T {
    if (!CollectionUtils.isPlainObject(target)) return target;
    for (const source of sources) {
      if (!CollectionUtils.isPlainObject(source)) continue;
      for (const [name, value] of Object.entries(source)) {
        if (!isSafeName(name)) continue;
        const members = target as PlainRecord;
        if (CollectionUtils.isPlainObject(value)) {
          // A name such as "constructor" is there for every object, but not as a member of its own.
          if (!Object.hasOwn(members, name) || !members[name]) members[name] = {};
          CollectionUtils.mergeDeep(members[name], value);
        } else {
          members[name] = value;
        }
      }
    }
    return target;
  }

  /**
   * A new record with the values of all sources, of which later ones win; absent values don't. Lists and plain
   * records are copied, so that no change to the result reaches a source. Functions and instances of classes, such as
   * converters, are shared.
   */
  static mergeCopies<T = PlainRecord>(sources: readonly unknown[], shared?: SharedPaths): T {
    const records = sources.filter(CollectionUtils.isPlainObject);
    return records.reduce((merged, source) => layOver(merged, source, shared), {}) as T;
  }

  /**
   * Copies the source's members into the target.
   * @param keyConverter maps a member's name in the source to its name in the target, at every level
   * @param recurse copies nested plain records instead of sharing them
   * @param maximumDepth how many levels of nested records get copies of their own; no limit when absent
   */
  static copyInto<T>(
    target: T,
    source: unknown,
    keyConverter?: ((name: string) => string) | null,
    recurse?: boolean,
    maximumDepth?: number | null,
  ): T {
    return CollectionUtils._copyIntoImpl(target, source, keyConverter, recurse, maximumDepth, 0);
  }

  static _copyIntoImpl<T>(
    target: T,
    source: unknown,
    keyConverter: ((name: string) => string) | null | undefined,
    recurse: boolean | undefined,
    maximumDepth: number | null | undefined,
    level: number,
  ): T {
    if (!target || !source || (target as unknown) === source) return target;
    const members = target as PlainRecord;
    const copiesRecords = recurse && level < (maximumDepth ?? Number.POSITIVE_INFINITY);
    for (const sourceName of Object.keys(source)) {
      const name = keyConverter ? keyConverter(sourceName) : sourceName;
      if (!isSafeName(name)) continue;
      const value = (source as PlainRecord)[sourceName];
      const current = members[name];
      if (
        copiesRecords &&
        CollectionUtils.isPlainObject(value) &&
        (current == null || CollectionUtils.isPlainObject(current))
      ) {
        members[name] = CollectionUtils._copyIntoImpl(
          current ?? {},
          value,
          keyConverter,
          recurse,
          maximumDepth,
          level + 1,
        );
      } else {
        members[name] = value;
      }
    }
    return target;
  }
}
