import type { ElementHelper } from './torvik-element';

/**
 * Stands behind every element that a virtual-DOM tree renders as the root of a component it already runs. Such an
 * element only shows what the tree gives it.
 */
export class ValueBasedElement implements ElementHelper {
  appendChildHelper<T extends Node>(element: HTMLElement, node: T): T {
    return Node.prototype.appendChild.call(element, node) as T;
  }

  insertBeforeHelper<T extends Node>(element: HTMLElement, node: T, reference: Node | null): T {
    return Node.prototype.insertBefore.call(element, node, reference) as T;
  }

  connectedCallback(): void {}
  disconnectedCallback(): void {}
  attributeChangedCallback(): void {}
  getProperty(): undefined {}
  setProperty(): void {}
  setProperties(): void {}
}

export const valueBasedElement = new ValueBasedElement();
