/*
 * Drives the widgets as an application does that puts them on its own input or select through
 * jQuery, without custom elements. `create` builds the markup and the widget and hands back a
 * function for further widget calls. The value is a list or null even where a single choice is
 * made, and `destroy` has to leave the application's markup as it was.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqselectcombobox';

type Call = (...args: unknown[]) => unknown;

/**
 * Replaces the whole body, so one widget stands there at a time. The element is looked up before
 * the widget exists, which makes it the application's own. The returned `call` takes a method name
 * and its arguments, as in `call('option', 'value')`.
 */
function create(markup: string, widget: 'zqCombobox' | 'zqSelect' | 'zqInputSearch', options: object = {}) {
  document.body.innerHTML = markup;
  const element = $(document.querySelector<HTMLElement>('input, select')!);
  const call: Call = (...args) => (element as unknown as Record<string, Call>)[widget](...args);
  call(options);
  return { call, element };
}

// The attribute "a,b" is split in two for a multiple field, but the same text given as the `value`
// option stays one entry.
it.each([
  // value attribute, options, value, text shown
  ['value="a,b"', { multiple: true }, ['a', 'b'], ''],
  ['', {}, null, ''],
  ['', { value: 'a,b' }, ['a,b'], 'a,b'],
  ['', { valueOption: { value: 7, label: 'Seven' } }, [7], 'Seven'],
])('a combobox on an application’s input (%s %o) holds a list', (attributes, options, value, text) => {
  const { call, element } = create(`<input ${attributes}>`, 'zqCombobox', options);
  expect([call('option', 'value'), element.val()]).toEqual([value, text]);
  call('destroy');
  // An empty `attributes` adds no space, so the expected markup is then a bare input.
  expect(document.body.innerHTML).toBe(`<input${attributes && ` ${attributes}`}>`);
});

it('takes the choices of an application’s own select, and gives it back', async () => {
  const markup = '<select><option value="a">A</option><option value="b" selected="">B</option></select>';
  const { call } = create(`<p>${markup}</p>`, 'zqSelect', { value: ['b'] });
  const field = document.querySelector<HTMLElement>('[role="combobox"]')!;
  expect(field.textContent).toBe('B');
  await userEvent.click(field);
  // The list starts from the chosen B, so one step up reaches A.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect([call('option', 'value'), field.textContent]).toEqual([['a'], 'A']);
  call('destroy');
  expect(document.querySelector('p')!.innerHTML).toBe(markup);
});

it('looks for any text, and for those that it suggests', async () => {
  const { call, element } = create('<input>', 'zqInputSearch', {
    options: [{ value: 'press', label: 'Press' }],
    value: 'Press, old',
  });
  expect([call('option', 'value'), element.val()]).toEqual([['Press, old'], 'Press, old']);
  await userEvent.fill(element[0], 'Oven');
  await userEvent.keyboard('{Enter}');
  expect(call('option', 'value')).toEqual(['Oven']);
  await userEvent.fill(element[0], 'pr');
  // Asks anew at each call, since the item exists only while the suggestions are open.
  const findItem = () =>
    call('getNodeBySubId', { subId: 'zq-listitem', value: 'press' }) as HTMLElement | null;
  await vi.waitFor(() => expect(findItem()).not.toBeNull());
  await userEvent.click(findItem()!);
  // A picked suggestion yields its value "press", whereas typed text such as "Oven" is taken as it
  // stands.
  expect([call('option', 'value'), findItem()]).toEqual([['press'], null]);
  const button = call('getNodeBySubId', { subId: 'zq-inputsearch-search-button' }) as Element;
  // The button is found under one name and reported under another.
  expect(call('getSubIdByNode', button)).toEqual({ subId: 'zq-inputsearch-search' });

  // Keeps the expected message out of the log and records it; 5 is neither a string nor an array.
  const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  call('option', 'value', 5);
  expect(error).toHaveBeenCalledWith('zqInputSearch value has to be an array of string or a string.');
  error.mockRestore();
  call('destroy');
});
