import type { Collection } from 'zqs/zqmodel';
import type { SizeConfidence } from '../../contract/zqpagingmodel';

/** The number of records that a collection stands for; -1 as long as nothing is known of them. */
export function countRecords(collection: Collection): number {
  const { totalResults, lastFetchCount = 0, length } = collection;
  const isPart = !collection.IsVirtual() && totalResults > lastFetchCount;
  if (isPart) return Math.max(totalResults, length);
  // The page may have taken out some that the server still counts.
  return totalResults >= 0 || length > 0 || collection.isRangeLocal(0, 1) ? length : -1;
}

export function getSizeConfidence(collection: Collection): SizeConfidence {
  const isOpen = collection.totalResults < 0 && (collection.IsVirtual() || countRecords(collection) < 0);
  return isOpen ? 'atLeast' : 'actual';
}
