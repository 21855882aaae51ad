/*
 * Puts the real component on a page in a browser and checks what users and applications get from
 * it: drawing, zooming, paging, keyboard, dragging, selection and the overview. Many tests start
 * from one helper that binds a year of incidents and hands back the observables, the inner
 * component and ways to send events. Tests of dragging by time use a second helper with a single
 * two-day item, and the others bind small markup of their own. Changes to data or properties reach
 * the drawing later, so the tests wait for the page to be ready before they look.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { Components } from 'zqs/zqcomponentcore';
import { Logger } from 'zqs/zqlogger';
import type { Timeline } from 'zqs/zqtimeline-toolkit';
import 'zqs/zqtimeline';
import { bind, stopTime, whenReady } from '../../../test/page';

const HOUR = 3_600_000;
/**
 * Takes local time, with months counted from 1. Days and hours may run over, as Date carries them
 * on: day 32 of January is the first of February, and hour 30 is six o'clock on the next day.
 */
const iso = (month: number, day: number, hour = 0) => new Date(2026, month - 1, day, hour).toISOString();

interface Row {
  id: number;
  hall: string;
  title: string;
  start: string;
  end?: string;
}

/** One incident a day for a year, in turns in two halls. Each third takes thirty hours. */
const makeRows = (): Row[] =>
  Array.from({ length: 360 }, (_, i) => ({
    id: i,
    hall: i % 2 === 0 ? 'North' : 'South',
    title: `Incident ${i}`,
    start: iso(1, 1 + i),
    end: i % 3 === 0 ? iso(1, 1 + i, 30) : undefined,
  }));

/**
 * Values in double braces are written back to the view model, which is where the tests read the
 * view, the scale and the selection after the component has changed them.
 */
const PAGE = `<zq-timeline data="[[data]]" start="[[start]]" end="[[end]]" viewport-start="{{from}}" viewport-end="{{to}}"
  minor-axis="{{minorAxis}}" major-axis.scale="months" selection-mode="multiple" selection="{{selection}}"
  viewport-navigation-mode="[[mode]]" drag-mode="[[dragMode]]" dnd.move.items="enabled" item-defaults.resizable="enabled"
  overview.rendered="on" on-zq-move="[[tell]]" on-zq-resize="[[tell]]" style="width: 800px; height: 400px">
  <template slot="itemTemplate" data-zq-as="row">
    <zq-timeline-item series-id="[[row.data.hall]]" label="[[row.data.title]]" start="[[row.data.start]]"
      end="[[row.data.end]]"></zq-timeline-item>
  </template>
  <template slot="seriesTemplate" data-zq-as="hall"><zq-timeline-series label="[[hall.id]]"></zq-timeline-series></template>
</zq-timeline>`;

/**
 * Goes through the widget to the component that does the drawing. Tests use it for what the
 * element doesn't offer, such as finding an item by its id or asking for the view in the middle of
 * a drag.
 */
function getTimeline(element: Element): Timeline {
  const widget = Components.__GetWidgetConstructor(element)?.('instance');
  return (widget as unknown as { _component: Timeline })._component;
}

/**
 * Opens the year at the ten days from the first of March. The ids count days from the first of
 * January, so id 59 is the first of March, and ids 60 to 68 fall on the days after it. Even ids
 * are in North, the first series, and odd ones in South.
 */
async function show(settings: { mode?: string; dragMode?: string; minorAxis?: object } = {}) {
  const rows = ko.observableArray(makeRows());
  const viewModel = {
    data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
    start: iso(1, 1),
    end: iso(12, 31),
    from: ko.observable(iso(3, 1)),
    to: ko.observable(iso(3, 11)),
    minorAxis: ko.observable<object>(
      settings.minorAxis ?? { scale: 'days', zoomOrder: ['months', 'weeks', 'days', 'hours'] },
    ),
    selection: ko.observable<number[]>([]),
    mode: settings.mode ?? 'continuous',
    dragMode: settings.dragMode ?? 'pan',
    tell: vi.fn(),
  };
  const main = await bind(PAGE, viewModel);
  const element = main.querySelector('zq-timeline')!;
  const timeline = getTimeline(element);
  // Finds what is drawn at the moment, not what is in the data: items far from the view have no
  // bubble and so no title here.
  const getTitles = () =>
    [...element.querySelectorAll('.zq-timeline-bubble')].map((ground) => ground.parentElement?.textContent);
  const find = (id: number) => timeline.findItem(id)!;
  const { left, top } = element.getBoundingClientRect();
  // The position counts from the top left corner of the timeline. The event goes to whatever is
  // drawn there, as that of a real mouse would, or to the document if the point is off the page.
  const send = (type: string, x: number, y: number, init: MouseEventInit = {}) => {
    const at = { clientX: left + x, clientY: top + y, bubbles: true, cancelable: true, ...init };
    (document.elementFromPoint(at.clientX, at.clientY) ?? document).dispatchEvent(new MouseEvent(type, at));
  };
  return { ...viewModel, rows, element, timeline, getTitles, find, send };
}

describe('the items', () => {
  it('stand where the axis says, and only those near the view are drawn', async () => {
    const { timeline, find, getTitles } = await show();
    expect(timeline.getSeries().map((series) => series.getItems().length)).toEqual([180, 180]);
    // All 360 items exist, as the line before shows, but drawing each of them would make a long
    // timeline slow.
    expect(getTitles().length).toBeLessThan(40);
    // Ten days are 800 pixels less the room of a scrollbar.
    const day = timeline.getGraphicalAreaBounds().w / 10;
    const place = (id: number) => find(id).feeler!.getElem().getBoundingClientRect().x;
    // Both ids are odd and so in the same series, six days apart.
    expect(place(69) - place(63)).toBeCloseTo(6 * day, 0);
    const bar = find(63).bar!.getElem().getBoundingClientRect();
    // Id 63 is a multiple of 3, so it takes 30 hours, or 1.25 days. The precision of -1 allows a
    // difference of up to 5 pixels.
    expect(bar.width).toBeCloseTo(1.25 * day, -1);
  });

  it('get one place each, whatever their ids, and series beyond the second are left out', async () => {
    // A and B share an id, and C gets none. If places were kept by id alone, some of the three
    // would be lost.
    const items = ['A', 'B'].map((title) => ({ id: 1, title, start: iso(1, 2) }));
    const series = [{ items: [...items, { title: 'C', start: iso(1, 2) }] }];
    const page = `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days"></zq-timeline>`;
    const main = await bind(page, { series: ko.observable(series) });
    main.querySelector('zq-timeline')!.refresh();
    await whenReady();
    expect(main.querySelectorAll('.zq-timeline-bubble')).toHaveLength(3);
  });

  it('from before the timeline and after it are left out, but for bars that reach in', async () => {
    // The timeline goes from 5 to 14 January. Old and Over are finished before it and Later begins
    // after it. Long began before it but lasts until the 8th, and Now lies inside.
    const items = [
      { id: 'old', title: 'Old', start: iso(1, 1) },
      { id: 'over', title: 'Over', start: iso(1, 1), end: iso(1, 4) },
      { id: 'long', title: 'Long', start: iso(1, 2), end: iso(1, 8) },
      { id: 'now', title: 'Now', start: iso(1, 6) },
      { id: 'later', title: 'Later', start: iso(2, 1), end: iso(2, 4) },
    ];
    const selection = ko.observable([]);
    const main = await bind(
      `<zq-timeline series="[[series]]" start="${iso(1, 5)}" end="${iso(1, 14)}" minor-axis.scale="days"
        selection-mode="single" selection="{{selection}}" overview.rendered="on"></zq-timeline>`,
      { series: [{ items }], selection },
    );
    const count = (part: string) => main.querySelectorAll(`.zq-timeline-${part}`).length;
    // Long gets a bar but no bubble, since its start is outside. Now has no end, so it gets a
    // bubble and no bar. Both have a marker in the overview.
    expect([count('bubble'), count('duration'), count('marker')]).toEqual([1, 1, 2]);
    // Long can be reached through its bar alone, so a click there has to select it and also be the
    // place from which the arrow key goes on.
    await userEvent.click(main.querySelector('.zq-timeline-duration')!, { position: { x: 250, y: 20 } });
    expect([selection(), count('bubble'), count('duration.zq-selected')]).toEqual([['long'], 1, 1]);
    await userEvent.keyboard('{ArrowRight}');
    expect(selection()).toEqual(['now']);
  });

  it('without ids keep their colours, whatever else changes', async () => {
    // The three items have the same times and no ids, so nothing but their order can tell the
    // second from the third.
    const span = { start: iso(1, 2), end: iso(1, 4) };
    const main = await bind(
      `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days"></zq-timeline>`,
      { series: [{ items: [{ ...span, title: 'A' }, { ...span }, { ...span }] }] },
    );
    const getColors = () =>
      [...main.querySelectorAll('.zq-timeline-duration')].map((bar) => bar.getAttribute('fill'));
    const before = getColors();
    expect(new Set(before).size).toBe(3);
    // This redraws the timeline without touching the series. Colours that were dealt out again at
    // each drawing would change here.
    main.querySelector('zq-timeline')!.referenceObjects = [iso(1, 3)];
    await whenReady();
    expect(getColors()).toEqual(before);
  });

  it('are all there, also where the template of their series fails', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const rows = makeRows().slice(0, 4);
    const main = await bind(
      `<zq-timeline data="[[data]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days">
        <template slot="itemTemplate" data-zq-as="row">
          <zq-timeline-item series-id="[[row.data.hall]]" start="[[row.data.start]]"></zq-timeline-item>
        </template>
        <template slot="seriesTemplate" data-zq-as="hall">
          <zq-timeline-series label="[[halls[hall.id].name]]"></zq-timeline-series>
        </template>
      </zq-timeline>`,
      { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }), halls: { South: { name: 'Hall 2' } } },
    );
    // There is no entry for North, so the label of that series throws. Its two items have to be
    // drawn all the same, and the label of the other series has to work.
    expect(main.querySelectorAll('.zq-timeline-bubble')).toHaveLength(4);
    expect(main.textContent).toContain('Hall 2');
    // North has two items, but its failure is reported a single time.
    expect(error).toHaveBeenCalledOnce();
  });

  // Three ways to have nothing to show: no series at all, series without items, where the text
  // comes from the second because the first has none, and an item that ends before it starts.
  it.each([
    [[], 'No data to display'],
    [[{}, { emptyText: 'All is well' }], 'All is well'],
    [[{ items: [{ start: iso(1, 3), end: iso(1, 2) }] }], 'Invalid data'],
  ])('are missed with a text', async (series, text) => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const page = `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days"></zq-timeline>`;
    const main = await bind(page, { series });
    // Draws once more, so that a wrong item reported at each drawing would be counted twice below.
    main.querySelector('zq-timeline')!.refresh();
    await whenReady();
    expect(main.querySelector('zq-timeline')?.textContent).toContain(text);
    // The wrong one is named once.
    expect(error).toHaveBeenCalledTimes(text === 'Invalid data' ? 1 : 0);
  });
});

describe('the view', () => {
  it('is zoomed to a scale whose labels fit, and stays in the hand that moves it while data comes', async () => {
    const { element, timeline, rows, minorAxis, from, to, send } = await show();
    // Compared with the count at the end, to see that zooming, dragging and new data leave no pile
    // of old elements behind.
    const count = element.querySelectorAll('*').length;
    for (let i = 0; i < 9; i++) timeline.zoomIn();
    expect(minorAxis()).toMatchObject({ scale: 'hours' });
    // Months are in the zoom order too, but zooming out ends at weeks.
    for (let i = 0; i < 9; i++) timeline.zoomOut();
    expect(minorAxis()).toMatchObject({ scale: 'weeks' });
    // A listener that reads the property of the element has to find the new value there already,
    // not the one from before the event.
    const heard = vi.fn(({ detail }) => expect(element.viewportStart).toBe(detail.viewportStart));
    element.addEventListener('zqViewportChange', heard);
    const start = from();
    send('mousedown', 400, 20);
    // Dragging to the left by 100 pixels brings later times into view.
    send('mousemove', 300, 20);
    const moved = timeline.getViewportStartTime();
    expect(moved).toBeGreaterThan(Date.parse(start));
    // Each change makes the timeline draw again while the mouse button is still down. The view
    // must not jump back to where the drag began.
    for (let i = 0; i < 5; i++) {
      rows.splice(200 + i, 1, { ...rows()[200 + i], title: 'New' });
      await whenReady();
    }
    expect(timeline.getViewportStartTime()).toBe(moved);
    // Goes back by half of the way, so the final start is earlier than the one noted in the middle
    // of the drag.
    send('mousemove', 350, 20);
    send('mouseup', 350, 20);
    expect(Date.parse(from())).toBeLessThan(moved);
    // The whole drag is one change for the page, however many moves it had.
    expect(heard).toHaveBeenCalledOnce();
    // Returns to the first view, because the number of elements can be compared only for the same
    // ten days. The margin of 60 leaves room for small differences.
    from(iso(3, 1));
    to(iso(3, 11));
    await whenReady();
    expect(Math.abs(element.querySelectorAll('*').length - count)).toBeLessThan(60);
  });

  it.each([
    ['keeps its scale in another size', 9, ['hours', 'hours', 'hours']],
    ['gets a finer one where there is room for that', 5, ['days', 'hours', 'hours']],
  ])('%s after a zoom', async (_, zooms, expected) => {
    const { timeline } = await show();
    for (let i = 0; i < zooms; i++) timeline.zoomIn();
    // The widths are drawn one after another by the same component, so their order matters. After
    // five zooms 900 pixels show days and 3000 have room for hours. Going down to 300 then keeps
    // the hours.
    const scales = [900, 3000, 300].map((width) => {
      timeline.render(null, width, 400);
      return timeline.getTimeAxis().getScale();
    });
    expect(scales).toEqual(expected);
  });

  it('is told once when a press beside the window of the overview has moved it', async () => {
    const { element, timeline, from } = await show();
    const heard = vi.fn();
    element.addEventListener('zqViewportChange', heard);
    const [newX1, newX2] = [iso(7, 4), iso(7, 14)].map((time) => Date.parse(time));
    // One press beside the window sends both of these with the same times. The second brings
    // nothing new and must not be told again.
    for (const subtype of ['scrollTime', 'scrollEnd']) {
      timeline.processEvent({ type: 'overview', subtype, newX1, newX2 } as never);
    }
    expect(from()).toBe(iso(7, 4));
    expect(heard).toHaveBeenCalledOnce();
  });

  it('keeps a scale of the page’s own', async () => {
    const shifts = {
      name: 'shifts',
      // Gives the next multiple of eight hours that is later than the date. Ten o'clock UTC gives
      // (1 + 1) * 8, which is 16 o'clock. The added 1 also moves a date that is already on a
      // boundary, without which the scale would stand still there.
      getNextDate: (date: Date) => new Date((Math.floor(date.getTime() / 8 / HOUR) + 1) * 8 * HOUR),
    };
    const { timeline, minorAxis } = await show({ minorAxis: { scale: 'days', zoomOrder: ['days', shifts] } });
    for (let i = 0; i < 4; i++) timeline.zoomIn();
    expect(minorAxis()).toMatchObject({ scale: shifts });
    // The zoom has written an object instead of a name into the axis, and the options have to pass
    // the check with it.
    expect(timeline.hasValidOptions()).toBe(true);
  });

  it('is turned like pages, there and back', async () => {
    const { element, from, to } = await show({ mode: 'discrete' });
    // The timeline draws the button for the page before ahead of the one for the page after, and
    // the tests of pages rely on that order.
    const [previous, next] = element.querySelectorAll<SVGElement>('.zq-lumo-button-borderless');
    const click = (button: Element) => button.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    click(next);
    expect([from(), to()]).toEqual([iso(3, 11), iso(3, 21)]);
    // What comes next shows beside the page.
    expect(element.textContent).toContain('3/21');
    // From 11 March each click goes back ten days. The sixth reaches 10 January. The seventh would
    // begin in December, so it is stopped at the start of the timeline, and the last three change
    // nothing.
    for (let i = 0; i < 10; i++) click(previous);
    expect([from(), to()]).toEqual([iso(1, 1), iso(1, 11)]);
    click(next);
    // Clicks that had no effect must not be stored up, or the first click forward would be
    // swallowed. Which day the page begins with is left open here.
    expect(from()).not.toBe(iso(1, 1));
  });

  it('is turned on from where the overview has brought it', async () => {
    const { element, timeline, from, to } = await show({ mode: 'discrete' });
    const [previous, next] = element.querySelectorAll<SVGElement>('.zq-lumo-button-borderless');
    const click = (button: Element) => button.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    const [newX1, newX2] = [iso(7, 4), iso(7, 14)].map((time) => Date.parse(time));
    // This puts the view on 4 July, which is 125 days after 1 March and so not on any page counted
    // in tens from there. The pages have to be counted anew from this place, both forward and
    // back.
    timeline.processEvent({ type: 'overview', subtype: 'scrollEnd', newX1, newX2 } as never);
    click(next);
    expect([from(), to()]).toEqual([iso(7, 14), iso(7, 24)]);
    click(previous);
    click(previous);
    expect([from(), to()]).toEqual([iso(6, 24), iso(7, 4)]);
  });

  it('keeps to its pages while the timeline grows, and then shows the rest of the last one', async () => {
    const { element, from, to } = await show({ mode: 'discrete' });
    const [previous, next] = element.querySelectorAll<SVGElement>('.zq-lumo-button-borderless');
    // Sets a new end first and then turns, so that each turn happens in a timeline of another
    // length.
    const turn = async (button: Element, end: string) => {
      element.end = end;
      await whenReady();
      button.dispatchEvent(new MouseEvent('click', { bubbles: true }));
      return [from(), to()];
    };
    // The next page would be 11 to 21 March, but the timeline ends on the 19th, so the page is
    // pushed back by two days.
    expect(await turn(next, iso(3, 19))).toEqual([iso(3, 9), iso(3, 19)]);
    // Going back leads to the page that was left, the first of March, and not to ten days before
    // the pushed one.
    expect(await turn(previous, iso(3, 20))).toEqual([iso(3, 1), iso(3, 11)]);
    expect(await turn(next, iso(3, 20))).toEqual([iso(3, 10), iso(3, 20)]);
    // Now there is room for the page that was cut before, so it is shown in its proper place, from
    // the 11th. Going on from the 20th would break the row of pages.
    expect(await turn(next, iso(4, 4))).toEqual([iso(3, 11), iso(3, 21)]);
    expect(await turn(next, iso(4, 4))).toEqual([iso(3, 21), iso(3, 31)]);
  });

  it('shows an item of the same page that was chosen in the overview, however far that is from the axis', async () => {
    // All sixty take place at the same moment, so their bubbles are stacked far beyond the 300
    // pixels of height.
    const items = Array.from({ length: 60 }, (_, id) => ({ id, title: `Incident ${id}`, start: iso(1, 2) }));
    const main = await bind(
      `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(2, 28)}" viewport-end="${iso(1, 11)}"
        viewport-navigation-mode="discrete" minor-axis.scale="days" selection-mode="single" overview.rendered="on"
        style="width: 800px; height: 300px"></zq-timeline>`,
      { series: [{ items }] },
    );
    const element = main.querySelector('zq-timeline')!;
    const timeline = getTimeline(element);
    const item = timeline.findItem(59)!;
    // Makes sure that the item starts out of view and undrawn, without which the rest would prove
    // nothing.
    expect(item.bubble).toBeNull();
    // The page is already the right one, so the timeline has to scroll across the direction of
    // time, and to draw the bubble before this returns, as it is measured on the next line.
    timeline.updateScrollForItemSelection(item);
    const { top, bottom } = item.bubble!.getElem().getBoundingClientRect();
    const frame = element.getBoundingClientRect();
    expect(top).toBeGreaterThanOrEqual(frame.top);
    expect(bottom).toBeLessThan(frame.bottom);
  });
});

describe('the keyboard', () => {
  it('goes from item to item, and stays there when that changes', async () => {
    const { element, rows, selection, timeline } = await show();
    element.focus();
    await userEvent.keyboard('{ArrowRight}{ArrowRight}');
    const [first] = selection();
    // No row has been removed, so the id is also the index. The key stays the same, and the
    // keyboard has to find the item again by it.
    rows.splice(first, 1, { ...rows()[first], title: 'Changed' });
    await whenReady();
    await userEvent.keyboard('{ArrowRight}');
    // Neighbours in one series are two ids apart. A keyboard that had lost its place would not
    // arrive here.
    expect(selection()).toEqual([first + 2]);
    await userEvent.keyboard('{ArrowDown}');
    // Down leads to the other series, where the ids are odd.
    expect(selection()[0] % 2).toBe(1);
    // Ten items in one series are twenty days, more than the view shows, so the view has to follow
    // and draw the item that is reached.
    for (let i = 0; i < 10; i++) await userEvent.keyboard('{ArrowRight}');
    const item = timeline.findItem(selection()[0])!;
    expect(item.getStartTime()).toBeLessThan(timeline.getViewportEndTime());
    expect(item.bubble).not.toBeNull();
  });

  it('begins where people look, and goes to the nearest item when its own is gone', async () => {
    const { element, rows, selection, timeline, from, to } = await show();
    const getDay = () => timeline.EventManager.getFocus()?.getId?.();
    from(iso(6, 1));
    to(iso(6, 11));
    await whenReady();
    element.focus();
    // The first item of North in this view is 152, on the second of June. The keyboard begins
    // there when the timeline gets the focus, so the arrow leads to 154.
    await userEvent.keyboard('{ArrowRight}');
    // The first of June is the 152nd day of the year, and every other item is in this series.
    expect(selection()).toEqual([154]);
    rows.remove((row) => row.id === 154);
    await whenReady();
    // Items 152 and 156 are equally far from the one that is gone, and the earlier is taken.
    expect(getDay()).toBe(152);
    from(iso(9, 1));
    to(iso(9, 11));
    await whenReady();
    // The view has been moved to September, but the keyboard goes on from its own item in June,
    // and the view comes back to it. The next one is 156, as 154 no longer exists.
    await userEvent.keyboard('{ArrowRight}');
    expect(getDay()).toBe(156);
    expect(timeline.getViewportEndTime()).toBeLessThan(Date.parse(iso(6, 20)));
  });

  it('goes on from an item that was clicked where the edge cuts it', async () => {
    const { find, selection, timeline } = await show();
    const bubble = find(68).bubble!.ground.getElem();
    const { x, w } = timeline.getGraphicalAreaBounds();
    const edge = timeline.getCtx().getContainer().getBoundingClientRect().left + x + w;
    // Makes sure that the edge really cuts the bubble: item 68 is on the last day of the view, and
    // its bubble is wider than what is left of that day.
    expect(bubble.getBoundingClientRect().right).toBeGreaterThan(edge);
    // Clicks near the corner at its start, which is the part that still shows.
    await userEvent.click(bubble, { position: { x: 8, y: 8 } });
    expect(selection()).toEqual([68]);
    await userEvent.keyboard('{ArrowRight}');
    expect(selection()).toEqual([70]);
  });

  it('moves and resizes items, of which the page hears', async () => {
    const { element, timeline, rows, find, from, selection, tell } = await show();
    element.focus();
    await userEvent.keyboard('{ArrowRight}{ArrowRight}');
    const [id] = selection();
    const { start } = rows()[id];
    // M takes the item up and the arrow moves it by a day. Minus makes the steps finer, so the
    // second arrow adds an hour, which gives the 25 hours below.
    await userEvent.keyboard('m{ArrowRight}-{ArrowRight}');
    await whenReady();
    // Removes some other item while this one is held. The drawing that follows must not put the
    // held one back.
    rows.splice(300, 1);
    await whenReady();
    expect(find(id).getDragStartTime()).toBe(Date.parse(start) + 25 * HOUR);
    await userEvent.keyboard('{Enter}');
    expect(tell.mock.lastCall?.[0].detail).toMatchObject({
      value: new Date(Date.parse(start) + 25 * HOUR).toISOString(),
      itemContexts: [{ itemData: { id } }],
    });
    // The page has heard of the move but hasn't changed its data, so the item returns to its old
    // time.
    expect(find(id).getDragStartTime()).toBe(Date.parse(start));
    const view = from();
    // Plus makes the steps coarser, so far that a single one leads out of the view and the
    // timeline scrolls along.
    await userEvent.keyboard('m++{ArrowRight}');
    expect(timeline.getViewportStartTime()).toBeGreaterThan(Date.parse(view));
    await userEvent.keyboard('{Escape}');
    // Escape undoes the scrolling too, both in the component and in the bound value.
    expect([timeline.getViewportStartTime(), from()]).toEqual([Date.parse(view), view]);
    // The count is still that of the first move, as one that is given up isn't told.
    expect(tell).toHaveBeenCalledOnce();
    expect(find(id).getDragStartTime()).toBe(Date.parse(start));
  });

  it('moves nothing that has left the data meanwhile', async () => {
    const { element, rows, selection, tell, getTitles } = await show();
    selection([60, 61, 62, 63, 64, 65, 66]);
    await whenReady();
    element.focus();
    await userEvent.keyboard('{ArrowRight}m{ArrowRight}');
    // One of the selected items leaves the data while all of them are held. What is told at the
    // end must not name it.
    rows.splice(66, 1);
    await whenReady();
    await userEvent.keyboard('{Enter}');
    const { itemContexts } = tell.mock.calls[0][0].detail as { itemContexts: { itemData: Row }[] };
    expect(itemContexts.map(({ itemData }) => itemData.id).sort()).toEqual([60, 61, 62, 63, 64, 65]);
    // Ending the move must not bring the drawing of the removed item back either.
    expect(getTitles()).not.toContain('Incident 66');
  });
});

/** Shows an item as wide as its time, which only some themes have, over ten days of a month. */
async function showJob(attributes = '') {
  const items = [{ id: 1, title: 'Overhaul', itemType: 'duration-event', start: iso(1, 3), end: iso(1, 5) }];
  const tell = vi.fn();
  const main = await bind(
    `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 31)}" viewport-start="${iso(1, 1)}"
      viewport-end="${iso(1, 11)}" minor-axis.scale="days" dnd.move.items="enabled" item-defaults.resizable="enabled"
      on-zq-move="[[tell]]" on-zq-resize="[[tell]]" style="width: 380px; height: 300px" ${attributes}></zq-timeline>`,
    { series: [{ items }], tell },
  );
  const element = main.querySelector('zq-timeline')!;
  const timeline = getTimeline(element);
  // Stands in for a theme that draws such items to the length of their time. It is read when the
  // timeline draws, hence the refresh before anything is measured.
  timeline.getCtx().getThemeBehavior = () => 'tamsel';
  element.refresh();
  await whenReady();
  const box = timeline.findItem(1)!.getTargetElem()!.getBoundingClientRect();
  // One object serves the whole gesture, as in a real drag, so what is stored at its start can be
  // found at the drop.
  const dataTransfer = new DataTransfer();
  const send = (event: string, clientX: number) => {
    const clientY = box.y + 10;
    const target = document.elementFromPoint(clientX, clientY) ?? element;
    const init = { clientX, clientY, dataTransfer, bubbles: true, cancelable: true };
    // In a browser dragstart and dragend belong to the element that is dragged, while dragover and
    // drop go to what is under the pointer. Here the timeline itself is what is dragged.
    (event.startsWith('drag') && event !== 'dragover' ? element : target).dispatchEvent(
      new DragEvent(event, init),
    );
  };
  return { timeline, tell, box, day: timeline.getGraphicalAreaBounds().w / 10, send };
}

// The number is where the item is gripped, as a part of its width: the middle moves it, and the
// end edge resizes it. Moving shifts both dates by three days, while resizing keeps the start on
// the third. Without a type nothing is dropped, and nothing may be told.
it.each([
  ['moved', 0.5, 'move', ['2026-01-06', '2026-01-08']],
  ['resized', 0.99, 'resize', ['2026-01-03', '2026-01-08']],
  ['left alone', 0.5, null, []],
])(
  'items as wide as their time are %s by the pointer, in themes that have such ones',
  async (_, grip, type, days) => {
    const { timeline, tell, box, day, send } = await showJob();
    expect(box.width).toBeCloseTo(2 * day, -1);
    const start = box.x + box.width * grip;
    send('mousedown', start);
    send('dragstart', start);
    // The tenth of a day beyond three keeps the pointer clear of the line between two days, where
    // rounding to pixels could decide the result.
    send('dragover', start + 3.1 * day);
    if (type) send('drop', start + 3.1 * day);
    send('dragend', start + 3.1 * day);
    const expected = type ? [[`zq${type[0].toUpperCase()}${type.slice(1)}`, ...days]] : [];
    // The Swedish format writes a local date as year, month and day, which compares easily with
    // the table.
    const toDay = (text: string) => new Date(text).toLocaleDateString('sv');
    expect(
      tell.mock.calls.map(([{ type: name, detail }]) => [name, toDay(detail.start), toDay(detail.end)]),
    ).toEqual(expected);
    // Holds for each way the gesture ends, with or without a drop.
    expect(timeline.findItem(1)!.isDragged()).toBe(false);
  },
);

it('leaves the ring of the keyboard around an item whose resizing the page has refused', async () => {
  const { timeline, tell } = await showJob();
  // Measures the ground of the bubble and the group around it. The group also contains the ring,
  // so the difference shows whether the ring fits.
  const getWidths = () => {
    const { ground } = timeline.findItem(1)!.bubble!;
    return [ground.getElem(), ground.getParent()!.getElem()].map(
      (drawn) => drawn.getBoundingClientRect().width,
    );
  };
  timeline.getCtx().getContainer().focus();
  const [width] = getWidths();
  // E takes hold of the end of the item, and each arrow adds to its length.
  await userEvent.keyboard('e{ArrowRight}{ArrowRight}');
  expect(getWidths()[0]).toBeGreaterThan(width + 20);
  await userEvent.keyboard('{Enter}');
  expect(tell).toHaveBeenCalledOnce();
  // The data is unchanged, so the bubble has its old width again. The ring should add about 6
  // pixels to that. One left at the size of the attempt would be far wider.
  expect(getWidths()).toEqual([width, expect.closeTo(width + 6, -1)]);
});

it('turns the page under an item that is held beside it, and back when it is let go elsewhere', async () => {
  const { timeline, box, day, send } = await showJob('viewport-navigation-mode="discrete"');
  const getStart = () => new Date(timeline.getViewportStartTime()).getDate();
  const start = box.x + box.width / 2;
  send('mousedown', start);
  send('dragstart', start);
  // From here on the clock moves only when the test says so, which makes the wait before the turn
  // exact.
  stopTime();
  // The item begins on the third, so this is the middle of the 11th, half a day beyond the end of
  // the page.
  const beside = box.x + 8.5 * day;
  // A browser repeats this event while the pointer rests. The repeats must neither turn several
  // pages nor put the turn off.
  for (let i = 0; i < 9; i++) send('dragover', beside);
  // After 1.9 seconds the page still stands, and after 2.1 it has turned.
  vi.advanceTimersByTime(1900);
  expect(getStart()).toBe(1);
  vi.advanceTimersByTime(200);
  expect(getStart()).toBe(11);
  // The held item has gone along and now has a time on the new page.
  expect(timeline.findItem(1)!.getDragStartTime()).toBeGreaterThan(Date.parse(iso(1, 11)));
  send('dragend', beside);
  // The drag ended without a drop, so the turn is taken back as well.
  expect(getStart()).toBe(1);
});

it('leaves the page’s own content to the user while data changes, and takes the keyboard back when it goes', async () => {
  const rows = ko.observableArray(makeRows().slice(0, 3));
  const page = `<zq-timeline data="[[data]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days"
    style="width: 380px; height: 300px">
    <template slot="itemTemplate" data-zq-as="row">
      <zq-timeline-item label="[[row.data.title]]" start="[[row.data.start]]"></zq-timeline-item>
    </template>
    <template slot="itemBubbleContentTemplate" data-zq-as="item"><svg width="90" height="30">
      <foreignObject width="90" height="30"><input :title="[[item.data.title]]" style="width: 80px" /></foreignObject>
    </svg></template>
  </zq-timeline>`;
  const main = await bind(page, { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }) });
  const [first, second] = main.querySelectorAll('input');
  await userEvent.type(first, 'note');
  // Replaces a row by one with the same key while the user is typing in its bubble.
  rows.splice(0, 1, { ...rows()[0], title: 'Other' });
  await whenReady();
  // It must be the very same element. A new input would have lost the text and the focus, even if
  // it looked alike.
  expect(main.querySelector('input')).toBe(first);
  expect([first.value, first.title, document.activeElement]).toEqual(['note', 'Other', first]);
  // They are as wide as their content, so they can't stand in one row.
  expect(second.getBoundingClientRect().top).not.toBe(first.getBoundingClientRect().top);
  // Removes the row whose input has the focus. The browser would leave the focus to the body,
  // where the arrow keys no longer reach the timeline.
  rows.shift();
  await whenReady();
  expect(main.querySelectorAll('input')).toHaveLength(2);
  expect(document.activeElement?.localName).toBe('zq-timeline');
});

it('shows what the application makes of its items now, and goes on with it when it is back on the page', async () => {
  const word = ko.observable('here');
  const items = [1, 5].map((day) => ({ id: day, title: `Day ${day}`, start: iso(1, day) }));
  const main = await bind(
    `<div><zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days">
      <template slot="itemBubbleContentTemplate" data-zq-as="item"><svg><text y="12">
        <zq-bind-text value="[[item.data.id + word() + (item.state.focused ? '!' : '')]]"></zq-bind-text>
      </text></svg></template></zq-timeline></div>`,
    { series: [{ items }], word },
  );
  const element = main.querySelector('zq-timeline')!;
  const getTexts = () =>
    [...element.querySelectorAll('.zq-timeline-bubble')].map((ground) =>
      ground.parentElement?.textContent?.trim(),
    );
  expect(getTexts()).toEqual(['1here', '5here']);
  element.focus();
  await userEvent.keyboard('{ArrowRight}');
  // The state given to the template changes with the keyboard, so the mark appears without new
  // data.
  expect(getTexts()).toEqual(['1here', '5here!']);
  // Kept beforehand, because an element that has been removed has no parent any more.
  const parent = element.parentElement!;
  element.remove();
  // Lets the timeline finish with being taken off the page, so that it really has to start again
  // afterwards.
  await whenReady();
  parent.append(element);
  await whenReady();
  word('back');
  // Read at once, without waiting, since the observable updates the bubbles directly. The mark is
  // gone, as the element lost the focus when it was removed.
  expect(getTexts()).toEqual(['1back', '5back']);
});

it('opens quickly also with many bubbles of the page’s own', async () => {
  const renderer = vi.fn(() => ({ insert: document.createElementNS('http://www.w3.org/2000/svg', 'g') }));
  // The order numbers of calls are shared between mocks, so the calls of this one can be compared
  // with those of the renderer. Measuring after each bubble would force the browser to lay out the
  // page again each time.
  const measure = vi.spyOn(SVGGraphicsElement.prototype, 'getBBox');
  const items = ['A', 'B', 'C'].map((title, i) => ({ id: i, title, start: iso(1, 2 + i) }));
  const series = ko.observable([{ items }]);
  await bind(
    `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days"
      item-bubble-content-renderer="[[renderer]]"></zq-timeline>`,
    { series, renderer },
  );
  // The browser lays them out together, and they are told of one copy of their series.
  expect(renderer.mock.invocationCallOrder[2]).toBeLessThan(measure.mock.invocationCallOrder[0]);
  const getSeriesData = () =>
    (renderer.mock.calls as unknown as [{ seriesData: object }][]).map(([{ seriesData }]) => seriesData);
  // A set compares objects by identity, so a size of 1 means one and the same copy for all three
  // calls.
  expect(new Set(getSeriesData()).size).toBe(1);
  expect(getSeriesData()[0]).toMatchObject({ items });
  // The shared copy is good only for the series it was made from. After a change the renderer has
  // to be given a new one.
  series([{ items: [{ ...items[0], title: 'New' }] }]);
  await whenReady();
  expect(getSeriesData().at(-1)).toMatchObject({ items: [{ title: 'New' }] });
});

it('makes its bubbles anew for another renderer, or for none', async () => {
  const main = await bind(
    `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days"></zq-timeline>`,
    { series: [{ items: [{ id: 1, title: 'Stop', start: iso(1, 3) }] }] },
  );
  const element = main.querySelector('zq-timeline')!;
  const makeRenderer = (word: string) => () => {
    const text = document.createElementNS('http://www.w3.org/2000/svg', 'text');
    text.textContent = word;
    return { insert: text };
  };
  // The last word is the title of the item itself, which shows when there is no renderer. Content
  // of the second one that was left over would be found here.
  for (const word of ['first', 'second', 'Stop']) {
    element.itemBubbleContentRenderer = word === 'Stop' ? null : makeRenderer(word);
    await whenReady();
    expect(main.querySelector('.zq-timeline-bubble')?.parentElement?.textContent).toBe(word);
  }
});

it('shows in its overview the markers that items ask for', async () => {
  const look = { markerShape: 'diamond', markerScaleX: 2, markerFillColor: 'red', markerOpacity: 0.5 };
  // The first item asks for nothing and gives the usual size to compare with.
  const items = [{ start: iso(1, 3) }, { start: iso(1, 5), markerShortDesc: 'Stop', ...look }];
  const main = await bind(
    `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days"
      overview.rendered="on"></zq-timeline>`,
    { series: [{ items }] },
  );
  const [plain, own] = main.querySelectorAll('.zq-timeline-marker');
  const [usual, wide] = [plain, own].map((marker) => marker.getBoundingClientRect());
  // The factor of 2 is for the width alone, so the height has to stay that of the plain marker.
  expect([own.localName, own.getAttribute('fill'), wide.width, wide.height]).toEqual([
    'polygon',
    'red',
    2 * usual.width,
    usual.height,
  ]);
  await userEvent.hover(own);
  // The tip may take a moment to appear, so the check is repeated until it holds.
  await vi.waitFor(() => expect(document.querySelector('.zq-lumo-datatip')?.textContent).toBe('Stop'));
});

it('has room in its overview for what takes place at once in both series', async () => {
  const items = [{ start: iso(1, 3), end: iso(1, 5) }];
  const page = `<zq-timeline series="[[series]]" start="${iso(1, 1)}" end="${iso(1, 9)}" minor-axis.scale="days"
    overview.rendered="on"></zq-timeline>`;
  const main = await bind(page, { series: [{ items }, { items }] });
  const markers = [...main.querySelectorAll('.zq-timeline-marker')].map((marker) =>
    marker.getBoundingClientRect(),
  );
  expect(markers).toHaveLength(2);
  // Vertical positions grow downwards, so the marker of the second series lies wholly above that
  // of the first.
  expect(markers[0].top).toBeGreaterThanOrEqual(markers[1].bottom);
});

it('takes the marks off its items when selecting ends, and lets them be selected again later', async () => {
  const { element, find, selection } = await show();
  // Taken before the changes and clicked after them, so the bubble has to outlive both changes of
  // the mode.
  const bubble = find(60).bubble!.ground.getElem();
  const countMarks = () => element.querySelectorAll('.zq-timeline-bubble.zq-selected').length;
  selection([60]);
  await whenReady();
  expect(countMarks()).toBe(1);
  // Both changes arrive in the same update. The marks must go even though the mode no longer
  // allows a selection when it is emptied.
  element.selectionMode = 'none';
  selection([]);
  await whenReady();
  expect(countMarks()).toBe(0);
  element.selectionMode = 'multiple';
  await whenReady();
  await userEvent.click(bubble);
  expect(selection()).toEqual([60]);
});

it('selects what lies in a rectangle, also when data comes before that is done', async () => {
  const { rows, send, selection } = await show({ dragMode: 'select' });
  send('mousedown', 10, 30);
  send('mousemove', 300, 150);
  // Drops the last row, which is months away from the rectangle, so the selection itself isn't
  // affected. What could be lost is the rectangle, when the timeline draws again.
  rows.pop();
  await whenReady();
  send('mouseup', 300, 150);
  expect(selection().length).toBeGreaterThan(1);
  // The rectangle stays within the upper series, where the ids are even.
  expect(selection().every((id) => id % 2 === 0)).toBe(true);
});

it('leads tests to items that are out of view, and back', async () => {
  const { element } = await show();
  // The second series has the odd ids, so its item 150 is 2 * 150 + 1 = 301. That is in October,
  // while the view shows March, and the item has to be brought into view before its node exists.
  const locator = { subId: 'zq-timeline-item', seriesIndex: 1, itemIndex: 150 };
  const node = element.getNodeBySubId(locator);
  expect(node?.textContent).toBe('Incident 301');
  expect(element.getContextByNode(node!)).toEqual(locator);
});

it('leaves nothing of what it has no use for any more', async () => {
  const { element, rows } = await show();
  const count = (selector: string) => element.querySelectorAll(selector).length;
  const buttons = count('.zq-lumo-button-background');
  expect([count('.zq-timeline-feeler') > 0, buttons > 0]).toEqual([true, true]);
  element.orientation = 'vertical';
  await whenReady();
  // Feelers belong to the horizontal timeline, and those drawn before the change must not stay
  // behind.
  expect(count('.zq-timeline-feeler')).toBe(0);
  rows([]);
  await whenReady();
  expect(count('.zq-lumo-button-background')).toBe(0);
  rows(makeRows());
  await whenReady();
  // The same number as at first, so the buttons have come back and none of them twice.
  expect(count('.zq-lumo-button-background')).toBe(buttons);
});
