/*
 * Checks when a chart has a data cursor, which item the cursor picks, and how it follows the
 * pointer or the application. The matching tests feed plain regions through the two search steps,
 * the second working on what the first returns. The others draw a real chart and drive its handler
 * with stage points, then read the tooltip, the spied option changes and the handler's own state.
 * Each test draws its own chart, so no cursor position passes from one to the next.
 */
import { describe, expect, it, test, vi } from 'vitest';
import { Agent, Point, Rectangle, type SimpleMarker } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import {
  type CursorMatch,
  getClosestMatchesFirstDirection,
  getClosestMatchSecondDirection,
} from '../interaction/cursor-matching';
import { LumoChartDataCursor } from '../interaction/data-cursor';
import { isDataCursorEnabled } from '../interaction/tooltips';
import { drawChart } from './draw-chart';
import { type GivenOptions, makeChart } from './make-chart';

// With 'auto' the input device decides for a line chart, but a bar chart has to be set to 'on',
// and a pie has no cursor even then. The mouse is checked first because the spy makes the device a
// touch device from there on.
test.each([
  ['line', 'auto', false, true],
  ['bar', 'auto', false, false],
  ['bar', 'on', true, true],
  ['pie', 'on', false, false],
])('a %s chart with "%s" has a cursor: %s, and for fingers: %s', (type, dataCursor, byMouse, byTouch) => {
  const chart = makeChart({ type, dataCursor });
  expect(isDataCursorEnabled(chart)).toBe(byMouse);
  vi.spyOn(Agent, 'isTouchDevice').mockReturnValue(true);
  expect(isDataCursorEnabled(chart)).toBe(byTouch);
});

describe('the item that the cursor is at', () => {
  // The given point is the centre of a 10 by 10 region, so distances in the cases below can be
  // read straight from the coordinates.
  const place = (name: string, x: number, y: number): CursorMatch => ({
    matchRegion: new Rectangle(x - 5, y - 5, 10, 10),
    logicalObject: { getId: () => name },
  });
  // Runs both steps and returns the names that each leaves. The filter belongs to the first step
  // alone, and a missing match joins to an empty string.
  const find = (matches: CursorMatch[], x: number, y: number, accepts = (_name: unknown) => true) => {
    const closest = getClosestMatchesFirstDirection(matches, false, x, y, (object) =>
      accepts(object.getId?.()),
    );
    return [closest, [getClosestMatchSecondDirection(closest, false, x, y)]].map((found) =>
      found.map((match) => match?.logicalObject.getId?.()).join(),
    );
  };
  const matches = [
    place('far', 80, 10),
    place('low', 30.4, 90),
    place('high', 29.8, 20),
    place('top', 30, 20),
  ];

  it('is the nearest of the closest group, and of equal ones the one on top', () => {
    // Centres at 30.4, 29.8 and 30 count as equally near to x 30, so fractions of a pixel don't
    // split the group. Then y decides: 'low' is 10 away from 80, the others 60.
    expect(find(matches, 30, 80)).toEqual(['low,high,top', 'low']);
    // Here 'high' and 'top' are both 5 away in y, and the later one in the list wins.
    expect(find(matches, 30, 25)).toEqual(['low,high,top', 'top']);
    // The first direction takes precedence: 'far' is 1 away in x and wins, although it is 80 away
    // in y, where 'low' would fit exactly.
    expect(find(matches, 79, 90)).toEqual(['far', 'far']);
  });

  it('is none that is dimmed', () => {
    // The filter must work before the nearest group is formed. Applied afterwards, it would empty
    // the group around x 30 instead of leading on to 'far'.
    expect(find(matches, 30, 25, (name) => name === 'far')).toEqual(['far', 'far']);
    expect(find(matches, 30, 25, () => false)).toEqual(['', '']);
  });
});

describe('the cursor', () => {
  const LINES = {
    type: 'line',
    dataCursor: 'on',
    groups: ['q', 'r', 's'],
    series: [
      { id: 'a', items: [1, 2, 3] },
      { id: 'b', items: [3, 2, 9], color: '#ff0000' },
    ],
  };
  const draw = (options: GivenOptions = {}) => {
    const chart = drawChart({ ...LINES, ...options }, 500, 400);
    // The spy is set after drawing, so it records just what the cursor does later; the real method
    // still runs.
    const report = vi.spyOn(chart, 'changeOption');
    return { chart, report, handler: chart.EventManager!.getDataCursorHandler()! };
  };
  /** Where an item is on the stage. */
  const locate = (chart: Chart, series: number, group: number) => {
    // Data positions are relative to the plot area while the handler takes stage points, hence the
    // added origin.
    const { x, y } = chart.getObject(series, group)!.getDataPosition()!;
    const space = chart.__getPlotAreaSpace()!;
    return new Point(space.x + x, space.y + y);
  };
  const getTip = (chart: Chart) => {
    const tip = chart.getCtx().getTooltipManager(LumoChartDataCursor.TOOLTIP_ID).getTooltipElem();
    return tip.style.visibility === 'visible' ? tip.textContent : null;
  };

  it.each([
    ['smooth', 7],
    ['snap', 0],
  ])('describes the item and tells where it is (%s)', (dataCursorBehavior, offset) => {
    const { chart, report, handler } = draw({ dataCursorBehavior });
    const { x, y } = locate(chart, 1, 2);
    // The pointer is 7 pixels left of and 3 below the item with value 9, near enough to pick it
    // but distinct from its position.
    expect(handler.processMove(new Point(x - 7, y + 3))).toBe(true);
    expect(getTip(chart)).toContain('9');
    // A smooth cursor reports the pointer itself, x - 7 and y + 3. With snap the offset is 0, so
    // `offset && 3` is 0 too and the item's own position is expected.
    expect(report).toHaveBeenCalledWith('dataCursorPosition', chart.getValsAt(x - offset, y + (offset && 3)));
  });

  it('ends beyond the plot area, and for an application that knows it without a word', () => {
    const { chart, report, handler } = draw();
    const space = chart.__getPlotAreaSpace()!;
    // Moves by the application show and hide the cursor without reporting back, as it already
    // knows the position; moves of the pointer do report.
    chart.positionDataCursor({ x: 1, y: 2 });
    expect(handler.isDataCursorShown()).toBe(true);
    chart.positionDataCursor(null);
    expect(handler.isDataCursorShown()).toBe(false);
    expect(report).not.toHaveBeenCalled();
    handler.processMove(new Point(space.x + 20, space.y + 20));
    // One pixel left of the plot area is enough to end the cursor. The move before it is needed so
    // that there is a cursor to end and a null to report.
    expect(handler.processMove(new Point(space.x - 1, space.y + 20))).toBe(false);
    expect(report).toHaveBeenLastCalledWith('dataCursorPosition', null);
    expect(getTip(chart)).toBeNull();
  });

  it('ends when all that browsers tell is that the pointer has left the chart', () => {
    const { chart, handler } = draw();
    handler.processMove(locate(chart, 0, 1));
    chart.getElem().dispatchEvent(new MouseEvent('mouseleave', { clientX: -9, clientY: -9 }));
    expect(handler.isDataCursorShown()).toBe(false);
  });

  it('stays where the application wants it when a series is hidden', () => {
    const { chart, handler } = draw({
      dataCursorPosition: { x: 1, y: 2 },
      hideAndShowBehavior: 'withRescale',
    });
    // Hiding series 'b' rescales the chart. The missing object of that series proves that the
    // event took effect before the cursor is checked.
    const event = { type: 'categoryHide', category: 'b', hiddenCategories: ['b'] };
    chart.processEvent(event as never, chart.legend);
    expect(chart.getObject(1, 0)).toBeNull();
    expect(handler.isDataCursorShown()).toBe(true);
  });

  it('stays where the application has moved it when the chart is drawn anew', () => {
    const { chart } = draw({ dataCursorPosition: { x: 0, y: 2 } });
    // The handler is fetched on each call, so the answer comes from the one that the chart has
    // after rendering.
    const isShown = () => chart.EventManager!.getDataCursorHandler()!.isDataCursorShown();
    chart.positionDataCursor({ x: 2, y: 2 });
    // Rendering without new options must keep the moved position, x 2, and not go back to the x 0
    // that the chart was first given. The same holds for null, which must not bring the cursor
    // back.
    chart.render(null, 400, 300);
    expect([isShown(), chart.Options.dataCursorPosition]).toEqual([true, { x: 2, y: 2 }]);
    chart.positionDataCursor(null);
    chart.render();
    expect(isShown()).toBe(false);
  });

  it('leaves out its marker where the chart wants none', () => {
    const countMarkers = (options: GivenOptions) => {
      const { chart } = draw(options);
      return chart._dataCursor!.getElem().querySelectorAll('circle').length;
    };
    expect(countMarkers({})).toBe(3);
    expect(countMarkers({ styleDefaults: { dataCursor: { markerDisplayed: 'off' } } })).toBe(0);
  });

  it('looks at no item again while the pointer moves', () => {
    const { chart, handler } = draw();
    const { x, y } = locate(chart, 0, 1);
    // The first move may still gather what it needs; the spy comes after it, so measuring a marker
    // on any of the 20 later moves fails the test.
    handler.processMove(new Point(x, y));
    const measure = vi.spyOn(chart._currentMarkers[0][0] as SimpleMarker, 'getDimensions');
    for (let i = 0; i < 20; i++) handler.processMove(new Point(x - i, y));
    expect(measure).not.toHaveBeenCalled();
  });
});
