/*
 * Converts between what is drawn and textual ids, and hands requests for descriptions of nodes and
 * links to the record helpers. Both directions go through the id lists of the current scene, so an
 * index fits only the data now shown.
 */
import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import { LumoDiagramLink } from '../links/diagram-link';
import { LumoDiagramNode } from '../nodes/diagram-node';
import { describeLink, describeNode, describePromotedLink } from './diagram-records';

/** Leads tests to nodes and links by names such as "node[2]", and back. They are numbered as in the data. */
export class LumoDiagramAutomation extends Automation<Diagram> {
  /**
   * The event manager first finds the node or link that a displayable belongs to, so a part inside
   * a node gives the id of that node.
   */
  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const object = this._component.getEventManager()?.GetLogicalObject(displayable);
    const { scene } = this._component;
    if (!scene) return null;
    if (object instanceof LumoDiagramNode) return `node[${scene.nodeIds.indexOf(object.getId())}]`;
    return object instanceof LumoDiagramLink ? `link[${scene.linkIds.indexOf(object.getId())}]` : null;
  }

  override getDomElementForSubId(subId: string): Element | null {
    const [, kind, index] = /^(node|link)\[(\d+)\]/.exec(subId) ?? [];
    const { scene } = this._component;
    // Ids of another form go to the base class, as does every id before the first scene exists.
    if (!kind || !scene) return super.getDomElementForSubId(subId);
    // For "node[2]" the third entry of nodeIds is the key into the drawn nodes. The list also
    // counts hidden ones, so a valid index may find nothing and give null.
    const object =
      kind === 'node'
        ? scene.nodes.get(scene.nodeIds[Number(index)])
        : scene.links.get(scene.linkIds[Number(index)]);
    return object?.getElem() ?? null;
  }

  getNode(index: number) {
    return describeNode(this._component, index);
  }

  getLink(index: number) {
    return describeLink(this._component, index);
  }

  getPromotedLink(startIndex: number, endIndex: number) {
    return describePromotedLink(this._component, startIndex, endIndex);
  }
}
