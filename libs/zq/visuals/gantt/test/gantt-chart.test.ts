/*
 * Drives the chart in a browser, mostly through its element, the way a page and its users would.
 * The observables below are bound to the element in both directions: tests write to them as the
 * page does, and read from them what the chart reports. Most tests call show(), act by events or
 * new data, wait with whenReady() until the chart has caught up, and then look at elements,
 * observables or the collected events. The last two groups build a Gantt on a bare context, where
 * they render it themselves and control animation and theme.
 */
import ko from 'knockout';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { DataProviderMutationEvent } from 'zqs/zqdataprovider';
import 'zqs/zqbindings';
import { Components } from 'zqs/zqcomponentcore';
import 'zqs/zqgantt';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import { Agent } from 'zqs/zqlumo-toolkit';
import { bind, whenReady } from '../../../test/page';
import { makeContext } from '../../engines/test/hands';
import type { ZqGantt } from '../element/gantt-widget';
import { Gantt } from '../gantt';

const HOUR = 3_600_000;
const START = Date.UTC(2026, 0, 5);
/**
 * Times are told in hours from START throughout, so toIso(5) is five hours after it. They are in
 * UTC, which keeps the expected strings the same in whatever time zone the tests run.
 */
const toIso = (hour: number) => new Date(START + hour * HOUR).toISOString();

interface Task {
  id?: string;
  label?: string;
  start: string;
  end: string;
}

interface Row {
  id: string;
  label: string;
  tasks: Task[];
  children?: Row[];
}

/**
 * The id is the label too, so that a test can recognise a task by the text that is drawn or read
 * out for it.
 */
const makeTask = (id: string, start: number, end: number): Task => ({
  id,
  label: id,
  start: toIso(start),
  end: toIso(end),
});
const makeRow = (id: string, ...tasks: Task[]): Row => ({ id, label: id, tasks });

/**
 * These live as long as the module and are shared by the tests, so beforeEach has to set them
 * back. What one test selects, opens or scrolls to would otherwise be the start of the next.
 */
const rows = ko.observableArray<Row>();
const selection = ko.observable<unknown[]>([]);
const expanded = ko.observable<KeySet>(new KeySetImpl());
const scrollPosition = ko.observable<object>();
/**
 * Filled by the move and resize listeners of show(), which also empties it. A test that calls
 * bind() itself collects nothing here.
 */
let events: CustomEvent['detail'][] = [];

const getElement = () => document.querySelector('zq-gantt')!;
/**
 * Reaches the drawing component behind the element, for what the element has no attribute for,
 * such as panning by pixels. It works only once the widget has been created, so after show() or
 * bind().
 */
const getChart = () =>
  (Components.__GetWidgetConstructor(getElement(), 'zqGantt')!('instance') as ZqGantt)._component as Gantt;
/**
 * Counts rows as they are shown at the moment of the call, so the same index may be another row
 * after new data. A task that isn't found makes this throw, and it never gives null.
 */
const getBar = (rowIndex: number, index = 0) =>
  getElement()
    .getNodeBySubId({ subId: 'zq-gantt-taskbar', rowIndex, index })!
    .querySelector('.zq-gantt-task')!;
const getLabels = () =>
  [...getElement().querySelectorAll('text.zq-gantt-row-label')].map(({ textContent }) => textContent);
/**
 * The chart names its active part by aria-activedescendant, so this follows the reference to the
 * element and reads its label. It gives undefined where no such element is there.
 */
const getActive = () =>
  document
    .getElementById(getElement().getAttribute('aria-activedescendant') ?? '')
    ?.getAttribute('aria-label');

/** A chart 600 pixels wide, 480 of them for two days, so that an hour has 10. */
async function show(attributes = '', data: object = new ArrayDataProvider(rows, { keyAttributes: 'id' })) {
  // A new array for each chart. The listener reads the variable when an event comes, so it fills
  // the new one.
  events = [];
  const report = ({ detail }: CustomEvent) => events.push(detail);
  // Of the 600 pixels the row axis takes 120. The other 480 are shared by 48 hours, which makes
  // the 10 pixels an hour that the tests reckon with.
  await bind(
    `<zq-gantt style="width: 602px; height: 300px" start="${toIso(0)}" end="${toIso(48)}"
      viewport-start="${toIso(0)}" viewport-end="${toIso(48)}" minor-axis.scale="hours" row-data="[[data]]"
      row-axis.width="120px" scrollbars.vertical="off" selection="{{selection}}" expanded="{{expanded}}"
      scroll-position="{{scrollPosition}}" on-zq-move="[[report]]" on-zq-resize="[[report]]" ${attributes}>
    </zq-gantt>`,
    { data, selection, expanded, scrollPosition, report },
  );
}

beforeEach(() => {
  // Expected numbers further down rest on these hours: Bolts from 2 to 12 and Nuts from 20 to 30
  // in the first row, Shafts from 10 to 20 in the second.
  rows([
    makeRow('Press', makeTask('Bolts', 2, 12), makeTask('Nuts', 20, 30)),
    makeRow('Lathe', makeTask('Shafts', 10, 20)),
  ]);
  selection([]);
  expanded(new KeySetImpl());
  scrollPosition(undefined);
});

function send(type: string, target: Element | Document, clientX: number, clientY: number): void {
  target.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true, cancelable: true }));
}

/** Takes something at its middle, and moves it by pixels. */
function drag(target: Element, dx: number, dy: number, isDropped = true): void {
  // The place is read before the press, as the element may move or be replaced as soon as the drag
  // begins.
  const { left, top, width, height } = target.getBoundingClientRect();
  const [x, y] = [left + width / 2, top + height / 2];
  send('mousedown', target, x, y);
  // Goes half of the way first, so that the chart sees a movement under way before the pointer
  // reaches its last place.
  send('mousemove', document, x + dx / 2, y + dy / 2);
  send('mousemove', document, x + dx, y + dy);
  // Without the drop the drag stays open, and the test can bring in new data or press keys before
  // it sends the mouseup itself.
  if (isDropped) send('mouseup', document, x + dx, y + dy);
}

describe('the rows', () => {
  it('tell when their tasks are, and go when there are none', async () => {
    await show();
    expect(getLabels()).toEqual(['Press', 'Lathe']);
    const [first, second] = [getBar(0), getBar(0, 1)].map((bar) => bar.getBoundingClientRect());
    // Bolts lasts 10 hours, which gives 100 pixels. Nuts begins 18 hours after Bolts, which gives
    // 180.
    expect([first.width, second.left - first.left]).toEqual([100, 180]);
    rows([]);
    await whenReady();
    expect(getElement().textContent).toContain('No data to display');
    expect(getElement().querySelectorAll('.zq-gantt-row, .zq-gantt-task, .zq-gantt-row-label')).toHaveLength(
      0,
    );
  });

  it('are right to left as well, and say what is wrong with the range', async () => {
    document.documentElement.dir = 'rtl';
    await show();
    const [first, second] = [getBar(0), getBar(0, 1)].map((bar) => bar.getBoundingClientRect());
    // From right to left a task begins at its right edge, so the same 18 hours are measured
    // between the right edges, and with the sign turned round.
    expect(first.right - second.right).toBe(180);
    // The direction belongs to the whole document and would outlast this test, so it is put back
    // before going on.
    document.documentElement.dir = '';
    // An end one hour before the start leaves no range to draw, and the chart has to say so in
    // place of the rows.
    getElement().end = toIso(-1);
    await whenReady();
    expect(getElement().textContent).toContain('Invalid data');
  });

  it('keep what is drawn for the same task, also where two have one id', async () => {
    await show();
    const bar = getBar(0);
    // Two tasks now share the id Bolts. The first takes over the element that was drawn for it,
    // while the second must get one of its own and not fight for the same.
    rows([makeRow('Press', makeTask('Bolts', 4, 12), makeTask('Bolts', 20, 24))]);
    await whenReady();
    expect(getBar(0)).toBe(bar);
    expect(getBar(0, 1)).not.toBe(bar);
    expect(getElement().querySelectorAll('.zq-gantt-task')).toHaveLength(2);
  });

  // Rows are 34 high, so 60 of them come to 2040. An index past the end stops at the bottom, here
  // 1787. Where both y and rowIndex are given, the index wins: 2 rows make 68, not 40. An offset
  // is added to the top of its row, 34 + 5.
  test.each([
    [{ rowIndex: 99 }, 60 * 34 - 300 + 28 + 2 + 17],
    [{ y: 40, rowIndex: 2 }, 68],
    [{ rowIndex: 1, offsetY: 5 }, 39],
  ])('begin at %o', async (position, y) => {
    rows(
      Array.from({ length: 60 }, (_, i) => makeRow(`Row ${i}`, makeTask(`Task ${i}`, i % 40, (i % 40) + 5))),
    );
    // Set before the chart exists, so this tests the place where it begins and not a later scroll.
    scrollPosition(position);
    await show();
    expect(getChart().getViewportYBounds().yMin).toBe(y);
  });
});

it('leaves what people look at in its place when rows come above, and the scrollbar there', async () => {
  // Gives the rows from the given number up to 59. With 5 there are 55 rows, with 0 the same ones
  // and five more above them.
  const makeRows = (first: number) =>
    Array.from({ length: 60 - first }, (_, i) =>
      makeRow(`Row ${i + first}`, makeTask(`Task ${i + first}`, 1, 9)),
    );
  rows(makeRows(5));
  scrollPosition({ rowIndex: 10, offsetY: 7 });
  await show('scrollbars.vertical="on"');
  // The bar at index 12 belongs to Row 17, as the rows begin with 5. Once the first five have
  // come, the same row is at index 17, and has to be at the same height on the screen.
  const { top } = getBar(12).getBoundingClientRect();
  const getThumbs = () =>
    [...getElement().querySelectorAll('.zq-lumo-scrollbar-thumb')].map((thumb) =>
      thumb.getBoundingClientRect(),
    );
  const thumbs = getThumbs();
  // New objects with the same ids, so nothing has really changed and the thumbs must not move by a
  // pixel.
  rows(makeRows(5));
  await whenReady();
  expect(getThumbs()).toEqual(thumbs);
  rows(makeRows(0));
  await whenReady();
  expect(getBar(17).getBoundingClientRect().top).toBe(top);
});

it.each(['the place first', 'the rows first'])(
  'goes to where the page wants to be in new rows, and tells where they have moved to: %s',
  async (order) => {
    const makeRows = (count: number) => Array.from({ length: count }, (_, i) => makeRow(`Row ${i}`));
    await show();
    const changes = [() => scrollPosition({ rowIndex: 40 }), () => rows(makeRows(60))];
    // Both changes are made without a wait between them. With the place first, row 40 is asked for
    // while the chart still has two rows, so the wish must not be cut down to those.
    for (const change of order === 'the place first' ? changes : changes.reverse()) change();
    await whenReady();
    expect(scrollPosition()).toMatchObject({ rowIndex: 40, offsetY: 0 });
    rows.unshift(makeRow('New'));
    await whenReady();
    // The chart stays with the row it was at. One more row above it moves that from 40 to 41, and
    // the chart writes the new index back into the page's observable.
    expect(scrollPosition()).toMatchObject({ rowIndex: 41, offsetY: 0 });
  },
);

it('goes to a height that the page sets alone, after the user has scrolled', async () => {
  rows(Array.from({ length: 60 }, (_, i) => makeRow(`Row ${i}`)));
  await show();
  // A second round shows that the jump works again after one has been made, when the page sets the
  // very height that it set before.
  for (let i = 0; i < 2; i++) {
    getChart().panBy(0, 500);
    // The page may give back what it was told.
    getElement().setProperty('scrollPosition.y', getElement().scrollPosition?.y);
    // 500 pixels are 14 rows of 34, which is 476, and 24 more. The top of the view is therefore in
    // the row with index 14.
    expect(getElement().scrollPosition).toMatchObject({ rowIndex: 14 });
    // Only y is set, so the rowIndex of the scroll before is still in the object. The height that
    // changed must win over that, or the chart would stay where it is.
    getElement().setProperty('scrollPosition.y', 0);
    await whenReady();
    expect(scrollPosition()).toEqual({ y: 0, rowIndex: 0, offsetY: 0 });
  }
});

it('keeps its rows below the axis when that gets a second line', async () => {
  rows(Array.from({ length: 60 }, (_, i) => makeRow(`Row ${i}`)));
  await show();
  for (const y of [0, 40]) {
    // Pans add up. The first round stays at 0 and the second goes on to 40, so both the top and a
    // place part of the way down are tried.
    getChart().panBy(0, y);
    // The second line of the axis comes with days and goes with undefined. The rows may move on
    // the screen, but the part of them that is in view must start at the same height.
    for (const scale of ['days', undefined]) {
      getElement().majorAxis = { scale };
      await whenReady();
      expect(getChart().getViewportYBounds().yMin).toBe(y);
    }
  }
});

it('draws names and lines alike, whichever task comes into view first', async () => {
  // An hour has only 10 pixels, far too few for such a text, so these names can't fit into their
  // bars and have to find room beside them.
  const named = (id: string, hour: number) => ({
    ...makeTask(id, hour, hour + 1),
    label: `${id} for the mill`,
  });
  rows([
    makeRow('Press', named('Bolts', 16), named('Nuts', 26), named('Pins', 28)),
    ...Array.from({ length: 30 }, (_, i) => makeRow(`Stand ${i}`)),
    makeRow('Lathe', named('Shafts', 20)),
  ]);
  await show();
  const lines = [{ id: 1, predecessorTaskId: 'Pins', successorTaskId: 'Shafts' }];
  getElement().dependencyData = new ArrayDataProvider(lines, { keyAttributes: 'id' });
  // Begins at the far corner: row 31 holds Shafts, and the view starts at hour 24, after both
  // Bolts and Shafts have begun. What is drawn later while scrolling back has to come out as if it
  // had been there from the start.
  Object.assign(getElement(), { viewportStart: toIso(24), scrollPosition: { rowIndex: 31 } });
  await whenReady();
  getChart().scroll({ y: 0 });
  // Much farther than the chart reaches, so that the view ends up at the very beginning of the
  // range.
  getChart().panBy(-9999, 0);
  const describeAll = () => [
    ...[...getElement().querySelectorAll('.zq-gantt-task-label')].map((label) => {
      const { left, right } = label.getBoundingClientRect();
      return [label.textContent, left, right];
    }),
    getElement().querySelector('.zq-gantt-dependency-line')?.getAttribute('d'),
  ];
  const scrolled = describeAll();
  // Null keeps the options that the chart has. This draws all anew at the same size, as the
  // measure for what scrolling has put together piece by piece.
  getChart().render(null, getChart().Width, getChart().Height);
  expect(scrolled).toEqual(describeAll());
});

it('goes on with the scale that people have zoomed to in another size, and finds it again where there was no room', async () => {
  await show();
  getElement().minorAxis = { scale: 'days', zoomOrder: ['weeks', 'days', 'hours'] };
  await whenReady();
  const chart = getChart();
  expect(chart.getMinorScaleName()).toBe('days');
  // More steps than the zoom order has, so that the chart is surely at the finest scale, hours,
  // and the last calls have nothing left to do.
  for (let i = 0; i < 5; i++) chart.zoomIn();
  // At 300 pixels the hours don't fit and the chart falls back to days. It must still remember
  // what people had zoomed to, as the third size has room for hours again.
  const scales = [700, 300, 700].map((width) => {
    chart.render(null, width, 300);
    return chart.getMinorScaleName();
  });
  expect(scales).toEqual(['hours', 'days', 'hours']);
});

it('writes names so that they can be read on the colour that a task has now', async () => {
  const colors = ['#000', '#fff', '#000'].map((fill) => {
    return { ...makeTask('Bolts', 2, 12), svgStyle: { fill } } as Task;
  });
  await show();
  const seen: string[] = [];
  for (const task of colors) {
    // The id stays Bolts through all three colours, so the chart may keep its label. The way back
    // to black shows that the text colour is worked out from the present fill and not left over
    // from white.
    rows([makeRow('Press', task)]);
    await whenReady();
    seen.push(getComputedStyle(getElement().querySelector('.zq-gantt-task-inner-label')!).fill);
  }
  expect(seen[0]).toBe('rgb(255, 255, 255)');
  expect(seen[1]).not.toBe(seen[0]);
  expect(seen[2]).toBe(seen[0]);
});

it('has the ring around what was planned follow that where there is no bar', async () => {
  // Has neither start nor end, only a baseline. The task then has no bar, and the ring of the
  // selection has to be measured on the baseline.
  const planned = { id: 'Bolts', baseline: { start: toIso(2), end: toIso(12) } };
  rows([makeRow('Press', planned as never)]);
  selection(['Bolts']);
  await show('selection-mode="single"');
  const getWidths = () =>
    ['baseline', 'task-selection'].map(
      (part) => getElement().querySelector(`.zq-gantt-${part}`)!.getBoundingClientRect().width,
    );
  const [width, ringWidth] = getWidths();
  // Half the time in the same 480 pixels doubles the scale, so the baseline grows from 100 to 200.
  // The ring grows by the same 100 and not to twice its width, since its margin around the box
  // stays as it was.
  getElement().viewportEnd = toIso(24);
  await whenReady();
  expect(getWidths()).toEqual([2 * width, ringWidth + width]);
});

it('leaves the wheel to the page where it can’t follow it', async () => {
  await show();
  const turn = (deltaX: number, deltaY: number, ctrlKey = false) => {
    const { left: clientX, top: clientY } = getBar(0).getBoundingClientRect();
    const amount = { deltaX, deltaY, wheelDeltaX: -deltaX, wheelDeltaY: -deltaY };
    const init = { ...amount, ctrlKey, clientX, clientY, bubbles: true, cancelable: true };
    // dispatchEvent gives false when a listener has prevented the default. Turned round, true
    // means that the chart took the wheel and false that the page may scroll.
    return !getBar(0).dispatchEvent(new WheelEvent('wheel', init));
  };
  // The whole range and both rows are in view, so there is nowhere to go in either direction.
  expect([turn(0, 100), turn(100, 0)]).toEqual([false, false]);
  getElement().viewportEnd = toIso(24);
  rows(Array.from({ length: 60 }, (_, i) => makeRow(`Row ${i}`, makeTask(`Task ${i}`, 1, 9))));
  await whenReady();
  // At the top there is nothing above, and with Ctrl held the wheel isn't the chart's here. Down
  // and to the right there is now room, as half the range and most of the 60 rows are out of view.
  expect([turn(0, -100), turn(0, 100, true), turn(0, 100), turn(100, 0)]).toEqual([false, false, true, true]);
  expect(Date.parse(getElement().viewportStart!)).toBeGreaterThan(START);
  scrollPosition({ rowIndex: 59 });
  await whenReady();
  // With the last row in view the chart is at its bottom, and a turn downwards goes to the page
  // again.
  expect(turn(0, 100)).toBe(false);
});

it('takes a click on the text beside a task for one on the task, and writes that as it is told', async () => {
  rows([
    makeRow('Press', { ...makeTask('Done', 10, 10), labelStyle: { fontSize: '20px' } } as Task),
    makeRow('Lathe'),
  ]);
  await show('selection-mode="single"');
  const label = [...getElement().querySelectorAll('text')].find(({ textContent }) => textContent === 'Done')!;
  expect(getComputedStyle(label).fontSize).toBe('20px');
  await userEvent.click(label);
  expect(selection()).toEqual(['Done']);
});

it('knows the older name of style classes, for a task and for its parts', async () => {
  const baseline = { start: toIso(1), end: toIso(9), className: 'older' };
  // Has both names of the property. The newer svgClassName wins, so the older class must not
  // appear on the progress, while task and baseline have only className and show it.
  const progress = { value: 0.5, className: 'older', svgClassName: 'own' };
  const task = { ...makeTask('Bolts', 2, 12), className: 'older', baseline, progress };
  rows([makeRow('Press', task)]);
  await show();
  const getClasses = (part: string) => getElement().querySelector(`.zq-gantt-${part}`)?.classList;
  expect(['task', 'baseline', 'task-progress'].map((part) => getClasses(part)?.contains('older'))).toEqual([
    true,
    true,
    false,
  ]);
});

it('shows what applications put into bars, labels and tips, and ends it with its task', async () => {
  // Read inside the template, so it shows whether the content follows its observables, and by its
  // subscriptions whether it lets go of them.
  const isLate = ko.observable('late');
  await bind(
    `<zq-gantt start="${toIso(0)}" end="${toIso(48)}" viewport-start="${toIso(0)}" viewport-end="${toIso(48)}"
      minor-axis.scale="hours" row-data="[[data]]"
      selection-mode="single" style="height: 300px">
      <template slot="taskContentTemplate" data-zq-as="task">
        <svg><text y="12"><zq-bind-text value="[[task.data.id + (task.state.selected ? '!' : '') + isLate()]]">
        </zq-bind-text></text></svg>
      </template>
      <template slot="rowAxisLabelTemplate" data-zq-as="row">
        <svg><text y="12" :class="[['depth' + row.depth]]">row</text></svg>
      </template>
      <template slot="tooltipTemplate" data-zq-as="task"><b>[[task.itemData.label]]</b></template>
    </zq-gantt>`,
    { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }), isLate },
  );
  const getTexts = () =>
    [...getElement().querySelectorAll('.zq-gantt-task-custom')].map(({ textContent }) => textContent?.trim());
  expect(getTexts()).toEqual(['Boltslate', 'Nutslate', 'Shaftslate']);
  expect(getElement().querySelectorAll('.depth0')).toHaveLength(2);
  // Selects Bolts by a click on the custom content. The template adds an exclamation mark for a
  // selected task, so the texts further down show that the state reaches the content as well.
  await userEvent.click(getElement().querySelector('.zq-gantt-task-custom text')!);
  const element = getElement();
  const parent = element.parentElement!;
  // Taken out of the page and put back. The content must still answer to isLate afterwards, not
  // only before.
  element.remove();
  await whenReady();
  parent.append(element);
  await whenReady();
  isLate('');
  await whenReady();
  expect(getTexts()).toEqual(['Bolts!', 'Nuts', 'Shafts']);
  rows.pop();
  rows.pop();
  await whenReady();
  // Both rows are gone, and with them the content of their bars. A subscription left here would
  // keep that content in memory for as long as the observable lives.
  expect(isLate.getSubscriptionsCount()).toBe(0);
});

it('lets the keyboard into what a bar holds by F2, and out by Escape', async () => {
  await show();
  const renderer = () => {
    // Made in the SVG namespace, since an element from createElement would not be drawn inside an
    // SVG. It also needs a width and a height, without which it has no area to show the button in.
    const holder = document.createElementNS('http://www.w3.org/2000/svg', 'foreignObject');
    holder.setAttribute('width', '90');
    holder.setAttribute('height', '20');
    holder.innerHTML = '<button>More</button>';
    return { insert: holder };
  };
  getElement().taskContent = { renderer };
  await whenReady();
  // Tab enters at the first task, Bolts, and the arrow goes down to Shafts. F2 then moves the real
  // focus of the document into the button of that bar.
  await userEvent.keyboard('{Tab}{ArrowDown}{F2}');
  expect(document.activeElement?.textContent).toBe('More');
  // New data draw the chart again. If the content were put into the bar anew on the way, the
  // browser would take the focus from the button.
  rows.push(makeRow('New'));
  await whenReady();
  expect(document.activeElement?.textContent).toBe('More');
  // Escape hands the keyboard back to the chart, so that the next arrow walks between tasks again,
  // up from Shafts to Bolts.
  await userEvent.keyboard('{Escape}{ArrowUp}');
  expect(document.activeElement?.textContent).not.toBe('More');
  expect(getActive()).toContain('Bolts');
});

it('gives each task of `taskData` a row of its own, which is opened by its key', async () => {
  const tasks = [
    { key: 1, name: 'Order', from: 0, to: 20, children: [{ key: 2, name: 'Mill', from: 0, to: 10 }] },
    { key: 3, name: 'Bill', from: 5, to: 5 },
  ];
  const data = new ArrayTreeDataProvider(ko.observableArray(tasks), { keyAttributes: 'key' });
  expanded(new KeySetImpl([1]));
  // Keeps the expected failure out of the output, and lets the test see that it was reported.
  const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  await bind(
    `<zq-gantt start="${toIso(0)}" end="${toIso(48)}" minor-axis.scale="hours" task-data="[[data]]"
      expanded="{{expanded}}" style="height: 300px">
      <template slot="taskTemplate" data-zq-as="task">
        <zq-gantt-task row-id="[['row ' + task.key]]" start="[[toIso(task.data.from)]]" end="[[toIso(task.data.to)]]">
        </zq-gantt-task>
      </template>
      <template slot="rowTemplate" data-zq-as="row">
        <zq-gantt-row label="[[row.id === 'row 3' ? row.nothing.at.all : row.tasks[0].data.name]]"></zq-gantt-row>
      </template>
    </zq-gantt>`,
    { data, expanded, toIso },
  );
  // The label template of the third row reads a property of undefined and throws. That row has no
  // label, but its task is still drawn, which makes three tasks with two labels.
  expect(getLabels()).toEqual(['Order', 'Mill']);
  expect(getElement().querySelectorAll('.zq-gantt-task')).toHaveLength(3);
  expect(error).toHaveBeenCalled();
  await userEvent.click(getElement().querySelector('.zq-lumo-button-borderless')!);
  await whenReady();
  expect(getLabels()).toEqual(['Order']);
  // The set holds the keys of the data, here 1, and not the row ids such as 'row 1' that the
  // template makes up.
  expect(expanded().has(1)).toBe(false);
  await userEvent.keyboard('{ArrowDown}');
  expect(getActive()).toMatch(/^Level 0/);
});

it('lets screen readers on phones find the button that opens a row, under the present name', async () => {
  vi.spyOn(Agent, 'deferAriaCreation').mockReturnValue(false);
  const halls = ko.observableArray([{ ...makeRow('North'), children: [makeRow('Press')] }, makeRow('South')]);
  await show('', new ArrayTreeDataProvider(halls, { keyAttributes: 'id' }));
  // Replaces the first hall by a copy with the same id and another label. The chart may keep what
  // it has drawn for that row, but the name of its button has to change from North to West.
  halls.splice(0, 1, { ...halls()[0], label: 'West' });
  await whenReady();
  const button = getElement().querySelector('[role="button"][aria-label*="West"]');
  // What is in an image is hidden from them.
  expect(button?.parentElement?.closest('[role]')?.getAttribute('role')).toBe('group');
});

it('leaves out the task whose template fails, until that has what it reads', async () => {
  const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const plan = { start: toIso(1), end: toIso(9) };
  // Nuts has no plan, so reading plan.start throws in its template while the orders before and
  // after it work.
  const planned = ko.observableArray([
    { id: 1, orders: [{ name: 'Bolts', plan }, { name: 'Nuts' }, { name: 'Shafts', plan }] },
  ]);
  const data = new ArrayDataProvider(planned, { keyAttributes: 'id' });
  await bind(
    `<zq-gantt start="${toIso(0)}" end="${toIso(48)}" minor-axis.scale="hours" row-data="[[data]]"
      style="height: 300px">
      <template slot="rowMappingTemplate" data-zq-as="row">
        <zq-gantt-row tasks="[[row.data.orders]]"></zq-gantt-row>
      </template>
      <template slot="taskMappingTemplate" data-zq-as="task">
        <zq-gantt-task label="[[task.data.name]]" start="[[task.data.plan.start]]" end="[[task.data.plan.end]]">
        </zq-gantt-task>
      </template>
    </zq-gantt>`,
    { data },
  );
  // Finds the names in the text of the whole chart, and sorts them because the order of the
  // elements doesn't matter here.
  const getTasks = () =>
    getElement()
      .textContent.match(/Bolts|Nuts|Shafts/g)
      ?.sort();
  expect(getTasks()).toEqual(['Bolts', 'Shafts']);
  // One failing task is reported one time, however many of its attributes read the missing plan.
  expect(error).toHaveBeenCalledOnce();
  planned([{ id: 1, orders: planned()[0].orders.map((order) => ({ ...order, plan })) }]);
  await whenReady();
  expect(getTasks()).toEqual(['Bolts', 'Nuts', 'Shafts']);
  // The row tells of its tasks, too.
  planned()[0].orders[0].name = 'Nuts';
  data.dispatchEvent(new DataProviderMutationEvent({ update: { keys: new Set([1]) } }));
  await whenReady();
  expect(getTasks()).toEqual(['Nuts', 'Nuts', 'Shafts']);
});

describe('selecting', () => {
  it('finds tasks that nobody sees, and keeps them through new data', async () => {
    rows(Array.from({ length: 500 }, (_, i) => makeRow(`Row ${i}`, makeTask(`Task ${i}`, 1, 9))));
    selection(['Task 400']);
    await show('selection-mode="multiple"');
    // Row 400 lies far below the view and isn't drawn, yet its node can be asked for and knows
    // that it is selected.
    expect(getChart().findTaskNodeById('Task 400')?.isSelected()).toBe(true);
    rows.push(makeRow('Newer'));
    await whenReady();
    scrollPosition({ rowIndex: 399 });
    await whenReady();
    const getRings = () => getElement().querySelectorAll('.zq-gantt-task-selection').length;
    expect(getRings()).toBe(1);
    scrollPosition({ rowIndex: 0 });
    await whenReady();
    // 300 pixels show about nine rows of 34. A count near 500 would mean that the chart draws what
    // nobody sees.
    expect(getElement().querySelectorAll('.zq-gantt-task').length).toBeLessThan(12);
    await userEvent.click(getBar(1), { modifiers: ['ControlOrMeta'] });
    rows.push(makeRow('New'));
    await whenReady();
    // The click with the modifier adds to the selection, and Task 400 stays in it though it is out
    // of view. Only Task 1 is near enough to have a ring, hence the one that is counted next.
    expect(selection()).toEqual(['Task 400', 'Task 1']);
    expect(getRings()).toBe(1);
    selection([]);
    await whenReady();
    expect(getElement().querySelectorAll('.zq-gantt-task-selection, .zq-gantt-selected')).toHaveLength(0);
  });

  it('lets tasks stand out with those that depend on them, wherever they are scrolled to', async () => {
    rows(Array.from({ length: 100 }, (_, i) => makeRow(`Row ${i}`, makeTask(`Task ${i}`, 1, 9))));
    selection(['Task 1']);
    await show('selection-mode="single" selection-behavior="highlightDependencies"');
    const lines = [{ id: 1, predecessorTaskId: 'Task 1', successorTaskId: 'Task 90' }];
    getElement().dependencyData = new ArrayDataProvider(lines, { keyAttributes: 'id' });
    await whenReady();
    const getShown = () => getElement().querySelectorAll('.zq-gantt-dimmed .zq-gantt-task-highlight').length;
    // The two ends are 89 rows apart and never in view together, so one highlight is expected at
    // each place: Task 1 at the top, and Task 90 after the scroll.
    expect(getShown()).toBe(1);
    scrollPosition({ rowIndex: 89 });
    await whenReady();
    expect(getShown()).toBe(1);
    selection([]);
    await whenReady();
    expect(getShown()).toBe(0);
  });

  it('by a marquee takes what lies in it now, while data comes in', async () => {
    await show('selection-mode="multiple" drag-mode="select"');
    const { left, top } = getElement().getBoundingClientRect();
    // Just right of the 120 pixels of the labels, so the marquee begins close to hour 0.
    const [x, y] = [left + 122, top + 36];
    send('mousedown', document.elementFromPoint(x, y)!, x, y);
    // First as wide as 33 hours, which reaches over Nuts as well. It is then drawn back to 15
    // hours, and Nuts, which begins at 20, must drop out again.
    send('mousemove', document, x + 330, y + 60);
    rows.push(makeRow('New'));
    await whenReady();
    send('mousemove', document, x + 150, y + 60);
    send('mouseup', document, x + 150, y + 60);
    // Shafts runs from 10 to 20 and lies only partly within the 15 hours. Touching the marquee is
    // enough.
    expect(selection()).toEqual(['Bolts', 'Shafts']);
    expect(getElement().querySelector('.zq-lumo-marquee')).toBeNull();
  });

  it('by a marquee takes the view along at its edge, and a click leaves it to the page', async () => {
    await show('selection-mode="multiple" drag-mode="select"');
    const { left, top, right } = getElement().getBoundingClientRect();
    const [x, y] = [left + 300, top + 150];
    const ground = document.elementFromPoint(x, y)!;
    // A press and a release at one place, without a move between them. If the chart held on to
    // that press, it could work against the end that the page sets next.
    send('mousedown', ground, x, y);
    send('mouseup', document, x, y);
    getElement().viewportEnd = toIso(24);
    await whenReady();
    expect(getChart().getViewportEndTime()).toBe(START + 24 * HOUR);
    send('mousedown', ground, x, y);
    // Four pixels from the right edge the chart moves the view along, so the end of the viewport
    // goes beyond the 24 hours set before.
    send('mousemove', document, right - 4, y + 10);
    send('mouseup', document, right - 4, y + 10);
    expect(Date.parse(getElement().viewportEnd!)).toBeGreaterThan(START + 24 * HOUR);
  });
});

describe('dragging', () => {
  it('moves a task to another time and row, and leaves the data to the page', async () => {
    await show('dnd.move.tasks="enabled" selection-mode="single"');
    // Three hours to the right and one row down, and held there while a new row comes in. The tip
    // has to go on naming the row under the pointer.
    drag(getBar(0), 30, 34, false);
    rows.push(makeRow('New'));
    await whenReady();
    expect(document.querySelector('.zq-lumo-datatip')?.textContent).toContain('Lathe');
    const { left, top } = getBar(0).getBoundingClientRect();
    // The bar was taken at its middle, 50 from its left edge. Letting go at 80 makes 30 pixels, or
    // 3 hours, so 2 to 12 becomes 5 to 15.
    send('mouseup', document, left + 80, top + 46);
    const [{ start, end, value, rowContext, taskContexts }] = events;
    expect([start, end, value]).toEqual([toIso(5), toIso(15), toIso(5)]);
    expect([rowContext.itemData.id, taskContexts[0].itemData.id]).toEqual(['Lathe', 'Bolts']);
    // The chart only reports the move. As this page doesn't change its rows, the bar has to be
    // where it was.
    expect(getBar(0).getBoundingClientRect().left).toBe(left);
    expect(selection()).toEqual(['Bolts']);
  });

  it('names all that is selected as the newest data have it, also what nobody sees', async () => {
    const makeRows = (start: number, ...others: Task[]) => [
      makeRow('Press', makeTask('Bolts', 2, 12)),
      ...Array.from({ length: 30 }, (_, i) => makeRow(`Stand ${i}`)),
      makeRow('Lathe', makeTask('Shafts', start, 20), ...others),
    ];
    // Shafts and Nuts are both in a row at index 31, well below the view, and are moved along only
    // because they are selected.
    rows(makeRows(10, makeTask('Nuts', 20, 30)));
    selection(['Bolts', 'Shafts', 'Nuts']);
    await show('dnd.move.tasks="enabled" selection-mode="multiple"');
    drag(getBar(0), 30, 0, false);
    // Data come twice during one drag. Nuts is missing from both, and Shafts begins at 11 and then
    // at 12, so the event must leave out the first and show the second with its last start.
    for (const start of [11, 12]) {
      rows(makeRows(start));
      await whenReady();
    }
    const { left, top } = getBar(0).getBoundingClientRect();
    send('mouseup', document, left + 80, top + 5);
    const [{ taskContexts }] = events;
    expect(taskContexts.map(({ itemData }: { itemData: Task }) => [itemData.id, itemData.start])).toEqual([
      ['Bolts', toIso(2)],
      ['Shafts', toIso(12)],
    ]);
  });

  it('resizes a task, but moves the view where it takes none', async () => {
    await show('task-defaults.resizable="enabled"');
    // The start handle of a bar is drawn before its end handle, so the second one found is the end
    // of Bolts. Pulled by 40 pixels, that goes from hour 12 to 16, and the start stays.
    const [, handle] = getElement().querySelectorAll('.zq-gantt-task-resize-handle');
    drag(handle, 40, 0);
    expect(events).toMatchObject([{ start: toIso(2), end: toIso(16), value: toIso(16), typeDetail: 'end' }]);
    getElement().viewportEnd = toIso(24);
    await whenReady();
    // An hour now has 20 pixels, so 100 of them are 5 hours. Moving tasks isn't enabled here, so a
    // drag on the bar pans the view and adds no event.
    drag(getBar(0), -100, 0);
    expect(Date.parse(getElement().viewportStart!)).toBe(START + 5 * HOUR);
    expect(events).toHaveLength(1);
  });

  it('leaves the view alone where the page lets people drag tasks', async () => {
    await show();
    Object.assign(getElement(), {
      viewportEnd: toIso(24),
      dnd: { drag: { tasks: { dataTypes: ['text/x'] } } },
    });
    await whenReady();
    drag(getBar(0), -50, 0);
    expect(getChart().getViewportStartTime()).toBe(START);
    // The same gesture on the row instead of the bar still pans, as only tasks have been given
    // data types to be dragged with.
    drag(getElement().querySelectorAll('.zq-gantt-row')[1], -50, 0);
    expect(getChart().getViewportStartTime()).toBeGreaterThan(START);
  });

  it('takes the lines of a task along, and gives all back by Escape', async () => {
    const lines = [{ id: 1, predecessorTaskId: 'Bolts', successorTaskId: 'Nuts' }];
    await show('dnd.move.tasks="enabled" selection-mode="single" selection-behavior="highlightDependencies"');
    getElement().dependencyData = new ArrayDataProvider(lines, { keyAttributes: 'id' });
    await whenReady();
    const getPaths = () =>
      [...getElement().querySelectorAll('.zq-gantt-dependency-line')].map((line) => line.getAttribute('d'));
    const before = getPaths();
    // Events sent by a script don't move the focus as a real press does. Escape would go elsewhere
    // without this.
    getElement().focus();
    drag(getBar(0), 30, 34, false);
    // One line for where the task is and one for where it would go. Their paths must differ, or
    // the second would just lie on the first.
    expect(getPaths()).toHaveLength(2);
    expect(new Set(getPaths()).size).toBe(2);
    rows.push(makeRow('New'));
    await whenReady();
    expect(getPaths()).toHaveLength(2);
    await userEvent.keyboard('{Escape}');
    expect(getPaths()).toEqual(before);
    expect(getElement().querySelector('.zq-gantt-task-drag-source')).toBeNull();
    // The drag has selected Bolts, and Escape gives back the place but not the selection. The rest
    // of the chart therefore stays dimmed.
    expect(getElement().querySelector('.zq-gantt-dimmed')).not.toBeNull();
  });

  // The handle that directly follows another one, which is the end handle. It holds only while the
  // two are neighbours in the bar.
  const END_HANDLE = '.zq-gantt-task-resize-handle + .zq-gantt-task-resize-handle';

  // Each drag goes 20 pixels to the right, or 2 hours, so the end goes from 12 to 14 whether the
  // task is resized or moved. At -30 the finger is above the rows: a resize needs no row and still
  // counts, while a move has none to go to and sends no event.
  it.each([
    ['takes the end that it is on', END_HANDLE, 5, [14]],
    ['takes that also where it strays off the rows', END_HANDLE, -30, [14]],
    ['moves a task', '.zq-gantt-task', 5, [14]],
    ['moves none that it drops on the axis', '.zq-gantt-task', -30, []],
  ])('by a finger %s', async (_, selector, dy, ends) => {
    await show('dnd.move.tasks="enabled" task-defaults.resizable="enabled"');
    const part = getElement().querySelector(selector)!;
    const { left: clientX, top: clientY } = part.getBoundingClientRect();
    const touch = new Touch({ identifier: 1, target: part, clientX, clientY });
    const touches = { touches: [touch], targetTouches: [touch], changedTouches: [touch] };
    part.dispatchEvent(new TouchEvent('touchstart', { ...touches, bubbles: true, cancelable: true }));
    // One object for all the events, as in a real drag, where what is set at the start can be read
    // at the drop.
    const dataTransfer = new DataTransfer();
    for (const [type, dx] of [
      ['dragstart', 0],
      ['dragover', 20],
      ['drop', 20],
      ['dragend', 20],
    ] as const) {
      const place = { clientX: clientX + dx, clientY: clientY + dy };
      const target = type === 'dragover' || type === 'drop' ? getBar(0) : getElement();
      target.dispatchEvent(new DragEvent(type, { ...place, dataTransfer, bubbles: true, cancelable: true }));
    }
    expect(events.map(({ end }) => end)).toEqual(ends.map(toIso));
    // Lifts the finger, so that the chart doesn't go on as if it were still held.
    const end = { touches: [], targetTouches: [], changedTouches: [touch] };
    part.dispatchEvent(new TouchEvent('touchend', { ...end, bubbles: true, cancelable: true }));
  });

  it('by keys steps on the axis, and Escape leaves all as it was', async () => {
    await show('dnd.move.tasks="enabled" task-defaults.resizable="enabled"');
    // Here each arrow is a step of one hour or one row. From 2 to 12 in Press, the task gets to 4
    // to 14 in Lathe.
    await userEvent.keyboard('{Tab}m{ArrowRight}{ArrowRight}{ArrowDown}{Enter}');
    expect(events).toMatchObject([
      { start: toIso(4), end: toIso(14), rowContext: { itemData: { id: 'Lathe' } } },
    ]);
    await userEvent.keyboard('m{ArrowDown}');
    // Lathe moves from index 1 to 2 while it is the target. The move has to keep to the row itself
    // and not to its index, which would now be Press.
    rows.unshift(makeRow('New'));
    await whenReady();
    await userEvent.keyboard('{Enter}');
    expect(events[1]).toMatchObject({ start: toIso(2), rowContext: { itemData: { id: 'Lathe' } } });
    // Escape ends the resize without an event. The arrow after it must no longer change an end,
    // but walk on to the next task, Nuts.
    await userEvent.keyboard('e+{ArrowRight}{Escape}{ArrowRight}');
    expect(events).toHaveLength(2);
    expect(getActive()).toMatch(/^Nuts/);
    expect(getElement().querySelector('.zq-gantt-task-drag-source')).toBeNull();
  });
});

it('tells an application on which row and when something of its own was dropped', async () => {
  await show();
  const drop = vi.fn();
  const dataTypes = ['text/parts'];
  getElement().dnd = { drag: { tasks: { dataTypes } }, drop: { rows: { dataTypes, drop } } };
  await whenReady();
  const dataTransfer = new DataTransfer();
  const { left, top } = getBar(0).getBoundingClientRect();
  const fire = (type: string, target: Element, clientX: number, clientY: number) =>
    target.dispatchEvent(
      new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, clientX, clientY }),
    );
  send('mousedown', getBar(0), left + 5, top + 5);
  fire('dragstart', getElement(), left + 5, top + 5);
  // 30 pixels to the right of where the bar was taken, so its start would go from hour 2 to 5. The
  // height lies in the second row.
  const [x, y] = [left + 35, top + 40];
  fire('dragenter', document.elementFromPoint(x, y)!, x, y);
  // Exactly one row is marked as the place to drop, and the drop must take that mark away again.
  expect(getElement().querySelectorAll('.zq-gantt-row.zq-gantt-active-drop')).toHaveLength(1);
  fire('drop', document.elementFromPoint(x, y)!, x, y);
  expect(getElement().querySelectorAll('.zq-gantt-active-drop')).toHaveLength(0);
  const { value, dataContext } = drop.mock.calls[0][1];
  expect(value).toBe(toIso(5));
  expect(dataContext.rowData.id).toBe('Lathe');
  // What applications get must not carry inner properties, whose names begin with an underscore.
  // Turning it into JSON would also throw if it led back to itself in a circle.
  expect(JSON.stringify(dataContext)).not.toContain('"_');
});

it('leads the keyboard along tasks and lines, with the label before the first task', async () => {
  const lines = [
    { id: 1, predecessorTaskId: 'Bolts', successorTaskId: 'Nuts' },
    { id: 2, predecessorTaskId: 'Bolts', successorTaskId: 'Gone' },
  ];
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  await show('', data);
  getElement().dependencyData = new ArrayDataProvider(lines, { keyAttributes: 'id' });
  await whenReady();
  expect(getElement().querySelectorAll('.zq-gantt-dependency-line')).toHaveLength(1);
  await userEvent.keyboard('{Tab}');
  const seen: (string | null | undefined)[] = [];
  // Starts from Bolts, where Tab lands. Down to Shafts, left to the label of its row, up to the
  // label above, right to the first task there, then onto its line and along that to Nuts.
  for (const key of [
    '{ArrowDown}',
    '{ArrowLeft}',
    '{ArrowUp}',
    '{ArrowRight}',
    '{Alt>}.{/Alt}',
    '{ArrowRight}',
  ]) {
    await userEvent.keyboard(key);
    // Keeps only what comes before the first semicolon or comma, which is the name without times
    // and other details.
    seen.push(getActive()?.split(/[;,]/)[0]);
  }
  expect(seen).toEqual(['Shafts', 'Lathe', 'Press', 'Bolts', 'Bolts leads to Nuts', 'Nuts']);
});

it('leads on from line to line after new data, and to tasks far off with a ring', async () => {
  const far = Array.from({ length: 40 }, (_, i) => makeRow(`Stand ${i}`));
  // Gears is 42 rows below Bolts, and begins at hour 44 where the view will end at 12. It is out
  // of sight in both directions.
  rows([...rows(), ...far, makeRow('Mill', makeTask('Gears', 44, 46))]);
  const lines = ['Nuts', 'Gears'].map((id) => ({ id, predecessorTaskId: 'Bolts', successorTaskId: id }));
  await show();
  getElement().viewportEnd = toIso(12);
  getElement().dependencyData = new ArrayDataProvider(lines, { keyAttributes: 'id' });
  await whenReady();
  await userEvent.keyboard('{Tab}{Alt>}.{/Alt}');
  expect(getActive()).toBe('Bolts leads to Nuts');
  rows.push(makeRow('New'));
  await whenReady();
  // The data have come while a line was active. The chart must still know which one that was, or
  // it couldn't go on to the next line of Bolts.
  await userEvent.keyboard('{ArrowDown}');
  expect(getActive()).toBe('Bolts leads to Gears');
  await userEvent.keyboard('{ArrowRight}');
  expect(getActive()).toMatch(/^Gears/);
  // A ring is only found on a task that is drawn, so this also shows that the view has followed
  // the keyboard.
  expect(getElement().querySelectorAll('.zq-gantt-task-focus')).toHaveLength(1);
});

it('ends a tree of 2000 rows as it began, after it was opened, moved, animated and scrolled', async () => {
  // 100 halls with 19 children each make the 2000 rows. The delay moves the starts but not the
  // ends, so the bars become shorter with each new set.
  const makeHalls = (delay: number): Row[] =>
    Array.from({ length: 100 }, (_, i) => ({
      ...makeRow(`Hall ${i}`),
      children: Array.from({ length: 19 }, (_, j) =>
        makeRow(`${i}.${j}`, makeTask(`Job ${i}.${j}`, j + delay, j + 10)),
      ),
    }));
  const halls = ko.observableArray(makeHalls(0));
  const tree = new ArrayTreeDataProvider(halls, { keyAttributes: 'id' });
  await show('animation-on-data-change="auto" dnd.move.tasks="enabled"', tree);
  const count = () => getElement().querySelectorAll('*').length;
  // The number of all elements with the tree closed. The same count at the end means that nothing
  // was left behind by any step.
  const before = count();
  await userEvent.keyboard('{Tab}{Enter}');
  await whenReady();
  expect(getLabels().slice(0, 3)).toEqual(['Hall 0', '0.0', '0.1']);
  await userEvent.keyboard('{ArrowDown}{ArrowRight}m{ArrowRight}{Enter}');
  expect(events).toMatchObject([{ start: toIso(1) }]);
  halls(makeHalls(1));
  // Waits until the animation of the first change is under way, so that the next data surely come
  // in the middle of it.
  await vi.waitFor(() => expect(getChart().Animation).not.toBeNull());
  halls(makeHalls(2));
  await whenReady();
  // Job 0.0 now runs from 2 to 10. The 8 hours give 80 pixels, the final width and not one from
  // halfway through the animation.
  expect(getBar(1).getBoundingClientRect().width).toBe(80);
  expect(getActive()).toMatch(/^Job 0.0/);
  getChart().scroll({ rowIndex: 100 });
  // The open Hall 0 has 19 rows below it, so Hall n is at index n + 19, and index 100 is Hall 81.
  expect(getLabels()).toContain('Hall 81');
  getChart().scroll({ y: 0 });
  // Left to the label, up to Hall 0, and Enter closes what Enter opened at the beginning.
  await userEvent.keyboard('{ArrowLeft}{ArrowUp}{Enter}');
  await whenReady();
  expect(count()).toBe(before);
});

describe('tasks that move to other times', () => {
  function makeProject() {
    const context = makeContext();
    const chart = new Gantt(context);
    context.getStage().addChild(chart);
    const dependencies = [{ predecessorTaskId: 'Bolts', successorTaskId: 'Nuts' }];
    // Gives the path of the line right after drawing, without waiting. That is what people see in
    // the first moment of an animation.
    const show = (hour: number, look = {}) => {
      const range = { start: toIso(0), end: toIso(48), viewportStart: toIso(0), viewportEnd: toIso(48) };
      const tasks = [{ ...makeTask('Bolts', hour, hour + 5), ...look }, makeTask('Nuts', hour + 15, 40)];
      const options = {
        ...range,
        minorAxis: { scale: 'hours' },
        dependencies,
        rows: [makeRow('Press', ...tasks)],
      };
      // So long that no animation ends by itself during a test. What is measured is the state at
      // its start, and the tests that leave one running have to stop it.
      const _resources = { animationDuration: '1000s' };
      chart.render({ ...options, _resources, animationOnDataChange: 'auto' }, 600, 300);
      return chart.getElem().querySelector('.zq-gantt-dependency-line')!.getAttribute('d');
    };
    return { chart, show };
  }

  it('keep their lines, unless the next data come before they are there', () => {
    const { chart, show } = makeProject();
    const before = show(0);
    // The bars have only begun to move, so the line must still be where they are. The third data
    // come into that animation, which ends it: everything is in its new place at once, and the
    // path is another.
    expect(show(2)).toBe(before);
    expect(show(4)).not.toBe(before);
    expect(chart.Animation).toBeNull();
  });

  it('get another outline also where they stay', () => {
    const { chart, show } = makeProject();
    const getOutline = () => chart.getElem().querySelector('.zq-gantt-task')!.getAttribute('d');
    show(0);
    const before = getOutline();
    // The same hours, so there is no movement. The rounded corners have to show nevertheless, at
    // once and not only at the end of an animation.
    show(0, { borderRadius: '4px' });
    expect(getOutline()).not.toBe(before);
    chart.StopAnimation(true);
  });

  it('are there at once under a hand, also with the first new data', () => {
    const { chart, show } = makeProject();
    show(0);
    // Comes before the first change of data, which tests that the chart listens for a hand from
    // its first render and not only once something has been animated.
    chart.getElem().dispatchEvent(new TouchEvent('touchstart', { bubbles: true }));
    show(2);
    expect(chart.Animation).toBeNull();
    // The hand is lifted outside the chart, on the window. That has to count too, or later data
    // would never be animated again.
    window.dispatchEvent(new PointerEvent('pointerup'));
    show(4);
    expect(chart.Animation).not.toBeNull();
    chart.StopAnimation(true);
  });
});

describe('the theme', () => {
  function draw(behavior: string): Gantt {
    const context = makeContext();
    // Set before the chart is made, so that whatever reads the theme while it is built or drawn
    // finds this answer.
    context.getThemeBehavior = () => behavior;
    const chart = new Gantt(context);
    context.getStage().addChild(chart);
    // Hours 10 to 20 out of 48, which leaves room to pan both ways, and the 40 rows are more than
    // fit into 300 pixels.
    const viewport = { viewportStart: toIso(10), viewportEnd: toIso(20) };
    const options = { start: toIso(0), end: toIso(48), ...viewport, minorAxis: { scale: 'hours' } };
    const many = Array.from({ length: 40 }, (_, i) => makeRow(`Row ${i}`, makeTask(`Task ${i}`, 1, 9)));
    chart.render({ ...options, rows: many }, 400, 300);
    return chart;
  }

  // In brevin a slanted pan by 10 and 10 moves nothing, and one by 10 and 3 counts as sideways
  // only, so the rows stay. In tamsel the same 10 and 3 move both.
  test.each([
    ['brevin', 10, 10, false, false],
    ['brevin', 10, 3, true, false],
    ['tamsel', 10, 3, true, true],
    ['tamsel', 0, 0, false, false],
  ])('%s moves the view by %i and %i', (behavior, dx, dy, isMovedInTime, isScrolled) => {
    const chart = draw(behavior);
    const getPlace = () => [chart.getViewportStartTime(), chart.getViewportYBounds().yMin];
    const [time, y] = getPlace();
    chart.panBy(dx, dy);
    const place = getPlace();
    expect([place[0] !== time, place[1] !== y]).toEqual([isMovedInTime, isScrolled]);
  });

  it('may draw a line beside the labels, as high as the chart', () => {
    expect(draw('brevin').getElem().querySelector('.zq-gantt-majorvgridline')).toBeNull();
    const chart = draw('tamsel');
    const getHeight = () =>
      chart.getElem().querySelector('.zq-gantt-majorvgridline')!.getBoundingClientRect().height;
    const height = getHeight();
    chart.render(null, 400, 200);
    // The chart has become 100 lower, from 300 to 200, and the line with it. One kept from the
    // first render would still have its old height.
    expect(height - getHeight()).toBe(100);
  });
});
