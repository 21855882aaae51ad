/*
 * Checks that providers and views can be garbage collected although what they listen to lives on.
 * Each test makes its object inside a function that is called at once, so that no variable of the
 * test keeps it. It then forces collections through the browser's debugging protocol until the
 * listeners are gone or a weak reference is empty.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { BufferingDataProvider } from 'zqs/zqbufferingdataprovider';
import type { TreeDataProvider } from 'zqs/zqdataprovider';
import { getEnhancedDataProvider } from 'zqs/zqdataproviderfactory';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { makeRows, type TestRow } from './contract';

/** Collects what nobody holds until the condition holds. A stack of views goes one by one. */
function collectUntil(expectCondition: () => void): Promise<void> {
  // A failed expectation makes waitFor try again, so each round collects anew.
  return vi.waitFor(async () => {
    await cdp().send('HeapProfiler.collectGarbage');
    expectCondition();
  });
}

it('leaves nothing of a dropped provider with its observable list', async () => {
  const rows = ko.observableArray(makeRows(3));
  (() => new ArrayDataProvider(rows))();
  // Without a subscription to begin with, the count of 0 below would prove nothing.
  expect(rows.getSubscriptionsCount()).toBe(1);
  await collectUntil(() => expect(rows.getSubscriptionsCount()).toBe(0));
});

it.each<[string, (provider: TreeDataProvider<unknown, TestRow>) => object]>([
  ['page', (provider) => new PagingDataProviderView(provider)],
  ['flat tree', (provider) => new FlattenedTreeDataProviderView(provider)],
  ['edit buffer', (provider) => new BufferingDataProvider(provider)],
  ['enhanced provider', (provider) => getEnhancedDataProvider(provider, { dedup: { type: 'iterator' } })],
])('leaves nothing of a dropped %s with the provider below', async (_, makeView) => {
  const provider = new ArrayTreeDataProvider<unknown, TestRow>(makeRows(3));
  // The spies call through but keep the arguments of each call, so the listeners stay reachable.
  // The view can go only if they do not hold it strongly.
  const add = vi.spyOn(provider, 'addEventListener');
  const remove = vi.spyOn(provider, 'removeEventListener');
  (() => makeView(provider))();
  expect(add).toHaveBeenCalled();
  await collectUntil(() => expect(remove).toHaveBeenCalledTimes(add.mock.calls.length));
});

it('leaves nothing of a provider whose listeners hold the view over it', async () => {
  const reference = (() => {
    const provider = new ArrayDataProvider(makeRows(3));
    const view = new PagingDataProviderView(provider);
    // Makes a ring: the provider holds the listener, the listener the view, and the view the
    // provider. Only the weak reference leaves the function.
    provider.addEventListener('mutate', () => view.getPage());
    return new WeakRef(provider);
  })();
  await collectUntil(() => expect(reference.deref()).toBeUndefined());
});
