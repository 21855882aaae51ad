/*
 * Gives the parts of a list item in mixed order and checks by their left edges that the layout
 * sets them in reading order, with overline, main text and secondary text sharing one edge.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import 'zqs/zqbindings';
import 'zqs/zqlistitemlayout';
import { bind, whenReady } from '../../test/page';

it('places the parts of an item along the line of reading, and keeps no room for what is missing', async () => {
  const isLate = ko.observable(false);
  const main = await bind(
    `<zq-list-item-layout style="width: 400px">
      <i slot="navigation">next</i><i slot="metadata">6:42</i><i slot="secondary">Hall 1</i>
      <i slot="overline">Incident</i><i slot="selector">x</i><i slot="leading">P</i><i>Press 4</i>
      <zq-bind-if test="[[isLate]]"><i slot="trailing">late</i></zq-bind-if>
    </zq-list-item-layout>`,
    { isLate },
  );
  const getLeft = (text: string) =>
    [...main.querySelectorAll('i')].find((part) => part.textContent === text)!.getBoundingClientRect().left;
  const line = ['x', 'P', 'Press 4', '6:42', 'next'].map(getLeft);
  // toSorted returns a copy. Sorting in place would compare the array with itself, and the check
  // would pass for any order of the parts.
  expect(line).toEqual(line.toSorted((a, b) => a - b));
  expect(new Set(['Incident', 'Press 4', 'Hall 1'].map(getLeft)).size).toBe(1);
  expect(main.querySelector('.zq-list-item-layout-trailing')!.checkVisibility()).toBe(false);
  isLate(true);
  await whenReady();
  expect(main.querySelector('.zq-list-item-layout-trailing')!.checkVisibility()).toBe(true);
});
