/*
 * Checks the legend in a real browser, by two routes. The layout tests build a `Legend` straight
 * on a toolkit `Context` through `embed` and look at sizes, offsets and the host's markup. The
 * others mostly bind a `zq-legend` element to a view model, send clicks, keys, pointer moves or
 * drags to it, and read texts, classes and ARIA attributes back from the page. Where a test
 * changes an observable or a property, the redraw comes later, so it waits with `whenReady` or
 * `vi.waitFor` before it reads the result.
 */
import ko from 'knockout';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { Context, Dimension, type FiredEvent } from 'zqs/zqlumo-toolkit';
import 'zqs/zqlegend';
import { bind, whenReady } from '../../../test/page';
import { calcColumns } from '../legend-columns';
import { Legend, type LegendOptions, LumoLegendAutomation } from '../zqlegend-toolkit';

/**
 * These have neither `id` nor `categories`, so `getItemCategory` falls back on the text: the
 * categories are "Press", "Paint" and "Pack". The objects are shared by the tests, which copy an
 * item before giving it other fields.
 */
const ITEMS = ['Press', 'Paint', 'Pack'].map((text) => ({ text, color: 'red' }));
/**
 * "South" has the path [0, 1], because an untitled section with "North" comes before it. "Rest"
 * alone is collapsible, so it is the one section that can be closed.
 */
const SECTIONS = [
  { title: 'Halls', sections: [{ items: [{ text: 'North' }] }, { title: 'South', items: ITEMS }] },
  { title: 'Rest', collapsible: 'on' as const, items: [{ text: 'Yard' }] },
];

const getElement = () => document.querySelector('zq-legend')!;
/**
 * Looks the node up at each call, since a redraw replaces the nodes. The path has one index, so
 * this reaches items directly in a top section, not those in nested ones.
 */
const getItem = (section: number, item: number) =>
  getElement().getNodeBySubId({ subId: 'zq-legend-item', sectionIndexPath: [section], itemIndex: item })!;
const getNames = () => [...getElement().querySelectorAll('text')].map(({ textContent }) => textContent);
const getHidden = () =>
  [...getElement().querySelectorAll('.zq-legend-item-hidden')].map(({ textContent }) => textContent);

/** A legend as part of another component. */
function embed(options: Partial<LegendOptions>) {
  const host = document.createElement('div');
  host.style.cssText = 'position: relative; width: 400px; height: 200px';
  document.body.append(host);
  const context = new Context(host);
  const events: FiredEvent[] = [];
  const legend = new Legend(context, (event) => events.push(event));
  context.getStage().addChild(legend);
  // The size is that of what is drawn, at most 400 by 200, and not the room that is offered.
  const size = legend.render(options, 400, 200);
  return { legend, events, size, host };
}

describe('the layout', () => {
  // Drawn while the tests are being collected, just to have a context and a full set of options
  // for `calcColumns`.
  const { legend } = embed({});
  // A known symbol width gives the last case below its limit: a room of 9 is narrower than a
  // symbol of 10.
  const options = { ...legend.getOptions(), symbolWidth: 10 };

  // Three items are laid out in each case. A height of 50 holds two rows, so the third item needs
  // a second column. At a width of 60 a second column doesn't fit, so there are three rows even
  // though few are asked for and the height is just 20.
  test.each([
    ['one column where it is high enough', 400, 200, false, [3, 1]],
    ['more columns where it is low', 400, 50, false, [2, 2]],
    ['few rows when asked for', 400, 200, true, [1, 3]],
    ['one column where it is narrow', 60, 20, true, [3, 1]],
    ['nothing without room for a symbol', 9, 200, false, [0, 0]],
  ])('has %s', (_, width, height, hasFewRows, [rows, cols]) => {
    const columns = calcColumns(legend.getCtx(), options, new Dimension(width, height), ITEMS, hasFewRows);
    expect([columns.numRows, columns.numCols]).toEqual([rows, cols]);
  });

  it('takes no more room than it needs, and measuring changes nothing', () => {
    const { legend: shown, size, host } = embed({ title: 'Machines', sections: [{ items: ITEMS }] });
    expect(size.w).toBeLessThan(120);
    const markup = host.innerHTML;
    // Two items and no title need less height than the three items with a title that are drawn.
    // The options are for measuring only, so neither the markup nor the legend's own options may
    // change.
    const preferred = shown.getPreferredSize({ sections: [{ items: ITEMS.slice(1) }] }, 400, 200);
    expect(preferred.h).toBeLessThan(size.h);
    expect(host.innerHTML).toBe(markup);
    expect(shown.getPreferredSize(null, 400, 200)).toEqual(size);
    // The content needs more than 20 by 30, and `getUsedSize` cuts the result down to the room.
    expect(shown.getPreferredSize(null, 20, 30)).toEqual(new Dimension(20, 30));
  });

  it('keeps a distance from a ground or border that can be seen', () => {
    const options = { title: 'Machines', sections: [{ items: ITEMS }] };
    const [plain, framed] = [embed(options), embed({ ...options, borderColor: 'red' })];
    // The padding of 8 is added on both sides: 2 × 8 = 16 in width and in height.
    expect([framed.size.w - plain.size.w, framed.size.h - plain.size.h]).toEqual([16, 16]);
    expect(framed.legend.getPreferredSize(null, 400, 200)).toEqual(framed.size);
    const [ground, text] = ['.zq-legend-ground', 'text'].map((selector) =>
      framed.host.querySelector(selector)!.getBoundingClientRect(),
    );
    expect(text.x - ground.x).toBeGreaterThan(6);
  });

  it('leaves the tips of what it is a part of', () => {
    const { legend } = embed({ sections: [{ items: ITEMS }] });
    const tip = legend.getCtx().getTooltipManager();
    // This tip comes from the context's manager and not from the legend's own events, so the
    // `releaseTip` that each render calls must leave it alone.
    tip.showDatatip(10, 10, 'Press 1');
    legend.render();
    expect(tip.getTooltipElem().style.visibility).toBe('visible');
    tip.release();
  });

  it('stays where the user has scrolled it, also when it is drawn anew', () => {
    const { legend } = embed({});
    const options = { sections: [{ items: Array.from({ length: 99 }, (_, i) => ({ text: `Press ${i}` })) }] };
    legend.render(options, 90, 100);
    legend.container!.scrollTo(60);
    legend.render(options, 90, 100);
    // Each render makes a new container. The offset is read from the old one before it is
    // destroyed and then set on the new one.
    expect(legend.container!.getOffset()).toBe(60);
    legend.render({ sections: [{ items: ITEMS }] }, 90, 100);
    // The old offset of 60 is handed on here too, but three items leave nothing to scroll, so it
    // ends at about 0.
    expect(legend.container!.getOffset()).toBeCloseTo(0);
  });

  it('leaves the role of the page’s element to the component around it', () => {
    const { legend: inner, host } = embed({ hideAndShowBehavior: 'on', sections: [{ items: ITEMS }] });
    expect(host.getAttribute('role')).toBe('application');
    // Without this the role from the first render would still be there, and the check at the end
    // could not tell whether the second render sets it.
    host.removeAttribute('role');
    const outer = new Legend(inner.getCtx());
    outer.addChild(inner);
    inner.render();
    expect(host.hasAttribute('role')).toBe(false);
  });
});

describe('categories', () => {
  // The tests read `hidden` and `highlighted` back from the view model, so these two are bound in
  // both directions. The delay of 1 keeps the wait for a highlight short.
  const MARKUP = `<zq-legend sections="[[sections]]" hide-and-show-behavior="on" hover-behavior="dim"
    hover-behavior-delay="1" hidden-categories="{{hidden}}" highlighted-categories="{{highlighted}}"></zq-legend>`;

  const show = async () => {
    const [, paint] = ITEMS;
    const items = [ITEMS[0], { ...paint, categoryVisibility: 'hidden' as const }, ITEMS[2]];
    const viewModel = {
      sections: ko.observable([{ items }]),
      hidden: ko.observable<string[]>([]),
      highlighted: ko.observable<string[] | null>(),
    };
    await bind(MARKUP, viewModel);
    return viewModel;
  };

  it('are hidden and shown by clicks, and at first by what the items say', async () => {
    const { hidden, sections } = await show();
    // `addHiddenAtFirst` joins the empty list of the page with "Paint", whose item says that it is
    // hidden, and the result is written back to the page.
    expect(hidden()).toEqual(['Paint']);
    expect(getHidden()).toEqual(['Paint']);
    await userEvent.click(getItem(0, 1));
    await userEvent.click(getItem(0, 0));
    expect(hidden()).toEqual(['Press']);
    // What the items say at first doesn't count again when the legend is drawn anew.
    getElement().refresh();
    await whenReady();
    expect(getHidden()).toEqual(['Press']);
    // A new array counts as new sections, so the items have their say once more: "Press" from the
    // list is joined with "Paint" from the item. This needs the page's own item to say 'hidden'
    // still, so clearing `categoryVisibility` in the legend must not reach it.
    sections([...sections()]);
    await whenReady();
    expect(getHidden()).toEqual(['Press', 'Paint']);
    expect(hidden()).toEqual(['Press', 'Paint']);
  });

  it('stand out under the pointer, and when the page says so', async () => {
    const { highlighted } = await show();
    // True stands for a dimmed text. A text without the attribute counts as fully opaque.
    const getAlphas = () =>
      [...getElement().querySelectorAll('text')].map((text) => Number(text.getAttribute('opacity') ?? 1) < 1);
    await userEvent.hover(getItem(0, 2));
    await vi.waitFor(() => expect(highlighted()).toEqual(['Pack']));
    expect(getAlphas()).toEqual([true, true, false]);
    await userEvent.unhover(getItem(0, 2));
    await vi.waitFor(() => expect(highlighted()).toEqual([]));
    highlighted(['Press']);
    await vi.waitFor(() => expect(getAlphas()).toEqual([false, true, true]));
  });

  it('are reached by keys, which tell what they are at', async () => {
    const { hidden } = await show();
    await userEvent.tab();
    // Tab leads to the first item, two arrows lead on to "Pack", and Enter hides it after "Paint",
    // which was hidden from the start.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
    expect(hidden()).toEqual(['Paint', 'Pack']);
    const active = document.getElementById(getElement().getAttribute('aria-activedescendant') ?? '');
    expect(active).toBe(getItem(0, 2));
    expect(active?.getAttribute('aria-label')).toBe('Pack, Hidden');
    hidden([]);
    await whenReady();
    // The node is looked up by its id again, as the one found before may have been replaced.
    const label = document.getElementById(
      getElement().getAttribute('aria-activedescendant') ?? '',
    )?.ariaLabel;
    expect(label).toBe('Pack, Visible');
  });

  it('are texts, also where they come from keys of rows', async () => {
    // The keys are numbers, but categories are compared as texts. `getItemCategory` turns 2 into
    // '2', which the hidden list holds; without that `includes` would find nothing.
    const rows = [1, 2].map((id) => ({ id, text: `Press ${id}` }));
    const viewModel = {
      data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
      hidden: ko.observable(['2']),
      highlighted: ko.observable<string[]>([]),
    };
    await bind(MARKUP.replace('sections="[[sections]]"', 'data="[[data]]"'), viewModel);
    expect(getHidden()).toEqual(['Press 2']);
    await userEvent.hover(getItem(0, 0));
    await vi.waitFor(() => expect(viewModel.highlighted()).toEqual(['1']));
    expect(getItem(0, 0).getAttribute('opacity')).toBeNull();
  });
});

it('takes rows with any fields for items, which are hidden and tell of themselves when they are dragged', async () => {
  // The fields `title`, `items` and `sections` also have a meaning in the legend's records. If
  // `sections: 2` got into a record, `fillSection` would take the row for a branch and fail when
  // it calls `filter` on a number.
  const rows = ['Press', 'Paint'].map((text) => ({ id: text, text, title: 'Mr', items: 3, sections: 2 }));
  const dragStart = vi.fn();
  const viewModel = {
    data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
    dnd: { drag: { series: { dataTypes: 'text/machine', dragStart } } },
  };
  await bind(
    `<zq-legend data="[[data]]" dnd="[[dnd]]" hide-and-show-behavior="on" legend-title="Machines"
      border-color="red" layout.title-gap-height="30"></zq-legend>`,
    viewModel,
  );
  expect(getNames()).toEqual(['Machines', 'Press', 'Paint']);
  expect(getElement().querySelector('[stroke="red"]')).not.toBeNull();
  await userEvent.click(getItem(0, 1));
  expect(getHidden()).toEqual(['Paint']);
  const { x, y } = getItem(0, 1).getBoundingClientRect();
  const place = { clientX: x + 5, clientY: y + 5, bubbles: true, cancelable: true };
  // The drag below is sent to the root and not to the item, so the press and the coordinates are
  // what point to "Paint".
  getItem(0, 1).dispatchEvent(new MouseEvent('mousedown', place));
  const dataTransfer = new DataTransfer();
  const root = getElement().querySelector('svg')!.parentElement!;
  root.dispatchEvent(new DragEvent('dragstart', { ...place, dataTransfer }));
  expect(dragStart).toHaveBeenCalledOnce();
  expect(JSON.parse(dataTransfer.getData('text/machine'))).toMatchObject([{ id: 'Paint' }]);
});

it('takes what is dropped anywhere on it, also when it is empty, and shows what it refuses', async () => {
  const sections = ko.observable<object[]>([{ items: ITEMS }]);
  const drop = vi.fn((event: DragEvent) => event.preventDefault());
  await bind(
    '<zq-legend sections="[[sections]]" dnd="[[dnd]]" style="width: 300px; height: 200px"></zq-legend>',
    {
      sections,
      dnd: { drop: { legend: { dataTypes: 'text/machine', drop } } },
    },
  );
  // Aims 9 pixels inside the lower right corner, away from the items, and gives the drop states
  // that are visible after the event.
  const send = (type: string, kind: string) => {
    const { right, bottom } = getElement().getBoundingClientRect();
    const dataTransfer = new DataTransfer();
    dataTransfer.setData(kind, 'Press');
    const place = { clientX: right - 9, clientY: bottom - 9, bubbles: true, cancelable: true, dataTransfer };
    document.elementFromPoint(place.clientX, place.clientY)!.dispatchEvent(new DragEvent(type, place));
    return ['active', 'invalid'].filter((state) => getElement().querySelector(`.zq-${state}-drop`));
  };
  for (const shown of [sections(), []]) {
    sections(shown);
    await whenReady();
    // A refused type must replace the active state, an accepted one must bring it back, and the
    // drop must clear both.
    expect(send('dragover', 'text/machine')).toEqual(['active']);
    expect(send('dragover', 'text/other')).toEqual(['invalid']);
    expect(send('dragover', 'text/machine')).toEqual(['active']);
    expect(send('drop', 'text/machine')).toEqual([]);
  }
  // One drop for each of the two passes, with items and without.
  expect(drop).toHaveBeenCalledTimes(2);
});

it('gives a line and the marker on it the look that the item has', async () => {
  const item = {
    text: 'Press',
    symbolType: 'lineWithMarker',
    svgStyle: { opacity: 0.5 },
    svgClassName: 'own',
  };
  await bind('<zq-legend sections="[[sections]]"></zq-legend>', { sections: [{ items: [item] }] });
  // The line and the marker take the look one by one, and the container around them doesn't, hence
  // exactly two. `getLook` uses the `svg` names because `className` and `style` are missing.
  const shapes = [...getElement().querySelectorAll<SVGElement>('.own')];
  expect(shapes.map(({ style }) => style.opacity)).toEqual(['0.5', '0.5']);
});

it('keeps the place of the keyboard when it is drawn anew, also after a click', async () => {
  const sections = ko.observable([{ items: ITEMS }]);
  await bind('<zq-legend sections="[[sections]]" hide-and-show-behavior="on"></zq-legend>', { sections });
  await userEvent.click(getItem(0, 1));
  sections([{ items: ITEMS.map((item) => ({ ...item, color: 'blue' })) }]);
  await whenReady();
  // From "Paint", which was clicked, the arrow leads to "Pack". Had the place been lost, it would
  // start from "Press" and end at "Paint".
  await userEvent.keyboard('{ArrowDown}');
  expect(document.getElementById(getElement().getAttribute('aria-activedescendant')!)).toBe(getItem(0, 2));
});

it('is read as a text, and no stop of the keyboard, where there is nothing to do in it', async () => {
  const behavior = ko.observable('on');
  const items = [ITEMS[0], { ...ITEMS[1], shortDesc: 'Paint shop' }];
  await bind('<zq-legend sections="[[sections]]" hide-and-show-behavior="[[behavior]]"></zq-legend>', {
    sections: [{ title: 'Hall', items }],
    behavior,
  });
  expect(getElement().getAttribute('role')).toBe('application');
  behavior('off');
  await whenReady();
  expect(['role', 'tabindex', 'aria-label'].filter((name) => getElement().hasAttribute(name))).toEqual([]);
  // The text of "Paint" is left out because its item has a label of its own, "Paint shop", and
  // would otherwise be read twice.
  const texts = [...getElement().querySelectorAll('text:not([aria-hidden])')];
  expect(texts.map(({ textContent }) => textContent)).toEqual(['Hall', 'Press']);
  expect(getItem(0, 1).getAttribute('aria-label')).toBe('Paint shop');
});

describe('sections', () => {
  beforeEach(async () => {
    await bind('<zq-legend sections="[[sections]]" style="height: 300px"></zq-legend>', {
      sections: SECTIONS,
    });
  });

  it('open and close by their buttons and titles, and keep the keyboard', async () => {
    const onChange = vi.fn();
    getElement().addEventListener('expandedChanged', onChange);
    await userEvent.tab();
    // Nothing can be done with the items here, so Tab lands on the button of "Rest". The second
    // press further down works only if the focus survives the redraw.
    await userEvent.keyboard(' ');
    expect(getNames()).not.toContain('Yard');
    expect(onChange).toHaveBeenCalledOnce();
    // Without a set of keys all sections are open. Closing one starts from the set of all keys and
    // takes "Rest" out of it.
    expect(getElement().expanded?.has('Rest')).toBe(false);
    await userEvent.keyboard(' ');
    expect(getNames()).toContain('Yard');
    const title = [...getElement().querySelectorAll('text')].find(
      ({ textContent }) => textContent === 'Rest',
    );
    await userEvent.click(title!);
    expect(getNames()).not.toContain('Yard');
    getElement().expanded = undefined;
    await whenReady();
    expect(getNames()).toContain('Yard');
    // Reading the property twice must give the same object, not a new one each time.
    expect(getElement().expanded).toBe(getElement().expanded);
  });

  it('have names for tests', () => {
    const locator = { subId: 'zq-legend-item', sectionIndexPath: [0, 1], itemIndex: 2 };
    const node = getElement().getNodeBySubId(locator);
    expect(node).not.toBeNull();
    expect(getElement().getSubIdByNode(node!)).toEqual(locator);
    const path = [0, 1];
    expect(getElement().getSection(path)?.title).toBe('South');
    // The `color` of the item is not passed on, as `toEqual` would fail with it.
    expect(getElement().getSection(path)?.getItem(2)).toEqual({ text: 'Pack' });
    expect(getElement().getSection(path)?.getItem(7)).toBeNull();
    // An index out of range at the end of a path gives a section with empty fields, but a path
    // that leads on through it gives null.
    expect(getElement().getSection([5])).toMatchObject({ title: null, items: null });
    expect(getElement().getSection([5, 1])).toBeNull();
    const options = { sections: SECTIONS };
    expect(LumoLegendAutomation.getIndicesFromSeries({ name: 'Pack' }, options)).toBe('[0][1]:item[2]');
    expect(LumoLegendAutomation.getLegendItem(options, 'section[0][1]:item[2]')).toBe(ITEMS[2]);
    expect(LumoLegendAutomation.getLegendItem(options, 'section[7][1]')).toBeUndefined();
  });
});

it('takes its sections and items from a tree, and tells of drills', async () => {
  const rows = [{ name: 'Hall', children: [{ name: 'Press' }] }, { name: 'Yard' }];
  const onDrill = vi.fn();
  await bind(
    `<zq-legend data="[[data]]" drilling="on" on-zq-drill="[[onDrill]]"><template slot="itemTemplate">
      <zq-legend-item text="[[$current.data.name]]"></zq-legend-item></template></zq-legend>`,
    { data: new ArrayTreeDataProvider(rows, { keyAttributes: 'name' }), onDrill },
  );
  // "Yard" comes first although "Hall" is first in the data: `toSections` puts rows without
  // children into an untitled section ahead of the others. That is why `getItem(0, 0)` is "Yard".
  expect(getNames()).toEqual(['Yard', 'Hall', 'Press']);
  await userEvent.click(getItem(0, 0));
  expect(onDrill.mock.calls[0][0].detail).toEqual({ id: 'Yard' });
  expect(getElement().tabIndex).toBe(0);
});
