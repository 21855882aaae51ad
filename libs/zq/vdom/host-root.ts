import { findPlace } from './zqvdom-patch';

/**
 * The parent that the library renders an element's component into. It edits the element past the element's own
 * operations, so that what arrives through those comes from outside and is content for a slot.
 */
class HostRoot {
  readonly firstChild = null;
  readonly nodeType = Node.ELEMENT_NODE;
  readonly namespaceURI: string | null;

  constructor(readonly host: HTMLElement) {
    this.namespaceURI = host.namespaceURI;
  }

  insertBefore(node: Node, reference: Node | null): Node {
    return Node.prototype.insertBefore.call(this.host, findPlace(node), findPlace(reference));
  }
}

export function createHostRoot(host: HTMLElement): Element {
  return new HostRoot(host) as Partial<Element> as Element;
}
