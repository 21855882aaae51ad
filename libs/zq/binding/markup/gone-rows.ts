import ko from 'knockout';
import { removeBetween } from './binding-elements';
import { giveBackFocus, moveNodes } from './moving-focus';

interface GoneRow<Row> {
  row: Row;
  item: unknown;
  /** What stood for the row. */
  siblings: Node[];
  /** Holds the siblings now. */
  place: Element | DocumentFragment;
}

/**
 * Rows whose items have gone, until the code that changes the list has ended: pages move a row by taking it out and
 * putting it in again.
 */
export class GoneRows<Row> {
  #rows: GoneRow<Row>[] = [];

  /** @param start begins the list */
  constructor(private readonly start: Node) {}

  get isEmpty(): boolean {
    return this.#rows.length === 0;
  }

  add(row: Row, item: unknown, siblings: Node[]): void {
    if (this.isEmpty) queueMicrotask(() => this.#clear());
    const focused = document.activeElement as HTMLElement;
    const hasFocus = siblings.some((node) => node.contains(focused));
    const place = hasFocus ? makeShelter(this.start.parentNode, focused) : new DocumentFragment();
    moveNodes(siblings, place, null);
    this.#rows.push({ row, item, siblings, place });
  }

  take(item: unknown): GoneRow<Row> | undefined {
    const index = this.#rows.findIndex((gone) => gone.item === item);
    return index < 0 ? undefined : this.#rows.splice(index, 1)[0];
  }

  #clear(): void {
    const rows = this.#rows;
    this.#rows = [];
    for (const { place, siblings } of rows) {
      if (this.start.isConnected && place.querySelector(':focus')) {
        // Whoever looks after the focus in the list has to see that it goes.
        const { parentNode, nextSibling } = this.start;
        moveNodes(siblings, parentNode, nextSibling);
        removeBetween(this.start, nextSibling);
      }
      // One by one, since cleaning a node may move others to safety.
      while (place.firstChild) ko.removeNode(place.firstChild);
    }
  }
}

/** A place for nodes that hold the focus: in the page, or that would be lost, but where no search of the page finds them. */
function makeShelter(parent: Node | null, focused: HTMLElement): Element {
  const host = document.createElement('div');
  // Takes no room, should the page be laid out meanwhile.
  host.style.position = 'fixed';
  // Who follows the focus around the nodes hears that it goes.
  host.addEventListener('focusout', ({ relatedTarget }) =>
    parent?.dispatchEvent(new FocusEvent('focusout', { bubbles: true, composed: true, relatedTarget })),
  );
  document.body.append(host);
  queueMicrotask(() => {
    host.remove();
    giveBackFocus(focused);
  });
  return host.attachShadow({ mode: 'open' }).appendChild(document.createElement('div'));
}
