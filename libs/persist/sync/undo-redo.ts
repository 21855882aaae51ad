import { type StoreRow, toEntryId } from '../stores/store';
import { persistenceStoreManager } from '../stores/store-manager';

/** How a write has changed the stored resources of one kind. */
export interface UndoRedoRecord {
  storeName: string;
  operation: 'upsert' | 'remove';
  /** Each resource before and after the write. One that isn't there has no value. */
  undoRedoData: { key: string; undo?: unknown; redo?: unknown }[];
}

/** Names the resources that a write has changed. */
export function getResourceIds(records: UndoRedoRecord[]): string[] {
  return records.flatMap(({ storeName, undoRedoData }) =>
    undoRedoData.map(({ key }) => toEntryId(storeName, key)),
  );
}

/** Leaves out what concerns other resources. */
export function selectResources(
  records: UndoRedoRecord[],
  isWanted: (resourceId: string) => boolean,
): UndoRedoRecord[] {
  return records.map((record) => ({
    ...record,
    undoRedoData: record.undoRedoData.filter(({ key }) => isWanted(toEntryId(record.storeName, key))),
  }));
}

/** Puts the stored resources back to what they were before a write, or to what the write has made of them. */
export async function applyUndoRedo(records: UndoRedoRecord[], direction: 'undo' | 'redo'): Promise<void> {
  for (const { storeName, undoRedoData } of records) {
    const store = await persistenceStoreManager.openStore(storeName);
    const rows: StoreRow[] = undoRedoData.map((item) => ({
      key: item.key,
      metadata: {},
      value: item[direction] ?? null,
    }));
    await store.upsertAll(rows.filter(({ value }) => value !== null));
    for (const { key, value } of rows) if (value === null) await store.removeByKey(key);
  }
}
