import type { Choice } from '../sources/choices';
import type { ResultHeader } from './result-header';
import type { ResultList } from './result-list';

const KEYBOARD_CLASSES = ['zq-listbox-result-keyboard-focus', 'zq-focus-highlight'];

/** The one entry of a drop-down that the user is at, by keys or with the pointer. */
export class Highlight {
  #current?: HTMLElement;
  #isByKeyboard = false;
  /** What the user was at, while no item stands for it. */
  #missing?: Choice;

  /** @param getFocused gives the element with the focus, which tells screen readers where the user is */
  constructor(
    private readonly list: ResultList,
    private readonly header: ResultHeader | undefined,
    private readonly getFocused: () => Element,
  ) {}

  /**
   * The choice that the user is at.
   * @param isByKeyboard whether only what keys have led to counts, not what lies under a resting pointer
   */
  getChoice(isByKeyboard: boolean): Choice | undefined {
    const item = this.#current;
    return item && (this.#isByKeyboard || !isByKeyboard) ? this.list.getChoice(item) : undefined;
  }

  /** Whether the user was at a choice that isn't there now. */
  get isMissing(): boolean {
    return this.#missing !== undefined;
  }

  /** Lets the entry of the header that the user is at act. Answers false when the user is elsewhere. */
  activateHeader(): boolean {
    const entry = this.#current;
    if (!entry || !this.header?.entries.includes(entry)) return false;
    this.header.activate(entry);
    return true;
  }

  /** Goes to the next entry, or up to the one before, and round at the ends. The header stands above the choices. */
  move(step: 1 | -1): void {
    const next = this.#findNext(step);
    if (next) this.set(next, true);
  }

  #findNext(step: 1 | -1): HTMLElement | undefined {
    const { list } = this;
    const current = this.#current;
    const header = this.header?.entries ?? [];
    if (!current) return (step > 0 ? header[0] : undefined) ?? list.getEnd(step);
    const place = header.indexOf(current);
    if (place >= 0) return header[place + step] ?? list.getEnd(step);
    const next = list.getNext(current, step);
    // Further choices are on their way, so this isn't the end.
    if (next || (step > 0 && list.isReading)) return next;
    return (step > 0 ? header[0] : header.at(-1)) ?? list.getEnd(step);
  }

  set(entry: HTMLElement, isByKeyboard: boolean): void {
    if (entry === this.#current && isByKeyboard === this.#isByKeyboard) return;
    this.clear();
    this.#current = entry;
    this.#isByKeyboard = isByKeyboard;
    const isHeader = this.header?.entries.includes(entry);
    if (isHeader) this.header?.show(entry);
    else entry.classList.add('zq-hover', ...(isByKeyboard ? KEYBOARD_CLASSES : []));
    const id = isHeader ? entry.id : entry.firstElementChild?.id;
    this.getFocused().setAttribute('aria-activedescendant', id ?? '');
    if (isByKeyboard) scrollIntoList(entry, this.list.element);
  }

  /** Goes from an item that is no longer there to the one that stands for the same choice now. */
  renew(): void {
    const choice = this.getChoice(false) ?? this.#missing;
    if (!choice) return;
    const item = this.list.findByValue(choice.option.value);
    if (item) this.set(item, this.#isByKeyboard);
    else {
      this.clear();
      // Option elements get their values only after they have come.
      this.#missing = choice;
    }
  }

  clear(): void {
    this.#current?.classList.remove('zq-hover', ...KEYBOARD_CLASSES);
    this.header?.clear();
    this.#current = undefined;
    this.#missing = undefined;
    this.getFocused().removeAttribute('aria-activedescendant');
  }
}

/** Only the list scrolls, not the page around it. */
function scrollIntoList(item: Element, list: Element): void {
  if (!list.contains(item)) return;
  const { top, bottom } = item.getBoundingClientRect();
  const area = list.getBoundingClientRect();
  if (bottom > area.bottom) list.scrollTop += bottom - area.bottom;
  else if (top < area.top) list.scrollTop -= area.top - top;
}
