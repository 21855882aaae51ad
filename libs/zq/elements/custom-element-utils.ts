import { services } from 'zqs/zqservices';
import { getTopLevelName } from './attribute-names';
import type { BaseCustomElementBridge } from './element-bridge';
import type { ElementState } from './element-state';
import type { PropertiesMetadata } from './metadata';
import { getElementRegistration } from './zqcustomelement-registry';

/** The child nodes of an element by slot name, in document order; the default slot has the empty name. */
export type SlotMap = Record<string, Node[]>;

const states = new WeakMap<Element, ElementState>();
const bridges = new WeakMap<Element, BaseCustomElementBridge>();
const VCOMP_INSTANCE: unique symbol = Symbol('vcompInstance');

/** How many operations that may move slotted children are under way. They nest. */
let slotRelocations = 0;

export function setElementBridge(element: Element, bridge: BaseCustomElementBridge): void {
  bridges.set(element, bridge);
}

/** What the element layer knows of single elements. */
export class CustomElementUtils {
  /** The member by which the root node of a virtual-DOM element shows its instance record. */
  static readonly VCOMP_INSTANCE: typeof VCOMP_INSTANCE = VCOMP_INSTANCE;

  /** The element's life-cycle state; none for an element that is no registered toolkit element. */
  static getElementState<S extends ElementState = ElementState>(element: Element): S | undefined {
    let state = states.get(element);
    if (!state) {
      const registration = getElementRegistration(element.localName);
      if (!registration) return undefined;
      state = new registration.stateClass(element as HTMLElement);
      states.set(element, state);
    }
    return state as S;
  }

  /** The element's bridge; none for virtual-DOM elements and elements that are not the toolkit's. */
  static getElementBridge<B extends BaseCustomElementBridge = BaseCustomElementBridge>(
    element: Element,
  ): B | null {
    return (bridges.get(element) as B | undefined) ?? null;
  }

  /** Names the element in messages: "<zq-label id='name' class='wide'>". */
  static getElementInfo(element: Element): string {
    const id = element.id && ` id='${element.id}'`;
    const classes = element.getAttribute('class');
    return `<${element.localName}${id}${classes ? ` class='${classes}'` : ''}>`;
  }

  /** Follows a dotted path through nested records. */
  static getPropertyValue(record: unknown, path: string): unknown {
    if (record == null) return undefined;
    const name = getTopLevelName(path);
    const value = (record as Record<string, unknown>)[name];
    return name === path ? value : CustomElementUtils.getPropertyValue(value, path.slice(name.length + 1));
  }

  static getSlotMap(element: Element): SlotMap {
    // Without a prototype, since slot names come from the page.
    const slots: SlotMap = Object.create(null);
    for (const node of element.childNodes) {
      if (!CustomElementUtils.isSlotable(node)) continue;
      const name = node instanceof Element ? (node.getAttribute('slot') ?? '') : '';
      slots[name] ??= [];
      slots[name].push(node);
    }
    return slots;
  }

  /** Whether a child node can be assigned to a slot: elements can, and text that isn't only white space. */
  static isSlotable(node: Node): boolean {
    return (
      node.nodeType === Node.ELEMENT_NODE ||
      (node.nodeType === Node.TEXT_NODE && (node.nodeValue ?? '').trim() !== '')
    );
  }

  /**
   * Tells the page that code which may move slotted children begins (true) or has ended (false). Every true
   * needs its false, also when the code fails.
   */
  static allowSlotRelocation(allowed: boolean): void {
    slotRelocations += allowed ? 1 : -1;
  }

  static isSlotRelocationAllowed(): boolean {
    return slotRelocations > 0;
  }

  static getClassSet(classes: string | null | undefined): Set<string> {
    return new Set(classes?.split(/\s+/).filter(Boolean));
  }
}

services.getElementState = CustomElementUtils.getElementState;

/**
 * Sets the properties that the page gave the element before the element's class was there. As members of the element
 * itself they would hide the class's accessors.
 */
export function takeOverValues(
  element: HTMLElement & { setProperty(name: string, value: unknown): void },
  properties: PropertiesMetadata = {},
): void {
  for (const [name, value] of Object.entries(element)) {
    if (!Object.hasOwn(properties, name)) continue;
    Reflect.deleteProperty(element, name);
    element.setProperty(name, value);
  }
}

/** Runs what may move the children that the page put into a component's slots. */
export function relocatingSlots<T>(action: () => T): T {
  CustomElementUtils.allowSlotRelocation(true);
  try {
    return action();
  } finally {
    CustomElementUtils.allowSlotRelocation(false);
  }
}

/**
 * Brings nodes into the order of a list, each group for itself. What is in order stays untouched, and keeps the focus.
 */
export function orderGroups(nodes: Node[], getGroup: (node: Node) => unknown): void {
  const nextNodes = new Map<unknown, Node>();
  for (const node of nodes.toReversed()) {
    const group = getGroup(node);
    const next = nextNodes.get(group);
    if (next && node.compareDocumentPosition(next) & Node.DOCUMENT_POSITION_PRECEDING)
      Node.prototype.insertBefore.call(next.parentNode, node, next);
    nextNodes.set(group, node);
  }
}
