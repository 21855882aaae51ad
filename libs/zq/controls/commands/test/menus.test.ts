/*
 * Browser tests for menus: opening and closing, keyboard and mouse, choices told to the page,
 * checked items, changing items, and use as a jQuery widget on a plain list. Most tests bind
 * markup through `bind`, drive it with real input and then look at three things: the number of
 * open popup layers, the focused element and the calls of a mock. The mock `act` is shared, so it
 * is cleared before each test. Several tests end with Escape or `destroy` so that nothing stays
 * open or bound.
 */
import ko from 'knockout';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqmenu';
import $ from 'zqs/zqjquery';
import 'zqs/zqmenuselectmany';
import { bind, setPreference, whenReady } from '../../../test/page';

/**
 * Returns the value of the option the event came from, so a test can ask with `toHaveReturnedWith`
 * which option was chosen, even when the listener sits on an outer menu.
 */
const act = vi.fn(({ target }: Event) => (target as HTMLElementTagNameMap['zq-option']).value);
beforeEach(() => void act.mockClear());

/**
 * Holds one item of each kind that the keys have to deal with: a plain one, a disabled one, a
 * separator and one with a submenu.
 */
const MENU = `<zq-menu-button label="Machine"><zq-menu slot="menu" on-zq-action="[[act]]">
  <zq-option value="open">Open</zq-option>
  <zq-option value="stop" disabled>Stop</zq-option>
  <zq-option>---</zq-option>
  <zq-option>Move<zq-menu><zq-option value="hall">Hall 1</zq-option></zq-menu></zq-option>
</zq-menu></zq-menu-button>`;

/**
 * The container may not exist yet when nothing has been opened, and that counts as 0 layers.
 */
function countLayers(): number {
  return document.getElementById('zq-popup-layers')?.childElementCount ?? 0;
}

it('is walked by keys past what is disabled, and tells the outer menu of a choice further in', async () => {
  const actAround = vi.fn();
  await bind(`<div on-zq-action="[[actAround]]">${MENU}</div>`, { act, actAround });
  const button = document.querySelector('button')!;
  button.focus();
  // Arrow down opens the menu, Escape closes it, and Enter opens it again, which works only if
  // Escape gave the focus back to the button.
  await userEvent.keyboard('{ArrowDown}{Escape}{Enter}');
  expect([document.activeElement?.textContent, button.ariaExpanded]).toEqual(['Open', 'true']);
  // From "Open" one arrow down has to land on "Move", past the disabled item and the separator.
  // The submenu is then entered, left and entered again before Enter picks "Hall 1".
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{ArrowLeft}{ArrowRight}{Enter}');
  expect(act).toHaveReturnedWith('hall');
  // The choice is made two menus deep, yet a listener around the whole button must hear of it
  // once, not once per menu.
  expect(actAround).toHaveBeenCalledOnce();
  expect([document.activeElement, button.ariaExpanded, countLayers()]).toEqual([button, 'false', 0]);
});

it('tells of a choice by the properties of the menu and of the option, too', async () => {
  const main = await bind(MENU, { act });
  const menu = main.querySelector('zq-menu')!;
  const actOnOption = vi.fn();
  // The same mock is now attached twice, by the markup and by the property, so one choice counts 2
  // calls on it and 1 on the option's own mock.
  Object.assign(menu, { onZqAction: act });
  Object.assign(menu.querySelector('zq-option')!, { onZqAction: actOnOption });
  main.querySelector('button')!.focus();
  // The first Enter opens the menu with the focus on its first item, and the second chooses that
  // item.
  await userEvent.keyboard('{Enter}{Enter}');
  // The page's own listener hears of it as well.
  expect([act.mock.calls.length, actOnOption.mock.calls.length]).toEqual([2, 1]);
});

it('closes on a press elsewhere and on its own button, and leaves the focus where the user put it', async () => {
  const main = await bind(`${MENU}<input><button><b>Text</b></button>`, { act });
  const [button, other] = main.getElementsByTagName('button');
  // Pairs of what is pressed and what must then have the focus. In the last pair the press lands
  // on the bold text, but the focus goes to the button around it.
  const ends = [
    [button, button],
    [main.querySelector('input')!, main.querySelector('input')!],
    [other.firstElementChild!, other],
  ];
  for (const [pressed, focused] of ends) {
    await userEvent.click(button);
    // Without this check, a menu that never opened would pass as one that closed.
    expect(countLayers()).toBe(1);
    await userEvent.click(pressed);
    expect([countLayers(), document.activeElement]).toEqual([0, focused]);
  }
});

it('keeps the focus where the keys put it, though that scrolls another item below the mouse', async () => {
  // Sixty items, numbered 0 to 59, make the menu long enough that going to the last one scrolls it
  // beneath a resting mouse.
  const options = Array.from({ length: 60 }, (_, i) => `<zq-option>${i}</zq-option>`).join('');
  const main = await bind(
    `<zq-menu-button label="Row"><zq-menu slot="menu">${options}</zq-menu></zq-menu-button>`,
  );
  await userEvent.click(main.querySelector('button')!);
  const items = document.querySelectorAll<HTMLElement>('.zq-menu-open a');
  await userEvent.hover(items[3]);
  expect(document.activeElement).toBe(items[3]);
  // The browser tells of the item under the mouse with a later frame.
  const told = new Promise((resolve) => window.addEventListener('mouseover', resolve, { once: true }));
  // The listener for `mouseover` is already in place here, as the key itself causes the scrolling
  // that leads to the event. Only after that event is it certain that the hover didn't take the
  // focus from item 59.
  await userEvent.keyboard('{End}');
  await told;
  expect(document.activeElement).toBe(items[59]);
  await userEvent.keyboard('{Escape}');
});

it('takes in items that come while it is open, and keeps the keyboard when one goes', async () => {
  const rows = ko.observableArray(['Open']);
  const main = await bind(
    `<zq-menu-button label="Machine"><zq-menu slot="menu" on-zq-action="[[act]]">
       <zq-bind-for-each data="[[rows]]"><template data-zq-as="row">
         <zq-option value="[[row.data]]"><zq-bind-text value="[[row.data]]"></zq-bind-text></zq-option>
       </template></zq-bind-for-each>
     </zq-menu></zq-menu-button>`,
    { act, rows },
  );
  await userEvent.click(main.querySelector('button')!);
  // The new row comes before the old one goes, so the menu is never without items. What remains is
  // "Stop".
  rows.push('Stop');
  rows.shift();
  await vi.waitFor(() => expect(document.querySelectorAll('[role="menuitem"]')).toHaveLength(1));
  // These keys reach the menu only if it kept the keyboard when the item "Open" was removed.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(act).toHaveReturnedWith('Stop');
});

it('goes with the page that holds it', async () => {
  const main = await bind(MENU, { act });
  await userEvent.click(main.querySelector('button')!);
  // The page's part goes without any closing call, so the open layer has to notice by itself that
  // its owner has left the document.
  main.remove();
  await vi.waitFor(() => expect(countLayers()).toBe(0));
});

it('opens for the context-menu gesture, and a refused opening leaves it closed', async () => {
  // Cancelling the event is how a page refuses an opening.
  const ask = vi.fn((event: Event) => event.preventDefault());
  await bind(
    `<zq-button label="Press"><zq-menu slot="contextMenu"><zq-option value="a">A</zq-option></zq-menu></zq-button>
     <zq-button label="No"><zq-menu slot="contextMenu" on-zq-before-open="[[ask]]"><zq-option>B</zq-option></zq-menu></zq-button>`,
    { ask },
  );
  const [button, refusing] = document.querySelectorAll('zq-button');
  await userEvent.click(refusing, { button: 'right' });
  // The one call shows that the gesture did arrive and that the refusal, not a missed click, kept
  // the layer count at 0.
  expect([ask.mock.calls.length, countLayers()]).toEqual([1, 0]);
  await userEvent.click(button, { button: 'right' });
  expect(countLayers()).toBe(1);
  await userEvent.keyboard('{Escape}');
  expect(countLayers()).toBe(0);
});

it('checks any number of items while it stays open, and shows what the page sets', async () => {
  const columns = ko.observable<unknown>(['state']);
  await bind(
    `<zq-menu-button label="Columns"><zq-menu slot="menu"><zq-menu-select-many value="{{columns}}">
       <zq-option value="name">Name</zq-option><zq-option value="state">State</zq-option>
     </zq-menu-select-many></zq-menu></zq-menu-button>`,
    { columns },
  );
  await userEvent.click(document.querySelector('button')!);
  const getChecked = () =>
    [...document.querySelectorAll('[aria-checked="true"]')].map(({ textContent }) => textContent);
  await vi.waitFor(() => expect(getChecked()).toEqual(['State']));
  // The first option is "Name". Its click adds to the selection and leaves "State" checked.
  await userEvent.click(document.querySelector('zq-option a')!);
  // The value comes in the order of the items, not of the choices: "state" was there first, yet
  // "name" precedes it.
  expect([columns(), getChecked()]).toEqual([
    ['name', 'state'],
    ['Name', 'State'],
  ]);
  // The opposite direction: the page writes the observable and the open menu has to drop its check
  // marks.
  columns([]);
  await vi.waitFor(() => expect(getChecked()).toEqual([]));
  await userEvent.keyboard('{Escape}');
});

it('can be read where the system gives the colours, also the checked item that has the focus', async () => {
  await setPreference('forced-colors', 'active');
  await bind(`<zq-menu-button label="Columns"><zq-menu slot="menu"><zq-menu-select-many value='["name"]'>
    <zq-option value="name">Name</zq-option></zq-menu-select-many></zq-menu></zq-menu-button>`);
  await userEvent.click(document.querySelector('button')!);
  const item = await vi.waitUntil(() => document.querySelector<HTMLElement>('[aria-checked="true"]'));
  // With a transition running, the computed colours would be values in between rather than the
  // final ones.
  item.style.transition = 'none';
  const getColors = () => {
    const { color, backgroundColor } = getComputedStyle(item);
    return [color, backgroundColor];
  };
  // The item may have the focus from the opening, so it is taken away first to get the colours
  // without it.
  item.blur();
  const colors = getColors();
  item.focus();
  // In forced colours the focus must not change the pair of text and background, since a change of
  // just one could make the text unreadable.
  expect(getColors()).toEqual(colors);
  await userEvent.keyboard('{Escape}');
});

it('leaves icons that a binding makes to the binding, in their place beside the text', async () => {
  const isNew = ko.observable(true);
  // The icon is written after the text, but its slot puts it before: the expected text is
  // "+Press".
  const icon = '<zq-bind-if test="[[isNew]]"><i slot="startIcon">+</i></zq-bind-if>';
  await bind(`<zq-option>Press${icon}</zq-option>`, { isNew });
  const option = document.querySelector('zq-option')!;
  const texts = [option.textContent];
  // Taking the icon away and bringing it back shows that the binding still governs its element
  // after the option has moved it into place. The text is read right after each change, without
  // waiting.
  for (const state of [false, true]) {
    isNew(state);
    texts.push(option.textContent);
  }
  expect(texts).toEqual(['+Press', 'Press', '+Press']);
});

it('closes a menu on a list by a second press on its button', async () => {
  document.body.innerHTML = '<button>Machine</button><ul id="menu"><li><a href="#">Open</a></li></ul>';
  // The widget methods aren't in the jQuery types, hence the cast to a record of plain functions.
  const [button, list] = [$('button'), $('ul')] as unknown as Record<string, (...args: unknown[]) => void>[];
  list.zqMenu();
  button.zqButton({ menu: '#menu' });
  const element = document.querySelector('button')!;
  await userEvent.click(element);
  expect([element.ariaExpanded, countLayers()]).toEqual(['true', 1]);
  await userEvent.click(element);
  expect([element.ariaExpanded, countLayers()]).toEqual(['false', 0]);
  // Both widgets were made by hand on the body, outside `bind`, so they are also taken down by
  // hand, the button before the list it refers to.
  button.zqButton('destroy');
  list.zqMenu('destroy');
});

it('closes by a second press on its button also when the page has bound both anew', async () => {
  const main = await bind(
    `<zq-menu-button>Machine<zq-menu slot="menu" data-bind="attr: { title: name }">
    <zq-option>Open</zq-option></zq-menu></zq-menu-button>`,
    { name: 'Press 4' },
  );
  // Cleaning and binding again sets up the same elements a second time. If a press were then
  // handled twice, the second click could close the menu and open it again, leaving 1 layer.
  ko.cleanNode(main);
  ko.applyBindings({ name: 'Press 5' }, main);
  await whenReady();
  const button = main.querySelector('button')!;
  await userEvent.click(button);
  expect(countLayers()).toBe(1);
  await userEvent.click(button);
  expect(countLayers()).toBe(0);
});

it('serves as a widget on a list, and tells which entry was chosen', async () => {
  const inner = '<ul><li><a href="#">Inner</a></li></ul>';
  // The inner list belongs to a disabled entry, so it serves to check that such a submenu stays
  // hidden while the outer menu is open.
  document.body.innerHTML = `<ul><li><a href="#">One</a></li><li class="zq-disabled"><a href="#">Two</a>${inner}</li></ul>`;
  const select = vi.fn((_event: unknown, { item }: { item: JQuery }) => item.text());
  const list = $('body > ul') as JQuery & { zqMenu(...args: unknown[]): JQuery };
  list.zqMenu({ select });
  // There is no event to pass on, hence `null`. With the focus set on the first item, the Enter
  // below chooses "One".
  list.zqMenu('open', null, { launcher: document.body, initialFocus: 'firstItem' });
  expect(document.querySelector('ul ul')!.checkVisibility()).toBe(false);
  await userEvent.keyboard('{Enter}');
  expect(select).toHaveReturnedWith('One');
  list.zqMenu('destroy');
});
