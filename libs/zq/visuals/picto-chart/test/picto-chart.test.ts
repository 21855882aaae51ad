/*
 * Checks the picto chart in a real browser, since most expectations read sizes, hits and focus
 * from the page. The cell search runs on a bare map with no chart. Other tests use `draw`, which
 * renders a chart straight onto a new host and collects its events, or `bind`, which sets up the
 * whole element with a view model, so that attributes, resizing and user input take part. Those
 * with the element wait for it before they look, as its renders come later.
 */
import ko from 'knockout';
import { describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { Logger } from 'zqs/zqlogger';
import { type Container, Context, type FiredEvent } from 'zqs/zqlumo-toolkit';
import 'zqs/zqpictochart';
import { bind, whenReady } from '../../../test/page';
import {
  CellMap,
  LumoPictoChartItem,
  LumoPictoChartRenderer,
  PictoChart,
  type PictoChartOptions,
  type PictoItem,
} from '../zqpictochart-toolkit';

/**
 * The missing name gives the third item the id "_defaultId2", and the fraction gives the second a
 * partial shape. Only the second has a category, so hiding "Dark" removes it alone.
 */
const ITEMS: PictoItem[] = [
  { name: 'Early', count: 4 },
  { name: 'Late', count: 2.5, categories: ['Dark'] },
  { count: 1 },
];

const getElement = () => document.querySelector('zq-picto-chart')!;
const getItem = (index: number) => getElement().getNodeBySubId({ subId: 'zq-pictochart-item', index })!;
/**
 * The element itself keeps the focus and names the active item by its id.
 */
const getActive = () => document.getElementById(getElement().getAttribute('aria-activedescendant') ?? '');

/**
 * A height of 0 leaves the chart to work out its height from the width.
 */
function draw(options: Partial<PictoChartOptions>, width = 320, height = 0) {
  const host = document.createElement('div');
  host.style.position = 'relative';
  document.body.append(host);
  const context = new Context(host);
  const events: FiredEvent[] = [];
  const chart = new PictoChart(context, (event) => events.push(event));
  context.getStage().addChild(chart);
  chart.render(options, width, height);
  return { chart, events };
}

describe('the search for cells', () => {
  // Called without its class, so the search must not need `this`.
  const find = LumoPictoChartRenderer._findNextAvailableCell;
  // All calls share one map, so this also checks that the search occupies each cell it finds;
  // otherwise it would return the first one again and again.
  const fill = (count: number, colCount: number, rowCount: number, isVertical: boolean) => {
    const map = new CellMap();
    return Array.from({ length: count }, () => {
      const cell = find(map, 1, 1, colCount, rowCount, isVertical);
      return cell && [cell.col, cell.row];
    });
  };

  it('goes along rows or columns', () => {
    expect(fill(4, 3, 2, false)).toEqual([
      [0, 0],
      [1, 0],
      [2, 0],
      [0, 1],
    ]);
    expect(fill(3, 3, 2, true)).toEqual([
      [0, 0],
      [0, 1],
      [1, 0],
    ]);
    // One column of two rows is full after two cells, and the third search gets null.
    expect(fill(3, 1, 2, true)).toEqual([[0, 0], [0, 1], null]);
  });

  it('looks for a whole block', () => {
    const map = new CellMap();
    map.occupy(1, 0, 1, 1);
    // With column 1 of row 0 taken, a block of 2 by 2 can start neither at column 0 nor at 1 in
    // that row, and at 2 it would leave the grid. Row 1 is the first with room, and after that no
    // block fits.
    expect(find(map, 2, 2, 3, 3, false)).toEqual({ col: 0, row: 1 });
    expect(find(map, 2, 2, 3, 3, false)).toBeNull();
  });
});

describe('the size', () => {
  const many = (count: number, item: PictoItem = {}) => ({ items: [{ ...item, count }] });

  // Cells are 32 pixels unless options say otherwise: 320 pixels hold 10 columns, so 12 shapes
  // need 2 rows, or 64 pixels. Large shapes of 2 by 2 fit once across 96 pixels, so three of them
  // stack to 6 rows, or 192. A row height of 10 alone sets the column width too, hence 5 columns
  // make 50.
  test.each([
    ['is what is given', many(10), 100, 50, [100, 50]],
    ['has as many rows as the width asks for', many(12), 320, 0, [320, 64]],
    ['has as many columns as the height asks for', many(12), 0, 96, [128, 96]],
    ['is a square where nothing is given', many(9), 0, 0, [96, 96]],
    ['follows the options', { ...many(9), columnCount: 5, rowHeight: 10 }, 0, 0, [50, 20]],
    ['has room for large shapes', many(3, { columnSpan: 2, rowSpan: 2 }), 96, 0, [96, 192]],
    ['is nothing without items', many(0), 100, 0, [100, 0]],
  ])('%s', (_, options, width, height, size) => {
    const { chart } = draw(options);
    const { w, h } = chart._getPreferredSize(width, height);
    expect([w, h]).toEqual(size);
  });

  it('stays within what a page can draw', () => {
    // The spy has to be in place before the chart is drawn, as the warning comes while rendering.
    const log = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
    const { chart } = draw({ items: [{ name: 'Parts', count: 1e9 }] }, 400, 400);
    expect((chart.getObjects()[0] as Container).getNumChildren()).toBeLessThan(10_010);
    expect(log).toHaveBeenCalled();
  });

  it('of the element follows what is shown', async () => {
    const items = ko.observable([{ count: 12 }]);
    const main = await bind('<zq-picto-chart items="[[items]]"></zq-picto-chart>', { items });
    main.style.width = '320px';
    // Resizing is handled in a later animation frame, so the height is polled. Going from 64 down
    // to 32 shows that the old drawing does not hold the element open.
    await vi.waitFor(() => expect(getElement().offsetHeight).toBe(64));
    items([{ count: 3 }]);
    await vi.waitFor(() => expect(getElement().offsetHeight).toBe(32));
    items([]);
    await whenReady();
    expect(getElement().offsetHeight).toBeGreaterThan(10);
    expect(getElement().textContent).toContain('No data to display');
  });
});

// Content below the chart would jump if the height came only when the animation ends.
it('has its height from the start of an animation on', () => {
  const { chart } = draw({ items: ITEMS, animationOnDisplay: 'auto' });
  expect(chart.Animation).not.toBeNull();
  expect(chart.getCtx().getSvgDocument().getBoundingClientRect().height).toBe(chart.getHeight());
});

it('knows unnamed items again, and hides others by their categories', () => {
  const { chart, events } = draw({
    items: ITEMS,
    selectionMode: 'multiple',
    selection: ['_defaultId2', 'gone'],
  });
  const getSelected = () =>
    chart
      .getObjects()
      .filter((item) => item.isSelected())
      .map((item) => item.getId());
  expect(getSelected()).toEqual(['_defaultId2']);
  chart.render({ ...chart.getOptions(), hiddenCategories: ['Dark'] }, 320, 0);
  // The index in an id counts hidden items too, so the last item stays "_defaultId2" though it is
  // now second. The id "gone" matches no item but stays in the selection.
  expect(chart.getObjects().map((item) => item.getId())).toEqual(['Early', '_defaultId2']);
  expect(getSelected()).toEqual(['_defaultId2']);
  expect(chart.SelectionHandler?.getSelectedIds()).toEqual(['_defaultId2', 'gone']);
  expect(events.map(({ type }) => type)).toEqual(['ready', 'ready']);
});

it('starts the keyboard at the first item that can be seen', () => {
  const none = { shape: 'none' };
  const getStart = (items: PictoItem[]) => draw({ items }).chart.getKeyboardFocus()?.getId?.();
  expect(getStart([none, { name: 'Early' }, { name: 'Late' }])).toBe('Early');
  expect(getStart([none, none])).toBe('_defaultId1');
});

it('has nothing under the pointer where a place is empty', () => {
  const { chart } = draw({ items: [{ shape: 'none' }, { name: 'Early' }] });
  const isUnderPointer = chart.getObjects().map((item) => {
    const { x, y, width, height } = item.getElem().getBoundingClientRect();
    // The box and the hit test both use viewport coordinates. A hit lands on a shape inside the
    // item, hence `contains`.
    return item.getElem().contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });
  expect(isUnderPointer).toEqual([false, true]);
});

it('tells names and counts as texts', () => {
  const { chart } = draw({
    items: [{ name: '<img src="x">', count: 1500 }, { shortDesc: ({ count }) => `${count}!` }],
  });
  const [named, described] = chart.getObjects();
  const table = named.getDatatip() as HTMLElement;
  // Were the name parsed as markup, its cell would have no text.
  expect([...table.querySelectorAll('td')].map(({ textContent }) => textContent)).toEqual([
    '<img src="x">',
    '1500',
  ]);
  expect(described.getDatatip()).toBe('1!');
  expect(described).toBeInstanceOf(LumoPictoChartItem);
});

it('is used by mouse and keys', async () => {
  const viewModel = { items: ITEMS, selection: ko.observable([]), drill: vi.fn() };
  await bind(
    `<zq-picto-chart items="[[items]]" selection-mode="multiple" selection="{{selection}}" drilling="on"
      on-zq-drill="[[drill]]"></zq-picto-chart>`,
    viewModel,
  );
  await userEvent.click(getItem(0));
  expect(viewModel.selection()).toEqual(['Early']);
  expect(viewModel.drill).not.toHaveBeenCalled();
  await userEvent.dblClick(getItem(1));
  expect(viewModel.selection()).toEqual(['Late']);
  expect(viewModel.drill.mock.calls[0][0].detail).toEqual({ id: 'Late' });
  // With Control held, the arrow moves from the item last clicked without selecting, and the space
  // adds "Early" to the selection. Enter then drills into the active item.
  await userEvent.keyboard('{Control>}{ArrowLeft} {/Control}{Enter}');
  expect(viewModel.selection()).toEqual(['Late', 'Early']);
  expect(getActive()).toBe(getItem(0));
  expect(getActive()?.getAttribute('aria-label')).toBe('Early: 4, Selected, Has details');
  expect(viewModel.drill.mock.calls[1][0].detail).toEqual({ id: 'Early' });
});

it('reads from right to left, and so do its keys', async () => {
  // Set before binding, so that the first render already starts at the right. Left is then the
  // onward key.
  document.documentElement.dir = 'rtl';
  await bind('<zq-picto-chart items="[[items]]"></zq-picto-chart>', { items: ITEMS });
  expect(getItem(0).getBoundingClientRect().left).toBeGreaterThan(getItem(1).getBoundingClientRect().left);
  await userEvent.tab();
  await userEvent.keyboard('{ArrowLeft}');
  expect(getActive()).toBe(getItem(1));
});

it('plays its animations to the end', async () => {
  const items = ko.observable(ITEMS);
  await bind(
    `<zq-picto-chart items="[[items]]" animation-on-data-change="auto" animation-duration="20"></zq-picto-chart>`,
    { items },
  );
  items([
    { name: 'Late', count: 5 },
    { name: 'Night', count: 1 },
  ]);
  await whenReady();
  expect(getItem(0).childElementCount).toBe(6);
  // A leftover opacity would mean that the fading in of the new item did not finish cleanly.
  expect(getItem(1).getAttribute('opacity')).toBeNull();
});
