/*
 * Drives the popup service with plain elements, without the popup component, and reads the outcome
 * from the page and from the status that `ZOrderUtils` reports. Opening moves an element into a
 * layer of its own and leaves a placeholder behind, and closing reverses both. The ids of layer
 * and placeholder derive from that of the popup, which is how the tests find them.
 */
import { beforeEach, expect, it } from 'vitest';
import { type PopupOptions, PopupService, ZOrderUtils } from 'zqs/zqpopupcore';
import { expectNoTraces, find } from './fixtures';

const { STATUS } = ZOrderUtils;
const service = PopupService.getInstance();

beforeEach(() => {
  document.body.innerHTML = `
    <main><button id="launcher">Open</button>
      <div id="outer"><button id="inside">Open more</button></div><div id="inner">Text</div><p>Page</p></main>`;
});

function open(id: string, options: Omit<PopupOptions, 'popup'> = {}): HTMLElement {
  const popup = find(`#${id}`);
  service.open({ popup, ...options });
  return popup;
}

it('gives a popup a layer and brings it back to its place', () => {
  const popup = open('outer', { launcher: find('#launcher'), layerSelectors: 'a b', customElement: true });
  const layer = find('#outer_layer');
  expect(layer.parentElement).toBe(ZOrderUtils.getDefaultLayer());
  expect(layer.className).toBe('a b');
  expect(popup.parentElement).toBe(layer);
  expect(find('main > #outer_layer_surrogate').localName).toBe('zq-surrogate');
  // A second opening must fail without harm to the first, so the status is read again afterwards.
  expect(() => open('outer')).toThrow('Torvik Popup is already open - id: outer');
  expect(ZOrderUtils.getStatus(popup)).toBe(STATUS.OPEN);

  service.close({ popup });
  // With the launcher right before it, the popup is back in its place and no placeholder stands
  // between them.
  expect(popup.previousElementSibling).toBe(find('#launcher'));
  expect(ZOrderUtils.getStatus(popup)).toBe(STATUS.CLOSE);
  expectNoTraces();
});

it('keeps the popup in front that has the focus, also when its layer gets other classes', () => {
  const popup = open('outer', { layerSelectors: 'a' });
  find('#inside').focus();
  // The layer was given the one class `a` at index 0, so index 1 holds the class that came with
  // the focus. It has to survive when `a` gives way to `b c`.
  const focusMark = find('#outer_layer').classList.item(1);
  expect(focusMark).not.toBeNull();
  service.changeOptions({ popup, layerSelectors: 'b c' });
  expect(find('#outer_layer').className).toBe(`b c ${focusMark}`);
});

it('nests a popup in the one that it was opened from, and closes it first', () => {
  const log: string[] = [];
  const outer = open('outer', { events: { afterClose: () => log.push('outer') } });
  const events = {
    // When the outer popup closes, the inner one hears of it by this event and has to close
    // itself. That is why `inner` is logged before `outer`.
    close: () => service.closeImplicitly({ popup: find('#inner') }),
    afterClose: () => log.push('inner'),
  };
  open('inner', { launcher: find('#inside'), events });
  expect(find('#outer_layer > #inner_layer > #inner')).toBeTruthy();
  service.close({ popup: outer });
  expect(log).toEqual(['inner', 'outer']);
  expectNoTraces();

  open('outer');
  // The launcher is inside the outer popup again, but `topLevel` puts the layer beside that of the
  // outer one, not into it.
  open('inner', { launcher: find('#inside'), layerLevel: 'topLevel' });
  expect(find('#inner_layer').parentElement).toBe(ZOrderUtils.getDefaultLayer());
});
