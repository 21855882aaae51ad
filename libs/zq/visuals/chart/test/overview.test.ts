/*
 * Checks that the overview below a chart and the chart itself stay in step. Each test draws a real
 * chart of forty groups, ten of them in view, then sends events to the chart or the mouse to the
 * page. The overview has a background chart of its own, which holds all groups, and a sliding
 * window that stands for the part in view.
 */
import { expect, it, vi } from 'vitest';
import { EventFactory } from 'zqs/zqlumo-toolkit';
import { drawChart } from './draw-chart';

const groups = Array.from({ length: 40 }, (_, i) => `g${i}`);
const OPTIONS = {
  type: 'bar',
  groups,
  series: ['a', 'b'].map((id) => ({ id, items: groups.map((_, i) => 1 + (i % 5)) })),
  zoomAndScroll: 'live',
  overview: { rendered: 'on' },
  hideAndShowBehavior: 'withRescale',
  xAxis: { viewportMin: 0, viewportMax: 10 },
};

it('shows all of the data, and moves the chart with its window', async () => {
  const chart = drawChart(OPTIONS, 600, 400);
  const { overview } = chart;
  const background = overview!.getBackgroundChart()!;
  // Group 30 is outside the viewport of 0 to 10, so the chart has no object for it while the
  // background chart does.
  expect(chart.getObject(0, 30)).toBeNull();
  expect(background.getObject(0, 30)).not.toBeNull();
  const move = vi.spyOn(overview!, 'setViewportRange');
  chart.processEvent(EventFactory.newOverviewEvent('scrollEnd', 25, 35), overview);
  // The new viewport is not drawn at once, so the test has to wait for the object.
  await vi.waitFor(() => expect(chart.getObject(0, 30)).not.toBeNull());
  expect(move).toHaveBeenCalledWith(25, 35);
});

it('stays in the hand that moves its window, though new data leaves it less room', () => {
  const chart = drawChart(OPTIONS, 600, 400);
  const overview = chart.overview!;
  const { x, y, width, height } = overview.getSlidingWindow()!.getElem().getBoundingClientRect();
  const send = (type: string, dx: number) => {
    const place = { clientX: x + width / 2 + dx, clientY: y + height / 2 };
    // The drag starts on the window, but later events go to the document, since the pointer may
    // leave the window while the button is down.
    const target = type === 'mousedown' ? overview.getSlidingWindow()!.getElem() : document;
    target.dispatchEvent(new MouseEvent(type, { ...place, bubbles: true }));
  };
  send('mousedown', 0);
  send('mousemove', 20);
  const room = overview.Width;
  // Large values need wider axis labels, which narrows the overview in the middle of the drag.
  chart.render({ ...OPTIONS, series: [{ id: 'a', items: groups.map(() => 1_234_567) }] } as object);
  send('mousemove', 40);
  const [start, end] = overview.getShownPart();
  send('mouseup', 40);
  expect(overview.Width).toBeLessThan(room);
  // The window shows 10 of 40 groups, a quarter, and must keep that share when the width changes.
  // Letting go must not make it jump either.
  expect(end - start).toBeCloseTo(0.25, 1);
  expect(start).toBeGreaterThan(0.01);
  expect(overview.getShownPart()).toEqual([expect.closeTo(start, 3), expect.closeTo(end, 3)]);
});

it('hides what the legend hides', () => {
  const chart = drawChart(OPTIONS, 600, 400);
  chart.processEvent({ type: 'categoryHide', category: 'a' } as never, chart.legend);
  const series = chart
    .overview!.getBackgroundChart()!
    .getChartObjPeers()
    .map((peer) => peer.getSeries());
  // The set removes duplicates, as every remaining bar reports its series.
  expect(new Set(series)).toEqual(new Set(['b']));
});

it('lets nobody zoom with the edges of its window where the chart only scrolls', () => {
  const countHandles = (zoomAndScroll: string) => {
    const { overview } = drawChart({ ...OPTIONS, zoomAndScroll }, 600, 400);
    // The handles for resizing are recognised by their cursor.
    return overview!.getElem().querySelectorAll('[cursor="ew-resize"]').length;
  };
  expect(countHandles('live')).toBeGreaterThan(0);
  expect(countHandles('liveScrollOnly')).toBe(0);
});
