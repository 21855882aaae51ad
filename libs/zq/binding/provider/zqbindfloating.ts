/** Lets elements that float elsewhere in the page be bound and cleaned with what stands in their place. */
import ko, { type BindingContext } from 'knockout';
import { SURROGATE_ATTR } from 'zqs/zqattributes';

const floatingElements = new WeakMap<Node, Element>();

/** @param place what stands in the element's place from now on */
export function bindWithPlace(element: Element, place: Node): void {
  floatingElements.set(place, element);
}

export function bindFloatingElement(place: Node, context: BindingContext): void {
  const element = floatingElements.get(place);
  if (element) ko.applyBindings(context, element);
}

export function cleanFloatingElement(place: Node): void {
  const element = floatingElements.get(place);
  if (element) ko.cleanNode(element);
}

/** Whether a node is the layer of an element that has its place elsewhere. */
export function isLayerWithPlace(node: Element): boolean {
  const placeId = node.getAttribute(SURROGATE_ATTR);
  const place = placeId && document.getElementById(placeId);
  return Boolean(place) && floatingElements.has(place as Element);
}
