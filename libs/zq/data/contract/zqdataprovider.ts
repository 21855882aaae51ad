import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { FetchByOffsetMixin } from './iteration';

export { DataCache } from './data-cache';
export type * from './data-provider';
export { DataProviderMutationEvent, DataProviderRefreshEvent, refreshWhole } from './data-provider-events';
export { getGoneKeys, selectRows } from './event-rows';
export { FilterFactory, type FilterOptions, toFilter } from './filter';
export {
  AttributeFilterOperator,
  CompoundFilterOperator,
  type Filter,
  type FilterCriterion,
  type FilterDefinition,
} from './filter-definition';
export { FetchByKeysMixin, readBlocks, toBlock, toItems, waitUnlessAborted } from './iteration';
export { joinEvents, makeJoiningListener, type ProviderEvent } from './joined-events';
export { FilterUtils, type Selector } from './selector';
export { SortUtils } from './sorting';
export { WorkQueue } from './work-queue';
export { FetchByOffsetMixin };

registerLegacyNamespaceProp('FetchByOffsetMixin', FetchByOffsetMixin);
