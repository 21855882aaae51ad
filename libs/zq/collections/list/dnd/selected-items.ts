import { KeyUtils } from 'zqs/zqcore-base';
import { KeySetUtils } from 'zqs/zqkeyset';
import ZqMap from 'zqs/zqmap';
import type { ItemElement } from '../content/content-handler';
import type { _zqListView } from '../engine/list-engine';

/** The selected items that are in the page, in the order of the selection; where nothing can be selected, the one that the keyboard is at. */
export function getSelectedItems(engine: _zqListView): ItemElement[] {
  const { element } = engine.current;
  if (!engine.isSelectionEnabled()) return element ? [element as ItemElement] : [];
  const selected = engine.getSelected();
  const isSelected = (item: HTMLElement) => selected.has(engine.GetKey(item)) && !engine.SkipFocus(item);
  const items = engine.getItems().filter(isSelected) as ItemElement[];
  // Of a set that names only what is left out, the list gives the order.
  if (selected.isAddAll()) return items;
  const places = new ZqMap(KeySetUtils.toArray(selected).map((key, place) => [key, place]));
  const getPlace = (item: ItemElement) => places.get(engine.GetKey(item)) as number;
  return items.sort((item, other) => getPlace(item) - getPlace(other));
}

/** What is done to one of the selected items is done to all of them, also to those that a long list has parked. */
export function getItemsWith(item: ItemElement, engine: _zqListView): ItemElement[] {
  if (engine.isSelectionEnabled() && engine.getSelected().has(engine.GetKey(item))) engine.bringSelected();
  const selected = getSelectedItems(engine);
  return selected.includes(item) ? selected : [item];
}

/**
 * A row that changes gets another item. Those who remember the old one go on with the new one.
 * @param className is taken over
 */
export function follow(items: ItemElement[], item: ItemElement, className: string): ItemElement[] {
  const old = items.find(({ key }) => KeyUtils.equals(key, item.key));
  if (!old || old === item) return items;
  item.classList.toggle(className, old.classList.contains(className));
  return items.map((each) => (each === old ? item : each));
}
