import { Logger } from 'zqs/zqlogger';
import type { DataProvider, DataProviderAddOperationEventDetail, Item } from '../contract/data-provider';
import { selectRows } from '../contract/event-rows';

const FAILURE = 'Error fetching event detail due to fetchByKeys: ';

/** Completes what an event tells of new rows; null when they can't be had, and the event is to be dropped. */
export async function getEventDetail<K, D>(
  dataProvider: DataProvider<K, D>,
  detail: DataProviderAddOperationEventDetail<K, D>,
): Promise<DataProviderAddOperationEventDetail<K, D> | null> {
  if (detail.data && detail.metadata) return detail;
  const implementation = dataProvider.getCapability('fetchByKeys')?.implementation;
  if (implementation !== 'lookup' && implementation !== 'batchLookup') {
    Logger.error(`${FAILURE}capability`);
    return null;
  }
  try {
    const { results } = await dataProvider.fetchByKeys({ keys: new Set(detail.keys), scope: 'global' });
    // Some may have gone since.
    const present = selectRows(detail, (key) => results.has(key));
    if (!present) throw new Error('none of the rows is there any more');
    const items = [...present.keys].map((key) => results.get(key) as Item<K, D>);
    return {
      ...present,
      data: items.map(({ data }) => data),
      metadata: items.map(({ metadata }) => metadata),
    };
  } catch (reason) {
    Logger.error(FAILURE + reason);
    return null;
  }
}
