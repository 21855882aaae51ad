/*
 * Draws charts straight through the toolkit, without the element, and plays the user on them with
 * mouse, wheel, keys and fingers. `draw` catches the events that a chart fires in `heard`,
 * `getPlace` turns offsets in the plot area into window coordinates, and `send` and `drag`
 * dispatch mouse events there. The tests then read the chart's mode, viewport, selection and
 * opacity, or the events heard. Many of them render again in the middle of a gesture, because what
 * the user has begun must survive new data. `drag` leaves the button down, so a test has to send
 * `mouseup` itself to end the gesture.
 */
import { afterEach, describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Agent,
  type FiredEvent,
  LumoKeyboardEvent as LumoKeyEvent,
  type Rectangle,
} from 'zqs/zqlumo-toolkit';
import { flick, liftFingers, tap, touch } from '../../../test/fingers';
import { stopTime, takePointerAway } from '../../../test/page';
import type { Chart } from '../chart';
import { setVisibility } from '../interaction/event-utils';
import { LumoChartRefObjPeer } from '../plot/reference-objects';
import '../zqchart-toolkit';
import { drawChart } from './draw-chart';
import type { GivenOptions } from './make-chart';

const GROUPS = ['q', 'r', 's', 't'];
/**
 * Line a stays between 1 and 4 and line b between 8 and 9, so a marquee over the lower half of the
 * plot area can catch one without the other. There are ids but no names, and the ids are what the
 * events report.
 */
const LINES = {
  type: 'line',
  groups: GROUPS,
  series: [
    { id: 'a', items: [1, 2, 3, 4] },
    { id: 'b', items: [9, 8, 9, 8] },
  ],
};

afterEach(async () => {
  // Fingers are lifted first, while the mocks of the test still hold, so that the chart sees the
  // end of a touch in the same surroundings as its beginning.
  await liftFingers();
  vi.restoreAllMocks();
});

/** A chart, and all that it tells of what the user does. */
function draw(options: GivenOptions = {}) {
  // The options replace whole entries of `LINES`. A test that wants no groups must therefore pass
  // `groups: null`, since leaving them out keeps the four given above.
  const chart = drawChart({ ...LINES, ...options }, 500, 400);
  const heard: FiredEvent[] = [];
  // The spy replaces the method, so events end in `heard` and go no further. It is set after the
  // first drawing, which leaves out whatever that may have fired.
  vi.spyOn(chart, 'dispatchEvent').mockImplementation((event) => heard.push(event));
  return { chart, heard };
}

/** A place in the window: pixels from the top left of the plot area. */
function getPlace(chart: Chart, dx: number, dy: number) {
  // The plot area is measured in the chart's own coordinates, so the container's place in the
  // window is added to get what mouse events need.
  const { left, top } = chart.getCtx().getContainer().getBoundingClientRect();
  const { x, y } = chart.__getPlotAreaSpace() as Rectangle;
  return { clientX: left + x + dx, clientY: top + y + dy };
}

/**
 * Gives false when a listener has prevented the default. The event must be cancelable for that,
 * and it must bubble to reach listeners further up.
 */
function send(target: EventTarget, type: string, init: MouseEventInit = {}): boolean {
  return target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, ...init }));
}

function drag(chart: Chart, from: [number, number], to: [number, number], init: MouseEventInit = {}): void {
  const start = { ...getPlace(chart, ...from), ...init };
  // The press goes to the element that really lies at that place, as it would with a mouse.
  // Outside the window `elementFromPoint` gives null, and the chart's own element takes the press.
  send(document.elementFromPoint(start.clientX, start.clientY) ?? chart.getElem(), 'mousedown', start);
  // The movement goes to the document, because a drag continues there when the pointer has left
  // the element where it began.
  send(document, 'mousemove', { ...getPlace(chart, ...to), ...init });
}

/**
 * The series index comes first, then the group index. A group index of -1 gives the whole line of
 * the series, as the tests for hovering and clicking use it.
 */
const getElement = (chart: Chart, series: number, group: number) =>
  chart.getObject(series, group)!.getDisplayables()[0].getElem();

describe('a drag', () => {
  test.each([
    [{ zoomAndScroll: 'live' }, 'pan', 'off'],
    [{ selectionMode: 'multiple' }, 'select', 'off'],
    [{ selectionMode: 'single' }, null, 'off'],
    [{ zoomAndScroll: 'live', dragMode: 'zoom' }, 'zoom', 'zoom'],
  ])('with %j does "%s", and with a finger "%s"', (options, byMouse, byTouch) => {
    expect(draw(options).chart.EventManager?.getDragMode()).toBe(byMouse);
    // The second chart is drawn after the mock is set, so it's built as on a touch device. There a
    // finger scrolls the page unless `dragMode` asks for something else, hence 'off' in the first
    // three rows.
    vi.spyOn(Agent, 'isTouchDevice').mockReturnValue(true);
    expect(draw(options).chart.EventManager?.getDragMode()).toBe(byTouch);
  });

  it('moves the chart between the axes and enlarges a part along them', () => {
    const { chart } = draw({ zoomAndScroll: 'live' });
    const { w, h } = chart.__getPlotAreaSpace()!;
    // The same chart answers by where the drag begins: 2 pixels below the top of the plot area it
    // pans, and 9 pixels below the bottom, along the axis, it zooms.
    drag(chart, [w / 2, 2], [w / 2 - 40, 2]);
    expect(chart.EventManager?.getDragMode()).toBe('pan');
    // The first drag has to end before the second begins, or the second press would come in the
    // middle of a gesture.
    send(document, 'mouseup', getPlace(chart, 9, h + 9));
    drag(chart, [w / 2, h + 9], [w / 2 + 40, h + 9]);
    expect(chart.EventManager?.getDragMode()).toBe('zoom');
    send(document, 'mouseup', getPlace(chart, w / 2 + 40, h + 9));
    expect(chart.xAxis?.isFullViewport()).toBe(false);
  });

  it.each([0, 9])(
    'begins when the mouse has moved farther than in a click, %i pixels below the data',
    (dy) => {
      const options = {
        type: 'scatter',
        groups: null,
        series: [
          {
            items: [
              [1, 1],
              [9, 9],
            ].map(([x, y]) => ({ x, y })),
          },
        ],
      };
      const { chart } = draw({ ...options, zoomAndScroll: 'live', dragMode: dy ? 'user' : 'zoom' });
      const { w, h } = chart.__getPlotAreaSpace()!;
      // With 0 the drag is in the plot area and zooms because the option says so; with 9 it is on
      // the axis, where the user's mode zooms anyway. Both ways need the same threshold.
      const y = dy ? h + dy : h / 3;
      // Two pixels across and one down are still a click with an unsteady hand. The axis must stay
      // at its full range, as a marquee that small would enlarge a tiny part enormously.
      drag(chart, [w / 2, y], [w / 2 + 2, y + 1]);
      send(document, 'mouseup', getPlace(chart, w / 2 + 2, y + 1));
      expect(chart.xAxis?.isFullViewport()).toBe(true);
    },
  );

  it('goes on when new data comes', async () => {
    const { chart } = draw({ zoomAndScroll: 'live', xAxis: { viewportMin: 1, viewportMax: 2 } });
    drag(chart, [200, 2], [190, 2]);
    // Rendering without arguments draws the same options again while the button is down. No
    // element with the grabbing cursor may be left, yet the moves that follow have to go on with
    // the drag.
    chart.render();
    expect(chart.getElem().querySelector('[cursor="grabbing"]')).toBeNull();
    for (const dx of [180, 100, 50]) send(document, 'mousemove', getPlace(chart, dx, 2));
    send(document, 'mouseup', getPlace(chart, 50, 2));
    // Dragging to the left brings later groups into view, so the minimum rises from 1. It is
    // polled, as the new viewport need not be there when the button is released.
    await expect.poll(() => chart.xAxis?.getLinearViewportMin()).toBeGreaterThan(1.1);
  });

  it('selects what lies in it, until Escape takes that back', () => {
    // An item's id is the JSON text of its series and group. The selection given at the start is
    // thus series 1, group 3, which `isSelected` reads second.
    const { chart, heard } = draw({ selectionMode: 'multiple', selection: ['["b","t"]'] });
    const { w, h } = chart.__getPlotAreaSpace()!;
    const isSelected = () => [chart.getObject(0, 0)?.isSelected(), chart.getObject(1, 3)?.isSelected()];
    // The marquee covers the left third of the lower half, where line a has its first point.
    // Without a modifier key it replaces the selection, so the item of b is no longer selected for
    // the time being.
    drag(chart, [1, h / 2], [w / 3, h]);
    expect(isSelected()).toEqual([true, false]);
    // Cancelling restores the selection from before the drag. The release that follows must not
    // finish the marquee after all, so no event may be marked as complete.
    chart.EventManager!.cancelMarquee(new Event('keydown'));
    expect(isSelected()).toEqual([false, true]);
    send(document, 'mouseup', getPlace(chart, w / 3, h));
    expect(heard.some((event) => 'complete' in event && event.complete)).toBe(false);
  });

  it('selects each item once, also those that others cover', () => {
    // The factors share no divisor with 100 and 41, so a pair of x and y would repeat only after
    // 4100 items. All 1500 have places of their own, but with markers 40 pixels wide many cover
    // each other.
    const items = Array.from({ length: 1500 }, (_, i) => ({ x: (i * 37) % 100, y: (i * 17) % 41 }));
    const { chart, heard } = draw({
      type: 'scatter',
      selectionMode: 'multiple',
      groups: null,
      xAxis: { min: -50, max: 150 },
      yAxis: { min: -20, max: 60 },
      series: [{ items, color: '#f00', markerSize: 40 }],
    });
    // Fewer peers than items shows that covered items aren't drawn. The marquee must therefore
    // find them in the data and not among what is on the screen.
    expect(chart.getChartObjPeers().length).toBeLessThan(items.length);
    const { w, h } = chart.__getPlotAreaSpace()!;
    // The second round, with Control, adds to a selection that already holds everything. The
    // length must stay at 1500; without a check for duplicates it would be 3000.
    for (const ctrlKey of [false, true]) {
      drag(chart, [1, 1], [w, h], { ctrlKey });
      send(document, 'mouseup', { ...getPlace(chart, w, h), ctrlKey });
      expect(heard.at(-1)).toMatchObject({ complete: true, selection: { length: items.length } });
    }
  });

  it('goes on with its marquee when new data comes, and does the same as before', async () => {
    const { chart } = draw({ zoomAndScroll: 'live' });
    const { w, h } = chart.__getPlotAreaSpace()!;
    drag(chart, [w / 4, h + 9], [w / 2, h + 9]);
    // Other data arrives between the move and the release. The release has to zoom still, which
    // needs both the marquee's start and the mode that was chosen when the drag began.
    chart.render({ ...LINES, zoomAndScroll: 'live' } as object);
    send(document, 'mouseup', getPlace(chart, w / 2, h + 9));
    expect(chart.xAxis?.isFullViewport()).toBe(false);
  });

  it.each([
    ['on', 'none'],
    ['off', 'none'],
    ['on', 'auto'],
    ['off', 'auto'],
  ])(
    'keeps hold of what scrolls when new data comes (overview: %s, animation: %s)',
    async (rendered, animationOnDataChange) => {
      const options = { ...LINES, zoomAndScroll: 'live', overview: { rendered }, animationOnDataChange };
      const chart = drawChart({ ...options, xAxis: { viewportMin: 0, viewportMax: 1 } }, 500, 400);
      // With the overview on there is no need for a scrollbar, so whichever is there is taken.
      // Both show the visible part as something that can be grabbed.
      const bar = (chart.overview ?? chart.xScrollbar)!;
      const { left, top, height } = bar.getElem().getBoundingClientRect();
      const { w } = chart.__getPlotAreaSpace()!;
      const at = (part: number) => ({ clientX: left + part * w, clientY: top + height / 2 });
      // The viewport 0 to 1 of a range 0 to 3 fills the first third of the bar, so the point at
      // 0.2 of the width lies on the part that moves.
      send(document.elementFromPoint(at(0.2).clientX, at(0.2).clientY)!, 'mousedown', at(0.2));
      // The options repeat the viewport from the beginning while the user holds the bar. The drag
      // must go on from there, also when an animation would replace what was grabbed.
      chart.render({ ...options, xAxis: { viewportMin: 0, viewportMax: 1 } } as object);
      for (const type of ['mousemove', 'mouseup']) send(document, type, at(0.5));
      // From 0.2 to 0.5 is 0.3 of the width, and 0.3 of the range of 3 gives 0.9 as the new
      // minimum.
      await expect.poll(() => chart.xAxis?.getLinearViewportMin()).toBeCloseTo(0.9, 1);
    },
  );

  it('does what the user has chosen by a button, until all is in view', () => {
    const options = {
      type: 'scatter',
      zoomAndScroll: 'live',
      xAxis: { viewportMin: 1, viewportMax: 2 },
      series: [{ items: GROUPS.map((_, x) => ({ x, y: x })) }],
    };
    const { chart } = draw(options);
    const manager = chart.EventManager!;
    expect(manager.getDragMode()).toBe('pan');
    // The button is toggled before its handler is called, which is the state that the handler
    // finds after a real click.
    manager.zoomButton!.setToggled(true);
    manager.onZoomButtonClick({});
    // The new options still show only 1 to 2 of a range from 0 to 3. As not all is in view, the
    // choice of the user stays and both the mode and the button must say so.
    chart.render({ ...options } as object);
    expect([manager.getDragMode(), manager.zoomButton!.isToggled()]).toEqual(['zoom', true]);
  });
});

it('leaves the wheel to the page where there is nothing to zoom', () => {
  const turn = (options: GivenOptions) => {
    const { chart } = draw(options);
    const init = { bubbles: true, cancelable: true, deltaY: -100, ...getPlace(chart, 99, 99) };
    // `dispatchEvent` gives true when nobody prevented the default, which means that the page may
    // scroll. With zooming on, the chart takes the wheel for itself and the result is false.
    return chart.getElem().dispatchEvent(new WheelEvent('wheel', init));
  };
  expect(turn({})).toBe(true);
  expect(turn({ zoomAndScroll: 'live' })).toBe(false);
});

it('brings the keyboard to the first item by an arrow key too', () => {
  const { chart } = draw();
  const event = new KeyboardEvent('keydown', { keyCode: LumoKeyEvent.RIGHT_ARROW });
  // The key goes straight to the handler, with nothing focused before. The item that comes back
  // first belongs to series 1 and not to series 0, which matters when a test counts key presses.
  const next = chart.EventManager?.getKeyboardHandler()?.processKeyDown(new LumoKeyEvent(event));
  expect(next).toBe(chart.getObject(1, 0));
});

it('zooms by the plus key, which with Control is for the page', () => {
  const { chart } = draw({ zoomAndScroll: 'live' });
  // The spy has no implementation of its own, so the chart really zooms while the calls are
  // counted.
  const zoomBy = vi.spyOn(chart.EventManager!, 'zoomBy');
  const press = (ctrlKey: boolean) => {
    const event = new KeyboardEvent('keydown', { keyCode: 107, ctrlKey, cancelable: true });
    chart.EventManager?.getKeyboardHandler()?.processKeyDown(new LumoKeyEvent(event));
    return event.defaultPrevented;
  };
  // The elements of the array are evaluated from left to right, so the number of calls is read
  // after the key press. With Control the event is left to the browser, without it the chart zooms
  // once and prevents the default.
  expect([press(true), zoomBy.mock.calls.length]).toEqual([false, 0]);
  expect([press(false), zoomBy.mock.calls.length]).toEqual([true, 1]);
});

describe('the pointer', () => {
  // Without a delay the hover takes effect at once, and the tests need not wait for a resting
  // pointer.
  const options = { hoverBehavior: 'dim', styleDefaults: { hoverBehaviorDelay: 0 } };
  const getLineAlpha = (chart: Chart) => chart.getObject(0, -1)?.getDisplayables()[0].getAlpha();

  it('lets the rest grow pale until it leaves', async () => {
    const { chart } = draw(options);
    const line = getElement(chart, 1, -1);
    // The pointer goes over line b, and the opacity is read from line a, which is the rest. The
    // highlighted categories change at once, but the opacity is polled because it follows later.
    send(line, 'mouseover');
    expect(chart.Options.highlightedCategories).toEqual(['b']);
    await expect.poll(() => getLineAlpha(chart)).toBeLessThan(1);
    send(line, 'mouseout');
    expect(chart.Options.highlightedCategories).toBeNull();
    await expect.poll(() => getLineAlpha(chart)).toBe(1);
  });

  it('makes no data pale from a zone that only the legend knows, by its text', () => {
    // The zone gets a legend entry under its text 'Good', but no item has that category.
    // Highlighting it would dim all the data, so hovering must change nothing.
    const zone = { type: 'area', low: 2, high: 6, text: 'Good', displayInLegend: 'on' };
    const { chart } = draw({ ...options, yAxis: { referenceObjects: [zone] }, highlightedCategories: ['b'] });
    const [area] = chart.getObjects().filter((peer) => peer instanceof LumoChartRefObjPeer);
    for (const type of ['mouseover', 'mouseout']) {
      send(area.getDisplayables()[0].getElem(), type);
      // The highlight of b comes from the application and has to survive both events. In
      // particular, leaving the zone must not clear what the zone never set.
      expect(chart.Options.highlightedCategories).toEqual(['b']);
    }
  });

  it('leaves nothing pale when it has gone with the data, but what the application wants', async () => {
    const { chart, heard } = draw(options);
    // The hover comes from the user and no event tells that it has ended, because the redraw takes
    // the line away from under the pointer.
    send(getElement(chart, 1, -1), 'mouseover');
    chart.render();
    // Right after the redraw the line is still pale, so it doesn't flicker if the pointer is found
    // again. Later the chart clears the highlight by itself and reports an empty list.
    expect(getLineAlpha(chart)).toBeLessThan(1);
    await expect.poll(() => getLineAlpha(chart)).toBe(1);
    expect(heard.at(-1)).toMatchObject({ type: 'categoryHighlight', categories: [] });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // This time the highlight comes from the application. All waiting timers are run, and still
    // nothing may clear it, which is the difference from the hover above.
    chart.highlight(['b']);
    chart.render();
    vi.runAllTimers();
    expect(getLineAlpha(chart)).toBeLessThan(1);
  });
});

it('leaves nothing pale for a series that the legend has just hidden', () => {
  const { chart, heard } = draw({ hoverBehavior: 'dim', hideAndShowBehavior: 'withRescale' });
  chart.highlight(['b']);
  chart.processEvent({ type: 'categoryHide', category: 'b' } as never, chart.legend);
  // Line a must be fully visible at once. A highlight for a series that is gone would keep
  // everything else pale with nothing standing out.
  expect(chart.getObject(0, -1)!.getDisplayables()[0].getAlpha()).toBe(1);
  // The order matters as well: first the highlight is given up, then the hidden category is
  // reported, and nothing else is fired.
  expect(heard).toMatchObject([{ categories: [] }, { hiddenCategories: ['b'] }]);
});

describe('a click', () => {
  const getDrills = (heard: FiredEvent[]) => heard.filter(({ type }) => type === 'chartDrill');

  it('asks for what lies behind an item or a whole line', () => {
    const { chart, heard } = draw({ drilling: 'on' });
    // Series 1, group 2 is the third value of b, 9, in the group 's'. The event brings the
    // original series object along as `seriesData`.
    send(getElement(chart, 1, 2), 'click');
    send(getElement(chart, 1, -1), 'click');
    const seriesData = { id: 'b', items: [9, 8, 9, 8] };
    expect(getDrills(heard)).toMatchObject([
      { subType: 'item', id: '["b","s"]', series: 'b', group: 's', data: 9, seriesData, groupData: ['s'] },
      { subType: 'series', id: 'b', series: 'b', items: [9, 8, 9, 8], seriesData },
    ]);
    // `toMatchObject` ignores additional properties, so the absence of a group for a whole line
    // needs a check of its own.
    expect(getDrills(heard)[1]).not.toHaveProperty('group');
  });

  it('selects where that is possible, and a double click asks', () => {
    const { chart, heard } = draw({ drilling: 'on', selectionMode: 'single' });
    send(getElement(chart, 0, 1), 'click');
    // The comparison covers the whole list, so a single click fires the selection and no drill,
    // although drilling is on. Asking for more is left to the double click.
    expect(heard).toMatchObject([{ type: 'selection', selection: ['["a","r"]'] }]);
    send(getElement(chart, 0, 1), 'dblclick');
    expect(getDrills(heard)).toHaveLength(1);
  });

  it('on the label of a group asks for all that it holds', () => {
    // The outer groups hold three and one inner groups, which together match the four values of
    // each series.
    const groups = [
      { name: '2025', groups: ['Q1', 'Q2', 'Q3'] },
      { name: '2026', groups: ['Q1'] },
    ];
    const { chart, heard } = draw({ type: 'bar', groups, drilling: 'on' });
    // The event is handed in as the label would send it. The path has only one name, so it means
    // the outer group and all that is below it.
    chart.processEvent({
      type: 'chartDrill',
      subType: 'group',
      id: ['2025'],
      group: ['2025'],
      series: null,
    } as never);
    // The items go group by group and within each by series: 1 and 9, 2 and 8, 3 and 9. The fourth
    // pair belongs to the other outer group and is left out.
    expect(heard).toMatchObject([{ items: [1, 9, 2, 8, 3, 9], groupData: [groups[0]] }]);
  });

  it('in the legend asks for what lies behind a series, and for nothing behind a limit', () => {
    const limit = { text: 'Limit', value: 5, displayInLegend: 'on' };
    // The id is a number and differs from both the name and the category. The event must carry the
    // number 7 itself and not a text or another name for the series.
    const { chart, heard } = draw({
      series: [{ id: 7, name: 'Press', categories: ['north'], items: [1, 2, 3, 4] }],
      yAxis: { referenceObjects: [limit] },
      drilling: 'on',
    });
    // Every entry of the legend is clicked, the limit too. The list below has a single event, so
    // the limit must not have asked for anything.
    for (const peer of chart.legend!.__getObjects()) send(peer.getDisplayable().getElem(), 'click');
    expect(getDrills(heard)).toMatchObject([{ subType: 'series', id: 7, series: 7, items: [1, 2, 3, 4] }]);
  });

  it.each(['on', 'off'])(
    'in the legend asks for all small slices where that is "%s"',
    (multiSeriesDrilling) => {
      // The values add up to 99, so 5 and 4 have shares of about 0.05 and 0.04, both below the
      // threshold of 0.1. They share one slice, whose entry is the last in the legend.
      const series = [90, 5, 4].map((value, i) => ({ id: `s${i}`, items: [value] }));
      const options = {
        type: 'pie',
        otherThreshold: 0.1,
        groups: null,
        series,
        multiSeriesDrilling,
        drilling: 'on',
      };
      const { chart, heard } = draw(options);
      send(chart.legend!.__getObjects().at(-1)!.getDisplayable().getElem(), 'click');
      expect(getDrills(heard)).toHaveLength(multiSeriesDrilling === 'on' ? 1 : 0);
    },
  );

  it('on the slice of all small ones asks for those', () => {
    const series = [90, 5, 4].map((value, i) => ({ id: `s${i}`, items: [value] }));
    const { chart, heard } = draw({
      type: 'pie',
      otherThreshold: 0.1,
      multiSeriesDrilling: 'on',
      groups: null,
      series,
    });
    // The slice is handed to the event manager directly, so the test doesn't depend on where a
    // thin slice is drawn. The event lists the joined series and their values in the same order.
    chart.EventManager!.processDrillEvent(chart.pieChart!.__getSlices().at(-1));
    expect(heard).toMatchObject([{ subType: 'multiSeries', series: ['s1', 's2'], items: [5, 4] }]);
  });
});

it.each(['mouse', 'finger'])(
  'finds the points of a line, which aren’t drawn until then: %s',
  async (pointer) => {
    await takePointerAway();
    // The position is read from a first chart, which is then removed. The second one is drawn
    // fresh and hasn't been asked for any item, so the check for circles sees its initial state.
    const point = draw({ drilling: 'on' }).chart.getObject(0, 1)!.getDataPosition()!;
    document.body.replaceChildren();
    const { chart, heard } = draw({ drilling: 'on' });
    expect(chart.getPlotArea()!.getElem().querySelector('circle')).toBeNull();
    // Four pixels below the point is beside it and not exactly on it, so the chart has to find the
    // nearest one.
    const { clientX, clientY } = getPlace(chart, point.x, point.y + 4);
    const host = chart.getCtx().getContainer();
    const { left, top } = host.getBoundingClientRect();
    const position = { x: clientX - left, y: clientY - top };
    // `userEvent.click` takes a position inside the element, while `tap` takes one in the window,
    // hence the two forms. `force` skips the browser driver's checks that the element can take the
    // click.
    if (pointer === 'mouse') await userEvent.click(host, { position, force: true });
    else await tap({ x: clientX, y: clientY });
    await expect.poll(() => heard).toMatchObject([{ type: 'chartDrill', subType: 'item', group: 'r' }]);
  },
);

it('ends its animation for a press, and begins none until that is over', async () => {
  const getOptions = (value: number) => ({
    type: 'pie',
    groups: ['today'],
    selectionMode: 'single',
    animationOnDataChange: 'auto',
    styleDefaults: { animationDuration: 60_000 },
    series: [value, 1].map((item, i) => ({ id: `s${i}`, items: [item] })),
  });
  const { chart, heard } = draw(getOptions(10));
  const change = (value: number) => chart.render(getOptions(value) as object);
  const host = chart.getCtx().getContainer();
  const { left, top } = host.getBoundingClientRect();
  const [x, y] = [300, 200];
  for (const pointer of ['mouse', 'finger']) {
    change(20);
    // A frame passes so that the animation has begun, which the next line confirms before the
    // press.
    await new Promise(requestAnimationFrame);
    expect(chart.Animation).not.toBeNull();
    // New data arrives in the very moment of the press. If it started another animation, the slice
    // would move between press and release and the click could miss it. `once` keeps the listener
    // out of the second round.
    host.addEventListener(pointer === 'mouse' ? 'mousedown' : 'touchstart', () => change(30), { once: true });
    if (pointer === 'mouse') await userEvent.click(host, { position: { x, y }, force: true });
    else await tap({ x: left + x, y: top + y });
    const getSelections = () => heard.filter(({ type }) => type === 'selection');
    await expect.poll(getSelections).toMatchObject([{ selection: ['["s0","today"]'] }]);
    // The array is emptied in place, because the spy in `draw` pushes into this very array and a
    // new one would stay empty.
    heard.length = 0;
    // The slice must be unselected for the second round, or tapping it would take the selection
    // back instead of making it.
    chart.select([]);
  }
});

it('lets what is under the mouse stand out, however long new data are on their way', async () => {
  const getOptions = (value: number) => ({
    type: 'bar',
    hoverBehavior: 'dim',
    animationOnDataChange: 'auto',
    styleDefaults: { animationDuration: 60_000 },
    series: LINES.series.map(({ id }) => ({ id, items: [value, value] })),
  });
  const { chart } = draw(getOptions(5));
  // Gives one value for each series: a dimmed bar has an opacity attribute, one that stands out
  // has none.
  const getDimmed = () => [0, 1].map((i) => getElement(chart, i, 0).getAttribute('opacity') !== null);
  await userEvent.hover(getElement(chart, 0, 0));
  await expect.poll(getDimmed).toEqual([false, true]);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  chart.render(getOptions(6) as object);
  // One second passes during the animation and one after it has been stopped. A timer that clears
  // the highlight in either phase would show in the last check, as the mouse hasn't moved at all.
  vi.advanceTimersByTime(1000);
  chart.StopAnimation(true);
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  expect(getDimmed()).toEqual([false, true]);
});

describe('something dragged over the chart', () => {
  it('can be dropped where the chart takes it, and comes with the values there', () => {
    // The handler prevents the default, which in drag and drop means that the drop is accepted.
    const drop = vi.fn((event: DragEvent) => event.preventDefault());
    // The plot area is listed without any data types and so takes nothing; only the x axis accepts
    // 'text/x'.
    const { chart } = draw({ dnd: { drop: { plotArea: {}, xAxis: { dataTypes: 'text/x', drop } } } });
    const { w, h } = chart.__getPlotAreaSpace()!;
    // This local `send` hides the one above. It returns how many drop marks are shown after the
    // event, so one line can check both the event and its mark.
    const send = (type: string, dx: number, dy: number) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.setData('text/x', 'part');
      const init = { bubbles: true, cancelable: true, dataTransfer, ...getPlace(chart, dx, dy) };
      chart.getElem().dispatchEvent(new DragEvent(type, init));
      return chart.getElem().querySelectorAll('.zq-active-drop').length;
    };
    send('drop', w / 2, h / 2);
    expect(drop).not.toHaveBeenCalled();
    // The place 10 pixels below the plot area is on the axis. Dragging over it shows one mark, and
    // dropping takes the mark away.
    expect([send('dragover', w / 2, h + 10), send('drop', w / 2, h + 10)]).toEqual([1, 0]);
    // The empty object stands for the event, of which nothing is compared. The middle of four
    // groups, whose indexes run from 0 to 3, is 1.5.
    expect(drop.mock.lastCall).toMatchObject([{}, { x: expect.closeTo(1.5, 1) }]);
  });

  it.each(['pie', 'funnel', 'pyramid'])(
    'is shown that a %s takes it, also after the legend was used',
    (type) => {
      const { chart } = draw({ type, dnd: { drop: { plotArea: { dataTypes: 'text/x' } } } });
      const { x, y, w, h } = chart.__getPlotAreaSpace()!;
      const dataTransfer = new DataTransfer();
      dataTransfer.setData('text/x', 'part');
      const init = { bubbles: true, cancelable: true, dataTransfer, ...getPlace(chart, w / 2, h / 2) };
      // The first round tests the chart as it was drawn, the second after the legend has hidden a
      // series, which draws the plot area again.
      for (const event of [null, { type: 'categoryHide', category: 'a' }]) {
        if (event) chart.processEvent(event as never, chart.legend);
        chart.getElem().dispatchEvent(new DragEvent('dragover', init));
        const marks = [...chart.getElem().querySelectorAll<SVGRectElement>('.zq-active-drop')];
        const { left, top } = chart.getCtx().getContainer().getBoundingClientRect();
        const boxes = marks.map((mark) => mark.getBoundingClientRect());
        // The list has exactly one box, and it must cover the plot area as measured at the
        // beginning. A mark left from the first round would make it two.
        expect(boxes).toMatchObject([{ x: left + x, y: top + y, width: w, height: h }]);
      }
    },
  );
});

describe('fingers', () => {
  test.each([
    ['user', false],
    ['select', true],
  ])(
    'scroll the page beside a mouse too, unless the page says otherwise: dragMode "%s"',
    async (dragMode, isTaken) => {
      const { chart, heard } = draw({ selectionMode: 'multiple', dragMode });
      const { w, h } = chart.__getPlotAreaSpace()!;
      const at = (dx: number, dy: number) => {
        const { clientX: x, clientY: y } = getPlace(chart, dx, dy);
        return { x, y };
      };
      // The finger goes across the whole plot area in two steps, enough for a marquee. Only an
      // explicit `dragMode` may turn that into a selection; otherwise it belongs to the page.
      await touch('Start', at(5, 2));
      await touch('Move', at(w / 2, h / 2));
      await touch('Move', at(w - 5, h - 2));
      await touch('End');
      expect(heard.some(({ type }) => type === 'selection')).toBe(isTaken);
    },
  );

  it('move the data beside a mouse as well, once a button says so', async () => {
    // Several touch points on a machine that isn't mocked as a touch device make one with both
    // mouse and touch screen.
    vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5);
    const { chart, heard } = draw({
      zoomAndScroll: 'liveScrollOnly',
      xAxis: { viewportMin: 1, viewportMax: 2 },
    });
    const { panButton } = chart.EventManager!;
    const countMoves = async () => {
      const [from, to] = [getPlace(chart, 200, 100), getPlace(chart, 100, 100)];
      await touch('Start', { x: from.clientX, y: from.clientY });
      await touch('Move', { x: to.clientX, y: to.clientY });
      await touch('End');
      // Only finished changes are counted. `heard` is never emptied here, so the second count is a
      // total, and it is 1 only because the first was 0.
      return heard.filter((event) => event.type === 'viewportChange' && 'complete' in event && event.complete)
        .length;
    };
    // The state of the button is read before the fingers move, as the array is evaluated from left
    // to right. Without the button pressed, the same gesture moves nothing.
    expect([panButton?.isToggled(), await countMoves()]).toEqual([false, 0]);
    send(panButton!.getElem(), 'click');
    expect([panButton?.isToggled(), await countMoves()]).toEqual([true, 1]);
  });

  it('beside a mouse have the buttons from the first touch on, until the mouse moves again', () => {
    stopTime();
    vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5);
    const { chart } = draw({ selectionMode: 'multiple' });
    // All of it must be in the window.
    chart.render(null, 300, 300);
    const button = chart.EventManager!.selectButton!;
    const isShown = () => getComputedStyle(button.getElem()).visibility === 'visible';
    expect(isShown()).toBe(false);
    flick(chart.getPlotArea()!.getElem(), 50, 0);
    const { x, y } = button.getElem().getBoundingClientRect();
    // A tap would end in a click on what has just come under the finger.
    send(button.getElem(), 'click', { clientX: x + 20, clientY: y + 20 });
    // A mouse event right after a touch may be one that the browser makes up from the touch, so it
    // doesn't count as the mouse coming back. The button also has to ignore the click that came
    // just after it appeared.
    send(document, 'mousemove');
    expect([isShown(), button.isToggled()]).toEqual([true, false]);
    // A second later the same event does count as a real mouse. Away from the chart it hides the
    // buttons, and over the chart it shows them again.
    vi.advanceTimersByTime(1000);
    send(document, 'mousemove');
    expect(isShown()).toBe(false);
    send(chart.getElem(), 'mousemove', getPlace(chart, 100, 100));
    expect(isShown()).toBe(true);
  });

  it('rest to read values, and spread to enlarge', async () => {
    vi.spyOn(Agent, 'isTouchDevice').mockReturnValue(true);
    const { chart } = draw({ zoomAndScroll: 'live' });
    const cursor = chart.EventManager!.getDataCursorHandler()!;
    // The id tells the fingers apart, which the gesture with two of them needs; a single finger
    // has the id 0.
    const at = (dx: number, id = 0) => {
      const { clientX: x, clientY: y } = getPlace(chart, dx, 100);
      return { x, y, id };
    };
    // The finger rests without moving. The data cursor appears after some time, so it is polled,
    // and lifting the finger must take it away again.
    await touch('Start', at(150));
    await expect.poll(() => cursor.isDataCursorShown()).toBe(true);
    await touch('End');
    await expect.poll(() => cursor.isDataCursorShown()).toBe(false);
    await touch('Start', at(150), at(200, 1));
    // The fingers go from 50 to 250 pixels apart. The view started with a range of 3 and has to be
    // clearly narrower at the end, for which less than 2 is enough.
    await touch('Move', at(50), at(300, 1));
    await touch('End');
    await expect
      .poll(() => chart.xAxis!.getLinearViewportMax() - chart.xAxis!.getLinearViewportMin())
      .toBeLessThan(2);
    // The flag that marks a gesture in progress has to be cleared when the fingers are lifted.
    expect(chart.Options._duringZoomAndScroll).toBe(false);
  });

  it.each(['legend', 'xAxis', '_plotArea'] as const)(
    'ask once for a menu when they rest on the %s',
    async (name) => {
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
      const { chart, heard } = draw();
      const { left, top, width, height } = chart[name]!.getElem().getBoundingClientRect();
      await touch('Start', { x: left + width / 2, y: top + height / 2 });
      // All waiting timers run while the finger is down, so the rest counts as long enough without
      // real waiting. Exactly one event must come, whether the hold or the release fires it.
      vi.runAllTimers();
      await touch('End');
      expect(heard.filter(({ type }) => type === 'touchHoldRelease')).toHaveLength(1);
    },
  );
});

test('the legend stays where the user has scrolled it when new data comes', () => {
  const series = Array.from({ length: 99 }, (_, i) => ({ name: `Press ${i}`, items: [1] }));
  const { chart } = draw({ series, legend: { rendered: 'on', position: 'end', maxSize: 90 } });
  chart.legend!.container!.scrollTo(60);
  chart.render();
  // The legend is read from the chart again after rendering, since it may be another object by
  // then. Its offset must be the 60 that was scrolled to before.
  expect(chart.legend!.container!.getOffset()).toBe(60);
});

test('the keyboard comes back to where it was in the legend before new data came', () => {
  const { chart } = draw({ hideAndShowBehavior: 'withRescale' });
  const last = chart.legend!.__getKeyboardObjects().at(-1)!;
  chart.legend!.getEventManager()!.setFocus(last);
  chart.render();
  // The focused object itself is replaced by the redraw, so holding on to it would point at
  // something no longer drawn. The focus is found again by its id.
  expect(chart.legend!.getKeyboardFocus()).not.toBe(last);
  expect(chart.legend!.getKeyboardFocus()?.getId?.()).toBe(last.getId());
});

test('hidden categories are hidden once, in the legend of the application too', () => {
  // The first entry matches the category by its id, the second by its list of categories, and the
  // third not at all.
  const sections = [{ items: [{ id: 'a' }, { text: 'Limits', categories: ['a'] }, { id: 'b' }] }];
  const { chart } = draw({ legend: { sections }, yAxis: { referenceObjects: [{ id: 'a', value: 3 }] } });
  // The second call must not add the category again, and both give true. The list below would
  // otherwise hold 'a' twice, and showing it once would leave one behind.
  for (let i = 0; i < 2; i++) expect(setVisibility(chart, 'a', 'hidden')).toBe(true);
  expect(chart.Options.hiddenCategories).toEqual(['a']);
  const items = chart.Options.legend.sections![0].items!;
  expect(items.map(({ categoryVisibility }) => categoryVisibility === 'hidden')).toEqual([true, true, false]);
  // The reference object on the axis has the same id and is hidden along with the series, not only
  // its entry in the legend.
  expect(chart.Options.yAxis.referenceObjects![0]!.visibility).toBe('hidden');
  setVisibility(chart, 'a', 'visible');
  expect(chart.Options.hiddenCategories).toEqual([]);
});
