/**
 * The virtual-DOM library edits the page through its parents' own DOM operations. Patched parents let it meet a
 * popup where only the popup's placeholder is left, and keep it from taking a slot node that has moved on.
 */
import { services } from 'zqs/zqservices';

/** On a slot node: what a patched parent calls instead of removing the node. */
export const ZQ_SLOT_REMOVE = Symbol('slotRemove');

/** On the placeholder that a popup leaves where it stood: the popup. */
export const ZQ_POPUP = Symbol('popup');

const SLOT_PATCHED = Symbol('slotPatched');
const POPUP_PATCHED = Symbol('popupPatched');

export interface SlotNode extends Node {
  [ZQ_SLOT_REMOVE]?(): void;
}

interface Placeholder extends Node {
  [ZQ_POPUP]?: Element;
}

interface PatchedParent extends Node {
  [SLOT_PATCHED]?: boolean;
  [POPUP_PATCHED]?: boolean;
}

/** Makes the parent ask its slot nodes instead of removing them. */
export function patchSlotParent(parent: PatchedParent): void {
  if (parent[SLOT_PATCHED]) return;
  parent[SLOT_PATCHED] = true;
  const removeChild = parent.removeChild;
  parent.removeChild = function removeUnlessSlotted<T extends SlotNode>(child: T): T {
    const removeSlotNode = child[ZQ_SLOT_REMOVE];
    if (!removeSlotNode) return removeChild.call(this, child) as T;
    removeSlotNode();
    return null as unknown as T;
  };
}

const getNextSibling = Object.getOwnPropertyDescriptor(Node.prototype, 'nextSibling')
  ?.get as () => Node | null;

/** What stands for a node where it belongs: for an open popup its placeholder, for all else the node itself. */
export function findPlace<T extends Node | null>(node: T): T {
  return ((node && services.popups?.getPlaceholder(node)) ?? node) as T;
}

/** Lets a popup that is about to open stay, for the library, where it leaves the placeholder. */
export function linkPlaceholder(placeholder: Placeholder, popup: Element): void {
  placeholder[ZQ_POPUP] = popup;
  if (placeholder.parentNode) patchPopupParent(placeholder.parentNode);
  // The library goes on from each node that it has rendered to the one behind it.
  Object.defineProperty(popup, 'nextSibling', {
    configurable: true,
    get: () => getNextSibling.call(findPlace(popup)),
  });
}

/** Makes an open popup the parent's child where only the popup's placeholder is. */
export function patchPopupParent(parent: PatchedParent): void {
  if (parent[POPUP_PATCHED]) return;
  parent[POPUP_PATCHED] = true;
  Object.defineProperty(parent, 'firstChild', {
    enumerable: true,
    configurable: true,
    get: (): Node | null => {
      const first: Placeholder | undefined = parent.childNodes[0];
      const popup = first?.[ZQ_POPUP];
      // Whoever empties the parent child by child takes the popup out of the page, and then its placeholder.
      return popup?.isConnected ? popup : (first ?? null);
    },
  });
  const insertBefore = parent.insertBefore;
  parent.insertBefore = function insertAtPlace<T extends Node>(node: T, reference: Node | null): T {
    return insertBefore.call(this, findPlace(node), findPlace(reference)) as T;
  };
}
