/*
 * Measures what a Timeline costs to draw beside plain SVG shapes, how panning costs grow with the
 * number of items, and what stays behind when its data is replaced. The tests get their timelines
 * from makeTimeline, which has rendered once before it returns, and hand a repeatable step to a
 * measuring helper whose result must stay under a limit. The body is emptied after each test.
 */
import { afterEach, expect, it } from 'vitest';
import { makeContext } from '../visuals/engines/test/hands';
import { Timeline, type TimelineOptions } from '../visuals/timeline/zqtimeline-toolkit';
import { measureGrowth, measureLeak, measureRatio } from './measure';

const DAY = 86_400_000;
const START = Date.UTC(2026, 0, 1);
const SVG = 'http://www.w3.org/2000/svg';

afterEach(() => document.body.replaceChildren());

const makeItems = (count: number) =>
  Array.from({ length: count }, (_, id) => {
    // Starts are spread evenly over 360 days: 300 items lie 1.2 days apart, so item 298 starts at
    // day 357.6 and ends at day 358.6, still inside the range of 365 days.
    const start = START + (id * 360 * DAY) / count;
    return { id, title: `Incident ${id}`, start, end: id % 2 === 0 ? start + DAY : undefined };
  });

function makeTimeline(count: number, options: Partial<TimelineOptions> = {}) {
  const timeline = new Timeline(makeContext());
  timeline.getCtx().getStage().addChild(timeline);
  const range = { start: START, end: START + 365 * DAY, minorAxis: { scale: 'days' } };
  const all = { ...range, series: [{ items: makeItems(count) }], ...options };
  // Changes hold for one call only, because they are spread into a new object and `all` stays as
  // it was.
  const render = (changes: Partial<TimelineOptions> = {}) =>
    timeline.render({ ...all, ...changes }, 400, 300);
  render();
  return { timeline, render };
}

function drawPlainly(count: number): void {
  const svg = document.createElementNS(SVG, 'svg');
  for (let i = 0; i < count; i++) {
    for (const [name, text] of [['rect'], ['rect'], ['line'], ['text', `Incident ${i}`]]) {
      const shape = document.createElementNS(SVG, name);
      for (const attribute of ['x', 'y', 'width', 'height']) shape.setAttribute(attribute, String(i));
      shape.textContent = text ?? '';
      svg.append(shape);
    }
  }
  document.body.append(svg);
  svg.remove();
}

it('draws 300 items all in view', async () => {
  const { render } = makeTimeline(300);
  const view = { viewportStart: START, viewportEnd: START + 365 * DAY };
  const draw = () => {
    // The second render passes the same series array every time, so the empty one in between is
    // what makes the items new again.
    render({ ...view, series: [] });
    render(view);
  };
  expect(await measureRatio('300 items', draw, () => drawPlainly(300))).toBeLessThan(20);
});

it('pays for what is in view when it scrolls', async () => {
  const scroll = (count: number) => {
    const { timeline } = makeTimeline(count);
    // A whole view each time, so that all of it is new.
    let step = 400;
    // A pan that leaves the start where it was has met the end of the range, so the next call goes
    // the other way.
    return () => {
      const before = timeline.getViewportStartTime();
      timeline.panBy(step);
      if (timeline.getViewportStartTime() === before) step = -step;
    };
  };
  expect(await measureGrowth('the next view', [300, 3000], scroll)).toBeLessThan(1.5);
});

it('leaves nothing of old data', async () => {
  const { render } = makeTimeline(300);
  let round = 0;
  const renew = () => {
    round += 1;
    // The round becomes part of each id, such as "2.17", so no item shares an id with one from an
    // earlier round.
    render({ series: [{ items: makeItems(300).map((item) => ({ ...item, id: `${round}.${item.id}` })) }] });
  };
  expect(await measureLeak(renew)).toBeLessThan(20_000);
});
