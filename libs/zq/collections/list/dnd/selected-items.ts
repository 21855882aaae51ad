import type { ItemElement } from '../content/content-handler';
import type { _zqListView } from '../engine/list-engine';

/** The selected items that are in the page; where nothing can be selected, the one that the keyboard is at. */
export function getSelectedItems(engine: _zqListView): ItemElement[] {
  const { element } = engine.current;
  if (!engine.isSelectionEnabled()) return element ? [element as ItemElement] : [];
  const selected = engine.getSelected();
  const items = engine.getItems().filter((item) => selected.has(engine.GetKey(item)));
  return items.filter((item) => !engine.SkipFocus(item)) as ItemElement[];
}

/** What is done to one of the selected items is done to all of them. */
export function getItemsWith(item: ItemElement, engine: _zqListView): ItemElement[] {
  const selected = getSelectedItems(engine);
  return selected.includes(item) ? selected : [item];
}
