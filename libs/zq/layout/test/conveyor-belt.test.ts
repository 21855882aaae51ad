/*
 * Checks how a conveyor belt scrolls, first as bare arithmetic on numbers and then as an element
 * in a real browser. The page tests share show(), whose ten items of 100 pixels in a belt of 400
 * make the expected positions easy to derive. Positions are counted from behind the start arrow,
 * so they differ from the raw scroll offset by the arrow's length, except at the very start. Where
 * a move is started by a click or key, tests await whenReady(); where layout has to catch up, they
 * poll.
 */
import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqconveyorbelt';
import { bind, whenReady } from '../../test/page';
import {
  getNextScroll,
  getPreviousScroll,
  getWheelDistance,
  toPosition,
  toScroll,
} from '../conveyor-belt/belt-arithmetic';

/**
 * The furthest scroll is 1000 - 400 = 600, and at each end 40 pixels lie under an arrow.
 */
const VIEW = { scroll: 0, length: 400, contentLength: 1000, arrowLength: 40 };

describe('the way to the next and the previous items', () => {
  // Lays the sizes end to end: 20 and 980 become 0 to 20 and 20 to 1000.
  const makeItems = (...sizes: number[]) => {
    let end = 0;
    return sizes.map((size) => {
      end += size;
      return { start: end - size, end };
    });
  };
  const tens = makeItems(...Array(10).fill(100));

  // From 0, the end arrow begins at 360 and cuts the item from 300 to 400; put behind the start
  // arrow, that gives 300 - 40 = 260. Back from 600, the start arrow reaches to 640 and cuts the
  // item from 600 to 700; its end goes to the end arrow, 700 - 360 = 340. Results stay between 0
  // and 600. In the last case, the second item starts at 20, under the arrow's length, so aligning
  // it would not move the belt; it goes on by 360 instead.
  it.each([
    // The fourth item is half below the arrow, and comes behind the other one.
    ['next', 0, tens, 260],
    ['next', 260, tens, 560],
    ['next', 560, tens, 600],
    ['previous', 600, tens, 340],
    ['previous', 240, tens, 0],
    // Longer than the belt: it passes by what shows of it.
    ['next', 0, makeItems(1000), 360],
    ['next', 360, makeItems(1000), 600],
    ['previous', 600, makeItems(1000), 240],
    ['next', 0, makeItems(20, 980), 360],
  ] as const)('%s from %i', (way, scroll, items, expected) => {
    const getScroll = way === 'next' ? getNextScroll : getPreviousScroll;
    expect(getScroll({ ...VIEW, scroll }, [...items])).toBe(expected);
  });

  it('counts positions from behind the arrow', () => {
    // Position 100 is scroll 60, and 5000 stops at 600. Everything up to 40 is scroll 0, which
    // reads back as 0 and not as 40.
    expect([0, 40, 100, 640, 5000].map((position) => toScroll(position, VIEW))).toEqual([0, 0, 60, 600, 600]);
    expect([0, 60, 600].map((scroll) => toPosition({ ...VIEW, scroll }))).toEqual([0, 100, 640]);
  });

  // The larger of the two deltas counts, the vertical one on a tie. Mode 1 gives lines, here worth
  // 5 pixels each. Mirroring turns the sign of a horizontal delta only.
  it.each([
    [{ deltaX: 0, deltaY: 3, deltaMode: 1 }, false, 15],
    [{ deltaX: 9, deltaY: -9, deltaMode: 0 }, false, -9],
    [{ deltaX: 10, deltaY: 2, deltaMode: 0 }, false, 10],
    [{ deltaX: 10, deltaY: 2, deltaMode: 0 }, true, -10],
    [{ deltaX: 2, deltaY: 10, deltaMode: 0 }, true, 10],
  ])('follows the wheel: %o', (wheel, isMirrored, expected) => {
    expect(getWheelDistance(wheel, isMirrored)).toBe(expected);
  });
});

/**
 * The section is as high as it is wide, so the same sums hold when the belt is turned. The
 * observable array is handed out for tests to change the items while bound.
 */
async function show(attributes = '', viewModel: object = {}) {
  const items = ko.observableArray([...'abcdefghij']);
  const main = await bind(
    `<section style="width: 400px; height: 400px">
      <zq-conveyor-belt id="belt" arrow-visibility="visible" ${attributes}>
        <zq-bind-for-each data="[[items]]">
          <template data-zq-as="item">
            <button style="width: 100px; height: 100px; padding: 0"><zq-bind-text value="[[item.data]]"></zq-bind-text></button>
          </template>
        </zq-bind-for-each>
      </zq-conveyor-belt>
    </section>`,
    { items, ...viewModel },
  );
  const belt = main.querySelector('zq-conveyor-belt')!;
  const getArrow = (end: string) =>
    belt.getNodeBySubId({ subId: `zq-conveyorbelt-${end}-overflow-indicator` }) as HTMLElement | null;
  return { main, belt, items, getArrow };
}

/**
 * Counts hidden visibility as not shown. A missing arrow gives undefined, so a comparison with
 * false also proves that the arrow exists.
 */
const isShown = (element: HTMLElement | null) => element?.checkVisibility({ visibilityProperty: true });

it.each(['ltr', 'rtl'])('moves by arrows, keys and wheel, and tells where it is: %s', async (dir) => {
  document.dir = dir;
  const position = ko.observable(0);
  const { belt, getArrow } = await show('tabindex="0" scroll-position="{{position}}"', { position });
  expect([isShown(getArrow('start')), isShown(getArrow('end'))]).toEqual([false, true]);
  await userEvent.click(getArrow('end')!);
  await whenReady();
  // The fourth item, cut by the end arrow, now begins right behind the start arrow. Its start is
  // 300 whatever the arrow's width.
  expect(position()).toBe(300);
  expect(isShown(getArrow('start'))).toBe(true);
  belt.focus();
  await userEvent.keyboard(dir === 'rtl' ? '{ArrowRight}' : '{ArrowLeft}');
  await whenReady();
  expect(position()).toBe(0);

  // A scripted event scrolls nothing by itself, so any movement is the belt's doing. Dispatching
  // is synchronous, so whether the belt took the event can be read at once.
  const turn = (deltaX: number) => {
    const event = new WheelEvent('wheel', { deltaX, bubbles: true, cancelable: true });
    belt.firstElementChild!.nextElementSibling!.dispatchEvent(event);
    return event.defaultPrevented;
  };
  const forward = dir === 'rtl' ? -100 : 100;
  // At its start, the belt leaves the wheel to the page.
  expect([turn(-forward), turn(forward)]).toEqual([false, true]);
  // A scroll of 100, as a position, includes the arrow.
  expect(position()).toBe(100 + getArrow('end')!.offsetWidth);
});

it('shows an item whole that gets the focus, and its keys stay with it', async () => {
  const { belt, getArrow } = await show('tabindex="0"');
  // It spans 500 to 600, outside what the belt shows at first.
  const item = belt.querySelectorAll('button')[5];
  item.focus();
  await expect.poll(() => belt.scrollPosition).toBeGreaterThan(0);
  const right = item.getBoundingClientRect().right;
  expect(right).toBeLessThanOrEqual(getArrow('end')!.getBoundingClientRect().left + 1);
  // Listens on the document, which the key reaches after the belt, and before the key is pressed.
  const isTaken = new Promise((resolve) =>
    document.addEventListener('keydown', ({ defaultPrevented }) => resolve(defaultPrevented), { once: true }),
  );
  await userEvent.keyboard('{ArrowRight}');
  expect(await isTaken).toBe(false);
});

it('keeps a position for later while it is hidden or has no items yet', async () => {
  const position = ko.observable(250);
  const { main, belt, items } = await show('scroll-position="{{position}}"', { position });
  expect(belt.scrollPosition).toBe(250);
  const section = main.querySelector('section')!;
  section.style.display = 'none';
  // Set while nothing has a size. Once shown, the item that starts at 500 must stand just behind
  // the start arrow, near the left edge.
  position(500);
  section.style.display = '';
  await expect.poll(() => belt.querySelectorAll('button')[5].getBoundingClientRect().left).toBeLessThan(60);
  expect(position()).toBe(500);
  // Browsers put what moves in the page back to its start.
  main.prepend(section);
  await expect.poll(() => belt.querySelectorAll('button')[5].getBoundingClientRect().left).toBeLessThan(60);
  const all = items();
  // A new empty array is set, which leaves the old one whole for putting back. Being empty must
  // not reset the position to 0.
  items([]);
  await whenReady();
  items(all);
  await expect.poll(() => belt.querySelectorAll('button')[5].getBoundingClientRect().left).toBeLessThan(60);
  expect(position()).toBe(500);
  items([]);
  await whenReady();
  position(200);
  items(all);
  await expect.poll(() => position()).toBe(200);
  // At position 200 the first item has gone out to the left by 200 less the arrow.
  await expect.poll(() => belt.querySelector('button')!.getBoundingClientRect().left).toBeLessThan(-100);
});

it('can be turned, and names its arrows', async () => {
  const { belt, items, getArrow } = await show();
  belt.orientation = 'vertical';
  // Turning renames the arrows at once: start and end give way to top and bottom names. Items have
  // no name of their own and yield null.
  expect(getArrow('start')).toBeNull();
  const icon = getArrow('bottom')!.querySelector('span')!;
  expect(belt.getSubIdByNode(icon)).toEqual({ subId: 'zq-conveyorbelt-bottom-overflow-indicator' });
  expect(belt.getSubIdByNode(belt.querySelector('button')!)).toBeNull();
  items.shift();
  await whenReady();
  await userEvent.click(getArrow('bottom')!);
  await whenReady();
  expect(belt.scrollPosition).toBe(300);
  expect([...belt.querySelectorAll('button')].map((item) => item.textContent).join('')).toBe('bcdefghij');
});

it('finds items that stand in an element of the page', async () => {
  // Without "flex: none", the ten items would shrink to fit the row and leave nothing to scroll.
  const item = '<i style="flex: none; width: 100px; height: 20px"></i>';
  const main = await bind(
    `<zq-conveyor-belt style="width: 400px" arrow-visibility="visible" container-parent="#row">
      <div id="row" style="display: flex">${item.repeat(10)}</div>
    </zq-conveyor-belt>`,
  );
  const belt = main.querySelector('zq-conveyor-belt')!;
  await userEvent.click(belt.getNodeBySubId({ subId: 'zq-conveyorbelt-end-overflow-indicator' })!);
  await whenReady();
  expect(belt.scrollPosition).toBe(300);
});

it('moves the items that the page writes anew', async () => {
  const { belt, getArrow } = await show();
  // Five items of 100 pixels exceed the belt's 400, so after the refresh the end arrow has to be
  // there and visible.
  belt.innerHTML = '<b style="width: 100px">new</b>'.repeat(5);
  belt.refresh();
  await whenReady();
  expect([belt.querySelectorAll('b').length, isShown(getArrow('end'))]).toEqual([5, true]);
});
