/*
 * Checks a layout that sets cards of different heights into columns and reads more of them as the
 * user scrolls. Two tests cover the column arithmetic alone; the rest mount the element with a
 * data provider and change rows, size, scroll position or focus. Cards move and fade by animation,
 * so the tests measure with offsets, which transforms don't alter, and poll where a change takes
 * time. The fixture is 360px wide with cards of 100px and gutters of 16px, which makes three
 * columns.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import type { DataProvider } from 'zqs/zqdataprovider';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqwaterfalllayout';
import { bind, whenReady } from '../../test/page';
import { findTopCard, layOutCards } from '../waterfall/column-layout';

describe('the columns', () => {
  // Two cards and the gutter between them take 210 of 220 pixels, and the rest is shared by both
  // sides, so the columns start at 5 and 115. A column's bottom includes a gutter: after the first
  // two cards these are 120 and 70. The third card therefore goes to the second column at 70, and
  // the fourth to the first at 120, and both end at 160.
  it('take each card where there is the most room', () => {
    const { places, columns } = layOutCards([100, 50, 80, 30], { width: 220, cardWidth: 100, gutter: 10 });
    expect(places.map(({ top }) => top)).toEqual([10, 10, 70, 120]);
    expect(columns).toEqual([
      { start: 5, bottom: 160 },
      { start: 115, bottom: 160 },
    ]);
    expect(findTopCard(places, 0)).toBe(0);
    // Card 0 also covers this height, from 10 to 110, but the answer is the card that starts at
    // 70.
    expect(findTopCard(places, 75)).toBe(2);
  });

  // Four cards of 200 and three gutters of 20 take 860 pixels; a fifth would need 1080. Even with
  // too little width, or none, there is one column.
  it.each([
    [1000, 4],
    [150, 1],
    [0, 1],
  ])('%i pixels have room for %i', (width, count) => {
    expect(layOutCards([], { width, cardWidth: 200, gutter: 20 }).columns.length).toBe(count);
  });
});

interface Row {
  id: number | string;
  height: number;
}

/**
 * Heights go 40, 60, 80 and start over, so neighbouring cards differ and columns fill unevenly.
 */
const makeRows = (count: number): Row[] =>
  Array.from({ length: count }, (_, id) => ({ id, height: 40 + (id % 3) * 20 }));

async function show(rows: Row[] | ko.ObservableArray<Row>, attributes = '', viewModel: object = {}) {
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const main = await bind(
    `<button>Before</button>
    <zq-waterfall-layout aria-label="Cards" style="width: 360px; height: 200px" data="[[data]]" ${attributes}>
      <template slot="itemTemplate" data-zq-as="item">
        <div :style="[['width: 100px; height: ' + item.data.height + 'px']]"><input style="width: 20px; height: 20px"></div>
      </template>
    </zq-waterfall-layout>`,
    { data, ...viewModel },
  );
  const layout = main.querySelector('zq-waterfall-layout')!;
  const getCards = () => [...layout.querySelectorAll<HTMLElement>('[role="gridcell"]')];
  // Keys are compared as text, since a data attribute holds a string even where the id is a
  // number.
  const getCard = (id: number | string) => getCards().find((card) => card.dataset.zqKey === String(id))!;
  return { layout, getCards, getCard, data };
}

/** No card lies over another one, and each shows. */
function expectOrder(cards: HTMLElement[]): void {
  for (const left of new Set(cards.map(({ offsetLeft }) => offsetLeft))) {
    const column = cards.filter(({ offsetLeft }) => offsetLeft === left);
    // The entries count from the second card, so column[i] is the card just above. This relies on
    // the cards of a column following each other from top to bottom in the DOM.
    for (const [i, card] of column.slice(1).entries()) {
      expect(card.offsetTop).toBe(column[i].offsetTop + column[i].offsetHeight + 16);
    }
  }
  expect(cards.every((card) => card.checkVisibility({ visibilityProperty: true }))).toBe(true);
}

it('reads on as the user scrolls, and fills all columns', async () => {
  const { layout, getCards } = await show(makeRows(200), 'scroll-policy-options.max-count="60"');
  expect(new Set(getCards().map(({ offsetLeft }) => offsetLeft)).size).toBe(3);
  expect(getCards().length).toBe(25);
  await expect
    .poll(async () => {
      // Each poll goes to the end again, because new cards make the layout longer. Reading stops
      // at max-count, though there are 200 rows.
      layout.scrollTop = layout.scrollHeight;
      await whenReady();
      return getCards().length;
    })
    .toBe(60);
  expectOrder(getCards());
  expect(layout.querySelector('.zq-waterfalllayout-skeleton')).toBeNull();
});

it('is no longer than its cards while they come in', async () => {
  const rows = ko.observableArray<Row>([]);
  const { layout, getCards } = await show(rows);
  rows(makeRows(5));
  await expect.poll(() => getCards()[0]?.getAnimations().length).toBeGreaterThan(0);
  // Five cards in three columns end well above 200px. Their entrance must not make the content
  // longer in the meantime, or a scrollbar would show up for a moment.
  expect(layout.scrollHeight).toBe(layout.clientHeight);
  await expect.poll(() => getCards()[4].getAnimations().length).toBe(0);
  // Or the cards would lose their focus rings.
  await expect.poll(() => getComputedStyle(getCards()[0].parentElement!).overflow).toBe('visible');
});

it('makes room for cards that grow, come and go, and for another width', async () => {
  const rows = ko.observableArray(makeRows(12));
  const { layout, getCards, getCard } = await show(rows);
  (getCard(0).firstElementChild as HTMLElement).style.height = '150px';
  await expect.poll(() => getCard(0).offsetHeight).toBe(150);
  // The grown card starts at 16 and is 150px high, so with another gutter the next card of its
  // column starts at 182.
  await expect.poll(() => getCards().filter(({ offsetTop }) => offsetTop === 182).length).toBe(1);
  expectOrder(getCards());
  rows.splice(3, 2, { id: 'new', height: 90 });
  await whenReady();
  expect(getCards()[3]).toBe(getCard('new'));
  expectOrder(getCards());
  // Two cards and a gutter need 216px, three would need 332px, so two columns remain.
  layout.style.width = '250px';
  await expect.poll(() => new Set(getCards().map(({ offsetLeft }) => offsetLeft)).size).toBe(2);
  expectOrder(getCards());
});

it('lets what goes fade away, out of the way of what stays', async () => {
  const rows = ko.observableArray(makeRows(12));
  const { layout, getCards, getCard } = await show(rows);
  const leaving = layout.querySelector<HTMLElement>('.zq-waterfalllayout-leaving')!;
  const card = getCard(1);
  const getPlace = () => [card.offsetTop, card.offsetLeft, card.offsetWidth, card.offsetHeight];
  const place = getPlace();
  const seen: number[][] = [];
  // Records the card's place as soon as it joins the fading ones, before the fade can end. It must
  // be the same as before the removal, and the single entry shows that the card was moved there
  // once.
  const observer = new MutationObserver(() => leaving.contains(card) && seen.push(getPlace()));
  observer.observe(leaving, { childList: true });
  rows.splice(1, 1);
  await expect.poll(() => seen).toEqual([place]);
  observer.disconnect();
  expect(getCards().length).toBe(11);
  expectOrder(getCards());
  await expect.poll(() => leaving.childElementCount).toBe(0);

  let resolve = () => {};
  const answer = new Promise<void>((done) => {
    resolve = done;
  });
  const slow = new ArrayDataProvider(makeRows(5), { keyAttributes: 'id' });
  const fetchSlow = slow.fetchFirst.bind(slow);
  // Holds back every read until the answer is resolved, so that the skeletons can be seen while
  // the layout waits. The original method is bound beforehand, because the replacement sits on the
  // same object and would otherwise call itself.
  slow.fetchFirst = (parameters) => {
    const iterator = fetchSlow(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      await answer;
      return iterator.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  Object.assign(layout, { data: slow });
  await expect.poll(() => layout.querySelectorAll('.zq-waterfalllayout-skeleton').length).toBe(12);
  const skeleton = layout.querySelector('.zq-waterfalllayout-skeleton')!;
  resolve();
  // The skeletons take the same way out as cards do: they are moved to the fading ones and only
  // then removed.
  await expect.poll(() => leaving.contains(skeleton)).toBe(true);
  await whenReady();
  expect(layout.querySelector('.zq-waterfalllayout-skeleton')).toBeNull();
  expect(getCards().length).toBe(5);
});

it('lets all cards fade where the user has seen them, also for other data', async () => {
  const rows = ko.observableArray(makeRows(20));
  const data = ko.observable<DataProvider>(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  const main = await bind(
    `<zq-waterfall-layout style="width: 360px; height: 200px" data="[[data]]"></zq-waterfall-layout>`,
    { data },
  );
  const layout = main.querySelector('zq-waterfall-layout')!;
  const leaving = layout.querySelector<HTMLElement>('.zq-waterfalllayout-leaving')!;
  // Without what animations do to it.
  const getTop = (card: HTMLElement) => card.offsetTop - layout.scrollTop;
  /** The cards that fade, and how far each is from where it was seen. */
  const seeLeaving = async (change: () => void) => {
    layout.scrollTop = 60;
    const cards = [...layout.querySelectorAll<HTMLElement>('[role="gridcell"]')];
    const tops = new Map(cards.map((card) => [card, getTop(card)]));
    const ways: number[] = [];
    const observer = new MutationObserver(() => {
      for (const card of leaving.querySelectorAll<HTMLElement>(':scope > *')) {
        const isVisible = card.offsetTop < leaving.offsetHeight;
        ways.push(isVisible ? getTop(card) - tops.get(card)! : Number.NaN);
      }
      observer.disconnect();
    });
    observer.observe(leaving, { childList: true });
    change();
    await expect.poll(() => ways.length).toBeGreaterThan(0);
    await expect.poll(() => leaving.childElementCount).toBe(0);
    return new Set(ways);
  };
  const others = new ArrayDataProvider([{ id: 'other' }], { keyAttributes: 'id' });
  // A set with 0 alone proves that no card jumped, as any other distance or a NaN would add a
  // second member.
  expect(await seeLeaving(() => rows([]))).toEqual(new Set([0]));
  rows(makeRows(20));
  await whenReady();
  expect(await seeLeaving(() => data(others))).toEqual(new Set([0]));
  expect(layout.scrollTop).toBe(0);
});

// The focused card disappears with all the others. The layout has to remember that it had the
// focus and give it to the first card that comes, although the old card 1 has a successor with the
// same key.
it('leads the keyboard on when there are cards again', async () => {
  const rows = ko.observableArray(makeRows(3));
  const { getCard } = await show(rows);
  await userEvent.click(getCard(1));
  rows([]);
  await whenReady();
  rows(makeRows(2));
  await whenReady();
  expect(document.activeElement).toBe(getCard(0));
});

it('keeps the place of the reader while cards come before', async () => {
  const rows = ko.observableArray(makeRows(40));
  const { layout, getCard } = await show(rows);
  layout.scrollTop = getCard(12).offsetTop;
  // Without what animations do to it.
  const getTop = () => getCard(12).offsetTop - layout.scrollTop;
  const top = getTop();
  // The four new cards push card 12 to another place in the columns. The scroll position has to
  // change by the same amount, so that the card stays where the reader sees it.
  rows.unshift(
    { id: 'a', height: 90 },
    { id: 'b', height: 70 },
    { id: 'c', height: 80 },
    { id: 'd', height: 50 },
  );
  await whenReady();
  expect(getCard('a').offsetTop).toBe(16);
  expect(getTop()).toBe(top);
  rows([]);
  await whenReady();
  expect(layout.querySelector('.zq-waterfalllayout-skeleton')).toBeNull();
});

it('fills what can be seen when it shows, and when it gets wider', async () => {
  // While hidden, the layout has no size to fill. Once it shows, one fetch of five cards isn't
  // enough for the visible area, so it has to go on reading by itself.
  const { layout, getCards } = await show(makeRows(200), 'hidden scroll-policy-options.fetch-size="5"');
  layout.hidden = false;
  const getColumns = () => new Set(getCards().map(({ offsetLeft }) => offsetLeft)).size;
  await expect.poll(() => getCards().length).toBeGreaterThan(5);
  await whenReady();
  expect(getColumns()).toBe(3);
  const count = getCards().length;
  // Ten cards and nine gutters take 1144px, and an eleventh would not fit. The wider area also
  // needs more cards, without any scrolling.
  layout.style.width = '1200px';
  await expect.poll(() => getCards().length).toBeGreaterThan(count);
  await whenReady();
  expect(getColumns()).toBe(10);
  expectOrder(getCards());
});

it.each(['ltr', 'rtl'])('leads the keyboard along columns and to the card beside: %s', async (dir) => {
  document.dir = dir;
  const rows = ko.observableArray(makeRows(12));
  const { getCard } = await show(rows);
  const forward = dir === 'rtl' ? '{ArrowLeft}' : '{ArrowRight}';
  document.querySelector('button')!.focus();
  // Tab stops at the card itself and not at the field inside it, which is reached by F2.
  await userEvent.tab();
  expect(document.activeElement).toBe(getCard(0));
  await userEvent.keyboard(forward);
  expect(document.activeElement).toBe(getCard(1));
  await userEvent.keyboard('{ArrowDown}');
  expect((document.activeElement as HTMLElement).offsetLeft).toBe(getCard(1).offsetLeft);
  await userEvent.keyboard('{ArrowUp}{F2}abc');
  const input = getCard(1).querySelector('input')!;
  // Rows that come meanwhile leave the hand where it is.
  rows.unshift({ id: 'new', height: 50 });
  await whenReady();
  // Inside a card the arrow keys belong to the field, so ArrowUp must not lead to another card.
  // Only the length of the text is checked, as ArrowUp may move the caret and d may land in front.
  await userEvent.keyboard('{ArrowUp}d');
  expect(document.activeElement).toBe(input);
  expect(input.value).toHaveLength(4);
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(getCard(1));
});

it('tells where it is scrolled to, and goes back there', async () => {
  const position = ko.observable<{ y?: number; key?: number; offsetY?: number }>({ key: 9 });
  const attributes = 'hidden scroll-position="{{position}}"';
  const { layout, getCard } = await show(makeRows(25), attributes, { position });
  // A position given by key can't be applied before there is a layout to scroll, so it has to wait
  // until the element shows.
  layout.hidden = false;
  await expect.poll(() => layout.scrollTop).toBeGreaterThan(0);
  await whenReady();
  expect(layout.scrollTop).toBe(getCard(9).offsetTop);
  layout.scrollTop = 0;
  await expect.poll(() => position().y).toBe(0);
  const top = position();
  layout.scrollTop = 100;
  await expect.poll(() => position().y).toBe(100);
  const hundred = position();
  // Without y, the key of a card and the offset from it must be enough to find the place again.
  position({ key: top.key, offsetY: top.offsetY });
  await whenReady();
  expect(layout.scrollTop).toBe(0);
  position(hundred);
  await whenReady();
  expect(layout.scrollTop).toBe(100);
  // Moving an element in the document makes the browser forget how far it was scrolled, so the
  // layout has to restore it.
  document.body.prepend(layout);
  await whenReady();
  expect(layout.scrollTop).toBe(100);
});

it('says that cards failed to come, and tries again', async () => {
  vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const data = new ArrayDataProvider(makeRows(3), { keyAttributes: 'id' });
  const fetchFirst = data.fetchFirst.bind(data);
  let isDown = true;
  // The failure comes from reading the iterator, not from fetchFirst itself. The flag is read at
  // each attempt, so the button in the status message can succeed with the same provider.
  data.fetchFirst = (parameters) => {
    const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      if (isDown) throw new Error('down');
      return iterator.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  const main = await bind(
    '<zq-waterfall-layout style="height: 200px" data="[[data]]"></zq-waterfall-layout>',
    {
      data,
    },
  );
  isDown = false;
  await userEvent.click(main.querySelector('[role="status"] button')!);
  await whenReady();
  expect(main.querySelectorAll('[role="gridcell"]').length).toBe(3);
});
