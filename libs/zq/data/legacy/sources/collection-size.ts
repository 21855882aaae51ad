import type { Collection } from 'zqs/zqmodel';
import type { SizeConfidence } from '../../contract/zqpagingmodel';

/** The number of records that a collection stands for; -1 as long as nothing is known of them. */
export function countRecords(collection: Collection): number {
  if (collection.totalResults >= 0) return Math.max(collection.totalResults, collection.length);
  return collection.length > 0 || collection.isRangeLocal(0, 1) ? collection.length : -1;
}

export function getSizeConfidence(collection: Collection): SizeConfidence {
  const isOpen = collection.totalResults < 0 && (collection.IsVirtual() || countRecords(collection) < 0);
  return isOpen ? 'atLeast' : 'actual';
}
