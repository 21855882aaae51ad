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

/** Whether only some of the rows may be new, so that users can stay where they are. */
export function isPartial(refresh: DataProviderRefreshEventDetail | null | undefined): boolean {
  return refresh?.keys !== undefined || refresh?.disregardAfterKey !== undefined;
}

/**
 * Makes a refresh of the rows after one of them a refresh of all. For those who remember what their readers have got,
 * and so can't give them rows again.
 */
export function refreshWhole<K>(event: DataProviderRefreshEvent<K>): DataProviderRefreshEvent<K> {
  return event.detail?.disregardAfterKey === undefined ? event : new DataProviderRefreshEvent<K>();
}

registerLegacyNamespaceProp('DataProviderMutationEvent', DataProviderMutationEvent);
registerLegacyNamespaceProp('DataProviderRefreshEvent', DataProviderRefreshEvent);
