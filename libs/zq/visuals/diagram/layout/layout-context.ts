import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import { LumoDiagramPoint, LumoDiagramRectangle } from './geometry';
import type { LumoDiagramLayoutContextLink, LumoDiagramLayoutContextNode } from './layout-records';

/** What the function of an application that lays out a diagram gets: the nodes and links that are to be placed. */
export class LumoDiagramLayoutContext {
  readonly #nodes: LumoDiagramLayoutContextNode[] = [];
  readonly #links: LumoDiagramLayoutContextLink[] = [];
  readonly #nodesById = new ZqMap<unknown, LumoDiagramLayoutContextNode>();
  readonly #linksById = new ZqMap<unknown, LumoDiagramLayoutContextLink>();
  #isRtl = false;
  #size = new LumoDiagramRectangle();
  #eventData: object | null = null;

  /** Of the top level. Containers know their own. */
  getNodeCount(): number {
    return this.#nodes.length;
  }

  getNodeByIndex(index: number): LumoDiagramLayoutContextNode | undefined {
    return this.#nodes[index];
  }

  /** Finds nodes in containers too. */
  getNodeById(id: unknown): LumoDiagramLayoutContextNode | undefined {
    return this.#nodesById.get(id);
  }

  getLinkCount(): number {
    return this.#links.length;
  }

  getLinkByIndex(index: number): LumoDiagramLayoutContextLink | undefined {
    return this.#links[index];
  }

  getLinkById(id: unknown): LumoDiagramLayoutContextLink | undefined {
    return this.#linksById.get(id);
  }

  /** Whether people read from right to left. */
  getLocaleR2L(): boolean {
    return this.#isRtl;
  }

  setLocaleR2L(isRtl: boolean): void {
    this.#isRtl = isRtl;
  }

  /** The room that the diagram has in the page, in pixels. */
  getComponentSize(): LumoDiagramRectangle {
    return this.#size;
  }

  setComponentSize(size: LumoDiagramRectangle): void {
    this.#size = size;
  }

  /** What a data source has told of the change that this layout follows. Null for all others. */
  getEventData(): object | null {
    return this.#eventData;
  }

  setEventData(eventData?: object | null): void {
    this.#eventData = eventData ?? null;
  }

  addNode(node: LumoDiagramLayoutContextNode): void {
    this.#nodes.push(node);
    this.addNodeToMap(node);
  }

  /** For a node in a container. */
  addNodeToMap(node: LumoDiagramLayoutContextNode): void {
    this.#nodesById.set(node.getId(), node);
  }

  addLink(link: LumoDiagramLayoutContextLink): void {
    this.#links.push(link);
    this.#linksById.set(link.getId(), link);
  }

  /** Takes over what another layout has said of the same nodes and links. */
  copyFrom(previous: LumoDiagramLayoutContext): void {
    for (const [id, node] of this.#nodesById) node.copyFrom(previous.getNodeById(id));
    for (const [id, link] of this.#linksById) link.copyFrom(previous.getLinkById(id));
  }

  /** Where a node stands in the space of the top level. */
  GetGlobalOffset(node?: LumoDiagramLayoutContextNode | null): LumoDiagramPoint {
    let [x, y] = [0, 0];
    for (let current = node ?? null; current; ) {
      const position = current.getPosition();
      const container = current.getParentNode();
      const { left = 0, top = 0 } = container?.getContainerPadding() ?? {};
      x += (position?.x ?? 0) + left;
      y += (position?.y ?? 0) + top;
      current = container;
    }
    return new LumoDiagramPoint(x, y);
  }

  /** Where the inside of a container begins, behind its padding. For no container, this is the top level. */
  getInnerOffset(containerId: unknown): LumoDiagramPoint {
    const container = this.getNodeById(containerId);
    const { x, y } = this.GetGlobalOffset(container);
    const { left = 0, top = 0 } = container?.getContainerPadding() ?? {};
    return new LumoDiagramPoint(x + left, y + top);
  }

  /** The id of the nearest container that holds both nodes. Null for the top level. */
  getCommonContainer(id1: unknown, id2: unknown): unknown {
    return findCommonContainer(id1, id2, (id) => this.getNodeById(id)?.getContainerId());
  }
}

/** From the inside out. It ends where a container lies in itself. */
function listContainers(nodeId: unknown, getContainerId: (id: unknown) => unknown): ZqSet<unknown> {
  const containers = new ZqSet<unknown>();
  for (let id = getContainerId(nodeId); id != null && !containers.has(id); id = getContainerId(id)) {
    containers.add(id);
  }
  return containers;
}

/** @param getContainerId gives nothing at the top level */
export function findCommonContainer(
  id1: unknown,
  id2: unknown,
  getContainerId: (id: unknown) => unknown,
): unknown {
  const containers = listContainers(id1, getContainerId);
  for (const id of listContainers(id2, getContainerId)) if (containers.has(id)) return id;
  return null;
}
