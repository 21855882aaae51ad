import ko from 'knockout';
import { beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqdrawerlayout';
import 'zqs/zqdrawerpopup';
import { DrawerUtils } from 'zqs/zqdrawerutils';
import { bind, whenReady } from '../../../test/page';

const opened = ko.observable(false);
let opener: HTMLElement;

function expectPageBack(): void {
  expect(document.querySelector('#zq-popup-layers > *, zq-surrogate, .zq-drawer-sliding')).toBeNull();
  expect(document.documentElement.hasAttribute('data-zq-scroll-lock')).toBe(false);
}

const isShown = () => document.getElementById('inside')!.getClientRects().length > 0;

async function show(markup: string): Promise<void> {
  opened(false);
  await bind(`<button id="opener">Open</button>${markup}`, { opened });
  opener = document.getElementById('opener')!;
  opener.focus();
}

async function setOpened(value: boolean): Promise<void> {
  opened(value);
  await whenReady();
}

describe('a drawer above the page', () => {
  beforeEach(() => show('<zq-drawer-popup opened="{{opened}}"><p><input id="inside"></p></zq-drawer-popup>'));

  it('comes from its edge with the focus, and gives it back', async () => {
    expect(isShown()).toBe(false);
    await setOpened(true);
    const drawer = document.querySelector('zq-drawer-popup')!;
    expect(document.activeElement?.id).toBe('inside');
    expect(drawer.getBoundingClientRect()).toMatchObject({ left: 0, top: 0, height: window.innerHeight });
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect(opened()).toBe(false);
    expect(document.activeElement).toBe(opener);
    expect(isShown()).toBe(false);
    expectPageBack();
  });

  it('stays where a listener wants it to, and follows the page in any case', async () => {
    await setOpened(true);
    document
      .querySelector('zq-drawer-popup')!
      .addEventListener('zqBeforeClose', (event) => event.preventDefault());
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect(opened()).toBe(true);
    await setOpened(false);
    expectPageBack();
  });

  it('ends as the page wants it last, whatever is wished while it slides', async () => {
    opened(true);
    await new Promise(requestAnimationFrame);
    opened(false);
    await whenReady();
    expectPageBack();
    opened(true);
    await whenReady();
    opened(false);
    await new Promise(requestAnimationFrame);
    await setOpened(true);
    expect(document.querySelector('.zq-drawer-popup-surrogate')).not.toBeNull();
  });

  it('goes with its place', async () => {
    await setOpened(true);
    document.querySelector('main')!.remove();
    await whenReady();
    expectPageBack();
  });
});

describe('a drawer around content', () => {
  const LAYOUT = `<zq-drawer-layout start-opened="{{opened}}" start-display="DISPLAY" style="height: 200px">
    <p slot="start" id="inside">Menu <button>Go</button></p><p>Content</p></zq-drawer-layout>`;

  it('takes room beside it, and leaves the keys alone', async () => {
    await show(LAYOUT.replace('DISPLAY', 'reflow'));
    const content = document.querySelector('.zq-drawer-main-content')!;
    const { width } = content.getBoundingClientRect();
    await setOpened(true);
    expect(content.getBoundingClientRect().width).toBeLessThan(width);
    document.querySelector<HTMLElement>('#inside button')!.focus();
    await userEvent.keyboard('{Escape}');
    expect(opened()).toBe(true);
    await setOpened(false);
    expect(isShown()).toBe(false);
    expect(content.getBoundingClientRect().width).toBe(width);
  });

  it('covers it where it is told to, and closes by Escape', async () => {
    await show(LAYOUT.replace('DISPLAY', 'overlay'));
    await setOpened(true);
    const drawer = document.getElementById('inside')!.parentElement!;
    const content = document.querySelector('.zq-drawer-main-content')!.getBoundingClientRect();
    expect(drawer.getBoundingClientRect()).toMatchObject({
      left: content.left,
      top: content.top,
      height: content.height,
    });
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect(opened()).toBe(false);
    expect(document.activeElement).toBe(opener);
    expectPageBack();
  });
});

it.each([
  [1200, 800, 'reflow', 'reflow'],
  [800, 800, 'overlay', 'reflow'],
  [500, 500, 'full-overlay', 'full-overlay'],
])('fits drawers into a window of %i to %i pixels', (width, height, horizontal, vertical) => {
  expect(DrawerUtils.getViewportResolvedDisplayMode(width)).toBe(horizontal);
  expect(DrawerUtils.getViewportResolvedDisplayModeVertical(height)).toBe(vertical);
});
