import './zqcustomelement';
import { isElementRegistered } from './zqcustomelement-registry';

/** The toolkit elements that have entered and left an element's child list. One that has only moved is in neither. */
export interface ChildChanges {
  added: Element[];
  removed: Element[];
}

/** Tells a component which toolkit elements the page adds to its element and removes from it. */
export default class ChildMutationObserver {
  readonly #observer: MutationObserver;

  constructor(
    private readonly element: Element,
    private readonly callback: (changes: ChildChanges) => void,
  ) {
    this.#observer = new MutationObserver((records) => this.#report(records));
  }

  observe(): void {
    this.#observer.observe(this.element, { childList: true });
  }

  disconnect(): void {
    this.#observer.disconnect();
  }

  #report(records: MutationRecord[]): void {
    const removed = new Set(records.flatMap((record) => [...record.removedNodes]));
    const added = new Set(records.flatMap((record) => [...record.addedNodes]));
    const isOurs = (node: Node) => node instanceof Element && isElementRegistered(node.localName);
    const changes = {
      added: [...added].filter(
        (node) => isOurs(node) && node.parentNode === this.element && !removed.has(node),
      ),
      removed: [...removed].filter(
        (node) => isOurs(node) && node.parentNode !== this.element && !added.has(node),
      ),
    } as ChildChanges;
    if (changes.added.length + changes.removed.length > 0) this.callback(changes);
  }
}
