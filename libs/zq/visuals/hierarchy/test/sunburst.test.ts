/*
 * Drives the sunburst in a browser page and checks what people see of it and what the page's
 * observables get. Each test binds markup to a small model, then acts by mouse, keyboard or new
 * data, and most look up drawn nodes and buttons by sub-id. Drawing follows a change later, so
 * whenReady is awaited before a look at it, whereas observables that the element writes can be
 * read right after the act. The lookups search the document, so they need a bound element.
 */
import ko from 'knockout';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { AllKeySetImpl, type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqsunburst';
import { bind, takePointerAway, whenReady } from '../../../test/page';

/**
 * The rings get a radius of 200 at most, so a point 180 to the side and 180 up or down is about
 * 255 from the middle and lies outside them.
 */
const SIZE = 'style="width: 400px; height: 400px"';

/**
 * Below Plant the ring is shared 3 to 1: Hall takes three quarters of the turn and Yard one
 * quarter.
 */
const NODES = [
  {
    id: 'Plant',
    label: 'Plant',
    value: 4,
    nodes: [
      { id: 'Hall', label: 'Hall', value: 3, nodes: [{ id: 'Press', label: 'Press', value: 1 }] },
      { id: 'Yard', label: 'Yard', value: 1 },
    ],
  },
];

const getElement = () => document.querySelector('zq-sunburst')!;
/**
 * Indexes count from the node that is the root at the time, so the same path can mean another node
 * after the root has changed. Null means that the node isn't drawn.
 */
const getNode = (...indexPath: number[]) =>
  getElement().getNodeBySubId({ subId: 'zq-sunburst-node', indexPath });
const getButton = (subId: string) => getElement().getNodeBySubId({ subId });
const getActive = () =>
  document
    .getElementById(getElement().getAttribute('aria-activedescendant') ?? '')
    ?.getAttribute('aria-label');

/** Moves the mouse between places that are told from the middle of the element. */
function turn(...places: [x: number, y: number][]): void {
  const { left, top, width, height } = getElement().getBoundingClientRect();
  const send = (type: string, [x, y]: [number, number]) => {
    const init = {
      clientX: left + width / 2 + x,
      clientY: top + height / 2 + y,
      pointerId: 1,
      isPrimary: true,
    };
    // The press goes to whatever lies under the point, which tests what can be grabbed there.
    // Moves and the release go to the document, where only listeners on the document or the window
    // hear them.
    const target = type === 'pointerdown' ? document.elementFromPoint(init.clientX, init.clientY) : document;
    target?.dispatchEvent(new PointerEvent(type, { ...init, bubbles: true }));
  };
  // The browser has no active pointer for events made by script, and capturing one that it doesn't
  // know throws.
  vi.spyOn(getElement(), 'setPointerCapture').mockImplementation(() => {});
  send('pointerdown', places[0]);
  for (const place of places.slice(1)) send('pointermove', place);
  send('pointerup', places.at(-1)!);
}

beforeEach(takePointerAway);

it('has a label on a whole ring, also one of a single letter', async () => {
  const nodes = [{ label: 'A', value: 1, nodes: [{ label: 'B', value: 1 }] }];
  await bind(`<zq-sunburst ${SIZE} nodes="[[nodes]]"></zq-sunburst>`, { nodes });
  expect([...getElement().querySelectorAll('text')].map((text) => text.textContent)).toEqual(['A', 'B']);
});

it('is turned by what lies around its rings, also while data changes, and tells of it once', async () => {
  const angle = ko.observable(90);
  const nodes = ko.observable(NODES);
  const changes: number[] = [];
  angle.subscribe((value) => changes.push(value));
  await bind(`<zq-sunburst ${SIZE} nodes="[[nodes]]" start-angle="{{angle}}"></zq-sunburst>`, {
    nodes,
    angle,
  });
  const getPlace = () => {
    // The middle of Yard, rounded because its box may differ by fractions of a pixel between
    // drawings.
    const { x, y, width, height } = getNode(0, 1)!.getBoundingClientRect();
    return [x + width / 2, y + height / 2].map(Math.round);
  };
  const before = getPlace();
  // From the upper left corner over the upper right one to the lower right one.
  turn([-180, -180], [180, -180], [180, 180]);
  await whenReady();
  // Two quarter turns make half a turn, and 90 plus 180 is 270. There were two moves, but the page
  // hears of a single value.
  expect(changes).toEqual([270]);
  expect(getPlace()).not.toEqual(before);
  // Goes on the same way round, over the lower left corner to where it all began, which completes
  // a full turn. New data arrive before the drawing is awaited, and Yard must still end at its
  // first place.
  turn([180, 180], [-180, 180], [-180, -180]);
  nodes([...NODES]);
  await whenReady();
  expect(getPlace()).toEqual(before);
});

it('opens and closes nodes, whose children are read when they are needed', async () => {
  const rows = [
    { name: 'Plant', size: 2, children: [{ name: 'Hall', size: 2, children: [{ name: 'Press', size: 1 }] }] },
  ];
  const plants = new ArrayTreeDataProvider<string, object>(rows, { keyAttributes: 'name' });
  const model = { plants, expanded: ko.observable<KeySet>(new KeySetImpl(['Plant'])) };
  await bind(
    `<zq-sunburst ${SIZE} data="[[plants]]" expanded="{{expanded}}" node-defaults.show-disclosure="on">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-sunburst-node label="[[row.data.name]]" value="[[row.data.size]]"></zq-sunburst-node>
      </template>
    </zq-sunburst>`,
    model,
  );
  expect(getNode(0, 0, 0)).toBeNull();
  await userEvent.click(getButton('node[0][0]:disclosure')!);
  await whenReady();
  expect(model.expanded().has('Hall')).toBe(true);
  expect(getNode(0, 0, 0)).not.toBeNull();
  // There is nothing in it that could be opened.
  expect(getButton('node[0][0][0]:disclosure')).toBeNull();
  // Refuses one collapse only: the first click on Plant's button leaves its children in place, and
  // the second, with the listener gone, closes it.
  getElement().addEventListener('zqBeforeCollapse', (event) => event.preventDefault(), { once: true });
  await userEvent.click(getButton('node[0]:disclosure')!);
  expect(getNode(0, 0)).not.toBeNull();
  await userEvent.click(getButton('node[0]:disclosure')!);
  await whenReady();
  expect([model.expanded().has('Plant'), getNode(0, 0)]).toEqual([false, null]);
});

it.each([400, 200])(
  'has a button beside the middle of a small node that is pointed at, in %i pixels',
  async (size) => {
    // The number of halls grows with the size, 30 for 400 pixels and 15 for 200. Each has about 42
    // pixels of the outermost circle either way, as π × 400 / 30 equals π × 200 / 15.
    const halls = Array.from({ length: 0.075 * size }, (_, i) => {
      const nodes = [{ id: `Press ${i}`, value: 1 }];
      return { id: `Hall ${i}`, value: 1, nodes };
    });
    const model = {
      nodes: [{ id: 'Plant', value: 1, nodes: halls }],
      expanded: ko.observable<KeySet>(new AllKeySetImpl()),
      selection: ko.observable([]),
    };
    await bind(
      `<zq-sunburst style="width: ${size}px; height: ${size}px" nodes="[[nodes]]" expanded="{{expanded}}"
        selection="{{selection}}" selection-mode="single" node-defaults.show-disclosure="on"></zq-sunburst>`,
      model,
    );
    const button = 'node[0][0]:disclosure';
    expect(getButton(button)).toBeNull();
    await userEvent.hover(getNode(0, 0)!);
    expect(getButton(button)?.checkVisibility({ visibilityProperty: true })).toBe(true);
    // A click in the middle of the node must reach the node and not its button: it selects Hall 0
    // and leaves it open. The button then closes it and leaves the selection alone.
    await userEvent.click(getNode(0, 0)!);
    expect([model.selection(), model.expanded().has('Hall 0')]).toEqual([['Hall 0'], true]);
    await userEvent.click(getButton(button)!);
    await whenReady();
    expect([model.selection(), model.expanded().has('Hall 0')]).toEqual([['Hall 0'], false]);
  },
);

it('shows all levels where the page has null for what is open', async () => {
  const rows = [{ id: 1, size: 2, children: [{ id: 2, size: 2, children: [{ id: 3, size: 1 }] }] }];
  const data = new ArrayTreeDataProvider<number, object>(rows, { keyAttributes: 'id' });
  await bind(
    `<zq-sunburst ${SIZE} data="[[data]]" expanded="[[null]]">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-sunburst-node value="[[row.data.size]]"></zq-sunburst-node>
      </template>
    </zq-sunburst>`,
    { data },
  );
  expect(getNode(0, 0, 0)).not.toBeNull();
});

it('is used by keyboard alone', async () => {
  const model = { nodes: NODES, selection: ko.observable([]), root: ko.observable(null) };
  await bind(
    `<zq-sunburst ${SIZE} nodes="[[nodes]]" selection-mode="single" selection="{{selection}}" drilling="on"
      root-node="{{root}}" node-defaults.show-disclosure="on" animation-on-display="auto"
      animation-duration="60"></zq-sunburst>`,
    model,
  );
  getElement().focus();
  // The label of an active node lists its state after the name, as in "Hall, Selected, Collapsed,
  // Has details", so the text before the first comma is the name.
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    await whenReady();
    return getActive()?.split(',')[0];
  };
  // The hall is on the right and below, the yard at the upper left.
  expect(await press('{ArrowRight}')).toBe('Hall');
  // A doubled bracket is how userEvent writes one typed [, since a single one would begin the name
  // of a key. This key goes down a level, and ] comes back up.
  expect(await press('[[')).toBe('Press');
  expect(await press(']')).toBe('Hall');
  expect(await press('{Control>}{Enter}{/Control}')).toBe('Hall');
  expect([getActive(), getNode(0, 0, 0)]).toEqual(['Hall, Selected, Collapsed, Has details', null]);
  expect(await press('{ArrowLeft}')).toBe('Yard');
  expect(await press('{ArrowRight}')).toBe('Hall');
  expect(model.selection()).toEqual(['Hall']);
  expect(await press('{Enter}')).toBe('Hall');
  expect(model.root()).toBe('Hall');
  expect(await press('{Shift>}{Enter}{/Shift}')).toBe('Hall');
  // Going out leads one level up, to the parent of Hall, and not back to the null that the page
  // began with.
  expect(model.root()).toBe('Plant');
});

it.each(['off', 'on'])(
  'draws of thousands of thin nodes those that people can tell apart, sorted: %s',
  async (sorting) => {
    // Values run from 5 to 9 with an average of 7. With 900 of them on a circle of about 1257
    // pixels the thinnest gets about 1 pixel, and all are still drawn.
    const makeNodes = (count: number) =>
      Array.from({ length: count }, (_, i) => ({ id: i, value: 5 + (i % 5) }));
    const nodes = ko.observable(makeNodes(900));
    await bind(`<zq-sunburst ${SIZE} nodes="[[nodes]]" sorting="${sorting}"></zq-sunburst>`, { nodes });
    const countPaths = () => getElement().querySelectorAll('path').length;
    expect(countPaths()).toBe(900);
    nodes(makeNodes(5000));
    await whenReady();
    // An arc of about 1.5 pixels each.
    expect(countPaths()).toBeLessThan((2 * Math.PI * 200) / 1.5);
    // With 5000 nodes an average arc is a quarter of a pixel, so many have to go, yet the ring
    // must not be thinned to a few.
    expect(countPaths()).toBeGreaterThan(500);
  },
);

it('shows as many levels below the root as it should, which the page sets while a node is being opened', async () => {
  const makeRow = (name: string, ...children: object[]) => ({ name, size: 1, children });
  const rows = [makeRow('a', makeRow('b', makeRow('c', makeRow('d', makeRow('e')))))];
  const data = new ArrayTreeDataProvider<string, object>(rows, { keyAttributes: 'name' });
  const model = { data, expanded: ko.observable<KeySet>(new KeySetImpl(['a', 'c', 'd'])) };
  await bind(
    `<zq-sunburst ${SIZE} data="[[data]]" expanded="{{expanded}}" display-levels="3"
      node-defaults.show-disclosure="on">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-sunburst-node label="[[row.data.name]]" value="[[row.data.size]]"></zq-sunburst-node>
      </template>
    </zq-sunburst>`,
    model,
  );
  // A dispatched event is handled before the next statement runs, so the new root is set before
  // the opened node is drawn. Three levels from b are b, c and d.
  getButton('node[0][0]:disclosure')!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(model.expanded().has('b')).toBe(true);
  getElement().rootNode = 'b';
  await whenReady();
  // The node for "d" is there, and the one for "e" isn't.
  expect([getNode(0, 0, 0) !== null, getNode(0, 0, 0, 0)]).toEqual([true, null]);
});

it('takes the looks of a node by their older names first', async () => {
  const looks = { className: 'older', svgClassName: 'own', style: 'fill: red', svgStyle: { fill: 'blue' } };
  await bind(`<zq-sunburst ${SIZE} nodes="[[nodes]]"></zq-sunburst>`, {
    nodes: [{ id: 1, value: 1, ...looks }],
  });
  const node = getNode(0) as SVGElement;
  expect([node.getAttribute('class'), node.style.fill]).toEqual(['older', 'red']);
});

// The first entry only goes into the title. Hall has a child, but with two levels it lies in the
// last ring, so a button there would have nothing to show or hide.
it.each([
  ['open', ['Plant', 'Hall']],
  ['closed', ['Plant']],
])('has no buttons in the last ring, where they would only change themselves: %s', async (_, keys) => {
  await bind(
    `<zq-sunburst ${SIZE} nodes="[[nodes]]" display-levels="2" expanded="[[expanded]]"
      node-defaults.show-disclosure="on"></zq-sunburst>`,
    { nodes: NODES, expanded: new KeySetImpl(keys) },
  );
  const buttons = ['node[0]', 'node[0][0]'].map((node) => getButton(`${node}:disclosure`) !== null);
  expect(buttons).toEqual([true, false]);
});

it('shows a template in its middle and tells renderers who asks, as the older widget', async () => {
  const renderer = vi.fn((_context: object) => 'tip');
  const main = await bind(
    `<div ${SIZE} data-bind="zqComponent: { component: 'zqSunburst', nodes: nodes, rootNodeContent: { template: 'middle' },
      tooltip: { renderer: renderer } }"></div>
     <script type="text/html" id="middle"><b>Plant 1</b></script>`,
    { nodes: NODES, renderer },
  );
  expect(main.querySelector('b')?.textContent).toBe('Plant 1');
  await userEvent.hover(main.querySelector('path')!);
  const context = expect.objectContaining({ component: expect.any(Function) });
  await vi.waitFor(() => expect(renderer).toHaveBeenCalledWith(context));
});
