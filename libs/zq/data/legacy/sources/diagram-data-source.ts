import { ZqObject } from 'zqs/zqcore-base';
import { DataSource } from '../../grid/data-source';

/** A node as an application describes it. */
export interface DiagramNodeData {
  id?: unknown;
  /** Those inside of it. Missing until they have been fetched. */
  nodes?: DiagramNodeData[] | null;
}

export interface DiagramLinkData {
  id?: unknown;
  startNode?: unknown;
  endNode?: unknown;
}

export interface DiagramData {
  nodes?: DiagramNodeData[] | null;
  links?: DiagramLinkData[] | null;
}

/** What the events "add", "remove" and "change" tell. */
export interface DiagramChange {
  data: DiagramData;
  /** The id of the container. Null at the top level. */
  parentId: unknown;
  /** Among the nodes there. */
  index?: number;
}

/** The older way to feed a diagram. It is asked for the nodes in a container when these are needed. */
export abstract class DiagramDataSource extends DataSource {
  /** The nodes in a container with the links that they bring, or those of the top level for none. */
  abstract getData(node?: DiagramNodeData | null): Promise<DiagramData>;
  /** How many nodes a container has; -1 when that isn't known yet. */
  abstract getChildCount(node?: DiagramNodeData | null): number;
  /** Whether links lead into a container or out of it. */
  abstract getDescendantsConnectivity(node?: DiagramNodeData | null): 'connected' | 'disjoint' | 'unknown';
}
ZqObject.createSubclass(DiagramDataSource, DataSource, 'zq.DiagramDataSource');
