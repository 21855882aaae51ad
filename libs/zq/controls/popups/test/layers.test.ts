/** What popups share: the page's scrolling, its background, the events that concern them all. */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { getLayerHost, type PopupOptions, PopupService, ZOrderUtils } from 'zqs/zqpopupcore';
import { SimpleTapRecognizer } from '../tap-recognizer';
import { expectNoTraces, find } from './fixtures';

const service = PopupService.getInstance();

// The 5000px of `main` give the window something to scroll, and the list stands beside the dialog,
// not in it.
beforeEach(() => {
  document.body.innerHTML = `<main style="height: 5000px"><aside role="status"></aside>
    <div id="dialog"><button id="inside">More</button></div><div id="list">Items</div></main>`;
});
// Runs before the next page is built, so a test has to close or remove itself what it has put into
// the layers.
afterEach(expectNoTraces);

function open(id: string, options: Omit<PopupOptions, 'popup'> = {}): () => void {
  const popup = find(`#${id}`);
  service.open({ popup, ...options });
  return () => service.close({ popup });
}

it('keeps the page still and hidden until the last modal popup has closed', () => {
  const isLocked = () => document.documentElement.hasAttribute('data-zq-scroll-lock');
  const closeDialog = open('dialog', { modality: 'modal' });
  // The list is opened from inside the dialog and names no modality of its own, so closing it must
  // not lift the lock that the dialog still needs.
  const closeList = open('list', { launcher: find('#inside') });
  closeList();
  expect(isLocked()).toBe(true);
  expect(find('main').getAttribute('aria-hidden')).toBe('true');
  service.changeOptions({ popup: find('#dialog'), modality: 'modeless' });
  expect([isLocked(), find('main').hasAttribute('aria-hidden')]).toEqual([false, false]);
  closeDialog();
});

// Html and body are as high as the window here, and `main` overflows them. The offset of 700 has
// to outlast both the locking and the release under each of these rules.
it.each(['body { overflow-x: hidden }', 'body { overflow: auto }', 'html { overflow-y: scroll }'])(
  'keeps the place of a page that is as high as the window: %s',
  (rule) => {
    document.body.insertAdjacentHTML('beforeend', `<style>html, body { height: 100% } ${rule}</style>`);
    scrollTo(0, 700);
    const close = open('dialog', { modality: 'modal' });
    expect(scrollY).toBe(700);
    close();
    expect(scrollY).toBe(700);
  },
);

// Browsers pass the overflow of a body on to the window only if the body has no containment, so
// here the lock must show on the root element.
it('keeps a page from scrolling whose body is a container', () => {
  const rule = 'body { overflow-x: hidden; container-type: inline-size }';
  document.body.insertAdjacentHTML('beforeend', `<style>${rule}</style>`);
  const close = open('dialog', { modality: 'modal' });
  expect(getComputedStyle(document.documentElement).overflow).toBe('hidden');
  close();
});

it('hosts what virtual-DOM elements float above the popup around them', () => {
  const inside = find('#inside');
  const rootHost = getLayerHost(inside);
  expect(getLayerHost(find('main'))).toBe(rootHost);
  const close = open('dialog');
  const host = getLayerHost(inside);
  expect(host.closest('#dialog_layer > .zq-v-layer-host-layer')).not.toBeNull();
  // A second call finds the host that is there already and adds no other.
  expect(getLayerHost(inside)).toBe(host);
  close();
  expect(host.isConnected).toBe(false);
  expect(getLayerHost(inside)).toBe(rootHost);
  // This host outlives the dialog, as the line before shows, so it is taken out by hand before the
  // check for traces.
  rootHost.remove();
});

it('has what was opened from such a host follow it', () => {
  const refresh = vi.fn();
  const close = open('dialog');
  // The launcher stands in the host, not in the dialog itself, so the list counts as a descendant
  // only by way of the dialog's layer.
  const launcher = getLayerHost(find('#inside')).appendChild(document.createElement('button'));
  open('list', { launcher, events: { refresh } });
  service.triggerOnDescendents(find('#dialog'), 'refresh');
  expect(refresh).toHaveBeenCalledOnce();
  // Closes only the dialog. The check for traces afterwards demands that the layer of the list has
  // gone with it.
  close();
});

it('lets popups follow a page that scrolls, once for many events', async () => {
  const refresh = vi.fn();
  const close = open('dialog', { events: { refresh } });
  // The five events come within one task, while `refresh` runs later, so they can be answered
  // together.
  for (let count = 0; count < 5; count++) document.dispatchEvent(new Event('scroll'));
  await vi.waitFor(() => expect(refresh).toHaveBeenCalled());
  expect(refresh).toHaveBeenCalledOnce();
  close();
});

it('asks every open popup whether an event dismisses it, also when one closes', () => {
  const asked: string[] = [];
  for (const id of ['dialog', 'list']) {
    const autoDismiss = () => {
      asked.push(id);
      // Each popup closes itself while the event is still going round. The list, opened last, is
      // asked first, and its leaving must not make the round skip the dialog.
      service.close({ popup: find(`#${id}`) });
    };
    open(id, { events: { autoDismiss } });
  }
  find('main').dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  expect(asked).toEqual(['list', 'dialog']);
  expect(ZOrderUtils.findOpenPopups()).toEqual([]);
});

// The number is how many taps are expected. A `touchmove` or `touchcancel` makes the recognizer
// forget the start, so the `touchend` after it finds none and counts 0.
it.each([
  ['touchstart touchend', 1],
  ['touchstart touchmove touchend', 0],
  ['touchstart touchcancel touchend', 0],
])('recognizes taps: %s', (events, count) => {
  const tap = vi.fn();
  const recognizer = new SimpleTapRecognizer(tap);
  for (const type of events.split(' ')) find('main').dispatchEvent(new TouchEvent(type, { bubbles: true }));
  recognizer.destroy();
  expect(tap).toHaveBeenCalledTimes(count);
});
