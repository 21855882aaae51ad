/*
 * Tests how a list learns of rows that have come in since it was read. PagedRows reads pages
 * through the mocked read and gives the list a data provider; NewRows looks again at an interval
 * and offers what it finds above the known rows, which restart can then show. Each test begins
 * with one row read and the first look done, on a fake clock that moves when told to. A test that
 * needs the real list view goes back to real time.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DataProviderMutationEvent } from 'zqs/zqdataprovider';
import 'zqs/zqlistview';
import { NewRows } from '../components/lists/newRows';
import { PagedRows } from '../services/pagedRows';

interface Row {
  id: string;
  state?: string;
}

/**
 * The time between two looks. The fake clock is moved by it, so it must not be shorter than the
 * interval that NewRows uses.
 */
const INTERVAL = 30_000;
const read = vi.fn<(offset: number, size: number) => Promise<Row[]>>();
let rows: PagedRows<Row>;
let newRows: NewRows<Row>;

/** What the list shows. */
async function readList(): Promise<Row[]> {
  // Takes one step of the provider's iteration, as a list does for its first page. A failed read
  // rejects here.
  const { value } = await rows.dataSource.peek()!.fetchFirst({ size: 15 })[Symbol.asyncIterator]().next();
  return value.data;
}

beforeEach(async () => {
  // Has to come before start, so that the timer for the looks is made on the fake clock.
  vi.useFakeTimers();
  read.mockReset().mockImplementation(async () => [{ id: 'a' }]);
  rows = new PagedRows(read);
  newRows = new NewRows(rows);
  await readList();
  newRows.start();
  // Moving by 0 lets the look made at the start and its promises finish. Clearing the mock
  // afterwards keeps its answers but not its calls, so tests count their own reads.
  await vi.advanceTimersByTimeAsync(0);
  read.mockClear();
});

afterEach(() => {
  // Stopped while the fake clock that made the timer is still in place.
  newRows.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('tells of rows above those of the list, new or not, and shows them without asking again', async () => {
  const [known, others] = [[{ id: 'a' }], [{ id: 'read later' }]];
  // The additional row stands below the known one, so it belongs to a later part of the list and
  // is not offered.
  read.mockResolvedValue([...known, ...others]);
  await vi.advanceTimersByTimeAsync(INTERVAL);
  expect([read.mock.calls.length, newRows.found()]).toEqual([1, undefined]);

  read.mockResolvedValue([{ id: 'reopened' }, ...known, ...others]);
  await vi.advanceTimersByTimeAsync(INTERVAL);
  expect(newRows.found()?.[0].id).toBe('reopened');
  // A look offers rows but leaves those of the list alone until restart is called.
  expect(rows.first?.map(({ id }) => id)).toEqual(['a']);

  // The rows found serve as the first page, so the reads stay at the two looks. Restarting also
  // takes the offer back.
  rows.restart(newRows.found());
  expect((await readList()).map(({ id }) => id)).toEqual(['reopened', 'a', 'read later']);
  expect([read.mock.calls.length, newRows.found()]).toEqual([2, undefined]);
});

it('shows what has changed in the rows that are there, also far down', async () => {
  const all = Array.from({ length: 40 }, (_, i) => ({ id: `${i}`, state: 'NEW' }));
  read.mockImplementation(async (offset, size) => all.slice(offset, offset + size));
  rows.restart();
  const list = rows.dataSource.peek()!;
  // Two steps load the rows far enough down to hold numbers 10 to 27, which change below.
  const iterator = list.fetchFirst({ size: 15 })[Symbol.asyncIterator]();
  await iterator.next();
  await iterator.next();
  const changed: string[] = [];
  list.addEventListener('mutate', (event) => {
    // Just updates may be reported. Rows added or removed would move the list under the user.
    const { update, ...others } = (event as DataProviderMutationEvent<string, Row>).detail;
    expect(others).toEqual({});
    changed.push(...(update?.data ?? []).map(({ id, state }) => `${id} ${state}`));
  });
  // While the phone slept, more has changed than one page holds. That comes first now.
  const closed = all.slice(10, 28).map((row) => ({ ...row, state: 'CLOSED' }));
  const others = all.filter(({ id }) => closed.every((row) => row.id !== id));
  // Refilled in place, because the mock slices this very array. The 18 closed rows now stand
  // before the 22 others.
  all.splice(0, all.length, ...closed, ...others);
  await vi.advanceTimersByTimeAsync(INTERVAL);
  expect(changed).toEqual(closed.map(({ id }) => `${id} CLOSED`));
  expect(newRows.found()).toBeUndefined();
});

it('keeps its rows until the newest have come, but not for another search', async () => {
  const list = rows.dataSource.peek();
  read.mockRejectedValueOnce({ status: 0 });
  // A failed renewal sets the message but keeps the provider, so the list goes on showing what it
  // has.
  await rows.renew();
  expect(rows.errorMessage()).not.toBe('');
  expect([rows.dataSource.peek(), rows.hasNothing()]).toEqual([list, false]);

  let answer!: (found: Row[]) => void;
  // Holds the first renewal open while a second one overtakes it. The older answer comes last and
  // has to be dropped, or "old" would replace "new".
  read.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const late = rows.renew();
  read.mockResolvedValueOnce([{ id: 'new' }]);
  await rows.renew();
  answer([{ id: 'old' }]);
  await late;
  expect([await readList(), rows.errorMessage()]).toEqual([[{ id: 'new' }], '']);

  read.mockRejectedValueOnce({ status: 0 });
  // A restart stands for another search, so the old rows are gone and the failure reaches whoever
  // reads the list.
  rows.restart();
  await expect(readList()).rejects.toEqual({ status: 0 });
  expect(rows.hasNothing()).toBe(true);
});

it('looks at its rows again after newer ones could not be read, and takes back that the server is away', async () => {
  read.mockRejectedValueOnce({ status: 0 });
  await rows.renew();
  read.mockResolvedValue([{ id: 'new' }, { id: 'a' }]);
  // One look does both: it clears the message, as the server has answered, and finds the new row
  // above the known one.
  await vi.advanceTimersByTimeAsync(INTERVAL);
  expect([rows.errorMessage(), newRows.found()?.[0].id]).toEqual(['', 'new']);
});

it('asks only for the page that was lost when somebody tries again, and says so only where it would stand', async () => {
  // The list view draws and scrolls in real time.
  vi.useRealTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const all = Array.from({ length: 60 }, (_, i) => ({ id: `${i}` }));
  // Requests that reach beyond row 30 fail, so the list fills at first and then loses a page.
  read.mockImplementation(async (offset, size) => {
    if (offset + size > 30) throw { status: 0 };
    return all.slice(offset, offset + size);
  });
  rows.restart();
  const list = document.createElement('zq-list-view');
  list.setAttribute('data-zq-binding-provider', 'none');
  list.style.cssText = 'display: block; height: 100px; overflow: auto';
  Object.assign(list, {
    data: rows.dataSource.peek(),
    scrollPolicy: 'loadMoreOnScroll',
    scrollPolicyOptions: { fetchSize: 15 },
  });
  document.body.append(list);
  const findNotice = () => list.querySelector<HTMLElement>('.zq-failure-notice');
  // Scrolls down at each try, since every page that arrives makes the list longer, until the
  // notice of the failure stands in it.
  const notice = await vi.waitUntil(() => {
    list.scrollTop = list.scrollHeight;
    return findNotice();
  });
  read.mockClear();
  // The second try fails as well, which shows as a notice that is another element. Offset 29 with
  // size 16 reaches beyond row 30; had the list been read from its beginning, other pairs would be
  // in the set.
  notice.click();
  await vi.waitUntil(() => findNotice() && findNotice() !== notice);
  // A late scroll asks for it once more.
  expect([new Set(read.mock.calls.map(String)), rows.errorMessage()]).toEqual([new Set(['29,16']), '']);
  list.remove();
});

it('says nothing of a look that fails, nor of one that another search has overtaken', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  read.mockRejectedValueOnce({ status: 500 });
  await vi.advanceTimersByTimeAsync(INTERVAL);
  expect(rows.errorMessage()).toBe('');

  let answer!: (found: Row[]) => void;
  read.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await vi.advanceTimersByTimeAsync(INTERVAL);
  // The restart comes while the look is still waiting, so its answer belongs to the former search
  // and must not be offered.
  rows.restart();
  await readList();
  answer([{ id: 'new' }]);
  await vi.advanceTimersByTimeAsync(0);
  expect(newRows.found()).toBeUndefined();
});

it.each([
  [
    'the phone sleeps',
    (isQuiet: boolean) => {
      // The property is faked before the event is sent, so that a listener which reads it finds
      // the new state.
      vi.spyOn(document, 'hidden', 'get').mockReturnValue(isQuiet);
      document.dispatchEvent(new Event('visibilitychange'));
    },
  ],
  [
    'there is no connection',
    (isQuiet: boolean) => {
      vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(!isQuiet);
      dispatchEvent(new Event(isQuiet ? 'offline' : 'online'));
    },
  ],
])('is quiet while %s, and looks at once when that is over', async (_, setQuiet) => {
  setQuiet(true);
  await vi.advanceTimersByTimeAsync(5 * INTERVAL);
  expect(read).not.toHaveBeenCalled();
  setQuiet(false);
  // No time passes here, so the read comes from the end of the quiet spell and not from the
  // interval. After stop, five more intervals must add none.
  await vi.advanceTimersByTimeAsync(0);
  expect(read).toHaveBeenCalledOnce();

  newRows.stop();
  await vi.advanceTimersByTimeAsync(5 * INTERVAL);
  expect(read).toHaveBeenCalledOnce();
});
