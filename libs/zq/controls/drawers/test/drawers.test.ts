/*
 * Runs the drawers in a real browser with keys, clicks and finger flicks, and checks where the
 * focus goes, what is shown and what stays behind. A test with a drawer first calls `show`, which
 * binds its markup to the shared `opened` and focuses the opener, and then mostly `setOpened`,
 * which waits until the page has settled. The binding goes both ways, so `opened()` also tells
 * when a drawer has closed itself. Tests about the time during a slide write to `opened` directly
 * and wait for a frame or a surrogate. The table at the end checks the choice of mode without a
 * drawer.
 */
import ko from 'knockout';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqcolorspectrum';
import 'zqs/zqdialog';
import 'zqs/zqdrawerlayout';
import 'zqs/zqdrawerpopup';
import 'zqs/zqinputtext';
import 'zqs/zqmessages';
import 'zqs/zqslider';
import { flick } from '../../../test/fingers';
import { bind, whenReady } from '../../../test/page';
import { getViewportModes, resolveDisplayMode } from '../display-modes';

/**
 * Shared by the tests, so `show` sets it back to false before it binds: a test may end with its
 * drawer open.
 */
const opened = ko.observable(false);
const messages = ko.observableArray<object>();
/**
 * Read while the module loads, before a test changes the viewport, so that the window can get this
 * size back.
 */
const size = [window.innerWidth, window.innerHeight] as const;
let opener: HTMLElement;

// The document outlives a test, so the right-to-left direction that one of them sets would turn
// the edges round in those after it.
afterEach(() => {
  document.dir = '';
});

/**
 * One query covers both leftovers, a child in the popup layers and a surrogate in the page: null
 * means that neither is there. The scroll lock is an attribute on the root element and needs its
 * own check.
 */
function expectPageBack(): void {
  expect(document.querySelector('#zq-popup-layers > *, zq-surrogate')).toBeNull();
  expect(document.documentElement.hasAttribute('data-zq-scroll-lock')).toBe(false);
}

/**
 * An element that is not rendered has no client rects, while one that is merely outside the window
 * still has some. The element must be in the document even when the drawer is closed, since null
 * would throw here.
 */
const isShown = () => document.getElementById('inside')!.getClientRects().length > 0;

/**
 * The values are reset before the binding, so that the new markup starts with a closed drawer.
 * `elsewhere` gives tests a place to click that is neither the drawer nor its opener.
 */
async function show(markup: string): Promise<void> {
  opened(false);
  messages([]);
  const data = new ArrayDataProvider(messages);
  await bind(`<button id="opener">Open</button><button id="elsewhere">Go on</button>${markup}`, {
    opened,
    data,
  });
  // Looked up after the binding, which brings a new button. It gets the focus because a drawer
  // takes the element focused at its opening as the one to return to.
  opener = document.getElementById('opener')!;
  opener.focus();
}

async function setOpened(value: boolean): Promise<void> {
  opened(value);
  await whenReady();
}

// Nothing in the text can take the focus. The drawer's key handler passes the content box to
// `letKeysScroll` before it wraps the Tab, so the focus must end on that box, from where the arrow
// keys scroll it.
it('lets the keys scroll a long text in a drawer above the page', async () => {
  await show('<zq-drawer-popup opened="{{opened}}"><p style="height: 200vh">Text</p></zq-drawer-popup>');
  await setOpened(true);
  await userEvent.tab();
  expect(document.activeElement?.className).toBe('zq-drawer-full-height');
});

// In the first case the label must win over the heading: a drawer named "All" would not be found
// as "Halls". The second has no label, so its heading counts. It needs the overlay display,
// because a layout drawer gets the dialog role by itself only when it floats.
it.each([
  [
    'a label',
    '<zq-drawer-popup opened="{{opened}}"><nav aria-label="Halls"><h2>All</h2></nav></zq-drawer-popup>',
  ],
  [
    'a heading',
    '<zq-drawer-layout end-display="overlay" end-opened="{{opened}}"><div slot="end"><h2>Halls</h2></div></zq-drawer-layout>',
  ],
])('has a name for screen readers from %s in it', async (_, markup) => {
  await show(markup);
  await setOpened(true);
  expect(page.getByRole('dialog', { name: 'Halls' }).elements()).toHaveLength(1);
  await setOpened(false);
});

it('has the padding that the page gives it, also at the lower edge', async () => {
  await show(`<style>.roomy { padding: 24px }</style>
    <zq-drawer-popup class="roomy" edge="bottom" opened="{{opened}}"><p>Text</p></zq-drawer-popup>`);
  await setOpened(true);
  // The shorthand reads as one value only if the four sides are equal, so a different padding at
  // the lower edge would show up here.
  expect(getComputedStyle(document.querySelector('zq-drawer-popup')!).padding).toBe('24px');
});

it('asks a page whether it may close that knows what has just been typed there', async () => {
  await show('<zq-drawer-popup opened="{{opened}}"><zq-input-text></zq-input-text></zq-drawer-popup>');
  await setOpened(true);
  const field = document.querySelector('zq-input-text')!;
  // Gets one entry for each event, so the comparison with a single value also proves that the page
  // is asked once.
  const known: unknown[] = [];
  document.querySelector('zq-drawer-popup')!.addEventListener('zqBeforeClose', () => known.push(field.value));
  // Escape follows the last character with no blur between them, so the listener sees the text
  // only if the field's value is already up to date.
  await userEvent.keyboard('Press 4{Escape}');
  await whenReady();
  expect(known).toEqual(['Press 4']);
  expectPageBack();
});

describe('a drawer above the page', () => {
  beforeEach(() => show('<zq-drawer-popup opened="{{opened}}"><p><input id="inside"></p></zq-drawer-popup>'));

  it('comes from its edge with the focus, and gives it back', async () => {
    expect(isShown()).toBe(false);
    await setOpened(true);
    const drawer = document.querySelector('zq-drawer-popup')!;
    expect(document.activeElement?.id).toBe('inside');
    expect(drawer.getBoundingClientRect()).toMatchObject({ left: 0, top: 0, height: window.innerHeight });
    // The input is the one tab stop in a modal drawer, so Tab has to wrap round to the same field.
    await userEvent.keyboard('{Tab}');
    expect(document.activeElement?.id).toBe('inside');
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect(opened()).toBe(false);
    expect(document.activeElement).toBe(opener);
    expect(isShown()).toBe(false);
    expectPageBack();
  });

  it('leaves the focus where the user has gone while it came', async () => {
    // Puts another field first in the drawer. The focus would go there by default, so finding it
    // on the second field proves that the user's choice was kept.
    document.getElementById('inside')!.before(document.createElement('input'));
    opened(true);
    await vi.waitFor(() => expect(document.querySelector('.zq-drawer-popup-surrogate')).not.toBeNull());
    document.getElementById('inside')!.focus();
    await whenReady();
    expect(document.activeElement?.id).toBe('inside');
  });

  it('stays where a listener wants it to, and follows the page in any case', async () => {
    await setOpened(true);
    document
      .querySelector('zq-drawer-popup')!
      .addEventListener('zqBeforeClose', (event) => event.preventDefault());
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect(opened()).toBe(true);
    // The listener still cancels, but a change that comes from the page must close the drawer all
    // the same.
    await setOpened(false);
    expectPageBack();
  });

  // Turns the wish round in both directions: open then closed must leave nothing behind, and
  // closed then open must leave the drawer up. The frame between two writes keeps them from
  // falling together into one.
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

  // The surrogate marks that opening has begun. "opening" goes on from there at once, "open" waits
  // for the end, and "closing" also takes the wish back. Then the surroundings are removed, and
  // `opened` must be false even in the two cases where the test did not set it.
  it.each(['opening', 'open', 'closing'])('goes with its place while it is %s', async (state) => {
    opened(true);
    await vi.waitFor(() => expect(document.querySelector('.zq-drawer-popup-surrogate')).not.toBeNull());
    if (state !== 'opening') await whenReady();
    if (state === 'closing') opened(false);
    await new Promise(requestAnimationFrame);
    document.querySelector('main')!.remove();
    await whenReady();
    expect(opened()).toBe(false);
    expectPageBack();
  });
});

describe('a drawer that leaves the page usable', () => {
  const showAt = (edge: string) =>
    show(`<zq-drawer-popup opened="{{opened}}" modality="modeless" edge="${edge}">Text</zq-drawer-popup>`);

  it('closes when the user goes on elsewhere, save by what opened it', async () => {
    await showAt('bottom');
    // A toggle shows whether the drawer leaves its opener alone. If the second click closed it as
    // a loss of focus, `opened` would already be false, the toggle would make it true, and the
    // drawer would be up again.
    opener.addEventListener('click', () => opened(!opened()));
    await userEvent.click(opener);
    await whenReady();
    // The drawer holds nothing but text, so the focus goes to the drawer element itself.
    expect(document.activeElement).toBe(document.querySelector('zq-drawer-popup'));
    await userEvent.click(opener);
    await whenReady();
    expectPageBack();
    await userEvent.click(opener);
    await whenReady();
    await userEvent.click(document.getElementById('elsewhere')!);
    await whenReady();
    expect(opened()).toBe(false);
    // The focus stays where the user clicked and is not pulled back to the opener.
    expect(document.activeElement?.id).toBe('elsewhere');
  });

  it('can be pushed back to its edge by a finger, as the reading direction says', async () => {
    await showAt('end');
    // From right to left the end edge is the left one, hence the 0 below. A flick by 5000 to the
    // right leads away from it and changes nothing; one by -5000 pushes the drawer back.
    document.dir = 'rtl';
    await setOpened(true);
    const drawer = document.querySelector('zq-drawer-popup')!;
    expect(drawer.getBoundingClientRect().left).toBe(0);
    flick(drawer, 5000, 0);
    await whenReady();
    expect(opened()).toBe(true);
    flick(drawer, -5000, 0);
    await whenReady();
    expect(opened()).toBe(false);
  });
});

// Lets a dialog, a second drawer and a message come above the drawer in turn. After each of them
// the drawer must still be open and have the focus back on its button. The last Escape finds
// nothing above and closes the drawer, and the focus returns to the first opener despite the
// detours.
it.each(['modal', 'modeless'])(
  'stays, being %s, while its user is at what came above it',
  async (modality) => {
    await show(`<zq-messages messages="[[data]]" position="[[{}]]"></zq-messages>
    <zq-drawer-popup opened="{{opened}}" modality="${modality}"><button id="inside">Delete</button></zq-drawer-popup>
    <zq-dialog><button id="sure">Yes</button></zq-dialog>
    <zq-drawer-popup id="next" edge="end"><button id="more">More</button></zq-drawer-popup>`);
    await setOpened(true);
    const dialog = document.querySelector('zq-dialog')!;
    dialog.open();
    await whenReady();
    await userEvent.click(document.getElementById('sure')!);
    dialog.close();
    await whenReady();
    expect([opened(), document.activeElement?.id]).toEqual([true, 'inside']);
    const next = document.querySelector<HTMLElementTagNameMap['zq-drawer-popup']>('#next')!;
    // This drawer is not bound to `opened`, so it is opened by its property, and the Escape below
    // must close it alone.
    next.opened = true;
    await whenReady();
    expect(document.activeElement?.id).toBe('more');
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect([opened(), document.activeElement?.id]).toEqual([true, 'inside']);
    messages.push({ summary: 'Saved' });
    await whenReady();
    await userEvent.click(document.querySelector<HTMLElement>('.zq-message-close')!);
    await whenReady();
    expect([opened(), document.activeElement?.id]).toEqual([true, 'inside']);
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect([opened(), document.activeElement]).toEqual([false, opener]);
  },
);

it('stays while a finger drags or scrolls something in it', async () => {
  await show(`<zq-drawer-popup opened="{{opened}}"><zq-slider></zq-slider><zq-color-spectrum></zq-color-spectrum>
    <div id="table" style="width: 100px; overflow: auto"><p style="width: 900px">Text</p></div></zq-drawer-popup>`);
  await setOpened(true);
  // Each part uses a sideways drag for itself: the slider, the color area and a box of 100px with
  // 900px of text to scroll. The flick goes towards the drawer's edge and would otherwise close
  // it.
  for (const part of ['.zq-slider-thumb', '.zq-colorspectrum-spectrum', '#table > p']) {
    flick(document.querySelector(part)!, -5000, 0);
    await whenReady();
    // The selector is compared as well, so that a failure tells which part it was.
    expect([part, opened()]).toEqual([part, true]);
  }
  // The same flick on the plain content closes the drawer, which proves that the gesture was at
  // work in the loop.
  flick(document.querySelector('.zq-drawer-full-height')!, -5000, 0);
  await whenReady();
  expect(opened()).toBe(false);
});

it('is scrolled by the same finger that pushes it back down', async () => {
  await show(
    '<zq-drawer-popup opened="{{opened}}" edge="bottom"><p id="inside" style="height: 3000px"></p></zq-drawer-popup>',
  );
  await setOpened(true);
  const content = document.getElementById('inside')!.parentElement!;
  expect(getComputedStyle(content).touchAction).toBe('auto');
  // Scrolled down by 50, the content takes the downward flick; at 0 there is nothing left to
  // scroll and the flick closes the drawer. That case must come last, as both use the same drawer.
  for (const [scrollTop, staysOpen] of [
    [50, true],
    [0, false],
  ] as const) {
    content.scrollTop = scrollTop;
    flick(content, 0, 5000);
    await whenReady();
    expect(opened()).toBe(staysOpen);
  }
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
    // The focus has to be inside: a drawer beside the content hands it back on closing only if it
    // holds it.
    document.querySelector<HTMLElement>('#inside button')!.focus();
    await userEvent.keyboard('{Escape}');
    expect(opened()).toBe(true);
    await setOpened(false);
    expect(isShown()).toBe(false);
    expect(content.getBoundingClientRect().width).toBe(width);
    expect(document.activeElement).toBe(opener);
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
    const asked = vi.fn();
    document.querySelector('zq-drawer-layout')!.addEventListener('zqBeforeClose', asked);
    await userEvent.keyboard('{Escape}');
    // Waits just for the value, not for the end of the slide, so that the second Escape can meet a
    // drawer on its way out. That one must not ask the page again.
    await vi.waitFor(() => expect(opened()).toBe(false));
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect(asked).toHaveBeenCalledOnce();
    expect(document.activeElement).toBe(opener);
    expectPageBack();
  });

  it('ends at the top of the page when it comes from below and is long', async () => {
    await show(`<zq-drawer-layout bottom-opened="{{opened}}" bottom-display="overlay" style="height: 200px">
      <div slot="bottom"><input id="inside"><p style="height: 3000px">Text</p></div>Content</zq-drawer-layout>`);
    await setOpened(true);
    const drawer = document.getElementById('inside')!.closest('.zq-drawer-bottom')!;
    expect(drawer.getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
    expect(drawer.scrollHeight).toBeGreaterThan(3000);
    await setOpened(false);
  });

  it('lets all of the content go on paper', async () => {
    await show(
      '<zq-drawer-layout style="height: 100vh"><p style="height: 5000px">Text</p></zq-drawer-layout>',
    );
    const getHeight = () => document.documentElement.scrollHeight;
    expect(getHeight()).toBeLessThan(5000);
    await cdp().send('Emulation.setEmulatedMedia', { media: 'print' });
    // Registered as a hook so that the print mode ends even when the expectation below fails.
    onTestFinished(async () => void (await cdp().send('Emulation.setEmulatedMedia', { media: '' })));
    expect(getHeight()).toBeGreaterThan(5000);
  });

  it('keeps its height while the part of the page around it is scrolled', async () => {
    await show(`<div id="part" style="height: 300px; overflow: auto">
      <zq-drawer-layout bottom-opened="{{opened}}" bottom-display="overlay" style="height: 200px">
      <p slot="bottom" id="inside" style="height: 150px">Text</p></zq-drawer-layout><p style="height: 500px"></p></div>`);
    await setOpened(true);
    const drawer = document.getElementById('inside')!.closest('.zq-drawer-bottom')!;
    const { bottom, height } = drawer.getBoundingClientRect();
    // The part is 300px high and holds more than 700px, so it can scroll by 120. The drawer must
    // move up by just that and keep its height.
    document.getElementById('part')!.scrollTop = 120;
    await vi.waitFor(() => expect(drawer.getBoundingClientRect().bottom).toBe(bottom - 120));
    expect(drawer.getBoundingClientRect().height).toBe(height);
    await setOpened(false);
  });

  describe('in a window that changes', () => {
    afterEach(() => page.viewport(...size));

    // Goes from overlay to reflow and on to full overlay while `opened` stays true. Both steps
    // change between floating and standing beside the content, so the drawer closes and comes back
    // in the new way, and its button must keep the focus.
    it('comes to stand beside the content when there is room, with the focus it has', async () => {
      await page.viewport(800, 700);
      await show(LAYOUT.replace('DISPLAY', 'auto'));
      await setOpened(true);
      // A function, so that the parent is looked up afresh after the window has changed.
      const getDrawer = () => document.getElementById('inside')!.parentElement!;
      const button = document.querySelector<HTMLElement>('#inside button')!;
      expect(getDrawer().className).toBe('zq-drawer-overlay zq-drawer-start');
      expect(document.activeElement).toBe(button);
      await page.viewport(1200, 700);
      await vi.waitFor(() => expect(getDrawer().className).toBe('zq-drawer-reflow zq-drawer-start'));
      await whenReady();
      expect(document.activeElement).toBe(button);
      expectPageBack();

      await page.viewport(500, 700);
      await vi.waitFor(() => expect(getDrawer().className).toContain('zq-drawer-full-overlay'));
      await whenReady();
      expect(document.activeElement).toBe(button);
      await setOpened(false);
      expect(document.activeElement).toBe(opener);
      expectPageBack();
    });
  });
});

// An explicit display holds at any of these sizes, while "auto" follows the window. Side drawers
// go by the width alone: 800 by 500 gives "overlay". The bottom drawer also minds the height: 1200
// by 500 gives "full-overlay".
it.each([
  ['start', 'auto', 1200, 800, 'reflow'],
  ['start', 'auto', 800, 500, 'overlay'],
  ['start', 'auto', 500, 800, 'full-overlay'],
  ['end', 'overlay', 1200, 800, 'overlay'],
  ['end', 'reflow', 500, 500, 'reflow'],
  ['bottom', 'auto', 1200, 800, 'reflow'],
  ['bottom', 'auto', 800, 800, 'overlay'],
  ['bottom', 'auto', 1200, 500, 'full-overlay'],
  ['bottom', 'overlay', 500, 800, 'overlay'],
] as const)(
  'the %s drawer shows "%s" in a window of %i to %i pixels as %s',
  (edge, display, width, height, mode) => {
    expect(resolveDisplayMode(edge, display, getViewportModes(width, height))).toBe(mode);
  },
);
