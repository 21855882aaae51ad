/*
 * Runs number fields in a real browser and compares the number that the page receives with what a
 * user typed, clicked or held. A typical case switches the language, binds a field to an
 * observable, sends keys and leaves the field by Tab, which commits the typed text. The language
 * is switched before the field is bound, so that its first text is already written in it; cases
 * that switch nothing expect English text. Stepping is also checked as plain arithmetic, without a
 * field.
 */
import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import $ from 'zqs/zqjquery';
import { stepNumber } from 'zqs/zqnumbersteps';
import { pressAgain } from 'zqs/zqpressagain';
import { bind, switchLocale, whenReady } from '../../../test/page';

// An empty field counts as 0 before the bounds apply, so null and 1 with a minimum of 5 give 5.
// Steps are counted from the minimum: with min 2 and step 3 the stops are 2, 5, 8, so 7 goes up to
// 8. A number between two stops goes to the next stop, not a full step further: 1.5 becomes 2 or
// 1.
it.each([
  [null, 1, {}, 1],
  [null, 1, { min: 5 }, 5],
  [null, -1, { min: 0 }, 0],
  [1, 1, {}, 2],
  [0.2, 1, { step: 0.1 }, 0.3],
  [1.5, 1, {}, 2],
  [1.5, -1, {}, 1],
  [7, 1, { min: 2, step: 3 }, 8],
  [9, 1, { max: 10, step: 5 }, 10],
  [9, -1, { min: 9 }, 9],
] as const)('next to %s in the direction %i, with %o, is %d', (value, direction, range, expected) => {
  // The row's own step replaces the default of 1. The comparison is exact, so 0.2 + 0.1 has to
  // give 0.3 and not 0.30000000000000004.
  expect(stepNumber(value, direction, { step: 1, ...range })).toBe(expected);
});

describe('a number', () => {
  // Only a missing start becomes 1250. An explicit null stays null and gives an empty field.
  async function show(attributes: string, start: number | null = 1250) {
    const value = ko.observable(start);
    await bind(`<zq-input-number value="{{value}}" ${attributes}></zq-input-number>`, { value });
    const element = document.querySelector('zq-input-number')!;
    return { value, element, input: element.querySelector('input')! };
  }

  it('is written and read as the language does it, and stays within its bounds', async () => {
    await switchLocale('de');
    const { value, element, input } = await show('min="0" max="2000"');
    expect(input.value).toBe('1.250');
    await userEvent.fill(input, '1.999,5');
    await userEvent.tab();
    expect(value()).toBe(1999.5);
    // 2001 lies above the maximum, so the observable keeps 1999.5 and only the validity changes.
    // Emptying the field is no error: it commits null and clears the message.
    await userEvent.fill(input, '2001');
    await userEvent.tab();
    expect([value(), element.valid]).toEqual([1999.5, 'invalidShown']);
    await userEvent.fill(input, '');
    await userEvent.tab();
    expect([value(), element.valid]).toEqual([null, 'valid']);
  });

  // Separators have to be understood from the editing that led to them. Backspace turns "1,250"
  // into "1,25", which means 125 because the comma was there for grouping, whereas "1,5" typed
  // into an emptied field means 1.5. Undo brings the grouped text back together with its meaning,
  // so a Backspace after it gives 125 again. A step also starts from the corrected number: 125
  // goes up to 126.
  it.each([
    // language, number, keys, what becomes of it
    ['en', 1250, '{End}{Backspace}', 125],
    ['en', 1250, '{End}6', 12506],
    ['en', 1234567, '{End}{Backspace}', 123456],
    ['en', 1250, '{Home}{Delete}', 250],
    ['en', 1250, '{End},000', 1250000],
    ['en', 1250, '{ControlOrMeta>}a{/ControlOrMeta}1,5', 1.5],
    [
      'en',
      1250,
      '{ControlOrMeta>}a{/ControlOrMeta}1,5{ControlOrMeta>}z{/ControlOrMeta}{End}{Backspace}',
      125,
    ],
    ['en', 1250, '{End}{Backspace},{Backspace}', 125],
    ['en', 1250, '{End}{Backspace}{ArrowUp}', 126],
    ['de', 1250, '{End}{Backspace}', 125],
    ['de', 1250, '{End}{Backspace},5', 125.5],
    ['fr', 1250, '{End}{Backspace}', 125],
    ['fr', 1250, '{End} 000', 1250000],
    ['de-CH', 1250, '{End}{Backspace}', 125],
  ])('in %s, %d after "%s" is %d', async (locale, start, keys, expected) => {
    await switchLocale(locale);
    const { value, input } = await show('', start);
    input.focus();
    await userEvent.keyboard(keys);
    await userEvent.tab();
    expect(value()).toBe(expected);
  });

  // In German the keypad's point stands for the decimal comma, giving 1,250 or 1.25, while the
  // ordinary period is a grouping mark and leaves 1250. Swiss German writes decimals with a point
  // anyway.
  it.each([
    // language, key, what becomes of "1.250"
    ['de', 'NumpadDecimal', 1.25],
    ['de', 'Period', 1250],
    ['de-CH', 'NumpadDecimal', 1.25],
  ])('in %s, takes a point by the key %s for what people mean: %d', async (locale, code, expected) => {
    await switchLocale(locale);
    const { value, input } = await show('', null);
    input.focus();
    await userEvent.keyboard('1');
    // The event carries the same character in each row, so the physical key in code is all that
    // tells the keypad from the main keyboard.
    await cdp().send('Input.dispatchKeyEvent', { type: 'keyDown', code, key: '.', text: '.' });
    await userEvent.keyboard('250{Tab}');
    expect(value()).toBe(expected);
  });

  it('takes a point by the keypad in the same way when it was pressed too early for the field', async () => {
    await switchLocale('de');
    const { input } = await show('', null);
    input.focus();
    const keys = { Numpad1: '1', NumpadDecimal: '.', Numpad5: '5' };
    // Events made by a script insert no text by themselves, so the "1,5" below can only come from
    // pressAgain. The keys run in the order in which the object lists them.
    for (const [code, key] of Object.entries(keys))
      pressAgain(new KeyboardEvent('keydown', { code, key, cancelable: true }));
    expect(input.value).toBe('1,5');
  });

  // Digits replace the number and leave its unit in force: a 7 in a percent field is 0.07. Letters
  // replace the unit and leave the number: 5 * 1024 ** 2 with kB becomes 5 * 1024 = 5120. Delete
  // takes the minus sign away as well, so that null remains.
  it.each([
    // what the converter writes, number, keys, what becomes of it
    [{ style: 'percent' }, 0.05, '7', 0.07],
    [{ style: 'currency', currency: 'EUR' }, 1250, '7', 7],
    [{ style: 'currency', currency: 'EUR' }, -1250, '{Delete}', null],
    [{ style: 'unit', unit: 'byte' }, 5 * 1024 ** 2, 'kB', 5 * 1024],
  ] as const)(
    'with %o, %d after a double click beside it and “%s” is %d',
    async (options, start, keys, expected) => {
      await switchLocale('de');
      const value = ko.observable(start);
      const markup = '<zq-input-number value="{{value}}" converter="[[converter]]"></zq-input-number>';
      const main = await bind(markup, { value, converter: new IntlNumberConverter(options) });
      const input = main.querySelector('input')!;
      // The position counts from the field's left edge, so this lands five pixels inside the right
      // one.
      await userEvent.dblClick(input, { position: { x: input.clientWidth - 5, y: 10 } });
      await userEvent.keyboard(`${keys}{Tab}`);
      expect(value()).toBe(expected);
    },
  );

  // Finnish puts spaces between the groups, as in 12 500. If the double click took one group only,
  // a 7 could leave 7 500 behind. The minus sign stays, hence -7.
  it.each([
    // number, what becomes of it by a 7
    [12500, 7],
    [-12500, -7],
  ])('grouped by spaces is replaced as a whole after a double click: %d by %d', async (start, expected) => {
    await switchLocale('fi');
    const { value, input } = await show('', start);
    await userEvent.dblClick(input, { position: { x: 20, y: 10 } });
    await userEvent.keyboard('7{Tab}');
    expect(value()).toBe(expected);
  });

  // Enter commits, and both first attempts are out of bounds: 12500 is above 2000, and 1.5 is
  // below 1.52. The refused text stays editable with its meaning, so "12,50" is then read as 1250
  // and "1,55" as 1.55.
  it.each([
    ['12,500{Enter}{Backspace}', 1250],
    ['1,5{Enter}5', 1.55],
  ])('that was refused is corrected, too: "%s" is %d', async (keys, expected) => {
    const { value, input } = await show('min="1.52" max="2000"', null);
    input.focus();
    await userEvent.keyboard(keys);
    await userEvent.tab();
    expect(value()).toBe(expected);
  });

  it('is quoted as it stands in the field when it is refused', async () => {
    const { element, input } = await show('display-options.messages="inline"');
    await userEvent.type(input, '{End}/5');
    await userEvent.tab();
    expect(element.querySelector('.zq-message-detail')?.textContent).toContain('1,250/5');
  });

  it('is corrected in a text field, too, and by keyboards that write a whole word anew', async () => {
    const value = ko.observable(1250);
    const converter = new IntlNumberConverter({ style: 'currency', currency: 'EUR' });
    const markup = '<zq-input-text value="{{value}}" converter="[[converter]]"></zq-input-text>';
    const input = (await bind(markup, { value, converter })).querySelector('input')!;
    expect(input.value).toBe('€1,250.00');
    input.focus();
    // Positions 1 to 9 cover "1,250.00" behind the euro sign, so the composition leaves "€1,25" in
    // one go, with no Backspace from which the edit could be recognised.
    await cdp().send('Input.imeSetComposition', {
      text: '1,25',
      selectionStart: 4,
      selectionEnd: 4,
      replacementStart: 1,
      replacementEnd: 9,
    });
    await userEvent.tab();
    expect(value()).toBe(125);
  });

  it('is told its limits as the field writes numbers, with every digit', async () => {
    // The converter arrives as a promise, which is why the texts below are polled for instead of
    // being read at once.
    const converter = ko.observable<unknown>(Promise.resolve(new IntlNumberConverter({ style: 'percent' })));
    const markup = `<zq-input-number min="0" max="1.005" converter="[[converter]]" display-options.validator-hint="inline"
      display-options.messages="inline"></zq-input-number>`;
    const main = await bind(markup, { converter });
    const input = main.querySelector('input')!;
    input.focus();
    // The usual percent format has no decimals and would round 1.005 to a whole percentage. The
    // hint has to name the exact limit, 100.5%.
    await expect.poll(() => main.textContent).toContain('from 0% to 100.5%');
    await userEvent.fill(input, '150%');
    await userEvent.tab();
    await expect.poll(() => main.textContent).toContain('150% is greater than 100.5%');
    // The field was left by Tab, so it is focused again before its hint is looked for. Replacing
    // the converter then has to rewrite the limits.
    input.focus();
    converter(new IntlNumberConverter());
    await expect.poll(() => main.textContent).toContain('from 0 to 1.005');
  });

  // A compact format cannot be read back exactly, yet it still shows 1250 as 1.3K. A currency
  // style without a currency is an error in Intl, so the plain number appears and the field is
  // marked invalid.
  it.each([
    [{ decimalFormat: 'short' }, 1250, '1.3K', 'valid'],
    [{ style: 'currency' }, 12.5, '12.5', 'invalidShown'],
  ] as const)('shows by a converter with %o that can read nothing', async (options, start, text, valid) => {
    const markup = '<zq-input-number value="[[start]]" converter="[[converter]]"></zq-input-number>';
    const main = await bind(markup, { start, converter: new IntlNumberConverter(options) });
    const element = main.querySelector('zq-input-number')!;
    expect([element.querySelector('input')!.value, element.valid]).toEqual([text, valid]);
  });

  it('goes up and down by key and by button, and becomes the value once the user lets go', async () => {
    const { value, input } = await show('min="0" max="1270" step="10"');
    input.focus();
    // The key goes down three times without being released: 1260, 1270, and then the maximum holds
    // it at 1270. The observable waits for the release.
    await userEvent.keyboard('{ArrowUp>3}');
    expect([value(), input.value]).toEqual([1250, '1,270']);
    await userEvent.keyboard('{/ArrowUp}');
    expect(value()).toBe(1270);
    const [down, up] = document.querySelectorAll('button');
    expect([down.disabled, up.disabled, input.getAttribute('aria-valuenow')]).toEqual([false, true, '1270']);
    await userEvent.click(down);
    expect([value(), document.activeElement]).toEqual([1260, input]);
    // This click comes without pointer events, as from assistive technology, and has to step once
    // all the same.
    down.click();
    expect(value()).toBe(1250);
  });

  it('goes on while a button is held, and back when the press turns into scrolling', async () => {
    const { value, input } = await show('');
    const [, up] = document.querySelectorAll('button');
    up.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    await expect.poll(() => input.value).toBe('1,253');
    // The cancel is sent to the document, not to the button, so the field has to listen there
    // while a button is held. Both the text and the number return to 1250.
    document.dispatchEvent(new PointerEvent('pointercancel'));
    expect([value(), input.value]).toEqual([1250, '1,250']);
  });

  // Going back means returning to the uncommitted text, not to the 1250 that the page still holds.
  // Tab then commits that text.
  it.each([
    ['12', 12],
    ['1,5', 1.5],
  ])('keeps a “%s” that was typed before such scrolling', async (text, expected) => {
    const { value, input } = await show('');
    await userEvent.fill(input, text);
    const [, up] = document.querySelectorAll('button');
    up.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    document.dispatchEvent(new PointerEvent('pointercancel'));
    await userEvent.tab();
    expect(value()).toBe(expected);
  });

  it('goes on from where its user is when the page gives the same value meanwhile', async () => {
    const { value, input } = await show('');
    input.focus();
    for (const keys of ['{ArrowUp>}', '{ArrowUp>}']) {
      await userEvent.keyboard(keys);
      // Notifies subscribers although the number is unchanged. If that reset the field to 1250,
      // the second press would end at 1251 instead of 1252.
      value.valueHasMutated();
      await whenReady();
    }
    await userEvent.keyboard('{/ArrowUp}');
    expect(value()).toBe(1252);
  });

  // Without steps there are no buttons and no spin button role, and the arrow key leaves 5 alone,
  // so the 7 makes 57.
  it('has no steps with a step of 0', async () => {
    const { value, input } = await show('step="0"', 5);
    input.focus();
    await userEvent.keyboard('{ArrowUp}{End}7');
    await userEvent.tab();
    expect([value(), document.querySelector('button'), input.getAttribute('role')]).toEqual([57, null, null]);
  });

  // Intl writes at most three decimals by default, which would show 0.1 here.
  it('shows all of its digits, and keeps the name that its page gave it', async () => {
    const { input } = await show('aria-label="Width" label-edge="none"', 0.1 + 0.00005);
    expect([input.value, input.getAttribute('aria-label')]).toEqual(['0.10005', 'Width']);
  });
});

// The widget takes its start and its step from the input's attributes: 120 - 5 = 115, returned as
// a number and not as text.
it('makes a number of an application’s own input', async () => {
  document.body.innerHTML = '<input id="width" type="number" value="120" min="100" step="5">';
  const field = $('#width') as unknown as { zqInputNumber(...args: unknown[]): unknown };
  field.zqInputNumber();
  document.querySelector('input')!.focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(field.zqInputNumber('option', 'value')).toBe(115);
});
