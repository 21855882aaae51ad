/** Whatever is taken out of the page around an open popup, and whenever: the page must come back whole. */
import { beforeEach, describe, expect, it } from 'vitest';
import { ZOrderUtils } from 'zqs/zqpopupcore';
import 'zqs/zqpopup';
import { whenReady } from '../../../test/page';
import { expectNoTraces, find } from './fixtures';

type PopupElement = HTMLElementTagNameMap['zq-popup'];

const { STATUS, getStatus } = ZOrderUtils;

/** Animations that never end, until the test has seen enough. */
function hold(event: Event): void {
  // Cancelling `zqAnimateStart` leaves the end of the animation to the listener. As nothing here
  // reports an end, the popup stays in its stage.
  event.preventDefault();
}

/**
 * Each function brings the popup into one stage and checks that it is there, so that a removal
 * can't be tried in the wrong one by accident.
 */
const STAGES = {
  opening(popup: PopupElement) {
    popup.addEventListener('zqAnimateStart', hold);
    popup.open('#inside');
    expect(getStatus(popup)).toBe(STATUS.OPENING);
  },
  open(popup: PopupElement) {
    popup.animation = null;
    popup.open('#inside');
    expect(getStatus(popup)).toBe(STATUS.OPEN);
  },
  closing(popup: PopupElement) {
    // Names no effect for opening, so the popup is fully open when `close` is called and goes
    // straight into closing.
    popup.animation = { close: 'fadeOut' };
    popup.addEventListener('zqAnimateStart', hold);
    popup.open('#inside');
    popup.close();
    expect(getStatus(popup)).toBe(STATUS.CLOSING);
  },
};

const REMOVALS: Record<string, () => void> = {
  'the popup': () => find('#popup').remove(),
  'its layer': () => find('#popup_layer').remove(),
  'its place': () => find('#popup_layer_surrogate').remove(),
  'the content around its place': () => find('section').remove(),
  'the popup that it was opened from': () => find('#parent').remove(),
  'the place of that popup': () => find('main').remove(),
  everything: () => document.body.replaceChildren(),
};

// Pairs each of the 3 stages with each of the 7 removals, which makes 21 tests.
describe.each(Object.entries(STAGES))('while it is %s', (_stage, open) => {
  beforeEach(async () => {
    document.body.innerHTML = `
      <main data-zq-binding-provider="none">
        <zq-popup id="parent"><button id="inside">Open more</button></zq-popup>
        <section><zq-popup id="popup" modality="modal"><button>OK</button></zq-popup></section>
      </main>`;
    await whenReady();
    const parent = find<PopupElement>('#parent');
    parent.animation = null;
    // The parent has to be open first, as the popup is then opened from the button inside it.
    parent.open(find('main'));
    open(find<PopupElement>('#popup'));
  });

  it.each(Object.entries(REMOVALS))('survives the removal of %s', async (_name, remove) => {
    // Looked up before the removal, after which the page may no longer have it.
    const popup = find<PopupElement>('#popup');
    remove();
    // A mutation observer gets its callback as a microtask, queued by the removal and so run
    // before this continues. The popup must be closed by then.
    await Promise.resolve();
    expect(popup.isOpen()).toBe(false);
    // The parent may be gone or still open, depending on the removal. If it is still there, it is
    // closed so that its own layer isn't taken for a trace.
    document.querySelector<PopupElement>('#parent')?.close();
    await whenReady();
    expectNoTraces();
  });
});
