/*
 * Swipes across rows with hidden actions and checks which are uncovered, which one is reported
 * through `zqAction`, and where the focus goes. Before each test a row is bound, and a listener on
 * it records the text of the chosen option. `swipe` works on the current `item` and waits both
 * before and after the finger leaves, so a test can look at the outcome directly. The last tests
 * turn to forced colours and the keyboard.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqswipeactions';
import { liftFingers, touch } from '../../../test/fingers';
import { bind, setPreference, whenReady } from '../../../test/page';

const ITEM = `<div id="item" tabindex="-1" style="width: 300px"><zq-swipe-actions>
  <template slot="start"><zq-option data-zq-action="done">Done</zq-option></template>
  <template slot="end"><!--two-->Text<zq-option data-zq-action="comment">Comment</zq-option>
    <zq-option class="zq-swipetoreveal-default">Stop</zq-option></template>
  <p>Press 4</p></zq-swipe-actions></div>`;

const chosen = vi.fn();
let item: HTMLElement;

beforeEach(async () => {
  await bind(ITEM);
  item = document.getElementById('item')!;
  chosen.mockClear();
  item.addEventListener('zqAction', ({ target }) => chosen((target as Element).textContent));
});

afterEach(liftFingers);

/**
 * Options still inside a `template` are not found, as its content is a separate fragment, so this
 * lists just those that have been made.
 */
const getOptions = () => [...item.querySelectorAll<HTMLElement>('zq-option')];
const isCovered = () => item.querySelector('.zq-offcanvas-open') === null;

/** @param distance pixels, negative to the left */
async function swipe(
  distance: number,
  from = distance < 0 ? 290 : 10,
  height = 20,
  end: 'End' | 'Cancel' = 'End',
): Promise<void> {
  const { left, top } = item.getBoundingClientRect();
  // `from` counts from the item's left edge: a swipe of -270 starts at 290 and passes 236, 155 and
  // 74 before it ends at 20, inside the 300 pixel row.
  const [start, y] = [left + from, top + height];
  await touch('Start', { x: start, y });
  for (const part of [0.2, 0.5, 0.8, 1]) await touch('Move', { x: start + distance * part, y });
  // The actions are made only now.
  await whenReady();
  await touch(end);
  await whenReady();
}

it('uncovers the actions of either side, and tells which one was chosen', async () => {
  await swipe(-150);
  expect(getOptions().map(({ textContent }) => textContent)).toEqual(['Comment', 'Stop']);
  const area = item.getBoundingClientRect();
  const expectInSight = () =>
    vi.waitFor(() => expect(getOptions()[1].getBoundingClientRect().right).toBeCloseTo(area.right, 0));
  await expectInSight();
  // On a slow phone the finger may be gone before the actions have come.
  getOptions()[0].style.minWidth = '120px';
  await expectInSight();
  const clicked = vi.fn();
  item.addEventListener('click', clicked);
  await userEvent.click(getOptions()[0]);
  await vi.waitFor(() => expect(chosen).toHaveBeenCalledExactlyOnceWith('Comment'));
  // Choosing an option must not reach the item as a click, or the row would be pressed along with
  // the action.
  expect(clicked).not.toHaveBeenCalled();
  expect(document.activeElement).toBe(item);
  expect(isCovered()).toBe(true);

  await swipe(100);
  expect(getOptions()[0].getBoundingClientRect().left).toBeCloseTo(area.left, 0);
});

it('covers them again after a short way, and runs the default one after the whole way', async () => {
  await swipe(-30);
  expect(isCovered()).toBe(true);
  expect(chosen).not.toHaveBeenCalled();
  await swipe(-270);
  expect(chosen).toHaveBeenCalledExactlyOnceWith('Stop');
  expect(isCovered()).toBe(true);
  // The start side has no option with the default class, so even the whole way only uncovers it
  // and the count stays at one.
  await swipe(270);
  expect(isCovered()).toBe(false);
  expect(chosen).toHaveBeenCalledOnce();
});

it('runs nothing when the system takes the finger away, and covers them again', async () => {
  await swipe(-270, 290, 20, 'Cancel');
  await vi.waitFor(() => expect(isCovered()).toBe(true));
  expect(chosen).not.toHaveBeenCalled();
});

it('uncovers them after the whole way where the default one is disabled', async () => {
  const { content } = item.querySelector<HTMLTemplateElement>('template[slot="end"]')!;
  // Changed in the template before the first swipe, because the options are made from it during
  // that swipe.
  content.querySelector('.zq-swipetoreveal-default')!.toggleAttribute('disabled');
  await swipe(-270);
  expect(isCovered()).toBe(false);
  expect(chosen).not.toHaveBeenCalled();
});

it('covers them again when a finger pushes them back, and uncovers none of the others', async () => {
  await swipe(-150);
  // The finger goes from 190 to 290, the direction that uncovers the start actions on a covered
  // row; here it must only push the end ones back.
  await swipe(100, 190);
  expect(isCovered()).toBe(true);
  expect(chosen).not.toHaveBeenCalled();
});

it('runs the one of the row that the finger is on, where several stand in one element', async () => {
  // Each row takes 40 pixels plus a margin of 60, so they span 0 to 40, 100 to 140 and 200 to 240.
  // A finger at 120 is on Oven, one at 70 on none.
  const rows = ['Press', 'Oven', 'Robot'].map(
    (name) => `<zq-swipe-actions style="margin-bottom: 60px">
      <template slot="end"><zq-option class="zq-swipetoreveal-default">Stop ${name}</zq-option></template>
      <p style="height: 40px; margin: 0">${name}</p></zq-swipe-actions>`,
  );
  await bind(`<div id="rows" style="width: 300px">${rows.join('')}</div>`);
  // `swipe` measures whatever `item` holds, and the listener from `beforeEach` sits on the earlier
  // element, so both are set again.
  item = document.getElementById('rows')!;
  item.addEventListener('zqAction', ({ target }) => chosen((target as Element).textContent));
  await swipe(-270, 290, 120);
  expect(chosen.mock.calls).toEqual([['Stop Oven']]);
  // Between two rows.
  await swipe(-270, 290, 70);
  expect(chosen).toHaveBeenCalledOnce();
});

it('can be read in a selected row where the system gives the colours', async () => {
  await setPreference('forced-colors', 'active');
  item.className += ' zq-choosable zq-selected';
  item.style.transition = 'none';
  const text = item.querySelector('p')!;
  const isClear = (element: Element) => getComputedStyle(element).backgroundColor === 'rgba(0, 0, 0, 0)';
  let ground: Element = text;
  // Climbs to the nearest element that paints a background. It must be the item itself, so nothing
  // between it and the text may paint over the selection.
  while (isClear(ground)) ground = ground.parentElement!;
  expect(ground).toBe(item);
  expect(getComputedStyle(text).color).not.toBe(getComputedStyle(ground).backgroundColor);
});

it('shows them by key, under names for the screen reader', async () => {
  const [showStart, showEnd] = item.querySelectorAll('a');
  expect([showStart.textContent, showEnd.textContent]).toEqual(['Show start actions', 'Show end actions']);
  const text = item.querySelector('p')!.getBoundingClientRect();
  showEnd.focus();
  for (const link of [showStart, showEnd]) expect(link.offsetTop).toBeGreaterThanOrEqual(text.height);
  await userEvent.keyboard('{Enter}');
  await whenReady();
  expect(document.activeElement?.textContent).toBe('Comment');
  expect(showEnd.textContent).toBe('Hide actions');
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expect(document.activeElement).toBe(showEnd);
  await userEvent.keyboard('{Enter}');
  await whenReady();
  // Reopening puts the focus on Comment again, so one Tab reaches Stop.
  await userEvent.keyboard('{Tab}{Enter}');
  await vi.waitFor(() => expect(chosen).toHaveBeenCalledExactlyOnceWith('Stop'));
  expect(showEnd.textContent).toBe('Show end actions');
});
