import { expect, it } from 'vitest';
import { COLLECTIONS, Story } from './row-story';

/** For a long run, say VITE_SEEDS=2000. */
const SEED_COUNT = Number(import.meta.env.VITE_SEEDS ?? 3);

const CASES = COLLECTIONS.flatMap((collection) =>
  Array.from({ length: SEED_COUNT }, (_, seed) => {
    const source = collection.sources[seed % collection.sources.length];
    return [collection.tag, source.title, seed + 1, collection, source] as const;
  }),
);

it.each(CASES)('%s shows %s as they are, whatever happens (%i)', async (_, __, seed, collection, source) => {
  const story = new Story(collection, source, seed);
  await story.go();
  expect(await story.readNames(), story.steps.join(', ')).toEqual(await story.getExpected());
});
