/** Has a page of its own because it registers a menu that stands in for that of a higher layer. */
import ko from 'knockout';
import { beforeEach, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  CustomElementBridge,
  type MenuOpenOptions,
  type OptionFlags,
} from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import 'zqs/theme/brevin.css';
import { whenReady } from '../../test/page';

/**
 * Shared by all test menus and emptied before each test, so its calls show whether a menu was
 * opened, and with what.
 */
const open = vi.fn<(event: Event, options: MenuOpenOptions) => void>();

class TestMenu extends BaseComponent {
  open(event: Event, options: MenuOpenOptions) {
    // This is the mock above, not the method itself, which would need `this`. The show() after it
    // lets tests tell by visibility which of several menus was opened.
    open(event, options);
    this.element.show();
  }
}
__registerWidget('zq.zqMenu', BaseComponent, TestMenu);

class Tile extends BaseComponent {
  /**
   * Only declared, so that no field initialiser can overwrite the array that _ComponentCreate
   * assigns.
   */
  declare changes: string[];

  override _ComponentCreate() {
    super._ComponentCreate();
    this.changes = [];
  }

  /** As most components do, it counts on its parts. */
  override _setOption(name: string, value: unknown, flags?: OptionFlags) {
    // The array exists only from _ComponentCreate on. An option set before that, such as a context
    // menu found too early, would throw here and fail the test.
    this.changes.push(name);
    return super._setOption(name, value, flags);
  }
}
__registerWidget('zq.zqTestTile', BaseComponent, Tile);

function createMenu(id: string): Element {
  const element = $(`<ul id="${id}" hidden style="display: none"></ul>`).appendTo(document.body);
  (element as unknown as { zqMenu(): void }).zqMenu();
  return element[0];
}

/**
 * The tile is attached to the document before the widget is created, and the instance is then read
 * from the element's data under "zq-" and the widget name.
 */
function createTile(options: ComponentOptions = {}, markup = '<div>'): Tile {
  const element = $(markup).appendTo(document.body);
  (element as unknown as { zqTestTile(options: object): void }).zqTestTile(options);
  return element.data('zq-zqTestTile');
}

/** Asks for the menu by right click. Answers whether the browser's own menu shows. */
function rightClick({ element }: Tile): boolean {
  // dispatchEvent returns false when a listener has prevented the default action, which requires a
  // cancelable event. So false means that the component took over the gesture, and true that it
  // left it alone.
  return element[0].dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
}

beforeEach(() => {
  // Several tests reuse the id "m1", which must lead to the menu of the current test.
  document.body.replaceChildren();
  open.mockReset();
});

it('opens the menu that the attribute or the option names', () => {
  const menu = createMenu('m1');
  const tile = createTile({}, '<div contextmenu="m1">');
  expect(tile.option('contextMenu')).toBe(menu);
  expect(rightClick(tile)).toBe(false);
  const [event, options] = open.mock.lastCall!;
  expect(options).toEqual({
    launcher: tile.element,
    initialFocus: 'menu',
    position: { my: 'start top', at: 'start bottom', of: event, collision: 'flipfit' },
  });

  // An explicit null wins over the attribute. An attribute that names no existing element gives
  // null as well, while a string option is read as a selector.
  expect(createTile({ contextMenu: null }, '<div contextmenu="m1">').option('contextMenu')).toBeNull();
  expect(createTile({}, '<div contextmenu="absent">').option('contextMenu')).toBeNull();
  expect(createTile({ contextMenu: '#m1' })._GetContextMenu()).toBe(menu);
});

it('asks a function for the menu, and does without one where that fails', () => {
  const menu = createMenu('m1');
  expect(rightClick(createTile({ contextMenu: () => menu }))).toBe(false);
  const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const failing = () => {
    throw new Error('There is none');
  };
  // The exception must not escape from the event handling. It is logged once, and the right click
  // is left to the browser.
  expect(rightClick(createTile({ contextMenu: failing }))).toBe(true);
  expect(log).toHaveBeenCalledOnce();
});

it('opens below its launcher for the keyboard, where the component says nothing else', () => {
  createMenu('m1');
  const tile = createTile({ contextMenu: '#m1' });
  const launcher = document.body;
  // Passes on only a launcher and one part of the position, so that the rest must be filled in
  // from the defaults.
  vi.spyOn(tile, '_NotifyContextMenuGesture').mockImplementation((_menu, event, gesture) =>
    tile._OpenContextMenu(event, gesture, { launcher, position: { at: 'center' } }),
  );
  tile.element[0].dispatchEvent(new KeyboardEvent('keydown', { key: 'F10', shiftKey: true }));
  // The given "center" replaces "start bottom", while "start top" stays from the defaults. For the
  // mouse the menu is placed at the event, but for the keyboard `of` is the launcher.
  expect(open.mock.lastCall![1]).toMatchObject({
    launcher,
    position: { my: 'start top', at: 'center', of: launcher },
  });
});

it('leaves the browser its own menu while the component is disabled or opens none', () => {
  createMenu('m1');
  const tile = createTile({ contextMenu: '#m1', disabled: true });
  expect(rightClick(tile)).toBe(true);
  tile.option('disabled', false);
  // The component's own option is false again here, so this shows that a disabled ancestor is
  // enough on its own to keep the menu shut.
  tile.__setAncestorComponentDisabled(true);
  expect(rightClick(tile)).toBe(true);
  expect(open).not.toHaveBeenCalled();

  tile.__setAncestorComponentDisabled(false);
  // The gesture arrives but the hook opens nothing. The default action may be prevented only when
  // a menu has really opened.
  vi.spyOn(tile, '_NotifyContextMenuGesture').mockReturnValue();
  expect(rightClick(tile)).toBe(true);
});

it('refuses what is no menu, and builds none from text', () => {
  // A string is used only as a selector, so markup is a syntax error and creates no elements.
  expect(() => createTile({ contextMenu: '<img src="x" onerror="alert(1)">' })).toThrow(
    'not a valid selector',
  );
  // The list exists but has no menu widget on it. Creation accepts it, and the failure comes only
  // when a gesture is to open it.
  const tile = createTile({ contextMenu: $('<ul>').appendTo(document.body) });
  expect(() =>
    tile._handleContextMenuGesture(tile._GetContextMenu()!, new Event('contextmenu'), 'mouse'),
  ).toThrow('Invalid Torvik Menu.');
});

it('follows a change of the option, and listens no more once the component has ended', () => {
  const first = createMenu('m1');
  const second = createMenu('m2');
  const tile = createTile();
  expect(rightClick(tile)).toBe(true);
  tile.option('contextMenu', first);
  tile.option('contextMenu', second);
  rightClick(tile);
  // Two menus were set in turn. Had the listener for the first stayed beside the second, one right
  // click would open twice.
  expect(open).toHaveBeenCalledOnce();
  expect($(second).is(':visible')).toBe(true);
  tile.destroy();
  // With the listener gone nothing prevents the default action, so the browser's menu shows again.
  expect(rightClick(tile)).toBe(true);
});

it('opens the menu that it found when it began to listen', () => {
  const first = createMenu('m1');
  const tile = createTile({ contextMenu: '#m1' });
  // From here on the selector "#m1" matches the second menu, yet the tile keeps the element that
  // it resolved at creation. Only refresh() evaluates the selector again.
  first.id = 'other';
  const second = createMenu('m1');
  expect(rightClick(tile)).toBe(false);
  expect([$(first).is(':visible'), $(second).is(':visible')]).toEqual([true, false]);
  tile.refresh();
  rightClick(tile);
  expect($(second).is(':visible')).toBe(true);
});

it.each([
  ['test-tile', {}],
  ['test-framed-tile', { _INNER_ELEM: 'p' }],
])('takes the menu from the slot of the custom element %s', async (tagName, extension) => {
  CustomElementBridge.register(tagName, {
    metadata: { extension: { _WIDGET_NAME: 'zqTestTile', ...extension } },
  });
  document.body.innerHTML = `<${tagName} data-zq-binding-provider="none"><zq-menu slot="contextMenu" class="zq-component">Menu</zq-menu></${tagName}>`;
  await whenReady();
  // This menu is a plain element without a menu widget, so it is given the mock as its own open
  // method.
  const menu = Object.assign(document.querySelector('zq-menu')!, { open });
  // Both the custom element and its inner paragraph can match. The last in document order is the
  // paragraph where there is one, and otherwise the custom element.
  const tile: Tile = $(`${tagName}, ${tagName} > p`).last().data('zq-zqTestTile');
  expect(tile._GetContextMenu()).toBe(menu);
  expect(rightClick(tile)).toBe(false);
  expect(open).toHaveBeenCalledOnce();
  // An open menu lies in a layer of its own.
  document.body.append(menu);
  // Gives reactions to the move a chance to run. The menu is no longer inside the custom element,
  // but it must still count as the tile's.
  await Promise.resolve();
  expect(rightClick(tile)).toBe(false);
  menu.remove();
  // The menu was taken from the body and not from the custom element, and the tile is told by
  // refresh() to look again.
  tile.refresh();
  expect(rightClick(tile)).toBe(true);

  // Inside the custom element a menu that comes or goes is noticed without refresh(), one
  // microtask later.
  document.querySelector(tagName)!.append(menu);
  await Promise.resolve();
  expect(rightClick(tile)).toBe(false);
  menu.remove();
  await Promise.resolve();
  expect(rightClick(tile)).toBe(true);
});

it('follows a menu that a binding brings and takes away', async () => {
  CustomElementBridge.register('test-guarded-tile', {
    metadata: { extension: { _WIDGET_NAME: 'zqTestTile', _INNER_ELEM: 'p' } },
  });
  document.body.innerHTML = `<test-guarded-tile>Press 4<zq-bind-if test="[[isAdmin]]">
    <zq-menu slot="contextMenu" class="zq-component">Menu</zq-menu></zq-bind-if></test-guarded-tile>`;
  // Starts as false, so the tile is created while no menu is in its slot.
  const isAdmin = ko.observable(false);
  ko.applyBindings({ isAdmin }, document.body);
  await whenReady();
  const tile: Tile = $('test-guarded-tile > p').data('zq-zqTestTile');
  expect(rightClick(tile)).toBe(true);
  isAdmin(true);
  await Promise.resolve();
  // The menu element appears only once the condition holds, so the mock cannot be attached any
  // earlier.
  Object.assign(document.querySelector('zq-menu')!, { open });
  expect(rightClick(tile)).toBe(false);
  isAdmin(false);
  await Promise.resolve();
  expect(rightClick(tile)).toBe(true);
});
