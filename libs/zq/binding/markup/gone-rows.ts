import ko from 'knockout';
import { removeBetween } from './binding-elements';
import { moveNodes } from './moving-focus';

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
    const place = holdFocus(siblings, findFocus()) ? makeShelter(this.start) : new DocumentFragment();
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

/** The starts of the lists whose rows wait with the focus, by the shadow roots that hold these rows meanwhile. */
const shelters = new WeakMap<Node, Node>();

/** A place for nodes that hold the focus: in the page, or that would be lost, but where no search of the page finds them. */
function makeShelter(start: Node): Element {
  const { parentNode } = start;
  const host = document.createElement('div');
  const root = host.attachShadow({ mode: 'open' });
  shelters.set(root, start);
  // Takes no room, should the page be laid out meanwhile.
  host.style.position = 'fixed';
  document.body.append(host);
  queueMicrotask(() => host.remove());
  // Who follows the fields or the focus in the list hears of what has been typed, and that the focus goes.
  const tell = (event: Event) => {
    event.stopPropagation();
    const copy = new (event.constructor as typeof Event)(event.type, event);
    parentNode?.dispatchEvent(Object.defineProperty(copy, 'target', { value: event.target }));
  };
  root.addEventListener('change', tell);
  root.addEventListener('focusout', tell);
  return root.appendChild(document.createElement('div'));
}

/** The element with the focus. While a row around it waits elsewhere, the start of the row's list follows. */
export function findFocus(): Node[] {
  const { activeElement } = document;
  const root = activeElement?.shadowRoot;
  const places: Node[] = [];
  let place: Node | null | undefined = root && shelters.has(root) ? root.activeElement : activeElement;
  while (place) {
    places.push(place);
    place = shelters.get(place.getRootNode());
  }
  return places;
}

export function holdFocus(nodes: readonly Node[], focus: readonly Node[]): boolean {
  return nodes.some((node) => focus.some((place) => node.contains(place)));
}
