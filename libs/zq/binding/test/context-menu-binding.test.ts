/*
 * Tests the zqContextMenu binding, which opens a menu from its launcher by right click or by
 * Shift+F10. The real menu constructor is replaced through services.components, so the binding
 * finds a TestMenu stored in the data of the menu element. Before each test a button is bound to
 * #menu while no such element exists; the test then makes the menu, launches an event at the
 * button and checks what was opened and whether key releases are blocked.
 */
import ko from 'knockout';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import $ from 'zqs/zqjquery';
import { type ComponentsService, services } from 'zqs/zqservices';
import { catchPageError } from '../../elements/test/page-errors';

const { components } = services;

/** Stands for the menu widget: its element shows while it is open. */
class TestMenu {
  /**
   * The arrow function reads element only when called, so it can be set up before the constructor
   * assigns that field.
   */
  readonly open = vi.fn(() => this.element.show());
  readonly element: JQuery;

  constructor(id: string) {
    // Hiding passes from the attribute to the inline display style, which is what jQuery's show
    // and hide work on.
    this.element = $(`<ul id="${id}" hidden><li>Cut</li></ul>`).appendTo('main').hide().removeAttr('hidden');
    this.element.data('menu', this);
  }

  widget(): JQuery {
    return this.element;
  }

  close(): void {
    this.element.hide().trigger('zqclose');
  }
}

beforeEach(() => {
  // Looks the menu up when called, so a menu that replaces another under the same id is found as
  // well.
  const getMenu = (element: Element) => () => $(element).data('menu');
  services.components = { __GetWidgetConstructor: getMenu } as unknown as ComponentsService;
  document.body.innerHTML = `<main><button data-bind="zqContextMenu: '#menu'"></button></main>`;
  ko.applyBindings({}, document.querySelector('main') as Element);
});

afterEach(() => {
  // Puts back the service taken when the module loaded, since the replacement is shared state.
  services.components = components;
});

function launch(event: Event): Event {
  document.querySelector('button')?.dispatchEvent(event);
  return event;
}

const rightClick = () => new MouseEvent('contextmenu', { cancelable: true });
const menuKeys = () => new KeyboardEvent('keydown', { key: 'F10', shiftKey: true });

/** Whether the page still holds back the release of keys. */
function areKeysHeldBack(): boolean {
  // dispatchEvent returns false only if a listener prevented the default, and that works only for
  // a cancelable event.
  return !document.dispatchEvent(new KeyboardEvent('keyup', { cancelable: true }));
}

it('opens a menu that was made after its launcher was bound, in place of the browser’s own', () => {
  const menu = new TestMenu('menu');
  const event = launch(rightClick());
  expect(menu.open).toHaveBeenCalledExactlyOnceWith(
    event,
    expect.objectContaining({ initialFocus: 'menu', position: expect.objectContaining({ of: event }) }),
  );
  expect(event.defaultPrevented).toBe(true);
  // Only opening by keys blocks their release; a right click has no key to wait for.
  expect(areKeysHeldBack()).toBe(false);
});

it('fails when the menu is needed and there is none', async () => {
  // An exception in a listener does not come out of dispatchEvent; the browser reports it as an
  // error event on the window.
  const error = await catchPageError('error', () => launch(rightClick()));
  expect(error).toMatchObject({
    message: 'zqContextMenu binding bound to "#menu", which does not reference a valid Torvik Menu.',
  });
});

it('holds back the keys that opened the menu until it closes', () => {
  const menu = new TestMenu('menu');
  launch(menuKeys());
  expect(areKeysHeldBack()).toBe(true);
  menu.close();
  expect(areKeysHeldBack()).toBe(false);
});

it('releases the keys when the open menu is replaced', () => {
  const menu = new TestMenu('menu');
  launch(menuKeys());
  // The menu goes without a zqclose event, so the removal itself has to release the keys.
  menu.element.remove();
  expect(areKeysHeldBack()).toBe(false);
  const next = new TestMenu('menu');
  launch(menuKeys());
  expect(areKeysHeldBack()).toBe(true);
  next.close();
  expect(areKeysHeldBack()).toBe(false);
});

it('stops with the bindings of the launcher', () => {
  const menu = new TestMenu('menu');
  ko.cleanNode(document.querySelector('button') as Element);
  launch(rightClick());
  expect(menu.open).not.toHaveBeenCalled();
});
