/** What components may not do to a page that has a layout, a header and a scheme of its own. */
import { Layer } from '@kestavo/kestavotorvik-vdom/UNSAFE_Layer';
import { h, render } from 'preact';
import { expect, it, onTestFinished, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { Config } from 'zqs/zqconfig';
import 'zqs/zqconveyorbelt';
import 'zqs/zqdatagrid';
import 'zqs/zqdatetimepicker';
import 'zqs/zqdialog';
import 'zqs/zqdrawerpopup';
import 'zqs/zqfilmstrip';
import 'zqs/zqinputtext';
import { Context } from 'zqs/zqlumo-toolkit';
import 'zqs/zqmessages';
import { getLayerHost, PopupService } from 'zqs/zqpopupcore';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import 'zqs/zqselectsingle';
import 'zqs/zqswitch';
import { bind, setPreference, whenReady } from '../../test/page';

// Each function gets the 50-pixel div of the markup as its place. The row for the hint ignores it
// and focuses the input instead.
it.each<[string, (place: HTMLElement) => unknown]>([
  ['a popup', (place) => PopupService.getInstance().open({ popup: place.appendChild(new Image()) })],
  ['what a virtual-DOM element floats', getLayerHost],
  ['a layer of the component pack', (place) => render(h(Layer, null, 'Saved'), place)],
  ['the hint of a field', () => document.querySelector('input')?.focus()],
  ['a tip', (place) => new Context(place).getTooltipManager().showDatatip(9, 9, 'Press 4')],
])('nothing in the page moves for %s', async (_name, show) => {
  // In a grid with gaps, even an empty box added to the flow of the body would take a row and a
  // gap, and so move or shrink the content. The `min-height` rule below makes an added div as tall
  // as the window, so that it can't go unnoticed.
  document.body.style.cssText = 'display: grid; gap: 20px; height: 500px';
  const main = await bind(`<style>body > div { min-height: 100vh }</style><div style="height: 50px"></div>
    <zq-input-text help.instruction="As on its plate" user-assistance-density="compact"></zq-input-text>`);
  // A plain object holds the numbers as its own properties, which `toEqual` compares. The
  // rectangle itself has them as getters of its prototype.
  const measure = () => main.getBoundingClientRect().toJSON();
  const size = measure();
  const count = document.body.childElementCount;
  show(main.querySelector('div')!);
  await whenReady();
  // Makes sure that something was added to the body, or the unchanged size would prove nothing.
  expect(document.body.childElementCount).toBeGreaterThan(count);
  expect(measure()).toEqual(size);
  // Nor is it covered by what shows nothing there.
  expect(main.contains(document.elementFromPoint(size.right - 9, size.top + 40))).toBe(true);
});

it.each([
  '<zq-switch></zq-switch>',
  '<zq-data-grid data="[[rows]]"></zq-data-grid>',
  '<zq-conveyor-belt style="width: 200px"><p style="width: 900px">Presses</p></zq-conveyor-belt>',
  '<zq-film-strip arrow-placement="overlay"><p style="width: 900px">1</p><p>2</p></zq-film-strip>',
  `<div data-bind="zqComponent: { component: 'zqInputDate' }"></div>`,
  `<div data-bind="zqComponent: { component: 'zqInputTime' }"></div>`,
])('a header of the page covers %s', async (markup) => {
  const rows = new RowDataGridProvider(new ArrayDataProvider([{ name: 'Press 4', load: 7 }]), {
    columns: { rowHeader: ['name'], databody: ['load'] },
  });
  // Fills the window at z-index 1 and comes first in the markup. A part that brings a z-index of 1
  // or more into the page's own stacking order would therefore show above it.
  const header = '<header style="position: fixed; inset: 0; z-index: 1"></header>';
  const main = await bind(header + markup, { rows });
  const isOnTop = (part: Element) => {
    const { x, y, width, height } = part.getBoundingClientRect();
    // Only a hit on the part itself counts, since its descendants are asked on their own. A centre
    // outside the window hits nothing, so such a part is not on top.
    return document.elementFromPoint(x + width / 2, y + height / 2) === part;
  };
  // Takes the siblings after the header and all that is in them. Comparing with an empty list lets
  // a failure show which parts stick out.
  expect([...main.querySelectorAll('header ~ *, header ~ * *')].filter(isOnTop)).toEqual([]);
});

it('stays light where the browser darkens pages by itself', async () => {
  const darken = (enabled?: boolean) => cdp().send('Emulation.setAutoDarkModeOverride', { enabled });
  // Without a value the override is taken back, rather than set to false.
  onTestFinished(async () => void (await darken()));
  // Set before the first picture, so that the two pictures differ in nothing but the override.
  await setPreference('prefers-color-scheme', 'dark');
  const text = document.body.appendChild(document.createElement('p'));
  text.textContent = 'Press 4';
  const takePicture = () => page.elementLocator(text).screenshot({ save: false });
  const picture = await takePicture();
  await darken(true);
  expect((await takePicture()) === picture).toBe(true);
});

it('leaves the scheme to a page that says it in a layer', async () => {
  // A rule outside all layers beats a layered one, whatever their order. An unlayered scheme for
  // the root from the components' styles would win here and fail the test.
  await bind('<style>@layer own { :root { color-scheme: dark } }</style>');
  expect(getComputedStyle(document.documentElement).colorScheme).toBe('dark');
});

it.each([
  ['zq-messages', '<zq-messages messages="[[rows]]" position="{}"></zq-messages>', '.zq-message-container'],
  [
    'zq-dialog',
    '<zq-dialog initial-visibility="show"><p style="height: 200vh"></p></zq-dialog>',
    '.zq-dialog',
  ],
  ['zq-drawer-popup', '<zq-drawer-popup opened><h2>Halls</h2></zq-drawer-popup>', 'h2'],
  ['zq-select-single', '<zq-select-single data="[[rows]]"></zq-select-single>', '.zq-listbox-search-wrapper'],
])('%s keeps clear of the clock of a phone', async (_tag, markup, part) => {
  // Comes before the markup is bound, so that the components already find a phone when they first
  // render.
  vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone');
  const reserve = (insets: object) => cdp().send('Emulation.setSafeAreaInsetsOverride', { insets });
  await reserve({ top: 47 });
  // An empty object takes the reserved room back, so later tests start without it.
  onTestFinished(async () => void (await reserve({})));
  const rows = new ArrayDataProvider([{ value: 1, summary: 'Press 4 stands still' }], {
    keyAttributes: 'value',
  });
  const main = await bind(markup, { rows });
  // Clicking opens the list of a select. Markup that has no input skips the loop.
  for (const field of main.querySelectorAll('input')) await userEvent.click(field);
  await whenReady();
  // Searches the whole document, since a part may be shown in a layer outside the content. A top
  // of exactly 47 still passes.
  expect(document.querySelector(part)!.getBoundingClientRect().top).toBeGreaterThanOrEqual(47);
});
