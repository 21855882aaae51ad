/*
 * Checks how a bar widget reads, shows and closes the children of opened nodes when answers come
 * late, fail or are overtaken by newer data. Rows, expanded keys, provider and widget are set up
 * anew before each test, which then changes the observables or calls `_openNode`. An answer can be
 * held back by a promise that the test settles itself, which fixes the order of events. Results
 * are judged by the options that the drawing component holds and, in places, by how often the root
 * provider was read.
 */
import ko from 'knockout';
import { beforeEach, expect, it, vi } from 'vitest';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { Components } from 'zqs/zqcomponentcore';
import { type FetchListIterable, readBlocks } from 'zqs/zqdataprovider';
import { AllKeySetImpl, type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import { bind, whenReady } from '../../../test/page';
import type { Bars, ZqTestBars } from './machine-bars';
import './machine-bars';

const HALL = { id: 'Hall', load: 1, children: [{ id: 'Press', load: 2 }] };
const YARD = { id: 'Yard', load: 3, children: [{ id: 'Crane', load: 4 }] };

const rows = ko.observableArray<object>();
const expanded = ko.observable<KeySet>(new KeySetImpl());
let data: ArrayTreeDataProvider<unknown, object>;
let widget: ZqTestBars;

/** The ids of all that is drawn, with those of children in brackets. */
const getDrawn = () => {
  // A row without a `bars` list gives its id alone, one with an empty list gives empty brackets,
  // so "Hall" and "Hall()" are different results.
  const describe = (bars: { id: string; bars?: never[] }[] = []): string =>
    bars.map(({ id, bars }) => (bars ? `${id}(${describe(bars)})` : id)).join(' ');
  return describe((widget._component as Bars).getOptions().bars as never[]);
};

/** Holds the next answer for the children of a node back, until the word comes. */
function holdChildren(key: string, word: Promise<void>): void {
  const children = data.getChildDataProvider(key)!;
  // Taken before the spy is set, so that the late reading reaches the real method and doesn't
  // count as a second call.
  const fetchFirst = children.fetchFirst.bind(children);
  // Only one reading is held. The next one for the same node goes straight through, so a newer
  // answer can overtake this one.
  vi.spyOn(children, 'fetchFirst').mockImplementationOnce((parameters) => {
    const blocks = async function* () {
      // A refused promise throws here, at the first step of the iteration, so the reading fails
      // before it gives any rows.
      await word;
      yield* readBlocks(fetchFirst(parameters));
    };
    return { [Symbol.asyncIterator]: blocks } as unknown as FetchListIterable<unknown, object>;
  });
}

function makeWord() {
  let give = () => {};
  let refuse = (_reason: Error) => {};
  // The promise runs this function at once, so both variables hold the real functions before they
  // are returned.
  const word = new Promise<void>((resolve, reject) => {
    give = resolve;
    refuse = reject;
  });
  return { word, give, refuse };
}

beforeEach(async () => {
  // A new array each time, since `push` and `pop` in the tests change the very array that the
  // observable holds.
  rows([HALL, YARD]);
  expanded(new KeySetImpl());
  data = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
  await bind('<zq-test-bars data="[[data]]" expanded="{{expanded}}"></zq-test-bars>', { data, expanded });
  const element = document.querySelector('zq-test-bars')!;
  widget = Components.__GetWidgetConstructor(element, 'zqTestBars')?.('instance') as ZqTestBars;
});

it('is ready when its children are there, which are all that is read for it', async () => {
  const fetchFirst = vi.spyOn(data, 'fetchFirst');
  const { word, give } = makeWord();
  holdChildren('Hall', word);
  // Not awaited, because the children can't arrive before `give` is called further down.
  widget._openNode('data', 'Hall');
  expect(expanded().has('Hall')).toBe(true);
  widget.refresh();
  await vi.waitFor(() => expect(widget._isRenderRequested).toBe(false));
  expect(widget._ready).toBe(false);
  give();
  await whenReady();
  expect(getDrawn()).toBe('Hall(Press) Yard');
  expect(fetchFirst).not.toHaveBeenCalled();
  // The page may mean other rows by it.
  expanded(new KeySetImpl(['Yard']));
  await whenReady();
  expect(getDrawn()).toBe('Hall Yard(Crane)');
  expect(fetchFirst).toHaveBeenCalledOnce();
});

it('stays open when all rows are read anew, before it is or after', async () => {
  const { word, give } = makeWord();
  expanded(new KeySetImpl(['Yard']));
  await whenReady();
  // Must follow the wait above, or the first reading of Yard would use up the held answer.
  holdChildren('Yard', word);
  rows.push({ id: 'Gate', load: 5 });
  await vi.waitFor(() => expect(data.getChildDataProvider('Yard')?.fetchFirst).toHaveBeenCalled());
  // The rows that are being read have passed it closed.
  await widget._openNode('data', 'Hall');
  give();
  await whenReady();
  expect(getDrawn()).toBe('Hall(Press) Yard(Crane) Gate');
  rows.pop();
  await whenReady();
  expect(getDrawn()).toBe('Hall(Press) Yard(Crane)');
});

it('shows data that never stand still, with one reading for all changes that wait', async () => {
  const fetchFirst = vi.spyOn(data, 'fetchFirst');
  const { word, give } = makeWord();
  expanded(new KeySetImpl(['Yard']));
  await whenReady();
  holdChildren('Yard', word);
  fetchFirst.mockClear();
  rows.push({ id: 'Gate', load: 5 });
  await vi.waitFor(() => expect(fetchFirst).toHaveBeenCalledOnce());
  for (const id of ['A', 'B', 'C']) rows.push({ id, load: 6 });
  // The first of these answers never comes, and yet the later ones show.
  await vi.waitFor(() => expect(getDrawn()).toBe('Hall Yard(Crane) Gate A B C'));
  // One reading for Gate, which hangs at Yard, and one for A, B and C together: 2, not 4.
  expect(fetchFirst).toHaveBeenCalledTimes(2);
  await whenReady();
  rows.pop();
  await whenReady();
  // The answer from the time of Gate arrives last, and must neither bring C back nor take A and B
  // away.
  give();
  await word;
  await whenReady();
  expect(getDrawn()).toBe('Hall Yard(Crane) Gate A B');
});

it('closes again when its children can’t be read, whatever else is drawn meanwhile', async () => {
  const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const { word, refuse } = makeWord();
  holdChildren('Hall', word);
  const opening = widget._openNode('data', 'Hall');
  widget.refresh();
  refuse(new Error('offline'));
  await opening;
  await whenReady();
  expect(error).toHaveBeenCalledOnce();
  expect(expanded().has('Hall')).toBe(false);
  // The failed answer was the only one held, so this second try reads the real children.
  await widget._openNode('data', 'Hall');
  await whenReady();
  expect(getDrawn()).toBe('Hall(Press) Yard');
});

it('stays open where the page wants it so, though what was read for the user before fails', async () => {
  vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const { word, refuse } = makeWord();
  holdChildren('Hall', word);
  const opening = widget._openNode('data', 'Hall');
  expanded(new KeySetImpl(['Hall', 'Yard']));
  // The page's own reading of Hall has to be drawn before the older one is refused, or the failure
  // wouldn't come late.
  await vi.waitFor(() => expect(getDrawn()).toBe('Hall(Press) Yard(Crane)'));
  refuse(new Error('offline'));
  await opening;
  await whenReady();
  expect([expanded().has('Hall'), getDrawn()]).toEqual([true, 'Hall(Press) Yard(Crane)']);
});

it('has no children where it lies below itself', async () => {
  const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const hall: { id: string; load: number; children: object[] } = { id: 'Hall', load: 1, children: [] };
  hall.children.push({ id: 'Press', load: 2, children: [hall] });
  expanded(new AllKeySetImpl());
  rows([hall]);
  await whenReady();
  expect(getDrawn()).toBe('Hall(Press(Hall()))');
  expect(error).toHaveBeenCalledWith(expect.stringContaining('below itself'), 'Hall');
});
