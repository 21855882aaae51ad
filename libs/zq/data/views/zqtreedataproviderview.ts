/*
 * Gives every level of a tree a view of its own and lets the filter test reach down through those
 * views. A row passes by itself, or when the view of its children gives at least one row under the
 * same criterion.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { Item, TreeDataProvider } from '../contract/data-provider';
import type { FilterCriterion } from '../contract/filter-definition';
import { readBlocks } from '../contract/iteration';
import { LevelViews } from '../providers/level-views';
import { ListDataProviderView } from './zqlistdataproviderview';

/** The same for trees. Rows that lead to one that passes the filter are given too. */
export class TreeDataProviderView<K = unknown, D = unknown>
  extends ListDataProviderView<K, D>
  implements TreeDataProvider<K, D>
{
  readonly #levels = new LevelViews<TreeDataProvider<K, D>, TreeDataProviderView<K, D>>(
    (level) => new TreeDataProviderView(level),
  );

  constructor(private readonly tree: TreeDataProvider<K, D>) {
    super(tree);
  }

  getChildDataProvider(parentKey: K): TreeDataProviderView<K, D> | null {
    return this.#levels.get(this.tree.getChildDataProvider(parentKey));
  }

  protected override makeItemTest(criterion: FilterCriterion<D>): (item: Item<K, D>) => Promise<boolean> {
    const passesItself = super.makeItemTest(criterion);
    return async (item) => {
      // Tested first, so that the children are read only for a row that fails by itself.
      if (await passesItself(item)) return true;
      const children = this.getChildDataProvider(item.metadata.key);
      if (!children) return false;
      // One row is enough. Blocks without rows are passed over, and the first one with a row ends
      // the reading.
      for await (const { data } of readBlocks(children.fetchFirst({ filterCriterion: criterion, size: 1 })))
        if (data.length > 0) return true;
      return false;
    };
  }
}

registerLegacyNamespaceProp('TreeDataProviderView', TreeDataProviderView);

export default TreeDataProviderView;
