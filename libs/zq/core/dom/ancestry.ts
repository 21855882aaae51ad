import { Assert } from '../base/assert';
import { LOGICAL_PARENT } from './zqattributes';

/** The launcher of each open popup, by the popup's element. */
const launchers = new WeakMap<Element, JQuery>();

export function isAncestorOrSelf(ancestor: Node, node: Node): boolean {
  return ancestor.contains(node);
}

export function isAncestor(ancestor: Node, node: Node): boolean {
  return ancestor !== node && ancestor.contains(node);
}

/** The element that launched the popup; none for an element that is no open popup. */
export function getLogicalParent(popup: JQuery): JQuery | undefined {
  return launchers.get(popup[0]);
}

/** Called by the popup service: with the launcher when it opens a popup, without one when it closes it. */
export function setLogicalParent(popup: JQuery, launcher?: JQuery): void {
  if (launcher?.length) launchers.set(popup[0], launcher);
  else launchers.delete(popup[0]);
}

/** What launched the popup or the layer of a virtual-DOM popup. */
function getLauncher(popup: Element & { [LOGICAL_PARENT]?: Element }): Element | undefined {
  return launchers.get(popup)?.[0] ?? popup[LOGICAL_PARENT];
}

/** What launched the innermost surface around an element; nothing for an element of the page itself. */
export function findLauncher(element: Element): Element | undefined {
  for (let current: Element | null = element; current; current = current.parentElement) {
    const launcher = getLauncher(current);
    if (launcher) return launcher;
  }
  return undefined;
}

/** Whether the element is the ancestor or lies inside it, where a popup lies inside its launcher. */
export function isLogicalAncestorOrSelf(ancestor: Element, element: Element): boolean {
  Assert.assertDomElement(ancestor);
  Assert.assertDomElement(element);
  // The ways back to launchers may form a ring, as when a button in a dialog opens that dialog anew.
  const followed = new Set<Element>();
  let current: Element | null = element;
  while (current && current !== ancestor) {
    const launcher: Element | undefined = followed.has(current) ? undefined : getLauncher(current);
    if (launcher) followed.add(current);
    current = launcher ?? current.parentElement;
  }
  return current === ancestor;
}
