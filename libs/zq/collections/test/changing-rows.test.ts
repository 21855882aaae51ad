import { expect, it } from 'vitest';
import { COLLECTIONS, Story } from './row-story';

/** For each collection. VITE_SEEDS=2000 makes a long run. */
const SEED_COUNT = Number(import.meta.env.VITE_SEEDS ?? 3);

const CASES = COLLECTIONS.flatMap((collection, place) =>
  Array.from({ length: SEED_COUNT }, (_, i) => {
    const source = collection.sources[(place + i) % collection.sources.length];
    return [collection.tag, source.title, i + 1, collection, source] as const;
  }),
);

it.each(CASES)('%s shows %s as they are, whatever happens (%i)', async (_, __, seed, collection, source) => {
  const story = new Story(collection, source, seed);
  await story.go();
  expect(await story.readNames(), story.steps.join(', ')).toEqual(await story.getExpected());
});
