/** Tells toolkit elements what a virtual-DOM tree does to them and to the children that it has given them. */
import { options, type VNode } from 'preact';
import { SLOTTED_INTO } from 'zqs/zqattributes';
import { BridgedElement } from 'zqs/zqcustomelement';
import { type BindingProviderMarks, CustomElementUtils, IN_TREE } from 'zqs/zqcustomelement-utils';
import { createBatch } from './batches';

/** The library's own record of a node that it has rendered. */
interface RenderedNode {
  /** None for a text. */
  type: VNode['type'] | null;
  /** Its element or text. */
  __e?: (Node & { [SLOTTED_INTO]?: BridgedElement }) | null;
}

const tellLater = createBatch(queueMicrotask);
/** Those that will be told. */
const composites = new Set<BridgedElement>();

function noteChange({ __e: node }: RenderedNode): void {
  const composite = node?.[SLOTTED_INTO];
  if (!composite || composites.has(composite)) return;
  composites.add(composite);
  tellLater(() => {
    composites.delete(composite);
    CustomElementUtils.getElementBridge(composite)?._handleChangedChildren(composite);
  });
}

const { diffed, unmount } = options;

options.diffed = (node) => {
  const { type, __e: element } = node as RenderedNode;
  if (type === null) noteChange(node as RenderedNode);
  // Before it comes into the page. What stands for a slot has another type, and may be bound.
  else if (element instanceof HTMLElement && element.localName === type && type.includes('-')) {
    (element as BindingProviderMarks)[IN_TREE] = true;
  }
  diffed?.(node);
};

options.unmount = (node) => {
  const { type, __e: element } = node as RenderedNode;
  // A component that only parks a child takes out another virtual node, which has shown the child.
  if (element instanceof BridgedElement && type === element.localName) {
    CustomElementUtils.getElementBridge(element)?._handleDropped(element);
  }
  noteChange(node as RenderedNode);
  unmount?.(node);
};
