import type { ItemElement } from '../content/content-handler';

/** Where a drop would land relative to the item under the pointer. */
export type DropPosition = 'before' | 'after' | 'inside';

const DROP_CLASS = 'zq-drop';
/** On the item under the pointer, whether it takes in what is dragged. */
const VALID_CLASS = 'zq-valid-drop';
const INVALID_CLASS = 'zq-invalid-drop';
const LEFT_OVER = [
  'zq-drag',
  'zq-draggable',
  'zq-hover',
  'zq-focus',
  'zq-selected',
  'zq-listview-drag-source',
];

/** Shows where a drop would land: by a line between rows, by a card's empty place between cards. */
export class DropIndicator {
  #element?: HTMLElement;
  /** The item that would take in what is dropped. */
  #marked?: Element;
  #judged?: Element | null;

  constructor(private readonly hasCards: () => boolean) {}

  show(item: HTMLElement, position: DropPosition): void {
    // The header of the group: it would hide an outline around the whole.
    this.#mark(position === 'inside' ? (item.firstElementChild ?? item) : undefined);
    if (position === 'inside') {
      this.#element?.remove();
      return;
    }
    this.#element ??= this.hasCards() ? makePlaceholder(item) : makeLine();
    if (position === 'before') item.before(this.#element);
    else item.after(this.#element);
  }

  judge(item: Element | null, isValid: boolean): void {
    if (item !== this.#judged) this.#judged?.classList.remove(VALID_CLASS, INVALID_CLASS);
    this.#judged = item;
    item?.classList.toggle(VALID_CLASS, isValid);
    item?.classList.toggle(INVALID_CLASS, !isValid);
  }

  /** For an empty list, which has no items to show a place at. */
  showEmpty(row: Element): void {
    this.#mark(row);
  }

  hide(): void {
    this.#element?.remove();
    this.#element = undefined;
    this.#mark(undefined);
    this.judge(null, false);
  }

  /** Whether the pointer is on the place itself, where nothing new is to be decided. */
  contains(node: Node): boolean {
    return this.#element?.contains(node) ?? false;
  }

  #mark(element: Element | undefined): void {
    if (element === this.#marked) return;
    this.#marked?.classList.remove(DROP_CLASS);
    element?.classList.add(DROP_CLASS);
    this.#marked = element;
  }
}

function makeLine(): HTMLElement {
  const line = document.createElement('li');
  line.className = 'zq-listview-drop-target';
  line.setAttribute('role', 'presentation');
  return line;
}

function makePlaceholder(item: HTMLElement): HTMLElement {
  const placeholder = item.cloneNode(false) as ItemElement;
  placeholder.classList.remove(...LEFT_OVER);
  placeholder.classList.add(DROP_CLASS);
  placeholder.removeAttribute('id');
  placeholder.setAttribute('role', 'presentation');
  placeholder.style.height = `${item.offsetHeight}px`;
  return placeholder;
}
