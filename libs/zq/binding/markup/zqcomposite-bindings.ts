/** Binds the views of composite elements, and puts the elements' own children into the slots of their views. */
import ko, { type BindingContext } from 'knockout';
import { REPORT_BUSY } from 'zqs/zqattributes';
import { type BindingProviderMarks, CACHED_BINDING_PROVIDER } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import { type CompositeViewService, type PropertyTracker, services } from 'zqs/zqservices';
import {
  endView,
  insertSlotChild,
  isSlotChange,
  restoreSlotChildren,
  SlotUtils,
  storeSlotChildren,
  updateFallbacks,
} from './composite-slots';

export { SlotUtils };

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

export class CompositeTemplateRenderer {
  static renderView(
    element: HTMLElement,
    view: Node[],
    viewModel: object,
    variables: Record<string, unknown>,
  ): void {
    const storage = storeSlotChildren(element);
    const context = getRootContext().createChildContext(viewModel, {
      extend: (viewContext) => Object.assign(viewContext, variables, { __zq_nodestorage: storage }),
    });
    // Bound before it enters the page, where nothing of it should be seen or created that its bindings remove.
    const container: HTMLElement & BindingProviderMarks = document.createElement('div');
    container[CACHED_BINDING_PROVIDER] = 'observable';
    Object.assign(container, { [REPORT_BUSY]: element });
    container.append(...view);
    ko.ignoreDependencies(() => ko.applyBindingsToDescendants(context, container));
    element.append(...container.childNodes, storage);
  }

  static isSlotChange = isSlotChange;
  static insertSlotChild = insertSlotChild;
  static updateFallbacks = updateFallbacks;
  static endView = endView;
  static removeView = restoreSlotChildren;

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

services.compositeViews = CompositeTemplateRenderer satisfies CompositeViewService;
