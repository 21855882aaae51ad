/*
 * Checks the thematic map in a real browser: how it draws areas, markers and links, and how
 * selection, view, keyboard, dragging and templates behave. Most tests call show, which binds a
 * map of fixed size to a view model. They then act through keys, mouse or touch, or write to a
 * Knockout observable, and measure boxes and attributes of the parts that getPart finds. After new
 * data a test waits with whenReady or polls, since the drawing follows the observables later. The
 * pixel numbers rest on one scale: the plant is 300 units wide and takes 360 of the element's 400
 * pixels, so a unit is 1.2 pixels, with 20 pixels free at either side.
 */
import ko from 'knockout';
import { describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqthematicmap';
import { tap, touch } from '../../../test/fingers';
import { bind, switchLocale, whenReady } from '../../../test/page';
import { fileSelection, toLayers } from '../element/layered-options';
import { LumoBaseMapManager, type MapMarker } from '../zqthematicmap-toolkit';

/**
 * The ring ends on its first point, as GeoJSON asks of a polygon. Each call builds new arrays, so
 * a test may cut points out of a hall without changing the shared plant. The order of the points
 * counts for such a test, which removes them by index.
 */
const makeHall = (name: string, x: number) => ({
  type: 'Feature' as const,
  properties: { name },
  geometry: {
    type: 'Polygon',
    coordinates: [
      [
        [x, 0],
        [x + 100, 0],
        [x + 100, 100],
        [x, 100],
        [x, 0],
      ],
    ],
  },
});

/** Three halls in a row, 300 by 100 metres. */
const PLANT = {
  geo: {
    type: 'FeatureCollection' as const,
    features: ['A', 'B', 'C'].map((id, i) => makeHall(id, 100 * i)),
  },
  propertiesKeys: { id: 'name', longLabel: 'name' },
};
/**
 * Hall C has no record, so the map draws it by itself; several counts of paths below include it. B
 * has no shortDesc, which makes its aria-label plain "B", while that of A begins with "A: Runs".
 */
const AREAS = [
  { location: 'A', color: '#ff0000', shortDesc: 'Runs' },
  { location: 'B', color: '#00ff00' },
];
/**
 * Both markers lie on hall C, which spans 200 to 300, so a click in the middle of A or B meets no
 * marker. They are 30 units apart, or 36 pixels when the whole plant is in view.
 */
const MARKERS: MapMarker[] = [
  { id: 'm1', x: 250, y: 50 },
  { id: 'm2', x: 280, y: 50 },
];

const getElement = () => document.querySelector('zq-thematic-map')!;
/**
 * The index is the place of the item in the page's data, not in the drawing. The exclamation mark
 * only quiets the compiler: an item that isn't drawn gives null, which the last test relies on.
 */
const getPart = (kind: 'area' | 'marker' | 'link', index: number) =>
  getElement().getNodeBySubId({ subId: `zq-thematicmap-${kind}`, index })!;
/**
 * Focus stays on the host, which names the current part by its id. Without the attribute the
 * lookup is for an empty id and gives null.
 */
const getActive = () => document.getElementById(getElement().getAttribute('aria-activedescendant') ?? '');
const getBox = (part: Element) => part.getBoundingClientRect();

/**
 * The size in the markup is what the pixel values in the tests are computed from. The given view
 * model is spread last, so a test can replace plant, areas or markers under the same name, for
 * instance by an observable.
 */
async function show(attributes: string, viewModel: object = {}, content = '') {
  const markup = `<zq-thematic-map style="width: 400px; height: 240px" ${attributes}>${content}</zq-thematic-map>`;
  await bind(markup, { plant: PLANT, areas: AREAS, markers: MARKERS, ...viewModel });
}

describe('the options of the element', () => {
  // The last argument tells which locations are areas of the map. Markers on such an area go to
  // adl1, the others to pdl1, and a link follows the marker it starts from: the link from id 2
  // goes to pdl1 because that marker has only x and y. A start given as coordinates goes to pdl1
  // too. Each layer keeps the full length, with null for items filed elsewhere, so an index means
  // the same item in every layer.
  it('share out items, each of which keeps its place', () => {
    const markers = [{ id: 1, location: 'A' }, { id: 2, x: 0, y: 0 }, { location: 'A' }];
    const links = [{ start: { id: 2 } }, { start: { id: 1 } }, { start: { x: 0, y: 0 } }];
    const { markerLayers, linkLayers, areaLayers, pointDataLayers } = toLayers(
      { markers, links },
      {},
      {},
      (areaId) => areaId === 'A',
    );
    expect(markerLayers).toEqual(['adl1', 'pdl1', 'adl1']);
    expect(linkLayers).toEqual(['pdl1', 'adl1', 'pdl1']);
    expect(areaLayers[0].areaDataLayer?.markers).toEqual([markers[0], null, markers[2]]);
    expect(pointDataLayers[0].markers).toEqual([null, markers[1], null]);
  });

  // A key that belongs to no area lands in pdl1, known or not, and the second "m" is dropped.
  it('file what is selected under the data layer that has it', () => {
    const selection = fileSelection(['m', 'A', 'unknown', 'm'], { areas: [{ location: 'A' }] });
    expect(selection).toEqual({ adl1: ['A'], pdl1: ['m', 'unknown'] });
  });
});

describe('the selection', () => {
  // The selection starts with m1 in it, so the first click with the modifier takes it out. The key
  // "gone" fits no item and is kept all the same. Areas come before the rest in the result: B is
  // chosen last but stands ahead of "gone".
  it('joins areas and markers, each once', async () => {
    const selection = ko.observable<unknown[] | undefined>(['A', 'm1', 'gone']);
    await show(
      'map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]" selection-mode="multiple" selection="{{selection}}"',
      { selection },
    );
    await userEvent.click(getPart('marker', 0), { modifiers: ['ControlOrMeta'] });
    expect(selection()).toEqual(['A', 'gone']);
    await userEvent.click(getPart('area', 1), { modifiers: ['ControlOrMeta'] });
    expect(selection()).toEqual(['A', 'B', 'gone']);
    // The page sees to it that the drawing agrees.
    selection(['m2']);
    await whenReady();
    await userEvent.click(getPart('marker', 0), { modifiers: ['ControlOrMeta'] });
    expect(selection()).toEqual(['m2', 'm1']);
    // With undefined as its value the selection counts as empty, and the next click makes a new
    // array.
    selection(undefined);
    await userEvent.click(getPart('marker', 0), { modifiers: ['ControlOrMeta'] });
    expect(selection()).toEqual(['m1']);
  });

  it.each(['click', 'tap'])('is one item at most, and none after a %s beside all', async (hand) => {
    const selection = ko.observable<unknown[]>([]);
    await show(
      'map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]" selection-mode="single" selection="{{selection}}"',
      { selection },
    );
    // Positions count from the top left corner of the element's box. A click takes them as they
    // are, whereas a tap needs page coordinates, hence the sum.
    const press = async (element: Element, position: { x: number; y: number }) => {
      const { left, top } = getBox(element);
      if (hand === 'click') await userEvent.click(element, { position });
      else await tap({ x: left + position.x, y: top + position.y });
    };
    await press(getPart('area', 0), { x: 20, y: 20 });
    expect(selection()).toEqual(['A']);
    await press(getPart('marker', 1), { x: 7, y: 7 });
    expect(selection()).toEqual(['m2']);
    // The plant is 120 pixels high in an element of 240, so it begins about 60 pixels down and 20
    // in. The point 4, 4 is therefore beside the map, and pressing there clears the selection.
    await press(getElement(), { x: 4, y: 4 });
    expect(selection()).toEqual([]);
  });

  it('is a marker also by its name beside it, below which its area and other markers lie', async () => {
    // The second marker is 12 units to the right of the first and 11 below it, about 14 and 13
    // pixels. That puts it on the text under the first one.
    const markers = [
      { id: 'm1', x: 250, y: 50, label: 'Press 5', labelPosition: 'bottom' },
      { id: 'm2', x: 262, y: 61 },
    ];
    await show('map-provider="[[plant]]" markers="[[markers]]" selection-mode="single"', { markers });
    const label = [...getElement().querySelectorAll('text')].find((text) => text.textContent === 'Press 5')!;
    const [name, other, host] = [label, getPart('marker', 1), getElement()].map(getBox);
    // The click is aimed at the host by position rather than at a part, so that whatever lies in
    // front at that point receives it.
    const click = async (x: number, y: number) => {
      await userEvent.click(getElement(), { position: { x: x - host.x, y: y - host.y } });
      return getElement().selection;
    };
    // A precondition: unless the marker really reaches under the text, the two clicks below would
    // prove nothing about which is in front.
    expect(other.x).toBeLessThan(name.right - 4);
    expect(await click(name.x + 4, name.y + name.height / 2)).toEqual(['m1']);
    expect(await click(other.x + 4, other.y + other.height / 2)).toEqual(['m2']);
  });

  it('is told apart by data layers in the older widget', async () => {
    // The older widget takes an object with one list of keys for each data layer. Clicking the red
    // area empties the list of L1 and must leave that of L2 as it was.
    const selection = ko.observable<Record<string, unknown[]>>({ L1: ['A'], L2: ['m1'] });
    const areaLayers = [{ areaDataLayer: { id: 'L1', areas: AREAS, selectionMode: 'multiple' } }];
    const pointDataLayers = [{ id: 'L2', markers: MARKERS, selectionMode: 'multiple' }];
    await bind(
      `<div style="width: 400px; height: 240px" data-bind="zqComponent: { component: 'zqThematicMap',
        areaLayers: areaLayers, mapProvider: plant, pointDataLayers: pointDataLayers, selection: selection }"></div>`,
      { plant: PLANT, areaLayers, pointDataLayers, selection },
    );
    // The older widget is bound to a plain div, where getPart has no element to ask, so the area
    // is found by its fill.
    const [red] = document.querySelectorAll('[fill="#ff0000"]');
    await userEvent.click(red, { modifiers: ['ControlOrMeta'] });
    expect(selection()).toEqual({ L1: [], L2: ['m1'] });
  });
});

describe('the view', () => {
  it('stays while the data change, with the place of the keyboard', async () => {
    const areas = ko.observable(AREAS);
    const plant = ko.observable<object>(PLANT);
    await show(
      'map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]" panning="auto" zooming="auto"',
      { areas, plant },
    );
    const whole = getBox(getPart('area', 0)).width;
    await userEvent.tab();
    // The arrow moves on from the first area to the second, and each equals sign zooms in one
    // step.
    await userEvent.keyboard('{ArrowRight}==');
    const zoomed = getBox(getPart('area', 0)).width;
    expect(zoomed).toBeGreaterThan(whole * 1.4);
    expect(getActive()).toBe(getPart('area', 1));
    // The first record now stands for C instead of A. All halls are equally wide, so the width at
    // index 0 still tells the zoom, and the keyboard must remain on B, whose record is the same
    // object as before.
    areas([{ location: 'C', color: '#0000ff' }, AREAS[1]]);
    await whenReady();
    expect(getBox(getPart('area', 0)).width).toBeCloseTo(zoomed, 1);
    expect(getActive()).toBe(getPart('area', 1));
    // Another map is seen as a whole.
    plant({ ...PLANT, geo: { ...PLANT.geo } });
    await whenReady();
    expect(getBox(getPart('area', 0)).width).toBeCloseTo(whole, 0);
  });

  it('stays when another map on the page has the same areas', async () => {
    const map = `<zq-thematic-map basemap="australia" markers="[[markers]]" zooming="auto"
      style="width: 300px; height: 200px"></zq-thematic-map>`;
    const markers = ko.observable([{ location: 'AU' }]);
    // Both elements are bound to the same observable, so one change of the markers redraws the two
    // maps, which have the same areas. Each map in turn is zoomed and must keep its height exactly
    // after that change.
    await bind(map + map, { markers });
    for (const element of document.querySelectorAll('zq-thematic-map')) {
      const getHeight = () => getBox(element.querySelector('[fill-rule]')!).height;
      element.focus();
      await userEvent.keyboard('===');
      const zoomed = getHeight();
      markers([{ location: 'NZ' }]);
      await whenReady();
      expect(getHeight()).toBe(zoomed);
    }
  });

  it('can’t be left without the map in it', async () => {
    await show('map-provider="[[plant]]" areas="[[areas]]" panning="auto" zooming="auto"');
    // The host doesn't move and is measured once, while the area is a function, to be measured
    // again after each key.
    const [host, area] = [getBox(getElement()), () => getBox(getPart('area', 0))];
    const start = area();
    // All of it is in the middle, with as much room on either side.
    expect(start.left - host.left).toBeCloseTo(20, 0);
    await userEvent.tab();
    // While the whole map is in view, panning has nowhere to go, and three presses leave it where
    // it was.
    await userEvent.keyboard('{Control>}{PageUp}{PageUp}{PageUp}{/Control}');
    expect(area().left).toBeCloseTo(start.left, 3);
    await userEvent.keyboard('====');
    // Eighty presses would carry the zoomed map far past its edge. It stops with its left side 20
    // pixels from that of the host, the same margin as at the start.
    await userEvent.keyboard(`{Control>}${'{PageUp}'.repeat(80)}{/Control}`);
    expect(area().left - host.left).toBeCloseTo(20, 0);
  });

  it('leaves a finger to the page while all of the map is in view', async () => {
    await show('map-provider="[[plant]]" areas="[[areas]]" panning="auto" zooming="auto"');
    // On a slow machine the finger would rest for so long that it explores the map.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const takesMove = async () => {
      let isTaken = false;
      // The listener sits on the window, where the event arrives after it has bubbled through the
      // map, so defaultPrevented already tells whether the map has claimed the move. One claimed
      // move is enough to keep the answer true.
      const note = (event: Event) => {
        isTaken ||= event.defaultPrevented;
      };
      window.addEventListener('touchmove', note);
      const { x, y } = getBox(getElement());
      // The finger goes down in the middle of the element and moves up by 30 pixels, which would
      // scroll the page if the map let it.
      await touch('Start', { x: x + 200, y: y + 120 });
      await touch('Move', { x: x + 200, y: y + 90 });
      await touch('End');
      window.removeEventListener('touchmove', note);
      return isTaken;
    };
    expect(await takesMove()).toBe(false);
    getElement().focus();
    await userEvent.keyboard('====');
    expect(await takesMove()).toBe(true);
  });

  it('is for the page alone where people may not move it', async () => {
    // Neither panning nor zooming is set, so the keys may change nothing.
    await show('map-provider="[[plant]]" areas="[[areas]]"');
    const start = getBox(getPart('area', 0));
    await userEvent.tab();
    await userEvent.keyboard('==={PageUp}');
    // The values of a DOMRect are getters on its prototype; toJSON gives a plain object whose
    // numbers toEqual can compare.
    expect(getBox(getPart('area', 0)).toJSON()).toEqual(start.toJSON());
  });

  it('begins where the data are, once there are some', async () => {
    // The map starts without data, so there is nothing to zoom to yet. The first markers to arrive
    // set the view, and later ones must leave it alone, which is why Rome has to stay on exactly
    // the same pixel in the end.
    const markers = ko.observable<MapMarker[]>([]);
    await show('basemap="world" markers="[[markers]]" initial-zooming="auto"', { markers });
    markers([{ location: 'Europe/Rome' }, { location: 'Europe/Berlin' }]);
    await whenReady();
    const [rome, berlin] = [getBox(getPart('marker', 0)), getBox(getPart('marker', 1))];
    // The cities are about ten degrees of latitude apart. With the whole world in an element 240
    // pixels high they would be much closer together than 100 pixels.
    expect(rome.top - berlin.top).toBeGreaterThan(100);
    markers([{ location: 'Europe/Rome' }]);
    await whenReady();
    expect(getBox(getPart('marker', 0)).top).toBe(rome.top);
  });

  it('has the data in it that it began with also when a phone is turned, until people move it', async () => {
    const markers = [10, 290].map((x) => ({ x, y: 50 }));
    await show('map-provider="[[plant]]" markers="[[markers]]" initial-zooming="auto" zooming="auto"', {
      markers,
    });
    // The width runs from the outer edge of one marker to that of the other, and the middle is
    // counted from the left of the host, so it can be compared with half the element's width.
    const measure = () => {
      const [{ left }, { right }] = [0, 1].map((i) => getBox(getPart('marker', i)));
      return { width: right - left, middle: (left + right) / 2 - getBox(getElement()).x };
    };
    const resize = async (width: number, height: number) => {
      Object.assign(getElement().style, { width: `${width}px`, height: `${height}px` });
      // The map learns of its new size some time after the style has changed, so the middle is
      // polled before the width is read. This also checks that the data stay centred at every size
      // tried.
      await expect.poll(() => measure().middle).toBeCloseTo(width / 2, 0);
      return measure().width;
    };
    expect(await resize(200, 400)).toBeLessThan(200);
    // The markers are 280 units apart, which is 336 pixels at the scale of the whole plant, so
    // more than 300 shows that the map has grown back.
    expect(await resize(400, 240)).toBeGreaterThan(300);
    await userEvent.tab();
    await userEvent.keyboard('==');
    const { width } = measure();
    // Once people have zoomed, a new size no longer fits the data again: the scale stays, and the
    // width between the markers with it.
    expect(await resize(200, 400)).toBeCloseTo(width, 0);
  });
});

it('writes on areas what there is room for, the application’s texts first', async () => {
  // The label of the record takes the place of the map's own name for Texas. When the record goes,
  // the map's name comes back, long at first and as "TX" once labelType is short.
  const areas = ko.observable<object[]>([{ location: 'TX', label: 'Tx', color: '#000000' }]);
  await show('basemap="usa" areas="[[areas]]" zooming="auto"', { areas });
  const getTexts = () => [...getElement().querySelectorAll('text')].map(({ textContent }) => textContent);
  const start = getTexts();
  expect(start).toContain('Tx');
  expect(start).not.toContain('Texas');
  await userEvent.tab();
  await userEvent.keyboard('========');
  const zoomed = getTexts();
  expect(zoomed.length).toBeGreaterThan(start.length);
  // Nebraska has no record, so its name comes from the map and appears when zooming has made room
  // for it.
  expect(zoomed).toContain('Nebraska');
  areas([]);
  await whenReady();
  expect(getTexts()).toContain('Texas');
  getElement().labelType = 'short';
  await whenReady();
  expect(getTexts()).toContain('TX');
});

it('has the names of small areas beside them, as long as there is no room on them', async () => {
  await bind(
    '<zq-thematic-map basemap="usa" zooming="auto" style="width: 900px; height: 600px"></zq-thematic-map>',
  );
  const countLines = () => getElement().querySelectorAll('line').length;
  const hasName = () => [...getElement().querySelectorAll('text')].some((text) => text.textContent === 'MD');
  // The lines tie names to areas too small to hold them. After nine steps of zooming neither the
  // lines nor the name "MD" beside the map may be left.
  expect([countLines() > 4, hasName()]).toEqual([true, true]);
  await userEvent.tab();
  await userEvent.keyboard('=========');
  expect([countLines(), hasName()]).toEqual([0, false]);
});

it('keeps the colours of data, whatever areas without data look like', async () => {
  const look = ko.observable<object>({ fill: '#eeeeee' });
  await show('map-provider="[[plant]]" areas="[[areas]]" style-defaults.area-svg-style="[[look]]"', { look });
  // The computed style is read because a colour may come from an attribute or from a style. The
  // list is sorted as text, so the expected order shifts with the grey: rgb(238, …) sorts before
  // red, but rgb(255, 255, 221) after it.
  const getColors = () =>
    [...getElement().querySelectorAll('path[fill-rule]')].map((path) => getComputedStyle(path).fill).sort();
  const [red, green] = ['rgb(255, 0, 0)', 'rgb(0, 255, 0)'];
  expect(getColors()).toEqual([green, 'rgb(238, 238, 238)', red]);
  // This look gives background-color instead of fill, and it has to colour the hall without data
  // just the same.
  look({ 'background-color': '#ffffdd' });
  await whenReady();
  expect(getColors()).toEqual([green, red, 'rgb(255, 255, 221)']);
});

it('restores areas that were faint when nothing stands out any more', async () => {
  const highlighted = ko.observable(['Mill']);
  const areas = ko.observable(AREAS);
  await show('map-provider="[[plant]]" areas="[[areas]]" highlighted-categories="[[highlighted]]"', {
    areas,
    highlighted,
  });
  const countFaint = () => getElement().querySelectorAll('[opacity]').length;
  // No record has the category "Mill", so the two areas with data are faint. The third hall, which
  // the map draws itself, isn't counted.
  expect(countFaint()).toBe(2);
  // Both observables change before the wait, and the array holds the same records as before. The
  // areas must become clear again although nothing in their own data differs.
  highlighted([]);
  areas([...AREAS]);
  await whenReady();
  expect(countFaint()).toBe(0);
});

it('restores markers when the pointer has left one just before new data came', async () => {
  const markers = ko.observable(MARKERS);
  await show(
    'map-provider="[[plant]]" markers="[[markers]]" hover-behavior="dim" style-defaults.hover-behavior-delay="0"',
    { markers },
  );
  // Events are dispatched by hand so that mouseout and the new markers follow each other with no
  // wait between them. The body as relatedTarget means that the pointer comes from outside the map
  // and leaves it again.
  const point = (type: string) =>
    getPart('marker', 0).dispatchEvent(new MouseEvent(type, { bubbles: true, relatedTarget: document.body }));
  const countFaint = () => getElement().querySelectorAll('[opacity]').length;
  point('mouseover');
  // Hovering over one of two markers dims the other, hence one. It is polled, as are the final
  // zeros, because the dimming comes after a delay even if that is set to 0.
  await vi.waitFor(() => expect(countFaint()).toBe(1));
  point('mouseout');
  markers([...MARKERS]);
  await vi.waitFor(() => expect(countFaint()).toBe(0));
});

it('follows the records of areas that the page has changed in place', async () => {
  // The records are copied since the test writes to them, and the shared ones must stay as they
  // are for other tests.
  const records = AREAS.map((area) => ({ ...area, label: area.location }));
  const areas = ko.observable(records);
  await show('map-provider="[[plant]]" areas="[[areas]]" label-display="on"', { areas });
  Object.assign(records[0], { color: '#0000ff', label: 'New' });
  records[1].location = 'C';
  // The array is new but its records are the same objects, so comparing old and new records by
  // identity would find no change.
  areas([...records]);
  await whenReady();
  const [first, second] = [0, 1].map((index) => getPart('area', index));
  expect([first, second].map((area) => area.getAttribute('fill'))).toEqual(['#0000ff', '#00ff00']);
  // The second record has moved from B to C, which begins 200 units after A, or two widths of a
  // hall.
  expect(getBox(second).x - getBox(first).x).toBeCloseTo(2 * getBox(first).width, 0);
  // With the hall in between, which the map draws again and gives its name.
  expect(getElement().querySelectorAll('path[fill-rule]')).toHaveLength(3);
  const texts = [...getElement().querySelectorAll('text')].map((text) => text.textContent);
  // One "B" is the label that the moved record still carries on hall C, the other is the map's own
  // name for hall B.
  expect(texts.sort()).toEqual(['B', 'B', 'New']);
});

describe('a map that the page has registered without measures', () => {
  // The method is taken off its class and called bare, so it has to work without a value for this.
  const { registerBaseMapLayer: register } = LumoBaseMapManager;
  // This runs while the tests are being collected, before the first of them starts, so both tests
  // find the layers. T has a path but no name. It is a circle from 110 to 200, 90 units wide
  // against the hall's 100, which gives the ratio of 0.9 below.
  register(
    'works',
    'halls',
    { H: ['H', 'Hall'] },
    { H: 'M0 0H100V100H0Z', T: 'M110 50a45 45 0 0 1 90 0a45 45 0 0 1-90 0z' },
  );
  // The yard begins at 110, below the lower edge of the hall at 100. The order on the screen thus
  // shows that both layers are drawn to the same scale. It has no names at all.
  register('works', 'yards', null, { Y: 'M0 110h200v90h-200z' });

  it('is seen as a whole, and gone through by keys', async () => {
    const areas = ['H', 'T'].map((location) => ({ location, color: '#ff0000' }));
    await show('basemap="works" layer="halls" areas="[[areas]]"', { areas });
    const { x, right } = getBox(getElement());
    const [hall, tank] = [0, 1].map((index) => getBox(getPart('area', index)));
    expect(hall.x).toBeGreaterThan(x);
    expect(tank.right).toBeLessThan(right);
    expect(tank.width / hall.width).toBeCloseTo(0.9, 1);
    await userEvent.tab();
    await userEvent.keyboard('{ArrowRight}');
    expect(getActive()).toBe(getPart('area', 1));
  });

  it('has all of its layers in the older widget', async () => {
    const areaLayers = [
      { layer: 'halls', areaDataLayer: { id: 'first', areas: [{ location: 'H', color: '#ff0000' }] } },
      { layer: 'yards', areaDataLayer: { id: 'second', areas: [{ location: 'Y', color: '#0000ff' }] } },
    ];
    const main = await bind(
      `<div style="width: 400px; height: 240px"
        data-bind="zqComponent: { component: 'zqThematicMap', basemap: 'works', areaLayers: areaLayers }"></div>`,
      { areaLayers },
    );
    const areas = [...main.querySelectorAll('path[fill-rule]')];
    // H and Y come from the data, and T, which has no record, is drawn by the map.
    expect(areas).toHaveLength(3);
    const [hall, yard] = ['#ff0000', '#0000ff'].map((color) =>
      getBox(areas.find((area) => area.getAttribute('fill') === color)!),
    );
    expect(yard.y).toBeGreaterThan(hall.bottom);
  });
});

it('draws as many areas as there are items, also where several share one', async () => {
  const areas = ko.observable<object[]>([]);
  await show('map-provider="[[plant]]" areas="[[areas]]"', { areas });
  for (const color of ['#ff0000', '#00ff00', '#0000ff']) {
    // Two items with the same ids share hall A in all three rounds. If a round left the shapes of
    // the one before it behind, the count at the end would be more than four.
    areas([1, 2].map((id) => ({ id, location: 'A', color })));
    await whenReady();
  }
  // The two, and the halls that the map draws.
  expect(getElement().querySelectorAll('path[fill-rule]')).toHaveLength(4);
});

it('draws markers by their values, be they on areas or elsewhere', async () => {
  const markers = [
    { location: 'A', value: 10 },
    { x: 150, y: 50, value: 10 },
    { x: 250, y: 50, value: 30 },
  ];
  await show('map-provider="[[plant]]" markers="[[markers]]"', { markers });
  // The first marker is filed with the areas and the other two with the points. Equal values must
  // still give equal widths, so sizes have to be worked out over both groups together.
  const widths = markers.map((_, i) => getBox(getPart('marker', i)).width);
  expect(widths[0]).toBeCloseTo(widths[1]);
  expect(widths[2]).toBeGreaterThan(widths[1]);
});

it('has selected markers in front of others', async () => {
  const markers = ['m1', 'm2', 'm3'].map((id) => ({ id, x: 150, y: 50 }));
  const selection = ko.observable<unknown[]>(['m1']);
  const rows = ko.observable(markers);
  await show(
    'map-provider="[[plant]]" markers="[[rows]]" selection-mode="single" selection="{{selection}}"',
    { rows, selection },
  );
  // All three markers lie on the same spot, so the box of the first serves for any of them. The
  // element found there is turned back into an index of the data, which doesn't depend on the
  // order of drawing.
  const getFront = () => {
    const { x, y } = getBox(getPart('marker', 0));
    const front = document.elementFromPoint(x + 7, y + 7);
    return front && getElement().getSubIdByNode(front)?.index;
  };
  expect(getFront()).toBe(0);
  selection(['m2']);
  await whenReady();
  expect(getFront()).toBe(1);
  // New rows make the map draw again, and the selected marker must come out in front without a
  // change of the selection.
  rows([...markers]);
  await whenReady();
  expect(getFront()).toBe(1);
});

describe('the keyboard', () => {
  it('leads from areas to markers to their links', async () => {
    const links = [{ id: 'l1', start: { id: 'm1' }, end: { location: 'A' }, shortDesc: 'Pipe' }];
    await show('map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]" links="[[links]]"', {
      links,
    });
    await userEvent.tab();
    await userEvent.keyboard('{ArrowRight}');
    expect(getActive()?.getAttribute('aria-label')).toBe('B');
    // The opening bracket has a meaning of its own in the key syntax and is therefore put in
    // braces. The closing one, further down, needs none.
    await userEvent.keyboard('{[}');
    expect(getActive()).toBe(getPart('marker', 0));
    await userEvent.keyboard('{Alt>}.{/Alt}');
    expect(getActive()?.getAttribute('aria-label')).toBe('Pipe');
    // Two steps back lead from the link to the areas. Either area will do, which is why the
    // pattern allows both labels.
    await userEvent.keyboard(']]');
    expect(getActive()?.getAttribute('aria-label')).toMatch(/^A: Runs|^B/);
  });
});

it('leads by arrow keys only to areas that lie there', async () => {
  const [low, high] = [makeHall('low', 0), makeHall('high', 0)];
  // Two halves of a square, with the same box around them.
  low.geometry.coordinates[0].splice(3, 1);
  // What remains are two triangles. The corners of "low" have a mean x of about 67, those of
  // "high" of about 33, although the boxes are equal. So "low" lies to the right, and there is
  // nothing to the left of "high", where the keyboard starts.
  high.geometry.coordinates[0].splice(1, 1);
  const plant = { ...PLANT, geo: { type: 'FeatureCollection', features: [low, high] } };
  const areas = [{ location: 'high' }, { location: 'low' }];
  await show('map-provider="[[plant]]" areas="[[areas]]"', { plant, areas });
  await userEvent.tab();
  await userEvent.keyboard('{ArrowLeft}');
  expect(getActive()?.getAttribute('aria-label')).toBe('high');
  await userEvent.keyboard('{ArrowRight}');
  expect(getActive()?.getAttribute('aria-label')).toBe('low');
});

describe('markers of the page’s own', () => {
  const CONTENT = `
    <template slot="markerContentTemplate" data-zq-as="marker">
      <svg width="30" height="20"><rect width="30" height="20" :fill="[[marker.state.selected ? 'red' : 'blue']]"></rect></svg>
    </template>`;

  it('are stamped once, and then follow their state and their data', async () => {
    const rows = ko.observableArray(MARKERS);
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    await show('map-provider="[[plant]]" marker-data="[[data]]" selection-mode="single"', { data }, CONTENT);
    const [first] = getElement().querySelectorAll('rect[width="30"]');
    const { x, width } = getBox(first);
    // The marker's middle is expected at 20 + 250 × 1.2 = 320 pixels, so the content is centred on
    // its point instead of starting there.
    expect(x + width / 2 - getBox(getElement()).x).toBeCloseTo(20 + 250 * 1.2, 0);
    await userEvent.click(first);
    expect(first.getAttribute('fill')).toBe('red');
    rows([...MARKERS, { id: 'm3', x: 10, y: 10 }]);
    await whenReady();
    expect(getElement().querySelectorAll('rect[width="30"]')).toHaveLength(3);
    // The node found before the click is still in the page and still red: it was kept through the
    // new data, not stamped again.
    expect(first.isConnected).toBe(true);
    expect(first.getAttribute('fill')).toBe('red');
    rows([]);
    await whenReady();
    expect(first.isConnected).toBe(false);
  });

  it('end with their row, also under the mouse', async () => {
    const color = ko.observable('blue');
    // A copy, because shift on an observable array changes the array underneath, which would
    // otherwise be the shared list of markers.
    const rows = ko.observableArray([...MARKERS]);
    await show(
      'map-provider="[[plant]]" marker-data="[[data]]" selection-mode="single"',
      { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }), color },
      `<template slot="markerContentTemplate">
        <svg width="30" height="20"><rect width="30" height="20" :fill="[[color]]"></rect></svg>
      </template>`,
    );
    // Each stamped copy subscribes to the colour once, so the count tells how many copies are
    // alive. A row that goes must take its subscription with it, even if the mouse was over its
    // marker at that moment.
    expect(color.getSubscriptionsCount()).toBe(2);
    await userEvent.hover(getElement().querySelector('rect[width="30"]')!);
    rows.shift();
    await whenReady();
    await userEvent.hover(document.body);
    expect(color.getSubscriptionsCount()).toBe(1);
  });

  it('stay in their place when their data make them grow or turn', async () => {
    const markers = ko.observable([{ id: 'm1', x: 150, y: 50, label: '20' }]);
    await show(
      'map-provider="[[plant]]" markers="[[markers]]"',
      { markers },
      `<template slot="markerContentTemplate" data-zq-as="marker">
        <svg><rect class="own" height="20" :width="[[marker.label]]"></rect></svg>
      </template>`,
    );
    const getMiddle = () => {
      const { x, width } = getBox(getElement().querySelector('.own')!);
      return x + width / 2;
    };
    const before = getMiddle();
    for (const change of [{ label: '80' }, { rotation: 60 }]) {
      // Each change is laid over the current record, so the rotated marker keeps its width of 80.
      // The box of a turned rectangle changes its size but not its middle, provided that it turns
      // about its own centre.
      markers([{ ...markers()[0], ...change }]);
      await whenReady();
      expect(getMiddle()).toBeCloseTo(before);
    }
  });

  it('leave areas and links alone', async () => {
    await show(
      'map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]" selection-mode="single"',
      {},
      CONTENT,
    );
    // The template reads marker.state, and areas have none of this content. Hovering and clicking
    // must work for them as they do without a template.
    await userEvent.hover(getPart('area', 0));
    await userEvent.click(getPart('area', 0));
    expect(getElement().selection).toEqual(['A']);
  });
});

it('has the names of its areas in the language of the page, also when that comes back', async () => {
  await switchLocale('de');
  await show('basemap="world" markers="[[markers]]"', {
    markers: [{ location: 'DE' }, { location: 'Europe/Vienna' }],
  });
  const getNames = () => [
    LumoBaseMapManager.getLongAreaLabel('world', 'countries', 'DE'),
    LumoBaseMapManager.getCityLabel('world', 'Europe/Vienna'),
  ];
  expect(getNames()).toEqual(['Deutschland', 'Wien']);
  // The second round goes back to a language that was loaded before, where names left over from
  // the round in between would show.
  for (const [locale, names] of [
    ['fr', ['Allemagne', 'Vienne']],
    ['de', ['Deutschland', 'Wien']],
  ] as const) {
    await switchLocale(locale);
    getElement().refresh();
    await whenReady();
    expect(getNames()).toEqual(names);
  }
});

it.each(['basemap="../secret"', 'map-provider="[[broken]]"'])(
  'gets ready without a map that can’t be had, and says so once: %s',
  async (map) => {
    // The spy is set before the map is made, so that it catches the first message. It also keeps
    // the expected errors out of the output.
    const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const markers = ko.observable([{ location: 'A' }]);
    const broken = { geo: { type: 'Polygon' }, propertiesKeys: { id: 'name' } };
    await show(`${map} markers="[[markers]]"`, { markers, broken });
    const calls = log.mock.calls.length;
    expect(calls).toBeGreaterThan(0);
    expect(getElement().textContent).toContain('Invalid data');
    markers([{ location: 'B' }]);
    await whenReady();
    // The messages of the first attempt are the limit: new markers redraw the map, but must not
    // report the same failure again.
    expect(log).toHaveBeenCalledTimes(calls);
  },
);

test.each(['auto', 'none'])(
  'draws new data with animation %s, and then agrees with them',
  async (animation) => {
    const areas = ko.observable(AREAS);
    const markers = ko.observable(MARKERS);
    await show(
      `map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]" animation-duration="30"
    animation-on-data-change="${animation}"`,
      { areas, markers },
    );
    const readFills = () =>
      [...getElement().querySelectorAll('path[fill-rule]')].map((path) => path.getAttribute('fill')).sort();
    const before = readFills();
    areas([
      { location: 'C', color: '#0000ff' },
      { ...AREAS[0], color: '#ffff00' },
    ]);
    markers([{ id: 'm2', x: 20, y: 20 }]);
    await whenReady();
    // Each hall is drawn once: two by the data, one by the map.
    expect(before).toHaveLength(3);
    // The data now cover C and A, so B falls back to the map. Its fill isn't pinned down, and just
    // the two colours from the data are looked for.
    expect(readFills()).toEqual(expect.arrayContaining(['#0000ff', '#ffff00']));
    // Old shapes that stayed behind after an animation would make more than three. For markers
    // likewise, m1 must be gone and m2 moved, which leaves a single circle.
    expect(readFills()).toHaveLength(3);
    expect(getElement().querySelectorAll('circle')).toHaveLength(1);
  },
);

it('lets markers be dragged onto areas, with all that is selected', async () => {
  const drop = vi.fn((event: DragEvent) => event.preventDefault());
  const selection = ko.observable<unknown[]>(['m2']);
  const dataTypes = ['text/machine'];
  const dnd = { drag: { markers: { dataTypes } }, drop: { areas: { dataTypes, drop } } };
  await show(
    'map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]" selection-mode="multiple" selection="{{selection}}" dnd="[[dnd]]"',
    { selection, dnd },
  );
  await userEvent.dragAndDrop(getPart('marker', 0), getPart('area', 1));
  // The dragged marker wasn't selected, so the drag selects it in place of m2 instead of taking m2
  // along.
  expect(selection()).toEqual(['m1']);
  expect(drop).toHaveBeenCalledExactlyOnceWith(expect.anything(), { location: 'B' });
  // Areas can't be dragged here.
  await userEvent.dragAndDrop(getPart('area', 0), getPart('area', 1));
  expect(drop).toHaveBeenCalledTimes(1);
});

it('stays in its place while a marker is dragged out of it, and afterwards', async () => {
  const dnd = { drag: { markers: { dataTypes: ['text/machine'] } } };
  await show(
    'map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]" selection-mode="single" dnd="[[dnd]]" panning="auto" zooming="auto"',
    { dnd, markers: [{ id: 'm1', x: 150, y: 50 }] },
  );
  const target = document.createElement('p');
  target.textContent = 'Here';
  document.body.append(target);
  await userEvent.tab();
  // Panning is possible only when the map is larger than its view, so without zooming first the
  // test could not fail. The marker is at the centre of the plant and stays in view.
  await userEvent.keyboard('====');
  const start = getBox(getPart('area', 1));
  await userEvent.dragAndDrop(getPart('marker', 0), target);
  // While something is dragged the browser sends no mouse events, so the map gets no mouseup. The
  // pointer then moves by 50 pixels with no button down, and a map that still believed itself held
  // would follow it.
  await userEvent.hover(getElement(), { position: { x: 40, y: 40 } });
  await userEvent.hover(getElement(), { position: { x: 90, y: 90 } });
  expect(getBox(getPart('area', 1)).toJSON()).toEqual(start.toJSON());
});

it('names its parts for tests', async () => {
  // The first marker is at a location that the plant doesn't have, so it isn't drawn. It still
  // takes index 0, and the last of the shared markers is found at 2.
  const markers = [{ id: 'far', location: 'nowhere' }, ...MARKERS];
  await show('map-provider="[[plant]]" areas="[[areas]]" markers="[[markers]]"', { markers });
  expect(getElement().getSubIdByNode(getPart('area', 1))).toEqual({ subId: 'zq-thematicmap-area', index: 1 });
  expect(getElement().getContextByNode(getPart('marker', 2))).toEqual({
    subId: 'zq-thematicmap-marker',
    index: 2,
  });
  expect(getPart('marker', 0)).toBeNull();
});
