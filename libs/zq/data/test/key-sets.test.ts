/*
 * Pins down how key sets behave as values: an operation gives a new set, or the same instance when
 * nothing changes. Keys are matched by content, and a set can also stand for all keys except a
 * few. The same rules are tried on the older expanded sets, on an observable that swaps its set
 * with each operation, and on a look-up that returns the stored key object.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ObservableExpandedKeySet } from 'zqs/zqbindings-keyset';
import { KeyUtils } from 'zqs/zqcore-base';
import { AllKeySetImpl, ExpandedKeySet, KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import KeyLookupSet from 'zqs/zqkeysetimpl';

it('gives the same key set when nothing changes', () => {
  const listed = new KeySetImpl<unknown>([1, { id: 2 }]);
  expect(listed.add([1, { id: 2 }])).toBe(listed);
  // The text '1' is a different key from the number 1, so there is nothing to delete.
  expect(listed.delete(['1'])).toBe(listed);
  const none = new KeySetImpl();
  expect(none.clear()).toBe(none);
  const all = new AllKeySetImpl();
  expect(all.addAll()).toBe(all);
  expect(all.add([5])).toBe(all);
  expect(all.clear()).toEqual(none);
});

it('compares keys by value, and leaves the set before alone', () => {
  const before = new KeySetImpl<unknown>([{ id: 2 }]);
  const after = before.add([3]).delete([{ id: 2 }]);
  expect([before.has({ id: 2 }), after.has({ id: 2 }), after.has(3), after.has('3')]).toEqual([
    true,
    false,
    true,
    false,
  ]);
  expect(KeyUtils.equals(after, new KeySetImpl([3]))).toBe(true);
  expect(KeyUtils.equals(after, new KeySetImpl([4]))).toBe(false);
});

it('stands for all keys but some', () => {
  const all = new KeySetImpl([1]).addAll().delete([7]);
  expect([all.has(1), all.has(7), all.isAddAll()]).toEqual([true, false, true]);
  // For an inverted set the array lists the exceptions, here 7, and the flag tells readers to take
  // it that way.
  const left = KeySetUtils.toArray(all);
  expect([[...left], left.inverted]).toEqual([[7], true]);
  expect(all.add([7]).has(7)).toBe(true);
});

it('keeps the older expanded key sets in the same way', () => {
  const none = new ExpandedKeySet<unknown>();
  expect(none.delete([1])).toBe(none);
  // NOT_A_KEY is left out when keys are added, so the size below is 1.
  const expanded = none.add([{ id: 1 }, none.NOT_A_KEY]);
  expect([none.has({ id: 1 }), expanded.has({ id: 1 }), expanded._keys.size]).toEqual([false, true, 1]);
  expect(expanded.addAll().delete(['x']).has('x')).toBe(false);
});

it('replaces the set that an observable holds with each operation', () => {
  const expanded = new ObservableExpandedKeySet<number>();
  const seen: boolean[][] = [];
  expanded.subscribe((keys) => seen.push([keys.has(1), keys.has(2)]));
  expect(expanded.add([1, 2]).delete([1]).addAll().clear()).toBe(expanded);
  // There is one notification for each of the four operations, and clear also ends the state in
  // which all keys count.
  expect(seen).toEqual([
    [true, true],
    [false, true],
    [true, true],
    [false, false],
  ]);
  expect(ko.isObservable(expanded)).toBe(true);
  expect(new ObservableExpandedKeySet(new ExpandedKeySet([1]))().has(1)).toBe(true);
});

it("finds an application's own key by an equal one", () => {
  const key = { id: 1 };
  const keys = new KeyLookupSet([key]);
  expect(keys.get({ id: 1 })).toBe(key);
  // A miss is told by a marker, not by undefined.
  expect(keys.get({ id: 2 })).toBe(keys.NOT_A_KEY);
});
