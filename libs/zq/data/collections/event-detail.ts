import { Logger } from 'zqs/zqlogger';
import type { DataProvider, DataProviderAddOperationEventDetail } from '../contract/data-provider';

const FAILURE = 'Error fetching event detail due to fetchByKeys: ';

/** Completes what an event tells of new rows; null when they can't be had, and the event is to be dropped. */
export async function getEventDetail<K, D>(
  dataProvider: DataProvider<K, D>,
  detail: DataProviderAddOperationEventDetail<K, D>,
): Promise<DataProviderAddOperationEventDetail<K, D> | null> {
  if (detail.data && detail.metadata) return detail;
  if (dataProvider.getCapability('fetchByKeys')?.implementation !== 'lookup') {
    Logger.error(`${FAILURE}capability`);
    return null;
  }
  try {
    const { results } = await dataProvider.fetchByKeys({ keys: new Set(detail.keys), scope: 'global' });
    const items = [...detail.keys].map((key) => {
      const item = results.get(key);
      if (!item) throw new Error(`there is no row with the key ${JSON.stringify(key)}`);
      return item;
    });
    return Object.assign(detail, {
      data: items.map(({ data }) => data),
      metadata: items.map(({ metadata }) => metadata),
    });
  } catch (reason) {
    Logger.error(FAILURE + reason);
    return null;
  }
}
