/** What selects show for their items. */
import { useMemo } from 'preact/hooks';
import { Logger } from 'zqs/zqlogger';
import type { ItemMetadata } from '../lists/data-state';
import { usePackTexts } from '../surroundings/texts';

export interface ItemContext<K = unknown, D = unknown> {
  data: D;
  key: K;
  metadata: ItemMetadata<K>;
}

/** The name of the field that holds the text of an item, or a function that gives the text. */
export type ItemText<K = unknown, D = unknown> = string | ((item: ItemContext<K, D>) => string | undefined);

export function renderItemText<K, D>(item: ItemContext<K, D>, itemText: ItemText<K, D>): string | undefined {
  if (typeof itemText === 'function') return itemText(item);
  const record = Object(item.data) as Record<string, unknown>;
  if (Object.hasOwn(record, itemText)) return String(record[itemText] ?? '');
  Logger.error(`SelectMultiple: itemText specifies field that does not exist: ${itemText}`);
  return undefined;
}

/** The text in the field of a single select. */
export function useDisplayValue<K, D>(itemText: ItemText<K, D>, item?: ItemContext<K, D> | null): string {
  return useMemo(() => (item && renderItemText(item, itemText)) ?? '', [itemText, item]);
}

/** The text in the field of a multiple select. */
export function useDisplayValues<K, D>(
  itemText: ItemText<K, D>,
  items?: ReadonlyMap<K, ItemContext<K, D>> | null,
): string {
  const separator = usePackTexts().plural_separator();
  return useMemo(() => {
    const texts = [...(items?.values() ?? [])].map((item) => renderItemText(item, itemText));
    return [...new Set(texts.filter(Boolean))].join(separator);
  }, [itemText, items, separator]);
}
