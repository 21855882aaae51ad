import { isSafePath, type PlainRecord } from 'zqs/zqcore-base';
import { type Binary, type BinaryTraits, getTraits, isBinary, makeBlob } from './binaries';

/** The name of the attachment of a value that is binary as a whole. */
const WHOLE = 'rootpath';

/** A value for a database that keeps binaries beside its documents. */
export interface DetachedValue {
  /** The value with null in place of each binary. */
  value: unknown;
  /** By the path of each in the value. */
  binaries: Record<string, Blob>;
  traits: Record<string, BinaryTraits>;
}

// Dots part the names of a path, so those within names are written otherwise.
const encodeName = (name: string) => name.replace(/[%.]/g, (sign) => (sign === '.' ? '%2E' : '%25'));
const decodeName = (name: string) => name.replace(/%2E|%25/g, (code) => (code === '%2E' ? '.' : '%'));

/** Takes the binaries out of a value, which stays as it is. */
export function detachBinaries(value: unknown): DetachedValue {
  const found = new Map<string, Binary>();
  const walk = (part: unknown, path: string): unknown => {
    if (isBinary(part)) {
      found.set(path || WHOLE, part);
      return null;
    }
    const toPath = (name: string | number) => (path ? `${path}.` : '') + encodeName(String(name));
    if (Array.isArray(part)) return part.map((member, i) => walk(member, toPath(i)));
    if (part == null || typeof part !== 'object' || 'toJSON' in part) return part;
    return Object.fromEntries(
      Object.entries(part).map(([name, member]) => [name, walk(member, toPath(name))]),
    );
  };
  const rest = walk(value, '');
  const toRecord = <T>(convert: (binary: Binary) => T) =>
    Object.fromEntries(Array.from(found, ([path, binary]) => [path, convert(binary)]));
  return { value: rest, binaries: toRecord((binary) => new Blob([binary])), traits: toRecord(getTraits) };
}

/** Puts the binaries back into a value that was read from the database, and gives it. */
export function attachBinaries({ value, binaries, traits }: DetachedValue): unknown {
  let result = value;
  for (const [path, binary] of Object.entries(binaries)) {
    const blob = makeBlob(binary, traits[path] ?? { kind: 'blob' });
    if (value == null && path === WHOLE) {
      result = blob;
      continue;
    }
    const names = path.split('.').map(decodeName);
    if (!isSafePath(names)) continue;
    const last = names.pop()!;
    const holder = names.reduce<unknown>((part, name) => (part as PlainRecord | null)?.[name], value);
    if (holder != null) (holder as PlainRecord)[last] = blob;
  }
  return result;
}
