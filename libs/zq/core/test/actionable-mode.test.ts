/*
 * Drives an ActionableMode with real focus and key events on a small page, and checks when it
 * gives the focus back to the item and when it reports that the user is done. The page, both mocks
 * and the mode are set up anew before each test. The popup service is shared, so a test that opens
 * a popup also closes it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ActionableMode } from 'zqs/zqactionablemode';
import { PopupService } from 'zqs/zqpopupcore';

const find = (id: string) => document.getElementById(id)!;
const service = PopupService.getInstance();
const focusItem = vi.fn();
const leave = vi.fn();
let mode: ActionableMode;

beforeEach(() => {
  document.body.innerHTML = `
    <main id="items">
      <div id="item"><button id="first">Start</button><p id="others"><button id="inner">Inner</button></p>
        <button id="last">Stop</button></div>
      <button id="beside">Beside</button>
    </main>
    <button id="elsewhere">Elsewhere</button>
    <p id="popup"><button id="choice">Choice</button></p>`;
  focusItem.mockClear();
  leave.mockClear();
  mode = new ActionableMode({ root: find('items'), focusItem, leave });
});
afterEach(() => mode.exit());

it('keeps Tab among the controls of an item, but for those of other items in it', async () => {
  find('items').addEventListener('keydown', (event) => mode.handleKey(event) && event.preventDefault());
  find('inner').focus();
  expect(mode.enter(find('item'), find('others'))).toBe(true);
  const path = [document.activeElement?.id];
  for (let i = 0; i < 2; i++) {
    await userEvent.tab();
    path.push(document.activeElement?.id);
  }
  // The focus starts on "inner", which lies in the excluded "others", so entering moves it to
  // "first". Tab then skips "inner" for "last" and wraps round to "first" instead of going on to
  // "beside".
  expect(path).toEqual(['first', 'last', 'first']);
  // A control that has a use for Escape cancels it.
  find('first').addEventListener('keydown', (event) => event.preventDefault(), { once: true });
  await userEvent.keyboard('{Escape}');
  expect(mode.isOn()).toBe(true);
  await userEvent.keyboard('{Escape}');
  expect([mode.isOn(), find('last').tabIndex]).toEqual([false, -1]);
  expect(focusItem).toHaveBeenCalledOnce();
});

it('tells that the user is done once the focus stays elsewhere, also when it leaves from a popup', () => {
  vi.useFakeTimers();
  mode.enter(find('item'));
  const go = (id: string, milliseconds: number) => {
    find(id).focus();
    vi.advanceTimersByTime(milliseconds);
  };
  // 50 ms away is too short to count. "beside" is outside the item but inside the root, so even
  // 200 ms there don't end the mode.
  go('elsewhere', 50);
  go('last', 200);
  go('beside', 200);
  service.open({ popup: find('popup'), launcher: find('last') });
  go('choice', 200);
  find('choice').blur();
  vi.advanceTimersByTime(200);
  expect(mode.isOn()).toBe(true);
  go('choice', 0);
  // 99 ms and then one more: the limit is 100 ms, counted from when the focus left the popup.
  go('elsewhere', 99);
  expect(leave).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(leave).toHaveBeenCalledOnce();
  expect(mode.isOn()).toBe(false);
  service.close({ popup: find('popup') });
});
