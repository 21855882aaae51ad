import { expect, it } from 'vitest';
import type { RowSource } from './row-sources';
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

/** Stories that have ended badly once, by what happens in them. */
const FOUND: [tag: string, source: string, seed: number][] = [
  // The rows that were read all move behind those that weren't.
  ['zq-table', 'a list of rows', 726],
  // Rows go and come back between two of the blocks that the table reads at once.
  ['zq-table', 'filtered rows', 12403],
  // Rows move twice while they are read again.
  ['zq-table', 'flattened groups', 126],
  // A change is told just when a block has come.
  ['zq-stream-list', 'groups', 3003],
  // All rows go while the list keeps its height for groups that are still to open.
  ['zq-list-view', 'flattened groups', 3005],
  // All rows go while the list is hidden, for less than a frame.
  ['zq-list-view', 'filtered rows', 50304],
  // The grid is hidden for less than a frame while it takes in rows.
  ['zq-data-grid', 'a list of rows', 51505],
  // The list leaves the page and comes back while a block is on its way.
  ['zq-list-view', 'edited rows', 42101],
  // The data are refreshed while a block is on its way, and change once more.
  ['zq-list-view', 'edited rows', 307],
  // The last row that was read moves behind those that weren't.
  ['zq-stream-list', 'filtered rows', 20007],
  // All rows go and come back just before they are read again.
  ['zq-stream-list', 'filtered rows', 60304],
  // Who waits for rows from before a refresh gets them last.
  ['zq-stream-list', 'filtered rows', 10305],
  // The data are refreshed twice while all rows are read again.
  ['zq-stream-list', 'a list of rows', 41500],
  // A new row is told to stand before one that has moved away by the time its block comes.
  ['zq-stream-list', 'a list of rows', 32106],
  // A row behind those that were read moves on.
  ['zq-stream-list', 'a list of rows', 31205],
  // Rows go while those before them are read, and are back when it is their turn.
  ['zq-select-single', 'filtered rows', 40005],
  // A row in a group moves and then changes.
  ['zq-select-single', 'groups', 20007],
  // A new row changes while its block is on its way.
  ['zq-tree-view', 'groups', 50010],
  // New last rows are told of before those that come between.
  ['zq-list-view', 'flattened groups', 20002],
  // The same, for rows that a block has brought by then.
  ['zq-list-view', 'flattened groups', 51804],
  // Rows of several groups change, each at the same position in its own.
  ['zq-stream-list', 'flattened groups', 41204],
  // Rows go and come back while the list looks for the first one that it lacks.
  ['zq-list-view', 'flattened trees', 60603],
  // A block ends among new rows that are still to be told.
  ['zq-list-view', 'a list of rows', 50903],
  // A row moves behind the others while they are read, and comes twice.
  ['zq-tree-view', 'a tree', 11805],
  // A row moves, and has come with others that are put in there later.
  ['zq-tree-view', 'a tree', 10602],
  // The table learns that no row follows, and then all go and come back.
  ['zq-table', 'filtered rows', 13006],
  // All rows go while the table looks for those that follow them.
  ['zq-table', 'flattened trees', 23007],
  // A row moves behind others that are still to be read.
  ['zq-stream-list', 'a list of rows', 43006],
  // A page tells of a change just before it gives rows that have it already.
  ['zq-stream-list', 'a page of rows', 110001],
  // Rows come and change while the list still waits for the first of them.
  ['zq-stream-list', 'edited rows', 110007],
  // All rows go and come back, with others among them, while a block is on its way.
  ['zq-stream-list', 'edited rows', 230010],
  // Rows move behind others while these are read.
  ['zq-list-view', 'groups', 250009],
  // All rows go while the table finds only such that it has.
  ['zq-table', 'flattened groups', 510000],
  // Rows are told to be back just when they move once more.
  ['zq-select-single', 'filtered rows', 560023],
  // New rows come with a late block that lacks the one behind them.
  ['zq-data-grid', 'flattened groups', 660019],
  // The same, when the others move at once.
  ['zq-list-view', 'groups', 920003],
  // All rows go and come back with two of them swapped, while a block from before that is on its way.
  ['zq-stream-list', 'edited rows', 1120017],
  // The data are refreshed between two changes that a view takes in at once.
  ['zq-list-view', 'flattened groups', 1120015],
  // A block brings rows once more that an event has told of, with another one among them.
  ['zq-stream-list', 'a tree', 1320004],
  // All rows are read anew while the field still looks for the first one of those before.
  ['zq-select-single', 'filtered rows', 1560019],
  // A row moves to the end, and others go, before their late block is asked for.
  ['zq-list-view', 'a tree', 1830003],
  // All rows that the table has go and come back while it reads those behind them.
  ['zq-table', 'flattened groups', 2230016],
  // A new row changes and moves while a block behind its new place is on its way.
  ['zq-select-single', 'a server', 2340009],
  // A row of a group moves before one that goes, while the group is read.
  ['zq-tree-view', 'groups', 2320006],
  // A new row comes before one that still waits for its place behind the others.
  ['zq-list-view', 'a list of rows', 3150018],
  // A row leaves a group whose end has come near, and is among the rows that follow there.
  ['zq-list-view', 'groups', 3060008],
  // All rows go and come back, so that the next block brings them again.
  ['zq-stream-list', 'a tree', 3030012],
  // The last rows of the table go while it reads those behind them.
  ['zq-table', 'flattened trees', 3120017],
  // A late block has a row already where only the second of two moves takes it.
  ['zq-tree-view', 'a tree', 3210019],
  // Rows move before one that is still to be read, when a late block has brought others.
  ['zq-select-single', 'filtered rows', 3310000],
  // The last rows of a group move to its end, after a late block has brought it a new first one.
  ['zq-tree-view', 'groups', 3420021],
  // A row is new at the end while most others go from there to the beginning.
  ['zq-stream-list', 'flattened groups', 3560019],
  // A row moves to the end of those that were read of its group, just before the others come.
  ['zq-select-single', 'groups', 3650016],
  // Rows are new at the end of a group, where the next block brings another one behind them.
  ['zq-list-view', 'flattened groups', 3660008],
  // All rows go and come back, and the late block has one behind them already.
  ['zq-list-view', 'a tree', 3770007],
];
for (const [tag, title, seed] of FOUND) {
  const collection = COLLECTIONS.find((each) => each.tag === tag) as Collection;
  const source = collection.sources.find((each) => each.title === title) as RowSource;
  CASES.push(makeCase(collection, source, seed));
}

it.each(CASES)('%s shows %s as they are, whatever happens (%i)', async (_, __, seed, collection, source) => {
  const story = new Story(collection, source, seed);
  await story.go();
  expect(await story.readNames(), story.steps.join(', ')).toEqual(await story.getExpected());
});
