/**
 * Tells components which node the binding library is cleaning. It is on its way out of the page, and a component
 * that took its own wrapper away now would leave the node behind.
 *
 * A page may also clean custom elements and bind them anew, even after they have left it. So what their components
 * keep by the DOM utility library stays as long as the elements do. They let go of the page by themselves.
 */
import ko from 'knockout';
import { isElementRegistered } from 'zqs/zqcustomelement-registry';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { endNow, endWhenTold } from './told-changes';
import { cleanFloatingElement } from './zqbindfloating';

const { domNodeDisposal } = ko.utils;
const { cleanExternalData } = domNodeDisposal;
let nodeBeingCleaned: Node | undefined;

type Listeners = Record<string, { handler: JQuery.EventHandlerBase<unknown, unknown>; namespace: string }[]>;

/** The elements that were cleaned, each as a whole, and have not been bound since. */
const unboundElements = new WeakSet<Node>();

function clean(node: Node): void {
  // Components clean nodes of their own when they end.
  const outerNode = nodeBeingCleaned;
  nodeBeingCleaned = node;
  DomUtils.setInBindingCleanExternal(node);
  try {
    cleanExternalData(node);
  } finally {
    nodeBeingCleaned = outerNode;
    DomUtils.setInBindingCleanExternal(outerNode);
  }
}

function isInUnboundElement(node: Node): boolean {
  for (let current: Node | null = node; current; current = current.parentNode) {
    if (unboundElements.has(current)) return true;
  }
  return false;
}

/** The library listens through the DOM utility library, too, but under no name. */
function removeBoundListeners(element: Element): void {
  const { _data } = $ as unknown as { _data(element: Element, name: 'events'): Listeners | undefined };
  for (const [type, listeners] of Object.entries(_data(element, 'events') ?? {})) {
    for (const { handler, namespace } of [...listeners]) {
      if (!namespace) endWhenTold(element, type, () => $(element).off(type, handler));
    }
  }
}

domNodeDisposal.cleanExternalData = (node) => {
  if (!(node instanceof Element)) return;
  cleanFloatingElement(node);
  const isElement = isElementRegistered(node.localName);
  if (isElement) unboundElements.add(node);
  if (!$.hasData(node)) return;
  const isBound = node.hasAttribute('data-bind');
  if ((isBound && !isElement) || !isInUnboundElement(node)) clean(node);
  else if (isBound) removeBoundListeners(node);
};

/** An element is bound anew: what its component cleans from now on is over at once. */
export function endCleaning(element: Node): void {
  unboundElements.delete(element);
  endNow(element);
}
