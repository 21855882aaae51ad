/*
 * Checks the buttons, the scrollbar and the scrolling window that are put into a drawing. Some
 * steps move the browser's real pointer, which stays where it is until the next such step; others
 * send made-up events straight to elements. Controls are judged by what is visible, by what they
 * report to their callback, and by whether they keep an event from the page. Each test gets a
 * context of its own.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { flick } from '../../../test/fingers';
import { Button } from '../controls/button';
import { IconButton } from '../controls/icon-button';
import { SimpleScrollableContainer } from '../controls/scrollable-container';
import { SimpleScrollbar } from '../controls/scrollbar';
import { TransientButton } from '../controls/transient-button';
import { DomEventFactory, LumoKeyboardEvent } from '../events/event-wrappers';
import { isTaken } from '../input/event-info';
import type { SimpleScrollbarEvent } from '../input/view-events';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';
import { EventManager, SelectionHandler } from '../zqlumo-toolkit';
import { makeContext } from './make-context';

let context: LumoContext;

beforeEach(() => {
  context = makeContext();
});

const OVER_BUTTON = { position: { x: 5, y: 5 } };
/**
 * A new event for each press, as one that was prevented stays so. Without cancelable,
 * preventDefault would have no effect.
 */
const ENTER = () => new LumoKeyboardEvent(new KeyboardEvent('keydown', { keyCode: 13, cancelable: true }));

describe('a button', () => {
  function makeButton(onPress?: () => void) {
    const states = [0, 1, 2, 3].map(() => {
      const state = new Rect(context, 0, 0, 40, 20);
      state.setInvisibleFill();
      return state;
    });
    const [up, over, down, disabled] = states;
    const button = new Button(context, up, over, down, disabled, 'b', onPress, context);
    context.getStage().addChild(button);
    // Counts 0 to 3 for up, over, down and disabled, and gives -1 when none of these four shapes
    // is visible.
    const getShown = () => states.findIndex((state) => state.getVisible());
    return { button, getShown };
  }

  it('shows one state at a time', async () => {
    const { button, getShown } = makeButton();
    expect(getShown()).toBe(0);
    await userEvent.hover(context.getContainer(), OVER_BUTTON);
    expect(getShown()).toBe(1);
    const [up, , down] = [0, 1, 2].map((i) => button.getChildAt(i)?.getElem());
    up?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    // Going from one shape of the button to another is not leaving it: relatedTarget is still
    // inside, so the button stays down.
    up?.dispatchEvent(new MouseEvent('mouseout', { bubbles: true, relatedTarget: down }));
    expect(getShown()).toBe(2);
    button.setToggleEnabled(true);
    await userEvent.click(context.getContainer(), OVER_BUTTON);
    expect(getShown()).toBe(2);
    button.setEnabled(false);
    expect(getShown()).toBe(3);
    const other = new Rect(context, 0, 0, 40, 20);
    button.setDisabledState(other);
    // The new shape takes the place of the old one: there are still four children, and none of the
    // first four shapes is visible.
    expect([getShown(), other.getVisible(), button.getNumChildren()]).toEqual([-1, true, 4]);
    // The pointer leaves before the button is enabled again, since over it the state would not
    // have to be up.
    await userEvent.hover(context.getContainer(), { position: { x: 200, y: 200 } });
    button.setToggled(false);
    button.setEnabled(true);
    expect(getShown()).toBe(0);
  });

  it('says what it does, to those who see and to those who hear', async () => {
    const { button } = makeButton();
    button.setTooltip('Zoom in');
    const element = button.getElem();
    expect([element.getAttribute('role'), element.getAttribute('aria-label')]).toEqual(['button', 'Zoom in']);
    const tip = context.getTooltipManager().getTooltipElem();
    await userEvent.hover(context.getContainer(), OVER_BUTTON);
    // The tip may take a while to come, hence the polling; when the pointer leaves, it is gone
    // without waiting.
    await expect.poll(() => tip.style.visibility).toBe('visible');
    expect(tip.textContent).toBe('Zoom in');
    await userEvent.hover(context.getContainer(), { position: { x: 200, y: 200 } });
    expect(tip.style.visibility).toBe('hidden');
  });

  it('is pressed by pointer and keyboard while it is enabled', async () => {
    const press = vi.fn();
    const { button } = makeButton(press);
    await userEvent.click(context.getContainer(), OVER_BUTTON);
    const key = ENTER();
    button.handleKeyboardEvent(key);
    expect(key.getNativeEvent().defaultPrevented).toBe(true);
    expect(press).toHaveBeenCalledTimes(2);
    expect(press).toHaveBeenLastCalledWith(key, button);
    button.setEnabled(false);
    button.handleKeyboardEvent(ENTER());
    expect(press).toHaveBeenCalledTimes(2);
  });

  it('with an icon leaves its look to the theme', async () => {
    const button = new IconButton(context, 'outlined', { style: {}, size: 16 });
    context.getStage().addChild(button);
    button.setTranslate(10, 10);
    const { x, y, w, h } = button.getDimensions();
    // The icon of 16 has a margin of 4 on each side, so the button begins at -4 and is 16 + 2 * 4
    // = 24 across.
    expect([x, y, w, h]).toEqual([-4, -4, 24, 24]);
    await userEvent.hover(button.getElem());
    button.setToggleEnabled(true);
    expect(button.getClassName()).toBe('zq-lumo-button-outlined zq-unselected zq-hover');
    button.setToggled(true);
    button.setEnabled(false);
    expect(button.getClassName()).toBe('zq-lumo-button-outlined zq-selected zq-disabled');
    button.setEnabled(true);
    // Disabling drops zq-hover, and enabling does not bring it back, although the pointer has not
    // moved.
    expect(button.getClassName()).toBe('zq-lumo-button-outlined zq-selected');
  });

  it('that comes and goes hears nothing more when it is gone', () => {
    const stage = context.getStage();
    const button = new TransientButton(context, {}, 16);
    stage.addChild(button);
    const send = (type: string) => stage.getElem().dispatchEvent(new MouseEvent(type, { bubbles: true }));
    expect(button.getVisible()).toBe(false);
    send('mouseover');
    expect(button.getVisible()).toBe(true);
    send('mouseout');
    // The button hears the events of the stage, which outlives it, so destroy has to end that. It
    // is hidden first, so that a late reaction would show.
    button.destroy();
    send('mouseover');
    expect(button.getVisible()).toBe(false);
  });
});

it('a button that comes and goes is there while one of several components has the keyboard', () => {
  const component = new Rect(context, 0, 0, 10, 10);
  context.getStage().addChild(component);
  const button = new TransientButton(context, {}, 16);
  context.setKeyboardFocusArray([component]);
  context.setCurrentKeyboardFocus(component);
  const container = context.getContainer();
  container.tabIndex = 0;
  container.focus();
  expect(button.getVisible()).toBe(true);
  container.blur();
  expect(button.getVisible()).toBe(false);
});

describe('a scrollbar', () => {
  let events: SimpleScrollbarEvent[];
  let scrollbar: SimpleScrollbar;

  beforeEach(() => {
    events = [];
    scrollbar = new SimpleScrollbar(context, (event) => events.push(event), context);
    context.getStage().addChild(scrollbar);
    // 200 pixels stand for 1000 units, so in the tests below one pixel is 5 units.
    scrollbar.render({ min: 0, max: 1000, viewportMin: 500, viewportMax: 510 }, 200, 10);
  });

  const getThumb = () => {
    const { x, width } = (scrollbar.getElem().lastElementChild as SVGRectElement).getBBox();
    return [x, width];
  };
  // Takes x in the drawing. Only the press goes to the scrollbar; moves and releases go to the
  // document, so a drag has to be followed beyond the bar.
  const drag = (type: string, x: number) => {
    const { x: pageX, y: pageY } = context.stageToPageCoords(x, 5);
    const target = type === 'mousedown' ? scrollbar.getElem() : document;
    target.dispatchEvent(new MouseEvent(type, { clientX: pageX, clientY: pageY, bubbles: true }));
  };

  it('has a thumb that can be hit, however little is in view', () => {
    const shortest = SimpleScrollbar._THUMB_MIN_SIZE;
    // To scale, the thumb would reach from 100 to 102, so the least size is laid around the
    // middle, 101. For the view from 0 to 10 the middle is 1, and the thumb is kept from starting
    // before 0.
    expect(getThumb()).toEqual([101 - shortest / 2, shortest]);
    scrollbar.setViewportRange(0, 10);
    expect(getThumb()).toEqual([0, shortest]);
    scrollbar.setViewportRange(250, 750);
    expect(getThumb()).toEqual([50, 100]);
    expect(events).toEqual([]);
  });

  it('moves the view as far as it goes, and keeps its size', () => {
    scrollbar.setViewportRange(0, 500);
    // The thumb reaches from 0 to 100, so a press at 150 hits the bare track and starts no drag.
    drag('mousedown', 150);
    drag('mousemove', 200);
    expect(events).toEqual([]);
    drag('mousedown', 50);
    drag('mousemove', 70);
    // From 50 to 190 are 140 * 5 = 700 units, but a view of 500 can start at 500 at most. It stops
    // there instead of shrinking.
    drag('mousemove', 190);
    drag('mouseup', 190);
    drag('mousemove', 0);
    expect(events.map(({ subtype, newMin, newMax }) => [subtype, newMin, newMax])).toEqual([
      ['move', 100, 600],
      ['move', 500, 1000],
      ['end', 500, 1000],
    ]);
  });

  it('leaves the selection of the component around it alone', async () => {
    const manager = new EventManager(context);
    manager.addListeners(context.getStage());
    const selection = new SelectionHandler(context, SelectionHandler.TYPE_SINGLE);
    selection.processInitialSelections(['a'], []);
    manager.setSelectionHandler(selection);
    const thumb = scrollbar.getElem().lastElementChild as Element;
    await userEvent.click(thumb);
    // When press and release are on different elements, browsers send the click to one that
    // contains both. That click must not clear the selection either.
    await userEvent.dragAndDrop(thumb, context.getContainer());
    expect(events.at(-1)?.subtype).toBe('end');
    expect(selection.getSelectedIds()).toEqual(['a']);
  });

  it('lets go at the next press when it was never told of the release', () => {
    scrollbar.setViewportRange(0, 500);
    drag('mousedown', 50);
    drag('mouseup', 90);
    events = [];
    drag('mousedown', 50);
    drag('mousemove', 70);
    // The second drag got no mouseup, so the next press anywhere ends it, and the release after
    // that reports nothing more.
    for (const type of ['mousedown', 'mouseup'])
      document.body.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    expect(events.map(({ subtype }) => subtype)).toEqual(['move', 'end']);
    const click = new MouseEvent('click', { bubbles: true });
    document.body.dispatchEvent(click);
    // This click belongs to no drag, so it has to be left to the page.
    expect(isTaken(DomEventFactory.newEvent(click, context))).toBe(false);
  });

  it('moves the other way when the content itself is dragged', () => {
    const options = { min: 0, max: 1000, viewportMin: 400, viewportMax: 600, dragTarget: context.getStage() };
    scrollbar.render(options, 200, 10);
    drag('mousedown', 20);
    drag('mousemove', 30);
    drag('mouseup', 30);
    // 10 pixels to the right are 50 units, and the view goes back from 400 to 350. The press at 20
    // is off the thumb, which reaches from 80 to 120, but with a drag target it counts all the
    // same.
    expect(events.map(({ newMin }) => newMin)).toEqual([350, 350]);
  });
});

describe('a window on content', () => {
  function makeWindow(rows: number) {
    const window = new SimpleScrollableContainer(context, 100, 100, 'asNeeded');
    const items = Array.from({ length: rows }, (_, i) => new Rect(context, 0, i * 20, 80, 20));
    for (const item of items) window.getScrollingPane().addChild(item);
    context.getStage().addChild(window);
    window.prepareContent();
    // Subtracts from 0 because a bare minus would turn 0 into -0, and toBe tells the two apart.
    return { window, items, getOffset: () => 0 - window.getScrollingPane().getTranslateY() };
  }

  // Positive lines go down. The result tells whether the wheel was kept from the page.
  const turnWheel = (window: SimpleScrollableContainer, lines: number, ctrlKey = false) => {
    const options = { wheelDeltaY: -40 * lines, ctrlKey, bubbles: true, cancelable: true };
    const event = new WheelEvent('wheel', options);
    window.getElem().dispatchEvent(event);
    return event.defaultPrevented;
  };

  it('scrolls by the wheel, and lets the edges fade behind which there is more', () => {
    const { window, getOffset } = makeWindow(10);
    const getMask = () => window.getElem().querySelector('[mask]')?.getAttribute('mask');
    const atStart = getMask();
    expect(turnWheel(window, 1)).toBe(true);
    expect(getOffset()).toBe(30);
    expect(getMask()).not.toBe(atStart);
    turnWheel(window, -1000);
    expect([getOffset(), getMask()]).toEqual([0, atStart]);
    // Nothing passes unseen.
    const offsets = [3, 3].map((lines) => turnWheel(window, lines) && getOffset());
    // Three lines move 75, less than the 100 of the window, so a part of what was seen stays in
    // view. The next three stop at 100, which is 200 of rows less the window.
    expect(offsets).toEqual([75, 100]);
    window.destroy();
    // The masks are kept in the definitions of the drawing, outside the window, so destroy has to
    // remove them there.
    expect(context.getDefs().childElementCount).toBe(0);
  });

  it('scrolls by a finger', () => {
    const { items, getOffset } = makeWindow(10);
    flick(items[4].getElem(), 0, -30);
    expect(getOffset()).toBe(30);
  });

  it('shows an item by the shortest way', () => {
    const { window, items, getOffset } = makeWindow(10);
    // Item 6 ends at 140, and with the faded edge the offset becomes 140 + 16 - 100 = 56. Item 5,
    // from 100 to 120, is then clear of both edges, so nothing moves. For item 0 the offset stops
    // at 0.
    const offsets = [2, 6, 5, 0].map((i) => {
      window.scrollIntoView(items[i]);
      return getOffset();
    });
    // 16 pixels at the edges fade.
    expect(offsets).toEqual([0, 56, 56, 0]);
  });

  it('leaves the wheel to the page when all of it is seen, and to the browser for zooming', () => {
    // Five rows of 20 fill the 100 exactly, so there is nothing to scroll. With Ctrl the wheel
    // zooms in browsers, so it is left alone even where the content could scroll.
    expect(turnWheel(makeWindow(5).window, 60)).toBe(false);
    expect(turnWheel(makeWindow(10).window, 60, true)).toBe(false);
  });
});
