import ZqMap from 'zqs/zqmap';
import type { DataProvider, Item } from '../contract/data-provider';
import { type Criteria, getCriteria, haveSameCriteria } from '../contract/fetch-criteria';
import type { SizeConfidence } from '../contract/zqpagingmodel';

/** Which page to show. */
export interface PageRequest<D> extends Criteria<D> {
  /** Counted from 0. */
  page: number;
  pageSize: number;
}

/** The number of rows on all pages; unless the confidence is "actual", of those known so far. */
interface Size {
  totalSize: number;
  confidence: SizeConfidence;
}

/** A page as it was read. */
export interface Page<K, D> extends PageRequest<D>, Size {
  items: Item<K, D>[];
  itemsByKey: Map<K, Item<K, D>>;
}

/**
 * Reads a page, or the last one where there are fewer.
 * @param latest the page that was read before, unless the rows have changed since
 */
export async function readPage<K, D>(
  provider: DataProvider<K, D>,
  wanted: PageRequest<D>,
  latest: Page<K, D> | undefined,
  signal: AbortSignal,
): Promise<Page<K, D>> {
  const { pageSize } = wanted;
  const criteria = getCriteria(wanted);
  const known = latest && haveSameCriteria(latest, wanted) ? latest : undefined;
  const total = known ? getExactSize(known) : await countRows(provider, criteria);
  const page = total > 0 ? Math.min(wanted.page, Math.ceil(total / pageSize) - 1) : wanted.page;
  if (known?.page === page && known.pageSize === pageSize) return known;

  const offset = page * pageSize;
  // A provider that tells only of what it has given has to find out that no row follows, or it passes over new ones.
  const tellsOfAll = provider.getCapability('eventFiltering')?.type !== 'iterator';
  const size = total > 0 && tellsOfAll ? Math.min(pageSize, total - offset) : pageSize;
  const { results, done } = await provider.fetchByOffset({ ...criteria, offset, size, signal });
  const items = results.slice(0, size);
  const result: Page<K, D> = {
    ...criteria,
    page,
    pageSize,
    items,
    itemsByKey: new ZqMap(items.map((item) => [item.metadata.key, item])),
    ...(total < 0
      ? concludeSize(offset, items.length, done, known?.totalSize ?? 0)
      : { totalSize: total, confidence: 'actual' }),
  };
  // Only the empty page may tell that the one before it was the last.
  const isBeyondLast = items.length === 0 && page > 0 && getExactSize(result) > 0;
  return isBeyondLast ? readPage(provider, wanted, result, signal) : result;
}

/** -1 when it isn't known. */
export function getExactSize({ totalSize, confidence }: Size): number {
  return confidence === 'actual' ? totalSize : -1;
}

/** A provider counts all its rows, so that a filter leaves open how many there are. */
async function countRows<K, D>(
  provider: DataProvider<K, D>,
  { filterCriterion }: Criteria<D>,
): Promise<number> {
  return filterCriterion ? -1 : provider.getTotalSize();
}

/** What a page tells of the number of rows, when the provider can't. */
function concludeSize(offset: number, count: number, isDone: boolean, seen: number): Size {
  const end = offset + count;
  // An empty page may lie far behind the last row.
  if (isDone && (count > 0 || offset <= seen)) return { totalSize: end, confidence: 'actual' };
  return { totalSize: count > 0 ? Math.max(seen, end) : seen, confidence: 'atLeast' };
}
