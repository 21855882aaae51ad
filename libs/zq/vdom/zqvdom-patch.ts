/**
 * The virtual-DOM library edits the page through its parents' own DOM operations. Patched parents let it meet a
 * popup where only the popup's placeholder is left, and keep it from taking a slot node that has moved on.
 */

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

/** Makes the parent's first child the popup where that child is a popup's placeholder. */
export function patchPopupParent(parent: PatchedParent): void {
  if (parent[POPUP_PATCHED]) return;
  parent[POPUP_PATCHED] = true;
  Object.defineProperty(parent, 'firstChild', {
    enumerable: true,
    configurable: true,
    get: (): Node | null => {
      const first: Placeholder | undefined = parent.childNodes[0];
      return first?.[ZQ_POPUP] ?? first ?? null;
    },
  });
}
