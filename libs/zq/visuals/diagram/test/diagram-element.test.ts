/*
 * Checks the diagram as a page uses it: mounted from markup, bound to observables and worked with
 * real clicks and keys. Most tests bind a template to a fresh model, change the model or act as a
 * user, wait until the page is ready, and then read the drawn labels, the focus or the values
 * written back. Some reach through the element to the drawing inside, where the markup does not
 * show enough. A few use the older widget binding instead of the element.
 */
import ko from 'knockout';
import fontUrl from 'lucide-static/font/lucide.woff2?url';
import { describe, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { Components } from 'zqs/zqcomponentcore';
import { ConversionDiagramDataSource } from 'zqs/zqdiagram';
import type { Diagram } from 'zqs/zqdiagram-toolkit';
import 'zqs/zqgauge';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import { bind, whenReady } from '../../../test/page';
import { parseNodeShapes } from '../element/node-shapes';

interface Machine {
  id: string;
  children?: Machine[];
}

/**
 * Shared by the tests, so its objects must stay as they are. The model gets a new array around
 * them, which makes push and shift harmless to other tests, while changed rows are made as copies.
 */
const HALLS: Machine[] = [
  { id: 'North', children: [{ id: 'Press' }, { id: 'Paint' }] },
  { id: 'South', children: [{ id: 'Oven' }] },
];

const getDiagram = () => document.querySelector('zq-diagram')!;
const getDrawing = (element: Element) =>
  (Components.__GetWidgetConstructor(element)!('instance') as { _component: Diagram })._component;
/**
 * Labels come in document order, where the nodes inside an open container precede its own label:
 * with North open, that is Press, Paint, North, South.
 */
const getLabels = () => [...getDiagram().querySelectorAll('text')].map((text) => text.textContent);

function makeModel() {
  const machines = ko.observableArray([...HALLS]);
  const provider = new ArrayTreeDataProvider<string, Machine>(machines, { keyAttributes: 'id' });
  const expanded = ko.observable<KeySet>(new KeySetImpl());
  return { machines, provider, expanded };
}

const MARKUP = `
  <zq-diagram node-data="[[provider]]" expanded="{{expanded}}" style="width: 600px; height: 400px">
    <template slot="nodeTemplate" data-zq-as="row">
      <zq-diagram-node label="[[row.key]]"></zq-diagram-node>
    </template>
  </zq-diagram>`;

// The first diagram is mounted before the font is loaded and the second one after it. The second
// has measured its label with the right font from the start, so its text is what the first must
// arrive at.
it('fits names anew when the page’s own font has come', async () => {
  const style = document.createElement('style');
  style.textContent = `@font-face { font-family: "Late Font"; src: url("${fontUrl}") }
    .zq-diagram-node-label { font-family: "Late Font", monospace }`;
  document.body.append(style);
  // The font has only signs.
  const nodes = [{ id: 1, label: '\ue100'.repeat(20), labelStyle: { maxWidth: '100px' } }];
  // Twenty signs at a maximum of 100 pixels make the fitted text depend on the width of the font's
  // glyphs.
  const model = { nodes: new ArrayDataProvider(nodes, { keyAttributes: 'id' }) };
  const markup = '<zq-diagram node-data="[[nodes]]" style="width: 300px; height: 200px"></zq-diagram>';
  await bind(markup, model);
  await document.fonts.load('13px "Late Font"', '\ue100');
  await bind(markup, model);
  const getTexts = () => [...document.querySelectorAll('zq-diagram text')].map((text) => text.textContent);
  // Fitting anew happens some time after the font has loaded, so this polls instead of checking
  // once.
  await vi.waitFor(() => expect(getTexts()[0]).toBe(getTexts()[1]));
});

describe('a container', () => {
  it('opens and closes by its button, unless the page objects', async () => {
    const model = makeModel();
    await bind(MARKUP, model);
    const events: string[] = [];
    for (const type of ['zqBeforeExpand', 'zqExpand', 'zqBeforeCollapse', 'zqCollapse'] as const) {
      getDiagram().addEventListener(type, (event) => events.push(`${type} ${event.detail.nodeId}`));
    }
    await userEvent.click(page.getByRole('button', { name: 'Expand' }).first());
    await whenReady();
    expect(getLabels()).toEqual(['Press', 'Paint', 'North', 'South']);
    expect(model.expanded().has('North')).toBe(true);
    // Objects a single time, so the first click on the button leaves the container open and the
    // second closes it. That is why the list below has zqBeforeCollapse twice but zqCollapse once.
    getDiagram().addEventListener('zqBeforeCollapse', (event) => event.preventDefault(), { once: true });
    const collapse = page.getByRole('button', { name: 'Collapse' });
    await userEvent.click(collapse);
    await whenReady();
    expect(getLabels()).toHaveLength(4);
    await userEvent.click(collapse);
    await whenReady();
    expect(getLabels()).toEqual(['North', 'South']);
    expect(events).toEqual([
      'zqBeforeExpand North',
      'zqExpand North',
      'zqBeforeCollapse North',
      'zqBeforeCollapse North',
      'zqCollapse North',
    ]);
  });

  it('opens when the page says so, and keeps its links when that closes it', async () => {
    const links = [{ startNode: 'Press', endNode: 'South', svgStyle: { strokeWidth: '3px' } }];
    const model = { ...makeModel(), links: new ArrayDataProvider(links) };
    // Replaces the first match alone, which is the name of the attribute, and so puts the links in
    // front of it without touching the binding.
    await bind(MARKUP.replace('expanded', 'link-data="[[links]]" expanded'), model);
    // Index 0 is the link from the data and index 1 the one that stands for it. One of the two is
    // null at any time here: Press to South while North is open, North to South once it is closed.
    const describeLinks = () =>
      [0, 1].map((index) => getDrawing(getDiagram()).getAutomation().getLink(index));
    model.expanded(new KeySetImpl(['North', 'South']));
    await whenReady();
    expect(getLabels()).toEqual(['Press', 'Paint', 'North', 'Oven', 'South']);
    expect(describeLinks()).toMatchObject([{ style: 'stroke-width: 3px;' }, null]);
    model.expanded(new KeySetImpl());
    await whenReady();
    const joined = [null, { startNode: 'North', endNode: 'South' }];
    expect(describeLinks()).toMatchObject(joined);
    // New data and the opening of an unrelated container must both leave the standing link as it
    // was.
    model.machines.push({ id: 'West', children: [{ id: 'Saw' }] });
    await whenReady();
    expect(describeLinks()).toMatchObject(joined);
    model.expanded(new KeySetImpl(['West']));
    await whenReady();
    expect(getLabels()).toEqual(['North', 'South', 'Saw', 'West']);
    expect(describeLinks()).toMatchObject(joined);
  });

  it('is as the page says again when its older source is another one', async () => {
    // Each call gives equal content in a new object, so it is the identity of the source that must
    // reset what was opened.
    const makeSource = () => new ConversionDiagramDataSource({ nodes: [{ id: 'N', nodes: [{ id: 'N1' }] }] });
    const data = ko.observable(makeSource());
    await bind(
      `<div id="older" style="width: 400px; height: 300px"
      data-bind="zqComponent: { component: 'zqDiagram', data: data }"></div>`,
      { data },
    );
    const diagram = getDrawing(document.getElementById('older')!);
    diagram.expand('N');
    await whenReady();
    expect(diagram.getNodeById('N')?.isDisclosed()).toBe(true);
    // The page has never asked for N to be open; that came from the call above, and must not
    // outlive the source.
    data(makeSource());
    await whenReady();
    expect(diagram.getNodeById('N')?.isDisclosed()).toBe(false);
  });

  it('can be opened once more after its nodes did not come', async () => {
    vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const model = makeModel();
    // Taken before the spy is in place, so that the mock can still reach the real method.
    const getChildren = model.provider.getChildDataProvider.bind(model.provider);
    let isLost = true;
    vi.spyOn(model.provider, 'getChildDataProvider').mockImplementation((key) => {
      const children = getChildren(key);
      const fetchFirst = children?.fetchFirst.bind(children);
      if (!children || !fetchFirst) return children;
      // Changes the provider itself and keeps its other members. The flag is read at each fetch,
      // so the same provider can fail first and work later.
      return Object.assign(children, {
        fetchFirst: (parameters: object) => {
          if (isLost) throw new Error('Lost');
          return fetchFirst(parameters);
        },
      });
    });
    await bind(MARKUP, model);
    const expand = page.getByRole('button', { name: 'Expand' }).first();
    await userEvent.click(expand);
    await whenReady();
    // The failed key has to leave the set that is bound both ways. Otherwise the page would
    // believe the node open, and there would be no Expand button for the second try.
    expect(model.expanded().has('North')).toBe(false);
    isLost = false;
    await userEvent.click(expand);
    await whenReady();
    expect(getLabels()).toContain('Press');
  });
});

test('people go on typing in a node while its row and all others change', async () => {
  // Press is in the set from the start although it has no children yet. It gets one further down
  // and must then be open without another change of the set.
  const model = { ...makeModel(), all: new KeySetImpl(['North', 'South', 'Press']) };
  await bind(
    `<zq-diagram node-data="[[provider]]" expanded="[[all]]" style="width: 600px; height: 400px">
      <template slot="nodeContentTemplate" data-zq-as="node">
        <svg width="100" height="40" overflow="visible">
          <foreignObject width="100" height="40"><input :aria-label="[[node.id]]"></foreignObject>
          <zq-diagram-child-content></zq-diagram-child-content>
        </svg>
      </template>
    </zq-diagram>`,
    model,
  );
  const field = page.getByLabelText('Press').element() as HTMLInputElement;
  // Two opening brackets are how userEvent writes a single [ key. After F2 the letters land in the
  // input of Press, as the check below shows.
  await userEvent.keyboard('{Tab}[[{F2}Oil');
  // All rows are new objects with the same ids, so only the keys can tell that the nodes are still
  // the same.
  model.machines(
    HALLS.map((hall) => ({ ...hall, children: hall.children?.map((machine) => ({ ...machine })) })),
  );
  await whenReady();
  await userEvent.keyboard('ed');
  expect([document.activeElement, field.value]).toEqual([field, 'Oiled']);
  const [north, south] = HALLS;
  const [press, paint] = north.children!;
  // Press moves from North to South and becomes a container at once. Its input must survive as the
  // same element, or the focus and the typed text would be lost.
  model.machines([
    { ...north, children: [paint] },
    { ...south, children: [{ ...press, children: [{ id: 'Pump' }] }] },
  ]);
  await whenReady();
  await userEvent.keyboard('!');
  expect([document.activeElement, field.value]).toEqual([field, 'Oiled!']);
  await userEvent.keyboard('{Escape}{F2}{Escape}{F2}');
  expect(document.activeElement).toBe(field);
  // One input for each of North, Paint, South, Press and Pump.
  expect(getDiagram().querySelectorAll('input')).toHaveLength(5);
});

test('links keep their node selected and open when one of the same key goes', async () => {
  // The link has the same key as the node it starts from, so that a removal by key alone would hit
  // both.
  const links = ko.observableArray([{ id: 'North', from: 'North', to: 'South' }]);
  const model = {
    ...makeModel(),
    links: new ArrayDataProvider(links, { keyAttributes: 'id' }),
    selection: ko.observable(['North']),
  };
  model.expanded(new KeySetImpl(['North']));
  await bind(
    `<zq-diagram node-data="[[provider]]" link-data="[[links]]" expanded="{{expanded}}" selection="{{selection}}"
      selection-mode="multiple" style="width: 600px; height: 400px">
      <template slot="linkTemplate" data-zq-as="row">
        <zq-diagram-link start-node="[[row.data.from]]" end-node="[[row.data.to]]"></zq-diagram-link>
      </template>
    </zq-diagram>`,
    model,
  );
  // Only the link goes, so the selection and the open state of the node stay.
  links.removeAll();
  await whenReady();
  expect([model.selection(), model.expanded().has('North')]).toEqual([['North'], true]);
  // Now the node itself goes, and its key has to leave both sets.
  model.machines.shift();
  await whenReady();
  expect([model.selection(), model.expanded().has('North')]).toEqual([[], false]);
});

it('goes on with what templates put into its nodes when it is back on the page', async () => {
  const word = ko.observable('here');
  const markup = `<zq-diagram node-data="[[provider]]" style="width: 600px; height: 400px">
    <template slot="nodeContentTemplate" data-zq-as="node"><svg width="90" height="20"><text y="12">
      <zq-bind-text value="[[node.id + ' ' + word()]]"></zq-bind-text></text></svg></template></zq-diagram>`;
  const main = await bind(markup, { ...makeModel(), word });
  const diagram = getDiagram();
  diagram.remove();
  await whenReady();
  main.append(diagram);
  await whenReady();
  // Changed after the element is back, to show that the bindings inside the templates still live.
  // The labels are read without waiting, so the change has to arrive at once.
  word('back');
  expect(getLabels().map((label) => label?.trim())).toEqual(['North back', 'South back']);
});

test('a drawing in a node of the older widget follows its changes', async () => {
  document.body.insertAdjacentHTML(
    'beforeend',
    `<template id="gauge"><div style="width: 90px; height: 90px" data-bind="zqComponent: {
      component: 'zqStatusMeterGauge', value: $root.load, orientation: 'circular', animationOnDisplay: 'none' }"></div></template>`,
  );
  // The template reaches this through $root, so a change of it goes to the gauge without any new
  // render of the diagram.
  const load = ko.observable(20);
  await bind(
    `<div id="older" style="width: 400px; height: 300px"
      data-bind="zqComponent: { component: 'zqDiagram', nodes: [{ id: 1 }], template: 'gauge' }"></div>`,
    { load },
  );
  const getText = () => document.getElementById('older')!.textContent;
  expect(getText()).toBe('20');
  // By then, people would have heard that the element is out of view.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  load(80);
  await vi.waitFor(() => expect(getText()).toBe('80'));
});

test('parts are found by tests, which find out what they are', async () => {
  await bind(MARKUP, makeModel());
  const locator = { subId: 'zq-diagram-node', index: 1 };
  const node = getDiagram().getNodeBySubId(locator)!;
  expect(node.textContent).toBe('South');
  // Starts from the text inside the node, so the way back has to climb to the node it belongs to.
  expect(getDiagram().getSubIdByNode(node.querySelector('text')!)).toEqual(locator);
  expect(getDiagram().getNodeBySubId({ subId: 'zq-diagram-link', index: 0 })).toBeNull();
});

// What is legal depends on the attribute: inherit and a path pass for the small map, while the
// node's own icon takes star but not inherit. An unknown name such as cloud has to be refused.
test.each([
  ['icon.shape', 'inherit', false],
  ['icon.shape', 'star', true],
  ['overview.icon.shape', 'inherit', true],
  ['overview.icon.shape', 'M0 0L1 1', true],
  ['overview.icon.shape', 'cloud', false],
])('the attribute %s can be "%s": %s', (name, value, isLegal) => {
  const read = () => parseNodeShapes(value, name, {} as never, (text) => text);
  if (isLegal) expect(read()).toBe(value);
  else expect(read).toThrow(`Found: '${value}'`);
});
