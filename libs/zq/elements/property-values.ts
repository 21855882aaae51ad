import { isSafePath, type PlainRecord } from 'zqs/zqcore-base';
import { getSupportedTypes } from './attribute-values';
import { TorvikElementError } from './element-error';
import type { PropertyMetadata } from './metadata';

function describeKind(value: unknown): string {
  return Array.isArray(value) ? 'array' : typeof value;
}

export function throwTypeError(element: Element, property: string, value: unknown, type: string): never {
  throw new TorvikElementError(
    element,
    `Invalid type '${describeKind(value)}' found for property '${property}'. Expected value of type '${type}'.`,
  );
}

/**
 * Tests a value against the type of its property and gives the value to set. Only a single plain type is tested.
 * Booleans are converted instead, by truthiness, as the platform's own properties do.
 */
export function checkType(
  element: Element,
  property: string,
  value: unknown,
  metadata: PropertyMetadata,
): unknown {
  const type = metadata.type ?? 'any';
  const types = getSupportedTypes(type);
  if (types.typeCount !== 1) return value;
  if (types.boolean) return Boolean(value);
  const fails =
    (types.array && !Array.isArray(value)) ||
    (types.object && typeof value !== 'object') ||
    (types.string && typeof value !== 'string') ||
    (types.number && !Number.isFinite(value));
  return fails ? throwTypeError(element, property, value, type) : value;
}

/**
 * Stores a value under a dotted path and makes the records that are missing on the way. A missing top-level record
 * is assigned once, complete, so that whoever watches the property hears of one change.
 */
export function storeValue(
  getAlias: (path: string) => string,
  properties: object,
  path: string,
  value: unknown,
): void {
  const names = getAlias(path).split('.');
  if (!isSafePath(names)) return;
  const [topName] = names;
  const last = names.pop() as string;
  const target = properties as PlainRecord;
  const isNew = names.length > 0 && !target[topName];
  const root: PlainRecord = isNew ? {} : target;
  let record = root;
  for (const name of names) {
    record[name] ||= {};
    record = record[name] as PlainRecord;
  }
  record[last] = value;
  if (isNew) target[topName] = root[topName];
}
