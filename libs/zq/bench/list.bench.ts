/** A list of rows, beside the same markup that the binding library stamps, and far down in a very long list. */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import 'zqs/zqnavigationlist';
import { whenReady } from '../test/page';
import { measureGrowth, measureRatio } from './measure';

/**
 * The id is also the index of the row, so it serves both as the key for the provider and as the
 * position to scroll to. makeRows(3) gives the ids 0, 1 and 2, and makeRows(0) gives no rows.
 */
const makeRows = (count: number) => Array.from({ length: count }, (_, id) => ({ id, name: `Press ${id}` }));

/**
 * Puts the markup into the page before it is bound, so that the elements have a layout while the
 * bindings run. Each call adds a main of its own and leaves it there. Work that runs many times
 * must therefore take out what it gets back, or later runs would share the page with all the
 * earlier ones.
 */
async function show(markup: string, viewModel: object): Promise<HTMLElement> {
  const main = document.createElement('main');
  main.innerHTML = markup;
  document.body.append(main);
  ko.applyBindings(viewModel, main);
  await whenReady();
  return main;
}

const LIST = `<zq-list-view style="height: 400px" data="[[data]]"><template slot="itemTemplate" data-zq-as="item">
  <p><zq-bind-text value="[[item.data.name]]"></zq-bind-text></p></template></zq-list-view>`;
const PLAIN = `<div style="height: 400px; overflow: auto"><ul data-bind="foreach: data">
  <li><p data-bind="text: name"></p></li></ul></div>`;

const toProvider = (rows: object[]) => new ArrayDataProvider(rows, { keyAttributes: 'id' });

it('shows the first rows', async () => {
  const rows = makeRows(25);
  // Gives work that shows and takes away one list. The data comes from a function, so that every
  // run of the component makes its own provider while the array of rows stays the same.
  const create = (markup: string, data: () => unknown) => async () => {
    // removeNode drops the bindings along with the element. Merely removing the element would
    // leave what the bindings subscribed to.
    ko.removeNode(await show(markup, { data: data() }));
  };
  const ratio = await measureRatio(
    'Showing 25 rows',
    create(LIST, () => toProvider(rows)),
    create(PLAIN, () => rows),
  );
  // The list takes 8 times the processor's time. Plain code is done within a millisecond, though, so whatever else the
  // machine does moves the ratio between 3 and 16.
  expect(ratio).toBeLessThan(25);
});

it('scrolls as fast far down as at the top', async () => {
  // Building the list and scrolling it to its start happens here, outside the timed step. The loop
  // counts 25 rows to a step, so a start of 5000 takes 200 steps and a start of 0 takes none.
  const prepare = async (start: number) => {
    const main = await show(LIST, { data: toProvider(makeRows(20_000)) });
    const list = main.querySelector<HTMLElement>('zq-list-view')!;
    const step = async () => {
      // The browser cuts this down to the lowest position there is. The height is read anew each
      // time, because it grows as rows are added.
      list.scrollTop = list.scrollHeight;
      // Scroll events are sent with the next frame, so waiting before that would end the step
      // before the list has heard of the scrolling.
      await new Promise(requestAnimationFrame);
      await whenReady();
    };
    for (let rows = 0; rows < start; rows += 25) await step();
    return step;
  };
  // measureGrowth takes a function that gives its work at once, while making a list needs waiting.
  // Both lists are therefore made beforehand and the callback only picks one. The limit of 0.3
  // times the size ratio of 10 lets the lower list take less than three times as long.
  const [top, bottom] = [await prepare(0), await prepare(5000)];
  // The sizes only name the two lists here, so a growth of 1 would be ten times the time.
  expect(
    await measureGrowth('Scrolling by a block', [1, 10], (size) => (size === 1 ? top : bottom)),
  ).toBeLessThan(0.3);
});

it('takes in thousands of rows at a cost in proportion to them', async () => {
  const add = (count: number) => async () => {
    const rows = ko.observableArray<object>(makeRows(5));
    // The provider gets the observable itself and not its present array, so that the write further
    // down reaches a list that is already shown.
    const main = await show(LIST, { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }) });
    // Replaces the five rows in one write. Their ids 0 to 4 occur again among the new rows, so
    // those keys stay while the others are new.
    rows(makeRows(count));
    await whenReady();
    ko.removeNode(main);
  };
  expect(await measureGrowth('Adding rows', [1000, 10_000], add)).toBeLessThan(2);
});

/** What a list costs that only ever has the rows that can be seen. */
async function showPlainWindow(rows: { name: string }[], first: number): Promise<void> {
  const [scroller, content] = [document.createElement('div'), document.createElement('ul')];
  scroller.style.cssText = 'height: 400px; overflow: auto';
  // Every row counts as 40 pixels. For row 90,000 of 100,000 the padding is 3,600,000 pixels
  // within a height of 4,000,000, and border-box keeps the padding inside that height. The 30 rows
  // made take 1200 pixels at that height, three times what the scroller shows.
  content.style.cssText = `height: ${rows.length * 40}px; padding-top: ${first * 40}px; box-sizing: border-box`;
  for (const { name } of rows.slice(first, first + 30)) {
    const item = document.createElement('li');
    item.textContent = name;
    content.append(item);
  }
  scroller.append(content);
  document.body.append(scroller);
  // This has to come after the scroller is in the page, since an element without a layout cannot
  // be scrolled and would stay at 0.
  scroller.scrollTop = first * 40;
  await new Promise(requestAnimationFrame);
  scroller.remove();
}

it('goes far down in very many rows', async () => {
  const rows = makeRows(100_000);
  const main = await show(LIST, { data: toProvider([]) });
  const list = main.querySelector('zq-list-view')!;
  const go = async () => {
    // The list is kept from run to run and gets a new provider each time. The data goes first,
    // because the list starts out empty and has no row 90,000 to go to until then.
    list.data = toProvider(rows);
    list.scrollPosition = { index: 90_000 };
    await whenReady();
  };
  const ratio = await measureRatio('Going to row 90,000', go, () => showPlainWindow(rows, 90_000));
  // Checked once after the timing, so that it adds nothing to the samples. It shows that the last
  // run really arrived.
  expect(list.scrollPosition?.index).toBe(90_000);
  expect(ratio).toBeLessThan(20);
});

it('goes to a card far down', async () => {
  const go = (count: number) => async () => {
    const main = await show(LIST, { data: toProvider(makeRows(count)) });
    const list = main.querySelector('zq-list-view')!;
    list.display = 'card';
    list.scrollPosition = { index: count - 10 };
    await whenReady();
    // Expects a card for every row, not just for those in sight, so the work is bound to grow with
    // the count. The growth below 2 lets six times the cards take less than twelve times as long.
    expect(list.querySelectorAll('.zq-listview-card')).toHaveLength(count);
    ko.removeNode(main);
  };
  expect(await measureGrowth('Going to the last card', [1000, 6000], go)).toBeLessThan(2);
});

it('closes a branch of many items', async () => {
  // The ids become texts such as item 0, which keeps them apart from the key of the branch. The
  // spread comes first so that the new id wins.
  const children = makeRows(1000).map((row) => ({ ...row, id: `item ${row.id}` }));
  const data = new ArrayTreeDataProvider([{ id: 'branch', children }], { keyAttributes: 'id' });
  const main = await show(LIST, { data });
  const list = main.querySelector('zq-list-view')!;
  list.drillMode = 'collapsible';
  const toggle = async () => {
    // One run opens the branch and closes it again, so each run starts from a closed branch.
    // Waiting within the loop keeps the two changes from falling into one update.
    for (const keys of [['branch'], []]) {
      list.expanded = new KeySetImpl(keys);
      await whenReady();
    }
  };
  const stamp = async () => ko.removeNode(await show(PLAIN, { data: children }));
  expect(await measureRatio('Opening and closing 1000 items', toggle, stamp)).toBeLessThan(5);
});

it('shows open groups at a cost in proportion to them', async () => {
  // Twenty items to a group, so the two sizes measured below stand for 200 and 2000 items.
  const items = '<li>Press</li>'.repeat(20);
  const showGroups = (count: number) => async () => {
    const groups = `<li><p>Hall</p><ul>${items}</ul></li>`.repeat(count);
    ko.removeNode(await show(`<zq-navigation-list>${groups}</zq-navigation-list>`, {}));
  };
  expect(await measureGrowth('Showing open groups', [10, 100], showGroups)).toBeLessThan(2);
});

it('takes in rows that change', async () => {
  const change = async (markup: string, toData: (rows: ko.ObservableArray<object>) => unknown) => {
    const rows = ko.observableArray<object>(makeRows(25));
    await show(markup, { data: toData(rows) });
    let count = 0;
    return async () => {
      count++;
      // Each run makes new objects with the same ids and a name not used before: the first run
      // calls all 25 rows Press 1, the second Press 2. The keys stay while every text changes, so
      // no run finds nothing to do.
      rows(makeRows(25).map(({ id }) => ({ id, name: `Press ${count}` })));
      await whenReady();
    };
  };
  // Hands on the observable as it is, so that the foreach binding follows later writes.
  const toRows = (rows: ko.ObservableArray<object>) => rows;
  const works = [await change(LIST, (rows) => new ArrayDataProvider(rows, { keyAttributes: 'id' }))];
  works.push(await change(PLAIN, toRows));
  expect(await measureRatio('25 changed rows', works[0], works[1])).toBeLessThan(5);
});
