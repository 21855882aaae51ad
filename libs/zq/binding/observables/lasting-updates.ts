/**
 * The binding library gives a binding up when it has to update while its node is out of the document. Page content
 * does come back, so the bindings behind the toolkit's own markup go on until their node is cleaned.
 */
import ko from 'knockout';
import { createLastingHandler } from './following';

for (const name of ['attr', 'css', 'style', 'text']) {
  ko.bindingHandlers[name] = createLastingHandler(ko.bindingHandlers[name]);
}
