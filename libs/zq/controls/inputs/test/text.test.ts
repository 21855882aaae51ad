/*
 * Tests the fields for text, passwords and several lines, from the bare length filter up to real
 * typing, composing, undoing and printing. Most tests get their field and its inner input from
 * `show`, then compare three states: the text in the input, `rawValue`, which follows the typing,
 * and `value`, which is written on leaving the field or by Enter. What comes through a binding
 * arrives later, so those tests wait with `whenReady` or `vi.waitFor` before they read. Spies on
 * the agent info and changed defaults are shared by the whole page and are set back at the end of
 * the test.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { AgentUtils } from 'zqs/zqcore-base';
import { LengthFilter } from 'zqs/zqfilter-length';
import 'zqs/zqinputtext';
import $ from 'zqs/zqjquery';
import 'zqs/zqlabel';
import { LengthValidator } from 'zqs/zqvalidator-length';
import { bind, readOnPaper, whenReady } from '../../../test/page';
import { pressEnter, writeWord } from '../../../test/phone-keyboard';

/**
 * Binds the markup and returns the first element of that tag with the input or textarea inside it.
 * The tag name also gives `field` its type, so tests can set its properties without a cast.
 */
async function show<T extends keyof HTMLElementTagNameMap>(tag: T, markup: string, viewModel: object = {}) {
  await bind(markup, viewModel);
  const field = document.querySelector(tag) as HTMLElementTagNameMap[T];
  return { field, input: field.querySelector<HTMLInputElement>('input, textarea')! };
}

// The surplus goes from just before the place of the change, not from the end of the text. 'aXbc'
// with a maximum of 3 is one too long, and the change ended at 2, so the X goes. An emoji counts
// as one character here though it takes two places in the string, and a maximum of 0 sets no
// limit.
it.each([
  // text, place of the last change, maximum, what stays
  ['abc', 3, 3, 'abc'],
  ['abcd', 4, 3, 'abc'],
  ['aXbc', 2, 3, 'abc'],
  ['abXX', 4, 2, 'ab'],
  ['a😀b', 4, 3, 'a😀b'],
  ['ab😀', 4, 2, 'ab'],
  ['abc', 3, 0, 'abc'],
])('cuts what is too much where it was typed: %s', (text, end, max, expected) => {
  expect(new LengthFilter(max).filter(text, end)).toBe(expected);
});

it('leaves no half of a character where the page counts their halves', () => {
  // The defaults are shared by all validators on the page, so the old way of counting is kept and
  // put back below.
  const { countBy } = LengthValidator.defaults;
  LengthValidator.defaults.countBy = 'codeUnit';
  // In code units the text has a length of 4, one too many. Taking one unit before place 3 would
  // split the emoji, so both of its halves go and 'ab' is left.
  expect(new LengthFilter(3).filter('a😀b', 3)).toBe('ab');
  LengthValidator.defaults.countBy = countBy;
});

describe('a text field', () => {
  it('gives the page each letter, and the value once the field is left', async () => {
    const viewModel = { name: ko.observable('Press'), typed: ko.observable('') };
    const markup =
      '<zq-input-text value="{{name}}" raw-value="{{typed}}" aria-label="Machine"></zq-input-text>';
    const { field, input } = await show('zq-input-text', markup, viewModel);
    expect(input.getAttribute('aria-label')).toBe('Machine');
    await userEvent.type(input, ' 4');
    // `raw-value` has followed each letter, while `value` still has the old text because the focus
    // is in the field.
    expect([viewModel.typed(), viewModel.name()]).toEqual(['Press 4', 'Press']);
    await userEvent.tab();
    expect(viewModel.name()).toBe('Press 4');
    viewModel.name('Oven');
    await whenReady();
    expect([input.value, field.rawValue]).toEqual(['Oven', 'Oven']);
  });

  it('takes no more than fits, also in the middle, and tells how much is left', async () => {
    const { field, input } = await show(
      'zq-input-text',
      '<zq-input-text value="abcd" length.max="5"></zq-input-text>',
    );
    input.focus();
    // Puts the caret between b and c. X brings the text to five characters. Y would be the sixth
    // and is taken out again where it was typed, so the caret stays at 3 behind the X.
    input.setSelectionRange(2, 2);
    await userEvent.keyboard('XY');
    expect([input.value, input.selectionStart]).toEqual(['abXcd', 3]);
    // The counter shows what is left, 5 - 5 = 0, while the live region names the maximum.
    expect(field.querySelector('.zq-text-field-counter')!.textContent).toBe('0');
    expect(field.querySelector('[aria-live="assertive"]')!.textContent).toContain('5');
    // One undo goes back past both X and the refused Y, so the cut must not break the browser's
    // own undo history.
    await userEvent.keyboard('{ControlOrMeta>}z{/ControlOrMeta}');
    expect(input.value).toBe('abcd');
  });

  it('counts along while a keyboard of Android composes, and leaves one step to undo what is typed', async () => {
    const info = AgentUtils.getAgentInfo();
    // `_onInputHandler` asks for the system during a composition and keeps the raw value and the
    // counter up to date there on Android. The rest of the agent info stays real.
    vi.spyOn(AgentUtils, 'getAgentInfo').mockReturnValue({ ...info, os: AgentUtils.OS.ANDROID });
    const { field, input } = await show('zq-input-text', '<zq-input-text length.max="9"></zq-input-text>');
    const getCount = () => field.querySelector('.zq-text-field-counter')!.textContent;
    input.focus();
    await writeWord('Pre');
    expect(getCount()).toBe('6');
    // Empty text takes the place of the composed word. 'Oven' then leaves 9 - 4 = 5; with 'Pre'
    // still there it would be 2.
    await cdp().send('Input.insertText', { text: '' });
    await userEvent.keyboard('Oven');
    expect(getCount()).toBe('5');
    await userEvent.keyboard('{ControlOrMeta>}z{/ControlOrMeta}');
    expect([input.value, getCount()]).toEqual(['', '9']);
    // These are 13 characters, of which the first nine stay, the space included. Undoing the
    // Backspace must bring back those nine and not the part that was cut.
    await cdp().send('Input.insertText', { text: 'Conveyor belt' });
    await userEvent.keyboard('{Backspace}{ControlOrMeta>}z{/ControlOrMeta}');
    expect([input.value, getCount()]).toEqual(['Conveyor ', '0']);
    vi.restoreAllMocks();
  });

  it('keeps all of a text that the page has given, though people could not enter that much', async () => {
    const viewModel = { note: ko.observable('abcdefg') };
    const markup = '<zq-input-text value="{{note}}" length.max="5"></zq-input-text>';
    const { field, input } = await show('zq-input-text', markup, viewModel);
    // The given text has seven characters, two above the maximum. X is refused, Backspace takes
    // the g, and Y is refused as well, because six is still more than five. The surplus can shrink
    // but not grow.
    await userEvent.type(input, 'X{Backspace}Y');
    expect(input.value).toBe('abcdef');
    // A lower maximum doesn't cut what is there already: leaving the field writes all six
    // characters.
    field.setProperty('length.max', 3);
    await userEvent.tab();
    expect(viewModel.note()).toBe('abcdef');
  });

  it('sends its form by Enter though it is full', async () => {
    // Without `preventDefault` the browser would send the form and leave the page of the test.
    const submit = vi.fn((event: Event) => event.preventDefault());
    const main = await bind('<form><zq-input-text value="abcde" length.max="5"></zq-input-text></form>');
    main.addEventListener('submit', submit);
    await userEvent.type(main.querySelector('input')!, '{Enter}');
    expect(submit).toHaveBeenCalledOnce();
  });

  it('works on when the page cleans its bindings and binds the same nodes to another view model', async () => {
    const [first, second] = [{ name: ko.observable('Press') }, { name: ko.observable('Oven') }];
    const { field, input } = await show(
      'zq-input-text',
      '<zq-input-text value="{{name}}"></zq-input-text>',
      first,
    );
    const main = field.parentElement!;
    // Cleaning takes the bindings off but leaves the nodes in place, so `input` is still the same
    // node when the second view model is bound.
    ko.cleanNode(main);
    ko.applyBindings(second, main);
    await whenReady();
    expect(input.value).toBe('Oven');
    await userEvent.fill(input, 'Oven 2');
    await userEvent.tab();
    // The first view model keeps 'Press', which shows that its old binding no longer hears the
    // field.
    expect([first.name(), second.name()]).toEqual(['Press', 'Oven 2']);
  });

  it('waits for the end of a composition', async () => {
    const { field, input } = await show('zq-input-text', '<zq-input-text length.max="1"></zq-input-text>');
    const type = (text: string) => {
      input.value = text;
      input.dispatchEvent(new InputEvent('input'));
    };
    input.dispatchEvent(new CompositionEvent('compositionstart'));
    type('ka');
    // 'ka' is longer than the maximum of 1, yet cutting it would disturb the composition.
    // `_onInputHandler` returns before the limit and the raw value are touched, so `rawValue` is
    // still null.
    expect([input.value, field.rawValue]).toEqual(['ka', null]);
    // The finished character fits, and `_onCompositionEndHandler` takes it from the input without
    // a further input event.
    input.value = 'か';
    input.dispatchEvent(new CompositionEvent('compositionend'));
    expect(field.rawValue).toBe('か');
  });

  it('gives a form its whole text by Enter of a phone, also the next time', async () => {
    const value = ko.observable('');
    const sent: string[] = [];
    const send = () => {
      // Reads the observable and not the input, so Enter must have written the value before the
      // form is sent.
      sent.push(value());
      value('');
    };
    const markup = '<form data-bind="submit: send"><zq-input-text value="{{value}}"></zq-input-text></form>';
    const { field, input } = await show('zq-input-text', markup, { value, send });
    input.focus();
    // The second word matters: the page empties the field while the first may still be open. If
    // the field went on believing that it composes, it would miss what comes next.
    for (const word of ['Press', 'Oven']) {
      await writeWord(word);
      await pressEnter();
      await vi.waitFor(() => expect([input.value, field.rawValue]).toEqual(['', '']));
    }
    expect(sent).toEqual(['Press', 'Oven']);
  });

  it('refuses what doesn’t match its pattern, in the words of the page', async () => {
    const markup = `<zq-input-text pattern="\\d+" translations.regexp.message-detail="Only digits"></zq-input-text>`;
    const { field, input } = await show('zq-input-text', markup);
    // Enter writes the value and so has it checked, without the focus leaving the field.
    await userEvent.type(input, 'x{Enter}');
    expect(field.valid).toBe('invalidShown');
    await vi.waitFor(() => expect(field.textContent).toContain('Only digits'));
    // An empty pattern gives no validator, so the refused 'x' becomes valid and is now the value
    // too.
    field.pattern = '';
    await whenReady();
    expect([field.valid, field.value]).toEqual(['valid', 'x']);
  });

  it('is emptied by its button, which keeps the focus in the field and the value until it is left', async () => {
    const { field, input } = await show(
      'zq-input-text',
      '<zq-input-text value="Press" clear-icon="conditional"></zq-input-text>',
    );
    const button = field.querySelector<HTMLElement>('.zq-inputtext-clear-icon-btn')!;
    input.focus();
    await userEvent.click(button);
    // The button empties the text and the raw value. `value` waits, as it does after typing, until
    // the field is left.
    expect([input.value, field.rawValue, field.value]).toEqual(['', '', 'Press']);
    expect(document.activeElement).toBe(input);
    expect(getComputedStyle(button).visibility).toBe('hidden');
    await userEvent.keyboard('O');
    expect(getComputedStyle(button).visibility).toBe('visible');
    // A press that ends elsewhere clears nothing, and the entry goes on.
    await userEvent.dragAndDrop(button, field.parentElement!);
    expect([document.activeElement, input.value, field.value]).toEqual([input, 'O', 'Press']);
  });

  it('asks phones for their keyboards only', async () => {
    const { field, input } = await show(
      'zq-input-text',
      '<zq-input-text virtual-keyboard="tel"></zq-input-text>',
    );
    // The browser of the test isn't a phone, so the wish for a keyboard leaves the type alone.
    expect(input.type).toBe('text');
    const info = AgentUtils.getAgentInfo();
    vi.spyOn(AgentUtils, 'getAgentInfo').mockReturnValue({ ...info, os: AgentUtils.OS.ANDROID });
    field.virtualKeyboard = 'email';
    expect(input.type).toBe('email');
    field.virtualKeyboard = 'number';
    field.value = '1,250';
    // An input of the type "number" would drop '1,250', since the comma makes it no valid number.
    // The numeric keyboard is therefore asked for by `inputMode`.
    expect([input.inputMode, input.value]).toEqual(['decimal', '1,250']);
    vi.restoreAllMocks();
  });

  it('takes the focus that a page gives it as soon as it adds it, unless people have gone elsewhere', async () => {
    const rows = ko.observableArray([1]);
    const main = await bind(
      '<p data-bind="foreach: rows"><zq-input-text></zq-input-text></p><button>Add</button>',
      { rows },
    );
    const button = main.querySelector('button')!;
    // This collection is live, so it also finds the fields of rows that are pushed later.
    const fields = main.getElementsByTagName('zq-input-text');
    button.focus();
    rows.push(2, 3);
    // Both new fields are asked to take the focus before they are ready. The later call wins, so
    // the second field has it in the end.
    fields[2].focus();
    fields[1].focus();
    await whenReady();
    expect(fields[1].contains(document.activeElement)).toBe(true);
    rows.push(4);
    fields[3].focus();
    // Moving on to the button before the new field is ready cancels the focus that was asked for,
    // so the field must not take it back.
    button.focus();
    await whenReady();
    expect(document.activeElement).toBe(button);
  });

  it('takes the focus for its own labels only', async () => {
    const { field, input } = await show(
      'zq-input-text',
      '<zq-label id="a">A</zq-label><zq-label id="b">B</zq-label><zq-input-text labelled-by="a"></zq-input-text>',
    );
    field.labelledBy = 'b';
    // The browser's own list of labels must no longer hold A, or a click on A would still focus
    // this field.
    expect([...input.labels!].map(({ textContent }) => textContent)).toEqual(['B']);
  });

  it('shows a long text in full while it is only read, under its name and without a count', async () => {
    const { field } = await show(
      'zq-input-text',
      '<zq-input-text value="Press" aria-label="Machine" length.max="9" readonly></zq-input-text>',
    );
    const text = field.querySelector('.zq-text-field-readonly')!;
    // The text stands in an element of its own in place of the input, so it needs the name of the
    // field as well.
    expect([text.textContent, text.ariaLabel]).toEqual(['Press', 'Machine']);
    expect(field.querySelector('.zq-text-field-counter')!.checkVisibility()).toBe(false);
    field.value = 'Oven';
    await whenReady();
    expect(text.textContent).toBe('Oven');
  });

  it('gives an application’s own input back', () => {
    // The browser writes attributes without a value as `=""`, which is why the markup expected at
    // the end looks different from this one.
    document.body.innerHTML = '<p><input value="Press" readonly disabled></p>';
    const input = document.querySelector('input')!;
    const call = $(input) as unknown as { zqInputText(...args: unknown[]): unknown };
    call.zqInputText({});
    // No options were passed, so the value and the lock come from the attributes of the input,
    // which `_InitOptions` reads.
    expect(call.zqInputText('option', 'value')).toBe('Press');
    expect(call.zqInputText('option', 'disabled')).toBe(true);
    expect(input.readOnly).toBe(true);
    expect(input.closest('.zq-text-field')).not.toBeNull();
    call.zqInputText('destroy');
    expect(document.body.innerHTML).toBe('<p><input value="Press" readonly="" disabled=""></p>');
  });
});

it('shows a password only while there is a button that masks it again', async () => {
  const { field, input } = await show(
    'zq-input-password',
    '<zq-input-password value="secret"></zq-input-password>',
  );
  await userEvent.click(field.querySelector<HTMLElement>('a')!);
  expect(input.type).toBe('text');
  field.readonly = true;
  await whenReady();
  // Reading alone takes the button away, so a password that was shown has to be masked again
  // without a click.
  expect(input.type).toBe('password');
  expect(field.textContent).not.toContain('secret');
});

it('tells a refused password to nobody who looks at its message', async () => {
  const { field, input } = await show(
    'zq-input-password',
    '<zq-input-password pattern="\\d+"></zq-input-password>',
  );
  await userEvent.type(input, 'secret{Enter}');
  // Six dots stand for the six letters of 'secret'. The validator for the pattern is told by
  // `isSecret` not to repeat the text.
  await vi.waitFor(() => expect(field.textContent).toContain('“••••••”'));
  expect(field.textContent).not.toContain('secret');
});

describe('a text area', () => {
  // Counts the lines that fit into the visible height, not those of the text. `clientHeight`
  // includes the padding, so that goes first: 56 high with 8 above and below and lines of 20 gives
  // 40 / 20 = 2. Rounding evens out fractions of pixels.
  const getLines = (input: HTMLElement) => {
    const { lineHeight, paddingTop, paddingBottom } = getComputedStyle(input);
    const text = input.clientHeight - Number.parseFloat(paddingTop) - Number.parseFloat(paddingBottom);
    return Math.round(text / Number.parseFloat(lineHeight));
  };

  // `rows` is 2 throughout and is the least height. A `max-rows` of 0 lets the area stay at that,
  // 4 lets it grow up to four lines, and -1 lets it grow with the text without an end.
  it.each([
    [0, 1, 2],
    [0, 10, 2],
    [4, 1, 2],
    [4, 10, 4],
    [-1, 10, 10],
  ])('with at most %i lines, and %i of text, is %i lines high', async (maxRows, lines, expected) => {
    const { field, input } = await show(
      'zq-text-area',
      `<zq-text-area rows="2" max-rows="${maxRows}"></zq-text-area>`,
    );
    field.value = Array(lines).fill('x').join('\n');
    await whenReady();
    expect(getLines(input)).toBe(expected);
  });

  it('follows changes of its least and greatest height', async () => {
    const markup = '<zq-text-area rows="2" max-rows="6" value="a&#10;b&#10;c&#10;d&#10;e"></zq-text-area>';
    const { field, input } = await show('zq-text-area', markup);
    field.maxRows = 2;
    expect(getLines(input)).toBe(2);
    field.maxRows = 3;
    expect(getLines(input)).toBe(3);
    // The least height wins over the greatest: four rows with a maximum of three make four lines.
    // The text has five lines, so it would fill more in each of these cases.
    field.rows = 4;
    expect(getLines(input)).toBe(4);
  });

  it('grows once it shows, and when it gets narrower', async () => {
    const text = Array(6).fill('word').join(' ');
    // Nothing can be measured in a hidden parent, so the height has to be found once the parent
    // shows. The text has no line breaks, so its lines come from the width alone.
    const markup = `<div hidden><zq-text-area max-rows="-1" rows="1" value="${text}"></zq-text-area></div>`;
    const { field, input } = await show('zq-text-area', markup);
    field.style.width = '6rem';
    field.parentElement!.hidden = false;
    await vi.waitFor(() => expect(getLines(input)).toBeGreaterThan(2));
    // Taken after the first growth, so that the next wait proves a second one, caused by the
    // smaller width.
    const before = getLines(input);
    field.style.width = '4rem';
    await vi.waitFor(() => expect(getLines(input)).toBeGreaterThan(before));
  });

  it('leaves a page where it is that is scrolled to its end', async () => {
    const text = Array(9).fill('word').join('&#10;');
    const markup = `<div style="height: 9rem; overflow: auto"><zq-text-area max-rows="-1" value="${text}"></zq-text-area></div>`;
    const { field, input } = await show('zq-text-area', markup);
    const page = field.parentElement!;
    page.scrollTop = page.scrollHeight;
    // The browser lowers a `scrollTop` that is too large to the greatest one possible, so the real
    // place is read back.
    const { scrollTop } = page;
    expect(scrollTop).toBeGreaterThan(0);
    input.focus({ preventScroll: true });
    // Makes the area measure itself again with the same text. If it became shorter for that, even
    // for a moment, the browser would move the page up.
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    expect(page.scrollTop).toBe(scrollTop);
  });

  it('has all lines of its text on paper, and the rows and the width that it has on the screen', async () => {
    const { field, input } = await show(
      'zq-text-area',
      '<zq-text-area rows="2" max-rows="3" style="width: fit-content"></zq-text-area>',
    );
    const width = input.offsetWidth;
    // One line still takes the two rows. Nine lines show in full on paper, though `max-rows` stops
    // at three on the screen.
    for (const [lines, expected] of [
      [1, 2],
      [9, 9],
    ]) {
      field.value = Array(lines).fill('x').join('\n');
      await whenReady();
      const onPaper = (await readOnPaper(() => ({ lines: getLines(input), width: input.offsetWidth })))!;
      expect(onPaper.lines).toBe(expected);
      // The widths may differ by less than 20 pixels, but not by more.
      expect(Math.abs(onPaper.width - width)).toBeLessThan(20);
    }
  });

  it('can be resized by people also where a page makes a plain one its own', () => {
    document.body.innerHTML = '<textarea></textarea>';
    const area = document.querySelector('textarea')!;
    ($(area) as unknown as { zqTextArea(options: object): void }).zqTextArea({ resizeBehavior: 'both' });
    // Browsers offer it only for what hides its overflow.
    const { resize, overflow } = getComputedStyle(area.closest('.zq-text-field-container')!);
    expect([resize, overflow]).toEqual(['both', 'hidden']);
  });

  it('breaks the line with Alt+Enter, where Enter belongs to something around it', async () => {
    const { field, input } = await show('zq-text-area', '<zq-text-area value="abc"></zq-text-area>');
    const listener = vi.fn();
    document.body.addEventListener('keydown', listener, { once: true });
    input.focus();
    input.setSelectionRange(1, 2);
    await userEvent.keyboard('d{Alt>}{Enter}{/Alt}');
    // The selected b becomes d, with the caret at 2. The break goes in there and moves the caret
    // to 3. Unlike a plain Enter, it leaves `value` as it was.
    expect([input.value, input.selectionStart, field.rawValue]).toEqual(['ad\nc', 3, 'ad\nc']);
    expect(field.value).toBe('abc');
  });
});

// A binding can empty the slot in two ways: the first takes the icon away as a node, the second
// leaves its element with no text in it. The field must notice both.
it.each([
  ['an icon', '<zq-bind-if test="[[isShown]]"><i slot="start">x</i></zq-bind-if>'],
  ['a plain text', `<zq-bind-text slot="start" value="[[isShown() ? 'x' : '']]"></zq-bind-text>`],
])('has %s while a binding gives it one', async (_, markup) => {
  const isShown = ko.observable(true);
  const { field } = await show('zq-input-text', `<zq-input-text>${markup}</zq-input-text>`, { isShown });
  // Reads whether the part shows besides its text, since an empty part that still showed would
  // take up room in the frame.
  const read = () => {
    const part = field.querySelector('.zq-text-field-start')!;
    return [part.textContent, part.checkVisibility()];
  };
  expect(read()).toEqual(['x', true]);
  isShown(false);
  await whenReady();
  expect(read()).toEqual(['', false]);
  isShown(true);
  await whenReady();
  expect(read()).toEqual(['x', true]);
});
