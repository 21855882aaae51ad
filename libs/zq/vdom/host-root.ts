import { findPlace } from './zqvdom-patch';

/**
 * The parent that the library renders an element's component into. It edits the element past the element's own
 * operations, so that what arrives through those comes from outside and is content for a slot.
 */
export function createHostRoot(host: HTMLElement): Element {
  return {
    nodeType: host.nodeType,
    namespaceURI: host.namespaceURI,
    firstChild: null,
    insertBefore: (node: Node, reference: Node | null) =>
      Node.prototype.insertBefore.call(host, findPlace(node), findPlace(reference)),
  } as Partial<Element> as Element;
}
