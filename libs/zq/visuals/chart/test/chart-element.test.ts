/*
 * Binds `zq-chart` elements into a real browser page through Knockout and checks what comes back:
 * their text, the nodes found by locator, the data items, the observables written by two-way
 * bindings, and the events heard by the page. A typical test binds markup with observables, acts
 * by pointer, key, dispatched event or new data, waits, and then reads the chart again. Where an
 * observable changes, `whenReady` is awaited before reading, while effects that come with time are
 * polled. Some reactions to a dispatched click are read at once and so must be synchronous.
 */
import ko from 'knockout';
import { describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqchart';
import { Logger } from 'zqs/zqlogger';
import { liftFingers, touch } from '../../../test/fingers';
import { bind, whenReady } from '../../../test/page';
import { convertLocatorToSubId, convertSubIdToLocator } from '../element/chart-locators';

/**
 * The pointer positions used below, such as x 250 and y 120, and the legend that is too long for
 * its chart depend on this size.
 */
const STYLE = 'style="width: 500px; height: 300px"';
/**
 * The two series mirror each other, so a mixed-up series or item index shows in the value: series
 * 1, item 0 is 3, whereas series 0, item 0 is 1. They have no ids, so the chart knows them by
 * name, as 'Paint' in the drill and data item checks shows.
 */
const SERIES = [
  { name: 'Press', items: [1, 2, 3] },
  { name: 'Paint', items: [3, 2, 1] },
];

/**
 * The element is looked up anew at each call, so the helper finds the chart of the current test
 * and, after a second `bind`, the new one.
 */
const getChart = () => document.querySelector('zq-chart')!;
/**
 * The exclamation mark only quiets the type checker. The result can be null at run time, and
 * several tests rely on that to show that an item is not drawn or a legend entry does not exist.
 */
const getNode = (subId: string, parts: object) => getChart().getNodeBySubId({ subId, ...parts })!;

describe('attributes', () => {
  // A dot in an attribute name leads into a nested option, and hyphens become camel case:
  // `y2-axis.max` sets `max` in `y2Axis`. The text "100" must arrive as the number 100, "30%" must
  // stay a string, and JSON must arrive as an object.
  it('reach options inside others, as numbers where they are some', async () => {
    await bind(
      `<zq-chart ${STYLE} type="line" y2-axis.max="100" legend.size="30%" style-defaults.line-width="1"
        style-defaults.data-label-style='{"color":"red"}' style-defaults.marker-shape="star"></zq-chart>`,
    );
    const { y2Axis, legend, styleDefaults } = getChart();
    expect(y2Axis).toMatchObject({ max: 100 });
    expect(legend).toMatchObject({ size: '30%' });
    // Only the listed properties are compared, so whatever else `styleDefaults` holds doesn't
    // disturb the test.
    expect(styleDefaults).toMatchObject({
      lineWidth: 1,
      dataLabelStyle: { color: 'red' },
      markerShape: 'star',
    });
  });
});

describe('parts', () => {
  // Each row pairs a locator object with its string form. An index path gives one pair of brackets
  // for each level, so `[1, 0]` becomes `group[1][0]`.
  test.each([
    [{ subId: 'zq-chart-item', seriesIndex: 1, itemIndex: 2 }, 'dataItem[1][2]'],
    [{ subId: 'zq-chart-group', indexPath: [1, 0] }, 'group[1][0]'],
    [{ subId: 'zq-chart-series', index: 3 }, 'series[3]'],
    [{ subId: 'zq-chart-axis-title', axis: 'yAxis' }, 'yAxis:title'],
    [{ subId: 'zq-chart-reference-object', axis: 'xAxis', index: 1 }, 'xAxis:referenceObject[1]'],
    [{ subId: 'zq-legend-item', sectionIndexPath: [0], itemIndex: 2 }, 'legend:section[0]:item[2]'],
    [{ subId: 'zq-chart-tooltip' }, 'tooltip'],
    [{ subId: 'zq-chart-pie-center-label' }, 'pieCenterLabel'],
  ])('%j is %s inside', (locator, subId) => {
    expect(convertLocatorToSubId(locator)).toBe(subId);
    // The way back must give an equal object, with numbers as numbers and no additional defined
    // properties. A new kind of part therefore needs both conversions before its row can pass.
    expect(convertSubIdToLocator(subId)).toEqual(locator);
  });

  it('are found by tests, which find out what they are', async () => {
    await bind(
      `<zq-chart ${STYLE} type="bar" series="[[series]]" groups="[[groups]]" y-axis.title="Output"></zq-chart>`,
      {
        series: SERIES,
        groups: ['Jan', 'Feb', 'Mar'],
      },
    );
    // `as const` keeps each pair a tuple with literal names, so `subId` and `parts` keep their own
    // types when they are taken apart.
    for (const [subId, parts] of [
      ['zq-chart-item', { seriesIndex: 1, itemIndex: 2 }],
      ['zq-chart-series', { index: 1 }],
      ['zq-chart-group', { indexPath: [1] }],
      ['zq-chart-axis-title', { axis: 'yAxis' }],
    ] as const) {
      // The round trip goes from locator to node and back to an equal locator. The second argument
      // of `expect` names the part in the failure message, since the loop would otherwise not tell
      // which one failed.
      expect(getChart().getSubIdByNode(getNode(subId, parts)), subId).toEqual({ subId, ...parts });
    }
    // The series index is 1 and the group path is `[1]`. The joined text has to contain 'Feb', the
    // second of the three groups, which shows that the path counts from zero.
    expect(
      getNode('zq-chart-series', { index: 1 }).textContent +
        getNode('zq-chart-group', { indexPath: [1] }).textContent,
    ).toContain('Feb');
    expect(getChart().getDataItem(1, 0)).toMatchObject({ series: 'Paint', group: 'Jan', value: 3 });
    // There are only two series, so index 5 is out of range. The answer is null and not an
    // exception.
    expect(getChart().getDataItem(5, 0)).toBeNull();
    // The group names, series names and axis title all begin with a letter, so the filter leaves
    // texts that begin with a digit. The pattern skips the first of these and takes the second.
    const [, number] = [...getChart().querySelectorAll('text')].filter((text) =>
      /^\d/.test(text.textContent),
    );
    // Such a number is part of the chart's drawing but belongs to no part that a locator can name,
    // so its context must be null.
    expect(getChart().getContextByNode(number)).toBeNull();
    const item = getNode('zq-chart-item', { seriesIndex: 1, itemIndex: 2 });
    // The automation object takes the string form of the locator and must lead to the very same
    // element, not just to an equal one.
    expect(getChart().getAutomation()?.getDomElementForSubId('dataItem[1][2]')).toBe(item);
  });

  it('have the tip that is shown among them, also that of the data cursor', async () => {
    // The cursor position comes from the page and no pointer is involved. On a chart with groups,
    // x is a group index, so 1 lands on 'Feb'.
    const options = { series: SERIES, groups: ['Jan', 'Feb', 'Mar'], position: { x: 1, y: 2 } };
    await bind(
      `<zq-chart ${STYLE} type="line" series="[[series]]" groups="[[groups]]" data-cursor="on"
        data-cursor-position="[[position]]"></zq-chart>`,
      options,
    );
    expect(getNode('zq-chart-tooltip', {}).textContent).toContain('Feb');
  });
});

describe('the journey of data', () => {
  it('goes from nothing to series and back, and never leaves the page waiting', async () => {
    // The observable starts at null, so the first drawing happens without data and must show the
    // message for an empty chart.
    const series = ko.observable<object[] | null>(null);
    await bind(`<zq-chart ${STYLE} type="line" series="[[series]]" data-cursor="on"></zq-chart>`, { series });
    const readTexts = () => getChart().textContent;
    expect(readTexts()).toContain('No data to display');
    // The walk covers both kinds of nothing, an empty array and null, and comes to each from a
    // filled chart. A series left over from the step before would show up in the text.
    for (const value of [SERIES, [], SERIES, null]) {
      series(value);
      await whenReady();
      // `Boolean(value?.length)` is true for the two series and false for both `[]`, with length
      // 0, and null, where the chain gives undefined.
      expect(readTexts().includes('Press')).toBe(Boolean(value?.length));
    }
  });

  it('may change under the pointer, while the page keeps the cursor’s position', async () => {
    // `position` is bound with double braces, so the chart writes it back as the pointer moves.
    // The test reads the observable and not the chart's inner state.
    const [series, position] = [ko.observable<object[] | null>(SERIES), ko.observable<unknown>(null)];
    await bind(
      `<zq-chart ${STYLE} type="line" series="[[series]]" data-cursor="on" hover-behavior="dim"
        data-cursor-position="{{position}}"></zq-chart>`,
      { series, position },
    );
    await userEvent.hover(getChart(), { position: { x: 250, y: 120 } });
    // An observable is itself a function, so it can be handed to `expect.poll`, which calls it
    // again at each try and gets the current value.
    await expect.poll(position).toMatchObject({ x: expect.any(Number), y: expect.any(Number) });
    const shown = position();
    // The data goes away and comes back under a pointer that doesn't move. The bound position must
    // stay equal through both redraws; a null written in between would reach the page as a cursor
    // that has ended.
    for (const value of [null, SERIES]) {
      series(value);
      await whenReady();
      expect(position()).toEqual(shown);
    }
    // Moving 50 pixels on shows that the kept position was not frozen: the cursor still follows
    // the pointer after the redraws, and leaving the chart sets it to null.
    await userEvent.hover(getChart(), { position: { x: 300, y: 120 } });
    await expect.poll(position).not.toEqual(shown);
    await userEvent.unhover(getChart());
    await expect.poll(position).toBeNull();
  });

  it('may change while the user reads a tip', async () => {
    const series = ko.observable([{ name: 'Press', items: [6] }]);
    await bind(`<zq-chart ${STYLE} type="bar" series="[[series]]" groups="[[['Jan']]]"></zq-chart>`, {
      series,
    });
    // A hidden tip gives null, but a tip that isn't in the document gives undefined. The last
    // check, `toBeNull`, therefore passes only for a tip element that exists and is hidden.
    const readTip = () => {
      const tip = document.querySelector<HTMLElement>('[role="tooltip"]');
      return tip?.style.visibility === 'hidden' ? null : tip?.textContent;
    };
    await userEvent.hover(getNode('zq-chart-item', { seriesIndex: 0, itemIndex: 0 }));
    await expect.poll(readTip).toContain('6');
    // The pointer stays where it is, so the new text can't come from another mouse event. The
    // chart itself has to renew the tip from 6 to 7.
    series([{ name: 'Press', items: [7] }]);
    await expect.poll(readTip).toContain('7');
    await userEvent.unhover(getChart());
    await expect.poll(readTip).toBeNull();
  });

  it('may be animated while the pointer leaves, which ends the cursor', async () => {
    const [series, position] = [ko.observable(SERIES), ko.observable<unknown>(null)];
    await bind(
      `<zq-chart ${STYLE} type="line" series="[[series]]" data-cursor="on" data-cursor-position="{{position}}"
        animation-on-data-change="auto" style-defaults.animation-duration="300"></zq-chart>`,
      { series, position },
    );
    await userEvent.hover(getChart(), { position: { x: 250, y: 120 } });
    await expect.poll(position).not.toBeNull();
    series([{ name: 'Press', items: [3, 5, 4] }]);
    // Waiting until 'Paint' is gone makes sure that the new data has been taken up before the
    // pointer leaves. Without this step the pointer might leave while the old data is still drawn.
    await expect.poll(() => getChart().textContent).not.toContain('Paint');
    await userEvent.unhover(getChart());
    // The longer timeout leaves room for the animation of 300 ms and whatever follows it before
    // the position must have become null.
    await expect.poll(position, { timeout: 5000 }).toBeNull();
  });

  it('is at its end when the page is ready, animated as it may be', async () => {
    await bind(
      `<zq-chart ${STYLE} type="bar" series="[[series]]" groups="[[['Jan']]]" animation-on-display="alphaFade"
        style-defaults.animation-duration="300"></zq-chart>`,
      { series: SERIES },
    );
    // The inline style comes first, then the attribute, then 1 as the default. Both sources are
    // strings, so an opacity of "0" counts as true in the chain and is kept as 0; only an empty or
    // absent value falls through.
    const opacities = [...getChart().querySelectorAll('g')].map(({ style, attributes }) =>
      Number(style.opacity || attributes.getNamedItem('opacity')?.value || 1),
    );
    // The smallest value is taken because a single group still fading in is enough to break the
    // rule. A result of 1 means that `bind` came back after the fade had ended.
    expect(Math.min(...opacities)).toBe(1);
  });

  it('takes rows, each with its series and group', async () => {
    // Three rows make two series and two groups. Paint has no row for the second month, so the
    // counts must come from the distinct ids and not from the number of rows.
    const rows = [
      { machine: 'Press', month: 'Jan', output: 5 },
      { machine: 'Paint', month: 'Jan', output: 7 },
      { machine: 'Press', month: 'Feb', output: 6 },
    ];
    const data = new ArrayDataProvider(ko.observableArray(rows), { keyAttributes: '@index' });
    // The outer two brackets mark a binding and the inner ones an array, so `group-id` gets a path
    // with one name. The series template runs after the rows have been gathered: Press has two
    // items, which gives the name 'Press (2)'.
    await bind(
      `<zq-chart ${STYLE} type="bar" data="[[data]]">
        <template slot="itemTemplate" data-zq-as="row">
          <zq-chart-item series-id="[[row.data.machine]]" group-id="[[[row.data.month]]]"
            value="[[row.data.output]]"></zq-chart-item>
        </template>
        <template slot="seriesTemplate" data-zq-as="series">
          <zq-chart-series name="[[series.id + ' (' + series.items.length + ')']]"></zq-chart-series>
        </template>
      </zq-chart>`,
      { data },
    );
    expect(getChart().getSeries(0)).toMatchObject({ id: 'Press', name: 'Press (2)' });
    expect([getChart().getSeriesCount(), getChart().getGroupCount()]).toEqual([2, 2]);
    // Series 0 is Press and group 1 is 'Feb', which leads to the third row with the value 6.
    expect(getChart().getDataItem(0, 1)).toMatchObject({ value: 6, group: 'Feb' });
  });
});

it('keeps the series and groups whose templates fail', async () => {
  // The mock keeps the expected errors out of the log and counts them at the same time.
  const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  // Each row fits one table only in part: `names` has no entry for Paint, and `hours` has one
  // entry, so hour 1 finds nothing. Reading a property of undefined throws in one series template
  // and one group template.
  const rows = ['Press', 'Paint'].map((machine, i) => ({ machine, hour: i, output: 5 }));
  await bind(
    `<zq-chart ${STYLE} type="bar" data="[[data]]">
      <template slot="itemTemplate" data-zq-as="row">
        <zq-chart-item series-id="[[row.data.machine]]" group-id="[[[row.data.hour]]]" value="[[row.data.output]]">
        </zq-chart-item>
      </template>
      <template slot="seriesTemplate" data-zq-as="series">
        <zq-chart-series name="[[names[series.id].short]]"></zq-chart-series>
      </template>
      <template slot="groupTemplate" data-zq-as="group">
        <zq-chart-group name="[[hours[group.ids[0]].name]]"></zq-chart-group>
      </template>
    </zq-chart>`,
    {
      data: new ArrayDataProvider(rows, { keyAttributes: 'machine' }),
      names: { Press: { short: 'P' } },
      hours: [{ name: 'Midnight' }],
    },
  );
  // Press gets its short name from the template. Paint, whose template throws, stays in the chart
  // and falls back to its id as the name.
  expect([0, 1].map((i) => getChart().getSeries(i))).toMatchObject([{ name: 'P' }, { name: 'Paint' }]);
  expect(getChart().textContent).toContain('Midnight');
  expect(getChart().getGroupCount()).toBe(2);
  // One error for each failing template makes two. A larger number would mean that a failure is
  // reported again, for example at another drawing.
  expect(error).toHaveBeenCalledTimes(2);
});

it('looks as the theme has it where the page binds nothing to an axis yet', async () => {
  const getStyles = async (attributes: string) => {
    await bind(`<zq-chart ${STYLE} type="line" series="[[series]]" ${attributes}></zq-chart>`, {
      series: SERIES,
    });
    const parts = [...getChart().querySelectorAll('line, text')].map((part) => getComputedStyle(part));
    // `getComputedStyle` returns a live object, so the values are turned into strings before the
    // body is emptied. Read after that, the styles of the detached elements would be empty and
    // each comparison would pass for nothing.
    const styles = parts.map(({ stroke, fill, fontSize }) => `${stroke} ${fill} ${fontSize}`);
    document.body.replaceChildren();
    return styles;
  };
  const styles = await getStyles('');
  // The arrays are compared in document order and with their lengths, so a line or label that is
  // missing also counts as a difference. Null for an axis, or for a part of it, has to leave the
  // theme's defaults in place.
  expect(await getStyles('y-axis="[[null]]"')).toEqual(styles);
  expect(await getStyles('y-axis.tick-label="[[null]]" y-axis.major-tick="[[null]]"')).toEqual(styles);
});

describe('the legend', () => {
  it('leaves out series without a name', async () => {
    // The rows are bare numbers keyed by index, and the template names neither a series nor a
    // group. All three fall into one series, while each row makes its own group, hence the counts
    // 1 and 3.
    const data = new ArrayDataProvider([5, 7, 6], { keyAttributes: '@index' });
    await bind(
      `<zq-chart ${STYLE} type="scatter" data="[[data]]">
        <template slot="itemTemplate" data-zq-as="row">
          <zq-chart-item x="[[row.index]]" y="[[row.data]]"></zq-chart-item>
        </template>
      </zq-chart>`,
      { data },
    );
    expect([getChart().getSeriesCount(), getChart().getGroupCount()]).toEqual([1, 3]);
    expect(getNode('zq-legend-item', { sectionIndexPath: [0], itemIndex: 0 })).toBeNull();
  });

  it('shows the series under the pointer, however long it is', async () => {
    // Thirty entries don't fit into a legend 300 pixels high at most, so the last one begins out
    // of sight. The check before the hover proves this, as otherwise the later one would show
    // nothing.
    const series = Array.from({ length: 30 }, (_, id) => ({ id, name: `Press ${id}`, items: [1] }));
    await bind(
      `<zq-chart ${STYLE} type="bar" series="[[series]]" groups="[[['Jan']]]" hover-behavior="dim"></zq-chart>`,
      { series },
    );
    const getItem = (itemIndex: number) => getNode('zq-legend-item', { sectionIndexPath: [0], itemIndex });
    const isInSight = (item: Element) =>
      item.getBoundingClientRect().bottom <= getChart().getBoundingClientRect().bottom;
    expect(isInSight(getItem(29))).toBe(false);
    await userEvent.hover(getNode('zq-chart-item', { seriesIndex: 29, itemIndex: 0 }));
    await expect.poll(() => isInSight(getItem(29))).toBe(true);
    // The legend dims along with the chart: entry 28 has an opacity attribute and entry 29, whose
    // bar is under the pointer, has none.
    expect([28, 29].map((i) => getItem(i).getAttribute('opacity') !== null)).toEqual([true, false]);
  });

  it('hides a series, lets the axes follow, and says so', async () => {
    const hidden = ko.observable<unknown[]>([]);
    await bind(
      `<zq-chart ${STYLE} type="bar" series="[[series]]" groups="[[groups]]" hidden-categories="{{hidden}}"
        hide-and-show-behavior="withRescale"></zq-chart>`,
      {
        hidden,
        groups: ['Jan'],
        series: [
          { name: 'Press', items: [2] },
          { name: 'Paint', items: [900] },
        ],
      },
    );
    // The value 900 stretches the axis up to a label of 1,000. With Paint hidden only the value 2
    // counts, so the disappearance of that label shows that the axis was scaled again.
    expect(getChart().textContent).toContain('1,000');
    getNode('zq-chart-series', { index: 1 }).dispatchEvent(new MouseEvent('click', { bubbles: true }));
    // The observable, the axis and the missing bar are read right after the click, so hiding by
    // the user must be complete when the event returns. The change made by the page further down
    // has to wait for `whenReady`.
    expect(hidden()).toEqual(['Paint']);
    expect(getChart().textContent).not.toContain('1,000');
    expect(getNode('zq-chart-item', { seriesIndex: 1, itemIndex: 0 })).toBeNull();
    hidden([]);
    await whenReady();
    expect(getNode('zq-chart-item', { seriesIndex: 1, itemIndex: 0 })).not.toBeNull();
  });
});

it('can be scrolled as far as a series reaches that comes back', async () => {
  // The first series reaches from 0 to 9 and the second from 0 to 90. The second starts hidden and
  // the viewport is 0 to 9, so at first the visible part is all there is to scroll.
  const [near, far] = [9, 90].map((last) => ({
    name: `To ${last}`,
    items: [0, last].map((x) => ({ x, y: 1 })),
  }));
  await bind(
    `<zq-chart ${STYLE} type="scatter" zoom-and-scroll="live" series="[[series]]" hidden-categories="[[['To 90']]]"
      hide-and-show-behavior="withRescale" x-axis.viewport-min="0" x-axis.viewport-max="9"></zq-chart>`,
    { series: [near, far] },
  );
  const getLength = () => {
    const thumbs = [...getChart().querySelectorAll('.zq-lumo-scrollbar-thumb')];
    // The widest thumb is the horizontal one. Its width stands for the share of the whole range
    // that is in view.
    return Math.max(...thumbs.map((thumb) => thumb.getBoundingClientRect().width));
  };
  const before = getLength();
  const click = () =>
    getNode('zq-chart-series', { index: 1 }).dispatchEvent(new MouseEvent('click', { bubbles: true }));
  click();
  // With the long series back, 9 of 90 units are in view, about a tenth of the former length. The
  // limit of a fifth leaves room for rounding and for the ends of the bar.
  expect(getLength()).toBeLessThan(before / 5);
  click();
  expect(getLength()).toBeCloseTo(before);
});

it('has a legend whose sections stay closed when other data comes', async () => {
  const series = ko.observable(SERIES);
  await bind(
    `<zq-chart ${STYLE} type="bar" series="[[series]]" groups="[[['Jan']]]" legend="[[legend]]"></zq-chart>`,
    { series, legend: { seriesSection: { title: 'Halls', collapsible: 'on' } } },
  );
  const getTitle = () =>
    [...getChart().querySelectorAll('text')].find((text) => text.textContent === 'Halls')!;
  expect(getChart().textContent).toContain('Press');
  getTitle().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(getChart().textContent).not.toContain('Press');
  // The copy holds the same two objects in a new array, which counts as other data. The closed
  // section is the user's doing and must outlast it, although the bound `legend` option never says
  // that it is closed.
  series([...SERIES]);
  await whenReady();
  expect(getChart().textContent).not.toContain('Press');
});

describe('the keyboard', () => {
  it('goes on from the legend after that has hidden a series', async () => {
    await bind(
      `<zq-chart ${STYLE} type="bar" series="[[series]]" groups="[[groups]]" drilling="on"
        hide-and-show-behavior="withRescale"></zq-chart><button>Next</button>`,
      { series: SERIES, groups: ['Jan', 'Feb', 'Mar'].map((name) => ({ name, drilling: 'on' })) },
    );
    // The focus stays on the chart while `aria-activedescendant` names the part that is active. If
    // the attribute is absent, the empty id finds no element and the optional chains below give
    // undefined.
    const getActive = () => document.getElementById(getChart().getAttribute('aria-activedescendant') ?? '');
    await userEvent.keyboard('{Tab}{Tab}');
    expect(getActive()?.getAttribute('aria-label')).toContain('Jan');
    // An active element inside a hidden one would not be read out by a screen reader.
    expect(getActive()?.hasAttribute('aria-hidden')).toBe(false);
    // Enter on the legend entry hides the series and makes the chart draw again. The active part
    // must still be the entry for Press, so that the next Tab leaves the chart for the button.
    await userEvent.keyboard('{Tab}{Enter}');
    expect(getActive()?.getAttribute('aria-label')).toContain('Press');
    await userEvent.keyboard('{Tab}');
    expect(document.activeElement?.textContent).toBe('Next');
  });
});

describe('the selection', () => {
  it('is known by ids, survives other data, and marks what the page selects', async () => {
    const [selection, series] = [ko.observable<unknown[]>(['b']), ko.observable<object[]>([])];
    // Only the value of item 'a' depends on the argument. The ids stay the same, so a second call
    // makes new objects for the same items.
    const makeItems = (value: number) => [
      {
        name: 'Press',
        items: [
          { id: 'a', value },
          { id: 'b', value: 2 },
        ],
      },
    ];
    series(makeItems(1));
    await bind(
      `<zq-chart ${STYLE} type="bar" selection-mode="multiple" selection="{{selection}}" series="[[series]]"
        groups="[[groups]]"></zq-chart>`,
      { selection, series, groups: ['Jan', 'Feb'] },
    );
    const readSelected = () => [0, 1].map((itemIndex) => getChart().getDataItem(0, itemIndex)?.selected);
    expect(readSelected()).toEqual([false, true]);
    const init = { bubbles: true, ctrlKey: true };
    // With Control the click adds to the selection. The ids stand in the order in which they were
    // selected, so 'a' comes after the 'b' given by the page.
    getNode('zq-chart-item', { seriesIndex: 0, itemIndex: 0 }).dispatchEvent(new MouseEvent('click', init));
    expect(selection()).toEqual(['b', 'a']);
    series(makeItems(7));
    await whenReady();
    expect(readSelected()).toEqual([true, true]);
    expect(selection()).toEqual(['b', 'a']);
  });
});

describe('what the user does', () => {
  it('selects a reading, and no other one when live data slide', async () => {
    // Nine readings, one minute apart, have the values 1 to 9, and the chart sees a window of six.
    // The items have no ids, so nothing but the data itself can tell a reading from its neighbour.
    const readings = Array.from({ length: 9 }, (_, i) => ({
      x: new Date(2026, 1, 1, 8, i).toISOString(),
      value: i + 1,
    }));
    const [from, selection] = [ko.observable(0), ko.observable([])];
    const series = ko.pureComputed(() => [{ id: 'a', items: readings.slice(from(), from() + 6) }]);
    await bind(
      `<zq-chart ${STYLE} type="bar" time-axis-type="mixedFrequency" selection-mode="single" series="[[series]]"
        selection="{{selection}}"></zq-chart>`,
      { series, selection },
    );
    const init = { bubbles: true };
    getNode('zq-chart-item', { seriesIndex: 0, itemIndex: 4 }).dispatchEvent(new MouseEvent('click', init));
    const readSelected = () =>
      readings.map((_, i) => getChart().getDataItem(0, i)).filter((item) => item?.selected);
    // The reading with value 5 is item 4, then 3, then 1 as the window slides, and it is in all
    // three windows. A selection kept by position would move on to the values 6 and 8.
    for (const start of [0, 1, 3]) {
      from(start);
      await whenReady();
      expect(readSelected()).toMatchObject([{ value: 5 }]);
    }
  });

  it('moves the data for good, and loses neither his selection nor his place', async () => {
    const items = Array.from({ length: 40 }, (_, i) => ({ id: `i${i}`, value: 1 + (i % 7) }));
    const [series, changes] = [ko.observable([{ name: 'Press', items }]), vi.fn()];
    // The viewport from 9.5 to 19.5 shows ten whole groups, i10 to i19, so one group is a tenth of
    // the plot area wide.
    await bind(
      `<zq-chart ${STYLE} type="bar" selection-mode="single" selection="[[['i12']]]" series="[[series]]"
        groups="[[groups]]" zoom-and-scroll="live" x-axis="[[xAxis]]" on-zq-viewport-change="[[changes]]"></zq-chart>`,
      { series, changes, groups: items.map(({ id }) => id), xAxis: { viewportMin: 9.5, viewportMax: 19.5 } },
    );
    const { bounds } = getChart().getPlotArea()!;
    const { left, top } = getChart().getBoundingClientRect();
    const place = (dx: number) => ({
      bubbles: true,
      clientX: left + bounds.x + bounds.width / 2 + dx,
      clientY: top + bounds.y + 5,
    });
    getNode('plotArea', {}).dispatchEvent(new MouseEvent('mousedown', place(0)));
    for (const step of [1, 2, 3]) {
      // Three steps of a thirtieth to the left add up to one group. The view moves from 9.5 to
      // 10.5, which makes i11 the first and i20 the last group in the event. Waiting a frame lets
      // the chart handle each step on its own.
      document.dispatchEvent(new MouseEvent('mousemove', place((-step * bounds.width) / 30)));
      await new Promise(requestAnimationFrame);
    }
    document.dispatchEvent(new MouseEvent('mouseup', place(-bounds.width / 10)));
    await expect.poll(() => changes.mock.calls.length).toBe(1);
    expect(changes.mock.calls[0][0].detail).toMatchObject({ startGroup: 'i11', endGroup: 'i20' });
    expect(getChart().getDataItem(0, 12)?.selected).toBe(true);
    series([{ name: 'Press', items: items.map((item) => ({ ...item, value: 2 })) }]);
    await whenReady();
    // The page's own options still say 9.5 to 19.5, where item 20 would be out of view. That it
    // has a node after the new data shows that the user's place wins.
    expect(getNode('zq-chart-item', { seriesIndex: 0, itemIndex: 20 })).not.toBeNull();
    expect(getNode('zq-chart-item', { seriesIndex: 0, itemIndex: 9 })).toBeNull();
  });

  it('stays in view as long as it is there, when the page takes old groups away and adds new ones', async () => {
    const list = (from: number) => Array.from({ length: 40 }, (_, i) => from + i);
    const [groups, series] = [ko.observable<string[]>([]), ko.observable<object[]>([])];
    // A group's value depends on its number and not on its index, so g5 has the same bar wherever
    // it stands in the list. Groups and series are always changed together, which keeps them
    // equally long.
    const begin = (from: number) => {
      groups(list(from).map((i) => `g${i}`));
      series([{ items: list(from).map((i) => 1 + (i % 7)) }]);
    };
    begin(0);
    await bind(
      `<zq-chart ${STYLE} type="bar" zoom-and-scroll="live" series="[[series]]" groups="[[groups]]"></zq-chart>`,
      { series, groups },
    );
    // Several keys in a frame zoom further than one after the other.
    const press = async (keys: string) => {
      for (const key of keys) {
        await userEvent.keyboard(key);
        await new Promise(requestAnimationFrame);
      }
    };
    await userEvent.keyboard('{Tab}');
    await press('+++');
    // Names are collected here and not indexes. When the list slides, equal names mean that the
    // view has followed the groups to their new indexes.
    const getSeen = () =>
      groups().filter((_, itemIndex) => getNode('zq-chart-item', { seriesIndex: 0, itemIndex }) !== null);
    const seen = getSeen();
    expect(seen.length).toBeLessThan(30);
    for (const from of [1, 2, 3]) {
      begin(from);
      await whenReady();
    }
    expect(getSeen()).toEqual(seen);
    // None of the groups seen before is in g100 to g139, so there is nothing to follow. Only the
    // extent of the view, counted in groups, has to stay.
    begin(100);
    await whenReady();
    expect(getSeen()).toHaveLength(seen.length);
    // Whoever has zoomed out again sees all that comes.
    await press('------');
    begin(104);
    await whenReady();
    expect(getSeen()).toEqual(groups());
  });

  it('shows what lies below the window of the overview, also when that is held and groups come and go', async () => {
    const list = Array.from({ length: 41 }, (_, i) => `g${i}`);
    // The chart gets g0 to g39 and later g1 to g40. The number of groups stays 40, so the series
    // with its 40 equal values fits both lists and only the names change.
    const groups = ko.observable(list.slice(0, 40));
    await bind(
      `<zq-chart ${STYLE} type="bar" zoom-and-scroll="live" overview.rendered="on" x-axis.viewport-min="10"
        x-axis.viewport-max="20" series="[[series]]" groups="[[groups]]"></zq-chart>`,
      { series: [{ items: list.slice(1).map(() => 5) }], groups },
    );
    const overviewWindow = getChart().querySelector('[cursor="move"] > rect')!;
    // The rectangle is measured once, before the press. The later places are then relative to
    // where the window was grabbed and not to where it has moved.
    const { x, y, width, height } = overviewWindow.getBoundingClientRect();
    const place = (dx: number) => ({ bubbles: true, clientX: x + width / 2 + dx, clientY: y + height / 2 });
    overviewWindow.dispatchEvent(new MouseEvent('mousedown', place(0)));
    document.dispatchEvent(new MouseEvent('mousemove', place(50)));
    await new Promise(requestAnimationFrame);
    // Here the result is a list of indexes, unlike in the test before. While the user holds the
    // window it stays at its place in the overview, and the names slide by below it.
    const getSeen = () => {
      const labels = Array.from(getChart().querySelectorAll('text'), ({ textContent }) => textContent);
      return groups().flatMap((name, i) => (labels.includes(name) ? i : []));
    };
    const seen = getSeen();
    // Forty groups across less than 500 pixels make each narrower than 12.5, so 50 pixels are at
    // least four groups. The view began at 10 and must now begin beyond 11.
    expect(seen[0]).toBeGreaterThan(11);
    groups(list.slice(1));
    await whenReady();
    expect(getSeen()).toEqual(seen);
    document.dispatchEvent(new MouseEvent('mouseup', place(50)));
  });

  it('stays in view along both axes, however he got there', async () => {
    // The items are, in order, at (0, 10), (10, 20), (10, 10) and (20, 0). Both ranges run from 0
    // to 20, so item 2 lies right in the middle and is the one that stays when both axes are
    // enlarged.
    const [left, top, others] = [{ x: 0, y: 10 }, { x: 10, y: 20 }, [10, 20].map((x) => ({ x, y: 20 - x }))];
    const series = ko.observable([{ name: 'Press', items: [left, top, ...others] }]);
    await bind(`<zq-chart ${STYLE} type="scatter" zoom-and-scroll="live" series="[[series]]"></zq-chart>`, {
      series,
    });
    await userEvent.keyboard('{Tab}++');
    await new Promise(requestAnimationFrame);
    const isInView = (itemIndex: number) => getNode('zq-chart-item', { seriesIndex: 0, itemIndex }) !== null;
    expect([0, 1, 2].map(isInView)).toEqual([false, false, true]);
    // The last thumb is the one that moves up and down. Dragging it by 9 pixels changes the
    // vertical axis by another way than the keys did, and both results must outlast the new data.
    const thumb = [...getChart().querySelectorAll('.zq-lumo-scrollbar-thumb')].at(-1)!;
    const { x, y, height } = thumb.getBoundingClientRect();
    const place = (dy: number) => ({ bubbles: true, clientX: x + 1, clientY: y + height / 2 + dy });
    thumb.dispatchEvent(new MouseEvent('mousedown', place(0)));
    for (const type of ['mousemove', 'mouseup']) document.dispatchEvent(new MouseEvent(type, place(-9)));
    await new Promise(requestAnimationFrame);
    series([...series()]);
    await whenReady();
    expect([0, 1, 2].map(isInView)).toEqual([false, false, true]);
  });

  it('stays in view until the page wants another part to be seen', async () => {
    const items = Array.from({ length: 11 }, (_, x) => ({ x, y: 5 }));
    // `from` starts without a value, so at first the page binds the viewport but asks for nothing
    // and the user may zoom freely.
    const [min, title, from] = [ko.observable(0), ko.observable('Time'), ko.observable<number>()];
    await bind(
      `<zq-chart ${STYLE} type="scatter" zoom-and-scroll="live" series="[[series]]" x-axis.min="[[min]]"
        x-axis.title="[[title]]" x-axis.viewport-min="[[from]]" y-axis.min="0" y-axis.max="10"></zq-chart>`,
      { series: [{ items }], min, title, from },
    );
    await userEvent.keyboard('{Tab}++');
    await new Promise(requestAnimationFrame);
    const isInView = (itemIndex: number) => getNode('zq-chart-item', { seriesIndex: 0, itemIndex }) !== null;
    expect([0, 5].map(isInView)).toEqual([false, true]);
    // Neither a new minimum nor a new title asks for another part to be seen. The new title in the
    // text proves that the chart was drawn again, so the unchanged view isn't just the old
    // drawing.
    min(-1);
    title('Hours');
    await whenReady();
    expect(getChart().textContent).toContain('Hours');
    expect([0, 5].map(isInView)).toEqual([false, true]);
    // Now the bound viewport itself changes, which is a wish of the page and goes before the
    // user's zoom: item 0 comes into view.
    from(0);
    await whenReady();
    expect([0, 5].map(isInView)).toEqual([true, true]);
  });

  it('is told with the data behind it', async () => {
    const [drill, itemDrill] = [vi.fn(), vi.fn()];
    await bind(
      `<zq-chart ${STYLE} type="bar" drilling="on" series="[[series]]" groups="[[groups]]"
        on-zq-drill="[[drill]]" on-zq-item-drill="[[itemDrill]]"></zq-chart>`,
      { drill, itemDrill, series: SERIES, groups: ['Jan', 'Feb', 'Mar'] },
    );
    getNode('zq-chart-item', { seriesIndex: 0, itemIndex: 2 }).dispatchEvent(
      new MouseEvent('click', { bubbles: true }),
    );
    for (const { mock } of [drill, itemDrill]) {
      // The comparison of the whole list demands one call for each listener. The third item of
      // Press has the value 3 in the group 'Mar'.
      expect(mock.calls.map(([{ detail }]) => detail)).toMatchObject([
        { series: 'Press', group: 'Mar', data: 3 },
      ]);
    }
  });
});

it('lets a finger drag items out', async () => {
  // Registered before the first touch, so the fingers are lifted even if an expectation fails
  // halfway and the next test begins without one on the screen.
  onTestFinished(liftFingers);
  await bind(
    `<zq-chart ${STYLE} type="bar" series="[[series]]" dnd='{"drag": {"items": {"dataTypes": "text/x"}}}'></zq-chart>`,
    { series: SERIES },
  );
  // The finger may drag at once, without resting first.
  getChart().querySelector('svg')!.parentElement!.style.touchAction = 'none';
  // The data has to be read inside the listener, since a `DataTransfer` gives its content away
  // only while the event is being handled. The mock keeps what was returned for the check at the
  // end.
  const getData = vi.fn(({ dataTransfer }: DragEvent) => dataTransfer!.getData('text/x'));
  getChart().addEventListener('dragstart', getData);
  // The first bar of Paint has the highest value, 3, so a point 20 pixels below its top is still
  // on the bar.
  const { x, y, width } = getNode('zq-chart-item', { seriesIndex: 1, itemIndex: 0 }).getBoundingClientRect();
  await touch('Start', { x: x + width / 2, y: y + 20 });
  await touch('Move', { x: x + 80, y: y + 40 });
  await touch('End');
  expect(getData).toHaveReturnedWith(expect.stringContaining('Paint'));
});
