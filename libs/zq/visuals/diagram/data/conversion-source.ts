import { ZqObject } from 'zqs/zqcore-base';
import { type DiagramData, DiagramDataSource, type DiagramNodeData } from 'zqs/zqdatasource-common';

type ChildDataCallback = (node: DiagramNodeData) => PromiseLike<DiagramNodeData[]> | DiagramNodeData[];

/** Feeds a diagram with the lists of nodes and links that stand in its options. */
export class ConversionDiagramDataSource extends DiagramDataSource {
  declare data: DiagramData;
  /** Gives the nodes in a container that has none in its record. */
  declare childDataCallback: ChildDataCallback | null;

  constructor(data: DiagramData, childDataCallback?: ChildDataCallback | null) {
    super(data, childDataCallback);
  }

  override Init(data: DiagramData, childDataCallback?: ChildDataCallback | null): void {
    super.Init();
    this.data = data;
    this.childDataCallback = childDataCallback ?? null;
  }

  override async getData(node?: DiagramNodeData | null): Promise<DiagramData> {
    if (!node) return this.data;
    return { nodes: node.nodes ?? (await this.childDataCallback?.(node)) ?? [] };
  }

  override getChildCount(node?: DiagramNodeData | null): number {
    if (!node) return -1;
    if (Array.isArray(node.nodes)) return node.nodes.length;
    return node.nodes === undefined && this.childDataCallback ? -1 : 0;
  }

  override getDescendantsConnectivity(): 'unknown' {
    return 'unknown';
  }
}
ZqObject.createSubclass(ConversionDiagramDataSource, DiagramDataSource, 'zq.ConversionDiagramDataSource');
