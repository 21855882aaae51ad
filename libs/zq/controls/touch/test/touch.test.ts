/*
 * Checks three touch controls by measuring where their elements end up: drawers opened and closed
 * through `OffcanvasUtils`, rows whose actions a swipe uncovers, and a list that is refreshed by
 * pulling. Each group builds its own markup, and the two driven by fingers have their own helper
 * for the gesture. A separate test pins the arithmetic of `getTransitionTime`, which limits how
 * long a move waits when no end event arrives.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import $ from 'zqs/zqjquery';
import { type OffcanvasRecord, OffcanvasUtils } from 'zqs/zqoffcanvas';
import { PullToRefreshUtils } from 'zqs/zqpulltorefresh';
import 'zqs/zqswipeactions';
import { liftFingers, touch } from '../../../test/fingers';
import { bind, whenReady } from '../../../test/page';
import { getTransitionTime } from '../transition-end';

afterEach(liftFingers);

const getBox = (selector: string) => document.querySelector(selector)!.getBoundingClientRect();

describe('a panel beyond the edge', () => {
  const record: OffcanvasRecord = { selector: '#panel', autoDismiss: 'none' };

  beforeEach(() => {
    document.body.innerHTML = `<button id="opener">Open</button>
      <div class="zq-offcanvas-outer-wrapper" style="width: 300px; height: 100px">
        <div class="zq-offcanvas-inner-wrapper">
          <div id="panel" class="zq-offcanvas-start" style="width: 80px">Text</div><p id="content">Content</p>
        </div></div>`;
  });

  it.each([
    ['overlay', 0, 0],
    ['push', 0, 80],
    ['reflow', 0, 80],
  ] as const)('comes in the way "%s", and goes', async (displayMode, panelLeft, contentLeft) => {
    // Taken while the drawer is closed, this is the edge that the positions are measured from. The
    // panel is 80 wide, so push and reflow move the content to 80, while an overlay leaves it at
    // 0.
    const start = getBox('#content').left;
    await OffcanvasUtils.open({ ...record, displayMode });
    expect(getBox('#panel').left - start).toBeCloseTo(panelLeft, 0);
    expect(getBox('#content').left - start).toBeCloseTo(contentLeft, 0);
    expect(document.activeElement?.id).toBe('panel');
    await OffcanvasUtils.close({ selector: '#panel' });
    expect([getBox('#panel').right - start, getBox('#content').left - start]).toEqual([0, 0]);
    // A `div` needs a `tabindex` to take the focus asserted above, and it must not keep it once
    // closed.
    expect(document.querySelector('#panel')!.outerHTML).not.toMatch(/tabindex|open/);
  });

  it('stays when a handler refuses, and covers the content where it is modal', async () => {
    const modal = { ...record, modality: 'modal', content: '#content' } as const;
    await OffcanvasUtils.open(modal);
    expect(document.getElementById('content')!.getAttribute('aria-hidden')).toBe('true');
    // Bound with `one`, so it refuses a single time. `close` throws before it stores a pending
    // closing, which is why the second call can begin afresh and succeed.
    $('#panel').one('zqbeforeclose', () => false);
    await expect(OffcanvasUtils.close(record)).rejects.toThrow('stays open');
    // This record is not modal, yet the pane has to go, since `open` kept it together with the
    // drawer.
    await OffcanvasUtils.close(record);
    expect(document.querySelector('.zq-offcanvas-glasspane, [aria-hidden]')).toBeNull();
  });

  it('closes when the user goes on elsewhere', async () => {
    await OffcanvasUtils.open({ selector: '#panel' });
    document.getElementById('opener')!.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    await whenReady();
    expect(document.querySelector('.zq-offcanvas-open')).toBeNull();
  });
});

// The first has no duration, so only the extra 100 remain. In the second, opacity ends at 300 but
// color at 200 + 150 = 350, and 350 + 100 gives 450: the longest duration alone would not be
// enough.
it.each([
  ['all 0s', 100],
  ['opacity 300ms, color 0.2s 0.15s', 450],
])('waits for the longest transition: %s', (transition, time) => {
  document.body.innerHTML = `<p style="transition: ${transition}"></p>`;
  expect(getTransitionTime(document.querySelector('p')!)).toBe(time);
});

describe('an item with actions', () => {
  const ITEM = `<div id="item" tabindex="-1" style="width: 300px"><zq-swipe-actions>
    <template slot="end"><!--two-->Text<zq-option data-zq-action="comment">Comment</zq-option><zq-option>Stop</zq-option></template>
    <p>Press 4</p></zq-swipe-actions></div>`;

  async function swipe(distance: number): Promise<void> {
    const { left, top } = getBox('#item');
    // Positive distances go left here: 150 leads from 280 to 130, and 270 leads to 10, within a
    // row 300 wide.
    const at = (x: number) => ({ x: left + 280 - x, y: top + 20 });
    await touch('Start', at(0));
    for (const part of [0.2, 0.5, 0.8, 1]) await touch('Move', at(distance * part));
    await touch('End');
    await whenReady();
    // During a move the positions asserted next would be somewhere in between, so the helper
    // returns only once no element has the transition class.
    await vi.waitFor(() => expect(document.querySelector('.zq-offcanvas-transition')).toBeNull());
  }

  it('uncovers them under a finger, and tells which one was chosen', async () => {
    await bind(ITEM);
    const chosen = vi.fn();
    document
      .getElementById('item')!
      .addEventListener('zqAction', (event) => chosen((event.target as Element).textContent));
    await swipe(150);
    const options = [...document.querySelectorAll<HTMLElement>('zq-option')];
    expect(options.map(({ textContent }) => textContent)).toEqual(['Comment', 'Stop']);
    expect(getBox('zq-option').right).toBeLessThanOrEqual(getBox('#item').right);
    options[1].click();
    await vi.waitFor(() => expect(chosen).toHaveBeenCalledExactlyOnceWith('Stop'));
    expect(document.activeElement?.id).toBe('item');
  });

  it('covers them again after a short way, and does the first one after the whole way', async () => {
    await bind(ITEM);
    const chosen = vi.fn();
    document
      .getElementById('item')!
      .addEventListener('zqAction', (event) => chosen((event.target as Element).textContent));
    await swipe(30);
    expect(document.querySelector('.zq-offcanvas-open')).toBeNull();
    expect(getBox('p').left).toBeCloseTo(getBox('#item').left, 0);
    expect(chosen).not.toHaveBeenCalled();
    await swipe(270);
    // No option in this markup carries the default class, so the first one is run.
    expect(chosen).toHaveBeenCalledExactlyOnceWith('Comment');
  });
});

describe('a pulled list', () => {
  let finish: () => void;
  // Each call replaces `finish`, so a refresh stays pending until a test calls it, and only the
  // latest one can be settled.
  const refresh = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
  let list: HTMLElement;

  beforeEach(() => {
    refresh.mockClear();
    document.body.innerHTML =
      '<div id="list" style="height: 200px; overflow: auto"><p style="height: 400px">Rows</p></div>';
    list = document.getElementById('list')!;
    PullToRefreshUtils.setupPullToRefresh(list, refresh, { primaryText: 'Reading' });
  });

  async function pull(distance: number): Promise<void> {
    await touch('Start', { x: 50, y: 50 });
    for (const part of [0.3, 0.6, 1]) await touch('Move', { x: 50, y: 50 + distance * part });
    await touch('End');
  }

  it('is refreshed once it was pulled far enough', async () => {
    await pull(60);
    expect(refresh).not.toHaveBeenCalled();
    await pull(180);
    expect(refresh).toHaveBeenCalledOnce();
    expect(list.textContent).toContain('Reading');
    finish();
    await whenReady();
    expect(list.querySelector<HTMLElement>('.zq-pulltorefresh-panel')!.offsetHeight).toBe(0);
  });

  it('can be refreshed by key, and leaves nothing behind', async () => {
    list.querySelector('a')!.click();
    expect(refresh).toHaveBeenCalledOnce();
    // Torn down while the refresh is still pending: the list must hold just its own rows again
    // without waiting for the promise, which is settled only after the check.
    PullToRefreshUtils.tearDownPullToRefresh(list);
    await whenReady();
    expect(list.innerHTML).toBe('<p style="height: 400px">Rows</p>');
    finish();
  });
});
