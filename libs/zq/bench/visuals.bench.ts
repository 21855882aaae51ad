/** What elements add to the work of their components, on a page whose visualizations change all at once. */
import { beforeEach, expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import { Components } from 'zqs/zqcomponentcore';
import { bind } from '../test/page';
import type { Bars, ZqTestBars } from '../visuals/base/test/machine-bars';
import '../visuals/base/test/machine-bars';
import { measureRatio } from './measure';

const COUNT = 100;

// The style element lives in the body, so replacing the children removes the last test's elements
// and styles together. Its 40 by 20 pixels match the size that the first test passes to `render`.
beforeEach(() => {
  const style = document.createElement('style');
  style.textContent = 'zq-test-bars { width: 40px; height: 20px; float: left }';
  document.body.replaceChildren(style);
});

/**
 * The ids stay M0 to M19 while the array and the loads are new on each call, so every update
 * brings a real change.
 */
const makeBars = () => Array.from({ length: 20 }, (_, i) => ({ id: `M${i}`, load: Math.random() * 20 }));

async function show(attribute = '') {
  const main = await bind(`<div ${attribute}>${'<zq-test-bars></zq-test-bars>'.repeat(COUNT)}</div>`);
  const elements = [...main.querySelectorAll('zq-test-bars')];
  // All elements get their data before any is awaited, and the promise resolves when the last one
  // is ready.
  const update = () => {
    for (const element of elements) element.bars = makeBars();
    return Promise.all(elements.map((element) => element.whenReady()));
  };
  return { elements, update };
}

it('draws 100 elements that have all changed', async () => {
  const { elements, update } = await show();
  const components = elements.map((element) => {
    // Called with 'instance', the widget constructor gives the widget object itself, whose
    // component can then be rendered without going through the element.
    const widget = Components.__GetWidgetConstructor(element, 'zqTestBars')?.('instance') as ZqTestBars;
    return widget._component as Bars;
  });
  const draw = () => {
    for (const component of components) component.render({ bars: makeBars() }, 40, 20);
  };
  expect(await measureRatio('changing 100 visualizations', update, draw)).toBeLessThan(4);
});

it('does next to nothing for those that nobody sees', async () => {
  const { update: updateHidden } = await show('hidden');
  // The visible page is the baseline here, given the same kind of update as the hidden one.
  const { update } = await show();
  expect(await measureRatio('changing 100 hidden visualizations', updateHidden, update)).toBeLessThan(0.3);
});
