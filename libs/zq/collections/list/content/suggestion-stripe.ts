import type { ItemElement } from './content-handler';
import { countItems } from './item-places';
import { ParkedRows } from './parked-rows';

const SUGGESTION_CLASS = 'zq-listview-suggestion';
/** On an item: how many suggestions come before it. On their list: how many there are. */
const PLACE = '--zq-listview-suggestion-place';
const COUNT = '--zq-listview-suggestion-count';

/** Whether all rows that an element stands for are offered as suggestions. */
function isSuggested(element: Element): boolean {
  const rows = ParkedRows.of(element)?.rows;
  if (rows) return rows.every(({ metadata }) => metadata.suggestion);
  return !('key' in element) || Boolean((element as ItemElement).zqItemContext.metadata.suggestion);
}

/** The stripe beside the suggestions that a list begins with. Each row shows its part, so that none is measured. */
export class SuggestionStripe {
  #items: HTMLElement[] = [];

  show(list: HTMLElement): void {
    const items: HTMLElement[] = [];
    let count = 0;
    for (const element of list.children as HTMLCollectionOf<HTMLElement>) {
      if (!isSuggested(element)) break;
      if ('key' in element) {
        element.style.setProperty(PLACE, String(count));
        items.push(element);
      }
      count += countItems(element);
    }
    if (items.length > 0) list.style.setProperty(COUNT, String(count));
    for (const item of this.#items) item.classList.remove(SUGGESTION_CLASS);
    for (const item of items) item.classList.add(SUGGESTION_CLASS);
    this.#items = items;
  }
}
