import { KeyboardHandler, LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import type { LumoDiagramLink } from '../links/diagram-link';
import type { LumoDiagramNode } from '../nodes/diagram-node';
import { getFirstNavigableLink, getNextNavigableLink } from './link-order';

const { OPEN_BRACKET, CLOSE_BRACKET, UP_ARROW, DOWN_ARROW, SPACE } = LumoKeyboardEvent;

/** The node from which the keyboard has come to a link. It goes round the links of that. */
const origins = new WeakMap<LumoDiagramLink, LumoDiagramNode>();

function getSiblings({ scene }: Diagram, node: LumoDiagramNode): readonly LumoDiagramNode[] {
  const groupId = node.getGroupId();
  return (groupId === null ? scene?.getRoots() : scene?.getChildren(groupId)) ?? [];
}

/** Where a key leads from a node. */
export function findNextFromNode(
  diagram: Diagram,
  node: LumoDiagramNode,
  event: LumoKeyboardEvent,
): LumoDiagramNode | LumoDiagramLink | null {
  const { keyCode } = event;
  if (keyCode === SPACE) return node;
  if (keyCode === OPEN_BRACKET) {
    const handler = diagram.getEventManager()?.getKeyboardHandler();
    const first =
      handler instanceof KeyboardHandler &&
      handler.getDefaultNavigable(diagram.scene?.getChildren(node.getId()));
    return first || node;
  }
  if (keyCode === CLOSE_BRACKET) return diagram.getNodeById(node.getGroupId()) ?? node;
  if (event.altKey) {
    const link = getFirstNavigableLink(node, event, diagram.getLinksOf(node));
    if (link) origins.set(link, node);
    return link ?? node;
  }
  return KeyboardHandler.getNextNavigable(node, event, getSiblings(diagram, node)) ?? node;
}

/** From a link, up and down lead to the next one around the same node, and the others to an end. */
export function findNextFromLink(
  diagram: Diagram,
  link: LumoDiagramLink,
  event: LumoKeyboardEvent,
): LumoDiagramNode | LumoDiagramLink | null {
  const { keyCode } = event;
  if (keyCode === SPACE) return link;
  const [start, end] = [diagram.getNodeById(link.getStartId()), diagram.getNodeById(link.getEndId())];
  if (keyCode !== UP_ARROW && keyCode !== DOWN_ARROW)
    return (link._movingToStart(keyCode) ? start : end) ?? link;
  const origin = origins.get(link);
  const node = origin && diagram.getNodeById(origin.getId()) ? diagram.getNodeById(origin.getId()) : start;
  if (!node) return link;
  const next = getNextNavigableLink(node, link, event, diagram.getLinksOf(node));
  if (next) origins.set(next, node);
  return next;
}
