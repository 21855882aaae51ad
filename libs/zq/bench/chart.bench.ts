/** What charts cost beside the plainest SVG of the same data, and whether they pay only for what is to be seen. */
import { beforeEach, expect, it } from 'vitest';
import { Chart, type ChartOptions } from 'zqs/zqchart-toolkit';
import { Context } from 'zqs/zqlumo-toolkit';
import { takePointerAway } from '../test/page';
import { measureGrowth, measureLeak, measureRatio } from './measure';

const SVG_NS = 'http://www.w3.org/2000/svg';
const [WIDTH, HEIGHT] = [800, 400];
const START = Date.parse('2026-03-02T06:00:00Z');
const MINUTE = 60_000;

let context: Context;

beforeEach(async () => {
  // Under the pointer, charts draw more than can be seen.
  await takePointerAway();
  // Each test gets an element and a context of its own. Putting the element in place of all that
  // the body held also removes the chart of the test before.
  const element = document.createElement('div');
  element.style.cssText = `position: relative; width: ${WIDTH}px; height: ${HEIGHT}px`;
  document.body.replaceChildren(element);
  context = new Context(element);
});

/**
 * Depends on nothing but the index, so that runs can be compared: a wave between -50 and 50, with
 * a jag of 0 to 12 on top. For i = 1 that is about 1 + 2 = 3.
 */
const getValue = (i: number) => Math.sin(i / 50) * 50 + ((i * 7919) % 13);

function makeReadings(count: number): Partial<ChartOptions> {
  const items = Array.from({ length: count }, (_, i) => ({ x: START + i * MINUTE, y: getValue(i) }));
  return {
    type: 'line',
    timeAxisType: 'mixedFrequency',
    zoomAndScroll: 'live',
    series: [{ name: 'Press', items }],
  };
}

/**
 * Five series over 40 groups make 200 bars. The 60 lifts even the lowest value to 10 or more, so
 * that no bar is empty or negative.
 */
function makeBars(): Partial<ChartOptions> {
  const groups = Array.from({ length: 40 }, (_, i) => `${i}`);
  const series = ['a', 'b', 'c', 'd', 'e'].map((id) => ({
    id,
    items: groups.map((_, i) => 60 + getValue(i)),
  }));
  return { type: 'bar', groups, series };
}

/**
 * The chart joins the stage before it is rendered. It is returned so that a test can render it
 * again in place, without paying for a new chart.
 */
function draw(options: Partial<ChartOptions>): Chart {
  const chart = new Chart(context);
  context.getStage().addChild(chart);
  chart.render(options, WIDTH, HEIGHT);
  return chart;
}

/** A frame in which the user moves over the data, with 500 readings in view. */
function preparePan(count: number): () => void {
  const chart = draw(makeReadings(count));
  let first = 1000;
  return () => {
    // The view moves on by 7 minutes a frame, up to reading 2001, and then starts again at 1000.
    // It ends at reading 2501 at the latest, so even the line of 5000 fills it.
    first = first > 2000 ? 1000 : first + 7;
    const xMin = START + first * MINUTE;
    chart._setViewport({ xMin, xMax: xMin + 500 * MINUTE }, false);
  };
}

it('draws a line of 10,000 readings', async () => {
  const options = makeReadings(10_000);
  const chart = draw(options);
  const svg = context.getSvgDocument();
  const drawPlainly = () => {
    const path = document.createElementNS(SVG_NS, 'path');
    const points = Array.from({ length: 10_000 }, (_, i) => `${(i * WIDTH) / 10_000} ${200 - getValue(i)}`);
    path.setAttribute('d', `M${points.join('L')}`);
    svg.append(path);
    // Asking for the box makes the browser work out the geometry. Without this the path could be
    // gone again before it had cost anything.
    path.getBBox();
    path.remove();
  };
  const ratio = await measureRatio(
    '10,000 readings',
    () => chart.render(options, WIDTH, HEIGHT),
    drawPlainly,
  );
  expect(ratio).toBeLessThan(40);
});

it('draws 200 bars', async () => {
  const options = makeBars();
  const chart = draw(options);
  const svg = context.getSvgDocument();
  const drawPlainly = () => {
    const group = document.createElementNS(SVG_NS, 'g');
    for (let i = 0; i < 200; i++) {
      const bar = document.createElementNS(SVG_NS, 'path');
      // Bars are 3 wide and start 4 apart, so 200 of them fill the width of 800. SVG counts y
      // downwards: the bar for i = 1 runs from 400 up to about 197.
      bar.setAttribute('d', `M${i * 4} 400V${200 - getValue(i)}h3V400Z`);
      bar.setAttribute('fill', '#0a6aa1');
      group.append(bar);
    }
    svg.append(group);
    group.getBBox();
    group.remove();
  };
  const ratio = await measureRatio('200 bars', () => chart.render(options, WIDTH, HEIGHT), drawPlainly);
  expect(ratio).toBeLessThan(60);
});

it('moves over a long line as fast as over a short one', async () => {
  // 1 would be in proportion to all readings, 0.1 to those in view.
  expect(await measureGrowth('a frame of panning', [5000, 50_000], preparePan)).toBeLessThan(0.2);
});

it('keeps nothing of readings that have been replaced', async () => {
  const chart = draw(makeReadings(1000));
  // The options are made anew in each run, so memory that grows with the runs points to earlier
  // readings that are still held.
  const leak = await measureLeak(() => chart.render(makeReadings(1000), WIDTH, HEIGHT));
  expect(leak).toBeLessThan(30_000);
});
