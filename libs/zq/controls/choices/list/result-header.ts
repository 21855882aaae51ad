/** What a page puts above the choices, such as a button for a new one: the element "zq-listbox-header" of a field. */
import { ElementUtils } from 'zqs/zqcustomelement-utils';

const FOCUSABLE = 'a, input, select, textarea, button, object, .zq-component-initnode';
const FOCUS_CLASSES = ['zq-focus', 'zq-focus-highlight', 'zq-focus-only'];

/** The focus stays in the field while the user goes through the choices, so entries of the header only look focused. */
export class ResultHeader {
  readonly entries: HTMLElement[];

  /** Puts the content above the results, in one list box with them. */
  constructor(content: Element, results: HTMLElement) {
    const item = document.createElement('li');
    item.className = 'zq-listbox-result-header zq-listbox-result-unselectable';
    item.setAttribute('role', 'presentation');
    item.append(...content.childNodes);
    this.entries = [...item.querySelectorAll<HTMLElement>('li:is([role="option"], :not([role]))')];
    for (const list of item.querySelectorAll('ul')) list.setAttribute('role', 'presentation');
    for (const entry of this.entries) {
      entry.setAttribute('role', 'option');
      entry.id ||= ElementUtils.getUniqueId();
      for (const element of entry.querySelectorAll<HTMLElement>(FOCUSABLE)) element.tabIndex = -1;
    }
    const list = document.createElement('ul');
    list.className = 'zq-listbox-results-with-header';
    list.setAttribute('role', 'listbox');
    const resultsItem = document.createElement('li');
    resultsItem.setAttribute('role', 'presentation');
    results.before(list);
    results.setAttribute('role', 'presentation');
    resultsItem.append(results);
    list.append(item, resultsItem);
  }

  show(entry: HTMLElement): void {
    this.#getTarget(entry).classList.add(...FOCUS_CLASSES);
  }

  clear(): void {
    for (const entry of this.entries) this.#getTarget(entry).classList.remove(...FOCUS_CLASSES);
  }

  /** Does what a click on the entry would do. */
  activate(entry: HTMLElement): void {
    this.#getTarget(entry).click();
  }

  #getTarget(entry: HTMLElement): HTMLElement {
    const target =
      entry.querySelector<HTMLElement>('.zq-component .zq-enabled') ?? entry.querySelector(FOCUSABLE);
    return (target ?? entry.firstElementChild ?? entry) as HTMLElement;
  }
}
