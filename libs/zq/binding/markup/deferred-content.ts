import ko from 'knockout';
import type { DeferElement } from 'zqs/zqdefer';
import 'zqs/zqdefer';
import { BindingProviderImpl } from '../provider/zqbindingprovider';

declare global {
  interface TorvikBindingElements {
    /**
     * Keeps what it holds out of the page, and unbound, until the element is first shown: when a `zq-collapsible` opens
     * around it, or a `zq-dialog`, `zq-popup` or `zq-switcher`.
     */
    'zq-defer': { props: object };
  }
}

BindingProviderImpl.addPostprocessor({
  getBindingAccessors: (node, _context, accessors) =>
    node instanceof Element && node.localName === 'zq-defer'
      ? { ...accessors, _zqDefer_: () => true }
      : accessors,
});

/** Keeps the content of `zq-defer` in a template, where nothing of it lives, until the element is shown. */
ko.bindingHandlers._zqDefer_ = {
  init(element: DeferElement, _valueAccessor, _allBindings, _viewModel, context) {
    const { content } = document.createElement('template');
    content.append(...element.childNodes);
    element._activateSubtree = (parent) => {
      parent.appendChild(document.importNode(content, true));
      ko.ignoreDependencies(() => ko.applyBindingsToDescendants(context, parent));
    };
    return { controlsDescendantBindings: true };
  },
};
