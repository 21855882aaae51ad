import type { SlotMap } from 'zqs/zqcustomelement-utils';
import { services } from 'zqs/zqservices';
import { patchSlotParent } from './zqvdom-patch';

let lot: HTMLElement | undefined;

/** The hidden element that holds parked nodes. A page that replaces its whole content gets it back. */
function getLot(): HTMLElement {
  if (!lot) {
    lot = document.createElement('div');
    lot.style.display = 'none';
    // A parked node that the page removes is gone for its element too.
    patchSlotParent(lot);
  }
  if (!lot.isConnected) document.body.append(lot);
  return lot;
}

/** Keeps the slot nodes that no component renders at the moment, alive but out of sight. */
export class Parking {
  static parkNode(node: Node): void {
    getLot().append(node);
    services.components?.subtreeHidden(node);
  }

  /** Releases the nodes that nothing renders; those that stand elsewhere in the page are left alone. */
  static disposeNodes(nodeMap: SlotMap, cleanFunc: (node: Node) => void): void {
    for (const node of Object.values(nodeMap).flat()) {
      if (node.parentNode && !Parking.isParked(node)) continue;
      cleanFunc(node);
      (node as ChildNode).remove();
    }
  }

  static reconnectNodes(nodeMap: SlotMap): void {
    for (const node of Object.values(nodeMap).flat()) {
      if (!node.parentNode) getLot().append(node);
    }
  }

  static isParked(node: Node | null | undefined): boolean {
    return Boolean(lot) && node?.parentNode === lot;
  }
}
