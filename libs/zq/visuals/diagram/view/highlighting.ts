/*
 * Dims each object of the scene that doesn't belong to the highlight and gives the others full
 * opacity. Two sets, of nodes and of links, first take what matches by category and then grow in a
 * fixed order: contents of containers, connected links, ends of links. Nothing is kept between
 * calls, as both sets are built anew from the scene and the options.
 */
import type { DiagramOptions } from '../diagram-options';
import type { DiagramScene } from '../diagram-scene';
import type { LumoDiagramLink } from '../links/diagram-link';
import type { LumoDiagramNode } from '../nodes/diagram-node';

function getConnectedLinks(
  scene: DiagramScene,
  nodes: ReadonlySet<LumoDiagramNode>,
  mode: string,
): LumoDiagramLink[] {
  // Any other mode leaves both false, so that no link is added for its nodes.
  const countsIncoming = mode === 'nodeAndIncomingLinks' || mode === 'nodeAndLinks';
  const countsOutgoing = mode === 'nodeAndOutgoingLinks' || mode === 'nodeAndLinks';
  return [...scene.links.values()].filter((link) => {
    const [start, end] = [scene.nodes.get(link.getStartId()), scene.nodes.get(link.getEndId())];
    return (countsOutgoing && start && nodes.has(start)) || (countsIncoming && end && nodes.has(end));
  });
}

/** Whether a node is in one of the containers, at whatever depth. */
function isInside(
  scene: DiagramScene,
  node: LumoDiagramNode,
  containers: ReadonlySet<LumoDiagramNode>,
): boolean {
  let container = scene.nodes.get(node.getGroupId());
  // Ends at the first container in the set, or with undefined once a node has no parent in the
  // scene.
  while (container && !containers.has(container)) container = scene.nodes.get(container.getGroupId());
  return container !== undefined;
}

/** Lets the nodes and links of the highlighted categories stand out, with what the page wants along with them. */
export function showHighlight(scene: DiagramScene, options: DiagramOptions): void {
  const { highlightedCategories, highlightMatch, nodeHighlightMode, styleDefaults } = options;
  const categories = highlightedCategories ?? [];
  // Without categories, "every" holds for all objects and "some" for none; the check of the length
  // below keeps either from dimming anything.
  const matches = (own: readonly string[]) =>
    highlightMatch === 'any'
      ? categories.some((category) => own.includes(category))
      : categories.every((category) => own.includes(category));
  const nodes = new Set([...scene.nodes.values()].filter((node) => matches(node.getCategories())));
  for (const node of scene.nodes.values()) if (isInside(scene, node, nodes)) nodes.add(node);
  const links = new Set([...scene.links.values()].filter((link) => matches(link.getCategories())));
  // Must come before the ends are added, or the highlight would spread: with links A to B and B to
  // C, and only A matching, "nodeAndLinks" adds the first link and then B, but not the second
  // link.
  for (const link of getConnectedLinks(scene, nodes, nodeHighlightMode)) links.add(link);
  // A link without its ends would say nothing.
  for (const link of links) {
    for (const id of [link.getStartId(), link.getEndId()]) {
      const node = scene.nodes.get(id);
      if (node) nodes.add(node);
    }
  }
  for (const object of scene.getObjects()) {
    const isDimmed =
      categories.length > 0 && !(nodes as Set<unknown>).has(object) && !(links as Set<unknown>).has(object);
    // Objects that aren't dimmed are called too, with 1, which undoes an earlier dimming.
    object.highlight(isDimmed, isDimmed ? styleDefaults._highlightAlpha : 1);
  }
}
