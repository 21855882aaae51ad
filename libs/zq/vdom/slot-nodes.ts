import { h, type JSX, type RefCallback } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import type { PlainRecord } from 'zqs/zqcore-base';
import { TorvikElementError } from 'zqs/zqcustomelement-utils';
import { patchSlotParent, type SlotNode, ZQ_SLOT_REMOVE } from './zqvdom-patch';

type NodeCallback = (node: Node) => void;

/** The slot nodes that the library is placing at the moment, by the element type that stands for each. */
const slots = new Map<string, Node>();
const slotKeys = new WeakMap<Node, string>();
let _slotIdCount = 0;

const createElementNS = document.createElementNS;

// The library makes the elements of its nodes here. For a slot key it gets the slot node, to place as its own.
document.createElementNS = function createOrTakeSlot(this: Document, ...args: [string | null, string]) {
  return slots.get(args[1]) ?? createElementNS.apply(this, args);
} as typeof document.createElementNS;

/** The element type, and key, that stands for the node in virtual trees. */
export function _getSlotKey(node: Node): string {
  let key = slotKeys.get(node);
  if (!key) {
    key = `zq-slot-node:${_slotIdCount++}`;
    slotKeys.set(node, key);
  }
  return key;
}

export function _registerSlot(key: string, node: Node): void {
  slots.set(key, node);
}

export function _unregisterSlot(key: string): void {
  slots.delete(key);
}

/**
 * The ref of a slot node in virtual trees. It counts the places that hold the node, since a component that moves
 * it may take it up in its new place before it drops it in the old one.
 * @param slotRemovedCallback told when the page, and not the component, removes the node
 */
export function _getRef(
  hostElement: Element,
  slotMountCallback: NodeCallback,
  slotUnmountCallback: NodeCallback,
  slotRemovedCallback?: NodeCallback,
): RefCallback<SlotNode & ChildNode> {
  let mountCount = 0;
  let mountedNode: (SlotNode & ChildNode) | undefined;
  /** True from an unmount until its report: what removes the node then is the library, not the page. */
  let isLeaving = false;

  function removeUnlessHeld(): void {
    if (!mountedNode) return;
    const isHeld = mountCount > 0 || slots.has(_getSlotKey(mountedNode));
    if (isLeaving && isHeld) return;
    mountedNode.remove();
    if (!isLeaving) slotRemovedCallback?.(mountedNode);
  }

  function reportUnmount(): void {
    isLeaving = false;
    if (mountCount === 0 && mountedNode) slotUnmountCallback(mountedNode);
  }

  return (node) => {
    if (node) {
      mountCount += 1;
      mountedNode = node;
      node[ZQ_SLOT_REMOVE] = removeUnlessHeld;
      if (node.parentNode) patchSlotParent(node.parentNode);
      slotMountCallback(node);
      return;
    }
    if (mountCount === 0) throw new TorvikElementError(hostElement, 'Slot replacer count underflow');
    mountCount -= 1;
    // The node may stand in its new place already, which is about to be asked to remove it.
    if (mountedNode?.parentNode) patchSlotParent(mountedNode.parentNode);
    if (!isLeaving) queueMicrotask(reportUnmount);
    isLeaving = true;
  };
}

/** A virtual node that shows the slot node itself wherever the component puts it. */
export function convertToVNode(
  hostElement: Element,
  node: Node,
  slotMountCallback: NodeCallback,
  slotUnmountCallback: NodeCallback,
  slotRemovedCallback?: NodeCallback,
): JSX.Element {
  const key = _getSlotKey(node);
  const ref = _getRef(hostElement, slotMountCallback, slotUnmountCallback, slotRemovedCallback);
  function SlotContent() {
    _registerSlot(key, node);
    useLayoutEffect(() => _unregisterSlot(key));
    return h<PlainRecord>(key, { key, ref });
  }
  return h(SlotContent, {});
}
