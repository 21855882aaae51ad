/*
 * Checks an axis as it is drawn: the room it takes, its background for drag and drop, its title
 * and labels, the keyboard, and the names of its parts. The cases draw an axis, or a whole chart
 * around one, and read the result from its cache, its elements, its automation or its event
 * manager. Keys go straight to the keyboard handler, so a test that needs a focus sets it on the
 * event manager or the axis first.
 */
import { describe, expect, it, test, vi } from 'vitest';
import { CSSStyle, LumoKeyboardEvent, type Rect } from 'zqs/zqlumo-toolkit';
import type { LumoAxis } from '../../axis/axis';
import { getTitleHeight } from '../../axis/axis-drawing';
import type { LumoAxisKeyboardHandler } from '../../axis/axis-events';
import type { AxisGroup, AxisOptions } from '../../axis/axis-options';
import { drawChart } from './draw-chart';
import { drawAxis } from './make-axis';

/**
 * The offset of 0.5 leaves half a category free before the first and after the last. Being
 * drillable makes the labels stops of the keyboard, except where a group turns drilling off.
 */
const asCategories = (groups: AxisGroup[]) => ({
  _isGroupAxis: true,
  _content: { groups, offset: 0.5, isDrillable: true },
});
const below = { position: 'bottom', leftBuffer: 50, rightBuffer: 50 } as const;

/** The keyboard handler, and a key that it may take. */
function press(axis: LumoAxis, keyCode: number) {
  const handler = axis.getEventManager()!.getKeyboardHandler() as LumoAxisKeyboardHandler;
  // The handler gets a plain object with two spies. Whether preventDefault was called tells if it
  // took the key.
  const event = { keyCode, preventDefault: vi.fn(), stopPropagation: vi.fn() };
  return {
    next: handler.processKeyDown(event as never),
    isTaken: event.preventDefault.mock.calls.length > 0,
  };
}

describe('an axis', () => {
  it('takes the room that it has asked for', () => {
    const options = { ...below, ...asCategories(['a', 'b']), title: 'Letters' } as unknown as AxisOptions;
    const axis = drawAxis(options);
    const { w, h } = axis.getPreferredSize(options, 400, 200);
    // The axis is rendered at exactly the size it asked for, so the drawn box can be held against
    // that size, with one pixel of tolerance above and below.
    axis.render(options, w, h);
    const drawn = axis.getDimensions();
    expect(w).toBe(400);
    expect(drawn.y).toBeGreaterThanOrEqual(-1);
    expect(drawn.y + drawn.h).toBeLessThanOrEqual(h + 1);
    // The same axis without a title must ask for less height, which shows that the title was
    // counted.
    expect(axis.getPreferredSize({ ...options, title: null }, 400, 200).h).toBeLessThan(h);
  });

  // The background reaches 10 past both ends of the axis and 4 past its sides. Below the plot area
  // that makes 200 + 20 by 30 + 8. Beside it the two margins change places, which makes 40 + 8 by
  // 300 + 20.
  test.each<[string, AxisOptions['position'], number, number, number[]]>([
    ['below the plot area', 'bottom', 200, 30, [-10, -4, 220, 38]],
    ['beside it', 'left', 40, 300, [-4, -10, 48, 320]],
  ])('%s takes what is dropped close by', (_, position, width, height, expected) => {
    const axis = drawAxis(
      { position, max: 9, dnd: { drop: { yAxis: { dataTypes: 'text' } } } },
      width,
      height,
    );
    const ground = axis.getCache().getFromCache('background') as Rect;
    expect([ground.getX(), ground.getY(), ground.getWidth(), ground.getHeight()]).toEqual(expected);
    // An axis that only takes drops must not look as if it could be dragged itself.
    expect(ground.getClassName()).toBeNull();
  });

  it('lets only categories be dragged away', () => {
    const dnd = { drag: { groups: { dataTypes: 'text' } } };
    const read = (options: object) =>
      (
        drawAxis({ ...below, dnd, ...options })
          .getCache()
          .getFromCache('background') as Rect
      )?.getClassName();
    // The value axis gives undefined because it has no background to ask. A background without a
    // class would give null, as in the test above.
    expect([read(asCategories(['a'])), read({ max: 9 })]).toEqual(['zq-draggable', undefined]);
  });

  it('has a title of one line or as many as it needs', () => {
    // This axis is drawn only for its context, in which the titles are measured.
    const context = drawAxis({ max: 9 }).getCtx();
    const title = 'A title that is far too long for the axis that it belongs to';
    const read = (titleStyle: CSSStyle) => getTitleHeight(context, { title, titleStyle }, 150, 500).lineCount;
    // The title wraps to three lines. One that may not wrap is reported with a count of 0, the
    // same as no title at all, so the count alone doesn't tell whether there is one.
    expect([read(new CSSStyle()), read(new CSSStyle('white-space: nowrap'))]).toEqual([3, 0]);
    expect(getTitleHeight(context, { titleStyle: new CSSStyle() }, 150, 500)).toEqual({
      height: 0,
      lineCount: 0,
    });
  });
});

describe('a label', () => {
  it('around a centre stands for its own category, also where others lie in that', () => {
    const groups = [
      { name: 'Q1', groups: ['Jan', 'Feb'] },
      { name: 'Q2', groups: ['Apr', 'May'], shortDesc: 'Spring' },
    ];
    const chart = drawChart(
      { type: 'bar', polar: 'on', groups, drilling: 'on', series: [{ items: [1] }] },
      300,
      300,
    );
    // The second stop must be Q2 itself. Its path holds no month, although Apr and May lie in it,
    // and its tip is its own description.
    const [, peer] = chart.xAxis!.__getKeyboardObjects();
    expect([peer.getGroup(), peer.getDatatip()]).toEqual([['Q2'], 'Spring']);
  });

  it('can be read where there is more to say of it, without being a stop of the keyboard', () => {
    const groups = ['a', { name: 'b', shortDesc: 'The second' }];
    const _content = { groups, offset: 0.5 };
    const axis = drawAxis({ ...below, _isGroupAxis: true, _content });
    // Labels that have nothing to add are hidden from screen readers, so the selector finds just
    // that of b. Nothing here is drillable, hence there are no stops.
    const readable = axis.getElem().querySelectorAll('text:not([aria-hidden])');
    expect([...readable].map((label) => label.getAttribute('aria-label'))).toEqual(['The second']);
    expect(axis.__getKeyboardObjects()).toEqual([]);
  });
});

describe('the keyboard', () => {
  const { TAB, ENTER } = LumoKeyboardEvent;

  it('comes to the first label that there is more to see of, and leaves again', () => {
    // The first label can't be drilled into, so TAB passes over it and lands on b.
    const axis = drawAxis({ ...below, ...asCategories([{ name: 'a', drilling: 'off' }, 'b', 'c']) });
    const { next, isTaken } = press(axis, TAB);
    expect([next?.getId?.(), isTaken]).toEqual(['b', true]);
    // The handler only returns the next stop. The test sets the focus and shows its effect, as the
    // state from which the second TAB leaves.
    axis.getEventManager()!.setFocusObj(next);
    next!.showKeyboardFocusEffect!();
    // The second TAB doesn't go on to c. The key is not taken, so the browser can move on to what
    // follows the axis.
    expect(press(axis, TAB)).toEqual({ next: null, isTaken: false });
    expect(press(drawAxis({ max: 9 }), TAB)).toEqual({ next: null, isTaken: false });
  });

  it('asks for what lies behind a label', () => {
    const axis = drawAxis({ ...below, ...asCategories(['a', 'b']) });
    const dispatch = vi.spyOn(axis, 'dispatchEvent');
    axis.getEventManager()!.setFocusObj(axis.__getKeyboardObjects()[1]);
    // ENTER is taken but names no next stop, so the focus stays where it is.
    expect(press(axis, ENTER)).toEqual({ next: null, isTaken: true });
    expect(dispatch.mock.lastCall?.[0]).toMatchObject({ group: 'b', subType: 'group' });
  });

  it('is where it was after the axis has been drawn anew', () => {
    const groups = [
      { name: '2025', groups: ['Q1', 'Q2'] },
      { name: '2026', groups: ['Q1', 'Q2'] },
    ];
    const axis = drawAxis({ ...below, ...asCategories(groups) });
    // A bare object with an id is enough, since the axis finds its own label by that id. The
    // second argument asks for the focus to be shown as well.
    axis.setKeyboardFocus({ getId: () => ['2026', 'Q1'] }, true);
    expect(axis.getKeyboardFocus()?.getId?.()).toEqual(['2026', 'Q1']);
    expect(axis.getKeyboardFocus()?.isShowingKeyboardFocusEffect?.()).toBe(true);
    // An id that no longer exists leads back to the first stop, which is the inner label Q1 of
    // 2025 and not 2025 itself.
    axis.setKeyboardFocus({ getId: () => 'gone' });
    expect(axis.getKeyboardFocus()?.getId?.()).toEqual(['2025', 'Q1']);
  });
});

it('tests find the parts of an axis by their names', () => {
  // Both years hold the same quarters, so the text alone can't tell two labels apart. The name has
  // to carry the path: item[1][0] is the first quarter of the second year.
  const groups = [
    { name: '2025', groups: ['Q1', 'Q2'] },
    { name: '2026', groups: ['Q1', 'Q2'] },
  ];
  const axis = drawAxis({ ...below, ...asCategories(groups), title: 'Quarters' });
  const automation = axis.getAutomation();
  for (const [name, text] of [
    ['title', 'Quarters'],
    ['item[1]', '2026'],
    ['item[1][0]', 'Q1'],
  ]) {
    const element = automation.getDomElementForSubId(name);
    expect(element?.textContent).toBe(text);
    // The way back from the element must end at the same name.
    expect(automation.getSubIdForDomElement(element)).toBe(name);
  }
});
