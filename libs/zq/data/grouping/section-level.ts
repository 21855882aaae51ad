/*
 * Serves one section's children without holding rows itself: reads and counts go to the row store
 * shared by the whole tree, so reading here can also fill other sections.
 */
import type {
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  TreeDataProvider,
} from '../contract/data-provider';
import { fetchByOffsetByIteration } from '../contract/iteration';
import { WrappingProvider } from '../views/wrapping-provider';
import type { GroupedRows } from './grouped-rows';
import type { Section } from './section';

/** What a grouping provider gives: rows, and the sections that hold them. */
export type Grouped<K, D> = D | Section<K, D>;

/** The children of one section. The tree tells it of its own changes. */
export class SectionLevel<K, D>
  extends WrappingProvider<K, Grouped<K, D>>
  implements TreeDataProvider<K, Grouped<K, D>>
{
  constructor(
    private readonly tree: TreeDataProvider<K, Grouped<K, D>>,
    private readonly rows: GroupedRows<K, D>,
    private readonly section: Section<K, D>,
  ) {
    super(tree);
  }

  /**
   * Sections of any depth are looked up by key in the tree; the key of a row gives null.
   */
  getChildDataProvider(parentKey: K): TreeDataProvider<K, Grouped<K, D>> | null {
    return this.tree.getChildDataProvider(parentKey);
  }

  override fetchFirst(params: FetchListParameters<Grouped<K, D>> = {}): FetchListIterable<K, Grouped<K, D>> {
    return this.rows.iterate(this.section, params);
  }

  override fetchByOffset(
    params: FetchByOffsetParameters<Grouped<K, D>>,
  ): Promise<FetchByOffsetResults<K, Grouped<K, D>>> {
    // Iterating over this level makes offsets count within the section, whereas the tree's own
    // method counts ungrouped rows.
    return fetchByOffsetByIteration(this, params);
  }

  /**
   * With 3 children read, this gives -1 while the latest row lies in this section or below it, and
   * 3 once a row outside it follows or all rows are read.
   */
  override async getTotalSize(): Promise<number> {
    return this.rows.count(this.section);
  }

  override isEmpty(): 'yes' | 'no' {
    return this.section.childData.peek().length > 0 ? 'no' : 'yes';
  }

  /**
   * Left empty because the tree dispatches a section's changes directly on its level, then on
   * itself with parent keys; following those too would repeat them.
   */
  protected override followMutation(): void {}
}
