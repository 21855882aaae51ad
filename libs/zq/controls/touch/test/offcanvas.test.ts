/*
 * Runs drawers in a real browser page and checks them by where they stand, by the classes and
 * attributes left on them, and by the events their handlers receive. A fresh page with one 80
 * pixel drawer precedes each test, and most tests open it, act as a user would, close it and look
 * for leftovers. The last group moves the content with touches instead of calling `open`.
 * Positions are often polled, because a transition may still be running when a promise settles.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import 'zqs/zqinputtext';
import $ from 'zqs/zqjquery';
import { type OffcanvasRecord, OffcanvasUtils } from 'zqs/zqoffcanvas';
import { PopupService } from 'zqs/zqpopupcore';
import { flick, liftFingers, touch } from '../../../test/fingers';
import { whenReady } from '../../../test/page';
import { getTransitionTime } from '../transition-end';

const record: OffcanvasRecord = { selector: '#panel' };
const getBox = (selector: string) => document.querySelector(selector)!.getBoundingClientRect();
let panel: HTMLElement;

beforeEach(() => {
  document.body.innerHTML = `<button id="opener">Open</button>
    <div class="zq-offcanvas-outer-wrapper" style="width: 300px; height: 100px">
      <div class="zq-offcanvas-inner-wrapper">
        <div id="panel" class="zq-offcanvas-start" style="width: 80px">Text</div><p id="content">Content</p>
      </div></div>`;
  panel = document.getElementById('panel')!;
  // The drawer remembers what has the focus when it opens and gives it back when it goes, which
  // `expectPageBack` checks by this id.
  document.getElementById('opener')!.focus();
});

function expectPageBack(): void {
  expect(document.querySelector('.zq-offcanvas-glasspane, [aria-hidden]')).toBeNull();
  expect(panel.matches('.zq-offcanvas-inner-wrapper > :first-child')).toBe(true);
  // The quote in `open"` ties the match to the end of an attribute value, so the id "opener"
  // doesn't count as a leftover.
  expect(document.body.innerHTML).not.toMatch(/open"|shift|transition|push|reflow|tabindex|surrogate/);
  expect(document.activeElement?.id).toBe('opener');
}

// The number is how far the content moves: nothing under an overlay, else the 80 pixels of the
// drawer's width.
it.each([
  ['overlay', 0],
  ['push', 80],
  ['reflow', 80],
] as const)('a panel comes in the way "%s", and goes', async (displayMode, contentLeft) => {
  const start = getBox('#content').left;
  await OffcanvasUtils.open({ ...record, displayMode });
  // A busy browser begins to move the panel late, while its time is running, and so it does below.
  await vi.waitFor(() => expect(getBox('#panel').left - start).toBeCloseTo(0, 0));
  expect(getBox('#content').left - start).toBeCloseTo(contentLeft, 0);
  expect(document.activeElement).toBe(panel);
  // A drawer that grows while open is measured again, and the content must follow without another
  // call.
  panel.style.width = '100px';
  // An overlay keeps its 0, while 80 becomes 100, the new width.
  const grownLeft = contentLeft && contentLeft + 20;
  await vi.waitFor(() => expect(getBox('#content').left - start).toBeCloseTo(grownLeft, 0));
  await OffcanvasUtils.close(record);
  // The drawer's right side ends up exactly where the content begins, so it waits just outside the
  // edge.
  await vi.waitFor(() =>
    expect([getBox('#panel').right - start, getBox('#content').left - start]).toEqual([0, 0]),
  );
  expectPageBack();
});

it.each(['push', 'reflow'] as const)(
  'a panel that has no content beside it to move stands at its edge in the way "%s"',
  async (displayMode) => {
    // Without the inner wrapper the drawer itself is what moves, and "push" and "reflow" then fall
    // back to an overlay.
    document.querySelector('.zq-offcanvas-outer-wrapper')!.replaceChildren(panel);
    await OffcanvasUtils.open({ ...record, displayMode });
    const edge = getBox('.zq-offcanvas-outer-wrapper').left;
    await vi.waitFor(() => expect(getBox('#panel').left).toBeCloseTo(edge, 0));
    await OffcanvasUtils.close(record);
    expect(panel.className).toBe('zq-offcanvas-start');
  },
);

// A `main` with a tabindex would take the focus from a press on plain text. The drawer needs a
// tabindex of its own, even while the field has the focus, to keep it inside and so hear Escape.
it.each(['', 'tabindex="-1"'])(
  'a panel with a field stays when its text is pressed, and closes by Escape, in <main %s>',
  async (attribute) => {
    document.body.innerHTML = `<main ${attribute}>${document.body.innerHTML}</main>`;
    // Writing the markup anew made new elements, so the old reference points to a detached drawer.
    panel = document.getElementById('panel')!;
    panel.innerHTML = '<p>Text</p><input>';
    await OffcanvasUtils.open(record);
    await userEvent.click(panel.querySelector('p')!);
    expect(document.activeElement).toBe(panel);
    await userEvent.keyboard('{Escape}');
    await vi.waitFor(() => expect(panel.outerHTML).not.toMatch(/open|tabindex/));
  },
);

it('a panel stays while its user is at a dialog', async () => {
  await OffcanvasUtils.open(record);
  // The dialog is outside the drawer, so focusing it would count as going on elsewhere if it
  // weren't recognised.
  const popup = Object.assign(document.createElement('div'), { tabIndex: 0 });
  PopupService.getInstance().open({ popup, modality: 'modal' });
  popup.focus();
  await whenReady();
  expect(panel.matches('.zq-offcanvas-open')).toBe(true);
  PopupService.getInstance().closeImplicitly({ popup });
  await OffcanvasUtils.close(record);
});

it('a modal panel stands above the content until a handler lets it go', async () => {
  const modal = { ...record, modality: 'modal', content: '#content' } as const;
  await OffcanvasUtils.open(modal);
  const content = document.getElementById('content')!;
  expect(content.getAttribute('aria-hidden')).toBe('true');
  expect(content.nextElementSibling!.className).toContain('zq-offcanvas-glasspane');
  expect(content.nextElementSibling!.nextElementSibling).toBe(panel);

  const closed = vi.fn();
  $(panel).on('zqclose', (_event, data) => closed(data));
  // A jQuery handler that returns false prevents the default, which refuses the close. It runs
  // once, so the second close succeeds.
  $(panel).one('zqbeforeclose', () => false);
  await expect(OffcanvasUtils.close(record)).rejects.toThrow('stays open');
  expect(closed).not.toHaveBeenCalled();
  await OffcanvasUtils.close(record);
  // Closing with the plain record still reports the one that the drawer was opened with.
  expect(closed).toHaveBeenCalledExactlyOnceWith(modal);
  expectPageBack();
});

it('a panel asks handlers that know what has just been typed there', async () => {
  panel.innerHTML = '<zq-input-text data-zq-binding-provider="none"></zq-input-text>';
  await whenReady();
  await OffcanvasUtils.open(record);
  const known: unknown[] = [];
  $(panel).on('zqbeforeclose', () => void known.push(panel.querySelector('zq-input-text')!.value));
  await userEvent.type(panel.querySelector('input')!, 'Press 4');
  // The field still has the focus here, so its value must be up to date before the handlers are
  // asked.
  await OffcanvasUtils.close(record);
  expect(known).toEqual(['Press 4']);
});

it('a panel that is closed while it comes goes once, and asks once', async () => {
  const asked = vi.fn();
  $(panel).on('zqbeforeclose', () => asked());
  const opening = OffcanvasUtils.open(record);
  await Promise.all([opening, OffcanvasUtils.close(record), OffcanvasUtils.close(record)]);
  expect(asked).toHaveBeenCalledOnce();
  expectPageBack();
});

it('a panel that is wanted again while it goes comes back', async () => {
  await OffcanvasUtils.open(record);
  // Not awaited, so that `toggle` meets a drawer that is still on its way out.
  OffcanvasUtils.close(record);
  await OffcanvasUtils.toggle(record);
  expect(panel.classList).toContain(OffcanvasUtils.OPEN_SELECTOR);
  await OffcanvasUtils.close(record);
  expectPageBack();
});

it.each([
  ['pressing Escape', () => userEvent.keyboard('{Escape}')],
  ['a swipe to its edge', () => flick(panel, -5000, 0)],
  ['a press elsewhere', () => userEvent.click(document.body, { position: { x: 350, y: 300 } })],
])('a panel closes by %s', async (_, dismiss) => {
  // Makes the body tall enough for the press at 350, 300, which is outside the wrapper of 300 by
  // 100 pixels.
  document.body.style.minHeight = '400px';
  await OffcanvasUtils.open(record);
  await dismiss();
  await whenReady();
  expect(panel.className).toBe('zq-offcanvas-start');
});

it('a panel is a part of the page in windows with room for it', async () => {
  const size = [window.innerWidth, window.innerHeight] as const;
  await page.viewport(500, 400);
  OffcanvasUtils.setupResponsive({ ...record, query: '(min-width: 600px)' });
  await OffcanvasUtils.open(record);
  // 700 pixels match the query and 500 don't. Once it matches, even the edge class goes.
  await page.viewport(700, 400);
  await vi.waitFor(() => expect(panel.className).toBe(''));
  OffcanvasUtils.tearDownResponsive(record);
  await page.viewport(500, 400);
  expect(panel.className).toBe('');
  await page.viewport(...size);
});

// The longest duration plus delay counts, with 100 ms on top: 200 + 150 beats 300, which gives
// 450.
it.each([
  ['all 0s', 100],
  ['opacity 300ms, color 0.2s 0.15s', 450],
])('waits for the longest transition: %s', (transition, time) => {
  document.body.innerHTML = `<p style="transition: ${transition}"></p>`;
  expect(getTransitionTime(document.querySelector('p')!)).toBe(time);
});

describe('a finger that moves the content aside', () => {
  const told: unknown[] = [];

  beforeEach(() => {
    told.length = 0;
    OffcanvasUtils.setupPanToReveal(record);
    $(panel).on('zqpanstart zqpanmove zqpanend zqclose', ({ type }, data) => {
      told.push(type === 'zqpanmove' ? data : type);
    });
  });

  afterEach(async () => {
    await liftFingers();
    OffcanvasUtils.tearDownPanToReveal(record);
  });

  // Each number is the distance from where the finger was put down, not from its last position.
  async function pan(...way: number[]): Promise<void> {
    const { left, top } = getBox('#content');
    await touch('Start', { x: left + 100, y: top + 10 });
    for (const x of way) await touch('Move', { x: left + 100 + x, y: top + 10 });
  }

  it('uncovers the panel as far as it goes, and leaves it open', async () => {
    await pan(30, 60);
    expect(getBox('#panel').width).toBe(60);
    expect(told.at(-1)).toEqual({ direction: 'end', distance: 60 });
    await touch('End');
    await whenReady();
    expect(getBox('#panel').left).toBeCloseTo(getBox('.zq-offcanvas-outer-wrapper').left, 0);
    await OffcanvasUtils.close(record);
    expect(told.slice(-2)).toEqual(['zqpanend', 'zqclose']);
    expect(document.querySelector<HTMLElement>('.zq-offcanvas-inner-wrapper')!.style.transform).toBe('');
  });

  it('uncovers nothing the other way, and nothing for good where a handler refuses', async () => {
    // The drawer is at the left, so a way to the left counts as 0 and the pan never starts.
    await pan(-30, -60);
    await touch('End');
    expect(told).toEqual([]);
    $(panel).one('zqpanend', () => false);
    // The finger ends 20 pixels left of its start. The distance stops at 0, so the content doesn't
    // pass its own edge.
    await pan(30, -20);
    expect(getBox('#content').left).toBe(getBox('.zq-offcanvas-outer-wrapper').left);
    await touch('End');
    await whenReady();
    // A refused `zqpanend` covers the drawer again and then reports it closed.
    expect(told.at(-1)).toBe('zqclose');
    expect(panel.className).toBe('zq-offcanvas-start');
  });
});
