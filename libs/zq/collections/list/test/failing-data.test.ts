/*
 * Runs a list view in the browser against data that fail or hang, and checks which rows, messages
 * and requests result. ShakyProvider throws on a request while isDown is set, whereas
 * StallingProvider holds its answers back until answerLate(). Typically a test flips such a
 * switch, causes a read by scrolling, filtering or changing rows, flips it back and compares the
 * keys in the list. The switch is read at the time of a request, so the order of flipping and
 * waiting decides what is tested.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import {
  DataProviderMutationEvent,
  DataProviderRefreshEvent,
  type FetchByOffsetParameters,
  type FetchListIterator,
  type FetchListParameters,
} from 'zqs/zqdataprovider';
import { DedupDataProvider } from 'zqs/zqdedupdataprovider';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { StallingProvider } from '../../../data/test/stalling-provider';
import { whenReady } from '../../../test/page';
import {
  catchErrors,
  getKeys,
  type ListElement,
  makeRows,
  type Row,
  showList,
  whenScrolled,
} from './list-page';

/** Reads its rows by a generator, which is over after a failure. */
class ShakyProvider extends ArrayDataProvider<unknown, Row> {
  isDown = false;
  /**
   * Failed requests count too, since the number goes up before the check. Tests set it to 0 after
   * the list has shown, to leave out the first load.
   */
  requests = 0;

  override fetchFirst(parameters: FetchListParameters<Row>) {
    return {
      [Symbol.asyncIterator]: () => this.#iterate(super.fetchFirst(parameters)[Symbol.asyncIterator]()),
    };
  }

  /**
   * Being async, this turns the throw of #request() into a rejected promise.
   */
  override async fetchByOffset(parameters: FetchByOffsetParameters<Row>) {
    this.#request();
    return super.fetchByOffset(parameters);
  }

  #request(): void {
    this.requests++;
    if (this.isDown) throw new Error('server down');
  }

  /**
   * Passes #request() before each block, so isDown can take effect in the middle of an iteration.
   * The throw ends the generator: a further next() answers done without a value and no longer
   * counts as a request. More rows after a failure therefore need a new iteration.
   */
  async *#iterate(iterator: FetchListIterator<unknown, Row>): FetchListIterator<unknown, Row> {
    for (;;) {
      this.#request();
      const { value, done } = await iterator.next();
      // The last value is returned, not yielded, so that it arrives together with done: true, as
      // it did from the inner iterator.
      if (done) return value;
      yield value;
    }
  }
}

it.each<[string, (list: ListElement, provider: StallingProvider<Row>) => unknown]>([
  ['a refresh', (_, provider) => provider.dispatchEvent(new DataProviderRefreshEvent())],
  [
    'the next block',
    (list) => {
      list.scrollTop = list.scrollHeight;
    },
  ],
  [
    'a look-up of changed rows',
    (_, provider) => {
      const detail = { update: { keys: new Set<unknown>([1]) } };
      provider.dispatchEvent(new DataProviderMutationEvent(detail));
    },
  ],
])('shows the rows of a new filter though %s hangs', async (_, hang) => {
  const provider = new StallingProvider(makeRows(50), { keyAttributes: 'id' });
  const view = new FilteringDataProviderView(provider);
  const list = await showList({ data: view, scrollPolicyOptions: { fetchSize: 20 } });
  provider.isStalled = true;
  hang(list, provider);
  // Waits until the request really hangs. If the switch went off earlier, the request would be
  // answered in time and nothing would be late.
  await vi.waitFor(() => expect(provider.stalledCount).toBe(1));
  provider.isStalled = false;
  view.setFilterCriterion({ op: '$ew', attribute: 'name', value: '7' });
  await whenReady();
  // The old answer now comes after that of the filter and must not replace its rows. Of the names
  // row 0 to row 49, five end in 7.
  provider.answerLate();
  await whenScrolled();
  expect(getKeys(list)).toEqual([7, 17, 27, 37, 47]);
});

it('asks once for a block that fails, and goes on behind the rows it has when the user scrolls there', async () => {
  const provider = new ShakyProvider(makeRows(50), { keyAttributes: 'id' });
  const error = catchErrors();
  const list = await showList({
    data: new DedupDataProvider(provider),
    scrollPolicyOptions: { fetchSize: 20 },
  });
  // What stands for the rows leaves a gap, so that the failure moves the list.
  const style = document.createElement('style');
  style.textContent = 'zq-list-view .zq-listview-load-more > ul { height: 100px }';
  document.body.append(style);
  provider.isDown = true;
  provider.requests = 0;
  list.scrollTop = list.scrollHeight;
  // Several rounds give the list, which the message has moved, the chance to ask again by itself.
  // One request and one error show that it doesn't.
  for (let i = 0; i < 5; i++) await whenScrolled();
  expect([provider.requests, error.mock.calls.length]).toEqual([1, 1]);
  expect(list.textContent).toContain('couldn’t be loaded');

  provider.isDown = false;
  // Going up by 50 pixels and down again is a new scroll by the user, which may ask once more. It
  // brings the second 20 rows behind the first 20.
  list.scrollTop -= 50;
  await whenScrolled();
  list.scrollTop = list.scrollHeight;
  await whenScrolled();
  expect(getKeys(list)).toEqual(makeRows(40).map(({ id }) => id));
  expect(list.textContent).not.toContain('couldn’t be loaded');
});

it('tries again when the user presses the message', async () => {
  const provider = new ShakyProvider(makeRows(50), { keyAttributes: 'id' });
  const error = catchErrors();
  provider.isDown = true;
  const list = await showList({ data: provider, scrollPolicyOptions: { fetchSize: 20 } });
  // The first load has failed already. Each pass then repairs the data, retries and fails at the
  // next block, which makes 1 + 2 = 3 errors, with 20 rows after the first retry and 40 after the
  // second.
  for (const count of [20, 40]) {
    provider.isDown = false;
    await userEvent.click(list.querySelector('button')!);
    await whenReady();
    expect(getKeys(list)).toEqual(makeRows(count).map(({ id }) => id));
    expect(document.activeElement?.textContent).toContain('row 0');
    provider.isDown = true;
    list.scrollTop = list.scrollHeight;
    await whenScrolled();
  }
  expect(error).toHaveBeenCalledTimes(3);
});

it('stays at its end when the user tries again there', async () => {
  const provider = new ShakyProvider(makeRows(50), { keyAttributes: 'id' });
  catchErrors();
  const list = await showList({ data: provider, scrollPolicyOptions: { fetchSize: 20 } });
  provider.isDown = true;
  list.scrollTop = list.scrollHeight;
  await whenScrolled();
  const { scrollTop } = list;
  provider.isDown = false;
  // Unlike userEvent.click(), this doesn't scroll the button into view, so a different scrollTop
  // would come from the list itself.
  list.querySelector('button')!.click();
  await whenReady();
  // Without the check for more than 0, a list that had never scrolled would pass too.
  expect([scrollTop > 0, list.scrollTop, getKeys(list).length]).toEqual([true, scrollTop, 40]);
});

it('says in sight that its rows are those of before, until it can read others', async () => {
  const provider = new ShakyProvider(makeRows(50), { keyAttributes: 'id' });
  const view = new FilteringDataProviderView(provider);
  catchErrors();
  const list = await showList({ data: view });
  list.scrollTop = 300;
  await whenScrolled();
  provider.isDown = true;
  view.setFilterCriterion({ op: '$ew', attribute: 'name', value: '7' });
  await whenReady();
  const button = list.querySelector('button')!;
  const { top, left } = button.getBoundingClientRect();
  // The point belongs to the button only if it lies in the viewport and nothing covers it, here
  // while the list is scrolled down.
  expect(document.elementFromPoint(left + 5, top + 5)).toBe(button);
  // The name of row 1 doesn't end in 7, so the rows shown are still those from before the filter.
  expect(getKeys(list)).toContain(1);
  provider.isDown = false;
  await userEvent.click(button);
  await whenReady();
  expect(getKeys(list)).toEqual([7, 17, 27, 37, 47]);
  expect(list.querySelector('button')).toBeNull();
});

it('reads all rows when it hears of one, though it couldn’t read any before', async () => {
  const rows = ko.observableArray<Row>(makeRows(3));
  const provider = new ShakyProvider(rows, { keyAttributes: 'id' });
  catchErrors();
  provider.isDown = true;
  const list = await showList({ data: provider });
  provider.isDown = false;
  // The provider reports one added row, but the list has no others to put it among, so it has to
  // read all four.
  rows.splice(1, 0, { id: 'new' });
  await whenReady();
  expect(getKeys(list)).toEqual([0, 'new', 1, 2]);
  expect(list.querySelector('button')).toBeNull();
});

it('says that there is nothing only until it reads again', async () => {
  const provider = new StallingProvider(makeRows(5), { keyAttributes: 'id' });
  const view = new FilteringDataProviderView(provider);
  view.setFilterCriterion({ op: '$eq', attribute: 'name', value: 'none' });
  const list = await showList({ data: view });
  expect(list.textContent).toContain('Nothing to show');
  provider.isStalled = true;
  view.setFilterCriterion({ op: '$eq', attribute: 'name', value: 'row 3' });
  await vi.waitFor(() => expect(list.textContent).toContain('Loading'));
  expect(list.textContent).not.toContain('Nothing to show');
  provider.answerLate();
  await whenReady();
  expect(getKeys(list)).toEqual([3]);
});

it('asks for no block when added rows have filled it', async () => {
  const rows = ko.observableArray(makeRows(50));
  const provider = new ShakyProvider(rows, { keyAttributes: 'id' });
  const list = await showList({ data: provider, scrollPolicyOptions: { fetchSize: 20, maxCount: 25 } });
  provider.requests = 0;
  // The 20 rows fetched and these 5 reach the maxCount of 25, so the end of the list has nothing
  // left to ask for.
  rows.unshift(...Array.from({ length: 5 }, (_, i) => ({ id: `new ${i}` })));
  await whenReady();
  list.scrollTop = list.scrollHeight;
  await whenScrolled();
  expect([getKeys(list).length, provider.requests]).toEqual([25, 0]);
  expect(list.querySelector('.zq-listview-load-more')).toBeNull();
});
