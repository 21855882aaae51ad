/*
 * Checks the film strip in a real browser, since what shows depends on true sizes, focus and
 * touch. Apart from a table of plain index arithmetic, the tests mount markup through bind, act by
 * key, click, finger or property, wait for things to settle, and then read the visible items as a
 * string of letters. The common fixture holds five items of 100px in 220px, so its pages are ab,
 * cd and e until a test changes the width or the items.
 */
import ko from 'knockout';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqconveyorbelt';
import 'zqs/zqfilmstrip';
import 'zqs/zqpopup';
import { touch } from '../../test/fingers';
import { bind, whenReady } from '../../test/page';
import { findItemIndex, findTargetPage, toCurrentItem } from '../film-strip/current-item';

// With two items on a page, index 3 lies on page 1. Index 7 matches no item but still leads to
// page 2, the last one, while -1 leads nowhere. An id that isn't in the list gives -1 even beside
// a valid index; an empty id leaves the index to decide.
describe('the current item', () => {
  const ids = ['a', 'b', '', 'd', 'e'];

  it.each([
    [1, 1, 0],
    ['d', 3, 1],
    // The id counts, where it could be one.
    [{ index: 2, id: 'lost' }, -1, -1],
    [{ index: 2, id: '' }, 2, 1],
    [7, -1, 2],
    [-1, -1, -1],
  ])('%j', (value, index, page) => {
    const item = toCurrentItem(value)!;
    expect([findItemIndex(item, ids), findTargetPage(item, ids, 2)]).toEqual([index, page]);
  });
});

async function show(attributes = '', viewModel: object = {}) {
  const items = ko.observableArray([...'abcde']);
  const main = await bind(
    `<section style="width: 220px; height: 60px">
      <zq-film-strip arrow-visibility="visible" arrow-placement="overlay" ${attributes}>
        <zq-bind-for-each data="[[items]]">
          <template data-zq-as="item">
            <i style="width: 100px; height: 20px"><zq-bind-text value="[[item.data]]"></zq-bind-text></i>
          </template>
        </zq-bind-for-each>
      </zq-film-strip>
    </section>`,
    { items, ...viewModel },
  );
  const strip = main.querySelector('zq-film-strip')!;
  // Items of other pages stay in the DOM, so only the rendered ones count.
  const getPage = () =>
    [...strip.querySelectorAll('i')]
      .filter((item) => item.checkVisibility())
      .map((item) => item.textContent)
      .join('');
  const getArrow = (end: string) =>
    strip.getNodeBySubId({ subId: `zq-filmstrip-${end}-arrow` }) as HTMLElement;
  const press = async (key: string) => {
    strip.focus();
    await userEvent.keyboard(`{${key}}`);
    await whenReady();
    return getPage();
  };
  return { main, strip, items, getPage, getArrow, press };
}

it('turns pages by arrows and keys, and says which one shows', async () => {
  const current = ko.observable<unknown>(0);
  const { strip, getPage, getArrow, press } = await show('current-item="{{current}}"', { current });
  expect([getPage(), getArrow('start').checkVisibility()]).toEqual(['ab', false]);
  await userEvent.click(getArrow('end'));
  await whenReady();
  expect(getPage()).toBe('cd');
  expect(current()).toEqual({ index: 2, id: '' });
  expect(document.getElementById(strip.getAttribute('aria-labelledby')!)?.textContent).toBe('Page 2 of 3');
  expect(await press('End')).toBe('e');
  expect(await press('ArrowRight')).toBe('e');
  expect(await press('Home')).toBe('ab');
  current(3);
  await whenReady();
  // The strip turns to the page that holds item 3 but leaves the bound value as it was set, rather
  // than replacing it with 2, the first index of that page.
  expect([getPage(), current()]).toEqual(['cd', 3]);
  current('nowhere');
  await whenReady();
  expect(getPage()).toBe('cd');
  expect(strip.getSubIdByNode(getArrow('end').firstChild!)).toEqual({ subId: 'zq-filmstrip-end-arrow' });
});

// From right to left, ArrowRight leads back, so it wraps from the first page to the last, and
// ArrowLeft wraps forward again. With looping there is a way back from the first page too, so its
// start arrow shows.
it('leads round and round, also from right to left', async () => {
  document.dir = 'rtl';
  const { press, getArrow } = await show('looping="page"');
  expect(await press('ArrowRight')).toBe('e');
  expect(await press('ArrowLeft')).toBe('ab');
  expect(getArrow('start').checkVisibility()).toBe(true);
});

it('keeps the page of the reader while items come and go, also while it turns', async () => {
  const { strip, items, getPage } = await show();
  const model = strip.getPagingModel();
  await model.setPage(1);
  // The pages are now xy, ab, cd and e, so the strip must go from page 1 to page 2 to keep showing
  // the same letters.
  items.unshift('x', 'y');
  await expect.poll(getPage).toBe('cd');
  const turning = model.setPage(0);
  // Both removals hit a running turn. What is left, yabde, makes the pages ya, bd and e, and the
  // turn must still end on the first of them.
  items.remove('x');
  items.remove('c');
  await turning;
  await whenReady();
  expect([getPage(), model.getPageCount()]).toEqual(['ya', 3]);
  items([]);
  await expect.poll(() => model.getPage()).toBe(-1);
  items(['z']);
  await expect.poll(getPage).toBe('z');
});

it('goes on showing items whose class the page writes anew, and takes in what it appends', async () => {
  const { strip, getPage, press } = await show();
  // Assigning className drops every class the item had, so showing and hiding must survive that
  // loss.
  for (const item of strip.querySelectorAll('i')) item.className = 'marked';
  expect(getPage()).toBe('ab');
  const item = document.createElement('i');
  item.textContent = 'f';
  strip.append(item);
  expect(getPage()).toBe('ab');
  expect(await press('End')).toBe('ef');
  strip.orientation = 'vertical';
  strip.orientation = 'horizontal';
  expect(getPage()).toBe('ef');
});

// Knockout's foreach repeats the child nodes of the bound element, but these elements keep their
// items in an inner container. Item b comes after the binding and must land there, next to a.
it.each([
  ['film-strip', 'zq-filmstrip-items'],
  ['conveyor-belt', 'zq-conveyorbelt-content-container'],
])('repeats its children by a binding on the element: %s', async (name, holder) => {
  const items = ko.observableArray(['a']);
  const markup = `<zq-${name} data-bind="foreach: items"><i data-bind="text: $data"></i></zq-${name}>`;
  const main = await bind(markup, { items });
  items.push('b');
  expect(main.querySelector(`.${holder}`)!.textContent).toBe('ab');
});

it('shows what fits when it gets a size, or another one', async () => {
  const { main, strip, getPage } = await show();
  const section = main.querySelector('section')!;
  section.style.width = '420px';
  await expect.poll(getPage).toBe('abcd');
  // Who works in an item stays there.
  const item = strip.querySelectorAll('i')[2];
  // Item c has the focus, so when only two items fit again, the strip shows its page instead of
  // ab.
  item.tabIndex = 0;
  item.focus();
  section.style.width = '220px';
  await expect.poll(getPage).toBe('cd');
  expect(document.activeElement).toBe(item);
  item.blur();
  section.style.width = '420px';
  await expect.poll(getPage).toBe('abcd');
  strip.maxItemsPerPage = 3;
  expect(getPage()).toBe('abc');
  strip.orientation = 'vertical';
  await expect.poll(getPage).toBe('abc');
  // Three items shown in a row would have three different left edges, so fewer prove that they no
  // longer stand side by side.
  expect(new Set([...strip.querySelectorAll('i')].map((item) => item.offsetLeft)).size).toBeLessThan(3);
});

// The focus is in a popup that was opened from item a when the strip turns to page 1. The sixth
// item then changes the layout, and waiting for totalSize makes sure the strip has taken it in.
// The tie to item a must not pull it back to ab.
it('stays on the page to which a popup of an item has led', async () => {
  const { strip, items, getPage } = await show();
  const popup = (await bind('<zq-popup><button>Next</button></zq-popup>')).querySelector('zq-popup')!;
  popup.open(strip.querySelector('i')!);
  await whenReady();
  popup.querySelector('button')!.focus();
  await strip.getPagingModel().setPage(1);
  items.push('f');
  await expect.poll(() => strip.getPagingModel().totalSize()).toBe(6);
  expect(getPage()).toBe('cd');
  popup.close();
  await whenReady();
});

const PICTURE = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="100" height="20"/>`;
const CARDS = '<i style="width: 100px">card</i>'.repeat(5);

// Each case ends with items 100px wide in 220px, so two must show. They differ in why the width is
// unknown at first: pictures without a source, an inline display: none, or markup that is replaced
// and announced by refresh.
it.each<[string, string, (strip: HTMLElementTagNameMap['zq-film-strip']) => void]>([
  [
    'their pictures come late',
    '<img alt="">'.repeat(5),
    (strip) => {
      for (const picture of strip.querySelectorAll('img')) picture.src = PICTURE;
    },
  ],
  [
    'the page has hidden them until there is a strip',
    CARDS.replaceAll('width', 'display: none; width'),
    () => {},
  ],
  [
    'the page writes them anew',
    CARDS,
    (strip) => {
      strip.innerHTML = CARDS;
      strip.refresh();
    },
  ],
])('gives items the room that they need when %s', async (_, content, change) => {
  const markup = `<zq-film-strip arrow-placement="overlay" style="width: 220px">${content}</zq-film-strip>`;
  const strip = (await bind(markup)).querySelector('zq-film-strip')!;
  change(strip);
  const countShown = () =>
    [...strip.querySelectorAll('i, img')].filter((item) => item.checkVisibility()).length;
  await expect.poll(countShown).toBe(2);
});

it('measures anew only for pictures whose sizes count', async () => {
  const main = await bind(`<zq-film-strip>${'<img alt="">'.repeat(30)}</zq-film-strip>`);
  const pictures = main.querySelectorAll('img');
  // The spy starts after the first layout, so it sees only the measuring that a load event sets
  // off, and it is restored even when an expectation fails.
  const measure = vi.spyOn(globalThis, 'getComputedStyle');
  onTestFinished(() => measure.mockRestore());
  pictures[29].dispatchEvent(new Event('load'));
  expect(measure).not.toHaveBeenCalled();
  pictures[0].dispatchEvent(new Event('load'));
  expect(measure).toHaveBeenCalled();
});

it('follows a finger, and turns the page or moves it back', async () => {
  const { strip, getPage } = await show();
  const { left, top } = strip.getBoundingClientRect();
  // Pulls from the middle of the strip in two moves. A negative way goes left: 20px is too short
  // to turn the page, 90px is enough, and on the first page a pull to the right leads nowhere.
  const drag = async (way: number) => {
    const x = left + 110;
    await touch('Start', { x, y: top + 10 });
    for (const part of [0.5, 1]) await touch('Move', { x: x + way * part, y: top + 10 });
    await touch('End');
    await whenReady();
    return getPage();
  };
  expect(await drag(-20)).toBe('ab');
  expect(await drag(-90)).toBe('cd');
  expect(await drag(90)).toBe('ab');
  expect(await drag(90)).toBe('ab');
});

// The turn is still running when two properties change. The strip must end on the page of item 0,
// and the promise of the dropped turn must still settle, or the test would hang.
it('forgets the page that it was turning to when it is laid out anew', async () => {
  const { strip, getPage } = await show();
  const turning = strip.getPagingModel().setPage(1);
  strip.arrowVisibility = 'hidden';
  strip.currentItem = 0;
  await turning;
  await whenReady();
  expect(getPage()).toBe('ab');
});

it('lets nobody grab a page that glides back to its place', async () => {
  const { strip, getPage } = await show();
  const { left, top } = strip.getBoundingClientRect();
  const row = strip.querySelector<HTMLElement>('.zq-filmstrip-items')!;
  const grab = async (way: number) => {
    await touch('Start', { x: left + 20, y: top + 10 });
    await touch('Move', { x: left + 20 + way, y: top + 10 });
    const isHeld = row.classList.contains('zq-filmstrip-dragged');
    await touch('End');
    return isHeld;
  };
  // It glides until the test lets it end, however late that is.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  expect(await grab(100)).toBe(true);
  // Pausing the transition keeps the row on its way, so the second grab surely meets a glide and
  // must not take hold.
  const glide = row.getAnimations().find((animation) => animation instanceof CSSTransition)!;
  glide.pause();
  expect(await grab(40)).toBe(false);
  vi.useRealTimers();
  glide.finish();
  await whenReady();
  expect(getPage()).toBe('ab');
});
