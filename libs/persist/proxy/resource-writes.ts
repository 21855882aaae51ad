import type { Edits } from '../cache/edits-on-top';
import { type ConvertedData, constructShreddedData, hasShredder, isKey } from '../cache/entity-rows';
import { requestToJSON } from '../records/request-record';
import { responseFromJSON } from '../records/response-record';
import { type PersistenceStore, type StoreRow, toEntryId } from '../stores/store';
import { persistenceStoreManager } from '../stores/store-manager';
import type { UndoRedoRecord } from '../sync/undo-redo';
import { getItemId } from './offline-answers';

/** Methods whose requests say all about what the resource will be, so that earlier writes don't matter any more. */
export const REPLACING = ['PUT', 'DELETE'];

const hasRows = (element: ConvertedData) => Object.values(element)[0].some(({ key }) => isKey(key));

/**
 * Gives the resources after a write. A server may accept one without a word, or with one that tells nothing of them: then
 * they are what was sent.
 */
async function readOutcome(request: Request, answer: Response): Promise<ConvertedData[]> {
  if (!hasShredder(request)) return [];
  const isAnswerNeeded = !REPLACING.includes(request.method);
  try {
    const elements = (await constructShreddedData(request, answer)) ?? [];
    if (isAnswerNeeded || elements.some(hasRows)) return elements;
  } catch (error) {
    if (isAnswerNeeded) throw error;
  }
  const { headers, body } = await requestToJSON(request);
  const sent = await responseFromJSON({ status: 200, statusText: '', headers, body });
  return (await constructShreddedData(request, sent)) ?? [];
}

/** What a write has made of the resources in one store. */
export interface ResourceChange extends Pick<UndoRedoRecord, 'storeName' | 'operation'> {
  /** Removed resources have the value null. */
  rows: StoreRow[];
}

/** Tells which resources a write has changed. */
export async function readChanges(request: Request, answer: Response): Promise<ResourceChange[]> {
  const elements = await readOutcome(request, answer);
  // What a removed resource came with is still there.
  const changed = request.method === 'DELETE' ? elements.slice(0, 1) : elements;
  return changed.map((element) => {
    const [[storeName, allRows]] = Object.entries(element);
    const rows = allRows.filter(({ key }) => isKey(key));
    if (request.method !== 'DELETE') return { storeName, operation: 'upsert', rows };
    // An answer that tells of several resources may well tell of those that are left.
    const key = rows.length === 1 ? rows[0].key : getItemId(request.url);
    return { storeName, operation: 'remove', rows: [{ key, metadata: {}, value: null }] };
  });
}

/** Forgets the resources, in place of storing what has become of them. */
export const toRemoval = ({ storeName, rows }: ResourceChange): ResourceChange => ({
  storeName,
  operation: 'remove',
  rows: rows.map(({ key }) => ({ key, metadata: {}, value: null })),
});

export const toEdits = (changes: ResourceChange[]): Edits =>
  new Map(
    changes.flatMap(({ storeName, rows }) =>
      rows.map(({ key, value }) => [toEntryId(storeName, key), value] as const),
    ),
  );

export const getChangedIds = ({ storeName, rows }: ResourceChange): string[] =>
  rows.map(({ key }) => toEntryId(storeName, key));

/** Brings the stored resources to what a write has made of them. */
export async function applyChanges(changes: ResourceChange[]): Promise<void> {
  for (const { storeName, operation, rows } of changes) {
    const store = await persistenceStoreManager.openStore(storeName);
    if (operation === 'upsert') await store.upsertAll(rows);
    else for (const { key } of rows) await store.removeByKey(key);
  }
}

async function readValue(store: PersistenceStore, key: string): Promise<unknown> {
  try {
    return await store.findByKey(key);
  } catch {
    return null;
  }
}

/** Notes how to make the changes, and how to take them back to what the resources are now. */
export function planChanges(changes: ResourceChange[]): Promise<UndoRedoRecord[]> {
  return Promise.all(
    changes
      .filter(({ rows }) => rows.length > 0)
      .map(async ({ storeName, operation, rows }) => {
        const store = await persistenceStoreManager.openStore(storeName);
        const undoRedoData: UndoRedoRecord['undoRedoData'] = [];
        for (const { key, value } of rows) {
          undoRedoData.push({ key: String(key), undo: await readValue(store, String(key)), redo: value });
        }
        return { storeName, operation, undoRedoData };
      }),
  );
}
