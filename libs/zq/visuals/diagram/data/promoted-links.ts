import ZqMap from 'zqs/zqmap';
import type { DiagramLinkRecord } from '../diagram-options';
import type { DiagramScene } from '../diagram-scene';
import type { RecordTree } from './record-tree';

/** The id of the link that stands for all from one node to another. */
export function GetPromotedLinkId(startId: unknown, endId: unknown): string {
  return JSON.stringify([startId, endId]);
}

/** By the id of each node in a closed container, that of the container. */
export function findHidingContainers(scene: DiagramScene, tree: RecordTree): ZqMap<unknown, unknown> {
  const containers = new ZqMap<unknown, unknown>();
  for (const node of scene.nodes.values()) {
    if (node.isDisclosed()) continue;
    const inside = tree.getChildren(node.getSource()) ?? [];
    for (const { id } of tree.walk(inside)) containers.set(id, node.getId());
  }
  return containers;
}

/** The records of links that stand for those with an end in a closed container, one for each direction. */
export function makePromotedLinks(scene: DiagramScene, tree: RecordTree): DiagramLinkRecord[] {
  const containers = findHidingContainers(scene, tree);
  const findVisible = (id: unknown) => (scene.nodes.has(id) ? id : containers.get(id));
  const promoted = new Map<string, DiagramLinkRecord & { _links: DiagramLinkRecord[] }>();
  for (const link of tree.links) {
    if (scene.nodes.has(link.startNode) && scene.nodes.has(link.endNode)) continue;
    const [startNode, endNode] = [findVisible(link.startNode), findVisible(link.endNode)];
    if (startNode === undefined || endNode === undefined) continue;
    const id = GetPromotedLinkId(startNode, endNode);
    // What stays inside of one container doesn't show.
    if (id === GetPromotedLinkId(endNode, startNode)) continue;
    const known = promoted.get(id) ?? { id, startNode, endNode, _links: [] };
    known._links.push(link);
    promoted.set(id, known);
    scene.promotedIds.set(link.id, id);
  }
  return [...promoted.values()];
}
