/** A wall of gauges that all get another value each second. */
import ko from 'knockout';
import { beforeEach, expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import 'zqs/zqgauge';
import { bind, whenReady } from '../test/page';
import { measureRatio } from './measure';

const COUNT = 100;
const METER = `<zq-status-meter-gauge value="[[value]]" thresholds="[[thresholds]]" label.text="Load" readonly
  style="width: 110px; float: left"></zq-status-meter-gauge>`;

// What a benchmark leaves would push the next gauges out of the window.
beforeEach(() => document.body.replaceChildren());

/**
 * The attribute goes on the element around the gauges, so 'hidden' takes all 100 out of the layout
 * at once.
 */
async function show(attribute = '') {
  // One observable feeds all the gauges, so a single write changes every one of them.
  const value = ko.observable(0);
  const thresholds = [{ max: 30 }, { max: 60 }, {}];
  const main = await bind(`<div ${attribute}>${METER.repeat(COUNT)}</div>`, { value, thresholds });
  const update = () => {
    // As 7 and 100 have no common factor, the value differs from the last each time and takes all
    // 100 numbers before it repeats: 91, 98, 5. The promise lets the measurement wait for the
    // drawing.
    value((value() + 7) % 100);
    return whenReady();
  };
  return { main, update };
}

it('draws 100 gauges in a few times what the page takes for their markup', async () => {
  const { main, update } = await show();
  const drawings = [...main.querySelectorAll('svg')].map((svg) => svg.outerHTML).join('');
  const copy = document.createElement('div');
  document.body.append(copy);
  const write = () => {
    // Parses the finished markup, has it laid out, and empties the copy again, so that drawings
    // don't pile up between runs.
    copy.innerHTML = drawings;
    copy.getBoundingClientRect();
    copy.replaceChildren();
  };
  expect(await measureRatio('changing 100 gauges', update, write)).toBeLessThan(10);
});

it('does next to nothing for those that nobody sees', async () => {
  // Both walls are in the same page, but each has its own observable, so updating one leaves the
  // other alone.
  const { update: updateHidden } = await show('hidden');
  const { update } = await show();
  expect(await measureRatio('changing 100 hidden gauges', updateHidden, update)).toBeLessThan(0.3);
});
