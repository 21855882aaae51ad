/**
 * Tells components which node the binding library is cleaning. It is on its way out of the page, and a component
 * that took its own wrapper away now would leave the node behind.
 */
import ko from 'knockout';
import { DomUtils } from 'zqs/zqdomutils';

const { domNodeDisposal } = ko.utils;
const { cleanExternalData } = domNodeDisposal;
let nodeBeingCleaned: Node | undefined;

domNodeDisposal.cleanExternalData = (node) => {
  // Components clean nodes of their own when they end.
  const outerNode = nodeBeingCleaned;
  nodeBeingCleaned = node;
  DomUtils.setInBindingCleanExternal(node);
  try {
    cleanExternalData(node);
  } finally {
    nodeBeingCleaned = outerNode;
    DomUtils.setInBindingCleanExternal(outerNode);
  }
};
