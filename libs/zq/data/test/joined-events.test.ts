/*
 * Checks how mutation events that fall in one synchronous stretch are joined. The helper applies a
 * change to an observable list of eight letters, waits until the joining listener has delivered,
 * then replays the joined events by position on a plain copy. That copy has to end up like the
 * real rows. The table gives the expected result as short strings, and the last test hands events
 * straight to joinEvents to see which ones stay apart.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import {
  type DataProviderMutationEvent,
  type DataProviderMutationEventDetail,
  DataProviderRefreshEvent,
  joinEvents,
  makeJoiningListener,
  type ProviderEvent,
} from 'zqs/zqdataprovider';
import ZqSet from 'zqs/zqset';

type Detail = DataProviderMutationEventDetail<string, { id: string }>;

const LETTERS = [...'abcdefgh'];

/** What joined events say, and the rows that whoever follows them by position has then. */
async function follow(change: (rows: ko.ObservableArray<{ id: string }>) => void) {
  const rows = ko.observableArray(LETTERS.map((id) => ({ id })));
  const provider = new ArrayDataProvider<string, { id: string }>(rows, { keyAttributes: 'id' });
  const events: Detail[] = [];
  const listener = makeJoiningListener<string, { id: string }>(({ detail }) => events.push(detail as Detail));
  provider.addEventListener('mutate', listener);
  change(rows);
  // Delivery is put off to a microtask, so nothing may have arrived yet; awaiting null lets it
  // run.
  expect(events).toEqual([]);
  await null;
  const followed = [...LETTERS];
  for (const { remove, add } of events) {
    const places = [...(remove?.indexes ?? [])];
    // Removal indexes count in the list as it was before the event, so the keys are compared
    // before any row is taken out.
    expect(places.map((place) => followed[place])).toEqual([...(remove?.keys ?? [])]);
    // Going from the highest place down keeps the lower places valid.
    for (const place of places.sort((a, b) => b - a)) followed.splice(place, 1);
    for (const [i, key] of [...(add?.keys ?? [])].entries())
      followed.splice(add?.indexes?.[i] as number, 0, key);
  }
  expect(followed).toEqual(rows().map(({ id }) => id));
  // Each event becomes removed|added|updated keys, so 'ab|bx|e' means a and b out, b and x in, e
  // updated.
  return events.map(({ remove, add, update }) =>
    [remove, add, update].map((part) => [...(part?.keys ?? [])].join('')).join('|'),
  );
}

it.each<[string, (rows: ko.ObservableArray<{ id: string }>) => void, string[]]>([
  ['moves a row', (rows) => rows.splice(5, 0, ...rows.splice(1, 1)), ['b|b|']],
  [
    'takes rows out one by one, and fills the list again',
    (rows) => {
      // Each place counts in what is left: 3 takes d, 1 takes b, 4 takes g, 0 takes a and 2 takes
      // f, hence dbgaf.
      const taken = [3, 1, 4, 0, 2].flatMap((place) => rows.splice(place, 1));
      for (const row of taken) rows.unshift(row);
    },
    ['dbgaf|dbgaf|'],
  ],
  [
    'moves two rows, one after the other',
    (rows) => {
      rows.push(...rows.splice(0, 1));
      rows.push(...rows.splice(0, 1));
    },
    ['ab|ab|'],
  ],
  [
    'changes other rows before it puts one in again',
    (rows) => {
      const [row] = rows.splice(1, 1);
      rows.push({ id: 'x' });
      rows.splice(3, 1, { id: 'e' });
      rows.shift();
      rows.splice(4, 0, row);
      rows.splice(4, 1, { id: 'b' });
    },
    ['ab|bx|e'],
  ],
  [
    'lets two rows change places by two assignments',
    (rows) => {
      // After the first assignment the list holds e twice and no b, a state that readers must not
      // be told of.
      const [first, second] = [rows()[1], rows()[4]];
      rows.splice(1, 1, second);
      rows.splice(4, 1, first);
    },
    ['be|eb|'],
  ],
])('tells readers as one change when a page %s', async (_, change, expected) => {
  expect(await follow(change)).toEqual(expected);
});

it('never joins over a refresh, or where a change would lose what it tells of its rows', () => {
  const mutation = (detail: object) => ({ type: 'mutate', detail }) as DataProviderMutationEvent;
  const [a, b] = ['a', 'b'].map((key) => ({ keys: new Set([key]) }));
  const separate: ProviderEvent[] = [
    mutation({ remove: a }),
    new DataProviderRefreshEvent(),
    mutation({ add: { ...a, indexes: [0] } }),
    mutation({ add: b }),
    mutation({ update: b }),
    mutation({ update: b }),
  ];
  const joined = joinEvents(separate);
  // Six events become five, as only the add of b and the first update of b are joined.
  expect(joined).toHaveLength(5);
  expect(joined.slice(0, 3)).toEqual(separate.slice(0, 3));
  expect(joined[3].detail).toMatchObject({
    add: { keys: new ZqSet(['b']) },
    update: { keys: new ZqSet(['b']) },
  });
});
