import ZqMap from 'zqs/zqmap';
import type { DiagramLinkRecord, DiagramNodeRecord } from '../diagram-options';
import type { DiagramScene } from '../diagram-scene';
import type { RecordTree } from './record-tree';

/** The id of the link that stands for all from one node to another. */
export function GetPromotedLinkId(startId: unknown, endId: unknown): string {
  return JSON.stringify([startId, endId]);
}

/** Whether a node wouldn't be drawn in an open container either. */
type HiddenTest = (record: DiagramNodeRecord) => boolean;

/** By the id of each node in a closed container, that of the container. */
function findContainers(scene: DiagramScene, tree: RecordTree, isHidden: HiddenTest) {
  const containers = new ZqMap<unknown, unknown>();
  const addInside = (record: DiagramNodeRecord, containerId: unknown) => {
    for (const child of tree.getChildren(record) ?? []) {
      if (isHidden(child)) continue;
      containers.set(child.id, containerId);
      addInside(child, containerId);
    }
  };
  for (const node of scene.nodes.values()) {
    if (!node.isDisclosed()) addInside(node.getSource(), node.getId());
  }
  return containers;
}

/**
 * The records of links that stand for those with an end in a closed container, one for each direction.
 * @param links those that aren't hidden
 */
export function makePromotedLinks(
  scene: DiagramScene,
  tree: RecordTree,
  links: readonly DiagramLinkRecord[],
  isHidden: HiddenTest,
): DiagramLinkRecord[] {
  const containers = findContainers(scene, tree, isHidden);
  const findVisible = (id: unknown) => (scene.nodes.has(id) ? id : containers.get(id));
  const promoted = new Map<string, DiagramLinkRecord & { _links: DiagramLinkRecord[] }>();
  for (const link of links) {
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
