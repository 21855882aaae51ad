import { isPlainObject, isSafePath, type PlainRecord } from './plain-records';

/**
 * What a copy shares with its source: each value whose name is true here. A record here tells the same of what lies
 * under its name, for a list of each item.
 */
export interface SharedPaths {
  [name: string]: true | SharedPaths;
}

/**
 * Copies and merges records of options. Lists and plain records are copied, so that no change to the result reaches
 * a source. Functions and instances of classes, such as converters, are shared.
 */
export class RecordCopier {
  /** The copies that are being made, since a record may hold a link to one around it. */
  readonly #open = new Map<object, unknown>();

  copy(value: unknown, shared?: SharedPaths): unknown {
    if (typeof value !== 'object' || value === null) return value;
    if (this.#open.has(value)) return this.#open.get(value);
    if (Array.isArray(value)) return this.#copyList(value, shared);
    return this.isRecord(value) ? this.#copyRecord(value, shared) : this.copyOther(value);
  }

  /** A new record with the values of all sources, of which later ones win. Absent values don't. */
  merge(sources: readonly unknown[], shared?: SharedPaths): PlainRecord {
    const merged: PlainRecord = {};
    for (const source of sources) {
      const copy = this.copy(source, shared);
      if (typeof copy === 'object' && copy !== null) this.#layOver(copy as PlainRecord, merged, shared);
    }
    return merged;
  }

  protected isRecord(value: unknown): value is PlainRecord {
    return isPlainObject(value);
  }

  protected isKept(name: string): boolean {
    return isSafePath([name]);
  }

  /** What is shared under a name: all of it when true. */
  protected findShared(name: string, shared?: SharedPaths): true | SharedPaths | undefined {
    return shared && Object.hasOwn(shared, name) ? shared[name] : undefined;
  }

  /** Copies what is neither a list nor a record. */
  protected copyOther(value: object): unknown {
    return value;
  }

  /** Lays a value over one that isn't a record, or is none itself, and gives what then stands there. */
  protected replace(_current: unknown, value: unknown): unknown {
    return value;
  }

  #copyList(list: unknown[], shared?: SharedPaths): unknown[] {
    const copy: unknown[] = [];
    this.#open.set(list, copy);
    for (const item of list) copy.push(this.copy(item, shared));
    this.#open.delete(list);
    return copy;
  }

  #copyRecord(record: PlainRecord, shared?: SharedPaths): PlainRecord {
    const copy: PlainRecord = {};
    this.#open.set(record, copy);
    for (const name of Object.keys(record)) {
      if (!this.isKept(name)) continue;
      const entry = this.findShared(name, shared);
      copy[name] = entry === true ? record[name] : this.copy(record[name], entry);
    }
    this.#open.delete(record);
    return copy;
  }

  /** Moves the values of one copy into another. */
  #layOver(overlay: PlainRecord, target: PlainRecord, shared?: SharedPaths): void {
    for (const name of Object.keys(overlay)) {
      const value = overlay[name];
      if (value === undefined || !this.isKept(name)) continue;
      const current = target[name];
      const entry = this.findShared(name, shared);
      // What is shared belongs to others, so nothing may be laid over it.
      if (entry === true || Array.isArray(value)) target[name] = value;
      else if (this.isRecord(value) && this.isRecord(current)) this.#layOver(value, current, entry);
      else target[name] = this.replace(current, value);
    }
  }
}
