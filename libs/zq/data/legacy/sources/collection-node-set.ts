import type { Model } from 'zqs/zqmodel';
import { type Callbacks, callBack } from '../../grid/callbacks';
import type { NodeMetadata, NodeSet } from './tree-data-source';

/** What reads the levels below the nodes of a set. */
export interface ModelTree {
  _describe(model: Model): NodeMetadata;
  /** Null for a leaf. */
  _readChildren(model: Model): Promise<CollectionNodeSet | null>;
}

/** Models with the same parent. */
export class CollectionNodeSet implements NodeSet<unknown, Model> {
  /** The levels below the nodes, as far as they have been fetched; null for a leaf. */
  readonly #children: (CollectionNodeSet | null | undefined)[] = [];

  constructor(
    private readonly source: ModelTree,
    readonly models: Model[],
    private readonly parentKey: unknown,
    private readonly start: number,
    private readonly depth: number,
  ) {}

  getParent(): unknown {
    return this.parentKey;
  }

  getStart(): number {
    return this.start;
  }

  getCount(): number {
    return this.models.length;
  }

  getData(index: number): Model {
    return this.models[index - this.start];
  }

  getMetadata(index: number): NodeMetadata {
    return { depth: this.depth, ...this.source._describe(this.getData(index)) };
  }

  getChildNodeSet(index: number): CollectionNodeSet | null {
    return this.#children[index - this.start] ?? null;
  }

  FetchChildNodeSet(index: number, callbacks?: Callbacks | null): void {
    callBack(this._fetchChildren(index), callbacks);
  }

  async _fetchChildren(index: number): Promise<CollectionNodeSet | null> {
    const children = await this.source._readChildren(this.getData(index));
    this.#children[index - this.start] = children;
    return children;
  }

  /** Fetches all that is below the nodes, one level after the other. */
  async _fetchDescendants(): Promise<this> {
    for (let i = 0; i < this.models.length; i++) {
      const children = await this._fetchChildren(this.start + i);
      await children?._fetchDescendants();
    }
    return this;
  }
}
