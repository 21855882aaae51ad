/*
 * Checks when a tip appears, where it stands and what it leaves behind, using the manager of a
 * fresh context. Timers are faked before that context is made, so waiting means advancing the
 * clock by the show delay. A tooltip has to wait at first while a datatip is there at once, and
 * both use the manager's one element, so a new tip replaces the old. Later tests change the page
 * itself, with zoom, a modal dialog or another reading direction.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { LumoContext } from '../scene/rendering-context';
import { HtmlTooltipManager, type TipDataContext } from '../tooltips/html-tooltip';
import { makeContext } from './make-context';

let context: LumoContext;
let manager: HtmlTooltipManager;

beforeEach(() => {
  vi.useFakeTimers();
  context = makeContext();
  manager = context.getTooltipManager();
});

afterEach(() => {
  vi.useRealTimers();
});

const wait = () => vi.advanceTimersByTime(HtmlTooltipManager._SHOW_DELAY);
/** The text as it is read, with its lines. */
const getText = (element: Element) =>
  [...element.childNodes].map((node) => (node instanceof Element ? '\n' : node.textContent)).join('');
const getVisibleText = () => {
  const element = manager.getTooltipElem();
  return element.style.visibility === 'visible' ? getText(element) : null;
};

it('shows the last of several tips after a while, and the next ones at once', () => {
  manager.showTooltip(100, 100, 'one', null, true, 'red');
  manager.showTooltip(150, 100, 'two', null, true, 'blue');
  expect(getVisibleText()).toBeNull();
  wait();
  expect(getVisibleText()).toBe('two');
  expect(manager.getTooltipElem().style.borderColor).toBe('blue');
  expect(manager.getTooltipBounds()).toMatchObject({ x: 150, y: 122 });
  manager.showTooltip(160, 100, 'three', null, true);
  expect(getVisibleText()).toBe('three');
  manager.hideTooltip();
  // Hiding leaves a grace time as long as the show delay. One millisecond before its end a new tip
  // needs no wait; after the full time it has to wait again.
  vi.advanceTimersByTime(HtmlTooltipManager._SHOW_DELAY - 1);
  // As along labels with gaps between them.
  manager.showTooltip(200, 100, 'four', null, true);
  expect(getVisibleText()).toBe('four');
  manager.hideTooltip();
  wait();
  manager.showTooltip(300, 100, 'five', null, true);
  expect(getVisibleText()).toBeNull();
});

it('comes no later, and stays, while what it is for is drawn anew again and again', () => {
  manager.showTooltip(100, 100, 'one', null, true);
  vi.advanceTimersByTime(HtmlTooltipManager._SHOW_DELAY - 1);
  // Suspending hides the tip but keeps the time it has waited. The first tip was 1 ms short of its
  // delay, so the second appears after that 1 ms and not after a full delay.
  manager.suspendTooltip();
  manager.showTooltip(100, 100, 'two', null, true);
  vi.advanceTimersByTime(1);
  expect(getVisibleText()).toBe('two');
  manager.suspendTooltip();
  expect(getVisibleText()).toBeNull();
  manager.showTooltip(100, 100, 'three', null, true);
  expect(getVisibleText()).toBe('three');
});

it('shows values above the pointer, in place of a tip that waits', () => {
  manager.showTooltip(200, 200, 'old');
  // The waiting tooltip is cancelled, or it would take over after the delay. A br tag and a line
  // break both start a new line, while the b tag is shown as plain text. The box begins 8 to the
  // right of the pointer and ends 8 above it.
  manager.showDatatip(200, 200, 'Press<br>87 %\n<b>hot</b>');
  wait();
  expect(getVisibleText()).toBe('Press\n87 %\n<b>hot</b>');
  const { x, y, h } = manager.getTooltipBounds();
  expect(x).toBe(208);
  expect(y + h).toBeCloseTo(192, 0);
});

it.each(['html', 'body'])('stands beside the pointer when its page is zoomed: %s', (name) => {
  const element = document.querySelector<HTMLElement>(name)!;
  element.style.zoom = '1.25';
  onTestFinished(() => void element.style.removeProperty('zoom'));
  manager.showDatatip(200, 200, 'Press 4 runs');
  const { left, bottom } = manager.getTooltipElem().getBoundingClientRect();
  // The distance of 8 is scaled with the page: 8 * 1.25 = 10, which gives 210 to the right and 190
  // above.
  expect(left).toBeCloseTo(210, 0);
  expect(Math.abs(bottom - 190)).toBeLessThan(2);
});

it('keeps in the window, on the side of the pointer where there is room', () => {
  const { clientWidth, clientHeight } = document.documentElement;
  // At a y of 10 there is no room above, so the tip goes below the pointer, and it is kept from
  // running over the right edge. The tooltip near the lower edge goes above instead.
  manager.showDatatip(clientWidth - 5, 10, 'Press 4 runs');
  const top = manager.getTooltipBounds();
  expect(top.x + top.w).toBeLessThanOrEqual(clientWidth);
  expect(top.y).toBeGreaterThan(10);
  manager.showTooltip(50, clientHeight - 5, 'Press 4 runs', null, true);
  const bottom = manager.getTooltipBounds();
  expect(bottom.y + bottom.h).toBeLessThan(clientHeight - 5);
});

it('stands in front of a modal dialog that its drawing is in, and comes back from there', () => {
  const dialog = document.createElement('dialog');
  document.body.append(dialog);
  dialog.append(context.getContainer());
  const isInFront = () => {
    manager.showDatatip(100, 100, 'one');
    const tip = manager.getTooltipElem();
    // elementFromPoint passes over elements without pointer events, so they are switched on to
    // find the tip.
    tip.style.pointerEvents = 'auto';
    const { left, top } = tip.getBoundingClientRect();
    return document.elementFromPoint(left + 5, top + 5) === tip;
  };
  // The second time it was there already.
  for (let i = 0; i < 2; i++) {
    // A modal dialog is drawn in the top layer over the rest of the page, so a tip left in the
    // body would be covered.
    dialog.showModal();
    expect(isInFront()).toBe(true);
    dialog.close();
  }
  document.body.append(context.getContainer());
  expect(isInFront()).toBe(true);
  // The tip must have left the dialog by now, or it would vanish with it.
  dialog.remove();
  expect(isInFront()).toBe(true);
});

it('leaves the page its width when it is hidden, also from right to left', () => {
  document.documentElement.dir = 'rtl';
  manager.showDatatip(100, 100, 'Press 4 runs');
  manager.hideTooltip();
  const { scrollWidth, clientWidth } = document.documentElement;
  expect(scrollWidth).toBe(clientWidth);
});

it('lets an application fill the tip, and cleans up after it', () => {
  const cleanUp = vi.fn();
  const dataContext: TipDataContext & { id: string } = { id: 'M4' };
  context.fixRendererContext = (shown) => ({ ...shown });
  // The function fills the parent element itself and returns null, which still counts as content.
  // At the end, one that adds nothing and returns null gives no tip.
  const content = manager.getCustomTooltip((shown) => {
    const { parentElement, id } = shown;
    parentElement?.append(`Machine ${id}`);
    if (parentElement) parentElement.className = 'own';
    shown._tooltipTemplateCleanup = cleanUp;
    return null;
  }, dataContext);
  manager.showDatatip(100, 100, content);
  expect(getVisibleText()).toBe('Machine M4');
  expect(manager.getTooltipElem().className).toBe('own');
  expect(cleanUp).not.toHaveBeenCalled();
  manager.showDatatip(100, 100, 'Other');
  expect(cleanUp).toHaveBeenCalledOnce();
  expect(manager.getTooltipElem().className).not.toContain('own');
  expect(manager.getCustomTooltip(() => null, dataContext)).toBeNull();
});

it('leaves nothing on the page, and comes back when it is needed', () => {
  const container = () => document.getElementById('_lumoTooltip_shared_container');
  const other = makeContext();
  other.getTooltipManager().showDatatip(0, 0, 'other');
  manager.showDatatip(100, 100, 'one');
  context.releaseTooltipResources();
  // Both contexts put their tips into one container. It goes with the last of them, and the next
  // tip has to build it again.
  expect(container()?.children).toHaveLength(1);
  other.destroy();
  expect(container()).toBeNull();
  manager.showDatatip(100, 100, 'again');
  expect(getVisibleText()).toBe('again');
});
