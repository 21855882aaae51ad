/*
 * Tests that clicking a selector's box rewrites the bound key set, for one row or for everything.
 * The key set is an observable bound both ways, so each test clicks and then reads the result from
 * it.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqselector';
import { bind, whenReady } from '../../../test/page';

// Each row gives the mode, the keys at the start and the keys after one click on the box for key
// 2: the click adds 2 or takes it out, and in single mode adding it drops 1.
it.each([
  ['multiple', [1, 3], [1, 2, 3]],
  ['multiple', [1, 2], [1]],
  ['single', [1], [2]],
  ['single', [2], []],
])('in "%s" mode a box for 2 makes of %j the keys %j', async (mode, start, expected) => {
  const selected = ko.observable<KeySet>(new KeySetImpl(start));
  const main = await bind(
    `<zq-selector row-key="[[2]]" selected-keys="{{selected}}" selection-mode="${mode}"></zq-selector>`,
    { selected },
  );
  await userEvent.click(main.querySelector('input')!);
  expect([...(selected() as KeySetImpl).values()].sort()).toEqual(expected);
});

it('selects all and nothing, shows what is between, and has a name of its own', async () => {
  const selected = ko.observable<KeySet>(new KeySetImpl([1]));
  const isPartial = ko.observable(true);
  const main = await bind(
    '<zq-selector selected-keys="{{selected}}" indeterminate="{{isPartial}}" selection-mode="all"></zq-selector>',
    { selected, isPartial },
  );
  const box = main.querySelector('input')!;
  expect([box.indeterminate, box.getAttribute('aria-label')]).toEqual([true, 'Select']);
  await userEvent.click(box);
  await whenReady();
  // Clicking a partly checked box selects everything and writes `false` back to `isPartial`.
  expect([selected().isAddAll(), isPartial(), box.indeterminate]).toEqual([true, false, false]);
  await userEvent.click(box);
  expect([selected().isAddAll(), [...(selected() as KeySetImpl).values()]]).toEqual([false, []]);
});
