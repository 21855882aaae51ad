/** The next rows of a long stream, beside as many plain elements. */
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import 'zqs/zqstreamlist';
import { bind, whenReady } from '../test/page';
import { measureRatio } from './measure';

const makeRows = (count: number) =>
  Array.from({ length: count }, (_, id) => ({ id, name: `Incident ${id}` }));

it('adds rows far down', async () => {
  const main = await bind(
    `<zq-stream-list style="height: 400px" data="[[data]]"><template slot="itemTemplate" data-zq-as="item">
      <p><zq-bind-text value="[[item.data.name]]"></zq-bind-text></p></template></zq-stream-list>
    <div style="height: 400px; overflow: auto"></div>`,
    { data: new ArrayDataProvider(makeRows(50_000), { keyAttributes: 'id' }) },
  );
  // Matches come in the order of the document, so the list is first and the plain scroller second.
  // Leaving out elements with a role keeps styled parts of the list that have one from being taken
  // for the scroller.
  const [list, plain] = main.querySelectorAll<HTMLElement>('zq-stream-list, div[style]:not([role])');
  const getCount = () => list.querySelectorAll('[role="listitem"]').length;
  // Scrolls to the end and is done once there are more items than before. It looks every
  // millisecond, since a longer pause between looks would be counted as time of the list.
  const readOn = async () => {
    const count = getCount();
    list.scrollTop = list.scrollHeight;
    await expect.poll(getCount, { interval: 1 }).toBeGreaterThan(count);
    await whenReady();
  };
  const append = async () => {
    // Does the same by hand for 25 rows, with the item class of the list so that its styles apply
    // here too.
    for (const { name } of makeRows(25)) {
      const item = document.createElement('div');
      item.className = 'zq-stream-list-item';
      item.innerHTML = '<p></p>';
      item.firstElementChild!.textContent = name;
      plain.append(item);
    }
    plain.scrollTop = plain.scrollHeight;
    await new Promise(requestAnimationFrame);
    await whenReady();
  };
  // Both sides are filled to at least 5000 items before the timing, which takes the plain one 200
  // rounds. They go on growing while they are timed, and the 50,000 rows leave the list room for
  // that.
  while (getCount() < 5000) await readOn();
  while (plain.childElementCount < 5000) await append();
  expect(await measureRatio('The next 25 rows after 5000', readOn, append)).toBeLessThan(8);
});
