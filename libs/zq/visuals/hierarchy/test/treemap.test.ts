/*
 * Drives the zq-treemap element in a browser page, with nodes from a model, from nested elements
 * or from a data provider. Most tests call show, which fills the shared model with fresh
 * observables and binds it, and then click, tap, type or change the data. Results are read on two
 * sides: in the observables that the element writes back, and in the texts and shapes that it has
 * drawn. For the drawing whenReady is awaited first. Ids stay the same when data are replaced, and
 * the tests of the root and the isolated node build on that.
 */
import ko from 'knockout';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import 'zqs/zqtreemap';
import { tap } from '../../../test/fingers';
import { bind, takePointerAway, whenReady } from '../../../test/page';
import type { TreemapNodeOptions } from '../treemap/treemap-options';

/**
 * A number makes a leaf, and a list makes a group whose value is the sum of its nodes. The label
 * equals the id, so drawn texts and keys can be checked against the same names.
 */
const makeNode = (id: string, nodes: TreemapNodeOptions[] | number): TreemapNodeOptions => {
  if (typeof nodes === 'number') return { id, label: id, value: nodes, color: '#0a6aa1' };
  return { id, label: id, value: nodes.reduce((sum, node) => sum + (node.value ?? 0), 0), nodes };
};

/**
 * Hall is worth 60 (Press 30, Booth 20 and Oven 10) and Yard 40. Every call builds new objects, so
 * handing in a second tree replaces all data although ids and values are equal.
 */
const makeTree = () => [
  makeNode('Hall', [makeNode('Press', 30), makeNode('Paint', [makeNode('Booth', 20), makeNode('Oven', 10)])]),
  makeNode('Yard', [makeNode('Crane', 25), makeNode('Gate', 15)]),
];

const getElement = () => document.querySelector('zq-treemap')!;
const getNode = (...indexPath: number[]) =>
  getElement().getNodeBySubId({ subId: 'zq-treemap-node', indexPath });
const getButton = (subId: string) => getElement().getNodeBySubId({ subId });
/**
 * Texts come in the order of the document, crumbs and their separators before the labels of nodes.
 * A comparison with a whole list therefore also proves that nothing else is written.
 */
const getTexts = () => [...getElement().querySelectorAll('text')].map(({ textContent }) => textContent);
const getActive = () =>
  document
    .getElementById(getElement().getAttribute('aria-activedescendant') ?? '')
    ?.getAttribute('aria-label');

function makeModel() {
  return {
    nodes: ko.observable<TreemapNodeOptions[]>(makeTree()),
    root: ko.observable<unknown>(null),
    isolated: ko.observable<unknown>(null),
    selection: ko.observable<unknown[]>([]),
    hidden: ko.observable<string[]>([]),
    highlighted: ko.observable<string[]>([]),
  };
}

/**
 * Set by show, which a test has to call before it touches the model.
 */
let model: ReturnType<typeof makeModel>;

/**
 * Double braces let the element write back, as for the root and the selection, while nodes and
 * hidden categories are only read from the model.
 */
async function show(attributes = ''): Promise<void> {
  model = makeModel();
  await bind(
    `<zq-treemap style="width: 600px; height: 400px" nodes="[[nodes]]" root-node="{{root}}"
      isolated-node="{{isolated}}" selection="{{selection}}" hidden-categories="[[hidden]]"
      highlighted-categories="{{highlighted}}" ${attributes}></zq-treemap>`,
    model,
  );
}

beforeEach(takePointerAway);

// The tests in here run once for each of the three kinds, and what they expect doesn't depend on
// the kind. The 60 milliseconds keep the waits short.
describe.each(['none', 'auto', 'alphaFade'])('with the animation %s', (animation) => {
  const attributes = `drilling="on" animation-on-data-change="${animation}" animation-duration="60"`;

  it('goes into nodes and out again, while data changes', async () => {
    await show(attributes);
    expect(getTexts()).toEqual(expect.arrayContaining(['Hall', 'Yard', 'Press', 'Booth', 'Crane']));
    // Without a selection mode a single click is enough to go into a node.
    await userEvent.click(getNode(0, 0)!);
    await whenReady();
    expect(model.root()).toBe('Press');
    expect(getTexts()).toEqual(['All', '/', 'Hall', '/', 'Press', 'Press']);
    model.nodes([makeTree()[0]]);
    await whenReady();
    // One node holds all others now, so the way back ends there.
    expect(getTexts()).toEqual(['Hall', '/', 'Press', 'Press']);
    model.nodes(makeTree());
    await whenReady();
    await userEvent.click([...getElement().querySelectorAll('.zq-lumo-crumb')][0]);
    await whenReady();
    expect(model.root()).toBeNull();
    expect(getNode(1, 1)).not.toBeNull();
  });

  it('comes out where a node is gone that people were in', async () => {
    await show(attributes);
    model.root('Booth');
    await whenReady();
    const [hall, yard] = makeTree();
    // Only Booth is gone, so the way out ends at Paint, its parent. Later Paint and Hall go as
    // well, and with no ancestor left the root becomes null.
    model.nodes([
      { ...hall, nodes: [makeNode('Press', 30), makeNode('Paint', [makeNode('Oven', 10)])] },
      yard,
    ]);
    await whenReady();
    expect(model.root()).toBe('Paint');
    expect(getTexts()).toEqual(['All', '/', 'Hall', '/', 'Paint', 'Oven']);
    model.nodes([yard]);
    await whenReady();
    expect(model.root()).toBeNull();
    expect(getTexts()).toEqual(expect.arrayContaining(['Crane', 'Gate']));
  });

  it('leaves people where they are while the page empties its data and fills them again', async () => {
    await show(attributes);
    const refill = async () => {
      // Each step is awaited, so the empty view comes before the data return. With an empty list
      // the root and the isolated node stay as they are, unlike with a list that has nodes but
      // lacks this one.
      for (const nodes of [[], makeTree()]) {
        model.nodes(nodes);
        await whenReady();
      }
    };
    model.isolated('Hall');
    await whenReady();
    await refill();
    expect([model.isolated(), getTexts().includes('Yard')]).toEqual(['Hall', false]);
    model.isolated(null);
    model.root('Paint');
    await whenReady();
    await refill();
    expect(model.root()).toBe('Paint');
    expect(getTexts()).toEqual(['All', '/', 'Hall', '/', 'Paint', 'Booth', 'Oven']);
  });

  it('fills the view with one node after the other, and gives them back in turn', async () => {
    await show(attributes);
    model.isolated('Hall');
    await whenReady();
    expect(getTexts()).not.toContain('Yard');
    // This is the button of Paint. Paint fills the view on top of Hall, so it takes two clicks on
    // restore to get out: the first gives Hall back, the second the whole tree.
    await userEvent.click(getButton('node[0][1]:isolate')!);
    await whenReady();
    expect(model.isolated()).toBe('Paint');
    expect(getTexts()).toEqual(expect.arrayContaining(['Paint', 'Booth', 'Oven']));
    expect(getTexts()).not.toContain('Press');
    model.nodes(makeTree());
    await whenReady();
    expect(getTexts()).not.toContain('Press');
    await userEvent.click(getButton('restore')!);
    await whenReady();
    expect(model.isolated()).toBe('Hall');
    expect(getTexts()).toContain('Press');
    await userEvent.click(getButton('restore')!);
    await whenReady();
    expect(model.isolated()).toBeNull();
    expect(getTexts()).toContain('Yard');
    // None of it was meant as a selection or as a way in.
    expect([model.selection(), model.root()]).toEqual([[], null]);
  });
});

it('shows all levels where the page has null for them', async () => {
  await show('display-levels="[[null]]"');
  expect(getTexts()).toContain('Booth');
});

it('forgets nodes that filled the view when they are gone, but waits for one that the page has chosen', async () => {
  await show();
  model.isolated('Paint');
  await whenReady();
  // Paint has been drawn and now goes with Hall, so the choice is dropped. Hall, chosen next,
  // isn't in the data at that time: the choice stays, Yard is shown meanwhile, and Hall takes the
  // view once it arrives.
  model.nodes([makeTree()[1]]);
  await whenReady();
  expect(model.isolated()).toBeNull();
  model.isolated('Hall');
  await whenReady();
  expect([model.isolated(), getTexts().includes('Crane')]).toEqual(['Hall', true]);
  model.nodes(makeTree());
  await whenReady();
  expect(getTexts()).not.toContain('Crane');
});

it('shows live data at once, and hears of a press on a button that they draw anew', async () => {
  // The animation would take ten minutes, so whenReady can return in time only if it doesn't wait
  // for the end of it.
  await show('animation-on-data-change="auto" animation-duration="600000"');
  const { x, y, width, height } = getButton('node[0]:isolate')!.getBoundingClientRect();
  const place = { clientX: x + width / 2, clientY: y + height / 2, bubbles: true };
  // The target is looked up anew for each event, because the button at this point may be another
  // element by the time of the release.
  const send = (type: string) =>
    document.elementFromPoint(place.clientX, place.clientY)!.dispatchEvent(new MouseEvent(type, place));
  send('mousedown');
  const [hall, yard] = makeTree();
  // Hall goes from 60 of 100 to 61 of 101, which asks for a new layout but moves so little that
  // the button stays under the point.
  model.nodes([{ ...hall, value: 61 }, yard]);
  await whenReady();
  send('mouseup');
  expect([model.isolated(), model.selection()]).toEqual(['Hall', []]);
});

it('takes a double click on a button for the button alone', async () => {
  await show('drilling="on" selection-mode="single"');
  // The first click isolates Paint. The second must neither undo that nor make up the double click
  // that goes into a node when there is a selection mode.
  await userEvent.dblClick(getButton('node[0][1]:isolate')!);
  await whenReady();
  expect([model.isolated(), model.root(), model.selection()]).toEqual(['Paint', null, []]);
});

it('leads back to the whole from a node that the page has chosen', async () => {
  await show();
  for (const name of ['Hall', 'Paint']) {
    await userEvent.click(getButton(`node${name === 'Hall' ? '[0]' : '[0][1]'}:isolate`)!);
    await whenReady();
    expect(model.isolated()).toBe(name);
  }
  // Hall and Paint were isolated one after the other, which restore would undo one by one. A
  // choice by the page ends that chain, so a single click now leads to null instead of to Hall.
  for (const id of [null, 'Paint']) {
    model.isolated(id);
    await whenReady();
  }
  await userEvent.click(getButton('restore')!);
  expect(model.isolated()).toBeNull();
});

it('lets the page refuse to go into a node', async () => {
  await show('drilling="on"');
  const details: unknown[] = [];
  // Cancelling the event leaves the root as it was. The detail carries the id of the node and its
  // data.
  const refuse = (event: Event) => {
    details.push((event as CustomEvent).detail);
    event.preventDefault();
  };
  getElement().addEventListener('zqBeforeDrill', refuse);
  await userEvent.click(getNode(0, 0)!);
  expect(details).toEqual([{ id: 'Press', data: makeNode('Press', 30) }]);
  expect(model.root()).toBeNull();
});

it('selects by clicks, and goes into nodes by double clicks and by the labels of groups', async () => {
  await show('drilling="on" selection-mode="multiple"');
  // With a selection mode single clicks on nodes select, and going in takes a double click or a
  // click on the label of a group.
  await userEvent.click(getNode(0, 0)!);
  await userEvent.click(getNode(1, 0)!, { modifiers: ['ControlOrMeta'] });
  expect(model.selection()).toEqual(['Press', 'Crane']);
  expect(model.root()).toBeNull();
  const label = [...getElement().querySelectorAll('text')].find(({ textContent }) => textContent === 'Paint');
  await userEvent.click(label!);
  await whenReady();
  expect([model.root(), model.selection()]).toEqual(['Paint', ['Press', 'Crane']]);
  // Paths count from the root, which is Paint now, so 0, 0 is Booth and not Press. The double
  // click also selects Booth, in place of the two nodes selected before.
  await userEvent.dblClick(getNode(0, 0)!);
  await whenReady();
  expect([model.root(), model.selection()]).toEqual(['Booth', ['Booth']]);
});

it('is used by keyboard alone', async () => {
  await show('drilling="on" selection-mode="single"');
  getElement().focus();
  await userEvent.keyboard('{ArrowRight}');
  expect(model.selection()).toHaveLength(1);
  model.selection(['Press']);
  // The click puts the keyboard's position on Press. From there ] goes up to Hall, and the arrow
  // goes from Hall to its neighbour Yard.
  await userEvent.click(getNode(0, 0)!);
  await userEvent.keyboard(']');
  expect(model.selection()).toEqual(['Hall']);
  await userEvent.keyboard('{ArrowRight}');
  expect(model.selection()).toEqual(['Yard']);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  expect(model.isolated()).toBe('Yard');
  expect(getActive()).toBe('Yard, Selected, Enlarged, Has details');
  // The first stroke ends the isolation of Yard, and the second goes into it.
  await userEvent.keyboard('{Control>}{Enter}{/Control}{Enter}');
  await whenReady();
  expect([model.isolated(), model.root()]).toEqual([null, 'Yard']);
  // Back by the crumbs, after which the keyboard is in the tree again.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  // Shift and Tab lead to All, so the crumb of Yard, where people are, has been passed over.
  expect(getActive()).toBe('All');
  await userEvent.keyboard('{Enter}');
  await whenReady();
  expect(model.root()).toBeNull();
  expect(getActive()).toBe('Yard, Selected, Has details');
  await userEvent.keyboard('{Enter}');
  await whenReady();
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await whenReady();
  expect([model.root(), getActive()]).toEqual([null, 'Yard, Selected, Has details']);
});

it('lets nodes stand out with all that is in them, also in a part of the tree', async () => {
  await show('hover-behavior="dim" hover-behavior-delay="1"');
  model.root('Hall');
  await whenReady();
  // Counts those of Press, Booth and Oven that have an opacity attribute on themselves or on an
  // element around them. The paths start at Hall, which is the root, so the 2 expected under the
  // pointer are Booth and Oven.
  const getDimmed = () =>
    [
      [0, 0],
      [0, 1, 0],
      [0, 1, 1],
    ].filter((path) => getNode(...path)?.closest('[opacity]')).length;
  await userEvent.hover(getNode(0, 0)!);
  await vi.waitFor(() => expect(model.highlighted()).toEqual(['Hall', 'Press']));
  expect(getDimmed()).toBe(2);
  await takePointerAway();
  await vi.waitFor(() => expect(getDimmed()).toBe(0));
});

test.each([
  ['no nodes', { nodes: [] }],
  ['nodes that are all hidden', { hidden: ['Hall', 'Yard'] }],
  ['nodes without a size', { nodes: [{ id: 'a' }, { id: 'b', value: -3 }] }],
])('says so where there are %s', async (_, changes) => {
  await show();
  // The cast only gives the compiler one key to check against. At run time the name is nodes or
  // hidden, as the table says.
  for (const [name, value] of Object.entries(changes)) model[name as 'hidden'](value as string[]);
  await whenReady();
  expect(getTexts()).toEqual(['No data to display']);
  model.hidden([]);
  model.nodes(makeTree());
  await whenReady();
  expect(getTexts()).toContain('Crane');
});

it('takes nodes from elements inside each other, which may change', async () => {
  const size = ko.observable(10);
  await bind(
    `<zq-treemap style="width: 300px; height: 200px">
      <zq-treemap-node label="Hall" value="30">
        <zq-treemap-node label="Press" value="[[size]]"></zq-treemap-node>
        <zq-treemap-node label="Paint" value="10"></zq-treemap-node>
      </zq-treemap-node>
      <zq-treemap-node id="yard" label="Yard" value="30"></zq-treemap-node>
    </zq-treemap>`,
    { size },
  );
  // Both sides are multiplied, since a node may change its shape along with its size.
  const getWidth = () =>
    getNode(0, 0)!.getBoundingClientRect().width * getNode(0, 0)!.getBoundingClientRect().height;
  const before = getWidth();
  size(30);
  await whenReady();
  // Press goes from 10 of 20 to 30 of 40 within a Hall that keeps its value of 30. That is from a
  // half to three quarters, or 1.5 times the area, and the limit of 1.3 leaves room for borders
  // and labels.
  expect(getWidth()).toBeGreaterThan(before * 1.3);
  const hall = getElement().querySelector('zq-treemap-node')!;
  hall.querySelector('zq-treemap-node')!.remove();
  await vi.waitFor(() => expect(getTexts()).not.toContain('Press'));
  expect(getElement().getSubIdByNode(getNode(1)!)).toEqual({ subId: 'zq-treemap-node', indexPath: [1] });
});

it('reads of a provider only what it draws, also where people go further down', async () => {
  const makeRow = (name: string, ...children: object[]) => ({ name, size: 1, children });
  const press = makeRow('Press', makeRow('Ram', makeRow('Seal')));
  const rows = [
    makeRow('Hall', press, makeRow('Paint', makeRow('Booth'))),
    makeRow('Yard', makeRow('Crane')),
  ];
  const plants = new ArrayTreeDataProvider<string, object>(rows, { keyAttributes: 'name' });
  const root = ko.observable<unknown>(null);
  const getChildren = vi.spyOn(plants, 'getChildDataProvider');
  // Takes the recorded calls out of the mock, so each use gives only the keys read since the last
  // one.
  const getRead = () => getChildren.mock.calls.splice(0).map(([key]) => key);
  await bind(
    `<zq-treemap data="[[plants]]" display-levels="1" root-node="{{root}}" drilling="on"
      style="width: 600px; height: 400px">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-treemap-node label="[[row.data.name]]" value="[[row.data.size]]"></zq-treemap-node>
      </template>
    </zq-treemap>`,
    { plants, root },
  );
  // One level needs no children, so nothing is read until a second level is asked for.
  expect([getTexts(), getRead()]).toEqual([['Hall', 'Yard'], []]);
  getElement().displayLevels = 2;
  await whenReady();
  expect(getRead()).toEqual(['Hall', 'Yard']);
  await userEvent.click(getNode(0, 0)!);
  await whenReady();
  expect([root(), getTexts()]).toEqual(['Press', ['All', '/', 'Hall', '/', 'Press', 'Ram']]);
  // From Press as the root two levels end at Ram, whose own children aren't read.
  expect(getRead()).toEqual(['Press']);
  await userEvent.click([...getElement().querySelectorAll('.zq-lumo-crumb')][0]);
  await whenReady();
  expect([root(), getTexts()]).toEqual([null, ['Hall', 'Press', 'Paint', 'Yard', 'Crane']]);
  expect(getRead()).toEqual([]);
  // Nobody knows where that is.
  root('Booth');
  await whenReady();
  // The children of Paint hadn't been read before, so the crumbs show that the way to Booth was
  // looked for in the provider.
  expect(getTexts()).toEqual(['All', '/', 'Hall', '/', 'Paint', '/', 'Booth', 'Booth']);
});

it('reads what lies around a node that is gone while people are in it', async () => {
  const makeRow = (name: string, ...children: object[]) => ({ name, size: 1, children });
  const paint = makeRow('Paint', makeRow('Booth'), makeRow('Oven'));
  const rows = ko.observableArray([makeRow('Hall', makeRow('Press', makeRow('Ram')), paint)]);
  const plants = new ArrayTreeDataProvider<string, object>(rows, { keyAttributes: 'name' });
  const root = ko.observable<unknown>(null);
  await bind(
    `<zq-treemap data="[[plants]]" display-levels="3" root-node="{{root}}" drilling="on"
      style="width: 600px; height: 400px">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-treemap-node label="[[row.data.name]]" value="[[row.data.size]]"></zq-treemap-node>
      </template>
    </zq-treemap>`,
    { plants, root },
  );
  await userEvent.click(getNode(0, 0, 0)!);
  await whenReady();
  expect(root()).toBe('Ram');
  // Ram goes while it is the root, and Press, still there but without children, takes over. In the
  // next step Press goes too, which leaves Hall.
  rows([makeRow('Hall', makeRow('Press'), paint)]);
  await whenReady();
  expect(root()).toBe('Press');
  rows([makeRow('Hall', paint)]);
  await whenReady();
  expect([root(), getTexts()]).toEqual(['Hall', ['Paint', 'Booth', 'Oven']]);
});

it.each(['auto', 'touchStart'])(
  'marks the node that a finger has tapped, until the next tap: %s',
  async (response) => {
    await show(`touch-response="${response}"`);
    // A marked node is told by a line of width 2. A count that is still 1 after the second tap
    // means that the mark has moved from Press to Crane.
    const countLines = () => getElement().querySelectorAll('rect[stroke-width="2"]').length;
    const tapNode = async (...path: number[]) => {
      const { x, y, width, height } = getNode(...path)!.getBoundingClientRect();
      await tap({ x: x + width / 2, y: y + height / 2 });
    };
    await tapNode(0, 0);
    expect(countLines()).toBe(1);
    model.nodes(makeTree());
    await whenReady();
    expect(countLines()).toBe(1);
    await tapNode(1, 0);
    expect(countLines()).toBe(1);
    model.nodes([makeTree()[0]]);
    await whenReady();
    expect(countLines()).toBe(0);
  },
);

it('lets things be dropped on nodes', async () => {
  await show();
  const dropped: unknown[] = [];
  const drop = (_event: DragEvent, node: { id: unknown }) => dropped.push(node.id);
  getElement().dnd = { drop: { nodes: { dataTypes: 'text/machines', drop } } };
  await whenReady();
  const dataTransfer = new DataTransfer();
  dataTransfer.setData('text/machines', '');
  const count = getElement().querySelectorAll('rect').length;
  const send = (type: string, target: Element) => {
    // Only a cancelable event can report through defaultPrevented that a node accepts the drop,
    // which browsers ask of dragover.
    const event = new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer });
    target.dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect(send('dragover', getNode(0, 0)!)).toBe(true);
  expect(getElement().querySelectorAll('rect')).toHaveLength(count + 1);
  send('drop', getNode(0, 0)!);
  expect(dropped).toEqual(['Press']);
  expect(getElement().querySelectorAll('rect')).toHaveLength(count);
});

it('shows what the page has for rows of a provider, and ends it with the nodes', async () => {
  const rows = ko.observableArray([
    {
      name: 'Hall',
      staff: 30,
      children: [
        { name: 'Press', staff: 20 },
        { name: 'Paint', staff: 10 },
      ],
    },
    { name: 'Yard', staff: 30 },
  ]);
  const watcher = ko.observable('people');
  const plants = new ArrayTreeDataProvider<string, object>(rows, { keyAttributes: 'name' });
  await bind(
    `<zq-treemap data="[[plants]]" style="width: 600px; height: 400px">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-treemap-node label="[[row.data.name]]" value="[[row.data.staff]]"></zq-treemap-node>
      </template>
      <template slot="nodeContentTemplate" data-zq-as="node">
        <b><zq-bind-text value="[[node.itemData.staff + ' ' + watcher()]]"></zq-bind-text></b>
      </template>
    </zq-treemap>`,
    { plants, watcher },
  );
  const getContents = () => [...getElement().querySelectorAll('b')].map(({ textContent }) => textContent);
  // Only leaves have content: the 30 at the end is that of Yard, not the equal number of Hall.
  expect(getContents()).toEqual(['20 people', '10 people', '30 people']);
  // Taken with three contents on display, each of which reads the watcher. One subscription less
  // at the end means that the bindings of Yard have been ended and not merely taken out of sight.
  const count = watcher.getSubscriptionsCount();
  await userEvent.click(getButton('node[0]:isolate')!);
  await whenReady();
  expect(getContents()).toEqual(['20 people', '10 people']);
  getElement().style.width = '500px';
  await vi.waitFor(() => expect(getNode(0)!.getBoundingClientRect().width).toBeLessThan(501));
  rows.pop();
  await whenReady();
  expect(getContents()).toEqual(['20 people', '10 people']);
  expect(watcher.getSubscriptionsCount()).toBe(count - 1);
});

it('leaves controls in nodes to the user, also while data change, and all else there to the nodes', async () => {
  const viewModel = { nodes: ko.observable(makeTree()), selection: ko.observable([]) };
  await bind(
    `<zq-treemap nodes="[[nodes]]" selection-mode="single" selection="{{selection}}"
      style="width: 600px; height: 400px">
      <template slot="nodeContentTemplate" data-zq-as="node">
        <b><zq-bind-text value="[[node.value]]"></zq-bind-text></b>
        <zq-bind-if test="[[node.label !== 'Gate']]"><input></zq-bind-if>
      </template>
    </zq-treemap>`,
    viewModel,
  );
  const getInput = () => getElement().querySelector('input')!;
  await userEvent.click(getInput());
  await userEvent.keyboard('a');
  const [hall, yard] = makeTree();
  // New data arrive between two typed letters. The result "ab" needs an input that has kept both
  // its text and the focus while Press went from 30 to 31.
  viewModel.nodes([makeNode('Hall', [makeNode('Press', 31), hall.nodes![1]]), yard]);
  await whenReady();
  await userEvent.keyboard('b');
  expect([getInput().value, viewModel.selection()]).toEqual(['ab', []]);
  const numbers = [...getElement().querySelectorAll('b')];
  expect(numbers.map(({ textContent }) => textContent)).toEqual(['31', '20', '10', '25', '15']);
  // Gate is the one leaf without an input, so its content alone is inert and leaves the pointer to
  // the node beneath.
  expect(numbers.map((number) => number.closest('[inert]') !== null)).toEqual([
    false,
    false,
    false,
    false,
    true,
  ]);
  // This is a point two pixels into the number of Press. The content isn't inert, as it has an
  // input, but what lies beside the input must still count as the node.
  const { x, y } = numbers[0].getBoundingClientRect();
  expect(getElement().getSubIdByNode(document.elementFromPoint(x + 2, y + 2)!)).toMatchObject({
    indexPath: [0, 0],
  });
});
