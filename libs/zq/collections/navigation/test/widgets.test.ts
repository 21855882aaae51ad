import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import $ from 'zqs/zqjquery';
import 'zqs/zqnavigationlist';
import 'zqs/zqpagingcontrol';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import 'zqs/zqtrain';
import { bind, whenReady } from '../../../test/page';

type WidgetSet = JQuery & Record<string, (...args: unknown[]) => unknown>;

const PLACES = `<ul aria-label="Places">
  <li id="map"><a href="#">Map</a></li>
  <li id="halls"><a href="#">Halls</a><ul><li id="press"><a href="#">Press</a></li></ul></li>
</ul>`;

it.each(['none', 'collapsible', 'sliding'])(
  'makes a navigation list of plain markup, and gives it back (%s)',
  async (drillMode) => {
    const main = await bind(PLACES);
    const list = $(main.firstElementChild!) as JQuery as WidgetSet;
    const events: unknown[] = [];
    list.zqNavigationList({
      drillMode,
      beforeSelect: (_: unknown, { item, key }: { item: JQuery; key: string }) =>
        events.push(item[0].id, key),
    });
    const root = (list.zqNavigationList('widget') as JQuery)[0];
    // The element with the role has the name.
    expect([root.getAttribute('aria-label'), list.attr('aria-label')]).toEqual(['Places', undefined]);
    await userEvent.click(document.getElementById('map')!);
    await whenReady();
    expect([events, list.zqNavigationList('option', 'selection')]).toEqual([['map', 'map'], 'map']);

    list.zqNavigationList('option', 'navigationLevel', 'page');
    expect(root.classList.contains('zq-navigationlist-page-level')).toBe(drillMode === 'none');

    list.zqNavigationList('destroy');
    expect([main.firstElementChild, list.attr('aria-label')]).toEqual([list[0], 'Places']);
    expect(main.querySelectorAll('[class], [role], [aria-current], [aria-selected]')).toHaveLength(0);
  },
);

it('gives the plain elements of a train and a paging control back', async () => {
  const main = await bind('<div></div><div></div>');
  const [train, paging] = [...main.children].map((element) => $(element) as JQuery as WidgetSet);
  const rows = new ArrayDataProvider([{ id: 1 }], { keyAttributes: 'id' });
  train.zqTrain({ steps: [{ id: 'a', label: 'A' }], selectedStep: 'a' });
  paging.zqPagingControl({ data: new PagingDataProviderView(rows) });
  await whenReady();
  expect(main.textContent).toContain('A');
  train.zqTrain('destroy');
  paging.zqPagingControl('destroy');
  expect(main.textContent).toBe('');
});
