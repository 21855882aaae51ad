import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListIterator,
  FetchListParameters,
  FetchListResult,
  Item,
} from './data-provider';

/** Fails with an "AbortError" when the consumer has lost interest, whatever its reason. */
export function throwIfAborted(signal: AbortSignal | undefined, message?: string): void {
  if (!signal?.aborted) return;
  throw new DOMException(message ?? String(signal.reason?.message ?? signal.reason), 'AbortError');
}

/** Fails as soon as the consumer has lost interest, even if the work goes on. */
export async function runUnlessAborted<T>(
  signal: AbortSignal | undefined,
  work: () => Promise<T>,
): Promise<T> {
  if (!signal) return work();
  throwIfAborted(signal);
  const result = await waitUnlessAborted(work(), signal);
  throwIfAborted(signal);
  return result as T;
}

/** Gives the result of some work, or nothing as soon as the consumer has lost interest. The work itself goes on. */
export function waitUnlessAborted<T>(work: Promise<T>, signal: AbortSignal): Promise<T | undefined> {
  return new Promise((resolve, reject) => {
    // On the way to a far row there are thousands of these, so each must cost little.
    const giveUp = () => resolve(undefined);
    if (signal.aborted) giveUp();
    else signal.addEventListener('abort', giveUp);
    const stop = () => signal.removeEventListener('abort', giveUp);
    work.then(resolve, reject).then(stop);
  });
}

/**
 * An iterable over the blocks that a function gives, one after the other. It hands out one iterator only, so that
 * whoever asks again goes on where the iteration stands.
 */
export function makeIterable<K, D>(
  next: () => Promise<IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>>,
  signal?: AbortSignal,
): FetchListIterable<K, D> {
  const iterator: FetchListIterator<K, D> = {
    next: () => runUnlessAborted(signal, next),
  };
  return { [Symbol.asyncIterator]: () => iterator };
}

/** The items of a block. The end of an iteration may come without one. */
export function toItems<K, D>(block: FetchListResult<K, D> | undefined): Item<K, D>[] {
  return block?.data.map((row, i) => ({ data: row, metadata: block.metadata[i] })) ?? [];
}

/** The block that holds the items. */
export function toBlock<K, D>(
  items: Item<K, D>[],
  fetchParameters: FetchListParameters<D>,
): FetchListResult<K, D> {
  return {
    fetchParameters,
    data: items.map(({ data }) => data),
    metadata: items.map(({ metadata }) => metadata),
  };
}

/** Gives all blocks of an iteration, the rows that come with its end included. */
export async function* readBlocks<K, D>(
  iterable: FetchListIterable<K, D>,
): AsyncGenerator<FetchListResult<K, D>, void> {
  const iterator = iterable[Symbol.asyncIterator]();
  for (;;) {
    const { value, done } = await iterator.next();
    if (value) yield value;
    if (done) return;
  }
}

type FetchFirst<K, D> = Pick<DataProvider<K, D>, 'fetchFirst'>;

/** Finds rows by their keys in a provider that can only iterate. */
export async function fetchByKeysByIteration<K, D>(
  provider: FetchFirst<K, D>,
  params: FetchByKeysParameters<K> & FetchListParameters<D>,
): Promise<FetchByKeysResults<K, D>> {
  const { keys, scope: _, ...listParams } = params;
  const wanted = new ZqSet(keys);
  const results = new ZqMap<K, Item<K, D>>();
  if (wanted.size > 0) {
    for await (const block of readBlocks(provider.fetchFirst(listParams))) {
      for (const item of toItems(block))
        if (wanted.has(item.metadata.key)) results.set(item.metadata.key, item);
      if (results.size === wanted.size) break;
    }
  }
  return { fetchParameters: params, results };
}

export async function containsKeysByFetch<K, D>(
  provider: Pick<DataProvider<K, D>, 'fetchByKeys'>,
  params: FetchByKeysParameters<K>,
): Promise<ContainsKeysResults<K>> {
  const { results } = await provider.fetchByKeys(params);
  return {
    containsParameters: params,
    results: new ZqSet([...params.keys].filter((key) => results.get(key) != null)),
  };
}

/** Gives the rows from an offset on, in a provider that can only iterate. */
export async function fetchByOffsetByIteration<K, D>(
  provider: FetchFirst<K, D>,
  params: FetchByOffsetParameters<D>,
): Promise<FetchByOffsetResults<K, D>> {
  const { offset: first = 0, ...listParams } = params;
  const offset = Math.max(first, 0);
  const size = params.size ?? -1;
  const end = size < 0 ? Number.POSITIVE_INFINITY : offset + size;
  const items: Item<K, D>[] = [];
  const iterator = provider.fetchFirst(listParams)[Symbol.asyncIterator]();
  let hasEnded = false;
  while (!hasEnded && items.length < end) {
    const { value, done } = await iterator.next();
    for (const item of toItems(value)) items.push(item);
    hasEnded = Boolean(done);
  }
  const done = hasEnded && items.length <= end;
  return { fetchParameters: params, results: items.slice(offset, end), done };
}

type ProviderClass = { prototype: object };

/** Gives a class that has `fetchFirst` the look-up of rows by their keys. */
export const FetchByKeysMixin = {
  applyMixin(providerClass: ProviderClass): void {
    Object.assign(providerClass.prototype, {
      fetchByKeys(this: DataProvider, params: FetchByKeysParameters) {
        return fetchByKeysByIteration(this, params);
      },
      containsKeys(this: DataProvider, params: FetchByKeysParameters) {
        return containsKeysByFetch(this, params);
      },
    });
  },
};

/** Gives a class that has `fetchFirst` the reading of rows from an offset on. */
export const FetchByOffsetMixin = {
  applyMixin(providerClass: ProviderClass): void {
    Object.assign(providerClass.prototype, {
      fetchByOffset(this: DataProvider, params: FetchByOffsetParameters) {
        return fetchByOffsetByIteration(this, params);
      },
    });
  },
};
