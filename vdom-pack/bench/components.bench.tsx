// biome-ignore-all lint/a11y: the plain markup is that of the components
/** What components of the pack cost beside the same markup from the virtual-DOM library alone. */
import { type ComponentChildren, render } from 'preact';
import { expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import { measureGrowth, measureLeak, measureRatio } from '../../libs/zq/bench/measure';
import { Button } from '../buttons/button';
import type { DataState } from '../lists/data-state';
import { List } from '../lists/list';
import type { ListItemContext } from '../lists/list-row';

/**
 * Both sides of the first comparison use it, so their rows have the same content. The plain side
 * has no list context and passes the data alone.
 */
const renderItem = ({ data }: Pick<ListItemContext<number, string>, 'data'>) => <p>{data}</p>;

/**
 * All rows are there from the start: the offset is 0 and the total is the length of the data.
 * makeRows(25) has the keys 0 to 24.
 */
function makeRows(count: number): DataState<number, string> {
  const data = Array.from({ length: count }, (_, key) => ({ data: `Press ${key}`, metadata: { key } }));
  return { offset: 0, data, totalSize: count };
}

/**
 * The host stays in the page, and whoever calls this has to remove it if it is to go.
 */
function show(content: ComponentChildren): HTMLElement {
  const host = document.createElement('div');
  host.style.cssText = 'height: 400px; overflow: auto';
  document.body.append(host);
  render(content, host);
  return host;
}

function showBriefly(content: ComponentChildren): void {
  const host = show(content);
  // The layout belongs to it.
  void host.scrollHeight;
  // Rendering nothing unmounts the components, so that their cleanup runs. Removing the host alone
  // would not do that.
  render(null, host);
  host.remove();
}

it('shows the first rows', async () => {
  const rows = makeRows(25);
  const ratio = await measureRatio(
    'Showing 25 rows',
    () => showBriefly(<List data={rows}>{renderItem}</List>),
    () =>
      showBriefly(
        <div role="grid">
          {rows.data.map(({ data, metadata }) => (
            <div key={metadata.key} role="row">
              <div role="gridcell">{renderItem({ data })}</div>
            </div>
          ))}
        </div>,
      ),
  );
  expect(ratio).toBeLessThan(8);
});

it('scrolls through a hundred times as many rows in the same time, wherever that is', async () => {
  // Builds and places the list once, and returns the single step that is measured.
  const prepare = (count: number) => {
    const host = show(<List data={makeRows(count)}>{renderItem}</List>);
    const list = host.querySelector<HTMLElement>('[role="grid"]')!;
    list.scrollTop = list.scrollHeight * 0.9;
    let direction = 1;
    return async () => {
      // Keeps the steps between the middle and the end of the list. With a height of 20,000 pixels
      // it turns back beyond 19,200 and goes down again above 10,000, by 120 pixels a step.
      if (list.scrollTop + 800 > list.scrollHeight) direction = -1;
      if (list.scrollTop < list.scrollHeight / 2) direction = 1;
      list.scrollTop += 120 * direction;
      // Browsers tell once a frame, and the frames would be all that is measured.
      list.dispatchEvent(new Event('scroll'));
      // Preact renders in a microtask after a change of state. Waiting for one puts that work
      // inside the step, and reading the height then makes the browser lay out the result.
      await Promise.resolve();
      void list.scrollHeight;
    };
  };
  expect(await measureGrowth('Scrolling', [1000, 100_000], prepare)).toBeLessThan(0.03);
  const step = prepare(100_000);
  const leak = await measureLeak(async () => {
    for (let i = 0; i < 50; i++) await step();
  });
  console.log(`50 steps leave ${Math.round(leak / 1024)} kB behind`);
  // The limit is in bytes, about 98 kB for the 50 steps together, or 2,000 bytes a step.
  expect(leak).toBeLessThan(100_000);
});

it('shows buttons', async () => {
  const numbers = Array.from({ length: 200 }, (_, i) => i);
  // One handler for all buttons on both sides, made outside what is measured.
  const press = () => {};
  const ratio = await measureRatio(
    'Showing 200 buttons',
    () =>
      showBriefly(
        numbers.map((i) => (
          <Button key={i} onAction={press}>
            Press {i}
          </Button>
        )),
      ),
    () =>
      showBriefly(
        numbers.map((i) => (
          <button key={i} type="button" class="zq-button" onClick={press}>
            Press {i}
          </button>
        )),
      ),
  );
  expect(ratio).toBeLessThan(5);
});
