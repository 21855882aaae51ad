import type { PlainRecord } from 'zqs/zqcore-base';

/** The lists of records in a record of each kind. */
const LISTS: Record<string, readonly string[]> = {
  row: ['tasks', 'rows', 'referenceObjects'],
  series: ['items'],
};

function isPrivate(name: string): boolean {
  return name.startsWith('_');
}

/** A record as applications may see it: without what the toolkit has put into it for itself. */
export function toPublicData(data: PlainRecord, kind: string): PlainRecord {
  const lists = LISTS[kind] ?? [];
  const entries = Object.entries(data).filter(([name]) => !isPrivate(name));
  return Object.fromEntries(
    entries.map(([name, value]) => {
      const isList = lists.includes(name) && Array.isArray(value);
      return [name, isList ? value.map((record) => toPublicData(record, kind)) : value];
    }),
  );
}
