import { isPlainObject, isSafeName, type PlainRecord } from './plain-records';

/** Deep merge and copy of plain records, on which option defaults, metadata and locale data rely. */
export class CollectionUtils {
  static isPlainObject = isPlainObject;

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
