import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { readPath } from '../../contract/row-access';
import type { Callbacks } from '../../grid/callbacks';
import {
  findSectionWithRows,
  getLabel,
  IndexerModel,
  type IndexerSection,
} from '../../grouping/indexer-model';
import { SectionFinder, type SectionOptions } from '../../grouping/section-finder';
import { HeldNodes, type NodeRange, TreeDataSource, type TreeNode } from './tree-data-source';

export interface IndexerModelTreeDataSourceOptions<D = unknown> extends SectionOptions<D> {
  /** Scrolls the list that shows the items to a section. Without it, the indexer can't move the list. */
  scrollToSection?(label: string): unknown;
}

/** Groups a list of items into the sections of an alphabetic indexer, and is the indexer's model. */
export class IndexerModelTreeDataSource<D = unknown> extends TreeDataSource implements IndexerModel {
  /** The items in the order of their sections. */
  declare data: D[];
  declare idAttr?: string;
  declare options: IndexerModelTreeDataSourceOptions<D>;
  /** All sections, the one for other items last. */
  declare sections: IndexerSection[];
  /** The items by the labels of their sections, in the order of these. */
  declare _itemsByLabel: Map<string, D[]>;

  /** @param idAttr the attribute that holds an item's key; without it an item is its own key */
  constructor(data: D[], idAttr?: string, options?: IndexerModelTreeDataSourceOptions<D>) {
    super(data, idAttr, options);
  }

  override Init(data: D[], idAttr?: string, options: IndexerModelTreeDataSourceOptions<D> = {}): void {
    super.Init();
    const { SECTION_OTHERS } = IndexerModel;
    const listed = options.sections?.filter((section) => getLabel(section) !== SECTION_OTHERS);
    const finder = new SectionFinder<D>({ ...options, sections: listed });
    this.idAttr = idAttr;
    this.options = options;
    this.data = finder.sort(data);
    this.sections = finder.sections;
    // The application's list is the indexer's too.
    options.sections?.splice(0, options.sections.length, ...finder.sections);
    this._itemsByLabel = new Map();
    for (const item of this.data) {
      const label = finder.findLabel(item);
      const items = this._itemsByLabel.get(label);
      if (items) items.push(item);
      else this._itemsByLabel.set(label, [item]);
    }
  }

  override getChildCount(parentKey: unknown): number {
    return parentKey == null
      ? this._itemsByLabel.size
      : (this._itemsByLabel.get(parentKey as string)?.length ?? 0);
  }

  /** Gives a level as a whole, whatever range is asked for. */
  override fetchChildren(parentKey: unknown, _range?: NodeRange | null, callbacks?: Callbacks | null): void {
    const nodes = parentKey == null ? this._getSectionNodes() : this._getItemNodes(parentKey as string);
    callbacks?.success?.(new HeldNodes(parentKey ?? null, 0, nodes));
  }

  override fetchDescendants(parentKey: unknown, callbacks?: Callbacks | null): void {
    this.fetchChildren(parentKey, null, callbacks);
  }

  /** The sections decide the order. */
  override sort(_criteria: unknown, callbacks?: Callbacks | null): void {
    callbacks?.success?.();
  }

  override getCapability(): null {
    return null;
  }

  getIndexableSections(): IndexerSection[] {
    return [...this.sections];
  }

  /** The section for other items never counts as missing. */
  getMissingSections(): IndexerSection[] {
    return this.sections.slice(0, -1).filter((section) => !this._itemsByLabel.has(getLabel(section)));
  }

  /** A section without items leads to the next one with some. */
  async setSection(section: IndexerSection): Promise<IndexerSection | null> {
    const target = findSectionWithRows(this.sections, section, this._itemsByLabel);
    if (!target || !this.options.scrollToSection) return null;
    await this.options.scrollToSection(getLabel(target));
    return target;
  }

  _getSectionNodes(): TreeNode<unknown, unknown>[] {
    return Array.from(this._itemsByLabel.keys(), (label) => ({
      data: label,
      metadata: { key: label, leaf: false, depth: 0 },
    }));
  }

  _getItemNodes(label: string): TreeNode<unknown, unknown>[] {
    return (this._itemsByLabel.get(label) ?? []).map((item) => ({
      data: item,
      metadata: { key: this.idAttr ? readPath(item, this.idAttr) : item, leaf: true, depth: 1 },
    }));
  }
}
ZqObject.createSubclass(IndexerModelTreeDataSource, TreeDataSource, 'zq.IndexerModelTreeDataSource');

registerLegacyNamespaceProp('IndexerModelTreeDataSource', IndexerModelTreeDataSource);

export default IndexerModelTreeDataSource;
