/*
 * Checks how a strip of section letters folds, shows and reaches sections, on elements rendered in
 * a browser page. A fake model records the sections it is asked for and answers with the one that
 * was reached; the strip's aria-valuetext then tells what it made of the answer. Folding is also
 * tested on its own, without a page, and the last test replaces the fake with the model of a real
 * list view. The model answers asynchronously, so whenReady has to pass between a click and a look
 * at its result.
 */
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { type IndexerModel, type IndexerSection, ListViewIndexerModel } from 'zqs/zqindexer';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import { bind, whenReady } from '../../../test/page';
import { foldSections } from '../indexer/indexer-strip';

// The number is the room, not the count of items: with room for 4 there are still three, as B, C
// and D fold into one item named after the middle one, C.
it.each([
  [5, 'A B C D E'],
  [4, 'A (BCD→C) E'],
  [3, 'A (BCD→C) E'],
])('folds five sections into %i items', (room, expected) => {
  const items = foldSections([...'ABCDE'], room);
  expect(items.map(({ section, run }) => (run ? `(${run.join('')}→${section})` : section)).join(' ')).toBe(
    expected,
  );
});

async function show(model: IndexerModel, height = 2000) {
  const main = await bind(
    `<div style="height: ${height}px"><zq-indexer aria-label="Sections" data="[[model]]"></zq-indexer></div>`,
    { model },
  );
  const indexer = main.querySelector('zq-indexer')!;
  const strip = indexer.querySelector('ul')!;
  // Asks the indexer anew on each call, since folding can put several sections on the same item.
  const getItem = (section: string) => indexer.getNodeBySubId({ subId: 'zq-indexer-section', section });
  return { strip, getItem };
}

/** Has rows for A, D and what isn't in the alphabet. */
function makeModel() {
  const visited: IndexerSection[] = [];
  const model: IndexerModel = {
    getIndexableSections: () => [...'ABCDE', '#'],
    getMissingSections: () => [...'BCE'],
    setSection: async (section) => {
      // Noted before the outcome is known, so visited also holds sections that then fail or give
      // null.
      visited.push(section);
      if (section === 'E') throw new Error('lost');
      if (section === '#') return null;
      return section === 'B' || section === 'C' ? 'D' : section;
    },
  };
  return { model, visited };
}

describe('the strip', () => {
  it('leads to sections, and shows the one that was reached', async () => {
    const { model, visited } = makeModel();
    const { strip, getItem } = await show(model);
    expect(strip.getAttribute('aria-label')).toBe('Sections');
    await userEvent.click(getItem('B')!);
    await whenReady();
    expect([visited, strip.getAttribute('aria-valuetext')]).toEqual([['B'], 'D']);
    await userEvent.keyboard('{ArrowDown}');
    expect(strip.getAttribute('aria-valuetext')).toBe('E. No entries');
    // From E the first arrow gets to "#" and the second has nowhere further to go. Arrows ask the
    // model for nothing, so only Enter adds "#" to visited.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
    await whenReady();
    expect([visited, strip.getAttribute('aria-valuetext')]).toEqual([['B', '#'], 'Others']);
  });

  // E makes the model reject and "#" makes it answer null. Either way D stays both the value and
  // the selected item.
  it.each(['E', '#'])('stays with the list when that can not get to %s', async (section) => {
    const { strip, getItem } = await show(makeModel().model);
    await userEvent.click(getItem('D')!);
    await userEvent.click(getItem(section)!);
    await whenReady();
    expect([strip.getAttribute('aria-valuetext'), strip.querySelector('.zq-selected')]).toEqual([
      'D',
      getItem('D'),
    ]);
  });

  it('goes to each section once that a finger moves along', async () => {
    const { model, visited } = makeModel();
    const { strip, getItem } = await show(model);
    // B and C are both answered with D, yet C and D are still asked for afterwards: a repeat is
    // judged by the section under the finger, not by the one that was reached.
    for (const section of 'ABBBCD') {
      const { top } = getItem(section)!.getBoundingClientRect();
      strip.dispatchEvent(new PointerEvent('pointermove', { buttons: 1, clientY: top + 2 }));
      await whenReady();
    }
    expect(visited).toEqual([...'ABCD']);
  });

  it('stands for several sections with one item where it has no room', async () => {
    // 70 pixels leave three items for six sections: A, one for B to E, and "#".
    const { strip, getItem } = await show(makeModel().model, 70);
    expect(getItem('B')).toBe(getItem('D'));
    expect(strip.children).toHaveLength(3);
    await userEvent.tab();
    await userEvent.keyboard('{ArrowDown}');
    expect(strip.getAttribute('aria-valuetext')).toBe('Between B and E');
  });

  it('shows all sections that have room, though its height is no whole number', async () => {
    const { strip } = await show(makeModel().model, 125.3);
    expect(strip.textContent).toBe('ABCDE#');
  });

  it('stays within a height that is only limited, and shows all sections once there is room', async () => {
    const { strip } = await show(makeModel().model);
    const indexer = strip.parentElement!;
    // With an automatic height the indexer is as high as what it shows, so after folding it must
    // still notice that a higher limit gives it room again.
    indexer.style.cssText = 'height: auto; max-height: 70px';
    await expect.poll(() => strip.children.length).toBe(3);
    indexer.style.maxHeight = '200px';
    await expect.poll(() => strip.textContent).toBe('ABCDE#');
  });
});

it('takes a list view to its groups', async () => {
  // Twenty children in each open group make the list far higher than its 200 pixels, so that
  // reaching a group has to scroll.
  const rows = ['A', 'D', '9'].map((id) => ({
    id,
    children: Array.from({ length: 20 }, (_, i) => ({ id: `${id}${i}` })),
  }));
  const data = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
  await bind(
    `<zq-list-view id="list" style="height: 200px" data="[[data]]" expanded="[[expanded]]">
      <template slot="itemTemplate"><zq-bind-text value="[[$current.key]]"></zq-bind-text></template>
    </zq-list-view>`,
    { data, expanded: new KeySetImpl(['A', 'D', '9']) },
  );
  const model = new ListViewIndexerModel('list');
  // The group "9" counts for "#", which is therefore not missing; of the letters only A and D have
  // rows.
  expect(model.getMissingSections().join('')).toBe('BCEFGHIJKLMNOPQRSTUVWXYZ');
  const list = document.getElementById('list')!;
  expect([await model.setSection('B'), list.scrollTop > 0]).toEqual(['D', true]);
  const { scrollTop } = list;
  // A section that is unknown gives null and must leave the scroll position alone.
  expect([await model.setSection('?'), list.scrollTop]).toEqual([null, scrollTop]);
  expect([await model.setSection('#'), list.scrollTop > scrollTop]).toEqual(['#', true]);
});
