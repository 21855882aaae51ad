/*
 * Rows are sorted into the sections of an index by IndexerModelTreeDataProvider, by first letter
 * or by a strategy of the caller's, and the tests read the result as a tree. Letters depend on the
 * page's language, so the locale is switched before a new provider is built. Rows that change live
 * in observable arrays, and whenReady has to be awaited before the sections are read again. The
 * last test uses the provider as the model of an indexer that jumps between sections.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import type { DataProvider } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { IndexerModel, IndexerModelTreeDataProvider } from 'zqs/zqindexermodeltreedataprovider';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { switchLocale, whenReady } from '../../test/page';
import { expectContract, readAll, type TestRow } from './contract';

const OTHERS = IndexerModel.SECTION_OTHERS;

expectContract({
  title: 'A section of an IndexerModelTreeDataProvider',
  // With an empty list of sections every row falls into the one for others, whose child provider
  // then has to meet the contract.
  make: async (rows) => {
    const tree = new IndexerModelTreeDataProvider<unknown, TestRow>(rows, { sections: [] });
    await readAll(tree, { size: -1 });
    return tree.getChildDataProvider(OTHERS) as DataProvider<unknown, TestRow>;
  },
});

async function readGroups(provider: IndexerModelTreeDataProvider<unknown, string>): Promise<string> {
  // ko.toJS unwraps observables at every depth, so sections and their children can be compared as
  // plain data.
  const groups = ko.toJS(await readAll(provider, { size: -1 })) as { key: string; children: string[] }[];
  return groups.map(({ key, children }) => `${key}: ${children.join(' ')}`).join('; ');
}

// Sections follow the alphabet, not the rows, and letters without rows do not appear. "Ärger"
// counts as A at first but has a letter of its own in Swedish. Korean syllables go by their first
// consonant, so 가방 comes under ㄱ although 한국 was passed first.
it('groups rows by the letters of the page’s language', async () => {
  const words = ['apple', 'Banana', '42', 'avocado', 'Ärger'];
  expect(await readGroups(new IndexerModelTreeDataProvider(words))).toBe(
    `A: apple avocado Ärger; B: Banana; ${OTHERS}: 42`,
  );
  await switchLocale('sv');
  expect(await readGroups(new IndexerModelTreeDataProvider(words))).toBe(
    `A: apple avocado; B: Banana; Ä: Ärger; ${OTHERS}: 42`,
  );
  await switchLocale('ko');
  expect(await readGroups(new IndexerModelTreeDataProvider(['한국', '가방']))).toBe('ㄱ: 가방; ㅎ: 한국');
});

it('follows its rows, in an order and sections of the application’s', async () => {
  const rows = ko.observableArray([
    { name: 'x', level: 'low' },
    { name: 'b', level: 'high' },
  ]);
  const provider = new IndexerModelTreeDataProvider(rows, {
    sections: [{ label: 'high' }, { label: 'low' }],
    keyAttributes: 'name',
    groupingStrategy: ({ level }) => level,
    sortComparatorFunction: (row1, row2) => row1.name.localeCompare(row2.name),
  });
  const readNames = async () => {
    const sections = ko.toJS(await readAll(provider, { size: -1 })) as { children: { name: string }[] }[];
    return sections.map(({ children }) => children.map(({ name }) => name).join(''));
  };
  expect(await readNames()).toEqual(['b', 'x']);
  // Row "a" is pushed last but sorted before "b" by the comparator. No section is labelled
  // "unheard of", so "q" ends up in an extra section behind the given ones.
  rows.push({ name: 'a', level: 'high' }, { name: 'q', level: 'unheard of' });
  await whenReady();
  expect(await readNames()).toEqual(['ab', 'x', 'q']);
});

it('moves a row to the letter of its new name', async () => {
  const makePeople = (...names: string[]) => names.map((name, id) => ({ id, name }));
  const people = ko.observableArray(makePeople('Adam', 'Anna', 'Ben', 'Carl'));
  const provider = new IndexerModelTreeDataProvider<unknown, TestRow>(people, {
    groupingAttribute: 'name',
    keyAttributes: 'id',
  });
  const view = new FlattenedTreeDataProviderView(provider, { expanded: new AllKeySetImpl() });
  const readKeys = async () => (await view.fetchByOffset({})).results.map(({ metadata }) => metadata.key);
  expect(await readKeys()).toEqual(['A', 0, 1, 'B', 2, 'C', 3]);
  // The ids stay and the names change: row 1 moves from A to B, and row 3 takes its section from C
  // to D, since C has no rows left.
  people(makePeople('Adam', 'Barb', 'Ben', 'Dora'));
  await whenReady();
  expect(await readKeys()).toEqual(['A', 0, 'B', 1, 2, 'D', 3]);
  people.push({ id: 4, name: 'Eve' });
  // Index 4 is the row just pushed. Both changes are made before the wait, and the row must still
  // be counted once under E.
  people.splice(4, 1, { id: 4, name: 'Eva' });
  await whenReady();
  expect(await provider.getChildDataProvider('E')!.getTotalSize()).toBe(1);
});

it('leads the indexer to the next section with rows', async () => {
  const scrollToSection = vi.fn();
  const sections = ['A', 'B', 'C', 'D'];
  const provider = new IndexerModelTreeDataProvider(['cat', 'ant'], { sections, scrollToSection });
  expect(provider.getIndexableSections()).toEqual([...sections, OTHERS]);
  expect(provider.getMissingSections()).toEqual(['B', 'D', OTHERS]);
  // B has no rows, so the next section that has some is chosen, which is C. From D on there are
  // none, and Z is no section at all, so both give null and do not scroll.
  expect(await provider.setSection('B')).toBe('C');
  expect(scrollToSection).toHaveBeenCalledExactlyOnceWith('C');
  expect(await provider.setSection('D')).toBeNull();
  expect(await provider.setSection('Z')).toBeNull();
  // Without a scrollToSection callback the answer is null, even for a section that has rows.
  expect(await new IndexerModelTreeDataProvider(['cat'], { sections }).setSection('C')).toBeNull();
});
