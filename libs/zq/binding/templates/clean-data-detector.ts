import ko from 'knockout';
import $ from 'zqs/zqjquery';
import { cleanFloatingElement } from '../provider/zqbindfloating';

/** The parts of the widget factory's base that the detector works with. */
interface DetectorWidget {
  element: JQuery<HTMLElement>;
  options: { cleanParent: boolean };
}

function cleanBindings(node: Node): void {
  const { domNodeDisposal } = ko.utils;
  const { cleanExternalData } = domNodeDisposal;
  // The DOM library is cleaning the node already, and would destroy the detector a second time.
  domNodeDisposal.cleanExternalData = cleanFloatingElement;
  try {
    ko.cleanNode(node);
  } finally {
    domNodeDisposal.cleanExternalData = cleanExternalData;
  }
}

$.widget('zq._zqDetectCleanData', {
  options: { cleanParent: false },

  _destroy(this: DetectorWidget) {
    const [element] = this.element;
    cleanBindings((this.options.cleanParent && element.parentNode) || element);
  },
});

/**
 * Releases the bindings of rendered nodes when the component removes them through the DOM library, which knows
 * nothing of bindings.
 * @param cleanParent releases the element's siblings too, for texts and comments can't carry a detector
 */
export function releaseWhenRemoved(nodes: Node[], cleanParent = false): void {
  const elements = $(nodes.filter((node) => node instanceof Element));
  (elements as unknown as { _zqDetectCleanData(options: object): void })._zqDetectCleanData({ cleanParent });
}
