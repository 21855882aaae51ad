/*
 * Clicks real elements in a bound page and counts the calls of the handler bound to the card's
 * action. The table sets content that lets a press through to the card against content that keeps
 * it. The second test looks closer at the switch, which passes a press in the table but must keep
 * those that begin on its input.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqactioncard';
import 'zqs/zqbindings';
import 'zqs/zqgauge';
import 'zqs/zqselectcombobox';
import 'zqs/zqslider';
import 'zqs/zqswitch';
import { bind } from '../../../test/page';

it.each([
  ['<p>Press 4</p>', true],
  ['<button>Stop</button>', false],
  ['<zq-select-one></zq-select-one>', false],
  ['<zq-slider></zq-slider>', false],
  ['<zq-switch></zq-switch>', true],
  ['<zq-rating-gauge value="2"></zq-rating-gauge>', false],
  ['<zq-rating-gauge value="2" readonly></zq-rating-gauge>', true],
  ['<p class="zq-clickthrough-disabled">Press 4</p>', false],
])('opens a card by a press on what does nothing by itself: %s', async (content, isOpened) => {
  const open = vi.fn();
  const main = await bind(`<zq-action-card on-zq-action="[[open]]">${content}</zq-action-card>`, { open });
  // The selector finds the first direct child of the card, so the press lands on the content and
  // not on the card's own edge.
  await userEvent.click(main.querySelector('zq-action-card > *')!);
  expect(open).toHaveBeenCalledTimes(isOpened ? 1 : 0);
});

it('leaves a switch to clicks on it and to pushes, also where these end beside it', async () => {
  const open = vi.fn();
  const markup = '<zq-action-card on-zq-action="[[open]]"><zq-switch></zq-switch></zq-action-card>';
  const field = (await bind(markup, { open })).querySelector('zq-switch')!;
  const input = field.querySelector('input')!;
  // The push starts on the input and ends on the element around it. It turns the value to true,
  // and the click below turns it back.
  await userEvent.dragAndDrop(input, field);
  expect(field.value).toBe(true);
  await userEvent.click(input);
  expect(field.value).toBe(false);
  expect(open).not.toHaveBeenCalled();
});
