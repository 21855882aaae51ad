/*
 * Checks a navigation list laid out as a row of tabs, where tabs without room move into a menu
 * behind a button. The width arithmetic is tested on plain numbers; the rest renders tabs of fixed
 * width, so that a test can tell from the width of the place which tabs must be visible. Changes
 * of size are noticed some time later, hence the repeated looks with waitFor. Selection, focus and
 * separators have to stay right while tabs move between row and menu.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqnavigationlist';
import { bind, whenReady } from '../../../test/page';
import { countFitting, shareWidths } from '../navigation-list/label-widths';

describe('sharing a row', () => {
  // With 60 each, the label of 40 leaves 20 over, shared by width: 60 + 20 × 100 / 260 = 67.69 and
  // 60 + 20 × 160 / 260 = 72.31. With 100 each it leaves 60, and the longest gets 100 + 60 × 160 /
  // 260 = 136.92, while the label of 100 needs no more than it has.
  it.each([
    ['short labels keep their widths and leave room to longer ones', 60, [40, 67.69, 72.31]],
    ['a label just as wide as its share keeps it', 100, [40, 100, 136.92]],
  ])('%s', (_, fairWidth, expected) => {
    const widths = shareWidths([40, 100, 160], fairWidth);
    expect(widths.map((width) => Math.round(width * 100) / 100)).toEqual(expected);
  });

  // A row that lacks a mere 0.05 pixels still holds all three, so fractions from layout cost no
  // tab, but a whole missing pixel does. One tab always stays, even with room for none.
  it.each([
    [300, 3],
    [299.95, 3],
    [299, 2],
    [10, 1],
  ])('a row of %i pixels has room for %i of three', (room, count) => {
    expect(countFitting([100, 100, 100], room)).toBe(count);
  });
});

/** Tabs of 100 pixels each, and a button of 40 for the others. */
async function show(width: number, attributes = 'truncation="none"') {
  const rows = ko.observableArray(['A', 'B', 'C', 'D', 'E'].map((name, id) => ({ id, name })));
  const selection = ko.observable<number | null>(0);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  // Fixed widths make the results independent of fonts. The class is written twice to give that
  // rule more weight than the list's own styles.
  const main = await bind(
    `<style>
      main li > a { width: 100px; padding: 0 !important }
      main .zq-navigationlist-overflow-item.zq-navigationlist-overflow-item { width: 40px; padding: 0 }
    </style>
    <div id="place" style="width: ${width}px">
      <zq-navigation-list edge="top" ${attributes} data="[[data]]" selection="{{selection}}">
        <template slot="itemTemplate" data-zq-as="item">
          <a href="#"><zq-bind-text value="[[item.data.name]]"></zq-bind-text></a>
        </template>
      </zq-navigation-list>
    </div>`,
    { data, selection },
  );
  const list = main.querySelector('zq-navigation-list')!;
  const button = main.querySelector<HTMLElement>('.zq-navigationlist-overflow-item')!;
  // Leaves out separators and whatever is hidden, so "ABC" means that D and E are in the menu.
  const getShown = () =>
    [...list.querySelectorAll('li:not([role="separator"])')]
      .filter((item) => item.checkVisibility())
      .map((item) => item.textContent?.trim())
      .join('');
  const getMenu = () =>
    [...document.querySelectorAll('.zq-menu-open .zq-menu-item')].map((item) => item.textContent);
  return { list, rows, selection, button, getShown, getMenu };
}

it('puts tabs without room into a menu, and takes them back', async () => {
  // Five tabs need 500 pixels. Three and the button take 340 of the 350, and at 250 two and the
  // button take 240.
  const { rows, button, getShown } = await show(350);
  expect([getShown(), button.hidden]).toEqual(['ABC', false]);
  const place = document.getElementById('place')!;
  place.style.width = '250px';
  await vi.waitFor(() => expect(getShown()).toBe('AB'));
  place.style.width = '350px';
  await vi.waitFor(() => expect(getShown()).toBe('ABC'));
  // The remaining C, D and E need 300 pixels, so all fit and the button goes.
  rows.splice(0, 2);
  await vi.waitFor(() => expect([getShown(), button.hidden]).toEqual(['CDE', true]));
});

it('takes them back in a row that is only as wide as its tabs, too', async () => {
  const { list, getShown } = await show(500);
  const place = document.getElementById('place')!;
  // As in a window that gets narrow, and then wide again.
  place.style.cssText = 'display: flex; width: 250px';
  await vi.waitFor(() => expect(getShown()).toBe('AB'));
  // The row has shrunk to its content, two tabs and the button. Its own size therefore no longer
  // tells how much room there is, and it won't change when the place gets wider.
  await vi.waitFor(() => expect(list.clientWidth).toBe(240));
  place.style.width = '500px';
  // The resize of the window is what makes the list measure again, and it does so at once: the
  // next line doesn't wait.
  window.dispatchEvent(new Event('resize'));
  expect(getShown()).toBe('ABCDE');
});

it('fits once a hidden row is shown', async () => {
  // A row that isn't displayed has no width to measure, so fitting has to wait until it is shown.
  const { list, getShown } = await show(350, 'truncation="none" style="display: none"');
  list.style.display = '';
  await vi.waitFor(() => expect(getShown()).toBe('ABC'));
});

it('selects from the menu, whose button then looks selected', async () => {
  const { list, selection, button, getMenu } = await show(350);
  await userEvent.click(button);
  expect(getMenu()).toEqual(['D', 'E']);
  // Refuses only the first choice, D; the menu can then be opened again and E chosen.
  list.addEventListener('zqBeforeSelect', (event) => event.preventDefault(), { once: true });
  await userEvent.keyboard('{Enter}');
  expect(selection()).toBe(0);
  await userEvent.click(button);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect([selection(), button.getAttribute('aria-selected')]).toEqual([4, 'true']);
  await userEvent.click(button);
  expect(document.querySelector('.zq-menu-open [aria-current]')?.textContent).toBe('E');
  await userEvent.keyboard('{Escape}');
  // B is in the row, so the button must stop looking selected.
  selection(1);
  await whenReady();
  expect(button.getAttribute('aria-selected')).toBe('false');

  // Asking for an item that is in the menu opens the menu, as its entry has to exist to be
  // returned. The way back from entry to key must work as well.
  const entry = list.getNodeBySubId({ subId: 'zq-navigationlist-item', key: 3 })!;
  expect(getMenu()).toEqual(['D', 'E']);
  expect(list.getSubIdByNode(entry)).toEqual({ subId: 'zq-navigationlist-item', key: 3 });
  await userEvent.keyboard('{Escape}');
});

it.each([
  ['ltr', 'ArrowRight', 'ArrowLeft'],
  ['rtl', 'ArrowLeft', 'ArrowRight'],
])('goes where the arrows point, also to the menu (%s)', async (direction, forward, back) => {
  // Set on the whole page, and put back at the end, as other tests share the document.
  document.documentElement.dir = direction;
  const { button } = await show(350);
  const getFocused = () => document.activeElement?.textContent?.trim();
  await userEvent.tab();
  await userEvent.keyboard(`{${forward}}{${forward}}`);
  expect(getFocused()).toBe('C');
  await userEvent.keyboard(`{${forward}}`);
  // With Alt the arrow belongs to the browser, so the focus stays on the button.
  await userEvent.keyboard(`{Alt>}{${back}}{/Alt}`);
  expect(document.activeElement).toBe(button);
  await userEvent.keyboard(`{${back}}{${back}}`);
  expect(getFocused()).toBe('B');
  await userEvent.keyboard(`{End}{${forward}}{Home}`);
  expect(getFocused()).toBe('A');
  document.documentElement.dir = 'ltr';
});

it('can be entered by key after the tab that was current has left the row', async () => {
  const { button, list } = await show(600);
  await userEvent.tab();
  // Makes E the current tab and thereby the one that Tab would enter. At 250 pixels E is in the
  // menu, so another tab has to take over that part, or the row couldn't be reached by key.
  await userEvent.keyboard('{End}');
  await userEvent.tab();
  document.getElementById('place')!.style.width = '250px';
  await vi.waitFor(() => expect(button.hidden).toBe(false));
  await userEvent.tab({ shift: true });
  expect([list.contains(document.activeElement), document.activeElement?.textContent?.trim()]).toEqual([
    true,
    'A',
  ]);
});

it('takes the text of its menu from the page', async () => {
  const { list } = await show(350);
  list.setProperty('translations.overflowItemLabel', 'Other tabs');
  await whenReady();
  expect(list.querySelector('[aria-label="Other tabs"]')!.checkVisibility()).toBe(true);
});

it('separates the tabs, also after changes', async () => {
  const { list, rows } = await show(600);
  // Writes separators as "|", so that their places between the tabs show: none before the first or
  // after the last.
  const getRow = () =>
    [...list.querySelectorAll('li')].map((item) =>
      item.role === 'separator' ? '|' : item.textContent?.trim(),
    );
  expect(getRow().join('')).toBe('A|B|C|D|E');
  // Puts one tab in place of three, so separators that are no longer needed must go as well.
  rows.splice(0, 3, { id: 9, name: 'New' });
  await vi.waitFor(() => expect(getRow().join('')).toBe('New|D|E'));
  // At the side the list is no row any more, and has no separators.
  list.edge = 'start';
  await whenReady();
  expect(getRow().join('')).toBe('NewDE');
});
