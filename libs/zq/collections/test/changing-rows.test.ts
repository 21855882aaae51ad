import { expect, it } from 'vitest';
import { LISTS, type RowSource } from './row-sources';
import { COLLECTIONS, type Collection, Story } from './row-story';

/** For each collection. VITE_SEEDS=2000 makes a long run. */
const SEED_COUNT = Number(import.meta.env.VITE_SEEDS ?? 3);

const makeCase = (collection: Collection, source: RowSource, seed: number) =>
  [collection.tag, source.title, seed, collection, source] as const;

const CASES = COLLECTIONS.flatMap((collection, place) =>
  Array.from({ length: SEED_COUNT }, (_, i) =>
    makeCase(collection, collection.sources[(place + i) % collection.sources.length], i + 1),
  ),
);

const table = COLLECTIONS.find(({ tag }) => tag === 'zq-table') as Collection;
CASES.push(
  // The rows that were read all move behind those that weren't.
  makeCase(table, LISTS[0], 726),
  // Rows move twice while they are read again.
  makeCase(table, LISTS[6], 126),
);

it.each(CASES)('%s shows %s as they are, whatever happens (%i)', async (_, __, seed, collection, source) => {
  const story = new Story(collection, source, seed);
  await story.go();
  expect(await story.readNames(), story.steps.join(', ')).toEqual(await story.getExpected());
});
