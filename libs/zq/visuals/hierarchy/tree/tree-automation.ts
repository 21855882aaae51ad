import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import { LumoTreeNode } from './tree-node';
import type { LumoTreeView } from './tree-view';

/** What tests want to know of a node. */
export interface NodeVerification {
  color: string;
  label: string;
  selected: boolean;
  size: number;
  tooltip: unknown;
}

/** The only button whose name doesn't begin with that of its node. */
const RESTORE = 'restore';

function isInside(displayable: Displayable | null, container?: Displayable): boolean {
  return displayable !== null && (displayable === container || isInside(displayable.getParent(), container));
}

/**
 * Leads tests to nodes by names such as "node[0][2]", and back. The numbers are the places of the records among their
 * siblings, from the top level down. Buttons follow behind a colon.
 */
export class LumoTreeAutomation extends Automation<LumoTreeView> {
  getNode(path: readonly number[]): NodeVerification | null {
    const node = this.#findNode(path);
    if (!node) return null;
    return {
      color: node.getColor(),
      label: node.getLabel(),
      selected: node.isSelected(),
      size: node.getSize(),
      tooltip: node.getShortDesc(),
    };
  }

  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const node = this._component.getEventManager()?.GetLogicalObject(displayable);
    if (!(node instanceof LumoTreeNode)) return null;
    const subId = `node${this.#getPath(node)
      .map((index) => `[${index}]`)
      .join('')}`;
    const button = node.getButton();
    if (!button || !isInside(displayable, button.displayable)) return subId;
    return button.name === RESTORE ? RESTORE : `${subId}:${button.name}`;
  }

  override getDomElementForSubId(subId: string): Element | null {
    if (subId === RESTORE) {
      const buttons = this._component.getObjects().map((node) => node.getButton());
      return buttons.find((button) => button?.name === RESTORE)?.displayable.getElem() ?? null;
    }
    const [, indices, name] = /^node((?:\[\d+\])+)(?::(\w+))?$/.exec(subId) ?? [];
    if (!indices) return super.getDomElementForSubId(subId);
    const node = this.#findNode(Array.from(indices.matchAll(/\d+/g), Number));
    if (!name) return node?.getTargetElem() ?? null;
    const button = node?.getButton();
    return button?.name === name ? button.displayable.getElem() : null;
  }

  #getPath(node: LumoTreeNode): number[] {
    const parent = node.GetParent();
    return node.isArtificialRoot() ? [] : [...(parent ? this.#getPath(parent) : []), node.getIndex()];
  }

  #findNode(path: readonly number[]): LumoTreeNode | null {
    const root = this._component.getRootNode();
    const isWithRoot = root !== null && !root.isArtificialRoot();
    // The root is the first node of the top level then.
    let node = isWithRoot && path[0] !== root.getIndex() ? null : root;
    for (const index of isWithRoot ? path.slice(1) : path) {
      node = node?.getChildNodes().find((child) => child.getIndex() === index) ?? null;
    }
    return node;
  }
}
