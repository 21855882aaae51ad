/*
 * Runs the switch in a browser in both of its forms: the bound `zq-switch` element, and the jQuery
 * widget on a plain checkbox. `show` binds a fresh element to an observable that starts as false,
 * so a test can compare the page's value with the state of the input. The steps within a test
 * build on each other, since each starts from the side on which the last one left the switch.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import $ from 'zqs/zqjquery';
import 'zqs/zqswitch';
import { bind } from '../../../test/page';

async function show() {
  const value = ko.observable(false);
  await bind('<zq-switch value="{{value}}" label-hint="Follow"></zq-switch>', { value });
  const element = document.querySelector('zq-switch')!;
  return { value, element, input: element.querySelector('input')! };
}

it('turns by a click on it or on its label and by the space bar, unless it is only read', async () => {
  const { value, element, input } = await show();
  expect([input.getAttribute('role'), input.labels?.[0].textContent]).toEqual(['switch', 'Follow']);
  await userEvent.click(input);
  expect(value()).toBe(true);
  await userEvent.click(element.querySelector('label')!);
  expect(value()).toBe(false);
  await userEvent.keyboard(' ');
  expect(value()).toBe(true);
  element.readonly = true;
  await userEvent.click(input);
  await userEvent.keyboard(' ');
  expect([value(), input.checked]).toEqual([true, true]);
});

it('can be pushed to the other side, and only there', async () => {
  const { value, input } = await show();
  // The press goes to the input, the move and the end to the document. With `way` -20 the pointer
  // goes from 100 to 80.
  const push = (way: number, end = 'pointerup') => {
    input.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: 100 }));
    document.dispatchEvent(new PointerEvent('pointermove', { clientX: 100 + way }));
    document.dispatchEvent(new PointerEvent(end, { clientX: 100 + way }));
    // As mice do after a push.
    if (end === 'pointerup') input.click();
    return value();
  };
  // The switch is off already, so neither the push nor the click after it may turn it on.
  expect(push(-20)).toBe(false);
  expect(push(20)).toBe(true);
  // A tap, before the page has had time for anything else.
  for (const type of ['pointerdown', 'pointerup']) {
    // Both events have the same place, so nothing is pushed and the click alone turns the switch
    // off.
    input.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  }
  input.click();
  expect(value()).toBe(false);
  expect(push(20)).toBe(true);
  // A cancelled push is followed by no click and must leave the switch on.
  expect([push(-20, 'pointercancel'), input.checked]).toEqual([true, true]);
  // From right to left the sides are swapped: 20 to the right now turns it off.
  document.dir = 'rtl';
  expect(push(20)).toBe(false);
});

it('names its parts, and gives an application’s own input back', () => {
  document.body.innerHTML = '<p><input type="checkbox" checked=""></p>';
  const field = $('input') as unknown as { zqSwitch(...args: unknown[]): unknown };
  field.zqSwitch();
  expect(field.zqSwitch('option', 'value')).toBe(true);
  const thumb = field.zqSwitch('getNodeBySubId', { subId: 'zq-switch-thumb' });
  expect([thumb, field.zqSwitch('getSubIdByNode', thumb)]).toEqual([
    document.querySelector('.zq-switch-thumb'),
    { subId: 'zq-switch-thumb' },
  ]);
  field.zqSwitch('destroy');
  expect(document.body.innerHTML).toBe('<p><input type="checkbox" checked=""></p>');
});
