import { getSlotNodes } from 'zqs/zqbindslots';

/**
 * What a component shows of the children that the page gave its element. The context menu isn't among it: that is
 * looked for in the element's own slots, also when a binding brings it and takes it away.
 */
export function getOwnContent(element: Element): Node[] {
  const menu = getSlotNodes(element, 'contextMenu');
  return [...element.childNodes].filter((node) => !menu.includes(node));
}
