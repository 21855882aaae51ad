/*
 * Builds charts from plain option objects and checks what comes out: settled options, drawn SVG,
 * values read at a point, and dispatched events. `makeChart` serves where the options or the
 * description suffice, and `drawChart` where a size and a drawing are needed. The gesture tests
 * also depend on timing: they feed pan events to a chart, wait for an animation frame, and then
 * compare the viewport and the recorded events. Spies therefore have to be in place before the
 * first event is processed.
 */
import { describe, expect, it, test, vi } from 'vitest';
import { type FiredEvent, PanZoomHandler } from 'zqs/zqlumo-toolkit';
import { FILTER_THRESHOLD_SCATTER_BUBBLE } from '../plot/plot-area';
import { drawChart } from './draw-chart';
import { makeChart } from './make-chart';

/**
 * Four items in four groups make positions easy to predict: the group indexes run from 0 to 3, and
 * a polar chart gives a quarter turn to each of them.
 */
const LINES = { type: 'line', series: [{ id: 'a', items: [1, 3, 2, 5] }], groups: ['q', 'r', 's', 't'] };
/**
 * Frame callbacks run in the order they were requested, so work a chart has already queued for the
 * frame is done when this promise resolves.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

describe('options', () => {
  it('fall back to the defaults, and stay when none are given', () => {
    const chart = makeChart({ selectionMode: 'single' });
    expect(chart.getSelectionHandler()?.getType()).toBe('single');
    const { Options: options } = chart;
    const handler = chart.getSelectionHandler();
    // With null the options object must remain the very same one, yet the selection handler is
    // built anew, so a handler fetched earlier must not be kept.
    chart.SetOptions(null);
    expect(chart.Options).toBe(options);
    expect(chart.getSelectionHandler()).not.toBe(handler);
    chart.SetOptions({ selectionMode: 'none' });
    expect(chart.isSelectionSupported()).toBe(false);
  });

  // Where both spellings are given, `hAlign` wins over `halign`. A subtitle without a side of its
  // own takes the title's, as in the first row, where `halign: 'end'` moves both.
  it.each([
    [{ halign: 'end' }, {}, ['end', 'end']],
    [{ halign: 'end', hAlign: 'start' }, {}, ['start', 'start']],
    [{ hAlign: 'end' }, { hAlign: 'start' }, ['end', 'start']],
    [{}, {}, ['start', 'start']],
  ])('place titles, also by their older names, and subtitles with them: %j, %j', (own, ofSubtitle, sides) => {
    const translations = { labelAndValue: '{0}: {1}' };
    const title = { text: 'Output', ...own };
    const subtitle = { text: 'Hall 1', ...ofSubtitle };
    const chart = drawChart({ ...LINES, translations, title, subtitle }, 400, 300);
    const texts = [...chart.getElem().querySelectorAll('text')];
    // The chart is 400 wide, so a left edge below 200 means the start side. The lookup needs the
    // exact text, so a shortened title would not be found and the test would fail.
    const getSide = (name: string) =>
      texts.find((text) => text.textContent === name)!.getBBox().x < 200 ? 'start' : 'end';
    expect(['Output', 'Hall 1'].map(getSide)).toEqual(sides);
  });

  it('leave out animations of more points than anybody could follow', () => {
    const make = (count: number) => {
      const items = Array.from({ length: count }, (_, i) => ({ x: i, y: i }));
      return makeChart({ type: 'scatter', animationOnDisplay: 'auto', series: [{ items }] }).Options;
    };
    // The threshold itself still counts as few enough; one point more switches the animation to
    // `none`.
    expect(make(FILTER_THRESHOLD_SCATTER_BUBBLE).animationOnDisplay).toBe('auto');
    expect(make(FILTER_THRESHOLD_SCATTER_BUBBLE + 1).animationOnDisplay).toBe('none');
  });

  // The subtitle is read out after a title but dropped without one, as the last row shows.
  // `labelAndValue` joins the component name and the title, giving "Chart: Output".
  test.each([
    [{}, 'Chart'],
    [{ title: { text: 'Output' }, footnote: { text: 'In pieces' } }, 'Chart: Output. In pieces'],
    [{ title: { text: 'Output' }, subtitle: { text: 'Hall 1' } }, 'Chart: Output. Hall 1'],
    [{ subtitle: { text: 'Hall 1' } }, 'Chart'],
  ])('%j describe the chart as "%s"', (titles, description) => {
    const translations = { componentName: 'Chart', labelAndValue: '{0}: {1}' };
    expect(makeChart({ ...titles, translations }).GetComponentDescription()).toBe(description);
  });
});

it.each(['bar', 'funnel', 'pyramid'])('draws a %s without faults where there is no room for it', (type) => {
  const translations = { labelAndValue: '{0}: {1}' };
  const chart = drawChart({ ...LINES, type, polar: 'on', title: { text: 'Output' }, translations }, 120, 34);
  // Just the beginning of "Output" is expected, because a width of 120 may leave the title
  // shortened.
  expect(chart.getElem().textContent).toContain('Out');
  expect(chart.getElem().outerHTML).not.toMatch(/NaN|(r|width|height)="-/);
});

describe('places and values', () => {
  it('are read clockwise from the top of a polar chart', () => {
    const chart = drawChart({ ...LINES, polar: 'on', legend: { rendered: 'off' } }, 400, 400);
    const { x, y, w, h } = chart.__getPlotAreaSpace()!;
    const [centerX, centerY] = [x + w / 2, y + h / 2];
    // Offsets are in pixels from the centre, and y grows downwards: (0, -50) is the top and gives
    // group 0, (50, 0) is the right and gives group 1.
    const readGroup = (dx: number, dy: number) => chart.getValsAt(centerX + dx, centerY + dy).x;
    expect([readGroup(0, -50), readGroup(50, 0), readGroup(0, 50), readGroup(-50, 0)]).toEqual([0, 1, 2, 3]);
  });

  it('are unknown before anything is drawn', () => {
    const chart = drawChart({ type: 'line', series: null }, 400, 300);
    expect(chart.getValsAt(10, 10)).toEqual({ x: null, y: null, y2: null });
  });
});

test.each([
  { type: 'bar', polar: 'on' },
  { type: 'line', polar: 'on' },
  { type: 'pie' },
  { type: 'funnel' },
  { type: 'pyramid' },
])('a chart without room draws nothing that is broken: %o', (options) => {
  const chart = drawChart({ ...LINES, ...options, styleDefaults: { threeDEffect: 'on' } }, 12, 12);
  expect(chart.getElem().outerHTML).not.toMatch(/NaN|Infinity| (r|width|height)="-/);
});

describe('a gesture', () => {
  // Takes a real event from a throwaway chart, so that its other fields are present, and replaces
  // the subtype and the distances. Both ends get the same `dx`, so the window shifts without
  // changing its width.
  const makePan = (subtype: string, dx: number) => ({
    ...new PanZoomHandler(drawChart(LINES, 10, 10), LINES as never, LINES as never, 1).zoomBy(1),
    subtype,
    dxMin: dx,
    dxMax: dx,
  });

  it('moves the chart once in a frame, by all its steps together', async () => {
    const chart = drawChart(
      { ...LINES, zoomAndScroll: 'live', xAxis: { viewportMin: 0, viewportMax: 1 } },
      600,
      300,
    );
    const events: FiredEvent[] = [];
    // The mock records the events in place of dispatching them.
    vi.spyOn(chart, 'dispatchEvent').mockImplementation((event) => events.push(event));
    const move = vi.spyOn(chart, '_setViewport');
    const { w } = chart.__getPlotAreaSpace()!;
    chart.processEvent(makePan('panStart', 0));
    chart.processEvent(makePan('panMove', w / 4));
    chart.processEvent(makePan('panMove', w / 4));
    await nextFrame();
    expect(move).toHaveBeenCalledOnce();
    // The window covers one group, so `w / 4` moves it by 0.25. Two steps add up to 0.5, which
    // shows that the second does not replace the first, although the viewport is set once.
    expect(chart.xAxis?.getLinearViewportMin()).toBeCloseTo(0.5, 2);
    // The list of peers is empty while the pan goes on and is filled again after `panEnd`.
    expect(chart.getChartObjPeers()).toEqual([]);
    chart.processEvent(makePan('panEnd', 0));
    await nextFrame();
    expect(chart.getChartObjPeers().length).toBeGreaterThan(0);
    // The array must match in length too: two moves yield one incomplete event, and the end of the
    // gesture yields the complete one.
    expect(events).toMatchObject([
      { type: 'viewportChange', complete: false, endGroup: 'r' },
      { type: 'viewportChange', complete: true },
    ]);
  });

  it('is forgotten when other data comes before the next frame', async () => {
    const chart = drawChart({ ...LINES, zoomAndScroll: 'live' }, 600, 300);
    const move = vi.spyOn(chart, '_setViewport');
    chart.processEvent(makePan('zoom', 20));
    // Nothing is awaited between the zoom and this render, so the gesture is still waiting for its
    // frame when the data it referred to is replaced.
    chart.render({ type: 'line', series: null }, 600, 300);
    await nextFrame();
    expect(move).not.toHaveBeenCalled();
  });
});
