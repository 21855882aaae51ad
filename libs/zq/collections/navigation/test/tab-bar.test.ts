import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqmenu';
import 'zqs/zqnavigationlist';
import { bind, whenReady } from '../../../test/page';
import { addFilter } from '../../test/collection-page';

const MENU =
  '<zq-menu slot="contextMenu"><zq-option data-zq-command="zq-tabbar-remove"></zq-option></zq-menu>';
const LIST_MENU = `<ul slot="contextMenu" data-bind="zqComponent: {component: 'zqMenu'}">
  <li data-zq-command="zq-tabbar-remove"><a href="#"></a></li></ul>`;
const BUTTON = '<button><zq-bind-text value="[[item.key]]"></zq-bind-text></button>';

const makeTabs = () =>
  new ArrayDataProvider<string, { id: string }>(
    ['A', 'B', 'C'].map((id) => ({ id })),
    { keyAttributes: 'id' },
  );

async function show(
  menu = MENU,
  label = '<a href="#"><zq-bind-text value="[[item.key]]"></zq-bind-text></a>',
) {
  const data = makeTabs();
  const selection = ko.observable('A');
  const main = await bind(
    `<zq-tab-bar data="[[data]]" selection="{{selection}}" dnd='{"reorder": {"items": "enabled"}}'>
      <template slot="itemTemplate" data-zq-as="item">
        <li :class="[[{ 'zq-removable': item.key !== 'A' }]]">${label}</li>
      </template>
      ${menu}
    </zq-tab-bar>`,
    { data, selection },
  );
  const bar = main.querySelector('zq-tab-bar')!;
  const getTab = (key: string) => bar.getNodeBySubId({ subId: 'zq-navigationlist-item', key }) as HTMLElement;
  const events: string[] = [];
  bar.addEventListener('zqBeforeDeselect', ({ detail }) =>
    events.push(`leave ${detail.fromKey}${detail.toKey}`),
  );
  bar.addEventListener('zqBeforeSelect', ({ detail }) => events.push(`select ${detail.key}`));
  bar.addEventListener('zqBeforeRemove', ({ detail }) => events.push(`may remove ${detail.key}`));
  bar.addEventListener('zqRemove', ({ detail }) => events.push(`remove ${detail.key}`));
  return { bar, selection, getTab, events };
}

it('asks before it leaves a tab', async () => {
  const { bar, selection, getTab, events } = await show();
  expect([bar.role, getTab('A').firstElementChild?.role]).toEqual(['tablist', 'tab']);
  expect(bar.classList.contains('zq-navigationlist-page-level')).toBe(true);
  await userEvent.click(getTab('B'));
  bar.addEventListener('zqBeforeDeselect', (event) => event.preventDefault());
  await userEvent.click(getTab('C'));
  expect(events).toEqual(['leave AB', 'select B', 'leave BC']);
  expect(selection()).toBe('B');
});

it('goes to the tab that people press after an entry for which all tabs come anew', async () => {
  const { bar, selection, getTab } = await show();
  const field = addFilter(bar, () => Object.assign(bar, { data: makeTabs() }));
  await userEvent.type(field, 'a');
  await userEvent.click(getTab('B').querySelector('a')!, { delay: 100 });
  expect(selection()).toBe('B');
});

it('lets people remove a tab by its icon, a key or the menu, if the page agrees', async () => {
  const { bar, selection, getTab, events } = await show();
  await userEvent.hover(getTab('B'));
  await userEvent.click(getTab('B').querySelector('.zq-navigationlist-remove-icon')!);
  expect(selection()).toBe('A');
  expect(events.splice(0)).toEqual(['may remove B', 'remove B']);

  await userEvent.click(getTab('A'));
  await userEvent.keyboard('{Delete}{ArrowRight}{Delete}');
  expect(events.splice(0)).toEqual(['may remove B', 'remove B']);
  // Somebody renames it.
  const name = document.createElement('input');
  getTab('B').append(name);
  await userEvent.type(name, 'ab{ArrowLeft}{Delete}');
  expect([events, name.value]).toEqual([[], 'a']);
  name.remove();

  bar.addEventListener('zqBeforeRemove', (event) => event.preventDefault());
  await userEvent.click(getTab('C'), { button: 'right' });
  const command = document.querySelector<HTMLElement>('.zq-menu-open zq-option')!;
  expect(command.textContent?.trim()).toBe('Remove');
  await userEvent.click(command);
  expect(events).toEqual(['may remove C']);
});

it('shows what the row of a tab says now: that people may remove it, or not choose it', async () => {
  const makeRows = (...states: string[]) => states.map((state, id) => ({ id, state }));
  const tabs = ko.observableArray(makeRows('zq-removable', 'zq-disabled'));
  const main = await bind(
    `<zq-tab-bar data="[[data]]"><template slot="itemTemplate" data-zq-as="item">
      <li :class="[[item.data.state]]"><a href="#"><zq-bind-text value="[[item.key]]"></zq-bind-text></a></li>
    </template></zq-tab-bar>`,
    { data: new ArrayDataProvider(tabs, { keyAttributes: 'id' }) },
  );
  const getMark = (tab: Element) => {
    if (tab.querySelector('[aria-disabled]')) return 'disabled';
    return tab.querySelector('.zq-navigationlist-remove-icon') ? 'removable' : 'none';
  };
  const getMarks = () => [...main.querySelectorAll('.zq-navigationlist-item-element')].map(getMark);
  expect(getMarks()).toEqual(['removable', 'disabled']);
  tabs(makeRows('', 'zq-removable'));
  await whenReady();
  expect(getMarks()).toEqual(['none', 'removable']);
  // Or an expression of the page, without news of the row.
  const [first, second] = main.querySelectorAll('.zq-navigationlist-item-element');
  first.classList.add('zq-disabled');
  second.classList.remove('zq-removable');
  await expect.poll(getMarks).toEqual(['disabled', 'none']);
});

it('removes a tab also by a menu on a plain list', async () => {
  const { getTab, events } = await show(LIST_MENU);
  await userEvent.click(getTab('B'), { button: 'right' });
  await userEvent.click(document.querySelector('.zq-menu-open [data-zq-command]')!);
  expect(events).toEqual(['may remove B', 'remove B']);
});

it.each([
  ['a link', undefined],
  ['a button', BUTTON],
])('lets people move any tab along the row that holds %s', async (_, label) => {
  const { bar, getTab } = await show(MENU, label);
  const moves: string[] = [];
  bar.addEventListener('zqReorder', ({ detail: { items, position, reference } }) =>
    moves.push(`${items[0].textContent?.trim()} ${position} ${reference.textContent?.trim()}`),
  );
  const positions = { sourcePosition: { x: 9, y: 10 }, targetPosition: { x: 3, y: 10 } };
  await userEvent.dragAndDrop(getTab('C'), getTab('A'), positions);
  expect(moves).toEqual(['C before A']);
});

it('selects the tab on which people press though the mouse slips, but none that they drag elsewhere', async () => {
  const { bar, selection, getTab } = await show(MENU, BUTTON);
  const positions = { sourcePosition: { x: 9, y: 10 }, targetPosition: { x: 3, y: 10 } };
  await userEvent.dragAndDrop(getTab('B'), getTab('B'), positions);
  await expect.poll(selection).toBe('B');
  const beside = document.createElement('button');
  beside.textContent = 'Beside';
  bar.after(beside);
  for (const place of [getTab('A'), beside]) {
    const end = new Promise((resolve) => bar.addEventListener('dragend', resolve, { once: true }));
    await userEvent.dragAndDrop(getTab('C'), place, positions);
    await end;
    expect(selection()).toBe('B');
  }
});
