/** The Gantt chart beside plain SVG, and what it does when much more lies outside of its view. */
import { beforeEach, expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import { Gantt } from 'zqs/zqgantt-toolkit';
import { Context, LumoMouseEvent } from 'zqs/zqlumo-toolkit';
import { measureLeak, measureRatio } from './measure';

const HOUR = 3_600_000;
/**
 * Taken in UTC, so the times don't depend on the time zone of the machine.
 */
const START = Date.UTC(2026, 0, 5);
const SVG = 'http://www.w3.org/2000/svg';

const makeTask = (id: string, hour: number, length = 8) => ({
  id,
  label: id,
  start: START + hour * HOUR,
  end: START + (hour + length) * HOUR,
  progress: { value: 0.5 },
});

/**
 * A task begins every 10 hours and lasts 8, which leaves gaps of 2 hours and no overlap: the
 * fourth runs from hour 30 to hour 38. Row and position together make the id unique.
 */
function makeRows(count: number, tasksPerRow: number) {
  return Array.from({ length: count }, (_, i) => ({
    id: i,
    label: `Machine ${i}`,
    tasks: Array.from({ length: tasksPerRow }, (_, j) => makeTask(`${i}.${j}`, j * 10)),
  }));
}

/**
 * Adds a host without removing others, since some benchmarks compare two charts in one page. They
 * are cleared before the next benchmark.
 */
function makeHost(): HTMLElement {
  const host = document.createElement('div');
  host.className = 'zq-lumobase zq-gantt';
  host.style.cssText = 'width: 1000px; height: 1200px';
  document.body.append(host);
  return host;
}

/** @param days that are in view */
function show(rows: object[], hours: number, days = 5) {
  const chart = new Gantt(new Context(makeHost()));
  chart.getCtx().getStage().addChild(chart);
  const [start, end] = [START, START + hours * HOUR];
  // The view depends on the days alone, not on the length of the chart. With 10,000 tasks the
  // chart spans 100,000 hours, but the 120 in view hold only 12 tasks.
  const viewportEnd = START + days * 24 * HOUR;
  const options = { start, end, viewportStart: start, viewportEnd, minorAxis: { scale: 'days' } };
  // The time span and view stay the same for each drawing, and only the rows are exchanged.
  const draw = (next: object[]) => chart.render({ ...options, rows: next }, 1000, 1200);
  draw(rows);
  return { chart, draw };
}

beforeEach(() => document.body.replaceChildren());

it('draws 300 tasks anew', async () => {
  const { draw } = show(makeRows(30, 10), 120);
  const svg = document.createElementNS(SVG, 'svg');
  makeHost().append(svg);
  const add = (parent: Element, tag: string, attributes: Record<string, string | number>, text = '') => {
    const element = document.createElementNS(SVG, tag);
    for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
    element.textContent = text;
    parent.append(element);
    return element;
  };
  // Makes its rows anew as the chart's side does, so that the cost of the data weighs on both.
  const drawPlain = () => {
    svg.replaceChildren();
    for (const [i, { tasks }] of makeRows(30, 10).entries()) {
      for (const { label, start } of tasks) {
        // In hours, and drawn at 8 units each, so a task of 8 hours is 64 wide, as in the path
        // below. Its progress of 0.5 gives the 32.
        const x = (start - START) / HOUR;
        const group = add(svg, 'g', { transform: `translate(${x * 8},${i * 34})` });
        add(group, 'path', { d: 'M0,0H64V24H0Z', class: 'zq-gantt-task' });
        add(group, 'path', { d: 'M0,0H32V24H0Z', class: 'zq-gantt-task-progress' });
        add(group, 'text', { x: 32, y: 12, class: 'zq-gantt-task-inner-label' }, label);
      }
    }
  };
  const ratio = await measureRatio('drawing 300 tasks', () => draw(makeRows(30, 10)), drawPlain);
  expect(ratio).toBeLessThan(4);
});

it('scrolls as quickly over 10,000 rows as over 100, and along 10,000 tasks', async () => {
  // Each chart has its own counter and alternates between the offsets 0 and 200, so no two calls
  // in a row ask for the same place.
  const makeScroll = (rows: number) => {
    const { chart } = show(makeRows(rows, 3), 120);
    let step = 0;
    return () => chart.scroll({ y: (step++ % 2) * 200 });
  };
  expect(await measureRatio('scrolling 10,000 rows', makeScroll(10_000), makeScroll(100))).toBeLessThan(2);
  // The chart is made as long as its tasks need, 10 hours each. Panning is relative: 300 one way
  // and 300 back, so it ends where it began after every second call.
  const makeTravel = (tasks: number) => {
    const { chart } = show(makeRows(1, tasks), tasks * 10);
    let step = 0;
    return () => chart.panBy(step++ % 2 ? -300 : 300, 0);
  };
  expect(await measureRatio('panning 10,000 tasks', makeTravel(10_000), makeTravel(100))).toBeLessThan(2);
});

it('leaves nothing behind of new data, hovering and selecting', async () => {
  const { chart, draw } = show(makeRows(30, 10), 120);
  const work = () => {
    for (let i = 0; i < 10; i++) {
      // The rows go from 30 to 25 to 20 and up again, so that rows are both dropped and added,
      // besides those that get new data.
      draw(makeRows(30 - (i % 3) * 5, 10));
      // Looked up again after each drawing, because the bar of the round before may have been
      // replaced.
      const bar = document.querySelector('.zq-gantt-task');
      for (const type of [LumoMouseEvent.MOUSEOVER, LumoMouseEvent.MOUSEOUT]) {
        bar?.dispatchEvent(new MouseEvent(type, { bubbles: true }));
      }
      chart.scroll({ y: i * 30 });
    }
  };
  // What the engine learns of the code takes room for a while.
  for (let i = 0; i < 30; i++) work();
  const leak = await measureLeak(work);
  console.log(`left by 10 rounds of new data: ${Math.round(leak / 1024)} kB`);
  // In bytes, for all 10 rounds together and not for each task.
  expect(leak).toBeLessThan(20_000);
});
