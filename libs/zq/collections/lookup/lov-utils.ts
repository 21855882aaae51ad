import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import type { PageData } from 'zqs/zqcore-base';
import type { ItemMetadata } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';

/** A row as a select keeps it. Without a choice all members are null. */
export type ValueItem = Omit<KeyedItem<PageData, PageData>, 'metadata'> & { metadata: ItemMetadata | null };

export const { isDataProvider, isTreeDataProvider } = DataProviderFeatureChecker;

export function createValueItem(key: unknown, data: unknown, metadata?: ItemMetadata | null): ValueItem {
  return { key, data: data ?? null, metadata: metadata ?? null };
}

/** Keeps the context of an element busy until the function that it gives is called. */
export function addBusyState(element: Element, description: string): () => void {
  return Context.getContext(element).getBusyContext().addBusyState({ description });
}

/** What the parts of a select share. */
export const LovUtils = { addBusyState, createValueItem, isDataProvider, isTreeDataProvider };
