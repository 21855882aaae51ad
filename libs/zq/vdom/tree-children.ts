/** The child nodes that a virtual tree gives an element, wherever the element's component has put them. */
import { options, type VNode } from 'preact';
import { isVComponent } from 'zqs/zqcustomelement-registry';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';

/** The library's own record of a node that it has rendered. */
interface RenderedNode {
  type: VNode['type'] | null;
  /** Its children. */
  __k?: (RenderedNode | null | undefined)[] | null;
  /** Its element or text. */
  __e?: Node | null;
}

const renderedNodes = new WeakMap<Node, RenderedNode>();
const previousHook = options.diffed;

options.diffed = (node) => {
  const { type, __e: element } = node as RenderedNode;
  if (element instanceof Element && typeof type === 'string') {
    if (isVComponent(type)) renderedNodes.set(element, node as RenderedNode);
    else orderNewChildren(element, node as RenderedNode);
  }
  previousHook?.(node);
};

function orderNewChildren(element: Element, node: RenderedNode): void {
  const bridge = CustomElementUtils.getElementBridge(element);
  if (!bridge?._hasNewChildren) return;
  bridge._hasNewChildren = false;
  bridge._orderChildren(getChildren(node));
}

function getChildren(node: RenderedNode | undefined): Node[] {
  return (node?.__k ?? []).flatMap((child) => {
    if (typeof child?.type === 'function') return getChildren(child);
    return child?.__e ?? [];
  });
}

/** In the order of the tree; none when no virtual tree renders the element. */
export function getTreeChildren(element: Element): Node[] {
  return getChildren(renderedNodes.get(element));
}
