/*
 * Drives the overview through a page as a user would, with mouse, keys and touches, and compares
 * two results: where the window lies in pixels and which events the owner's callback got. A fresh
 * context, overview and list of events come from `make` in each test that draws one. Taking the
 * events also empties the list, so a second check in the same test sees what came after the first.
 * The last group also checks the drawn scale and the conversion between times and pixels.
 */
import { afterEach, describe, expect, it, test, vi } from 'vitest';
import type { FiredEvent, ReadingDirection } from 'zqs/zqlumo-toolkit';
import { liftFingers, touch } from '../../../../test/fingers';
import { click, drag, makeContext, press } from '../../test/hands';
import { type GivenOverviewOptions, Overview, OverviewUtils } from '../zqlumo-overview';

interface Heard extends FiredEvent {
  subtype?: string;
}

/** 300 pixels for 300 values, so that both are the same. */
const RANGE = { xMin: 0, xMax: 300, x1: 100, x2: 150, animationOnClick: 'off' };

function make(options: GivenOverviewOptions = RANGE, direction: ReadingDirection = 'ltr') {
  const context = makeContext(direction);
  const events: Heard[] = [];
  const overview = new Overview(context, (event) => events.push(event));
  context.getStage().addChild(overview);
  overview.render(options, 300, 60);
  // Looks through the direct children alone and gives undefined for an id that isn't there, which
  // is how the scale tests notice that a line was left out.
  const getElement = (id: string) => {
    for (let i = 0; i < overview.getNumChildren(); i++) {
      if (overview.getChildAt(i)?.getId() === id) return overview.getChildAt(i)?.getElem();
    }
  };
  // Left edge and width in pixels, in contrast to the events, which carry values of the range.
  const getPlace = () => {
    const window = overview.getSlidingWindow();
    return [window?.getTranslateX(), window?.getWidth()];
  };
  // `splice(0)` hands over the events and empties the list. The edges go through JSON so that
  // fields without a value drop out.
  const takeEvents = () =>
    events.splice(0).map(({ type, subtype, ...edges }) => [subtype, JSON.parse(JSON.stringify(edges))]);
  return { context, overview, getElement, getPlace, takeEvents };
}

afterEach(liftFingers);

describe('the window', () => {
  it('follows the pointer, also back from beyond the end', () => {
    const { context, getPlace, takeEvents } = make();
    // Pressing and letting go inside the window without a move must stay silent.
    drag(context, [125, 30]);
    expect(takeEvents()).toEqual([]);
    // The shift counts from where the drag began, not from the last place. The steps are +10, -185
    // and -10, so the window goes to 110, is held at 0 and ends at 90. Adding up steps after the
    // stop at 0 would put it at 175 instead.
    drag(context, [125, 30], [135, 30], [-60, 30], [115, 10]);
    expect(getPlace()).toEqual([90, 50]);
    expect(takeEvents()).toEqual([
      ['scrollPos', { newX1: 110, newX2: 160 }],
      ['scrollPos', { newX1: 0, newX2: 50 }],
      ['scrollPos', { newX1: 90, newX2: 140 }],
      ['scrollEnd', { newX1: 90, newX2: 140 }],
    ]);
  });

  it.each([
    ['ltr', { newX1: 100, newX2: 170, oldX1: 100, oldX2: 150 }],
    ['rtl', { newX1: 130, newX2: 200, oldX1: 150, oldX2: 200 }],
  ] as const)('is resized by its edges (%s)', (direction, edges) => {
    const { context, overview, getPlace, takeEvents } = make(RANGE, direction);
    // Values run from the right here, so 150 to 200 lie at pixels 100 to 150. The same drag then
    // grips the same edge in both directions.
    if (direction === 'rtl') overview.setViewportRange(150, 200);
    // Grips the right edge one pixel inside and pulls it from 150 to 170. From right to left that
    // edge is the start of the range, so `newX1` becomes 300 - 170 = 130 while `newX2` stays 200.
    drag(context, [149, 30], [169, 30]);
    expect(getPlace()).toEqual([100, 70]);
    expect(takeEvents()).toEqual([['rangeChange', edges]]);
  });

  it('never gets smaller than it may', () => {
    const { context, getPlace } = make({ ...RANGE, minimumWindowSize: 20 });
    // The left edge would land far beyond the right one, so it stops at 150 - 20 = 130.
    drag(context, [101, 30], [290, 30]);
    expect(getPlace()).toEqual([130, 20]);
  });

  it('can still be hit when it marks next to nothing, and marks no more when it is dragged', () => {
    const { context, getPlace, takeEvents } = make({ ...RANGE, x1: 100, x2: 101 });
    // One value would be one pixel wide. The window is drawn 10 wide around the same middle,
    // 100.5, hence 95.5, but the events below still report edges that are one value apart.
    expect(getPlace()).toEqual([95.5, 10]);
    drag(context, [100, 30], [120, 30]);
    expect(takeEvents()[0]).toEqual(['scrollPos', { newX1: 120, newX2: 121 }]);
  });

  it('comes to a click beside it', () => {
    const { context, takeEvents } = make();
    click(context, [125, 30]);
    expect(takeEvents()).toEqual([]);
    // Centring 50 pixels on 290 would begin at 265 and run past the end, so the window stops at
    // 300 - 50 = 250.
    click(context, [290, 30]);
    expect(takeEvents()).toEqual([
      ['scrollTime', { newX1: 250, newX2: 300 }],
      ['scrollEnd', { newX1: 250, newX2: 300 }],
    ]);
  });

  it('moves in both directions where both have a range, and keeps its size if it must', () => {
    const { context, takeEvents } = make({ ...RANGE, yMin: 0, yMax: 60, y1: 0, y2: 30, featuresOff: 'zoom' });
    // The press is one pixel from the left edge, where a drag would otherwise resize. With zooming
    // off it moves the window by 10 both ways.
    drag(context, [101, 10], [111, 20]);
    expect(takeEvents()[0]).toEqual(['scrollPos', { newX1: 110, newX2: 160, newY1: 10, newY2: 40 }]);
  });

  it('obeys the keyboard', () => {
    const { context, takeEvents } = make();
    context.getContainer().focus();
    // Tab adds no event of its own. The arrow and Page Down give a pair each, and plus gives the
    // one `rangeChange`.
    press(context, 9);
    press(context, 39);
    press(context, 34);
    press(context, 107);
    expect(takeEvents().map(([subtype]) => subtype)).toEqual([
      'scrollPos',
      'scrollEnd',
      'scrollPos',
      'scrollEnd',
      'rangeChange',
    ]);
  });

  it('forgets sizes with the next render, and leaves nothing behind', () => {
    const { overview, getPlace } = make({ ...RANGE, timeAxisInfo: { height: 10 } });
    const count = overview.getNumChildren();
    // An empty `timeAxisInfo` must bring back the default height of 20 instead of keeping the 10
    // from before. At 10 pixels for each value, the least size of 2 becomes 20 pixels and the
    // window from 6 to 12 lies at 60, 60 wide.
    overview.render({ xMin: 0, xMax: 24, x1: 6, x2: 12, minimumWindowSize: 2, timeAxisInfo: {} }, 240, 60);
    expect([overview.getMinimumWindowWidth(), overview.getTimeAxisHeight()]).toEqual([20, 20]);
    expect(getPlace()).toEqual([60, 60]);
    expect(overview.getNumChildren()).toBe(count);
  });
});

describe('fingers', () => {
  // Adds the 20 and 10 pixels by which `makeContext` sets its host off from the page, so tests can
  // give places within the drawing.
  const at = (x: number, y = 30, id = 0) => ({ x: 20 + x, y: 10 + y, id });

  it('drag the window, and tap to bring it', async () => {
    const { takeEvents } = make();
    await touch('Start', at(125));
    await touch('Move', at(165));
    await touch('End');
    expect(takeEvents().at(-1)).toEqual(['scrollEnd', { newX1: 140, newX2: 190 }]);
    await touch('Start', at(250));
    await touch('End');
    expect(takeEvents()[0]).toEqual(['scrollTime', { newX1: 225, newX2: 275 }]);
  });

  it('make the window wider when there are two of them at the same height', async () => {
    const { takeEvents } = make();
    await touch('Start', at(110), at(140, 35, 1));
    // The left finger rests and the right one moves by 20, so the left edge stays and the right
    // one goes from 150 to 170.
    await touch('Move', at(110), at(160, 35, 1));
    await touch('End');
    expect(takeEvents()).toEqual([['rangeChange', { newX1: 100, newX2: 170, oldX1: 100, oldX2: 150 }]]);
    // These two are 45 pixels apart in height and don't count as a pair that resizes.
    await touch('Start', at(110, 5), at(140, 50, 1));
    await touch('End');
    expect(takeEvents()).toEqual([]);
  });

  it('leave a window alone that only moves down when they are beside it or go apart sideways', async () => {
    // Turns on the parts beside the window and touch support, whatever the browser running the
    // test offers.
    vi.spyOn(Overview.prototype, 'isLeftAndRightFilterRendered').mockReturnValue(true);
    vi.spyOn(OverviewUtils, 'supportsTouch').mockReturnValue(true);
    const { takeEvents } = make({ yMin: 0, yMax: 60, y1: 20, y2: 40, animationOnClick: 'off' });
    // Left of the middle, right of it, and a pair of fingers. There is no range along x, so moving
    // sideways has no edge to change.
    for (const places of [[at(2)], [at(290)], [at(110), at(140, 35, 1)]]) {
      await touch('Start', ...places);
      await touch('Move', ...places.map((place) => ({ ...place, x: place.x + 15 })));
      await touch('End');
    }
    // Comes before the check, so that a failure there doesn't leave the mocked methods to later
    // tests.
    vi.restoreAllMocks();
    expect(takeEvents().filter(([subtype]) => subtype === 'rangeChange')).toEqual([]);
  });
});

describe('the scale', () => {
  const ticks = [
    { time: 0, label: 'Night' },
    { time: '100', label: 'Early shift of the whole northern hall' },
  ];

  it('has a line and a label for each tick, on the side where people read on', () => {
    const { getElement } = make({ ...RANGE, ticks, timeAxisInfo: { height: 20 } }, 'rtl');
    // Read from the right, time 100 lies at 300 - 100 = 200. Its label ends 5 pixels to the left
    // of the line, and the 20 is the host's offset on the page.
    expect(getElement('tick1')?.getAttribute('x1')).toBe('200');
    const label = getElement('label1')?.getBoundingClientRect();
    expect(label?.right).toBeCloseTo(20 + 200 - 5, 0);
    expect(getElement('label1')?.textContent).toContain('…');
  });

  it('has lines only for times in the range', () => {
    // The end of the range, 300, still counts as inside. Ids keep the index from this list, so the
    // line for 10 is number 4 although just one line comes before it.
    const referenceObjects = [-1, null, 300, Number.NaN, 10];
    const { getElement } = make({ ...RANGE, referenceObjects });
    expect(referenceObjects.map((_, i) => Boolean(getElement(`referenceObjects${i}`)))).toEqual([
      false,
      false,
      true,
      false,
      true,
    ]);
  });

  // The second row is an empty range: any time lies at 0, and the way back gives the start, 5,
  // rather than a division by zero.
  test.each([
    [0, 24, 12, 240, 120],
    [5, 5, 9, 240, 0],
  ])('from %i to %i puts %i of %i pixels at %i', (start, end, time, length, position) => {
    expect(OverviewUtils.getDatePosition(start, end, time, length)).toBe(position);
    expect(OverviewUtils.getPositionDate(start, end, position, length)).toBe(start === end ? start : time);
  });
});
