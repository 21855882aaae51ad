import type { Attributes } from './model';
import type { OperationOptions } from './request-options';

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/**
 * Reads attributes that are given as a record or as names and values in turn, and the options that may follow. A record
 * where a value is due is a value.
 */
export function readArguments(values: unknown[]): {
  attributes: Attributes | null;
  options: OperationOptions;
} {
  const [first, second] = values;
  const toOptions = (value: unknown) => (isRecord(value) ? value : {}) as OperationOptions;
  if (first == null) return { attributes: null, options: toOptions(second) };
  if (isRecord(first)) return { attributes: first, options: toOptions(second) };
  const attributes: Attributes = {};
  for (let i = 0; i < values.length; i += 2) {
    const name = values[i];
    if (isRecord(name)) return { attributes, options: toOptions(name) };
    if (name != null) attributes[String(name)] = values[i + 1];
  }
  return { attributes, options: {} };
}
