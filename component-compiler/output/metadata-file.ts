import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { ComponentRecord, PropertyRecord } from '../analysis/metadata-records';
import { TransformerError } from '../reports';
import { generateDoclets } from './doclets';

type PlainRecord = Record<string, unknown>;

/** Notes of the compiler about a member. */
const MEMBER_NOTES = ['reftype', 'optional', 'isArrayOfObject', 'docComment'];
/** Where a member has members of its own. */
const NESTED = ['properties', 'detail', 'data'];

function mapValues(record: PlainRecord, change: (value: PlainRecord) => PlainRecord): PlainRecord {
  return Object.fromEntries(
    Object.entries(record).map(([key, value]) => [key, change(value as PlainRecord)]),
  );
}

/** A copy of a member without notes. Default values and annotations are the component's own, whatever they hold. */
function pruneMember(member: PlainRecord): PlainRecord {
  const entries = Object.entries(member).filter(([key]) => !MEMBER_NOTES.includes(key));
  const pruned = entries.map(([key, value]) => {
    if (NESTED.includes(key)) return [key, mapValues(value as PlainRecord, pruneMember)];
    if (key === 'params') return [key, (value as PlainRecord[]).map(pruneMember)];
    if (key === 'extension') return [key, pruneExtension(value as PropertyRecord['extension'])];
    return [key, value];
  });
  return Object.fromEntries(pruned);
}

function pruneExtension(extension: PropertyRecord['extension']): PlainRecord {
  const itemProperties = extension?.quelt?.itemProperties;
  return {
    ...extension,
    ...(itemProperties && { quelt: { itemProperties: mapValues(itemProperties, pruneMember) } }),
  };
}

const MEMBER_TABLES = ['properties', 'events', 'methods', 'slots', 'dynamicSlots'];

/** What the metadata file tells of a component. */
export function pruneCompilerMetadata(component: ComponentRecord): PlainRecord {
  const { docComment, observedGlobalProps, dynamicSlot, ...metadata } = component;
  return Object.fromEntries(
    Object.entries(metadata).map(([key, value]) => [
      key,
      MEMBER_TABLES.includes(key) ? mapValues(value as PlainRecord, pruneMember) : value,
    ]),
  );
}

function writeRecord(folder: string, name: string, record: object): void {
  mkdirSync(folder, { recursive: true });
  writeFileSync(path.join(folder, `${name}.json`), JSON.stringify(record, null, 2));
}

/** Writes what is known of a component for tools that help to design pages. */
export function writeMetaFiles(component: ComponentRecord, folder: string): void {
  const { name, pack } = component;
  const metadata = pruneCompilerMetadata(component);
  if (pack) metadata.name = name.replace(`${pack}-`, '');
  writeRecord(folder, name, metadata);
}

/** Writes what the documentation says of a component. Without it the component works all the same. */
export function writeDoclets(component: ComponentRecord, folder: string): void {
  try {
    writeRecord(folder, component.name, generateDoclets(component));
  } catch (error) {
    const message = `Unexpected error happened during ApiDoc metadata processing. ${error}`;
    TransformerError.reportException('UNEXPECTED_APIDOC_EXCEPTION', component.name, message);
  }
}
