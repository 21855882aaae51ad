/*
 * Checks the tag cloud in a real browser. The layout and the mixing of colours are called directly
 * with made-up numbers; the other tests bind a page, act on it by pointer, finger or key, and
 * compare the drawn texts, attributes and bound observables with what is expected. A change of
 * data is drawn later, so such tests wait for whenReady or poll before they look. The helpers
 * search the document at each call, because a new drawing may put other nodes in the place of the
 * old ones.
 */
import ko from 'knockout';
import { describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { Logger } from 'zqs/zqlogger';
import { Dimension } from 'zqs/zqlumo-toolkit';
import 'zqs/zqmenu';
import 'zqs/zqoption';
import 'zqs/zqtagcloud';
import { touch } from '../../../test/fingers';
import { bind, whenReady } from '../../../test/page';
import { LumoTagCloudItem, LumoTagCloudLayoutUtils, type TagItem } from '../zqtagcloud-toolkit';

/**
 * Ids count from 1 but indexes from 0, so getTag(2) is the tag with id 3. Paint has two
 * categories, which lets tests tell "any" from "all".
 */
const TAGS: TagItem[] = [
  { id: 1, label: 'Press', value: 30, categories: ['North'] },
  { id: 2, label: 'Paint', value: 20, categories: ['North', 'Hot'] },
  { id: 3, label: 'Pack', value: 10, categories: ['South'] },
];
const LEGEND = { sections: [{ items: [{ text: 'North' }, { text: 'South' }] }] };

const getElement = () => document.querySelector('zq-tag-cloud')!;
const getTag = (index: number) => getElement().getNodeBySubId({ subId: 'zq-tagcloud-item', index })!;
/**
 * In the order of the document, where the labels of the tags come before the texts of the legend.
 */
const getTexts = () => [...getElement().querySelectorAll('text')].map(({ textContent }) => textContent);
const getActive = () => document.getElementById(getElement().getAttribute('aria-activedescendant') ?? '');

/** The names of those tags that aren't dimmed. */
const getStandingOut = () =>
  [0, 1, 2].filter((index) => !getTag(index).getAttribute('opacity')).map((index) => TAGS[index].label);

describe('the layout', () => {
  const { _calculateLineBreaks, placeTags } = LumoTagCloudLayoutUtils;
  // Sizes are those at a font size of one pixel: at the smallest size, 10, an unenlarged tag is 40
  // wide and 12 high. The values rise with the index, so the last shapes are the largest.
  const makeShapes = (count: number) =>
    Array.from({ length: count }, (_, i) => ({ item: { value: i }, w: 4, h: 1.2, ascent: 1, factor: 1 }));

  it('breaks lines where a tag has no room left', () => {
    // With a gap of 2 behind each tag the first two need 52 + 40 = 92 and share a line. The third
    // would reach 94 + 30 = 124, which is more than 100, and begins the next one.
    expect(_calculateLineBreaks([{ w: 50 }, { w: 40 }, { w: 30 }], 100)).toEqual([0, 2]);
    // A tag wider than the line still gets one of its own, without an empty line before it.
    expect(_calculateLineBreaks([{ w: 150 }, { w: 40 }], 100)).toEqual([0, 1]);
  });

  test.each(['rectangular', 'cloud'])('keeps tags apart and inside: %s', (layout) => {
    const space = new Dimension(300, 200);
    // A placed tag has the middle of its baseline as x and y, so its box is worked out from there.
    // The font size already contains the factor of the tag, which must not be multiplied in again.
    const boxes = placeTags(makeShapes(25), space, layout).map(
      ({ shape: { w, h, ascent }, x, y, fontSize }) => ({
        left: x - (w * fontSize) / 2,
        right: x + (w * fontSize) / 2,
        top: y - ascent * fontSize,
        bottom: y + (h - ascent) * fontSize,
      }),
    );
    // All must be there, or tags that were left out would make the checks below easier to pass. At
    // the strongest contrast, 3, they cover about 52,300 of the 60,000 square pixels at the
    // smallest font size, so the area alone rules out none.
    expect(boxes).toHaveLength(25);
    // Allows for rounding in the arithmetic, and for tags whose edges just touch.
    const margin = 0.01;
    for (const [i, box] of boxes.entries()) {
      // The smallest distance to the four edges of the space. It is negative as soon as one side
      // sticks out.
      expect(Math.min(box.left, box.top, space.w - box.right, space.h - box.bottom)).toBeGreaterThan(-margin);
      // Boxes overlap only if they do so both across and down. With j > i each pair is compared
      // once, and no box with itself.
      const overlaps = boxes.filter(
        (other, j) =>
          j > i &&
          Math.min(box.right, other.right) - Math.max(box.left, other.left) > margin &&
          Math.min(box.bottom, other.bottom) - Math.max(box.top, other.top) > margin,
      );
      expect(overlaps).toEqual([]);
    }
  });

  test.each(['rectangular', 'cloud'])(
    'leaves out the lowest values where there are too many: %s',
    (layout) => {
      const placed = placeTags(makeShapes(2000), new Dimension(300, 200), layout);
      const values = placed.map(({ shape }) => shape.item.value ?? 0);
      // By area 64 of the largest tags could fit at a contrast of 1.4. If they can't be arranged,
      // the layout tries 57, 51 and 45; the next step, 40, would fail here.
      expect(values.length).toBeGreaterThan(40);
      // The kept values must be the highest ones without a hole: if 57 tags are left, they are
      // 1943 to 1999.
      expect(Math.min(...values)).toBe(2000 - values.length);
      // Factors are at least 1, so no tag may fall below the smallest font size, however many
      // there are.
      expect(Math.min(...placed.map(({ fontSize }) => fontSize))).toBeGreaterThanOrEqual(10);
    },
  );
});

it('lightens colours', () => {
  // Each channel is mixed with 255 and rounded down. For red that is 0.7 * 255 + 0.3 * 51 = 193.8,
  // which gives 193.
  expect(LumoTagCloudItem._lightenColor('rgb(51, 102, 204)', 0.3)).toBe('rgb(193,209,239)');
  expect(LumoTagCloudItem._lightenColor('rgb(51, 102, 204)', 0.6)).toBe('rgb(132,163,224)');
});

it('tells hovered tags from selected ones, also with light texts on a dark ground', async () => {
  await bind(
    `<zq-tag-cloud items="[[items]]" selection-mode="multiple" selection="[[selection]]" style="color: white">
    </zq-tag-cloud>`,
    { items: TAGS, selection: [1] },
  );
  // Index 1 is the tag with id 2, which isn't selected; the selected one is at index 0.
  await userEvent.hover(getTag(1));
  const grounds = [0, 1].map((index) => getTag(index).querySelector('rect')?.getAttribute('fill'));
  // The selected tag has the white of the page's text as its ground. Mixing white with more white
  // would give the hovered tag the same one, so there the colour is darkened instead, to about 0.3
  // * 255 = 77, or 4d.
  expect(grounds).toEqual(['rgb(255, 255, 255)', '#4d4d4d']);
});

it('selects, and keeps the selection when the legend hides and shows categories', async () => {
  const viewModel = { items: TAGS, legend: LEGEND, selection: ko.observable([1]), hidden: ko.observable([]) };
  await bind(
    `<zq-tag-cloud items="[[items]]" legend="[[legend]]" selection-mode="multiple" selection="{{selection}}"
      hide-and-show-behavior="on" hidden-categories="{{hidden}}"></zq-tag-cloud>`,
    viewModel,
  );
  // Without the modifier the click would replace the selection instead of adding to it.
  await userEvent.click(getTag(2), { modifiers: ['ControlOrMeta'] });
  expect(viewModel.selection()).toEqual([1, 3]);
  // Looked up once and clicked again after later drawings, so the test fails if the legend is
  // replaced in between.
  const [north, south] = getElement().querySelectorAll('.zq-legend-item-ground');
  await userEvent.click(north);
  expect(viewModel.hidden()).toEqual(['North']);
  // Paint goes as well, although only one of its two categories is hidden.
  expect(getTexts()).toEqual(['Pack', 'North', 'South']);
  await userEvent.click(south);
  expect(getTexts()).toEqual(['No data to display', 'North', 'South']);
  // The legend is still the same, or the clicks would have lost it.
  await userEvent.click(north);
  await userEvent.click(south);
  expect(viewModel.hidden()).toEqual([]);
  // Ids of hidden tags have stayed in the selection all the while, so both are selected again once
  // they are back.
  expect(viewModel.selection()).toEqual([1, 3]);
  // A selected tag has a ground.
  expect([0, 1, 2].filter((index) => getTag(index).querySelector('rect, path'))).toEqual([0, 2]);
  // Goes back from the legend to the cloud. An arrow key without Control selects just the tag that
  // it reaches, here the one with id 2.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{ArrowRight}');
  expect(viewModel.selection()).toEqual([2]);
});

it('hides at first what its legend says', async () => {
  const hidden = ko.observable<string[]>([]);
  const items = [{ text: 'North', categoryVisibility: 'hidden' }, { text: 'South' }];
  await bind(
    `<zq-tag-cloud items="[[items]]" legend="[[legend]]" hide-and-show-behavior="on"
      hidden-categories="{{hidden}}"></zq-tag-cloud>`,
    { items: TAGS, legend: { sections: [{ items }] }, hidden },
  );
  // The observable began empty, so the cloud itself has written into it what the legend's item
  // says.
  expect(hidden()).toEqual(['North']);
  expect(getTexts()).toEqual(['Pack', 'North', 'South']);
  await userEvent.click(getElement().querySelector('.zq-legend-item-ground')!);
  // The item still says "hidden" when the cloud is drawn anew. That must count only at first, or
  // it would undo the click.
  getElement().refresh();
  await whenReady();
  expect(hidden()).toEqual([]);
  expect(getTexts()).toEqual(['Press', 'Paint', 'Pack', 'North', 'South']);
  expect(getElement().querySelector('.zq-legend-item-hidden')).toBeNull();
});

it('remembers which sections of its legend are closed', async () => {
  const legend = { sections: [{ title: 'Halls', collapsible: 'on', items: [{ text: 'North' }] }] };
  const items = ko.observable(TAGS);
  await bind('<zq-tag-cloud items="[[items]]" legend="[[legend]]"></zq-tag-cloud>', { items, legend });
  expect(getTexts()).toContain('North');
  const title = [...getElement().querySelectorAll('text')].find(({ textContent }) => textContent === 'Halls');
  await userEvent.click(title!);
  // A new array with the same tags makes the cloud draw again. The title must come back, and the
  // section under it must stay closed.
  items([...TAGS]);
  await whenReady();
  expect(getTexts()).toContain('Halls');
  expect(getTexts()).not.toContain('North');
});

it('lets tags stand out by any or by all categories', async () => {
  const viewModel = {
    items: TAGS,
    match: ko.observable('all'),
    highlighted: ko.observable(['North', 'Hot']),
  };
  await bind(
    `<zq-tag-cloud items="[[items]]" highlight-match="[[match]]" highlighted-categories="{{highlighted}}"
      hover-behavior="dim" style-defaults.hover-behavior-delay="1"></zq-tag-cloud>`,
    viewModel,
  );
  // Only Paint has both North and Hot. With "any", Press joins it because of North alone.
  expect(getStandingOut()).toEqual(['Paint']);
  viewModel.match('any');
  await whenReady();
  expect(getStandingOut()).toEqual(['Press', 'Paint']);
  await userEvent.hover(getTag(2));
  // Hovering highlights only after a delay, hence the waiting. The categories of the hovered tag
  // then replace the ones that were set.
  await vi.waitFor(() => expect(viewModel.highlighted()).toEqual(['South']));
  expect(getStandingOut()).toEqual(['Pack']);
});

it.each(['none', 'auto'])(
  'lets people read a tip on while data comes, with animation %s',
  async (animation) => {
    const items = ko.observable([{ ...TAGS[0], shortDesc: '1 fault' }]);
    await bind(
      `<zq-tag-cloud items="[[items]]" animation-on-data-change="${animation}"
      style-defaults.animation-duration="60"></zq-tag-cloud>`,
      { items },
    );
    const readTip = () => {
      const tip = document.querySelector<HTMLElement>('[role="tooltip"]');
      // An element that is there but not visible counts as no tip.
      return tip?.style.visibility === 'visible' ? tip.textContent : null;
    };
    await userEvent.hover(getTag(0));
    await expect.poll(readTip).toBe('1 fault');
    // The last ones come while those before are still on their way.
    for (const count of [2, 3, 4]) {
      items([{ ...TAGS[0], shortDesc: `${count} faults`, value: count }]);
      // One frame is shorter than the animation of 60 milliseconds, so the next data comes while
      // the tags still move.
      await new Promise(requestAnimationFrame);
    }
    await whenReady();
    // The pointer hasn't moved since the first tip, so the open tip has to take over the text of
    // the newest tag by itself.
    expect(readTip()).toBe('4 faults');
    await userEvent.unhover(getElement());
    await expect.poll(readTip).toBeNull();
  },
);

it.each(['auto', 'touchStart'])('opens its menu for what a held finger selects: %s', async (response) => {
  const menus: string[] = [];
  const selection = ko.observable([1]);
  // Notes the selection at the moment the menu opens. It must already contain the held tag by
  // then.
  const ask = () => menus.push(selection().join());
  await bind(
    `<zq-tag-cloud items="[[items]]" selection-mode="multiple" selection="{{selection}}" touch-response="${response}">
      <zq-menu slot="contextMenu" on-zq-before-open="[[ask]]"><zq-option>Stop</zq-option></zq-menu>
    </zq-tag-cloud>`,
    { items: TAGS, selection, ask },
  );
  // On a busy machine a finger would come up so late that it counts as held.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The timers stand still except for the given time: 300 milliseconds make a held finger, 0 a
  // tap.
  const press = async (index: number, time: number) => {
    const { x, y, width, height } = getTag(index).getBoundingClientRect();
    await touch('Start', { x: x + width / 2, y: y + height / 2 });
    vi.advanceTimersByTime(time);
    await touch('End');
  };
  await press(1, 300);
  // What is selected already stays so.
  await press(0, 300);
  expect(menus).toEqual(['1,2', '1,2']);
  // A short tap on a selected tag takes it out of the selection, unlike the held finger before.
  await press(0, 0);
  expect(selection()).toEqual([2]);
});

it('is a stop of the keyboard, although it appears with an animation', async () => {
  const viewModel = { items: TAGS };
  await bind(
    '<zq-tag-cloud items="[[items]]" animation-on-display="alphaFade" animation-duration="10"></zq-tag-cloud>',
    viewModel,
  );
  await userEvent.tab();
  // The focus stays on the element itself. Which tag is current is told by aria-activedescendant,
  // which getActive reads.
  expect(document.activeElement).toBe(getElement());
});

it('is read and reached by keys in its order, and goes on there when the data changes', async () => {
  const items = ko.observable(TAGS);
  await bind('<zq-tag-cloud items="[[items]]" selection-mode="single"></zq-tag-cloud>', { items });
  await userEvent.tab();
  // From the first tag, right and down both lead on, to the second and the third. The next right
  // finds nothing behind the last tag and stays, and left goes back to the second.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowRight}{ArrowLeft}');
  expect(getActive()).toBe(getTag(1));
  expect(getActive()?.getAttribute('aria-label')).toBe('Paint, Selected');
  // New objects with the same ids. Equal values also make all tags equally large, so the current
  // tag must be found by its id, not by its object or its place.
  items(TAGS.map((tag) => ({ ...tag, value: 5 })));
  await whenReady();
  expect(getActive()).toBe(getTag(1));
  await userEvent.keyboard('{ArrowLeft}');
  expect(getActive()).toBe(getTag(0));
});

/** What browsers tell of a hand on a place. What lies there may have changed when the press is over. */
function press(hand: string, place: { clientX: number; clientY: number }): void {
  // Searched again for each event, because handling the one before may have moved or replaced what
  // lies there.
  const find = () => document.elementFromPoint(place.clientX, place.clientY) as Element;
  const target = find();
  if (hand === 'click') {
    for (const type of ['mousedown', 'mouseup']) {
      find().dispatchEvent(new MouseEvent(type, { ...place, bubbles: true, cancelable: true }));
    }
    // Browsers send a click to an element only if the press began and ended on it, so a tag
    // replaced in between would get none.
    if (find() === target) target.dispatchEvent(new MouseEvent('click', { ...place, bubbles: true }));
    return;
  }
  // Touch events go to the element where the finger came down, even if something else lies there
  // by the end. A lifted finger is no longer among the touches, only among the changed ones.
  const changedTouches = [new Touch({ ...place, identifier: 1, target })];
  for (const [type, touches] of [
    ['touchstart', changedTouches],
    ['touchend', []],
  ] as const) {
    const event = { changedTouches, touches: [...touches], bubbles: true, cancelable: true };
    target.dispatchEvent(new TouchEvent(type, event));
  }
}

it.each(['click', 'tap', 'key'])('ends its animation for a %s, which counts', async (hand) => {
  const viewModel = { items: ko.observable(TAGS), selection: ko.observable([]) };
  await bind(
    `<zq-tag-cloud items="[[items]]" selection-mode="single" selection="{{selection}}" animation-duration="99999999"
      animation-on-data-change="auto"></zq-tag-cloud>`,
    viewModel,
  );
  await userEvent.tab();
  const previous = getTag(1);
  // Turns 30, 20, 10 into 10, 20, 30, so that the sizes of the first and last tag change places
  // while the ids stay.
  viewModel.items(TAGS.map((tag) => ({ ...tag, value: 40 - tag.value! })));
  // The new tags are there, and on their way.
  await expect.poll(() => getTexts().length === TAGS.length && getTag(1) !== previous).toBe(true);
  await new Promise(requestAnimationFrame);
  if (hand === 'key') {
    await userEvent.keyboard('{ArrowRight}');
  } else {
    // At once, since another drawing could take the tag away from the place that was measured.
    const { x, y, width, height } = getTag(1).getBoundingClientRect();
    press(hand, { clientX: x + width / 2, clientY: y + height / 2 });
  }
  // Read without waiting after the press: the same event that ends the animation has to select the
  // tag too.
  expect(viewModel.selection()).toEqual([2]);
  await whenReady();
});

it('opens only addresses that are safe', async () => {
  // Keeps the browser from really opening windows, and records the calls.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const items = [
    { label: 'Bad', url: 'javascript:alert(1)' },
    { label: 'Good', url: 'https://plant.example/press' },
  ];
  await bind('<zq-tag-cloud items="[[items]]"></zq-tag-cloud>', { items });
  expect(log).toHaveBeenCalled();
  await userEvent.click(getTag(0));
  expect(open).not.toHaveBeenCalled();
  await userEvent.click(getTag(1));
  expect(open).toHaveBeenCalledExactlyOnceWith('https://plant.example/press', '_blank');
  // The click has made the tag the current one, so Enter opens its address a second time.
  await userEvent.keyboard('{Enter}');
  expect(open).toHaveBeenCalledTimes(2);
  expect(getActive()?.getAttribute('role')).toBe('link');
});

describe('tags', () => {
  it('come from rows, and leave the selection with them', async () => {
    const rows = ko.observableArray([{ name: 'Press' }, { name: 'Pack' }]);
    const selection = ko.observable(['Press', 'Pack']);
    await bind(
      `<zq-tag-cloud data="[[data]]" selection-mode="multiple" selection="{{selection}}">
        <template slot="itemTemplate" data-zq-as="row">
          <zq-tag-cloud-item label="[[row.data.name + '!']]"></zq-tag-cloud-item>
        </template></zq-tag-cloud>`,
      { data: new ArrayDataProvider(rows, { keyAttributes: 'name' }), selection },
    );
    // The labels differ from the keys of the rows on purpose: the selection has to go by the keys.
    expect(getTexts()).toEqual(['Press!', 'Pack!']);
    rows.shift();
    await vi.waitFor(() => expect(selection()).toEqual(['Pack']));
    await whenReady();
    expect(getTexts()).toEqual(['Pack!']);
  });

  it('are elements inside, which may change', async () => {
    const label = ko.observable('Press');
    await bind(
      `<zq-tag-cloud><zq-tag-cloud-item label="[[label]]"></zq-tag-cloud-item>
        <zq-tag-cloud-item label="Pack" value="3"></zq-tag-cloud-item></zq-tag-cloud>`,
      { label },
    );
    expect(getTexts()).toEqual(['Press', 'Pack']);
    label('Paint');
    await whenReady();
    expect(getTexts()).toEqual(['Paint', 'Pack']);
    // No bound value changes here. The cloud has to notice by itself that the element is gone, so
    // the test polls.
    getElement().querySelector('zq-tag-cloud-item')?.remove();
    await vi.waitFor(() => expect(getTexts()).toEqual(['Pack']));
  });

  it('are elements that the page makes of its data', async () => {
    const rows = ko.observableArray(['Press']);
    await bind(
      `<zq-tag-cloud><zq-bind-for-each data="[[rows]]"><template data-zq-as="row">
        <zq-tag-cloud-item label="[[row.data]]"></zq-tag-cloud-item></template></zq-bind-for-each></zq-tag-cloud>`,
      { rows },
    );
    expect(getTexts()).toEqual(['Press']);
    rows.push('Pack');
    await vi.waitFor(() => expect(getTexts()).toEqual(['Press', 'Pack']));
  });

  it('are whole words where there is room, also in browsers that round the width of letters', async () => {
    const { prototype } = CanvasRenderingContext2D;
    const { measureText } = prototype;
    vi.spyOn(prototype, 'measureText').mockImplementation(function (this: CanvasRenderingContext2D, text) {
      const metrics = measureText.call(this, text);
      // Rounds the average width of a letter up to whole pixels. An average of 47.2 at the
      // measuring size becomes 48, but 4.72 at a tenth of it becomes 5, so small texts seem wider
      // than measured.
      const width = text.length * Math.ceil(metrics.width / text.length);
      return Object.defineProperty(metrics, 'width', { value: width });
    });
    // The last label is far too long for any line and must be cut. The short ones must stay whole
    // in spite of the rounding.
    const items = [...TAGS, { id: 4, label: 'Press '.repeat(60), value: 1 }];
    await bind('<zq-tag-cloud items="[[items]]" style="width: 150px; height: 100px"></zq-tag-cloud>', {
      items,
    });
    expect(getTexts()).toEqual(['Press', 'Paint', 'Pack', expect.stringMatching(/^Press .+…$/)]);
  });

  it('are missed in words', async () => {
    await bind('<zq-tag-cloud empty-text="All machines run"></zq-tag-cloud>');
    expect(getTexts()).toEqual(['All machines run']);
    getElement().emptyText = '';
    await whenReady();
    expect(getTexts()).toEqual(['No data to display']);
  });
});

it('has names for tests', async () => {
  await bind('<zq-tag-cloud items="[[items]]" layout="cloud"></zq-tag-cloud>', { items: TAGS });
  const locator = { subId: 'zq-tagcloud-item', index: 2 };
  expect(getTag(2).textContent).toBe('Pack');
  expect(getElement().getSubIdByNode(getTag(2))).toEqual(locator);
  // An index behind the last tag gives null rather than an error.
  expect(getElement().getNodeBySubId({ subId: 'zq-tagcloud-item', index: 7 })).toBeNull();
  const tip = getElement().getNodeBySubId({ subId: 'zq-tagcloud-tooltip' })!;
  expect(getElement().getSubIdByNode(tip)).toEqual({ subId: 'zq-tagcloud-tooltip' });
});
