/*
 * Drives the dialog in a real browser: focus, keys, popups, slots, bindings, moving, placing and
 * resizing, and at the end the resizer on a plain element. Before each test a page with an opener
 * button and a closed dialog is built, and many tests build it again with other attributes or
 * content. The variables opener, dialog and log belong to the latest of these pages. Opening,
 * closing and rendering take time, so tests mostly wait for whenReady before they look at the
 * result.
 */
import ko from 'knockout';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { zqResizable } from 'zqs/zqdialog';
import 'zqs/zqinputtext';
import 'zqs/zqpopup';
import { focusRegions, ZOrderUtils } from 'zqs/zqpopupcore';
import { bind, whenReady } from '../../../test/page';
import { type Axis, resizeBox } from '../resized-box';

type DialogElement = HTMLElementTagNameMap['zq-dialog'];

let opener: HTMLElement;
let dialog: DialogElement;
let log: string[];

/**
 * Replaces the whole body, so elements taken from an earlier page are stale after a second call in
 * the same test. It ends with the focus on the opener, which is where the focus should return to
 * when the dialog closes.
 */
async function show(
  attributes = '',
  content = '<input id="first"><button id="last">OK</button>',
): Promise<void> {
  document.body.innerHTML = `<main data-zq-binding-provider="none"><button id="opener">Open</button>
    <zq-dialog id="dialog" dialog-title="Report" ${attributes}>${content}</zq-dialog></main>`;
  await whenReady();
  opener = document.getElementById('opener')!;
  dialog = document.getElementById('dialog') as DialogElement;
  log = [];
  // The names are pushed as the events arrive, so comparing the log with a list checks their order
  // as well as their number.
  for (const type of ['zqBeforeOpen', 'zqOpen', 'zqFocus', 'zqBeforeClose', 'zqClose']) {
    dialog.addEventListener(type, () => log.push(type));
  }
  opener.focus();
}

/**
 * Doesn't check that the dialog is open afterwards, because one test has a listener that refuses
 * it.
 */
async function open(): Promise<void> {
  dialog.open();
  await whenReady();
}

/**
 * Besides the state of the dialog, this looks for what an opening may leave in the page: an
 * overlay, a surrogate, a filled layer container or a scroll lock. An empty or absent container
 * passes, as the selector asks for its children.
 */
function expectPageBack(): void {
  expect(dialog.isOpen()).toBe(false);
  expect(document.querySelector('.zq-popup-overlay, zq-surrogate, #zq-popup-layers > *')).toBeNull();
  expect(document.documentElement.hasAttribute('data-zq-scroll-lock')).toBe(false);
}

beforeEach(() => show());

// The ring of Tab stops is Close, first, last. Opening skips Close in favour of the content;
// Shift+Tab then goes to Close and round to last, and Tab from there comes round to Close again.
it('takes the focus, keeps it, and gives it back', async () => {
  await open();
  expect(document.activeElement?.id).toBe('first');
  expect(document.getElementById(dialog.getAttribute('aria-labelledby')!)!.textContent).toBe('Report');
  await userEvent.tab({ shift: true });
  expect(document.activeElement?.textContent).toBe('Close');
  await userEvent.tab({ shift: true });
  expect(document.activeElement?.id).toBe('last');
  await userEvent.tab();
  expect(document.activeElement?.textContent).toBe('Close');
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expect(log).toEqual(['zqBeforeOpen', 'zqOpen', 'zqFocus', 'zqBeforeClose', 'zqClose']);
  expect(document.activeElement).toBe(opener);
  expectPageBack();
});

it('gives the focus back to where the user came from, also through other dialogs', async () => {
  const next = document.createElement('zq-dialog') as DialogElement;
  next.append(document.createElement('button'));
  opener.after(next);
  await whenReady();
  await open();
  // Each turn opens one dialog before it closes the other, so the focus moves on while its former
  // place goes away. After opener, dialog, next and dialog, the last closing must still find the
  // opener.
  for (const [from, to] of [
    [dialog, next],
    [next, dialog],
  ]) {
    to.open();
    from.close();
    await whenReady();
    expect(to.contains(document.activeElement)).toBe(true);
  }
  dialog.close();
  await whenReady();
  expect(document.activeElement).toBe(opener);
});

it.each([
  ['to what its opener stood in, where that has gone', '{Delete}', 'hall'],
  // People go on where they look. A list that gets the focus might scroll away from there.
  ['nowhere, where that has gone and a mouse has pressed it', '', ''],
])('gives the focus %s', async (_, key, id) => {
  const hall = document.createElement('ul');
  Object.assign(hall, { id: 'hall', tabIndex: 0, innerHTML: '<li><button>Delete</button></li>' });
  opener.after(hall);
  const button = hall.querySelector('button')!;
  // With a key, keydown opens the dialog; with the mouse, click does. The two rows differ in
  // nothing else up to here.
  for (const type of ['keydown', 'click']) button.addEventListener(type, () => dialog.open());
  button.focus();
  if (key) await userEvent.keyboard(key);
  else await userEvent.click(button);
  await whenReady();
  // The button that led to the dialog goes while the dialog is open, as a deleted row of a list
  // would. In the mouse case the expected empty id is that of the body, which is active when no
  // element has the focus.
  hall.firstChild!.remove();
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expect(document.activeElement?.id).toBe(id);
});

it('gives the focus to the dialog that it stands above, where a mouse has pressed what has gone there', async () => {
  const question = document.createElement('zq-dialog') as DialogElement;
  opener.after(question);
  await open();
  const button = document.getElementById('last')!;
  button.onclick = () => question.open();
  await userEvent.click(button);
  await whenReady();
  // What the user pressed is gone before the upper dialog closes, so the focus can't return to it.
  // It must go to the lower dialog itself, or the Escape below would have nothing to act on.
  button.remove();
  question.close();
  await whenReady();
  expect(document.activeElement).toBe(dialog);
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expectPageBack();
});

// In the second row the field that asks for the focus is disabled and can't take it, so the first
// field gets it as usual.
it.each([
  ['<input id="first"><input id="wanted" autofocus>', 'wanted'],
  ['<input id="first"><input autofocus disabled>', 'first'],
])('gives the focus to what asks for it, as far as that takes it: %s', async (content, id) => {
  await show('', content);
  await open();
  expect(document.activeElement?.id).toBe(id);
});

it('leaves the focus to a field that the page adds and focuses once it is open', async () => {
  const field = document.createElement('zq-input-text');
  // The page sets the focus from within the zqOpen listener. The dialog, which sets its own focus
  // on opening, must not take it away again.
  dialog.addEventListener('zqOpen', () => {
    document.getElementById('first')!.after(field);
    field.focus();
  });
  await open();
  // Asks for containment, since an element inside the field may be what really holds the focus.
  expect(field.contains(document.activeElement)).toBe(true);
});

it('leaves the focus where the user has gone before it was all open', async () => {
  let endAnimation!: () => void;
  // Cancelling the event and keeping its endCallback holds the dialog in the status "opening"
  // until the test calls that function.
  const hold = (event: Event) => {
    event.preventDefault();
    endAnimation = (event as CustomEvent).detail.endCallback;
  };
  for (const [selector, expected] of [
    ['#last', 'last'],
    // A press beside the fields, such as the second one of a double click on the opener, leads to the dialog itself.
    ['#dialog', 'first'],
    // Tab begins with the close button.
    ['#dialog .zq-dialog-header button', 'first'],
  ]) {
    // Only once, so that the closing at the end of each turn runs its animation without being
    // held.
    dialog.addEventListener('zqAnimateStart', hold, { once: true });
    dialog.open();
    await vi.waitFor(() => expect(ZOrderUtils.getStatus(dialog)).toBe('opening'));
    document.querySelector<HTMLElement>(selector)!.focus();
    endAnimation();
    await whenReady();
    expect(document.activeElement?.id).toBe(expected);
    dialog.close();
    await whenReady();
  }
});

it('keeps the keys when what had the focus takes it no more', async () => {
  await open();
  const button = document.getElementById('last') as HTMLButtonElement;
  // The button is enabled first, because on the second call it is still disabled from the first
  // and couldn't take the focus. The browser may move the focus to the body a little later, hence
  // the wait.
  const lose = async () => {
    button.disabled = false;
    button.focus();
    button.disabled = true;
    await vi.waitFor(() => expect(document.activeElement).toBe(document.body));
  };
  await lose();
  // The focus is on the body now, yet Shift+Tab must go on from where it was: from the disabled
  // last button back to the first field.
  await userEvent.tab({ shift: true });
  expect(document.activeElement?.id).toBe('first');
  await lose();
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expectPageBack();
});

it('leads Tab back to its beginning from a frame at its end', async () => {
  await show('', '<iframe srcdoc="<button>In the frame</button>"></iframe>');
  await open();
  dialog.close();
  await whenReady();
  // Added after a first opening and closing, so it stands behind anything these have put at the
  // end of the body. Tab must not reach it from the frame when the dialog opens again.
  const behind = document.createElement('button');
  document.body.append(behind);
  await open();
  const frame = dialog.querySelector('iframe')!;
  // The document of a frame loads on its own time, so its button has to be waited for.
  await expect.poll(() => frame.contentDocument?.querySelector('button')).toBeTruthy();
  frame.contentDocument!.querySelector('button')!.focus();
  await userEvent.tab();
  expect(document.activeElement?.textContent).toBe('Close');
});

it('leads Tab back from a frame at its beginning, and not into the dialog behind', async () => {
  const frame = '<iframe srcdoc="<button>In the frame</button>"></iframe>';
  // Without a close button the frame is the first stop in the dialog, so Shift+Tab from its button
  // has to lead round to the last one.
  await show('cancel-behavior="escape"', `${frame}<button id="last">OK</button>`);
  const behind = document.createElement('zq-dialog') as DialogElement;
  behind.append(document.createElement('button'));
  opener.after(behind);
  await whenReady();
  behind.open();
  await whenReady();
  await open();
  // Looks everything up anew at each poll, because the frame gets another document once its
  // content has loaded.
  const getButton = () => dialog.querySelector('iframe')!.contentDocument?.querySelector('button');
  await expect.poll(getButton).toBeTruthy();
  getButton()!.focus();
  await userEvent.tab({ shift: true });
  expect(document.activeElement?.id).toBe('last');
});

it('lets Tab go on in a box of another library that floats above it, and come back from there', async () => {
  const box = document.createElement('div');
  box.style.cssText = 'position: fixed; top: 0; z-index: 9999';
  box.innerHTML = '<input id="address"><input id="text">';
  // An empty list over the whole window, also above the dialog but with nothing to go to. It must
  // not hinder Tab in the box or on the way back.
  const suggestions = document.createElement('ul');
  suggestions.style.cssText = 'position: fixed; inset: 0; z-index: 9999';
  document.body.append(box, suggestions);
  await open();
  document.getElementById('address')!.focus();
  const way: (string | undefined)[] = [];
  // Starting at address, Tab goes to text, Shift+Tab back to address, and another Shift+Tab out of
  // the box to the last button of the dialog.
  for (const shift of [false, true, true]) {
    await userEvent.tab({ shift });
    way.push(document.activeElement?.id);
  }
  expect(way).toEqual(['text', 'address', 'last']);
});

it('leaves the focus to a control that is pressed in its own header', async () => {
  await show('', '<div slot="header"><input id="search"></div><input>');
  await open();
  const search = document.getElementById('search')!;
  const left = vi.fn();
  search.focus();
  // Added after the field has got the focus. Counting blur events also catches a focus that leaves
  // and comes back at once, which a look at the active element would miss.
  search.addEventListener('blur', left);
  await userEvent.click(search);
  expect(left).not.toHaveBeenCalled();
});

it('keeps a popup of its content open when somebody presses on the text there', async () => {
  await show('', '<button id="first">More</button><zq-popup><p id="text">Text</p></zq-popup>');
  await open();
  const popup = dialog.querySelector('zq-popup')!;
  popup.open('#first');
  await whenReady();
  await userEvent.click(document.getElementById('text')!);
  await whenReady();
  expect(popup.isOpen()).toBe(true);
  await userEvent.keyboard('{Escape}');
  await whenReady();
  // One Escape closes just the uppermost layer: the popup goes and the dialog under it stays.
  expect([popup.isOpen(), dialog.isOpen()]).toEqual([false, true]);
});

it('has the footer buttons that its bindings say', async () => {
  const isAdmin = ko.observable(true);
  const main = await bind(
    `<zq-dialog>Text<button slot="footer">Close</button>
      <zq-bind-if test="[[isAdmin]]"><button slot="footer">Delete</button></zq-bind-if></zq-dialog>`,
    { isAdmin },
  );
  // Runs of white space become one space, so line breaks in the markup don't count. The body is
  // read too, to show that the conditional button doesn't end up there.
  const getTexts = () =>
    ['body-wrapper', 'footer'].map((part) =>
      main.querySelector(`.zq-dialog-${part}`)!.textContent.replace(/\s+/g, ' ').trim(),
    );
  expect(getTexts()).toEqual(['Text', 'CloseDelete']);
  // Read without a wait: the footer has to follow the observable at once, and the button must
  // return behind "Close".
  isAdmin(false);
  expect(getTexts()).toEqual(['Text', 'Close']);
  isAdmin(true);
  expect(getTexts()).toEqual(['Text', 'CloseDelete']);
});

it('lets the keys scroll a long text', async () => {
  // The text is higher than the window and holds nothing to focus, so the scrolling content itself
  // has to become a Tab stop after the close button.
  await show('', '<p style="height: 200vh">The night shift found the belt standing still.</p>');
  await open();
  const text = dialog.querySelector('.zq-dialog-content')!;
  expect(document.activeElement?.textContent).toBe('Close');
  await userEvent.tab();
  expect(document.activeElement).toBe(text);
  await userEvent.keyboard('{End}');
  // The browser may scroll in steps after the key press, so the position is polled.
  await vi.waitFor(() => expect(text.scrollTop).toBeGreaterThan(0));
  await userEvent.tab();
  expect(document.activeElement?.textContent).toBe('Close');
});

// The columns are the behaviour, whether there is a close button and whether Escape closes. With
// "icon" both ways work, with "none" neither.
it.each([
  ['icon', true, true],
  ['escape', false, true],
  ['none', false, false],
])('with the cancel behaviour "%s"', async (behavior, hasButton, closesByEscape) => {
  await show(`cancel-behavior="${behavior}"`);
  await open();
  expect(dialog.querySelector('.zq-dialog-header-close-wrapper') !== null).toBe(hasButton);
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expect(dialog.isOpen()).toBe(!closesByEscape);
});

it.each([
  '<p>1</p><p slot="footer">2</p>',
  // The buttons may come only with the record.
  '<p>1</p>',
])('takes in what a virtual-DOM tree adds to it later, beside %s', async (content) => {
  await show('', content);
  // An empty slot name stands for the body. The loop follows the order of the parts in the page,
  // so the elements found below come in the order header, body, footer.
  for (const slot of ['', 'header', 'footer']) {
    const added = document.createElement('i');
    added.slot = slot;
    dialog.insertBefore(added, null);
  }
  const parts = Array.from(dialog.querySelectorAll('i'), ({ parentElement }) => parentElement?.classList[0]);
  expect(parts).toEqual(['zq-dialog-header', 'zq-dialog-body-wrapper', 'zq-dialog-footer']);
});

it('takes what the page adds later into its content, and its own parts around that', async () => {
  await show('resize-behavior="resizable"', '<p>Speed</p><p slot="footer">OK</p>');
  const added = document.createElement('template');
  added.innerHTML = '<i>100</i><i slot="footer">Help</i>';
  // Goes through several ways of adding: a fragment whose children belong to different parts,
  // plain strings at both ends, and a single text node. In the content they must read "The usual
  // ", "Speed", "100", " rpm", "!".
  dialog.append(added.content, ' rpm');
  dialog.prepend('The ', 'usual ');
  expect(dialog.appendChild(new Text('!')).isConnected).toBe(true);
  await open();
  const getText = (part: string) => dialog.querySelector(`.zq-dialog-${part}`)!.textContent;
  expect([getText('content'), getText('footer')]).toEqual(['The usual Speed100 rpm!', 'OKHelp']);
  // The handles belong around the content, so they must be children of the dialog itself although
  // nodes appended by the page are led into its parts.
  expect(dialog.querySelector('.zq-resizable-handle')!.parentElement).toBe(dialog);
});

it.each([
  ["text: rows().join('')", ''],
  ['if: rows().length > 2', `<i data-bind="text: rows().join('')"></i>`],
  ['foreach: rows', '<i data-bind="text: $data"></i>'],
  ['template: { foreach: rows }', '<i data-bind="text: $data"></i>'],
])('shows below its title what a binding on it makes later: %s', async (binding, content) => {
  // Two rows at first, so the "if" case starts with nothing, as 2 > 2 is false, and its content
  // comes only with the third row. After the pushes and the shift, 2, 3 and 4 remain.
  const rows = ko.observableArray([1, 2]);
  const viewModel = ko.observable({ rows });
  await bind(`<zq-dialog dialog-title="Rows" data-bind="${binding}">${content}</zq-dialog>`, viewModel);
  const getText = (part: string) => document.querySelector(`main:last-child .zq-dialog-${part}`)?.textContent;
  rows.push(3);
  rows.push(4);
  rows.shift();
  expect([getText('title'), getText('content')]).toEqual(['Rows', '234']);
  // Brings a different array, not just a change in the old one, so the bindings have to run again
  // against the new view model.
  viewModel({ rows: ko.observableArray([4, 5, 6]) });
  expect(getText('content')).toBe('456');
});

it('takes the focus to what the page has filled it with anew, and closes by key', async () => {
  dialog.innerHTML = '<button id="new">New</button>';
  await open();
  expect(document.activeElement?.id).toBe('new');
  dialog.close();
  await whenReady();
  // Now there is only text. With the close button left as a stop, Escape must still arrive at the
  // dialog.
  dialog.innerHTML = 'Nothing to go to';
  await open();
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expectPageBack();
});

it('stays where a listener refuses to let it close or open', async () => {
  const refuse = (event: Event) => event.preventDefault();
  // Refuses a single time, so the second open below goes through and the closing can be tested on
  // an open dialog.
  dialog.addEventListener('zqBeforeOpen', refuse, { once: true });
  await open();
  expect(dialog.isOpen()).toBe(false);
  await open();
  dialog.addEventListener('zqBeforeClose', refuse, { once: true });
  await userEvent.click(dialog.querySelector<HTMLElement>('.zq-dialog-header-close-wrapper button')!);
  await whenReady();
  expect(dialog.isOpen()).toBe(true);
});

it('has the name and the place that the page gives it', async () => {
  await show(
    'position.at.vertical="top" position.my.vertical="top"',
    '<div slot="header"><h2>Own</h2></div>',
  );
  await open();
  const { left, right, top } = dialog.getBoundingClientRect();
  expect(top).toBe(0);
  // Equal room on both sides: the page has set only the vertical place, so the dialog stays
  // centred across. Zero digits allow a difference of less than half a pixel.
  expect(left).toBeCloseTo(window.innerWidth - right, 0);
  expect(document.getElementById(dialog.getAttribute('aria-labelledby')!)!.textContent).toBe('Own');
});

it('has a text of the page as its title and name, also one that comes later', async () => {
  const title = ko.observable('');
  await bind(
    `<zq-dialog dialog-title="Report" initial-visibility="show">
       <zq-bind-text slot="header" value="[[title]]"></zq-bind-text>
     </zq-dialog>`,
    { title },
  );
  // Until then the other title stands there.
  expect(document.querySelector('zq-dialog h1')!.clientHeight).toBeGreaterThan(0);
  title('Press 4');
  const element = document.querySelector('zq-dialog')!;
  const name = document.getElementById(element.getAttribute('aria-labelledby')!)!;
  const header = element.querySelector('.zq-dialog-header')!;
  // The header also holds the close button, hence "Press 4Close". The name has the title alone,
  // and "Report" is in neither of them.
  expect([header.textContent, name.textContent]).toEqual(['Press 4Close', 'Press 4']);
});

it.each(['modeless', 'modal'] as const)('lets F6 into the page only where it is %s', async (modality) => {
  await show(`modality="${modality}"`);
  // The mock answers true but moves no focus, so what has the focus after the second F6 is decided
  // without this region.
  const region = { element: document.createElement('aside'), focus: vi.fn(() => true) };
  opener.after(region.element);
  focusRegions.register(region);
  await open();
  await userEvent.keyboard('{F6}');
  expect(region.focus).toHaveBeenCalledTimes(modality === 'modal' ? 0 : 1);
  // The registry outlives the page that show builds, so the region has to be taken out again.
  // After that, F6 leads to the opener where the page is in reach, and leaves a modal dialog
  // alone.
  focusRegions.unregister(region);
  await userEvent.keyboard('{F6}');
  expect(document.activeElement).toBe(modality === 'modal' ? document.getElementById('first') : opener);
});

describe.each(['opening', 'open', 'closing'] as const)('while it is %s', (stage) => {
  it.each(['zq-dialog', 'main'])('leaves nothing behind when the page loses %s', async (name) => {
    // Cancels the start of an animation and never calls its end, so the dialog stays in that
    // stage. It has to be listening before open or close is called.
    const hold = () => dialog.addEventListener('zqAnimateStart', (event) => event.preventDefault());
    if (stage === 'opening') hold();
    dialog.open();
    if (stage !== 'opening') await whenReady();
    if (stage === 'closing') {
      hold();
      dialog.close();
    }
    expect(ZOrderUtils.getStatus(dialog)).toBe(stage);
    // Either the dialog itself or the ancestor that it was written in goes, without any call to
    // close.
    document.querySelector(name)!.remove();
    await whenReady();
    expectPageBack();
  });
});

it('ends its bindings when the page takes it away while it is open', async () => {
  const report = ko.observable<{ name: string } | null>({ name: 'Press 4' });
  const isShown = ko.observable(true);
  await bind(
    `<zq-bind-if test="[[isShown]]">
       <zq-dialog dialog-title="[[report().name]]" initial-visibility="show"><p :title="[[report().name]]"></p></zq-dialog>
     </zq-bind-if>`,
    { report, isShown },
  );
  expect(report.getSubscriptionsCount()).toBeGreaterThan(0);
  isShown(false);
  // Checked before any wait. Both the title of the dialog and that of the paragraph read this
  // observable, so a count above zero would mean that one of them is still bound.
  expect(report.getSubscriptionsCount()).toBe(0);
  await whenReady();
  expect(document.querySelector('#zq-popup-layers > *')).toBeNull();
});

it.each(['', '<p></p>'])('is bound anew with the page while it is open, behind "%s"', async (before) => {
  const main = await bind(
    `${before}<zq-dialog dialog-title="[[name]]" initial-visibility="show"></zq-dialog>`,
    {
      name: 'Press 4',
    },
  );
  const element = document.querySelector('zq-dialog')!;
  // Each root comes twice, so the second round meets what the first one has left behind. Binding
  // from the body covers the dialog wherever it stands in the page.
  for (const root of [main, main, document.body, document.body]) {
    const name = ko.observable('Press 5');
    // Knockout refuses to bind an element a second time unless its former bindings have been
    // cleaned away.
    ko.cleanNode(root);
    ko.applyBindings({ name }, root);
    // The change after binding shows that the dialog listens to the new observable and hasn't just
    // read its first value.
    name('Press 6');
    await whenReady();
    expect([element.isOpen(), element.dialogTitle]).toEqual([true, 'Press 6']);
  }
});

it('is moved by its title bar, and stays there', async () => {
  await open();
  const title = dialog.querySelector<HTMLElement>('.zq-dialog-title')!;
  const { left, top } = dialog.getBoundingClientRect();
  const drop = vi.fn();
  dialog.addEventListener('zqDragStop', drop);
  // Both places count from the corner of the title: from y = 10 to y = -20 is 30 pixels up, with x
  // unchanged.
  await userEvent.dragAndDrop(title, title, {
    sourcePosition: { x: 10, y: 10 },
    targetPosition: { x: 10, y: -20 },
  });
  const moved = dialog.getBoundingClientRect();
  expect([moved.left, moved.top]).toEqual([left, top - 30]);
  expect(drop).toHaveBeenCalledOnce();
  expect(dialog.position).toMatchObject({ offset: { x: left, y: top - 30 } });
});

/** Presses the title bar, or moves the pointer that is there. */
function point(type: string, clientY: number): void {
  // Without a clientX the event has 0 there, so these moves are purely vertical. The same
  // pointerId makes the events parts of one drag.
  const event = new PointerEvent(type, { clientY, isPrimary: true, pointerId: 1, bubbles: true });
  dialog.querySelector('.zq-dialog-title')!.dispatchEvent(event);
}

it('can’t be moved out of the window on a longer page', async () => {
  document.body.insertAdjacentHTML('beforeend', '<div style="height: 300vh"></div>');
  // With the page scrolled by one window height, places in the window and places on the page
  // differ, so a mix-up of the two would show.
  scrollTo(0, innerHeight);
  await open();
  // Browsers throw when asked to capture a pointer that isn't active, and the pointer of these
  // made-up events isn't.
  vi.spyOn(HTMLElement.prototype, 'setPointerCapture').mockReturnValue();
  const { offsetHeight } = dialog.querySelector<HTMLElement>('.zq-dialog-header')!;
  point('pointerdown', 100);
  point('pointermove', -innerHeight);
  expect(dialog.getBoundingClientRect().top).toBe(0);
  point('pointermove', 2 * innerHeight);
  // At the lower end the header must stay in sight: in a window 600 high, a header of 40 stops at
  // 560.
  expect(dialog.getBoundingClientRect().top).toBe(innerHeight - offsetHeight);
  point('pointerup', 2 * innerHeight);
  vi.restoreAllMocks();
});

it('comes back to its place after closing in the middle of a move', async () => {
  await open();
  vi.spyOn(HTMLElement.prototype, 'setPointerCapture').mockReturnValue();
  point('pointerdown', 100);
  point('pointermove', 120);
  expect(dialog.classList).toContain('zq-dialog-dragging');
  dialog.close();
  await whenReady();
  // The dialog is closed by now, so the rest of the drag must have no effect: no place is kept and
  // the dragging class stays off.
  point('pointermove', 140);
  point('pointerup', 140);
  vi.restoreAllMocks();
  expect(dialog.position).toBeFalsy();
  expect(dialog.classList).not.toContain('zq-dialog-dragging');
});

it('stays in reach when it grows, and when the window shrinks', async () => {
  const { innerWidth, innerHeight } = window;
  const content = `<div id="content" style="height: 50px"></div>`;
  await show('', content);
  await open();
  // The content grows while the dialog is open, to 150 pixels less than the window. A dialog that
  // kept its old top might reach past the lower edge.
  document.getElementById('content')!.style.height = `${innerHeight - 150}px`;
  await vi.waitFor(() => expect(dialog.getBoundingClientRect().bottom).toBeLessThan(innerHeight));
  await page.viewport(innerWidth, 300);
  await vi.waitFor(() => expect(dialog.getBoundingClientRect().bottom).toBeLessThan(300));
  await page.viewport(innerWidth, innerHeight);
});

/**
 * Tests the middle of the element. Outside the window elementFromPoint gives null, and
 * contains(null) is false; something lying on top gives false as well.
 */
const isSeen = (element: Element) => {
  const { x, y, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
};

async function resizeWindow(width: number, height: number) {
  const { innerWidth, innerHeight } = window;
  // The size of the viewport lasts beyond a test, so it is put back even when the test fails. This
  // needs a running test, so call it from within one.
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(width, height);
}

it('brings the page to where it stands', async () => {
  await show('', '<button slot="footer">Go on</button>');
  opener.style.marginTop = '3000px';
  const corner = { horizontal: 'start', vertical: 'top' } as const;
  // The opener is 3000 pixels down and "none" forbids moving the dialog into view, so the page
  // itself has to scroll there.
  dialog.position = { my: corner, at: corner, of: '#opener', collision: 'none' };
  await open();
  expect(isSeen(dialog.querySelector('.zq-dialog-footer button')!)).toBe(true);
});

it('keeps its buttons in sight on a phone that lies on its side', async () => {
  await resizeWindow(740, 280);
  // The text is far higher than the window of 280, so it has to scroll by itself while the footer
  // stays in view.
  await show('', '<p style="height: 2000px">Text</p><button slot="footer">Go on</button>');
  await open();
  expect(isSeen(dialog.querySelector('.zq-dialog-footer button')!)).toBe(true);
});

it('scrolls as a whole on a page that is enlarged to 400 %, from its title to the last button', async () => {
  // A window of 1280 by 1024 enlarged four times leaves 320 by 256.
  await resizeWindow(320, 256);
  // Three buttons of 60 and the text of 120 need 300 pixels, more than the 256 there are, so a
  // footer that stays in place would leave no room for the text.
  const buttons = '<button style="width: 100%; height: 60px">Go on</button>'.repeat(3);
  await show('', `<p style="height: 120px">Text</p><div slot="footer">${buttons}</div>`);
  await open();
  expect(isSeen(dialog.querySelector('.zq-dialog-title')!)).toBe(true);
  for (const part of dialog.querySelectorAll('p, .zq-dialog-footer button')) {
    part.scrollIntoView();
    expect(isSeen(part), part.outerHTML).toBe(true);
  }
});

it('scrolls as a whole by keys, too, where it holds nothing to go to', async () => {
  await resizeWindow(320, 256);
  await show('cancel-behavior="escape"', '<p style="height: 200vh">The belt stands still.</p>');
  await open();
  // There is neither a close button nor a field here, so Tab has to reach the scrolling container
  // itself before End can move it.
  await userEvent.keyboard('{Tab}{End}');
  await vi.waitFor(() => expect(dialog.querySelector('.zq-dialog-container')!.scrollTop).toBeGreaterThan(0));
});

// All start from 100 by 50 and go 20 right and 20 down. For "nw" the width is 100 - 20 = 80 and
// the height 50 - 20 = 30, so left is 10 + 100 - 80 = 30. In proportion, the width gives the scale
// 1.2, which makes the height 60.
it.each<[Axis, boolean, object]>([
  ['se', false, { left: 10, top: 10, width: 120, height: 70 }],
  ['nw', false, { left: 30, top: 30, width: 80, height: 30 }],
  ['e', false, { left: 10, top: 10, width: 120, height: 50 }],
  ['se', true, { left: 10, top: 10, width: 120, height: 60 }],
])('resizes by the handle %s, in proportion: %s', (axis, keepsRatio, expected) => {
  const box = { left: 10, top: 10, width: 100, height: 50 };
  const limits = { minWidth: 20, minHeight: 30 };
  const area = { left: 0, top: 0, width: 500, height: 500 };
  expect(resizeBox(box, axis, { x: 20, y: 20 }, limits, area, keepsRatio)).toEqual(expected);
  // Far beyond the limits: "se" stops at a width of 490, as the area ends at 500 and the box
  // starts at 10, while "nw" shrinks to the minimum of 20.
  const far = resizeBox(box, axis, { x: 900, y: 900 }, limits, area, keepsRatio);
  // The extra tenth leaves room for the rounding of fractions when the box is scaled.
  expect(far.left + far.width).toBeLessThan(500.1);
  expect(far.width).toBeGreaterThanOrEqual(20);
});

it('is resized by its handles while it is open', async () => {
  await show('resize-behavior="resizable"');
  await open();
  const { width } = dialog.getBoundingClientRect();
  const corner = dialog.getNodeBySubId({ subId: 'zq-resizable-e' })!;
  expect(dialog.getSubIdByNode(corner)).toEqual({ subId: 'zq-resizable-e' });
  // From x = 5 to x = -25 on the right-hand handle makes the dialog 30 narrower.
  await userEvent.dragAndDrop(corner, corner, {
    sourcePosition: { x: 5, y: 20 },
    targetPosition: { x: -25, y: 20 },
    force: true,
  });
  expect(dialog.getBoundingClientRect().width).toBeCloseTo(width - 30, 0);
  dialog.close();
  await whenReady();
  // The handles exist only while the dialog is open; a closed one must not keep them.
  expect(dialog.querySelector('.zq-resizable-handle')).toBeNull();
});

it('can be pulled as wide as a percentage of the window allows', async () => {
  await show('resize-behavior="resizable" style="width: 300px; max-width: 90%"');
  await open();
  const corner = dialog.getNodeBySubId({ subId: 'zq-resizable-e' }) as HTMLElement;
  await userEvent.dragAndDrop(corner, corner, {
    sourcePosition: { x: 5, y: 20 },
    targetPosition: { x: 35, y: 20 },
    force: true,
  });
  // 300 and the pull of 30. If the 90 % were taken as 90 pixels, the width would be held far below
  // that.
  expect(dialog.offsetWidth).toBe(330);
});

describe('a resizable element', () => {
  const drag = async (options: Partial<ConstructorParameters<typeof zqResizable>[1]>) => {
    document.body.innerHTML = `<section style="position: absolute; width: 100px; height: 50px"><i></i></section>
      <aside style="position: absolute; left: 300px; width: 40px; height: 40px"></aside>`;
    const element = document.querySelector('section')!;
    // The options of the test come last, so they win over these defaults.
    new zqResizable(element, { handles: 'e', minWidth: 10, minHeight: 10, ...options });
    await userEvent.dragAndDrop(element.querySelector('.zq-resizable-e')!, element, {
      sourcePosition: { x: 1, y: 5 },
      targetPosition: { x: 130, y: 5 },
      force: true,
    });
    const getWidth = (selector: string) => document.querySelector<HTMLElement>(selector)!.offsetWidth;
    // Both numbers are growth, counted from the 100 and 40 pixels in the markup, so 0 means that
    // nothing has been resized.
    return { width: getWidth('section') - 100, otherWidth: getWidth('aside') - 40 };
  };

  it('takes others along', async () => {
    const { width, otherWidth } = await drag({ alsoResize: 'aside' });
    expect(width).toBeGreaterThan(20);
    // The follower grows by the same number of pixels, not by the same proportion.
    expect(otherWidth).toBe(width);
    // The handle "e" changes only the width, so a follower that takes part just in the height
    // stays as it is.
    expect((await drag({ alsoResize: { aside: ['height'] } })).otherWidth).toBe(0);
  });

  it('keeps its size while it is disabled, and where a press means something else', async () => {
    expect((await drag({ disabled: true })).width).toBe(0);
    // The handle lies inside the section, so a press on it is a press inside what the selector
    // names, and no resize starts.
    expect((await drag({ cancel: 'section' })).width).toBe(0);
  });
});
