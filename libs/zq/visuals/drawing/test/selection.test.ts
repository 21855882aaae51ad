/*
 * Checks which ids are selected after a click, and how items outside a highlighted category are
 * dimmed. Both groups work on three fresh items and read the outcome from the items as well as
 * from the handlers. Selections are first set through initial ids or a group and then changed by
 * clicks. The timed tests fake the timers, so that the delay before a highlight can be crossed to
 * the millisecond.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CategoryRolloverHandler } from '../input/category-rollover';
import { EventFactory } from '../input/component-events';
import { SelectionHandler } from '../input/selection-handler';
import type { LumoContext } from '../scene/rendering-context';
import { makeContext } from './make-context';
import { Item } from './make-item';

let context: LumoContext;
let items: Item[];

beforeEach(() => {
  context = makeContext();
  items = ['a', 'b', 'c'].map((name, i) => new Item(context, name, i * 30, 0));
});

describe('a selection', () => {
  const { TYPE_SINGLE: single, TYPE_MULTIPLE: multiple } = SelectionHandler;

  it.each([
    { type: multiple, key: false, clicked: 'a', before: 'bc', after: 'a', changed: true },
    { type: multiple, key: false, clicked: 'b', before: 'bc', after: 'bc', changed: false },
    { type: multiple, key: false, clicked: null, before: 'bc', after: '', changed: true },
    { type: multiple, key: true, clicked: 'a', before: 'bc', after: 'bca', changed: true },
    { type: multiple, key: true, clicked: 'b', before: 'bc', after: 'c', changed: true },
    { type: multiple, key: true, clicked: null, before: 'bc', after: 'bc', changed: false },
    { type: single, key: false, clicked: 'a', before: 'b', after: 'a', changed: true },
    { type: single, key: true, clicked: 'b', before: 'b', after: '', changed: true },
    { type: single, key: true, clicked: 'a', before: 'b', after: 'a', changed: true },
    { type: single, key: true, clicked: null, before: 'b', after: '', changed: true },
    { type: single, key: false, clicked: null, before: '', after: '', changed: false },
  ])('of type $type goes from "$before" to "$after" by $clicked, with Control: $key', (step) => {
    const handler = new SelectionHandler(context, step.type);
    // Ids are single letters here, so "bc" is spread into two ids, and the length of the expected
    // string is the number of items that must be marked as selected.
    handler.processInitialSelections([...step.before], items);
    // No item has the id null, so find gives undefined, which stands for a click beside the items.
    const target = items.find((item) => item.getId() === step.clicked);
    expect(handler.processClick(target, step.key)).toBe(step.changed);
    expect(handler.getSelectedIds().join('')).toBe(step.after);
    expect(items.filter((item) => item.isSelected())).toHaveLength(step.after.length);
  });

  it('keeps what is not drawn now, by keys of any kind and in their order', () => {
    const handler = new SelectionHandler(context, multiple);
    const withKey = (key: unknown) => Object.assign(new Item(context, 'x', 0, 0), { getId: () => key });
    const targets = [withKey(['x', 1]), withKey(['x', 1]), withKey({ y: 2 })];
    // Keys are compared by value, and of two targets with an equal key the later one is taken. Ids
    // with a target come first in the order given, then those without one, so "gone" moves from
    // the second place to the end.
    handler.processInitialSelections([{ y: 2 }, 'gone', ['x', 1]], targets);
    expect(handler.getSelection()).toEqual([targets[2], targets[1]]);
    expect(handler.getSelectedIds()).toEqual([{ y: 2 }, ['x', 1], 'gone']);
    handler.processInitialSelections(handler.getSelectedIds(), [withKey('gone')]);
    // Three ids are handed in, but just the one with a target is counted.
    expect(handler.getSelectedCount()).toBe(1);
  });

  it('counts an id that was given twice once', () => {
    const handler = new SelectionHandler(context, multiple);
    handler.processInitialSelections(['a', 'gone', 'a', 'gone'], items);
    expect(handler.getSelectedIds()).toEqual(['a', 'gone']);
  });

  it('leaves alone what has nothing to do with it', () => {
    const handler = new SelectionHandler(context, single);
    handler.processGroupSelection(items);
    expect(handler.getSelectedCount()).toBe(3);
    expect(handler.processClick({ isUnrelatedToSelection: () => true })).toBe(false);
    expect(handler.getSelectedCount()).toBe(3);
  });
});

describe('highlighting a category', () => {
  const getAlphas = () => items.map((item) => item.getAlpha());
  const dimmed = CategoryRolloverHandler._FADE_OUT_OPACITY;

  it('dims all others, and nothing without one', () => {
    // With true, one matching category is enough, so b and c stay opaque. With false an item would
    // have to match both, which none does, and the three are dimmed to the given 0.5.
    CategoryRolloverHandler.highlight(['b', 'c'], items, true);
    expect(getAlphas()).toEqual([dimmed, 1, 1]);
    CategoryRolloverHandler.highlight(['b', 'c'], items, false, 0.5);
    expect(getAlphas()).toEqual([0.5, 0.5, 0.5]);
    CategoryRolloverHandler.highlight([], items);
    expect(getAlphas()).toEqual([1, 1, 1]);
  });

  it('waits for the first one, and then follows the pointer quickly', () => {
    vi.useFakeTimers();
    const heard = vi.fn();
    const handler = new CategoryRolloverHandler(heard, context);
    const point = (category: string, isOver: boolean) =>
      handler.processEvent(EventFactory.newCategoryHighlightEvent(category, isOver), items, 1000);
    point('a', true);
    vi.advanceTimersByTime(500);
    // Pointing at b after 500 ms starts the wait of 1000 ms again: nothing is dimmed at 1499, b is
    // highlighted at 1500, and a is not reported. After that the short delay is enough for c.
    point('b', true);
    vi.advanceTimersByTime(999);
    expect(getAlphas()).toEqual([1, 1, 1]);
    vi.advanceTimersByTime(1);
    expect(getAlphas()).toEqual([dimmed, 1, dimmed]);
    point('c', true);
    vi.advanceTimersByTime(CategoryRolloverHandler._HOVER_DELAY);
    expect(getAlphas()).toEqual([dimmed, dimmed, 1]);
    expect(heard).toHaveBeenCalledTimes(2);
    expect(heard).toHaveBeenLastCalledWith(expect.objectContaining({ categories: ['c'] }), context);
    vi.useRealTimers();
  });

  it('comes in time although new data draws all anew under the pointer', () => {
    vi.useFakeTimers();
    const handler = new CategoryRolloverHandler();
    // The last pair of leaving and entering comes 100 ms before the check. The highlight can be
    // there by then only if such a pair for the same category does not restart the wait of 1000
    // ms.
    for (let time = 0; time <= 1000; time += 100) {
      for (const isOver of [false, true]) {
        handler.processEvent(EventFactory.newCategoryHighlightEvent('b', isOver), items, 1000);
      }
      vi.advanceTimersByTime(100);
    }
    expect(getAlphas()).toEqual([dimmed, 1, dimmed]);
    vi.useRealTimers();
  });
});
