/*
 * Tests single messages and groups of them in a browser, with real clicks, keys and layout.
 * showMessage and show bind markup to fresh data and return the element, which the tests then
 * change through its properties, its data or the user's input. Opening, closing and placing take
 * time, so most checks poll with vi.waitFor or follow whenReady. The focus regions, the popup
 * service, the locale and the Logger's writer are shared by the tests, so what a test registers or
 * opens there has to be undone before the next one.
 */
import ko from 'knockout';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';
import type { MessageProps, MessageRecord } from 'zqs/zqmessage';
import 'zqs/zqmessages';
import { focusRegions, PopupService } from 'zqs/zqpopupcore';
import { flick } from '../../../test/fingers';
import { bind, switchLocale, whenReady } from '../../../test/page';

type MessageElement = HTMLElementTagNameMap['zq-message'];
type MessagesElement = HTMLElementTagNameMap['zq-messages'];

/**
 * Binds one message and returns its element. Of the others, only displayOptions and translations
 * are passed on, so anything else given there has no effect. The slot markup becomes the element's
 * content.
 */
async function showMessage(
  message: MessageRecord,
  others: MessageProps = {},
  slot = '',
): Promise<MessageElement> {
  const markup = `<zq-message message="[[message]]" display-options="[[displayOptions]]"
    translations="[[translations]]">${slot}</zq-message>`;
  await bind(markup, { message, displayOptions: others.displayOptions, translations: others.translations });
  return document.querySelector('zq-message')!;
}

const getCategory = (element: Element) => element.querySelector('.zq-message-category')!.textContent!.trim();
const closeBy = (element: Element) =>
  userEvent.click(element.querySelector<HTMLElement>('.zq-message-close')!);

describe('a message', () => {
  // Each row gives a message, its other properties, the text expected in the category's place and
  // the icon's class. With severity 'none' there is no category, so the summary 'S' moves up into
  // its place. The unknown 'critical' has no category either, but still gets an icon class made
  // with its name. A missing severity counts as an error.
  it.each<[MessageRecord, MessageProps, string, string | null]>([
    [{ severity: 'fatal', summary: 'S' }, {}, 'Error', 'zq-message-error-icon'],
    [{ severity: 'none', summary: 'S' }, {}, 'S', null],
    [{ severity: 'info', category: 'News', summary: 'S' }, {}, 'News', 'zq-message-info-icon'],
    [
      { severity: 'info', category: 'News', summary: 'S' },
      { displayOptions: { category: 'none' } },
      'S',
      'zq-message-info-icon',
    ],
    [
      { severity: 'info', summary: 'S' },
      { translations: { categories: { info: 'Hint' } } },
      'Hint',
      'zq-message-info-icon',
    ],
    [{ summary: 'S' }, {}, 'Error', 'zq-message-error-icon'],
    [{ severity: 'critical' as never, summary: 'S' }, {}, 'S', 'zq-message-critical-icon'],
  ])('says how serious it is: %o', async (message, others, category, iconClass) => {
    const element = await showMessage(message, others);
    expect(getCategory(element)).toBe(category);
    // Covers both cases in one check. Without an icon, the chain gives undefined, which becomes
    // null and equals null && true. With the right icon, both sides are true. An icon that is
    // missing although expected gives null against true and fails.
    expect(element.querySelector('.zq-message-status-icon')?.classList.contains(iconClass!) ?? null).toBe(
      iconClass && true,
    );
  });

  it('shows what the page puts in as its detail, and an icon of the page’s', async () => {
    const element = await showMessage(
      { summary: 'S', icon: 'data:image/png;base64,' },
      {},
      '<a slot="detail" href="#x">More</a>',
    );
    expect(element.querySelector('.zq-message-detail a')!.textContent).toBe('More');
    expect(element.querySelector<HTMLElement>('.zq-message-custom-icon')!.style.backgroundImage).toContain(
      'data:image/png',
    );
    // Without a severity, this message would show the error icon; the page's own icon takes its
    // place.
    expect(element.querySelector('.zq-message-status-icon')).toBeNull();
  });

  it('shows when something has happened, as far as that can be read', async () => {
    const element = await showMessage({ summary: 'S', timestamp: new Date().toISOString() });
    const getTime = () => element.querySelector('.zq-message-timestamp')?.textContent?.trim();
    // What writes times loads on demand, which a busy machine takes its time for.
    await vi.waitFor(() => expect(getTime()).toMatch(/^\d\d:\d\d\s[AP]M$/));
    const error = vi.fn();
    Logger.option('writer', { error });
    // The same element gets a time that can't be parsed: the timestamp must vanish while the
    // message stays, and exactly one error may be written.
    element.message = { summary: 'S', timestamp: 'yesterday' };
    await vi.waitFor(() => expect(getTime()).toBeUndefined());
    expect(error).toHaveBeenCalledOnce();
  });

  it.each([
    ['en', '12/01/20, 08:30 AM'],
    ['de', '01.12.20, 08:30'],
  ])('tells its time as people write it (%s)', async (locale, text) => {
    await switchLocale(locale);
    // Runs also when an expectation fails, so that German doesn't carry over into later tests.
    onTestFinished(() => switchLocale('en'));
    const element = await showMessage({ summary: 'S', timestamp: '2020-12-01T08:30:00' });
    await vi.waitFor(() => expect(element.querySelector('.zq-message-timestamp')).toBeTruthy());
    const time = element.querySelector('.zq-message-timestamp')!;
    const shown = time.textContent!;
    // Time formatters may put a narrow no-break space before AM, so any white space is made a
    // plain space first.
    expect(shown.replace(/\s/g, ' ')).toBe(text);
    element.style.width = '7rem';
    // Compares the right edges of time and message: even at 7rem, the time must not stick out.
    const [end, edge] = [time, element].map((part) => part.getBoundingClientRect().right);
    expect(end).toBeLessThan(edge);
  });

  it('closes by Escape, and tells why', async () => {
    const element = await showMessage({ summary: 'S' });
    const closed = vi.fn();
    // Keeps just the type of the user's event. A message that closes by itself would record
    // undefined here.
    element.addEventListener('zqClose', (event) => closed(event.detail?.originalEvent?.type));
    // The key handler sits on the message's container, so the focus must be inside for Escape to
    // reach it. The category has tabindex -1 and so can take it.
    element.querySelector<HTMLElement>('.zq-message-category')!.focus();
    await userEvent.keyboard('{Escape}');
    await vi.waitFor(() => expect(closed).toHaveBeenCalledExactlyOnceWith('keydown'));
    expect(element.hidden).toBe(true);
    // An empty record doesn't bring a closed message back, whereas one with a summary does, as the
    // loop shows.
    element.message = {};
    expect(element.hidden).toBe(true);
    // The second one comes while the first is still closing.
    for (const summary of ['Something else', 'More']) {
      element.message = { summary };
      await whenReady();
      expect(element.hidden).toBe(false);
      element.close();
    }
    await whenReady();
    expect(element.hidden).toBe(true);
  });

  it('closes by itself after its time, and never by the user where the page says so', async () => {
    const element = await showMessage({ summary: 'S', autoTimeout: 50, closeAffordance: 'none' });
    expect(element.querySelector('.zq-message-close')).toBeNull();
    await vi.waitFor(() => expect(element.hidden).toBe(true));
  });

  it.each(['open', 'close'])(
    'leaves the page ready when a binding takes it away at its %s',
    async (action) => {
      const isShown = ko.observable(false);
      const markup =
        '<zq-bind-if test="[[isShown]]"><zq-message message="[[{}]]" on-zq-animate-start="[[start]]"></zq-message></zq-bind-if>';
      const start = vi.fn((event: CustomEvent<{ action: string }>) => event.detail.action);
      await bind(markup, { isShown, start });
      isShown(true);
      if (action === 'close') {
        // The opening has to be over first, so that the removal below falls into the closing
        // animation and not into the opening.
        await whenReady();
        document.querySelector('zq-message')!.close();
      }
      await vi.waitFor(() => expect(start).toHaveLastReturnedWith(action));
      // Takes the element out just after its animation has started. The test can pass only if
      // whenReady still resolves, so an animation cut short must not keep the page busy.
      isShown(false);
      await whenReady();
      expect(document.querySelector('zq-message')).toBeNull();
    },
  );

  it('doesn’t go from under somebody who is at it', async () => {
    const element = await showMessage({ summary: 'S' });
    document.body.insertAdjacentHTML('beforeend', '<i style="position: fixed; bottom: 0">Elsewhere</i>');
    // Moves the pointer away from the message, so that only the focus is left to hold it open.
    await userEvent.hover(document.querySelector('i')!);
    element.message = { summary: 'S', autoTimeout: 50 };
    // Its time begins when it comes back.
    document.querySelector('i')!.before(element);
    element.querySelector<HTMLElement>('.zq-message-category')!.focus();
    const going = vi.fn();
    element.addEventListener('zqAnimateStart', going);
    // Waits well past the autoTimeout of 50, so that a timer that took no notice of the focus
    // would have started the closing by now.
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect(going).not.toHaveBeenCalled();
    // Once the focus is gone, nothing holds the message any longer, and it closes without further
    // input.
    (document.activeElement as HTMLElement).blur();
    await vi.waitFor(() => expect(element.hidden).toBe(true));
  });
});

describe('messages', () => {
  // Makes a new array at each call, so that a test that adds or removes rows doesn't affect
  // another.
  const records = () =>
    ko.observableArray([
      { id: 1, summary: 'one' },
      { id: 2, summary: 'two' },
      { id: 3, summary: 'three' },
    ]);

  // Binds a button and a group of three messages. The button is where the focus comes from and
  // should return to. The attributes go into the group's tag, for example a position, and the
  // returned list changes the messages while they show.
  async function show(
    attributes = '',
  ): Promise<{ element: MessagesElement; list: ReturnType<typeof records> }> {
    const list = records();
    const data = new ArrayDataProvider(list, { keyAttributes: 'id' });
    await bind(`<button>Work</button><zq-messages messages="[[data]]" ${attributes}></zq-messages>`, {
      data,
    });
    return { element: document.querySelector('zq-messages')!, list };
  }

  const getMessages = () => [...document.querySelectorAll('zq-message')];

  it('lead the focus to the next one, and at the end back to where it was', async () => {
    const { element } = await show();
    const button = document.querySelector('button')!;
    button.focus();
    await userEvent.keyboard('{F6}');
    expect(getMessages()[0].contains(document.activeElement)).toBe(true);
    // The first message is looked up anew each time: a closed one leaves the document, and the
    // next moves up to index 0. The counts run 3, 2, 1, and after the last the whole group hides.
    await closeBy(getMessages()[0]);
    await vi.waitFor(() => expect(getMessages().length).toBe(2));
    expect(getMessages()[0].contains(document.activeElement)).toBe(true);
    await closeBy(getMessages()[0]);
    await vi.waitFor(() => expect(getMessages().length).toBe(1));
    await closeBy(getMessages()[0]);
    await vi.waitFor(() => expect(element.hidden).toBe(true));
    expect(document.activeElement).toBe(button);
  });

  it('lead the focus on also when the page takes away at once what somebody closes', async () => {
    // Removes the message during its own zqClose event, so the group must find the next one to
    // focus although the closed one has already left the document.
    const remove = ({ target }: Event) => (target as Element).remove();
    const message = '<zq-message message="[[{}]]" on-zq-close="[[remove]]"></zq-message>';
    await bind(`<button>Work</button><zq-messages>${message}${message}</zq-messages>`, { remove });
    const button = document.querySelector('button')!;
    button.focus();
    await userEvent.keyboard('{F6}{Escape}');
    await vi.waitFor(() => expect(getMessages().length).toBe(1));
    expect(getMessages()[0].contains(document.activeElement)).toBe(true);
    await userEvent.keyboard('{Escape}');
    await vi.waitFor(() => expect(getMessages().length).toBe(0));
    expect(document.activeElement).toBe(button);
  });

  it('close all at once, also those that have only just come', async () => {
    const { element } = await show();
    // This one is put in by hand, with no binding and no record. closeAll follows in the same
    // task, so the element has had no time to settle, yet the group may hide only when it too has
    // closed.
    const latest = document.createElement('zq-message');
    latest.setAttribute('data-zq-binding-provider', 'none');
    getMessages()[0].before(latest);
    element.closeAll();
    await vi.waitFor(() => expect(element.hidden).toBe(true));
  });

  it('leave the focus to who has gone on elsewhere', async () => {
    const { element } = await show();
    const [main] = document.getElementsByTagName('main');
    const field = main.appendChild(document.createElement('input'));
    document.querySelector('button')!.focus();
    await userEvent.keyboard('{F6}');
    // The user came to the messages from the button but has since moved on to this field. Closing
    // must not pull the focus back to the button.
    field.focus();
    element.closeAll();
    await vi.waitFor(() => expect(element.hidden).toBe(true));
    expect(document.activeElement).toBe(field);
  });

  it('leave the focus where it is when they go by themselves', async () => {
    const { element } = await show();
    document.querySelector('button')!.focus();
    await userEvent.keyboard('{F6}');
    const dialog = document.body.appendChild(document.createElement('div'));
    // A div takes the focus from a script only if it has a tabIndex; -1 keeps it out of the tab
    // order.
    dialog.tabIndex = -1;
    // Inside another region, as in a popup, the way back stays known.
    const region = { element: dialog, focus: () => false };
    focusRegions.register(region);
    // The registry is shared, so a region left in it would still be there for F6 in later tests.
    onTestFinished(() => focusRegions.unregister(region));
    dialog.focus();
    element.closeAll();
    await vi.waitFor(() => expect(element.hidden).toBe(true));
    expect(document.activeElement).toBe(dialog);
  });

  it('lead back to the field that somebody has left by a press beside it', async () => {
    await show();
    const button = document.querySelector('button')!;
    button.focus();
    // After a blur, document.activeElement is the body, just as after a press on empty space. The
    // way back must therefore come from what was remembered, not from where the focus is when F6
    // is pressed.
    button.blur();
    await userEvent.keyboard('{F6}');
    expect(getMessages()[0].contains(document.activeElement)).toBe(true);
    await userEvent.keyboard('{F6}');
    expect(document.activeElement).toBe(button);
  });

  it('are no stop for F6 on a hidden tab or a screen that was left', async () => {
    const other = { focus: vi.fn(() => true) };
    focusRegions.register(other);
    onTestFinished(() => focusRegions.unregister(other));
    await show();
    const [main] = document.getElementsByTagName('main');
    // The page is first hidden and then removed, with no reset between. Each time F6 has to pass
    // over the messages and reach the other region, so two presses make two calls.
    for (const leave of [() => main.style.setProperty('display', 'none'), () => main.remove()]) {
      leave();
      await userEvent.keyboard('{F6}');
    }
    expect(other.focus).toHaveBeenCalledTimes(2);
  });

  it('float above the page while they have a position, and leave nothing there', async () => {
    const { element, list } = await show('position="{}"');
    expect(element.closest('.zq-messages-layer')).not.toBeNull();
    // Without a position, the group must leave the layer and go on showing in the page.
    element.position = null;
    await whenReady();
    expect([element.closest('.zq-messages-layer'), element.hidden]).toEqual([null, false]);
    element.position = {};
    await whenReady();
    list.removeAll();
    await vi.waitFor(() => expect(element.hidden).toBe(true));
    // An empty group must leave neither a layer nor a zq-surrogate in the document, even though it
    // still has a position.
    expect(document.querySelector('#zq-popup-layers > *, zq-surrogate')).toBeNull();
    // A new row brings the hidden group back, so that the removal below starts from an open one.
    list.push({ id: 4, summary: 'four' });
    await vi.waitFor(() => expect(element.hidden).toBe(false));
    element.remove();
    await whenReady();
    expect(document.querySelector('#zq-popup-layers > *, zq-surrogate')).toBeNull();
  });

  it('float in sight of a page that has scrolled, clear of each other', async () => {
    const place = '<zq-messages messages="[[data]]" position="[[{}]]"></zq-messages>';
    const data = new ArrayDataProvider([{ id: 1, summary: 'one' }], { keyAttributes: 'id' });
    await bind(`<p style="height: 3000px"></p>${place}${place}`, { data });
    window.scrollTo(0, 500);
    await vi.waitFor(() => {
      const [first, second] = getMessages().map((message) => message.getBoundingClientRect());
      // Client rectangles count from the window's edge, so the scroll by 500 must make no
      // difference to the 8 pixels. The second group starts 8 below the first: if that ends at 68,
      // the second begins at 76. Heights may be fractions, hence toBeCloseTo.
      expect(first.top).toBe(8);
      expect(second.top).toBeCloseTo(first.bottom + 8);
    });
  });

  it('stay in sight where others take up the whole window', async () => {
    const place = (id: string) =>
      `<zq-messages id="${id}" messages="[[${id}]]" position="[[{}]]"></zq-messages>`;
    const make = (count: number) =>
      new ArrayDataProvider(
        Array.from({ length: count }, (_, id) => ({ id, summary: 'S' })),
        { keyAttributes: 'id' },
      );
    await bind(`${place('many')}${place('few')}`, { many: make(30), few: make(1) });
    const getBox = (id: string) => document.getElementById(id)!.getBoundingClientRect();
    // Thirty messages are more than fit, so the group must stop growing at the window's height.
    await vi.waitFor(() => expect(getBox('many').height).toBe(window.innerHeight));
    // Gives a late placement time to show. Without the pause, the check could pass on a position
    // that is about to change.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(getBox('few').top).toBeGreaterThanOrEqual(0);
    // A finger reaches those below the window.
    expect(getComputedStyle(document.querySelector('#many .zq-message-container')!).touchAction).toBe(
      'pan-y',
    );
    // A mouse pulls at their scroll bar, which gets a press where their edges do.
    const { left, bottom } = getBox('many');
    expect(document.elementFromPoint(left + 2, bottom - 2)?.id).toBe('many');
  });

  // With 0, the group is still empty when the dialog opens; with 1, it already shows a message
  // that the dialog then covers. In both cases a new message must come out on top.
  it.each([0, 1])('show before the dialog that they come from, also after %i others', async (count) => {
    const earlier = Array.from({ length: count }, () => ({ id: 0, summary: 'Read long ago' }));
    const list = ko.observableArray<MessageRecord & { id: number }>(earlier);
    const data = new ArrayDataProvider(list, { keyAttributes: 'id' });
    await bind('<zq-messages messages="[[data]]" position="[[{}]]"></zq-messages>', { data });
    const popup = document.createElement('div');
    Object.assign(popup, { tabIndex: 0, style: 'position: fixed; inset: 0' });
    PopupService.getInstance().open({ popup, modality: 'modal' });
    popup.focus();
    // The dialog fills the window, so the element hit at this point tells whether the message or
    // the dialog is in front. With no message yet, the answer is false.
    const isInFront = () => getMessages()[0]?.contains(document.elementFromPoint(60, 30)) ?? false;
    expect(isInFront()).toBe(false);
    list.push({ id: 1, summary: 'Not saved' });
    await vi.waitFor(() => expect(isInFront()).toBe(true));
    await userEvent.keyboard('{F6}');
    // F6 must reach the messages even while a modal dialog is open.
    expect(getMessages()[0].contains(document.activeElement)).toBe(true);
    PopupService.getInstance().closeImplicitly({ popup });
  });

  it.each(['zq-messages', 'zq-message'])(
    'leave nothing behind when the page loses %s halfway',
    async (name) => {
      const { element } = await show('position="{}"');
      element.closeAll();
      // The closing has begun but not ended when the parts go. querySelectorAll returns a fixed
      // list, so removing elements while looping over it skips none.
      for (const part of document.querySelectorAll(name)) part.remove();
      await whenReady();
      expect(document.querySelector('#zq-popup-layers > *, zq-surrogate')).toBeNull();
    },
  );

  it('go with a swipe, and let a finger scroll the page unless they float above it', async () => {
    // Set before the messages are made, so that they find touch support from the start.
    const touch = vi.spyOn(DomUtils, 'isTouchSupported').mockReturnValue(true);
    const { element } = await show();
    const getContainer = () => element.querySelector<HTMLElement>('.zq-message-container')!;
    // With 'pan-y' the browser scrolls up and down by finger and leaves sideways moves to the
    // swipe, hence the flick along x.
    expect(getContainer().style.touchAction).toBe('pan-y');
    flick(getContainer(), 5000, 0);
    await vi.waitFor(() => expect(getMessages().length).toBe(2));
    element.position = {};
    await whenReady();
    // A floating group turns off the browser's own panning altogether, so a flick upwards can
    // dismiss a message too.
    expect(getContainer().style.touchAction).toBe('none');
    flick(getContainer(), 0, -5000);
    await vi.waitFor(() => expect(getMessages().length).toBe(1));
    // In a dialog or drawer, there may be more below them.
    const popup = await bind('<zq-message></zq-message>');
    PopupService.getInstance().open({ popup });
    await whenReady();
    expect(popup.querySelector<HTMLElement>('.zq-message-container')!.style.touchAction).toBe('pan-y');
    PopupService.getInstance().closeImplicitly({ popup });
    // Otherwise the page would still claim touch support in later tests.
    touch.mockRestore();
  });

  it('are read out, and take in nothing else', async () => {
    const error = vi.fn();
    Logger.option('writer', { error });
    await bind(
      '<zq-messages><div>?</div><zq-message message=\'{"summary": "Door open"}\'></zq-message></zq-messages>',
    );
    // The stray DIV is reported by its tag name in the first error written.
    expect(error.mock.calls[0][0]).toContain('Found <DIV> instead.');
    await vi.waitFor(() =>
      expect(document.querySelector('[role="log"]')?.textContent).toContain('Error: Door open.'),
    );
  });
});
