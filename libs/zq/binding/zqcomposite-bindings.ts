/** Binds the views of composite elements, and puts the elements' own children into the slots of their views. */
import ko, { type BindingContext } from 'knockout';
import { SLOTTED_INTO } from 'zqs/zqattributes';
import {
  type BindingProviderMarks,
  CACHED_BINDING_PROVIDER,
  CustomElementUtils,
} from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import { type CompositeViewService, type PropertyTracker, services } from 'zqs/zqservices';
import { replaceWithVirtualElement, toBindingExpression } from './binding-elements';
import { BindingProviderImpl } from './zqbindingprovider';

/** The binding context of a view, which carries what waits for a slot. */
interface ViewContext extends BindingContext {
  __zq_nodestorage?: Element;
}

type SlotChild = Node & { [SLOTTED_INTO]?: Element };

let rootContext: BindingContext | undefined;

/** The context that those of all views are derived from, so that a view sees nothing of the page around it. */
function getRootContext(): BindingContext {
  if (!rootContext) {
    const element = document.createElement('div');
    ko.applyBindings(undefined, element);
    rootContext = ko.contextFor(element);
    ko.cleanNode(element);
  }
  return rootContext;
}

/**
 * The children of a node, each as the nodes that belong together: a node alone, or what a binding such as
 * `zq-bind-for-each` keeps between two comments.
 */
function getChildRuns(parent: Node): SlotChild[][] {
  const runs: Node[][] = [];
  let child = ko.virtualElements.firstChild(parent);
  while (child) {
    const isBound = child instanceof Comment && /^\s*ko\b/.test(child.data);
    const inside = isBound ? ko.virtualElements.childNodes(child) : [];
    const end = isBound ? [(inside.at(-1) ?? child).nextSibling as Node] : [];
    runs.push([child, ...inside, ...end]);
    child = ko.virtualElements.nextSibling(child);
  }
  return runs;
}

/** The slot that a run of nodes goes to: that of its first element. */
function getSlotName(run: Node[]): string {
  return run.find((node) => node instanceof Element)?.getAttribute('slot') ?? '';
}

export class CompositeTemplateRenderer {
  static renderView(
    element: HTMLElement,
    view: Node[],
    viewModel: object,
    variables: Record<string, unknown>,
  ): void {
    const nodes = [...view];
    const storage = CompositeTemplateRenderer._storeNodes(element, nodes);
    const context = getRootContext().createChildContext(viewModel, {
      extend: (viewContext) => Object.assign(viewContext, variables, { __zq_nodestorage: storage }),
    });
    // Bound before it enters the page, where nothing of it should be seen or created that its bindings remove.
    const container: HTMLElement & BindingProviderMarks = document.createElement('div');
    container[CACHED_BINDING_PROVIDER] = 'observable';
    container.append(...nodes);
    ko.ignoreDependencies(() => ko.applyBindingsToDescendants(context, container));
    element.append(...container.childNodes);
  }

  /** Takes the element's children for the view's slots into a hidden storage at the end of the view. */
  static _storeNodes(element: Element, view: Node[]): Element {
    const storage = document.createElement('div');
    storage.setAttribute('data-bind', '_zqNodeStorage_');
    storage.style.display = 'none';
    view.push(storage);
    const runs = getChildRuns(element).filter(
      (run) => run.length > 1 || CustomElementUtils.isSlotable(run[0]),
    );
    for (const [child] of runs) {
      // A child that comes through the slot of an outer composite remains that one's.
      if (!child[SLOTTED_INTO]?.contains(element)) child[SLOTTED_INTO] = element;
    }
    storage.append(...runs.flat());
    services.components?.subtreeHidden(storage);
    return storage;
  }

  /** Calls a callback of the view model. What it reads doesn't subscribe the binding that is being evaluated. */
  static invokeViewModelMethod(
    element: Element,
    viewModel: object | undefined,
    name: string,
    args: unknown[],
  ): unknown {
    const callback = (viewModel as Record<string, unknown> | undefined)?.[name];
    if (typeof callback !== 'function') return undefined;
    try {
      return ko.ignoreDependencies(callback as (...args: unknown[]) => unknown, viewModel, args);
    } catch (error) {
      Logger.error(error);
      throw new Error(
        `Error while invoking ${name} callback for ${element.localName} with id '${element.id}'.`,
      );
    }
  }

  static createTracker(): PropertyTracker {
    const changes = ko.observable();
    return { read: () => changes(), notify: () => changes.valueHasMutated?.() };
  }
}

export class SlotUtils {
  /** Brings slotted children back to their storage, with their bindings, before their slot goes away. */
  static cleanup(element: Node, context: ViewContext): void {
    const storage = context.__zq_nodestorage;
    if (!storage) return;
    const runs = getChildRuns(element).filter(([child]) => SLOTTED_INTO in child);
    storage.append(...runs.flat());
    for (const node of runs.flat()) {
      if (node instanceof Element) services.components?.subtreeHidden(node);
    }
  }
}

/** What waits in the storage is bound where it comes from. */
ko.bindingHandlers._zqNodeStorage_ = {
  init: () => ({ controlsDescendantBindings: true }),
};

/** `zq-bind-slot` is the place of a slot's children in a view. What it holds itself shows while there are none. */
BindingProviderImpl.addPreprocessor('zq-bind-slot', (element) =>
  replaceWithVirtualElement(
    element,
    `_zqBindSlot_:${toBindingExpression(element.getAttribute('name') ?? '')}`,
  ),
);

ko.virtualElements.allowedBindings._zqBindSlot_ = true;
ko.bindingHandlers._zqBindSlot_ = {
  init(position: Node, valueAccessor, _allBindings, _viewModel, context: ViewContext) {
    const storage = context.__zq_nodestorage;
    const name = ko.unwrap(valueAccessor());
    const runs = storage && getChildRuns(storage).filter((run) => getSlotName(run) === name);
    if (!runs?.length) return undefined;
    const nodes = runs.flat();
    ko.virtualElements.setDomNodeChildren(position, nodes);
    for (const node of nodes) {
      if (node instanceof Element) services.components?.subtreeShown(node);
    }
    ko.utils.domNodeDisposal.addDisposeCallback(position, () => SlotUtils.cleanup(position, context));
    return { controlsDescendantBindings: true };
  },
};

services.compositeViews = CompositeTemplateRenderer satisfies CompositeViewService;
