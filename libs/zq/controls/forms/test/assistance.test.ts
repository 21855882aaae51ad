/*
 * Plays the user and the page around form fields in a real browser, and checks what the fields
 * then say, to the eye and through ARIA. Up to the last group, a test binds markup, often to
 * knockout observables that it changes later, acts by focus, mouse, touch or key, and reads the
 * result from the document. Where a field answers in steps, whenReady has to be awaited before the
 * reading, or the state before the change is seen. The last group needs no field: it drives
 * QuietPress on a bare checkbox, with a clock that the test moves itself.
 */
import ko from 'knockout';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { Logger } from 'zqs/zqlogger';
import { Message } from 'zqs/zqmessaging';
import 'zqs/zqradioset';
import { ValidatorError } from 'zqs/zqvalidation-error';
import { RegExpValidator } from 'zqs/zqvalidator-regexp';
import { tap } from '../../../test/fingers';
import { bind, stopTime, switchLocale, whenReady } from '../../../test/page';
import { QuietPress } from '../messages/quiet-press';
import { getField } from './plain-field';

/**
 * Gives undefined when nothing matches, so toBeUndefined below says that the element itself is
 * gone, not just that it is blank. With several matches the first in the document counts.
 */
const getText = (selector: string) => document.querySelector(selector)?.textContent?.trim();
/**
 * Follows the ids of aria-describedby to the texts that a screen reader would read out. An id that
 * leads to no element adds no text but still its bar, so a dangling reference shows up in a
 * comparison.
 */
const getDescription = (input: Element) =>
  (input.getAttribute('aria-describedby') ?? '')
    .split(' ')
    .map((id) => document.getElementById(id)?.textContent)
    .join('|');

it('shows messages below a field as text, and tells those who hear them', async () => {
  const messages = ko.observableArray<Message>();
  await bind('<zq-plain-field messages-custom="[[messages]]"></zq-plain-field>', { messages });
  const input = document.querySelector('input')!;
  expect(input.hasAttribute('aria-describedby')).toBe(false);
  // The first detail looks like markup and must come out with its tags readable; parsed as HTML,
  // its textContent would be "x is no city". The second message has no detail, so its summary has
  // to stand in.
  messages([new Message('Wrong', '<b>x</b> is no city', 'error'), new Message('Only a summary', '', 'info')]);
  await whenReady();
  // There is no bar between the two texts, since one element describes the input and holds both
  // messages.
  expect(getDescription(input)).toBe('<b>x</b> is no cityOnly a summary');
  expect(input.getAttribute('aria-invalid')).toBe('true');
  expect(
    [...document.querySelectorAll('.zq-message-icon')].map((icon) => icon.getAttribute('aria-label')),
  ).toEqual(['Error', 'Information']);
  messages([]);
  await whenReady();
  expect([getDescription(input), input.getAttribute('aria-invalid')]).toEqual(['', 'false']);
});

it('says that a value is required until the user leaves the field with one, and not where none can be entered', async () => {
  const isReadOnly = ko.observable(false);
  await bind('<zq-plain-field required readonly="[[isReadOnly]]"></zq-plain-field><button></button>', {
    isReadOnly,
  });
  const input = document.querySelector('input')!;
  const getNote = () => getText('.zq-user-assistance-required');
  expect(getNote()).toBe('Required');
  // A read-only field drops its parts altogether, and new ones are made once it can be edited
  // again. Those look at the value when they are activated, which brings the text back without any
  // new event.
  isReadOnly(true);
  await whenReady();
  expect(getNote()).toBeUndefined();
  isReadOnly(false);
  await whenReady();
  // Filling puts the focus into the field. The value is there now, but an update neither shows nor
  // hides the text while the focus is inside, so it is still expected here.
  await userEvent.fill(input, 'Oslo');
  expect(getNote()).toBe('Required');
  // The click takes the focus out of the field, and the focusout listener fades the text out
  // because a value is no longer due.
  await userEvent.click(document.querySelector('button')!);
  await whenReady();
  expect(getNote()).toBeUndefined();
  // The value is emptied by script while the focus is elsewhere. The next line doesn't wait, so
  // the text has to be there as soon as the option is set.
  getField(document.querySelector('zq-plain-field')!).option('value', '');
  expect(getNote()).toBe('Required');
});

describe('what stands below a field', () => {
  let button: HTMLButtonElement;
  const messages = ko.observableArray<Message>();

  beforeEach(async () => {
    // The observable is shared by the tests of this group, so what the one before left in it must
    // go first.
    messages([]);
    const main = await bind(
      '<zq-plain-field required messages-custom="[[messages]]"></zq-plain-field><button>Save</button><p>Here</p>',
      { messages },
    );
    button = main.querySelector('button')!;
    // Leaves the focus in the field with the required text still showing. It is therefore the
    // press on the button that sends the text away, just when the button could move from under the
    // pointer.
    await userEvent.fill(main.querySelector('input')!, 'Oslo');
  });

  it.each(['mouse', 'finger'])('gets the click of a %s, though a text goes by it', async (pointer) => {
    const onClick = vi.fn();
    button.addEventListener('click', onClick);
    // Measured before the press, as the finger aims at a point and not at an element: a button
    // that starts at 20 and is 80 wide is touched at 60.
    const { x, y, width, height } = button.getBoundingClientRect();
    if (pointer === 'mouse') await userEvent.click(button);
    else await tap({ x: x + width / 2, y: y + height / 2 });
    // Polled, so that a click that arrives some time after the touch still counts.
    await expect.poll(() => onClick.mock.calls.length).toBe(1);
    await whenReady();
    expect(getText('.zq-user-assistance-required')).toBeUndefined();
  });

  it('stays where it is while the mouse is pressed, and follows when no click comes', async () => {
    // Rounded, so that fractions of a pixel in the layout don't count as a move.
    const getTop = () => Math.round(button.getBoundingClientRect().top);
    const tops = [getTop()];
    // Three changes within one press: a message, none, and one of nine lines. The last makes the
    // field much taller and would push the button down at once if the field didn't wait for the
    // release.
    button.addEventListener('mousedown', () => {
      messages([new Message('', 'Unknown', 'error')]);
      messages([]);
      messages([
        new Message('', 'There is no such place, and there has never been one\n'.repeat(9), 'error'),
      ]);
    });
    document.addEventListener('mouseup', () => tops.push(getTop()), { once: true });
    // Pressed on the button and released on the paragraph, so the button gets no click. The
    // held-back change must not depend on one.
    await userEvent.dragAndDrop(button, document.querySelector('p')!);
    await whenReady();
    // Two equal entries are expected, the position before the press and the one at mouseup. Had
    // the mouseup not been heard, the list would have one entry and the test would fail.
    expect(tops).toEqual([tops[0], tops[0]]);
    expect(getTop()).toBeGreaterThan(tops[0]);
  });
});

it('lets a few messages glide into the page, and many come at once', async () => {
  const main = await bind('<zq-plain-field required></zq-plain-field>'.repeat(21));
  const fields = [...main.querySelectorAll('zq-plain-field')];
  const glide = vi.fn();
  // Heard on the common ancestor, so one counter serves all 21 fields.
  main.addEventListener('zqAnimateStart', glide);
  for (const field of fields) field.showMessages();
  await whenReady();
  // All 21 errors are there without a single animation. The test pins down one field and 21, but
  // not the number at which the behaviour changes.
  expect([main.querySelectorAll('.zq-message-error').length, glide.mock.calls.length]).toEqual([21, 0]);
  for (const field of fields) field.reset();
  await whenReady();
  expect([main.querySelectorAll('.zq-message-error').length, glide.mock.calls.length]).toEqual([0, 0]);
  fields[0].showMessages();
  await whenReady();
  // The counter is not reset in between, so this also says that neither the 21 messages nor their
  // removal added a call.
  expect(glide).toHaveBeenCalledOnce();
});

it('tells who hears it that a choice is required, as long as there is none', async () => {
  const main = await bind(
    '<zq-radioset required><zq-option value="late">Late</zq-option></zq-radioset><button></button>',
  );
  const input = main.querySelector('input')!;
  // The set can't say by itself that it is required, so the text is linked as a description. Where
  // the field can say it, Link leaves the description alone.
  expect(getDescription(input)).toBe('Required');
  await userEvent.click(input);
  // Choosing leaves the focus in the set, where the text stays. Leaving it hides the text, and its
  // id must go from the description too.
  await userEvent.click(main.querySelector('button')!);
  await whenReady();
  expect(input.hasAttribute('aria-describedby')).toBe(false);
});

it('brings up hints and help while the user is in the field, with a link only to where one may lead', async () => {
  const log = vi.fn();
  // Takes the place of the log output, so that the refused address further down can be counted as
  // one error.
  Logger.option('writer', { error: log });
  const validators = [{ validate() {}, getHint: () => 'A place' }];
  // Both the check and the hint of this validator are asynchronous; the hint has to join the
  // others once its promise resolves.
  const later = [{ validate: async () => {}, hint: Promise.resolve('In the north') }];
  const source = ko.observable('/help');
  await bind(
    `<zq-plain-field help.instruction="<html><b>Where</b><img></html>" help-hints.source="[[source]]"
       validators="[[validators]]" async-validators="[[later]]"></zq-plain-field><button></button>`,
    { validators, later, source },
  );
  const input = document.querySelector('input')!;
  expect(getText('.zq-user-assistance-hints')).toBeUndefined();
  input.focus();
  await whenReady();
  expect(getText('.zq-user-assistance-hints')).toBe('WhereA placeIn the northLearn more');
  // One match for two tags: the bold text is kept and the image is dropped from the page's HTML.
  expect(document.querySelector('.zq-user-assistance-hints')!.querySelectorAll('b, img')).toHaveLength(1);
  const link = document.querySelector<HTMLAnchorElement>('.zq-helphints-anchor')!;
  // The focus goes from the input to the link inside the help. If that counted as leaving the
  // field, the link would vanish before it could be used.
  link.focus();
  await whenReady();
  expect([link.isConnected, link.getAttribute('href'), link.rel]).toEqual([true, '/help', 'noopener']);
  // An address that would run script must take the link away, not just its href, and be logged
  // once.
  source('javascript:alert(1)');
  await whenReady();
  expect([document.querySelector('.zq-helphints-anchor'), log.mock.calls.length]).toEqual([null, 1]);
  // The link that had the focus is gone, so the user first returns to the input. Otherwise there
  // would be no focus for the button to take from the field.
  input.focus();
  document.querySelector('button')!.focus();
  await whenReady();
  expect(getText('.zq-user-assistance-hints')).toBeUndefined();
});

it('shows all that in a window beside the field where the field is compact', async () => {
  const messages = ko.observableArray<Message>();
  const main = await bind(
    `<zq-plain-field id="one" user-assistance-density="compact" messages-custom="[[messages]]" help.instruction="Where"></zq-plain-field>
     <zq-plain-field id="two" user-assistance-density="compact" help.instruction="When"></zq-plain-field>
     <button></button>`,
    { messages },
  );
  const getNotes = () =>
    [...document.querySelectorAll('.zq-note-window')].map(({ textContent }) => textContent);
  const [one, two] = main.querySelectorAll('input');
  one.focus();
  await whenReady();
  // Kept to compare later: new messages must change the content of the open window, not bring up
  // another one.
  const [popup] = document.querySelectorAll('.zq-note-window');
  // Two changes in one go. The window takes up the content a moment later, so the first message
  // doesn't get to show.
  messages([new Message('Unknown', 'No such city', 'error')]);
  messages([new Message('Unknown', 'No city', 'error')]);
  await whenReady();
  expect(getNotes()).toEqual(['UnknownNo cityWhere']);
  expect(document.querySelector('.zq-note-window')).toBe(popup);
  main.querySelector('button')!.focus();
  await whenReady();
  // The one entry is the closed window. It stays in the page, emptied, for the next field that
  // claims one.
  expect(getNotes()).toEqual(['']);
  two.focus();
  await whenReady();
  expect(getNotes()).toEqual(['When']);
  // The field goes while its window is open. The window must still find its way back to the pool,
  // or the next focus would create a second one and the last list would have two entries.
  two.closest('zq-plain-field')!.remove();
  await whenReady();
  one.focus();
  await whenReady();
  expect(getNotes()).toEqual(['UnknownNo cityWhere']);
});

it('lets presses through that window to the field below it, except on a link', async () => {
  const help = "<html>Where it stands:<br>see the <a href='#plan'>plan</a></html>";
  const main = await bind(
    `<zq-plain-field user-assistance-density="compact" help.instruction="${help}"></zq-plain-field>
     <zq-plain-field></zq-plain-field>`,
  );
  main.style.cssText = 'display: grid; width: 200px';
  const [one, two] = main.querySelectorAll('input');
  one.focus();
  await whenReady();
  const note = document.querySelector('.zq-note-window')!.getBoundingClientRect();
  const field = two.getBoundingClientRect();
  // The middle between the left edge of the window and the right edge of the second field: with
  // 100 and 200, x is 150. The same goes for y, with top and bottom.
  const [x, y] = [(note.left + field.right) / 2, (note.top + field.bottom) / 2];
  // Makes sure that the point lies within the window's height and right of its left edge, as
  // otherwise finding the field there would prove nothing.
  expect([x > note.left, y > note.top && y < note.bottom]).toEqual([true, true]);
  expect(document.elementFromPoint(x, y)).toBe(two);
  // Keeps the page from going to the link's target during the test.
  const handleClick = vi.fn((event: Event) => event.preventDefault());
  const link = document.querySelector('.zq-note-window a')!;
  link.addEventListener('click', handleClick);
  await userEvent.click(link);
  // The input still has the focus after the click, because the window prevents the default of
  // mousedown. Without that the window would close before the link got its click.
  expect([document.activeElement, handleClick.mock.calls.length]).toEqual([one, 1]);
});

it('closes that window when the user goes on by key, wherever the mouse rests', async () => {
  const main = await bind(
    `<zq-plain-field user-assistance-density="compact" help.instruction="Where"></zq-plain-field>
     <zq-plain-field user-assistance-density="compact" help.instruction="When"></zq-plain-field>`,
  );
  // Joined without a separator, so emptied windows add nothing, while two open at once would read
  // "WhereWhen".
  const getNotes = () =>
    [...document.querySelectorAll('.zq-note-window')].map(({ textContent }) => textContent).join('');
  // Clicked rather than focused, so that the mouse stays over the first field while the key moves
  // on.
  await userEvent.click(main.querySelector('input')!);
  await whenReady();
  expect(getNotes()).toBe('Where');
  await userEvent.tab();
  await whenReady();
  expect(getNotes()).toBe('When');
});

/**
 * A check of the page's own that fails by throwing, with a summary but no detail.
 */
const refuse = () => {
  throw new ValidatorError('Not here', '');
};

it.each([
  ['Name it', 'required translations.required.message-summary="Name it"', {}],
  ['Only x', 'value="a"', { validators: [new RegExpValidator({ pattern: 'x', messageSummary: 'Only x' })] }],
  ['Not here', 'value="a"', { validators: [{ validate: refuse }] }],
])('shows a summary of the page’s that has no detail: %s', async (text, attributes, properties) => {
  const main = await bind(`<zq-plain-field ${attributes}></zq-plain-field>`);
  const field = main.querySelector('zq-plain-field')!;
  // Validators are objects, so they are set as properties of the element. In the first case there
  // are none, and the required attribute alone makes the check fail.
  Object.assign(field, properties);
  field.validate();
  await whenReady();
  expect(getText('.zq-messaging-inline-container')).toContain(text);
});

it('opens that window for who is in the field already, and for who can only read it', async () => {
  const density = ko.observable('reflow');
  await bind(
    `<zq-plain-field user-assistance-density="[[density]]" help.instruction="Where"></zq-plain-field>
     <zq-plain-field user-assistance-density="compact" help.instruction="When" readonly></zq-plain-field>`,
    { density },
  );
  const getNotes = () =>
    [...document.querySelectorAll('.zq-note-window')].map(({ textContent }) => textContent).join('');
  document.querySelector('input')!.focus();
  // The focus doesn't move here, so no focus event can open the window; the field has to notice
  // that the user is already inside.
  density('compact');
  await whenReady();
  expect(getNotes()).toBe('Where');
  await userEvent.tab();
  await whenReady();
  // The read-only input must also point to the note, since the window is opened with the field's
  // focus element as its launcher.
  expect([getNotes(), getDescription(document.activeElement!)]).toEqual(['When', 'When']);
});

it('makes way for the help of the label, and comes back with the user', async () => {
  const main = await bind(
    `<zq-plain-field user-assistance-density="compact" label-hint="City" help.instruction="Where"
       help-hints.definition="As on the map"></zq-plain-field>`,
  );
  const input = main.querySelector('input')!;
  // Filtered by visibility, because a closed window stays in the page and would otherwise be
  // listed.
  const getOpen = () =>
    [...document.querySelectorAll('.zq-note-window, .zq-label-help-popup')]
      .filter((popup) => popup.checkVisibility())
      .map(({ textContent }) => textContent);
  await userEvent.click(input);
  await whenReady();
  expect(getOpen()).toEqual(['Where']);
  await userEvent.hover(main.querySelector('.zq-label-help-icon')!);
  await whenReady();
  expect(getOpen()).toEqual(['As on the map']);
  // Hovering doesn't move the focus, which has been in the input since the click. The note returns
  // because the pointer does.
  await userEvent.hover(input);
  await whenReady();
  expect(getOpen()).toEqual(['Where']);
});

it('says everything in the language of the page after a refresh', async () => {
  const main = await bind(
    `<zq-plain-field required></zq-plain-field>
     <zq-plain-field required label-hint="Ort" user-assistance-density="compact" help-hints.source="/help"></zq-plain-field>`,
  );
  const fields = main.querySelectorAll('zq-plain-field');
  const getMark = (name: string) =>
    fields[1].querySelector(`.zq-label-${name}-icon`)?.getAttribute('aria-label');
  const read = () => [getText('.zq-user-assistance-required'), getMark('required'), getMark('help')];
  expect(read()).toEqual(['Required', 'Required', 'Help']);
  await switchLocale('de');
  // Changing the language is not expected to alter texts that are already shown; the refresh makes
  // the fields fetch them again.
  for (const field of fields) field.refresh();
  await whenReady();
  expect(read()).toEqual(['Erforderlich', 'Erforderlich', 'Hilfe']);
});

describe('a long press', () => {
  let box: HTMLInputElement;

  // Plays a touch that lasts 750 milliseconds of the stopped clock, long enough for the hold to be
  // called, and ends it as a release or as a cancelled touch. No click comes with it; the tests
  // send their own.
  function hold(end: 'touchend' | 'touchcancel'): void {
    const touches = [new Touch({ identifier: 1, target: box })];
    box.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, cancelable: true, touches }));
    vi.advanceTimersByTime(750);
    box.dispatchEvent(new TouchEvent(end, { bubbles: true }));
  }

  beforeEach(() => {
    stopTime();
    box = document.createElement('input');
    box.type = 'checkbox';
    document.body.append(box);
  });

  it('keeps its release from the field, and nothing that comes after it', () => {
    const onHold = vi.fn();
    const press = new QuietPress(box, onHold);
    hold('touchend');
    // This click belongs to the release and is swallowed, which also ends the hold. The next one
    // therefore ticks the box.
    box.click();
    expect(box.checked).toBe(false);
    box.click();
    expect(box.checked).toBe(true);
    // A cancelled touch brings no click, so the hold is still pending. Half a second later a click
    // no longer counts as part of the touch and goes through, turning the box from ticked to
    // unticked.
    hold('touchcancel');
    vi.advanceTimersByTime(500);
    box.click();
    expect(box.checked).toBe(false);
    expect(onHold).toHaveBeenCalledTimes(2);
    press.stop();
  });

  it('keeps its release from the field, however late a busy page hears of it', () => {
    const press = new QuietPress(box, () => {});
    hold('touchend');
    const click = new MouseEvent('click', { cancelable: true });
    // Pins the time stamp to the moment just after the release. Two seconds pass before the event
    // is dispatched, yet it must be judged by when it arose, not by when the page hears of it.
    Object.defineProperty(click, 'timeStamp', { value: click.timeStamp });
    vi.advanceTimersByTime(2000);
    box.dispatchEvent(click);
    expect(box.checked).toBe(false);
    press.stop();
  });
});
