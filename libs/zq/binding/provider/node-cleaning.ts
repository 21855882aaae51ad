/**
 * Tells components which node the binding library is cleaning. It is on its way out of the page, and a component
 * that took its own wrapper away now would leave the node behind.
 *
 * A page may also clean elements and bind them anew. So what their components keep by the DOM utility library stays
 * until it is clear that they are gone.
 */
import ko from 'knockout';
import { isElementRegistered } from 'zqs/zqcustomelement-registry';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';

const { domNodeDisposal } = ko.utils;
const { cleanExternalData } = domNodeDisposal;
let nodeBeingCleaned: Node | undefined;

type Listeners = Record<string, { handler: JQuery.EventHandlerBase<unknown, unknown>; namespace: string }[]>;

/** The elements that have just been cleaned, each as a whole, and not been bound since. */
const cleanedElements = new Set<Node>();
/** What lies in them and may have to be cleaned yet. */
let keptNodes: Node[] = [];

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

function isInCleanedElement(node: Node): boolean {
  if (cleanedElements.size === 0) return false;
  for (let current: Node | null = node; current; current = current.parentNode) {
    if (cleanedElements.has(current)) return true;
  }
  return false;
}

async function cleanWhatIsGone(): Promise<void> {
  // What floats leaves the page only once it has seen that its place is gone.
  await null;
  await null;
  const nodes = keptNodes;
  keptNodes = [];
  cleanedElements.clear();
  for (const node of nodes) if (!node.isConnected) clean(node);
}

/** The library listens through the DOM utility library, too, but under no name. */
function removeBoundListeners(element: Element): void {
  const { _data } = $ as unknown as { _data(element: Element, name: 'events'): Listeners | undefined };
  for (const [type, listeners] of Object.entries(_data(element, 'events') ?? {})) {
    for (const { handler, namespace } of [...listeners]) if (!namespace) $(element).off(type, handler);
  }
}

domNodeDisposal.cleanExternalData = (node) => {
  if (!(node instanceof Element)) return;
  const isElement = isElementRegistered(node.localName);
  if (isElement) {
    if (cleanedElements.size === 0) cleanWhatIsGone();
    cleanedElements.add(node);
  }
  if (!$.hasData(node)) return;
  const isBound = node.hasAttribute('data-bind');
  if ((isBound && !isElement) || !isInCleanedElement(node)) {
    clean(node);
    return;
  }
  if (isBound) removeBoundListeners(node);
  keptNodes.push(node);
};

/** An element is bound anew: what its component cleans from now on is over at once. */
export function endCleaning(element: Node): void {
  cleanedElements.delete(element);
}
