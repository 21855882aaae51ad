import { isSafePath, type PlainRecord } from 'zqs/zqcore-base';
import { CSSStyle, type StyleSource } from '../style/css-style';

/**
 * Which values of a record are shared instead of copied: those whose name has the value true here. A record here tells
 * the same of the record under that name, or of each in the list there.
 */
export interface NoCloneMap {
  [name: string]: true | NoCloneMap;
}

type KeyFilter = (name: string) => boolean;

/** The constructor of the element that a component draws for, and the application's own record behind an item. */
const SHARED_NAMES = ['_widgetConstructor', '_itemData'];

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

function isFlagged(value: unknown): boolean {
  return isObject(value) && Boolean((value as PlainRecord)._lumoNoClone);
}

/** Whether a value belongs to the page, whose elements are never copied with options. */
function isOfPage(value: object): boolean {
  return (
    value instanceof Node || value instanceof NodeList || value instanceof HTMLCollection || 'jquery' in value
  );
}

/**
 * Whether a value is a record to copy. Key sets, promises and instances of other classes lose what they can do when
 * copied name by name, so they are shared.
 */
function isRecord(value: unknown): value is PlainRecord {
  if (!isObject(value) || isFlagged(value) || 'has' in value || 'then' in value) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

function getEntry(map: NoCloneMap | undefined, name: string): true | NoCloneMap | undefined {
  return map && Object.hasOwn(map, name) ? map[name] : undefined;
}

/** Copies one value with all that is in it. */
class Copier {
  /** The records that are being copied, since one may hold a link to a record around it. */
  readonly #open = new Map<object, unknown>();

  constructor(private readonly keyFilter?: KeyFilter | null) {}

  copy(value: unknown, noClone?: NoCloneMap): unknown {
    if (!isObject(value)) return value;
    if (this.#open.has(value)) return this.#open.get(value);
    if (value instanceof CSSStyle) return value.clone();
    if (value instanceof Date) return value.getTime();
    if (isOfPage(value)) return null;
    if (Array.isArray(value)) return this.#copyList(value, noClone);
    return isRecord(value) ? this.#copyRecord(value, noClone) : value;
  }

  #copyList(list: unknown[], noClone?: NoCloneMap): unknown[] {
    const copy: unknown[] = [];
    this.#open.set(list, copy);
    for (const item of list) copy.push(this.copy(item, noClone));
    this.#open.delete(list);
    return copy;
  }

  #copyRecord(record: PlainRecord, noClone?: NoCloneMap): PlainRecord {
    const copy: PlainRecord = {};
    this.#open.set(record, copy);
    for (const name of Object.keys(record)) {
      if (!isSafePath([name]) || this.keyFilter?.(name) === false) continue;
      const entry = getEntry(noClone, name);
      const isShared = entry === true || SHARED_NAMES.includes(name);
      copy[name] = isShared ? record[name] : this.copy(record[name], entry);
    }
    this.#open.delete(record);
    return copy;
  }
}

/** Lays the values of one record over those of another, which changes. */
function layOver(overlay: PlainRecord, target: PlainRecord, noClone?: NoCloneMap): void {
  for (const name of Object.keys(overlay)) {
    const value = overlay[name];
    if (value === undefined || !isSafePath([name])) continue;
    const current = target[name];
    const entry = getEntry(noClone, name);
    // What is shared belongs to others, so nothing may be laid over it.
    if (entry === true || SHARED_NAMES.includes(name) || Array.isArray(value)) target[name] = value;
    else if (current instanceof CSSStyle) current.parseInlineStyle(value as StyleSource);
    else if (isRecord(value) && isRecord(current)) layOver(value, current, entry);
    else target[name] = value;
  }
}

/** Copies and merges the options of components. */
export const JsonUtils = {
  /**
   * A deep copy of lists and plain records. Dates become their milliseconds, elements of the page null.
   * @param keyFilter tells which names to keep; all without it
   */
  clone<T>(value: T, keyFilter?: KeyFilter | null, noClone?: NoCloneMap): T {
    return (new Copier(keyFilter).copy(value, noClone) ?? null) as T;
  },

  /**
   * A copy of the base with a copy of the overlay laid over it. Records and styles merge, all else replaces.
   * Neither argument changes.
   */
  merge<T extends object>(overlay: object | null | undefined, base?: T | null, noClone?: NoCloneMap): T {
    if (isFlagged(base)) throw new Error('Do not merge because content will be modified.');
    const overlayCopy = isFlagged(overlay) ? overlay : JsonUtils.clone(overlay, null, noClone);
    const baseCopy = JsonUtils.clone(base, null, noClone);
    if (!overlayCopy) return baseCopy as T;
    if (!baseCopy) {
      if (isFlagged(overlay)) throw new Error('Do not return an uncloned object.');
      return overlayCopy as T;
    }
    // The instance of a class is its own copy.
    const target = baseCopy === base ? { ...baseCopy } : baseCopy;
    layOver(overlayCopy as PlainRecord, target as PlainRecord, noClone);
    return target;
  },
};
