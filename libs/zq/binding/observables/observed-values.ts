import ko from 'knockout';
import { CollectionUtils } from 'zqs/zqcore-base';

/** The current value, with all observables in it unwrapped too when it asks for that by `zqConvertToJS`. */
export function toPlainValue(source: unknown): unknown {
  const value = ko.unwrap(source);
  const isConvertible = Array.isArray(value) || CollectionUtils.isPlainObject(value);
  return isConvertible && (value as { zqConvertToJS?: boolean }).zqConvertToJS ? ko.toJS(value) : value;
}

/**
 * The value to set on a component. An observable's list is copied, since a component would take the same list with
 * other content for unchanged.
 */
export function readValue(source: unknown): unknown {
  const value = toPlainValue(source);
  return Array.isArray(value) && value !== source ? [...value] : value;
}

export function isSameValue(value: unknown, other: unknown): boolean {
  if (!Array.isArray(value) || !Array.isArray(other)) return value === other;
  return value.length === other.length && value.every((item, index) => item === other[index]);
}
