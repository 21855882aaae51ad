import { DropDown, type DropDownOwner, SearchBox } from 'zqs/zqchoicecore';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import { getPressedKey } from 'zqs/zqpressedkey';
import type { LovCollection } from './list-collection';

export interface LovDropdownOwner extends DropDownOwner {
  readonly isFullScreen: boolean;
  readonly searchLabel: string;
  readonly cancelLabel: string;
  handleOpen(): void;
  /** The user is typing into the drop-down itself. */
  search(text: string): void;
  /** Brings the keyboard to where the user looks for rows. */
  focusSearch(): void;
  /** Keys that the rows leave alone, and those of the search box. */
  handleKey(event: KeyboardEvent): void;
  /** The keyboard that a phone offers, as "inputmode" has it. */
  getInputMode(): string;
}

/** What a page may have put into its own collection. */
const CONTROLS =
  'input, textarea, select, button, a[href], [contenteditable], [role="combobox"], [role="slider"], [role="switch"]';

/**
 * What a select opens, a list of values ("lov"): its rows and, where it covers the whole window, a field to search among
 * them.
 */
export class LovDropdown {
  readonly element = document.createElement('div');
  readonly #box: DropDown;
  readonly #search?: SearchBox;
  #collection?: LovCollection;

  constructor(private readonly owner: LovDropdownOwner) {
    const { element } = this;
    element.className = 'zq-listbox-drop zq-listbox-searchselect zq-floating';
    element.setAttribute('role', 'presentation');
    element.setAttribute('data-zq-context', '');
    element.addEventListener('keydown', (event) => this.#handleKey(event), true);
    this.#box = new DropDown(element, owner);
    if (!owner.isFullScreen) return;
    element.classList.add('zq-listbox-fullscreen');
    this.#search = new SearchBox({
      label: owner.searchLabel,
      search: (text) => owner.search(text),
      handleKey: (event) => owner.handleKey(event),
      getInputMode: () => owner.getInputMode(),
    });
    this.#search.addBackButton(owner.cancelLabel, () => this.close());
    element.append(this.#search.element);
  }

  get isOpen(): boolean {
    return this.#box.isOpen;
  }

  get collection(): LovCollection | undefined {
    return this.#collection;
  }

  set collection(collection: LovCollection | undefined) {
    // The library tells the components and bindings of what is removed.
    if (this.#collection) $(this.#collection.element).remove();
    this.#collection = collection;
    if (collection) this.element.append(collection.element);
  }

  open(): void {
    this.#box.open();
    this.owner.handleOpen();
    this.focusSearch();
  }

  /** Does nothing for a drop-down that leaves searching to the field. */
  focusSearch(): void {
    this.#search?.show(this.#search.input.value, '');
  }

  close(): void {
    this.#box.close();
    this.#search?.hide();
  }

  /** Follows rows that have come or gone. */
  place(): void {
    if (this.isOpen) this.#box.place();
  }

  /** Whether a key that is pressed there is for the rows, and not for a control of the page's. */
  isInRows(target: Element): boolean {
    return Boolean(this.#collection?.element.contains(target)) && !target.closest(CONTROLS);
  }

  /** The rows use most keys themselves. */
  #handleKey(event: KeyboardEvent): void {
    const target = event.target as Element;
    const collection = this.#collection;
    if (!collection?.element.contains(target)) return;
    const key = getPressedKey(event);
    const isLeaving = key === 'Escape' || key === 'Tab';
    if (!this.isInRows(target)) {
      if (isLeaving && !hasNextControl(collection.element, event)) this.owner.handleKey(event);
    } else if (isLeaving || (key === 'Enter' && collection.isOfPage)) {
      this.owner.handleKey(event);
    } else if (key === ' ') {
      if (collection.isOfPage) return;
      // Choosing is all that can be done with a row.
      event.preventDefault();
      event.stopPropagation();
      const { bubbles, cancelable } = event;
      target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles, cancelable }));
    } else if (isForText(key) && !event.ctrlKey && !event.metaKey && !event.altKey) {
      // What is typed goes to the field that has the focus by then.
      this.owner.focusSearch();
    }
  }
}

/** Whether Tab leads to something else in the rows. */
function hasNextControl(rows: Element, event: KeyboardEvent): boolean {
  if (getPressedKey(event) !== 'Tab') return false;
  return !(event.shiftKey ? FocusUtils.isFirstActiveElement(rows) : FocusUtils.isLastActiveElement(rows));
}

function isForText(key: string): boolean {
  return key.length === 1 || key === 'Backspace';
}
