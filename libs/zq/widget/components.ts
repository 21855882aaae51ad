import { PENDING_SUBTREE_HIDDEN_CLASS, SUBTREE_HIDDEN_CLASS } from 'zqs/zqattributes';
import { Composite } from 'zqs/zqcomposite';
import { Context } from 'zqs/zqcontext';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { isElementRegistered } from 'zqs/zqcustomelement-registry';
import { CustomElementUtils, relocatingSlots } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { services, type WidgetFunction } from 'zqs/zqservices';
import type { BaseComponent } from './base-component';
import { _ZQ_CONTAINER_ATTR, getWidgetNames, INIT_NODE_CLASS } from './component-marks';
import {
  __getDefaultOptions,
  createDynamicPropertyGetter,
  getDefaultOptions,
  setDefaultOptions,
} from './option-defaults';

/** Marks a component that belongs to the implementation of another one. */
const INTERNAL_ATTR = 'data-zq-internal';

type Members = Record<string, ((...args: unknown[]) => unknown) | undefined>;
type SubtreeHook = '_NotifyHidden' | '_NotifyShown' | '_NotifyAttached' | '_NotifyDetached';

export function __GetWidgetConstructor(element: Element, widgetName?: string): WidgetFunction | null {
  const names = getWidgetNames(element);
  const name = widgetName ?? names[0];
  if (!name || !names.includes(name)) return null;
  const wrapper = $(element);
  return (wrapper as unknown as Members)[name]?.bind(wrapper) ?? null;
}

function getWidget(element: Element): WidgetFunction {
  const widget = __GetWidgetConstructor(element);
  if (!widget) throw new Error(`${CustomElementUtils.getElementInfo(element)} is not a component.`);
  return widget;
}

function getComponentOption(element: Element, option: string): unknown {
  if (!isElementRegistered(element.localName)) return getWidget(element)('option', option);
  return (element as unknown as Members).getProperty?.(option);
}

function setComponentOption(element: Element, option: string, value: unknown): void {
  if (isElementRegistered(element.localName)) (element as unknown as Members).setProperty?.(option, value);
  else getWidget(element)('option', option, value);
}

function callComponentMethod(element: Element, method: string, ...args: unknown[]): unknown {
  if (!isElementRegistered(element.localName)) return getWidget(element)(method, ...args);
  return (element as unknown as Members)[method]?.(...args);
}

/** The composite element whose view holds the element. The views of modules are the page's own. */
function getViewOwner(element: Element): Element | null {
  let composite = Composite.getContainingComposite(element);
  while (composite?.localName === 'zq-module') {
    composite = Composite.getContainingComposite(element, composite);
  }
  return composite;
}

/**
 * The component that a node belongs to, as the page's author knows it.
 * @param includeImplementation also finds the components of which a composite element is made
 */
function getComponentElementByNode(node: Node, includeImplementation = false): Element | null {
  let element: Element | null = node instanceof Element ? node : node.parentElement;
  while (element) {
    // What the page puts into a composite lies in parts of its view.
    if (!includeImplementation) element = getViewOwner(element) ?? element;
    const component = element.hasAttribute(INTERNAL_ATTR) ? undefined : getComponentWithRoot(element);
    if (component) return component;
    // A popup belongs to what launched it, not to where it lies in the page.
    element = DomUtils.getLogicalParent($(element as HTMLElement))?.[0] ?? Context.getParentElement(element);
  }
  return null;
}

/** The component that has the element as its root or its init node. */
function getComponentWithRoot(element: Element): Element | undefined {
  if (isElementRegistered(element.localName)) return element;
  if (!element.matches(`.zq-component, .${INIT_NODE_CLASS}`)) return undefined;
  return getInitNodes(element).find((initNode) =>
    getWidgets(initNode).some(
      (widget) => !widget._IsCustomElement() && [initNode, widget.widget()[0]].includes(element),
    ),
  );
}

function getInitNodes(subtree: Element): Element[] {
  const inside = subtree.querySelectorAll(`.${INIT_NODE_CLASS}`);
  return subtree.classList.contains(INIT_NODE_CLASS) ? [subtree, ...inside] : [...inside];
}

function getWidgets(initNode: Element): BaseComponent[] {
  const instances = getWidgetNames(initNode).map((name) => $.data(initNode, `zq-${name}`));
  return instances.filter(Boolean) as BaseComponent[];
}

/** Calls back with every widget of the subtree, in document order. */
function _applyToComponents(subtree: Element, callback: (widget: BaseComponent) => void): void {
  // One by one, since a callback may end components further down.
  for (const initNode of getInitNodes(subtree)) getWidgets(initNode).forEach(callback);
}

/** Tells the components of a subtree what became of it. Meanwhile they may move the nodes in their slots. */
function notifyComponents(subtree: Element, hook: SubtreeHook): void {
  _applyToComponents(subtree, (widget) => relocatingSlots(() => widget[hook]()));
}

function toElement(target: Node | JQuery): Element | undefined {
  const node = target instanceof Node ? target : target[0];
  return node instanceof Element ? node : undefined;
}

function subtreeHidden(target: Node | JQuery): void {
  const subtree = toElement(target);
  if (!subtree) return;
  notifyComponents(subtree, '_NotifyHidden');
  subtree.classList.add(SUBTREE_HIDDEN_CLASS);
}

function subtreeShown(target: Node | JQuery): void {
  const subtree = toElement(target);
  if (!subtree) return;
  subtree.classList.remove(SUBTREE_HIDDEN_CLASS);
  notifyComponents(subtree, '_NotifyShown');
}

function subtreeAttached(target: Node | JQuery): void {
  const subtree = toElement(target);
  if (subtree) notifyComponents(subtree, '_NotifyAttached');
}

/** Called before the subtree leaves the page, so that its components can still save their state. */
function subtreeDetached(target: Node | JQuery): void {
  const subtree = toElement(target);
  if (subtree) notifyComponents(subtree, '_NotifyDetached');
}

function isComponentInitialized(target: Node | JQuery, widgetName: string): boolean {
  const element = toElement(target);
  return element !== undefined && getWidgetNames(element).includes(widgetName);
}

/** While an element that will decide what of its subtree shows has no component yet. */
function markPendingSubtreeHidden(element: Element): void {
  element.classList.add(PENDING_SUBTREE_HIDDEN_CLASS);
}

function unmarkPendingSubtreeHidden(element: Element): void {
  element.classList.remove(PENDING_SUBTREE_HIDDEN_CLASS);
}

/** Reaches components from outside, the same way whatever they are made of. */
export const Components = {
  __GetWidgetConstructor,
  __getDefaultOptions,
  _applyToComponents,
  _ZQ_CONTAINER_ATTR,
  callComponentMethod,
  createDynamicPropertyGetter,
  getComponentElementByNode,
  getComponentOption,
  getDefaultOptions,
  isComponentInitialized,
  markPendingSubtreeHidden,
  setComponentOption,
  setDefaultOptions,
  subtreeAttached,
  subtreeDetached,
  subtreeHidden,
  subtreeShown,
  unmarkPendingSubtreeHidden,
};

services.components = Components;
registerLegacyNamespaceProp('Components', Components);
