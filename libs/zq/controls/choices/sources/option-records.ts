import type { PlainRecord } from 'zqs/zqcore-base';
import type { Choice } from './choices';

/** The fields in which the records of a page hold what a choice needs. */
export interface OptionsKeys {
  label?: string;
  value?: string;
  /** The field with the choices of a group. */
  children?: string;
  /** The same for the records in a group. */
  childKeys?: OptionsKeys;
}

/** A record may have the usual field all the same: then it holds. */
function readField(record: PlainRecord, name: string, key = name): unknown {
  const value = record[name];
  return value == null || value === '' ? (record[key] ?? value) : value;
}

/** Makes choices of records. The records stay as they are. */
export function toChoices(records: readonly unknown[], keys: OptionsKeys = {}): Choice[] {
  return (records as PlainRecord[]).map((record) => {
    const children = readField(record, 'children', keys.children);
    return {
      option: {
        value: readField(record, 'value', keys.value),
        label: String(readField(record, 'label', keys.label) ?? ''),
      },
      item: record,
      isDisabled: record.disabled === true,
      ...(Array.isArray(children) && { children: toChoices(children, keys.childKeys) }),
    };
  });
}
