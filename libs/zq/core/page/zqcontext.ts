import { registerLegacyNamespaceProp } from '../base/zqcore-base';
import { COMPLETE_CLASS, CONTEXT_ATTR, REPORT_BUSY, SURROGATE_ATTR } from '../dom/zqattributes';
import { BusyContext, type BusyDescription, PageBusyContext } from './busy-context';
import { services } from './zqservices';

export type { BusyContext, BusyDescription, BusyStateOptions } from './busy-context';

/** The property under which an element keeps the context that it carries. */
const CONTEXT_SLOT = '__zq_context_instance';

interface ContextHost extends Element {
  [CONTEXT_SLOT]?: Context;
  [REPORT_BUSY]?: Element;
}

/**
 * The context of a subtree of the page, or of the page. Its busy context tells when the subtree is ready. An
 * element with the attribute "data-zq-context" carries a context of its own.
 */
export class Context {
  static readonly #page = new Context(new PageBusyContext());

  private constructor(readonly _busyContext: BusyContext) {}

  getBusyContext(): BusyContext {
    return this._busyContext;
  }

  static getPageContext(): Context {
    return Context.#page;
  }

  /** The context that the element belongs to: its own, or that of the nearest enclosing element with one. */
  static getContext(element: Element): Context {
    let current: ContextHost | null = element;
    while (current) {
      const stored = current[CONTEXT_SLOT];
      if (stored) return stored;
      if (current.hasAttribute(CONTEXT_ATTR)) return Context._createContext(current);
      const parent = Context.getParentElement(current);
      if (Context._hasImplicitSlotContext(parent, current)) return Context._createContext(current);
      current = parent;
    }
    return Context.getPageContext();
  }

  /** Where the search for a context goes on: for an open popup, where the popup stood. */
  static getParentElement(element: Element): Element | null {
    const surrogateId = element.getAttribute(SURROGATE_ATTR);
    const surrogate = surrogateId ? document.getElementById(surrogateId) : null;
    return surrogate
      ? surrogate.parentElement
      : ((element as ContextHost)[REPORT_BUSY] ?? element.parentElement);
  }

  /**
   * Whether the node stands in a slot whose children have contexts of their own. A complete component has
   * marked those children already, so this answers only for components that are still being created.
   */
  static _hasImplicitSlotContext(parent: Element | null, node: Node): boolean {
    if (!(node instanceof Element) || !parent || parent.classList.contains(COMPLETE_CLASS)) return false;
    const slots = services.getElementMetadata?.(parent.localName)?.slots;
    return Boolean(slots?.[node.getAttribute('slot') ?? '']?.implicitBusyContext);
  }

  static _createContext(element: Element): Context {
    const findParent = () => {
      const parent = Context.getParentElement(element);
      return (parent ? Context.getContext(parent) : Context.getPageContext()).getBusyContext();
    };
    const context = new Context(new BusyContext(element, findParent));
    (element as ContextHost)[CONTEXT_SLOT] = context;
    return context;
  }

  /** Keeps every context busy until the promise of a put-off virtual-DOM render is fulfilled. */
  static __addVDomPromise(promise: Promise<unknown>, description: BusyDescription): void {
    BusyContext.__vdomPromisesMap.set(promise, description);
  }

  static __removeVDomPromise(promise: Promise<unknown>): void {
    BusyContext.__vdomPromisesMap.delete(promise);
  }

  /** Resolves after the virtual-DOM renders that are put off now. */
  static async __whenVDomRendered(): Promise<void> {
    await Promise.all(BusyContext.__vdomPromisesMap.keys());
  }
}

registerLegacyNamespaceProp('Context', Context);
