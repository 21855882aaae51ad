import ko from 'knockout';
import fontUrl from 'lucide-static/font/lucide.woff2?url';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { Components } from 'zqs/zqcomponentcore';
import { Config } from 'zqs/zqconfig';
import { Context as BusyContext } from 'zqs/zqcontext';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import type { Playable } from 'zqs/zqlumo-toolkit';
import { StallingProvider } from '../../../data/test/stalling-provider';
import { bind, whenReady } from '../../../test/page';
import { Bars, type ZqTestBars } from './machine-bars';

type BarsElement = HTMLElementTagNameMap['zq-test-bars'];

const getElement = () => document.querySelector<BarsElement>('zq-test-bars')!;
const getWidget = () =>
  Components.__GetWidgetConstructor(getElement(), 'zqTestBars')?.('instance') as ZqTestBars;
const getBars = () => getWidget()._component as Bars;
const getDrawn = () => getBars().getOptions();
const getLoads = () => getDrawn().bars?.map(({ load }) => load);

const ROWS = [
  { id: 'M1', load: 10 },
  { id: 'M2', load: 20 },
];

/** Rows that come when the test says so. */
function promiseRows() {
  let resolve!: (rows: typeof ROWS) => void;
  const promise = new Promise<typeof ROWS>((resolveRows) => {
    resolve = resolveRows;
  });
  return { promise, resolve };
}

beforeEach(() => {
  const style = document.createElement('style');
  style.textContent = `zq-test-bars { width: 200px; height: 100px }
    .zq-test-bar-style { color: rgb(1, 2, 3); font: italic 15px "Some Font" }`;
  document.body.append(style);
});

describe('what changes', () => {
  it('is drawn once, with the styles of the theme under those of the page', async () => {
    const viewModel = { bars: ko.observable(ROWS), barStyle: ko.observable({ fontSize: '20px' }) };
    await bind('<zq-test-bars bars="[[bars]]" bar-style="[[barStyle]]"></zq-test-bars>', viewModel);
    expect(getBars().calls).toEqual(['render 200x100']);
    expect(getDrawn().barStyle).toEqual({
      color: 'rgb(1, 2, 3)',
      fontFamily: "'Some Font'",
      fontSize: '20px',
      fontStyle: 'italic',
    });
    viewModel.bars([{ id: 'M3', load: 5 }]);
    getElement().barStyle = { color: 'red' };
    getElement().selection = ['M3'];
    await whenReady();
    expect(getBars().calls).toEqual(['render 200x100', 'render 200x100']);
    expect(getDrawn()).toMatchObject({ bars: [{ load: 5 }], barStyle: { color: 'red' }, selection: ['M3'] });
    expect(getElement().barStyle).toEqual({ color: 'red' });
  });

  it('is selected without a new drawing, unless one is due anyway', async () => {
    await bind('<zq-test-bars></zq-test-bars>');
    const bars = getBars();
    bars.calls = [];
    getElement().selection = ['M1'];
    expect(bars.calls).toEqual(['select M1']);
    getElement().selection = ['M1'];
    getElement().bars = ROWS;
    getElement().selection = ['M2'];
    await whenReady();
    expect(bars.calls).toEqual(['select M1', 'render 200x100']);
    getElement().selection = undefined;
    expect(bars.calls.slice(2)).toEqual(['select ']);
  });

  it('comes from the user without a new drawing, while its listeners may ask for one', async () => {
    const selection = ko.observable<string[]>([]);
    await bind('<zq-test-bars selection="{{selection}}"></zq-test-bars>', { selection });
    const bars = getBars();
    bars.calls = [];
    bars.selectByUser(['M2']);
    expect(selection()).toEqual(['M2']);
    await whenReady();
    expect(bars.calls).toEqual([]);
    getElement().addEventListener('selectionChanged', () => {
      getElement().bars = ROWS;
    });
    bars.selectByUser(['M1']);
    await whenReady();
    expect(bars.calls).toEqual(['render 200x100']);
  });

  it('stays the choice of the user when older data comes late', async () => {
    const { promise, resolve } = promiseRows();
    const ready = bind('<zq-test-bars bars="[[bars]]"></zq-test-bars>', { bars: promise });
    await vi.waitFor(() => expect(getBars()).toBeDefined());
    getBars().selectByUser(['M2']);
    resolve(ROWS);
    await ready;
    expect(getDrawn()).toMatchObject({ bars: ROWS, selection: ['M2'] });
  });
});

describe('readiness', () => {
  it('waits for the component, and for the last of what was set', async () => {
    await bind('<zq-test-bars></zq-test-bars>');
    const busyContext = BusyContext.getPageContext().getBusyContext();
    getBars().isAnimated = true;
    getElement().bars = ROWS;
    const isReady = getElement().whenReady();
    await vi.waitFor(() => expect(getLoads()).toEqual([10, 20]));
    expect(busyContext.isReady()).toBe(false);
    const late = promiseRows();
    getElement().bars = late.promise;
    getBars().RenderComplete();
    await vi.waitFor(() => expect(getWidget()._numDeferredObjs).toBe(1));
    getBars().RenderComplete();
    expect(busyContext.isReady()).toBe(false);
    const status = getElement().querySelector('[role="status"]')!;
    await vi.waitFor(() => expect(status.textContent).toBe('Loading…'));
    getBars().isAnimated = false;
    late.resolve([]);
    expect(await isReady).toBe(true);
    await whenReady();
    expect([getLoads(), status.textContent]).toEqual([[], '']);
  });

  it('comes also when data fails or the drawing does', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    await bind('<zq-test-bars bars="[[bars]]"></zq-test-bars>', {
      bars: Promise.reject(new Error('offline')),
    });
    expect(getLoads()).toEqual([]);
    vi.spyOn(getBars(), 'render').mockImplementation(() => {
      throw new Error('impossible');
    });
    getElement().bars = ROWS;
    await whenReady();
    expect(error).toHaveBeenCalledTimes(2);
    error.mockRestore();
  });

  it('does not wait for an element that has left the page, which is drawn when it comes back', async () => {
    const main = await bind('<zq-test-bars></zq-test-bars>');
    const element = getElement();
    const widget = getWidget();
    element.bars = new Promise(() => {});
    await vi.waitFor(() => expect(widget._numDeferredObjs).toBe(1));
    element.remove();
    await whenReady();
    element.bars = ROWS;
    main.append(element);
    await whenReady();
    expect((widget._component as Bars).getOptions().bars).toEqual(ROWS);
  });
});

describe('the size', () => {
  const resize = async (width: number) => {
    getElement().style.width = `${width}px`;
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
  };

  it('is followed when it changes enough, and only while it shall be', async () => {
    await bind('<zq-test-bars></zq-test-bars>');
    const bars = getBars();
    await resize(204);
    expect(bars.calls).toEqual(['render 200x100']);
    await resize(205);
    expect(bars.calls).toEqual(['render 200x100', 'render 205x100']);
    getElement().trackResize = 'off';
    await whenReady();
    bars.calls = [];
    await resize(300);
    expect(bars.calls).toEqual([]);
    getElement().trackResize = 'on';
    await whenReady();
    expect(bars.calls).toEqual(['render 300x100']);
  });

  it('changes without new options, but never without those that still wait', async () => {
    await bind('<zq-test-bars></zq-test-bars>');
    const known = getDrawn();
    await resize(300);
    expect(getDrawn()).toBe(known);
    let draw = () => {};
    const whenDue = new Promise<void>((resolve) => {
      draw = resolve;
    });
    vi.spyOn(getWidget(), '_GetThrottlePromise').mockReturnValue(whenDue);
    getElement().bars = ROWS;
    await resize(400);
    const loads = getLoads();
    draw();
    await whenReady();
    expect(loads).toEqual([10, 20]);
    expect(getBars().calls).toEqual(['render 200x100', 'render 300x100', 'render 400x100']);
  });

  it('is waited for while the element is hidden', async () => {
    const main = await bind('<div hidden><zq-test-bars track-resize="off"></zq-test-bars></div>');
    expect(getBars().calls).toEqual([]);
    getElement().bars = ROWS;
    await whenReady();
    expect(getBars().calls).toEqual([]);
    (main.firstElementChild as HTMLElement).hidden = false;
    await vi.waitFor(() => expect(getBars().calls).toEqual(['render 200x100']));
    expect(getLoads()).toEqual([10, 20]);
  });

  it('is found again after the element was hidden for less than a frame', async () => {
    await bind('<zq-test-bars></zq-test-bars>');
    await resize(300);
    const element = getElement();
    element.hidden = true;
    element.refresh();
    element.hidden = false;
    element.bars = ROWS;
    await vi.waitFor(() => expect(getLoads()).toEqual([10, 20]));
  });

  it('is waited for by data that arrives when the element is hidden', async () => {
    const main = await bind('<div><zq-test-bars track-resize="off"></zq-test-bars></div>');
    const bars = getBars();
    let give = (_rows: typeof ROWS) => {};
    getElement().bars = new Promise((resolve) => {
      give = resolve;
    });
    await vi.waitFor(() => expect(getWidget()._numDeferredObjs).toBe(1));
    const room = main.firstElementChild as HTMLElement;
    room.hidden = true;
    give(ROWS);
    await whenReady();
    expect(bars.calls).toEqual(['render 200x100']);
    room.hidden = false;
    await vi.waitFor(() => expect(bars.calls).toHaveLength(2));
    await whenReady();
    expect(getLoads()).toEqual([10, 20]);
  });
});

it.each([
  { role: null, tabindex: '0' },
  { role: 'figure', tabindex: '0' },
  { role: 'img', tabindex: null },
])('has tabindex $tabindex where the page gives it the role $role', async ({ role, tabindex }) => {
  await bind(`<zq-test-bars ${role ? `role="${role}"` : ''}></zq-test-bars>`);
  expect(getElement().getAttribute('tabindex')).toBe(tabindex);
});

it('has larger texts as soon as the user has chosen them', async () => {
  const style = document.createElement('style');
  style.textContent = 'zq-test-bars { height: 5rem } .zq-test-bar-style { font-size: 1rem }';
  document.body.append(style);
  await bind('<zq-test-bars></zq-test-bars>');
  expect(getDrawn().barStyle).toMatchObject({ fontSize: '16px' });
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  document.documentElement.style.fontSize = '200%';
  await vi.waitFor(() => expect(getDrawn().barStyle).toMatchObject({ fontSize: '32px' }));
});

it('draws nothing anew far outside of the window, until people come near', async () => {
  await bind('<div style="height: 5000px"></div><zq-test-bars></zq-test-bars>');
  const bars = getBars();
  expect(bars.calls).toEqual(['render 200x100']);
  await vi.waitFor(() => expect(getWidget()._isFarAway).toBe(true));
  getElement().bars = [];
  getElement().bars = ROWS;
  await whenReady();
  expect(bars.calls).toEqual(['render 200x100']);
  getElement().scrollIntoView();
  await vi.waitFor(() => expect(bars.calls).toEqual(['render 200x100', 'render 200x100']));
  expect(getLoads()).toEqual([10, 20]);
});

it('is drawn for paper at its width there, also where nobody has scrolled to, and for the screen again', async () => {
  await bind(`<style>@media print { zq-test-bars { width: 150px !important } }</style>
    <div style="height: 5000px"></div><zq-test-bars></zq-test-bars>`);
  const bars = getBars();
  await vi.waitFor(() => expect(getWidget()._isFarAway).toBe(true));
  getElement().bars = ROWS;
  bars.isAnimated = true;
  // As with every component, nothing is reported of an animation that another render has stopped.
  const stop = () => !bars.AnimationStopped && bars.RenderComplete();
  bars.Animation = { stop } as unknown as Playable;
  await cdp().send('Page.printToPDF');
  expect(bars.calls).toEqual(['render 200x100', 'render 150x100']);
  expect(getLoads()).toEqual([10, 20]);
  await whenReady();
  bars.isAnimated = false;
  getElement().scrollIntoView();
  await vi.waitFor(() => expect(bars.calls.slice(2)).toEqual(['render 200x100']));
});

it('doesn’t wait for fonts, and is drawn anew when one has come that it uses', async () => {
  // One that nobody uses never comes.
  vi.spyOn(document.fonts, 'status', 'get').mockReturnValue('loading');
  vi.spyOn(document.fonts, 'ready', 'get').mockReturnValue(new Promise(() => {}));
  const style = document.createElement('style');
  style.textContent = `@font-face { font-family: "Some Font"; src: url("${fontUrl}") }`;
  document.body.append(style);
  await bind('<zq-test-bars></zq-test-bars>');
  const { lineHeight } = getBars();
  await vi.waitFor(() => expect(getBars().lineHeight).not.toBe(lineHeight));
  expect(getBars().calls).toHaveLength(2);
});

describe('rows of a provider', () => {
  const BOUND = `<zq-test-bars data="[[data]]" selection="{{selection}}"><template slot="barTemplate">
    <zq-test-bar value="[[$current.data.load * factor()]]" kind="[[$current.data.kind]]"></zq-test-bar>
    </template></zq-test-bars>`;

  it('become records, by templates or as they are', async () => {
    const data = new ArrayDataProvider(ROWS, { keyAttributes: 'id' });
    const viewModel = { data, factor: ko.observable(2), selection: [] };
    await bind(BOUND, viewModel);
    expect(getDrawn().bars?.[1]).toMatchObject({ id: 'M2', load: 40, _itemData: ROWS[1] });
    viewModel.factor(3);
    await vi.waitFor(() => expect(getLoads()).toEqual([30, 60]));
    document.body.querySelector('main')?.remove();
    await bind('<zq-test-bars data="[[data]]"></zq-test-bars>', viewModel);
    expect(getDrawn().bars?.[1]).toMatchObject({ id: 'M2', load: 20, _noTemplate: true, _itemData: ROWS[1] });
  });

  it('follow each other when several change at once, and leave the selection when they go', async () => {
    const rows = ko.observableArray([...ROWS]);
    const viewModel = {
      data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
      factor: () => 1,
      selection: ko.observable(['M1', 'M2']),
    };
    await bind(BOUND, viewModel);
    const removeKeys = vi.spyOn(getWidget(), '_RemoveKeys');
    rows.push({ id: 'M3', load: 30 });
    rows.push({ id: 'M4', load: 40 });
    rows.shift();
    await whenReady();
    expect(getLoads()).toEqual([20, 30, 40]);
    expect(viewModel.selection()).toEqual(['M2']);
    expect(removeKeys.mock.calls).toEqual([[['M1'], 'data']]);
    viewModel.selection(['M2', 'M3', 'M4']);
    rows.reverse();
    await whenReady();
    expect(getLoads()).toEqual([40, 30, 20]);
    expect(viewModel.selection()).toEqual(['M2', 'M3', 'M4']);
  });

  it('may be changed in place, which evaluates the templates anew that see them', async () => {
    const rows = ROWS.map((row) => ({ ...row }));
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const factor = vi.fn(() => 1);
    await bind(BOUND, { data, factor, selection: [] });
    factor.mockClear();
    rows[0].load = 15;
    data.dispatchEvent(new DataProviderMutationEvent({ update: { keys: new Set(['M1']) } }));
    await whenReady();
    expect(getLoads()).toEqual([15, 20]);
    expect(factor).toHaveBeenCalledOnce();
    rows[1].load = 25;
    data.dispatchEvent(new DataProviderRefreshEvent());
    await whenReady();
    expect(getLoads()).toEqual([15, 25]);
  });

  it('come anew though those that were asked for before never do', async () => {
    const data = new StallingProvider(ROWS, { keyAttributes: 'id' });
    data.isStalled = true;
    const binding = bind(BOUND, { data, factor: () => 1, selection: [] });
    for (const count of [1, 2]) {
      await vi.waitFor(() => expect(data.stalledCount).toBe(count));
      data.isStalled = count < 2;
      data.dispatchEvent(new DataProviderRefreshEvent());
    }
    await binding;
    expect(getLoads()).toEqual([10, 20]);
  });

  it('are all there again with the next change after some could not be read', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const rows = ko.observableArray([...ROWS]);
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const fail = () => {
      throw new Error('offline');
    };
    vi.spyOn(data, 'fetchFirst').mockImplementationOnce(fail);
    await bind(BOUND, { data, factor: () => 1, selection: [] });
    expect(getLoads()).toEqual([]);
    rows.push({ id: 'M3', load: 30 });
    await whenReady();
    expect(getLoads()).toEqual([10, 20, 30]);
    vi.spyOn(data, 'fetchByKeys').mockImplementationOnce(fail);
    rows.peek()[0] = { id: 'M1', load: 15 };
    data.dispatchEvent(new DataProviderMutationEvent({ update: { keys: new Set(['M1']) } }));
    await whenReady();
    rows.push({ id: 'M4', load: 40 });
    await whenReady();
    expect(getLoads()).toEqual([15, 20, 30, 40]);
    expect(error).toHaveBeenCalledTimes(2);
    error.mockRestore();
  });

  it('that don’t fit are left out, and another provider takes the place of the first', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const first = ko.observableArray([...ROWS]);
    const data = ko.observable(new ArrayDataProvider(first, { keyAttributes: 'id' }));
    await bind(BOUND, { data, factor: () => 1, selection: [] });
    const bad = [
      { id: 'M5', load: 50 },
      { id: 'M6', load: 60, kind: 'lukewarm' },
    ];
    data(new ArrayDataProvider(ko.observableArray(bad), { keyAttributes: 'id' }));
    await whenReady();
    expect(getLoads()).toEqual([50]);
    expect(String(error.mock.calls[0])).toContain("Invalid value 'lukewarm' found for property 'kind'");
    first.push({ id: 'M9', load: 90 });
    await whenReady();
    expect(getLoads()).toEqual([50]);
    error.mockRestore();
  });

  it('show once there is what their template reads, and stay while that comes anew', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const table = ko.observable<{ factor: number } | null>(null);
    const data = new ArrayDataProvider(ROWS, { keyAttributes: 'id' });
    await bind(BOUND, { data, factor: () => table()!.factor, selection: [] });
    expect(getLoads()).toEqual([]);
    table({ factor: 2 });
    await whenReady();
    expect(getLoads()).toEqual([20, 40]);
    getBars().calls = [];
    table(null);
    await whenReady();
    expect(getBars().calls).toEqual([]);
    table({ factor: 3 });
    await whenReady();
    expect(getLoads()).toEqual([30, 60]);
    error.mockRestore();
  });

  it('are tried again when they are read anew after their template has failed', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const data = new ArrayDataProvider(ROWS, { keyAttributes: 'id' });
    const table: { factor?: () => number } = {};
    await bind(BOUND, { data, factor: () => table.factor!(), selection: [] });
    table.factor = () => 2;
    data.dispatchEvent(new DataProviderRefreshEvent());
    await whenReady();
    expect(getLoads()).toEqual([20, 40]);
    error.mockRestore();
  });

  it('of a tree come with their children where they are expanded', async () => {
    const tree = [
      { id: 'Hall', load: 1, children: [{ id: 'Press', load: 2, children: [{ id: 'Arm', load: 3 }] }] },
    ];
    const data = new ArrayTreeDataProvider(tree, { keyAttributes: 'id' });
    const viewModel = { data, expanded: ko.observable<object | null>(null) };
    await bind('<zq-test-bars data="[[data]]" expanded="[[expanded]]"></zq-test-bars>', viewModel);
    expect(getDrawn().bars).toMatchObject([{ id: 'Hall' }]);
    expect(getDrawn().bars?.[0].bars).toBeUndefined();
    const fetchChildren = getWidget()._getFetchDataHandler('data');
    const children = await fetchChildren(data, new AllKeySetImpl(), null, 'Hall');
    expect(children).toMatchObject([{ id: 'Press', load: 2, bars: [{ id: 'Arm', load: 3 }] }]);
    getElement().refresh();
    await whenReady();
    expect(getDrawn().bars?.[0].bars).toMatchObject([{ id: 'Press' }]);
  });
});

describe('content of the page’s', () => {
  const render = (id: string) => getDrawn().tooltip?.renderer({ id });

  it('is made by a template for each context, and its bindings end with the drawing', async () => {
    const name = ko.observable('Press');
    await bind(
      `<zq-test-bars><template slot="tooltipTemplate" data-zq-as="bar">
        <b><zq-bind-text value="[[name() + ' ' + bar.id]]"></zq-bind-text></b></template></zq-test-bars>`,
      { name },
    );
    const context = { id: 'M1' } as { id: string; _tooltipTemplateCleanup?: () => void };
    const nodes = getDrawn().tooltip?.renderer(context) as Node[];
    const text = () =>
      nodes
        .map(({ textContent }) => textContent)
        .join('')
        .trim();
    expect(text()).toBe('Press M1');
    name('Saw');
    expect(text()).toBe('Saw M1');
    context._tooltipTemplateCleanup?.();
    name('Drill');
    expect(text()).toBe('Saw M1');
    expect(getWidget()._templateMap.get('tooltipTemplate')?.size).toBe(0);
  });

  it('is there with the next drawing after the template engine could not be loaded', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    vi.spyOn(Config, '__getTemplateEngine').mockRejectedValueOnce(new Error('offline'));
    await bind('<zq-test-bars><template slot="tooltipTemplate"><b>M1</b></template></zq-test-bars>');
    expect(getDrawn().tooltip?.renderer).toBeNull();
    expect(error).toHaveBeenCalledOnce();
    error.mockRestore();
    getElement().refresh();
    await whenReady();
    expect(getDrawn().tooltip?.renderer({})).toMatchObject([{ textContent: 'M1' }]);
  });

  it('may be another visualization, which stays an element in a tip and is drawn elsewhere', async () => {
    const insert = () => document.querySelector('#other');
    await bind(
      '<zq-test-bars tooltip.renderer="[[render]]"></zq-test-bars><zq-test-bars id="other"></zq-test-bars>',
      { render: () => ({ insert: insert() }) },
    );
    const { renderer } = getDrawn().tooltip!;
    expect(renderer({ parentElement: document.createElement('div') })).toBe(insert());
    expect(renderer({})).toBeInstanceOf(Bars);
  });

  it('is made by a function, whose texts stay texts', async () => {
    const results = [{ insert: '<b>M1</b>' }, { preventDefault: true }, {}];
    await bind('<zq-test-bars tooltip.renderer="[[render]]"></zq-test-bars>', {
      render: () => results.shift(),
    });
    expect(render('M1')).toBeInstanceOf(Text);
    expect(render('M1')).toBeNull();
    expect(render('M1')).toBeNull();
  });
});

it('leads tests to the parts of the drawing and back', async () => {
  await bind('<zq-test-bars bars="[[bars]]"></zq-test-bars>', { bars: ROWS });
  const widget = getWidget();
  const node = widget.getNodeBySubId({ subId: 'zq-test-bar', index: 1 }) as Element;
  expect(node.tagName).toBe('rect');
  expect(widget.getSubIdByNode(node)).toEqual({ subId: 'zq-test-bar', index: 1 });
  expect(widget.getNodeBySubId({ subId: 'bar[0]' })).not.toBeNull();
  expect(widget.getSubIdByNode(document.body)).toBeNull();
  expect(widget._GetIndexPath('legend:section[1][0]:item[2]')).toEqual([1, 0, 2]);
  expect(widget._GetFirstBracketedString('cell[high,low]#overflow')).toBe('high,low');
  expect(widget._GetStringFromIndexPath([0, 2])).toBe('[0][2]');
});
