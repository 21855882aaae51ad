import ko, { type BindingHandler } from 'knockout';

/**
 * Runs an operation, and again whenever an observable that it read has changed, until the node's bindings are
 * cleaned. Unlike the library's own way it goes on for nodes that are out of the document for a while.
 */
export function followUntilCleaned(node: Node, operation: () => void): void {
  const computed = ko.computed(operation);
  // Without observables there is nothing to follow.
  if (computed.isActive()) ko.utils.domNodeDisposal.addDisposeCallback(node, () => computed.dispose());
}

/** A binding's handler that updates until the node's bindings are cleaned. */
export function createLastingHandler({ init, update }: BindingHandler): BindingHandler {
  return {
    init(node, ...args) {
      const result = init?.(node, ...args);
      followUntilCleaned(node, () => update?.(node, ...args));
      return result;
    },
  };
}
