import { type ComponentChildren, options, type VNode } from 'preact';
import { type BindingProviderMarks, CACHED_BINDING_PROVIDER } from 'zqs/zqcustomelement-utils';
import type { VDomTemplateElement } from './vdom-template';

/** One rendering of a template. */
export interface TemplateRow {
  template: VDomTemplateElement;
  /** The element that the library renders the row into. The row's nodes may have been moved elsewhere since. */
  parentStub: HTMLElement;
  /**
   * The top-level nodes of the last rendering, in document order; empty before the first. Once the row has shown nothing
   * an empty text is among them, which keeps its place.
   */
  nodes: ChildNode[];
  /** The context that the template is rendered with. */
  properties?: unknown;
  vnode?: ComponentChildren;
  /** Follows the observables that the row's rendering reads. */
  computedVNode?: { dispose(): void };
  cleaned?: boolean;
}

interface Place {
  parent: Node;
  next: Node | null;
}

const ROOT_ATTR = 'data-zq-vdom-template-root';
export const ROOT_SELECTOR = `[${ROOT_ATTR}=""]`;

const ROW = Symbol('row');

interface RowNode extends Node, BindingProviderMarks {
  [ROW]?: TemplateRow;
  _zq_vdom_template_root?: boolean;
}

const keptRows = new WeakSet<TemplateRow>();

export function findRow(node: RowNode): TemplateRow | undefined {
  return node[ROW];
}

export function isTextRoot(node: RowNode): boolean {
  return Boolean(node._zq_vdom_template_root);
}

/** The row's nodes without those that a component has taken out since. */
export function getPlacedNodes(row: TemplateRow): ChildNode[] {
  return row.nodes.filter(({ parentNode }) => parentNode);
}

/** Marks a top-level node, so that the row can be found by it and its elements need not search their binding. */
function markRoot(node: RowNode, row: TemplateRow): void {
  node[ROW] = row;
  node[CACHED_BINDING_PROVIDER] = 'vdom';
  if (node instanceof Element) node.setAttribute(ROOT_ATTR, '');
  else node._zq_vdom_template_root = true;
}

/** The end of the row, wherever it is now. */
function findEnd(row: TemplateRow): Place {
  const last = getPlacedNodes(row).at(-1);
  return { parent: last?.parentNode ?? row.parentStub, next: last?.nextSibling ?? null };
}

function isAlone({ previousSibling, nextSibling }: Node, row: TemplateRow): boolean {
  return [previousSibling, nextSibling].every((node) => !node || findRow(node) !== row);
}

/** The text that stands for a row which shows nothing, so that what comes later finds its place. */
export function createPlaceholder(row: TemplateRow): Text {
  const text = new Text();
  markRoot(text, row);
  row.nodes = [...getPlacedNodes(row), text];
  return text;
}

/**
 * The library adds nodes to the element that it rendered the row into. This sends them to where the row now is,
 * also when a component in the row renders on its own.
 */
export function keepRowTogether(row: TemplateRow): void {
  if (keptRows.has(row)) return;
  keptRows.add(row);
  row.parentStub.insertBefore = <T extends Node>(node: T, reference: Node | null): T => {
    const { parent, next } = reference?.parentNode
      ? { parent: reference.parentNode, next: reference }
      : findEnd(row);
    markRoot(node, row);
    Node.prototype.insertBefore.call(parent, node, next);
    const others = getPlacedNodes(row).filter((other) => (other as Node) !== node);
    const index = others.indexOf(next as ChildNode);
    row.nodes = others.toSpliced(index < 0 ? others.length : index, 0, node as Node as ChildNode);
    return node;
  };
}

const previousHook = options.unmount;

options.unmount = (vnode) => {
  // "__e" is the library's name for the node's element, which is about to be removed.
  const node = (vnode as VNode & { __e?: RowNode & ChildNode }).__e;
  const row = node?.[ROW];
  if (row && !row.cleaned && isAlone(node, row)) node.before(createPlaceholder(row));
  previousHook?.(vnode);
};
