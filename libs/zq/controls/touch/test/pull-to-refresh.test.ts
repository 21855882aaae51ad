/*
 * Drives a pull-to-refresh list with simulated fingers and checks when the refresh callback runs
 * and what state the list is left in. Each test gets a fresh list, and the promise of a refresh
 * stays pending until the test settles it, so the state in between can be examined. Fingers go
 * through `pull`, while the key path is taken by clicking the link that the setup adds.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PullToRefreshUtils } from 'zqs/zqpulltorefresh';
import { liftFingers, touch } from '../../../test/fingers';
import { whenReady } from '../../../test/page';

const ROWS = '<p style="height: 400px">Rows</p>';
/**
 * Set anew by each call of `refresh`, as is `fail`, so they settle only the latest promise and
 * need a call before them.
 */
let finish: () => void;
let fail: (reason: Error) => void;
const refresh = vi.fn(
  () =>
    new Promise<void>((resolve, reject) => {
      finish = resolve;
      fail = reject;
    }),
);
let list: HTMLElement;

beforeEach(() => {
  refresh.mockClear();
  document.body.innerHTML = `<div id="list" style="height: 200px; overflow: auto">${ROWS}</div>`;
  list = document.getElementById('list')!;
  PullToRefreshUtils.setupPullToRefresh(list, refresh, { primaryText: 'Reading' });
});

afterEach(liftFingers);

const getPanel = () => list.querySelector<HTMLElement>('.zq-pulltorefresh-content')!;

async function pull(x: number, y: number): Promise<void> {
  await touch('Start', { x: 50, y: 10 });
  for (const part of [0.3, 0.6, 1]) await touch('Move', { x: 50 + x * part, y: 10 + y * part });
  await touch('End');
}

it('refreshes a list that is pulled far enough, and keeps it from fingers meanwhile', async () => {
  await pull(0, 60);
  await whenReady();
  await pull(100, 60);
  expect(refresh).not.toHaveBeenCalled();
  await pull(0, 140);
  expect(refresh).toHaveBeenCalledOnce();
  expect(list.textContent).toContain('Reading');
  expect(getComputedStyle(list).pointerEvents).toBe('none');
  finish();
  await whenReady();
  // The pattern ends in an element of height 0 that closes at once, so the panel must be emptied
  // as well as folded.
  expect(getPanel().outerHTML).toMatch(/height: 0px[^>]*><\/div>$/);
  expect(list.className).toBe('');
});

it.each([
  [
    'scrolls a text back up',
    '<div style="height: 100px; overflow: auto"><p style="height: 400px"></p></div>',
  ],
  ['moves a handle', '<div style="height: 100px; touch-action: none"></div>'],
  ['drags a row', '<div style="height: 100px" draggable="true"></div>'],
])('leaves alone a finger that %s in the list', async (_, content) => {
  // The list was set up before this swap, so its handlers have to judge the new content at touch
  // time. Only the first case can scroll; for the other two `scrollTop` stays 0.
  list.querySelector('p')!.outerHTML = content;
  const part = list.lastElementChild as HTMLElement;
  part.scrollTop = 300;
  // Whoever drags a row by finger keeps the browser from scrolling.
  part.addEventListener('touchmove', (event) => part.draggable && event.preventDefault());
  await pull(0, 140);
  await whenReady();
  expect(refresh).not.toHaveBeenCalled();
});

it('gives the list back when it could not be refreshed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  list.querySelector('a')!.click();
  fail(new Error('offline'));
  await whenReady();
  expect([list.className, getPanel().offsetHeight]).toEqual(['', 0]);
});

it('can be refreshed by key, tells screen readers, and leaves nothing behind', async () => {
  const link = list.querySelector('a')!;
  link.focus();
  expect(link.offsetHeight).toBeGreaterThan(10);
  link.click();
  // The first refresh is still pending, so the second click must not start another.
  link.click();
  expect(refresh).toHaveBeenCalledOnce();
  expect(list.querySelector('[aria-live]')!.textContent).toBe('Refreshing…');
  PullToRefreshUtils.tearDownPullToRefresh(list);
  await whenReady();
  expect(list.innerHTML).toBe(ROWS);
  finish();
});

it('shows what the page has put above the list when a pull begins, and lets it follow the pull', async () => {
  const distances: number[] = [];
  getPanel().addEventListener('zqPull', (event) => {
    distances.push((event as CustomEvent).detail.distance);
    getPanel().innerHTML = '<b>Own</b>';
  });
  await pull(0, 60);
  await whenReady();
  // The first event reports 0, and the last reports 30 for a finger that went 60 pixels, so the
  // list follows at half the pace.
  expect([distances[0], distances.at(-1)]).toEqual([0, 30]);
  expect(getPanel().innerHTML).toBe('<b>Own</b>');
});
