import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import { services } from 'zqs/zqservices';
import { isElementRegistered } from './zqcustomelement-registry';

const SUB_ID_ATTR = 'data-zq-subid';
const SUB_ID_MAP_ATTR = 'data-zq-subid-map';

/** How automation tools name a part of a component. */
export interface SubIdLocator extends PlainRecord {
  subId: string;
}

/** By a composite's sub-id: the node it names, or a component with the sub-id (`alias`) that this one knows. */
export type SubIdMap = Map<string, { node: Element; alias?: string }>;

/**
 * The nodes that sub-ids lead to, in document order, by the text of their attribute. A component's own sub-ids
 * lead back to those of the composite (`map`).
 */
export type NodeMap = Map<string, { node: Element; map?: Map<string, string> }>;

export function _addNodeToSubIdMap(subIdMap: SubIdMap, nodeMap: NodeMap, node: Element): void {
  const mapText = node.getAttribute(SUB_ID_MAP_ATTR);
  const subId = node.getAttribute(SUB_ID_ATTR);
  if (mapText) {
    const aliases = JSON.parse(mapText);
    if (!CollectionUtils.isPlainObject(aliases)) return;
    const entries = Object.entries(aliases as Record<string, string>);
    for (const [ownSubId, alias] of entries) subIdMap.set(ownSubId, { node, alias });
    nodeMap.set(mapText, { node, map: new Map(entries.map(([ownSubId, alias]) => [alias, ownSubId])) });
  } else if (subId) {
    subIdMap.set(subId, { node });
    nodeMap.set(subId, { node });
  }
}

/** Enters the nodes of a view. Slot content belongs to the application, and components answer for their inside. */
export function _walkSubtree(subIdMap: SubIdMap, nodeMap: NodeMap, node: Element): void {
  if (node.hasAttribute('slot')) return;
  _addNodeToSubIdMap(subIdMap, nodeMap, node);
  if (isElementRegistered(node.localName) || services.components?.__GetWidgetConstructor(node)) return;
  for (const child of node.children) _walkSubtree(subIdMap, nodeMap, child);
}

/** Asks the component on a node, a custom element or else a widget. */
function askComponent<T>(node: Element, method: 'getNodeBySubId' | 'getSubIdByNode', argument: unknown): T {
  const component = node as Element & Partial<Record<typeof method, (argument: unknown) => unknown>>;
  return (
    component[method]
      ? component[method](argument)
      : services.components?.__GetWidgetConstructor(node)?.(method, argument)
  ) as T;
}

export function findNodeBySubId(subIdMap: SubIdMap, locator: SubIdLocator): Node | null {
  const entry = subIdMap.get(locator.subId);
  if (!entry) return null;
  if (entry.alias === undefined) return entry.node;
  const innerLocator = CollectionUtils.copyInto({}, { ...locator, subId: entry.alias }, null, true);
  return askComponent<Node | null | undefined>(entry.node, 'getNodeBySubId', innerLocator) ?? null;
}

/** The reverse: the locator of the innermost part that holds the node. */
export function findSubIdByNode(nodeMap: NodeMap, node: Node): SubIdLocator | null {
  for (const [subId, entry] of [...nodeMap].reverse()) {
    if (!entry.node.contains(node)) continue;
    if (!entry.map) return { subId };
    const locator = askComponent<SubIdLocator | null | undefined>(entry.node, 'getSubIdByNode', node);
    const ownSubId = locator && entry.map.get(locator.subId);
    if (ownSubId) return { ...locator, subId: ownSubId };
  }
  return null;
}
