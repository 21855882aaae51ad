/*
 * Checks the texts, context menu and classes of zq-button-2 in a real browser. Before each test a
 * button with an icon, a text and one menu option is bound and kept in a shared variable; the
 * tests on submenus and toolbars bind markup of their own. Many changes show only later, so the
 * tests wait before they read the DOM.
 */
import ko from 'knockout';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqbutton2';
import 'zqs/zqtoolbar';
import { bind, whenReady } from '../../../test/page';

let button: HTMLElementTagNameMap['zq-button-2'];

beforeEach(async () => {
  await bind(`<zq-button-2 display="icons">Save
    <i slot="startIcon"></i>
    <zq-option slot="contextMenu" value="as">Save as</zq-option>
  </zq-button-2>`);
  button = document.querySelector('zq-button-2')!;
});

it('says what its icon does, also when its text changes', async () => {
  const inner = button.querySelector('button')!;
  expect(inner.title).toBe('Save');
  // Looks for the node that holds the words, past nodes with nothing but white space. Writing into
  // that node changes the text without going through any property of the button.
  const text = [...button.querySelector('.zq-button-text')!.childNodes].find((node) =>
    node.textContent?.trim(),
  );
  text!.textContent = 'Store';
  await vi.waitFor(() => expect(inner.title).toBe('Store'));
  expect(button.className).toContain('zq-button-icon-only');
  button.label = 'Keep';
  await whenReady();
  expect(inner.title).toBe('Keep');
});

it('keeps its context menu open when a submenu closes', async () => {
  const main = await bind(`<zq-button-2>More
    <zq-option slot="contextMenu">Copy<zq-menu><zq-option>Link</zq-option></zq-menu></zq-option>
  </zq-button-2>`);
  main.querySelector('button')!.focus();
  // The > holds Shift down until {/Shift}, so that F10 arrives as Shift+F10.
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  // Counts over the whole document: 1 for the context menu, 2 with the submenu beside it, and 1
  // again after ArrowLeft.
  const getOpenMenus = () => document.querySelectorAll('.zq-menu-open').length;
  await vi.waitFor(() => expect(getOpenMenus()).toBe(1));
  await userEvent.keyboard('{ArrowDown}{ArrowRight}');
  expect(getOpenMenus()).toBe(2);
  await userEvent.keyboard('{ArrowLeft}');
  await whenReady();
  expect(getOpenMenus()).toBe(1);
  // Closes the menu that the test has left open.
  await userEvent.keyboard('{Escape}');
});

it('opens its context menu by key, and is itself again afterwards', async () => {
  const listener = vi.fn();
  // The body outlives the test, so the listener takes itself off after its first event.
  document.body.addEventListener('zqAction', listener, { once: true });
  button.querySelector('button')!.focus();
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await vi.waitFor(() => expect(document.querySelector('.zq-menu-open')).not.toBeNull());
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await whenReady();
  expect(listener).toHaveBeenCalledOnce();
  expect(document.querySelector('zq-menu')).toBeNull();
  button.disabled = true;
  await whenReady();
  expect(button.classList).toContain('zq-disabled');
  expect(button.classList).not.toContain('zq-default');
});

it('has the weight of the toolbar around it', async () => {
  const chroming = ko.observable('solid');
  const main = await bind('<zq-toolbar chroming="[[chroming]]"><zq-button-2>Go</zq-button-2></zq-toolbar>', {
    chroming,
  });
  // A classList is live: the same object shows the new class after the toolbar has changed.
  const { classList } = main.querySelector('zq-button-2')!;
  expect(classList).toContain('zq-button-solid-chrome');
  chroming('full');
  await whenReady();
  expect(classList).toContain('zq-button-full-chrome');
});
