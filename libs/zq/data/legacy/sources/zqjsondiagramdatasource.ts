import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import { type DiagramData, DiagramDataSource, type DiagramNodeData } from './diagram-data-source';

/** Gives the nodes in a container, which may take its time. */
export type ChildDataCallback = (node: DiagramNodeData) => PromiseLike<DiagramData> | DiagramData;

type Data = DiagramData | null;

/** Feeds a diagram with one record of nodes and links, into which those come that are fetched later. */
export class JsonDiagramDataSource extends DiagramDataSource {
  declare data: Data;
  declare _childData: ChildDataCallback | null;
  declare _nodes: Map<unknown, DiagramNodeData>;
  /** While the top level is still on its way. */
  declare _loading: PromiseLike<DiagramData> | null;

  /** @param childData fetches the nodes in containers that have none in the record */
  constructor(data?: Data | PromiseLike<DiagramData>, childData?: ChildDataCallback | null) {
    super(data, childData);
  }

  override Init(data?: Data | PromiseLike<DiagramData>, childData?: ChildDataCallback | null): void {
    super.Init();
    this._childData = childData ?? null;
    this._nodes = new ZqMap();
    const isPromised = data && 'then' in data;
    this.data = isPromised ? null : (data ?? null);
    this._loading = isPromised ? data : null;
    if (this.data) this._updateNodesMap(this.data);
    if (this._loading) this._updateLocalData(null, this._loading);
  }

  override async getData(node?: DiagramNodeData | null): Promise<DiagramData> {
    if (!node) {
      await this._loading;
      return this.data ?? {};
    }
    const own = this._nodes.get(node.id) ?? node;
    if (own.nodes || !this._childData) return { nodes: own.nodes ?? [] };
    const children = Promise.resolve(this._childData(own));
    this._updateLocalData(own, children);
    return children;
  }

  override getChildCount(node?: DiagramNodeData | null): number {
    const nodes = (node && (this._nodes.get(node.id) ?? node))?.nodes;
    if (nodes) return nodes.length;
    return !node || (nodes === undefined && this._childData) ? -1 : 0;
  }

  override getDescendantsConnectivity(): 'unknown' {
    return 'unknown';
  }

  /** Takes in what has been fetched for a container, or for the top level, and tells of it. */
  _updateLocalData(parent: DiagramNodeData | null, result: PromiseLike<DiagramData>): void {
    result.then(
      (children) => {
        this.data ??= {};
        if (children.nodes) (parent ?? this.data).nodes = children.nodes;
        if (children.links) this.data.links = [...(this.data.links ?? []), ...children.links];
        this._updateNodesMap(children);
        this.handleEvent('add', { data: children, parentId: parent?.id ?? null, index: 0 });
      },
      // Whoever has asked hears of it.
      () => {},
    );
  }

  /** @param passed the records that are done, since some lead back to themselves */
  _updateNodesMap({ nodes }: DiagramData, passed = new Set<DiagramNodeData>()): void {
    for (const node of nodes ?? []) {
      if (passed.has(node)) continue;
      passed.add(node);
      this._nodes.set(node.id, node);
      this._updateNodesMap(node, passed);
    }
  }
}
ZqObject.createSubclass(JsonDiagramDataSource, DiagramDataSource, 'zq.JsonDiagramDataSource');

registerLegacyNamespaceProp('JsonDiagramDataSource', JsonDiagramDataSource);

export default JsonDiagramDataSource;
