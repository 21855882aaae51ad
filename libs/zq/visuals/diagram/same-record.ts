import { ArrayUtils } from 'zqs/zqlumo-toolkit';

function isSame(value: unknown, other: unknown): boolean {
  return Array.isArray(value) && Array.isArray(other) ? ArrayUtils.equals(value, other) : value === other;
}

/** Whether two records of a row say the same. Those of the nodes inside don't matter. */
export function isSameRecord(record: object, other: object): boolean {
  const [values, otherValues] = [record, other] as Record<string, unknown>[];
  const names = Object.keys(values);
  return (
    names.length === Object.keys(otherValues).length &&
    names.every((name) => name === 'nodes' || isSame(values[name], otherValues[name]))
  );
}
