/** `zq-bind-dom` shows nodes that the view model gives, now or later, bound to data that comes with them. */
import ko, { type BindingContext } from 'knockout';
import { Logger } from 'zqs/zqlogger';
import { followUntilCleaned } from '../observables/following';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { getRequiredAttribute } from './binding-attributes';
import { replaceWithVirtualElement, toBindingExpression } from './binding-elements';
import { addBusyState } from './busy-state';

interface BindDomConfig {
  /** What to show. It is copied. */
  view: Node[];
  /** What its expressions read. */
  data: unknown;
}

declare global {
  interface TorvikBindingElements {
    /** Shows nodes that the view model gives, bound to data that come with them. */
    'zq-bind-dom': {
      props: {
        /** An expression that gives the nodes and the data, also later, as a promise. */
        config: BindDomConfig | Promise<BindDomConfig>;
      };
    };
  }
}

BindingProviderImpl.addPreprocessor('zq-bind-dom', (element) => {
  const config = toBindingExpression(getRequiredAttribute(element, 'config'));
  return replaceWithVirtualElement(element, `_zqBindDom_:${config}`);
});

function showView(position: Node, context: BindingContext, config: BindDomConfig | null | undefined): void {
  const nodes = (config?.view ?? []).map((node) => document.importNode(node, true));
  ko.virtualElements.setDomNodeChildren(position, nodes);
  ko.applyBindingsToDescendants(context.createChildContext(config?.data), position);
}

/**
 * Shows the view once its configuration has arrived.
 * @returns ends the wait; what arrives afterwards is dropped
 */
function showWhenReady(
  position: Node,
  context: BindingContext,
  request: BindDomConfig | Promise<BindDomConfig>,
): () => void {
  const resolve = addBusyState(position.parentElement, 'zq-bind-dom waits for its configuration');
  let isWaiting = true;
  const stopWaiting = () => {
    if (isWaiting) resolve();
    isWaiting = false;
  };
  Promise.resolve(request)
    .then((config) => {
      if (isWaiting) showView(position, context, config);
    })
    .catch((error) => Logger.error('The configuration of a zq-bind-dom failed', error))
    .finally(stopWaiting);
  return stopWaiting;
}

ko.virtualElements.allowedBindings._zqBindDom_ = true;
ko.bindingHandlers._zqBindDom_ = {
  init(position: Node, valueAccessor, _allBindings, _viewModel, context) {
    let stopWaiting = () => {};
    followUntilCleaned(position, () => {
      const request = ko.unwrap(valueAccessor());
      stopWaiting();
      stopWaiting = showWhenReady(position, context, request);
    });
    ko.utils.domNodeDisposal.addDisposeCallback(position, () => stopWaiting());
    return { controlsDescendantBindings: true };
  },
};
