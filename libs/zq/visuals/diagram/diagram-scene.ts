import ZqMap from 'zqs/zqmap';
import type { LumoDiagramLayoutContext } from './layout/layout-context';
import type { LumoDiagramLink } from './links/diagram-link';
import type { LumoDiagramNode } from './nodes/diagram-node';

export type SceneObject = LumoDiagramNode | LumoDiagramLink;

/** What a diagram shows of its data: the nodes and links, and how they belong together. */
export class DiagramScene {
  /** Those that are drawn, also inside containers. A container comes before its children. */
  readonly nodes = new ZqMap<unknown, LumoDiagramNode>();
  readonly links = new ZqMap<unknown, LumoDiagramLink>();
  /** In the order of the data, with those that are hidden. */
  readonly rootIds: unknown[] = [];
  readonly nodeIds: unknown[] = [];
  readonly linkIds: unknown[] = [];
  /** By the id of an open container, those of the nodes inside. */
  readonly childIds = new ZqMap<unknown, unknown[]>();
  /** By the id of a link that can't be drawn, that of the link that stands for it. */
  readonly promotedIds = new ZqMap<unknown, unknown>();
  layoutContext!: LumoDiagramLayoutContext;

  getRoots(): LumoDiagramNode[] {
    return this.rootIds.flatMap((id) => this.nodes.get(id) ?? []);
  }

  getChildren(containerId: unknown): LumoDiagramNode[] {
    return (this.childIds.get(containerId) ?? []).flatMap((id) => this.nodes.get(id) ?? []);
  }

  getObjects(): SceneObject[] {
    return [...this.nodes.values(), ...this.links.values()];
  }

  /** The container that a node or a link is in. */
  getContainer(object: SceneObject): LumoDiagramNode | undefined {
    return this.nodes.get(object.getGroupId());
  }
}
