/*
 * Runs random changes against a consumer that reads through one of several views, with a slow
 * provider between the view and the rows. Inserts, removals, moves, refreshes, reads and late
 * answers are mixed in an order that depends only on the seed. When everything has settled, what
 * the consumer holds must equal the current rows, or what a filter or grouping makes of them.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { BufferingDataProvider } from 'zqs/zqbufferingdataprovider';
import { CachedIteratorResultsDataProvider } from 'zqs/zqcachediteratorresultsdataprovider';
import { type DataProvider, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { getEnhancedDataProvider } from 'zqs/zqdataproviderfactory';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { GroupingDataProvider, Section } from 'zqs/zqgroupingdataprovider';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { ListDataProviderView } from 'zqs/zqlistdataproviderview';
import { MutateEventFilteringDataProvider } from 'zqs/zqmutateeventfilteringdataprovider';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { whenReady } from '../../test/page';
import { Consumer } from './consumer';
import { makeRandom } from './contract';
import { Pace, SlowProvider } from './slow-provider';

interface Row {
  id: number;
  kind: string;
}

type Rows = DataProvider<unknown, Row>;
type Grouped = Row | Section<unknown, Row>;

/** For a long run, say VITE_SEEDS=2000. */
const SEED_COUNT = Number(import.meta.env.VITE_SEEDS ?? 8);

/**
 * Has to say the same as getFiltered, which works out the expected rows without the view.
 */
const NOT_A = { op: '$ne', attribute: 'kind', value: 'a' } as const;
const expanded = new AllKeySetImpl<unknown>();

/** What an open select reads its rows from. */
function makeSelected(source: Rows): FilteringDataProviderView<unknown, Row> {
  const rows = getEnhancedDataProvider(new ListDataProviderView(source), {
    fetchFirst: { caching: 'visitedByCurrentIterator' },
    eventFiltering: { type: 'iterator' },
  });
  return new FilteringDataProviderView(rows);
}

function filter(view: FilteringDataProviderView<unknown, Row>): Rows {
  // The criterion is set before a consumer gets the view, so setting it is not one of the changes
  // that the consumer has to follow.
  view.setFilterCriterion(NOT_A);
  return view;
}

function getFiltered(rows: Row[]): Row[] {
  return rows.filter(({ kind }) => kind !== 'a');
}

/** A group stays where it is while it has rows, so what is held tells their order. */
function getGrouped(rows: Row[], held: Grouped[]): unknown[] {
  const kinds = new Set(rows.map(({ kind }) => kind));
  const groups = held.flatMap((row) => (row instanceof Section ? (row.key as string) : []));
  // A set keeps the order of first insertion: groups already held come first if they still have
  // rows, then kinds that are not held. With b, a, c held and rows left only of a and b, this
  // gives b, a. A kind that the consumer missed is still expected, so the comparison fails.
  const inOrder = new Set([...groups.filter((group) => kinds.has(group)), ...kinds]);
  return [...inOrder].flatMap((group) => [group, ...rows.filter(({ kind }) => kind === group)]);
}

it.each<[string, (source: Rows) => DataProvider<unknown, Grouped>, typeof getGrouped?]>([
  ['a slow server', (source) => new MutateEventFilteringDataProvider(source)],
  [
    'a cache',
    (source) => new MutateEventFilteringDataProvider(new CachedIteratorResultsDataProvider(source)),
  ],
  [
    'a page',
    (source) => {
      const view = new PagingDataProviderView(source);
      // Not awaited, since the read behind it goes through the slow provider. The page has room
      // for all rows: at most 39 at first and 7 more in each of 12 steps make 123.
      view.setPage(0, { pageSize: 1000 });
      return new MutateEventFilteringDataProvider(view);
    },
  ],
  ['an open select', makeSelected],
  ['a select that searches', (source) => filter(makeSelected(source)), getFiltered],
  ['filtered rows', (source) => filter(new FilteringDataProviderView(source)), getFiltered],
  ['edited rows', (source) => new MutateEventFilteringDataProvider(new BufferingDataProvider(source))],
  [
    'a flattened list',
    (source) => new MutateEventFilteringDataProvider(new FlattenedTreeDataProviderView(source)),
  ],
  [
    'flattened groups',
    (source) => {
      const groups = new GroupingDataProvider<unknown, Row>(source, ({ kind }) => kind);
      return new MutateEventFilteringDataProvider(new FlattenedTreeDataProviderView(groups, { expanded }));
    },
    getGrouped,
  ],
])(
  'who reads %s holds each row once and in order, whatever happens meanwhile',
  async (_, makeView, getExpected = (rows) => rows) => {
    for (let seed = 1; seed <= SEED_COUNT; seed++) {
      const random = makeRandom(seed * 7919);
      // Counts on through the whole run of a seed, so a new row never takes the id of one that was
      // removed.
      let count = 0;
      const makeRows = (length: number) =>
        Array.from({ length }, () => ({ id: count++, kind: 'abc'[random(3)] }));
      const rows = ko.observableArray(makeRows(random(40)));
      const source = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
      const pace = new Pace(random);
      const consumer = new Consumer(makeView(new SlowProvider(source, pace)), { size: 3 + random(10) });
      // Reads are collected and not awaited in the loop, because their answers may depend on later
      // steps.
      const reads: Promise<boolean>[] = [];
      // About half of the pauses wait for a timer; the others let the next change follow almost at
      // once. So changes reach the view both joined and apart.
      const pause = () => random(2) && new Promise((resolve) => setTimeout(resolve));
      const changes = [
        (place: number) => rows.splice(place, 0, ...makeRows(random(8))),
        (place: number) => rows.splice(place, random(8)),
        (place: number) => rows.splice(random(rows().length), 0, ...rows.splice(place, 2)),
        (place: number) => rows.splice(place, 1, ...rows.slice(place, place + 1).map((row) => ({ ...row }))),
        () => rows.reverse(),
        async (place: number) => {
          // Swaps two neighbours by two assignments. Between them the list holds next twice and
          // row not at all, and a pause may show that state to readers.
          const [row, next] = rows.slice(place, place + 2);
          if (!next) return;
          rows.splice(place, 1, next);
          await pause();
          rows.splice(place + 1, 1, row);
        },
        async () => {
          // The array is replaced by an empty one, not emptied, so kept still has its rows when it
          // is put back.
          const kept = rows();
          rows([]);
          await pause();
          rows(kept);
        },
        () => source.dispatchEvent(new DataProviderRefreshEvent()),
        () => reads.push(consumer.readNow()),
        () => reads.push(consumer.readNow()),
        () => pace.answer(),
        () => pace.answer(),
      ];
      for (let step = 0; step < 12; step++) {
        // The place may equal the length, which means behind the last row: inserts append there
        // and removals take nothing.
        await changes[random(changes.length)](random(rows().length + 1));
        await pause();
      }
      // The pace ends first, since reads that still wait for their answers could otherwise keep
      // the next line from finishing.
      pace.end();
      await Promise.all(reads);
      await whenReady();
      await consumer.comeToRest();
      const held = consumer.items.map(({ data }) => data);
      // Sections are reduced to their keys, the form that getGrouped returns, and the seed in the
      // message lets a failure be repeated.
      expect(
        held.map((row) => (row instanceof Section ? row.key : row)),
        `seed ${seed}`,
      ).toEqual(getExpected(rows(), held));
    }
  },
);
