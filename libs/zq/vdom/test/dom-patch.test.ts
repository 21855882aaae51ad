/*
 * Checks the DOM methods that are patched on a parent, so that popups shown elsewhere and slot
 * nodes held by several places still look right to code that walks or removes children. Both tests
 * work on the fresh parent and child made before each of them.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { _getRef } from 'zqs/zqvcomponent';
import { patchPopupParent, patchSlotParent, ZQ_POPUP, ZQ_SLOT_REMOVE } from 'zqs/zqvdom-patch';

let parent: HTMLElement;
let child: HTMLElement;

beforeEach(() => {
  parent = document.createElement('div');
  child = parent.appendChild(document.createElement('p'));
});

it('serves popups and slot nodes of one parent', () => {
  const popup = document.body.appendChild(document.createElement('dialog'));
  patchPopupParent(parent);
  patchSlotParent(parent);
  // Patches a second time on purpose: the callback below must still run just once.
  patchSlotParent(parent);
  Object.assign(child, { [ZQ_POPUP]: popup });
  expect(parent.firstChild).toBe(popup);
  popup.remove();
  expect(parent.firstChild).toBe(child);

  const removeSlotNode = vi.fn();
  Object.assign(child, { [ZQ_SLOT_REMOVE]: removeSlotNode });
  // The removal is handed to the callback, so nothing is returned and the child stays where it is.
  expect(parent.removeChild(child)).toBeNull();
  expect(removeSlotNode).toHaveBeenCalledOnce();
  expect(child.parentNode).toBe(parent);

  parent.replaceChildren();
  expect(parent.firstChild).toBeNull();
});

it('keeps a slot node that another place holds, and reports it only once no place does', async () => {
  const onUnmount = vi.fn();
  const ref = _getRef(parent, () => {}, onUnmount) as (node: HTMLElement | null) => void;
  // Counts two holders. The first null leaves one, so the node resists removal; the second leaves
  // none, and a third throws.
  ref(child);
  ref(child);
  ref(null);
  parent.removeChild(child);
  await Promise.resolve();
  expect(child.parentNode).toBe(parent);
  expect(onUnmount).not.toHaveBeenCalled();

  ref(null);
  parent.removeChild(child);
  expect(child.parentNode).toBeNull();
  await Promise.resolve();
  expect(onUnmount).toHaveBeenCalledExactlyOnceWith(child);
  expect(() => ref(null)).toThrow('Slot replacer count underflow');
});
