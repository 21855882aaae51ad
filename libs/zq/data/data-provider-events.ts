import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import './on-demand';
import type { DataProviderMutationEventDetail, DataProviderRefreshEventDetail } from './data-provider';
import { GenericEvent } from './zqeventtarget';

/** Rows were removed, added or updated. The provider's own state already holds the change. */
export class DataProviderMutationEvent<K = unknown, D = unknown> extends GenericEvent<
  DataProviderMutationEventDetail<K, D>
> {
  constructor(detail: DataProviderMutationEventDetail<K, D>) {
    super('mutate', { detail });
  }
}

/** What was fetched before may no longer hold. */
export class DataProviderRefreshEvent<K = unknown> extends GenericEvent<
  DataProviderRefreshEventDetail<K> | undefined
> {
  constructor(detail?: DataProviderRefreshEventDetail<K>) {
    super('refresh', { detail });
  }
}

registerLegacyNamespaceProp('DataProviderMutationEvent', DataProviderMutationEvent);
registerLegacyNamespaceProp('DataProviderRefreshEvent', DataProviderRefreshEvent);
