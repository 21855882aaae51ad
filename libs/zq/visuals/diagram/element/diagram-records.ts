/*
 * Turns drawn nodes and links into plain records that a caller can read without touching the
 * drawing. An index is looked up in the scene's list of ids, and the id found there in its map of
 * nodes or links. If the scene, the id or the object is missing, the answer is null.
 */
import { CSSStyle, ImageMarker, JsonUtils, type Shape, type StyleSource } from 'zqs/zqlumo-toolkit';
import { GetPromotedLinkId } from '../data/promoted-links';
import type { Diagram } from '../diagram';
import type { LumoDiagramLink } from '../links/diagram-link';
import type { LumoDiagramNode } from '../nodes/diagram-node';

/** The style as it would stand in an attribute. Names of styles stay what they are. */
function toText(style: unknown): unknown {
  // Text, null and undefined pass through as they are. An object is applied to an element that is
  // never put in the page, and its style is read back as text.
  if (typeof style !== 'object' || style === null) return style;
  const probe = document.createElement('span');
  new CSSStyle(style as StyleSource).applyStylesToElement(probe);
  return probe.style.cssText;
}

function describeMarker(marker: Shape | null) {
  if (!marker) return null;
  const color = marker.getFill()?.getColor();
  const shape =
    marker instanceof ImageMarker || !('getType' in marker) ? 'none' : (marker.getType as () => string)();
  // Without a fill color the record has no color key at all, rather than one that is undefined.
  return { shape, ...(color && { color }) };
}

function describeLine(link: LumoDiagramLink) {
  return {
    color: link.getLinkColor(),
    width: link.getLinkWidth(),
    style: toText(link.getLinkStyle()),
    startNode: link.getStartId(),
    endNode: link.getEndId(),
    startConnectorType: link.getStartConnectorType(),
    endConnectorType: link.getEndConnectorType(),
  };
}

function describeObject(object: LumoDiagramNode | LumoDiagramLink) {
  return { id: object.getId(), selected: object.isSelected(), tooltip: object.getShortDesc() };
}

/** What tests learn of a node. @param index as in the data */
export function describeNode({ scene }: Diagram, index: number) {
  const node = scene?.nodes.get(scene.nodeIds[index]);
  if (!node) return null;
  const { label, backgroundStyle } = node.getData();
  return {
    ...describeObject(node),
    label,
    icon: describeMarker(node.GetIcon()),
    expanded: node.isDisclosed(),
    background: toText(backgroundStyle),
  };
}

export function describeLink({ scene }: Diagram, index: number) {
  const link = scene?.links.get(scene.linkIds[index]);
  if (!link) return null;
  const promoted = link.isPromoted();
  const { label, _links } = link.getData();
  // False for an ordinary link, so the spread below adds no links key.
  const links = promoted && JsonUtils.clone(_links);
  return { ...describeObject(link), label, ...describeLine(link), promoted, ...(links && { links }) };
}

/** The same of what stands for all links from one node to another. */
export function describePromotedLink({ scene }: Diagram, startIndex: number, endIndex: number) {
  // Both indexes count nodes, not links, because the link is found by an id made from those of its
  // start and end.
  const [start, end] = [startIndex, endIndex].map((index) => scene?.nodes.get(scene.nodeIds[index]));
  const link = start && end && scene?.links.get(GetPromotedLinkId(start.getId(), end.getId()));
  if (!link) return null;
  return { ...describeObject(link), ...describeLine(link), count: link.getData()._links?.length ?? 0 };
}
