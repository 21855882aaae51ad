import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayPagingDataSource } from 'zqs/zqarraypagingdatasource';
import { ArrayTableDataSource } from 'zqs/zqarraytabledatasource';
import 'zqs/zqbindings';
import { CollectionPagingDataSource } from 'zqs/zqcollectionpagingdatasource';
import 'zqs/zqlistview';
import { Collection } from 'zqs/zqmodel';
import type { PagingControlProps } from 'zqs/zqpagingcontrol';
import 'zqs/zqpagingcontrol';
import { PagingDataGridDataSource } from 'zqs/zqpagingdatagriddatasource';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import type { PagingModel } from 'zqs/zqpagingmodel';
import { PagingTableDataSource } from 'zqs/zqpagingtabledatasource';
import { bind, whenReady } from '../../../test/page';
import { getPageLinks } from '../paging/page-numbers';

it.each([
  [1, 4, 6, '1 2 3 4'],
  [1, 20, 6, '1 2 3 4 5 gap 20'],
  [10, 20, 6, '1 gap 8 9 10 11 gap 20'],
  [20, 20, 6, '1 gap 16 17 18 19 20'],
  [10, 20, 3, '9 10 11'],
  [20, 20, 1, '20'],
])('on page %d of %d there are %d links: %s', (current, last, limit, expected) => {
  expect(getPageLinks(current, last, limit).join(' ')).toBe(expected);
});

const makeRows = (count: number) => Array.from({ length: count }, (_, id) => ({ id }));
const SOURCES = {
  'a data provider': (rows: { id: number }[]) =>
    new PagingDataProviderView(new ArrayDataProvider(ko.observableArray(rows), { keyAttributes: 'id' })),
  'an older data source': (rows: { id: number }[]) =>
    new PagingTableDataSource(new ArrayTableDataSource(rows)),
  'an older grid source': (rows: { id: number }[]) =>
    new PagingDataGridDataSource(new ArrayDataGridDataSource(rows)),
  'an older source with a window': (rows: { id: number }[]) => new ArrayPagingDataSource(rows),
  'a collection': (rows: { id: number }[]) => new CollectionPagingDataSource(new Collection(rows)),
};

async function show(data: PagingModel, props: Partial<PagingControlProps> = {}) {
  const options = ko.observable(data);
  await bind(
    `<zq-paging-control id="pc1" data="[[data]]" mode="[[mode]]" page-size="10" load-more-options="[[loadMoreOptions]]">
     </zq-paging-control>`,
    { data: options, mode: 'page', loadMoreOptions: {}, ...props },
  );
  const control = [...document.querySelectorAll('zq-paging-control')].at(-1)!;
  const find = (selector: string) => control.querySelector<HTMLElement>(`.zq-pagingcontrol-${selector}`);
  return { control, find, options };
}

it('takes its options from attributes of their own', async () => {
  const main = await bind(
    '<zq-paging-control page-options.orientation="vertical" load-more-options.max-count="20"></zq-paging-control>',
  );
  const { pageOptions, loadMoreOptions } = main.querySelector('zq-paging-control')!;
  expect([pageOptions, loadMoreOptions]).toEqual([{ orientation: 'vertical' }, { maxCount: 20 }]);
});

it('says in whole words that a page is not there', async () => {
  const { control } = await show(SOURCES['a data provider'](makeRows(95)));
  await userEvent.fill(control.querySelector('input')!, '9999');
  await userEvent.keyboard('{Enter}');
  const getLines = () => {
    const text = document.createRange();
    text.selectNodeContents(control.querySelector('.zq-message-detail')!);
    return text.getClientRects().length;
  };
  await vi.waitFor(() => expect(getLines()).toBe(1));
});

describe.each(Object.entries(SOURCES))('over %s', (_, makeSource) => {
  it('turns pages by links, arrows and number, and refuses those that are not there', async () => {
    const data = makeSource(makeRows(95));
    const { control, find } = await show(data);
    expect([data.getPage(), data.getEndItemIndex()]).toEqual([0, 9]);
    await expect(control.previousPage()).rejects.toThrow();

    await userEvent.click(control.querySelector('[aria-label="Page 5"]')!);
    await whenReady();
    expect(data.getPage()).toBe(4);
    expect(find('nav-input-summary')!.textContent).toBe('(41–50 / 95)');
    expect(document.getElementById('pc1_acc_page_label')!.textContent).toBe('Page 5');

    await userEvent.click(control.querySelector('[aria-label="Next page"]')!);
    await whenReady();
    const input = control.querySelector('input')!;
    expect(input.value).toBe('6');
    await userEvent.fill(input, '10');
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect(data.getPage()).toBe(9);

    await expect(control.nextPage()).rejects.toThrow();
    await expect(control.page(-1)).rejects.toThrow();
    expect(data.getPage()).toBe(9);
  });

  it('begins on the page that the application has asked for already', async () => {
    const data = makeSource(makeRows(95));
    data.setPage(4, { pageSize: 10 });
    await show(data);
    expect([data.getPage(), data.getStartItemIndex(), data.getEndItemIndex()]).toEqual([4, 40, 49]);
  });

  it('says on which page it is, whoever has turned it', async () => {
    const data = makeSource(makeRows(95));
    await show(data);
    await data.setPage(2);
    await whenReady();
    expect(document.getElementById('pc1_acc_page_label')!.textContent).toBe('Page 3');
  });

  it('loads more rows until all are there, or as many as may be', async () => {
    const data = makeSource(makeRows(25));
    const { find } = await show(data, { mode: 'loadMore' });
    for (const end of [19, 24]) {
      await userEvent.click(find('loadmore-link')!);
      await whenReady();
      expect([data.getStartItemIndex(), data.getEndItemIndex()]).toEqual([0, end]);
    }
    expect(find('loadmore')!.hidden).toBe(true);

    const limitedData = makeSource(makeRows(25));
    const limited = await show(limitedData, { mode: 'loadMore', loadMoreOptions: { maxCount: 15 } });
    await userEvent.click(limited.find('loadmore-link')!);
    await whenReady();
    expect(limitedData.getEndItemIndex()).toBe(14);
    expect(limited.find('loadmore')!.textContent).toBe('No more than 15 rows are shown.');
  });
});

it('shows the number of its page again after a move that fails', async () => {
  const rows = new ArrayDataProvider(makeRows(50), { keyAttributes: 'id' });
  const { control } = await show(new PagingDataProviderView(rows));
  vi.spyOn(rows, 'fetchByOffset').mockRejectedValue(new Error('no connection'));
  const input = control.querySelector('input')!;
  await userEvent.fill(input, '3');
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(input.value).toBe('1'));
});

it('lets go of the data that it showed before', async () => {
  const [first, second] = [makeRows(50), makeRows(20)].map(SOURCES['a data provider']);
  const { control, options } = await show(first);
  await control.page(2);
  options(second);
  await whenReady();
  expect([first.getPage(), second.getPage()]).toEqual([2, 0]);
  expect(control.querySelectorAll('.zq-pagingcontrol-nav-page')).toHaveLength(2);
});

it('shows a single page when all rows are gone', async () => {
  const rows = ko.observableArray(makeRows(50));
  const { control } = await show(
    new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' })),
  );
  await control.page(3);
  rows([]);
  await whenReady();
  expect(control.querySelectorAll('.zq-pagingcontrol-nav-page')).toHaveLength(1);
  rows(makeRows(12));
  await whenReady();
  expect(control.querySelector('.zq-pagingcontrol-nav-input-summary')!.textContent).toBe('(11–12 / 12)');
});

it('takes texts from the page', async () => {
  const data = SOURCES['a data provider'](makeRows(25));
  const { control } = await show(data);
  control.setProperty('translations.labelNavInputPage', 'Sheet');
  await whenReady();
  expect(control.querySelector('.zq-pagingcontrol-nav-label')!.textContent).toBe('Sheet');
});

it('ends its busy states once when it leaves the page during a move', async () => {
  const data = SOURCES['a data provider'](makeRows(25));
  const { control } = await show(data);
  const move = control.page(1);
  control.remove();
  await whenReady();
  await expect(move).resolves.toBe(null);
});

it('shows the last page when the one it was on is gone', async () => {
  const source = new ArrayTableDataSource(makeRows(21));
  const data = new PagingTableDataSource(source);
  const { control } = await show(data);
  await control.page(2);
  await source.remove({ id: 20 });
  await whenReady();
  expect(data.getPage()).toBe(1);
});

it('fills up a later page of an older data source when one of its rows goes', async () => {
  const source = new ArrayTableDataSource(makeRows(40));
  const data = new PagingTableDataSource(source);
  await bind(
    `<zq-list-view data="[[data]]">
       <template slot="itemTemplate"><zq-bind-text value="[[$current.data.id]]"></zq-bind-text></template>
     </zq-list-view>
     <zq-paging-control data="[[data]]" page-size="5"></zq-paging-control>`,
    { data },
  );
  await document.querySelector('zq-paging-control')!.page(2);
  await whenReady();
  await source.remove({ id: 12 });
  await whenReady();
  const rows = [...document.querySelectorAll('.zq-listview-item')].map((row) => row.textContent);
  expect(rows).toEqual(['10', '11', '13', '14', '15']);
});

it('reaches the last row by "load more" when one of the others goes', async () => {
  const source = new ArrayTableDataSource(makeRows(11));
  await bind(
    `<zq-list-view data="[[data]]">
       <template slot="itemTemplate"><zq-bind-text value="[[$current.data.id]]"></zq-bind-text></template>
     </zq-list-view>
     <zq-paging-control data="[[data]]" mode="loadMore" page-size="10"></zq-paging-control>`,
    { data: new PagingTableDataSource(source) },
  );
  const getRows = () => [...document.querySelectorAll('.zq-listview-item')].map((row) => row.textContent);
  await vi.waitFor(() => expect(getRows()).toHaveLength(10));
  await source.remove({ id: 3 });
  await vi.waitFor(() => expect(getRows().join('')).toBe('012456789' + '10'));
});

it('adds the rows of an older data source to those that a list shows', async () => {
  const data = new PagingTableDataSource(new ArrayTableDataSource(makeRows(25)));
  await bind(
    `<zq-list-view data="[[data]]">
       <template slot="itemTemplate"><zq-bind-text value="[[$current.data.id]]"></zq-bind-text></template>
     </zq-list-view>
     <zq-paging-control data="[[data]]" mode="loadMore" page-size="10"></zq-paging-control>`,
    { data },
  );
  await userEvent.click(document.querySelector('.zq-pagingcontrol-loadmore-link')!);
  await whenReady();
  expect(document.querySelectorAll('.zq-listview-item')).toHaveLength(20);
});
