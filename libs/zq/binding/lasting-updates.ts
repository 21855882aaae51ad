/**
 * The binding library gives a binding up when it has to update while its node is out of the document. Page content
 * does come back, so the bindings behind the toolkit's own markup go on until their node is cleaned.
 */
import ko from 'knockout';
import { followUntilCleaned } from './following';

for (const name of ['attr', 'css', 'style', 'text']) {
  const handler = ko.bindingHandlers[name];
  const { init, update } = handler;
  handler.init = (node, ...args) => {
    const result = init?.(node, ...args);
    followUntilCleaned(node, () => update?.(node, ...args));
    return result;
  };
  delete handler.update;
}
