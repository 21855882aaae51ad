/*
 * Checks how collections that load more as the page itself scrolls behave while they are hidden.
 * Each test binds a collection next to a tall second tab, swaps the two by their hidden attribute,
 * and scrolls or changes the data in between. The number of rows or the page's scroll position
 * then tells what the collection did.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqlistview';
import 'zqs/zqstreamlist';
import 'zqs/zqtable';
import 'zqs/zqwaterfalllayout';
import { bind } from '../../test/page';
import { whenScrolled } from './collection-page';

const toData = (firstId: number) => {
  const rows = Array.from({ length: 300 }, (_, i) => ({ id: firstId + i }));
  return new ArrayDataProvider<unknown, { id: number }>(rows, { keyAttributes: 'id' });
};

/** Two tabs in a page that scrolls, of which the second one has something else. */
async function showTabs(name: string) {
  const data = ko.observable(toData(0));
  const attributes = 'scroll-policy="loadMoreOnScroll" scroll-policy-options.scroller="html"';
  const main = await bind(
    `<div><${name} data="[[data]]" ${attributes} style="height: auto; overflow: visible"
        ${name === 'zq-table' ? `columns='[{ "field": "id" }]'` : ''}>
      ${name === 'zq-table' ? '' : '<template slot="itemTemplate"><p style="height: 40px">Row</p></template>'}
    </${name}></div><div hidden style="height: 5000px"></div>`,
    { data },
  );
  // Turning flips both tabs, so just one shows at a time and a second call brings the collection
  // back.
  const turnPage = async () => {
    for (const tab of main.children as Iterable<HTMLElement>) tab.hidden = !tab.hidden;
    await whenScrolled();
    await whenScrolled();
  };
  const count = () => main.querySelectorAll('p, td').length;
  return { data, turnPage, count };
}

it.each(['zq-list-view', 'zq-table', 'zq-stream-list', 'zq-waterfall-layout'])(
  '%s reads nothing while it is hidden in a page that scrolls',
  async (name) => {
    const { turnPage, count } = await showTabs(name);
    const before = count();
    await turnPage();
    // The other tab is 5000 pixels high, so the page really scrolls while the collection is out of
    // sight.
    for (const top of [1000, 2000, 3000]) {
      document.documentElement.scrollTop = top;
      await whenScrolled();
    }
    expect([before > 0, count()]).toEqual([true, before]);
  },
);

it.each(['zq-stream-list', 'zq-waterfall-layout'])(
  '%s opens at its top when it has got other data while it was hidden',
  async (name) => {
    const { data, turnPage } = await showTabs(name);
    document.documentElement.scrollTop = 200;
    await whenScrolled();
    await turnPage();
    // The ids are the same but the provider is new, so the old place at 200 pixels must not
    // outlive the change.
    data(toData(0));
    await whenScrolled();
    await turnPage();
    expect(document.documentElement.scrollTop).toBe(0);
  },
);
