import { DomUtils } from 'zqs/zqdomutils';

/** Names an item by its id or, without one, by its place. */
export interface CurrentItem {
  index?: number;
  id?: string;
}

/** What pages may give: the record, a place, or an id. */
export type CurrentItemValue = CurrentItem | number | string | null;

export function toCurrentItem(value: unknown): CurrentItem | null {
  if (typeof value === 'number') return { index: value };
  if (typeof value === 'string') return { id: value };
  if (!value || typeof value !== 'object') return null;
  const { index, id } = value as CurrentItem;
  return { index, id };
}

/** @param ids those of all items, empty for items without one */
export function findItemIndex({ index = -1, id }: CurrentItem, ids: string[]): number {
  if (DomUtils.isValidIdentifier(id)) return ids.indexOf(id);
  return index >= 0 && index < ids.length ? index : -1;
}

/** The page that shows the item. Behind the last one, that is the last page; otherwise -1 tells that there is none. */
export function findTargetPage(item: CurrentItem, ids: string[], itemsPerPage: number): number {
  const index = findItemIndex(item, ids);
  if (index >= 0) return Math.floor(index / itemsPerPage);
  const isBehind = ids.length > 0 && (item.index ?? -1) >= ids.length;
  return isBehind ? Math.floor((ids.length - 1) / itemsPerPage) : -1;
}
