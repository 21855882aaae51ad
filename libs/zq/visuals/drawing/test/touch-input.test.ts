/*
 * Puts fingers on a page and checks what the toolkit makes of them: selections, hold events, hover
 * effects, tips and popups. Before each test, a fresh context gets one group with two items and a
 * manager whose events, together with those of its touch manager, land in `heard` in the order in
 * which they come. A test lets `touch` move the fingers and `hold` move the clock, then compares
 * `heard` with the expected list. The faked timers stand still otherwise, so a tap stays quick
 * however slowly the test runs. A test that needs another touch response sets it on the manager
 * before the first finger comes down.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Finger, liftFingers, touch } from '../../../test/fingers';
import { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import {
  ComponentTouchEvent,
  EventManager,
  type FiredEvent,
  IconButton,
  SelectionHandler,
  TouchManager,
  TouchResponse,
} from '../zqlumo-toolkit';
import { makeContext } from './make-context';
import { Item } from './make-item';

/**
 * Milliseconds by which `hold` moves the clock. The tests expect `touchHoldStart` to have come by
 * then.
 */
const HOLD_TIME = 300;

let context: LumoContext;
let items: Item[];
let manager: TouchedManager;
let heard: string[];

class TouchedManager extends EventManager {
  /**
   * Tests overwrite this field to switch one manager between waiting for a hold, acting at once
   * and leaving the choice open.
   */
  response: string = TouchResponse.TOUCH_HOLD;

  override GetTouchResponse(): string {
    return this.response;
  }
}

beforeEach(() => {
  // On a busy machine a finger would come up so late that it counts as held.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Everything is built anew, so neither a selection nor a finger known to an old manager reaches
  // the next test.
  context = makeContext();
  heard = [];
  const group = new Container(context);
  // A template joins a selection with commas, so an empty one turns into nothing and `trim` cuts
  // the blank left behind. Selecting a gives "selection a", clearing the selection gives just
  // "selection".
  manager = new TouchedManager(context, (event: FiredEvent) => {
    heard.push(`${event.type} ${(event as { selection?: string[] }).selection ?? ''}`.trim());
  });
  manager.addListeners(group);
  manager.setSelectionHandler(new SelectionHandler(context, SelectionHandler.TYPE_MULTIPLE));
  // The items start at x 20 and x 120 on the same height. Several tests below count on these 100
  // pixels between them.
  items = ['a', 'b'].map((name, i) => new Item(context, name, 20 + i * 100, 20));
  for (const item of items) {
    manager.associate(item, item);
    group.addChild(item);
  }
  context.getStage().addChild(group);
  const { TOUCH_CLICK_TYPE, TOUCH_DOUBLE_CLICK_TYPE, TOUCH_HOLD_START_TYPE, TOUCH_HOLD_END_TYPE } =
    ComponentTouchEvent;
  for (const type of [
    TOUCH_CLICK_TYPE,
    TOUCH_DOUBLE_CLICK_TYPE,
    TOUCH_HOLD_START_TYPE,
    TOUCH_HOLD_END_TYPE,
  ]) {
    // These go into the same list as the selections, so a test can also check which of the two
    // came first.
    manager.getTouchManager().addTouchEventListener(type, () => heard.push(type));
  }
});

/** A test that fails may leave a finger on the screen. */
afterEach(liftFingers);

/** The middle of an item in the window, and pixels beside it. */
function at(item: Item, offset = 0) {
  const { x, y, width, height } = item.getElem().getBoundingClientRect();
  return { x: x + width / 2 + offset, y: y + height / 2 };
}

/**
 * Timers that are due run before this returns, so a test may look at the effects right after it.
 */
const hold = () => vi.advanceTimersByTime(HOLD_TIME);
/**
 * Without a popup in the page the comparison is with undefined, which gives false rather than an
 * error.
 */
const isPopupOpen = () =>
  document.querySelector<HTMLElement>('.zq-lumo-action-popup')?.style.visibility === 'visible';
const getTip = () => {
  const element = context.getTooltipManager().getTooltipElem();
  return element.style.visibility === 'visible' ? element.textContent : null;
};

/**
 * No time passes on the faked clock between the two steps, so the hold timer can't fire.
 */
async function tap(finger: Finger): Promise<void> {
  await touch('Start', finger);
  await touch('End');
}

describe('a quick touch', () => {
  it('selects once, although the browser makes up a click', async () => {
    const [a] = items;
    // The listener has to stand before the tap, or the click could pass unheard and the test would
    // wait for it in vain. Only after that click does the first comparison show that it selected
    // nothing a second time.
    const click = new Promise((resolve) => window.addEventListener('click', resolve, { once: true }));
    await tap(at(a));
    await click;
    expect(heard).toEqual(['selection a', 'touchClick']);
    // The clock has not moved and the finger lands just 4 pixels away, so this counts as a double
    // click too. It also takes a out of the selection, hence "selection" without a name.
    await tap(at(a, 4));
    expect(heard.slice(2)).toEqual(['selection', 'touchClick', 'touchDoubleClick']);
  });

  it.each([
    { name: 'a', events: ['selection a', 'touchClick'] },
    { name: 'other', events: ['touchClick'] },
  ])('means the item that it began on, also when that is drawn anew: $name', async ({ name, events }) => {
    const [a] = items;
    // The parent is read first, since the item is taken out of it while the finger is down.
    const group = a.getParent() as Container;
    await touch('Start', at(a));
    a.removeFromParent();
    // The new item lies exactly where the old one was. Only its name tells whether it is the same
    // thing: "a" gets selected, "other" does not.
    const item = new Item(context, name, 20, 20);
    manager.associate(item, item);
    group.addChild(item);
    await touch('End');
    expect(heard).toEqual(events);
  });

  it.each([
    { name: 'that moves', end: async (a: Item) => touch('Move', at(a, 60)).then(() => touch('End')) },
    { name: 'that is interrupted', end: async () => touch('Cancel') },
  ])('$name does nothing', async ({ end }) => {
    await touch('Start', at(items[0]));
    await end(items[0]);
    expect(heard).toEqual([]);
    expect(items[0].isSelected()).toBe(false);
  });

  it('on a control means that once more when a second one follows, also if the control has gone', async () => {
    const [a] = items;
    const place = at(a);
    // Resolves when the button's action has run and the button is out of the drawing. The second
    // tap must wait for this, as it is meant to hit the item that lay beneath.
    const press = new Promise<void>((resolve) => {
      const button = new IconButton(context, 'outlined', { style: {}, size: 20 }, null, null, () => {
        button.removeFromParent();
        resolve();
      });
      button.setTranslate(20, 20);
      // Added after the items and thus drawn above a, so the first tap hits the button.
      a.getParent()?.addChild(button);
    });
    await tap(place);
    await press;
    await tap(place);
    expect(heard).toEqual([]);
    // Once this time has passed, the same tap at the same place counts for the item again.
    vi.advanceTimersByTime(1000);
    await tap(place);
    expect(heard).toEqual(['selection a', 'touchClick']);
  });
});

describe('a finger that is held', () => {
  it('does what a pointer does, and selects where it is lifted', async () => {
    const [a, b] = items;
    await touch('Start', at(a));
    // Before the hold time is over, a resting finger shows no effect yet.
    expect(a.isHoverEffectShown()).toBe(false);
    hold();
    expect(a.isHoverEffectShown()).toBe(true);
    await touch('Move', at(a, 2));
    await touch('Move', at(b));
    expect([a.isHoverEffectShown(), b.isHoverEffectShown()]).toEqual([false, true]);
    await touch('End');
    // The selection comes before the end of the hold, and names b although the finger came down on
    // a.
    expect(heard).toEqual(['touchHoldStart', 'selection b', 'touchHoldEnd']);
    expect(b.isHoverEffectShown()).toBe(false);
    expect(getTip()).toBeNull();
  });

  it('leaves no trace when it is interrupted', async () => {
    await touch('Start', at(items[0]));
    hold();
    await touch('Cancel');
    // The hold still gets its end, so listeners can tidy up, but nothing is selected in between.
    expect(heard).toEqual(['touchHoldStart', 'touchHoldEnd']);
    expect(items[0].isHoverEffectShown()).toBe(false);
  });

  it('stays the only one', async () => {
    const [a, b] = items;
    await touch('Start', { ...at(a), id: 1 });
    hold();
    // The first finger is listed again because it is still down. The ids tell the two apart.
    await touch('Start', { ...at(a), id: 1 }, { ...at(b), id: 2 });
    // Gives the second finger enough time for a hold of its own, which must not begin.
    hold();
    expect(heard).toEqual(['touchHoldStart']);
    expect(b.isHoverEffectShown()).toBe(false);
    await touch('End');
  });
});

it('a finger is heard to its end, although its item was drawn anew under it', async () => {
  const [a, b] = items;
  await touch('Start', at(a));
  hold();
  // Browsers keep sending a finger's events to the element on which it began, even when that has
  // left the page. The manager must hear them there, or the hold would never end.
  a.removeFromParent();
  await touch('Move', at(b));
  expect(b.isHoverEffectShown()).toBe(true);
  await touch('End');
  // A second finger gets its own `touchHoldStart` only if the first one was properly finished.
  await touch('Start', at(b));
  hold();
  expect(heard).toEqual(['touchHoldStart', 'selection b', 'touchHoldEnd', 'touchHoldStart']);
});

it.each([TouchResponse.TOUCH_HOLD, TouchResponse.TOUCH_START])(
  'a finger that rests reads what is drawn anew under it, with response %s',
  async (response) => {
    manager.response = response;
    const [a, b] = items;
    // Set on this one object, so a tip with this text can only come from b.
    Object.assign(b, { getDatatip: () => 'Values of b' });
    await touch('Start', at(a));
    hold();
    // Moves b by the 100 pixels between the items, to where a was. The finger itself doesn't move,
    // so no touch event tells of the change, and the tip has to be polled for.
    b.setTranslateX(-100);
    a.removeFromParent();
    await expect.poll(getTip).toBe('Values of b');
    expect(b.isHoverEffectShown()).toBe(true);
    await touch('End');
    expect(heard).toContain('selection b');
  },
);

it.each([TouchResponse.TOUCH_HOLD, TouchResponse.TOUCH_START])(
  'a tap means only the innermost of what it could act on, with response %s',
  async (response) => {
    manager.response = response;
    const [a, b] = items;
    const group = a.getParent() as Container;
    const inner = new Container(context);
    group.addChild(inner);
    inner.addChild(b);
    const innerManager = new EventManager(context, () => heard.push('inner'));
    innerManager.addListeners(inner);
    innerManager.setSelectionHandler(new SelectionHandler(context, SelectionHandler.TYPE_SINGLE));
    // Both managers now know b, so a tap on it could act twice. The expected list has a single
    // "inner" for it and no further selection from the outer manager.
    manager.associate(b, {});
    innerManager.associate(b, b);
    const button = new IconButton(context, 'outlined', { style: {}, size: 20 }, null, null, () => {
      heard.push('pressed');
    });
    button.setTranslate(200, 10);
    group.addChild(button);
    // All three places are measured before the first tap.
    const taps = [a, b, button].map((target) => target.getElem().getBoundingClientRect());
    for (const { x, y, width, height } of taps) {
      await tap({ x: x + width / 2, y: y + height / 2 });
    }
    await expect.poll(() => heard).toContain('pressed');
    expect(heard.filter((event) => event !== 'touchClick')).toEqual(['selection a', 'inner', 'pressed']);
  },
);

it('a finger acts at once where the component says so', async () => {
  manager.response = TouchResponse.TOUCH_START;
  const [a, b] = items;
  await touch('Start', at(a));
  expect(a.isHoverEffectShown()).toBe(true);
  await touch('Move', at(b));
  expect([a.isHoverEffectShown(), b.isHoverEffectShown()]).toEqual([false, true]);
  await touch('End');
  // No hold events are heard with this response, only the selection where the finger was lifted.
  expect(heard).toEqual(['selection b']);
});

it('a finger acts for itself, also while another one rests on the page', async () => {
  manager.response = TouchResponse.TOUCH_START;
  const [a, b] = items;
  // Near the lower left corner of the window, and listed in each step because it stays down.
  const resting = { x: 5, y: window.innerHeight - 5, id: 1 };
  await touch('Start', resting);
  await touch('Start', resting, { ...at(a), id: 2 });
  await touch('Move', resting, { ...at(b), id: 2 });
  expect([a.isHoverEffectShown(), b.isHoverEffectShown()]).toEqual([false, true]);
  await touch('End');
  expect(heard).toEqual(['selection b']);
  expect(b.isHoverEffectShown()).toBe(false);
});

it('a finger leaves swipes to the page around the frame, also where that is of another site', () => {
  manager.response = TouchResponse.AUTO;
  const style = document.createElement('style');
  style.textContent = 'html, body { overflow: hidden }';
  document.body.append(style);
  // Browsers don't tell of an element of another site.
  vi.spyOn(window, 'frameElement', 'get').mockReturnValue(null);
  expect(manager.isTouchResponseTouchStart()).toBe(false);
});

it.each([
  { name: 'quick', rest: () => {} },
  { name: 'slow', rest: hold },
])('a tap beside all items asks before it deselects several, and a $name one agrees', async ({ rest }) => {
  const beside = { x: at(items[0]).x + 50, y: at(items[0]).y };
  for (const item of items) {
    await tap(at(item));
  }
  const group = items[0].getParent() as Container;
  // Starts 50 pixels to the right of a, so its middle is the place that gets tapped. It belongs to
  // the drawing but can't be selected.
  const ground = new Item(context, 'ground', 70, 20);
  ground.setSelectable(false);
  group.addChild(ground);
  // Drops what the two selecting taps left, so the lists below start with the tap beside the
  // items.
  heard = [];
  await tap(beside);
  expect(heard).toEqual(['touchClick']);
  const command = document.querySelector('.zq-lumo-action-popup-item') as Element;
  expect(command.getAttribute('aria-label')).toBe('Clear selection');
  const { x, y, width, height } = command.getBoundingClientRect();
  // Starts as true, so the test also fails if no touchend gets as far as the window.
  let isClickMade = true;
  window.addEventListener('touchend', (event) => (isClickMade = !event.defaultPrevented), { once: true });
  await touch('Start', { x: x + width / 2, y: y + height / 2 });
  rest();
  await touch('End');
  // The empty selection arrives only after the command was tapped, and perhaps a little later.
  await expect.poll(() => heard).toEqual(['touchClick', 'selection']);
  expect(isPopupOpen()).toBe(false);
  // It would go to what lies behind the popup.
  expect(isClickMade).toBe(false);
});

it('a tap beside all items closes the popup with commands, also where another drawing lies inside', async () => {
  const [a, b] = items;
  const place = { x: at(a).x + 50, y: at(a).y };
  for (const item of items) await tap(at(item));
  const inner = new Container(context);
  new EventManager(context).addListeners(inner);
  inner.addChild(new Item(context, 'ground', 70, 20));
  a.getParent()?.addChild(inner);
  const answers: boolean[] = [];
  // The first tap opens the popup and the second closes it. Closing is no consent, so b stays
  // selected.
  for (let i = 0; i < 2; i++) {
    await tap(place);
    answers.push(isPopupOpen());
  }
  expect(answers).toEqual([true, false]);
  expect(b.isSelected()).toBe(true);
});

it('two fingers tell how they move apart', async () => {
  const { x, y } = at(items[0]);
  const steps: (number | undefined)[] = [];
  manager.HandleImmediateTouchMoveInternal = ({ touches }) => {
    const pinch = manager.getTouchManager().getMultiTouchData(touches.map(({ identifier }) => identifier));
    // Each of the two things under the fingers gets the event.
    if (pinch) steps.push(Math.round(pinch.dist), Math.round(pinch.dz));
  };
  await touch('Start', { x, y, id: 1 });
  await touch('Start', { x, y, id: 1 }, { x: x + 100, y, id: 2 });
  await touch('Move', { x: x - 20, y, id: 1 }, { x: x + 130, y, id: 2 });
  await touch('End');
  // The fingers start 100 pixels apart and end 20 + 100 + 30 = 150 apart, so the distance is 150
  // and its change 50. The list holds one such pair, although the handler may run twice.
  expect(steps).toEqual([150, 50]);
});

it('two fingers that zoom tap nothing, though one of them rests', async () => {
  const [a, b] = items;
  const resting = { ...at(a), id: 1 };
  await touch('Start', resting);
  await touch('Start', resting, { ...at(b), id: 2 });
  // Only the second finger moves, by 40 pixels. The resting one must not count as a tap when both
  // are lifted.
  await touch('Move', resting, { ...at(b, 40), id: 2 });
  await touch('End');
  expect(heard).toEqual([]);
});

it('fingers that do different things show no tip together', () => {
  const fingers = manager.getTouchManager();
  const { HOVER_TOUCH_KEY: hover } = TouchManager;
  const [a, b] = items;
  // Feeds the touch manager directly, without real fingers: finger 1 hovers over a while finger 2
  // pans on b.
  fingers.saveProcessedTouch(1, hover, a, hover);
  fingers.saveProcessedTouch(2, 'panTouch', b, 'pan');
  expect(fingers.saveProcessedTouch(null, hover)).toBe(false);
  expect(fingers.getTooltipInfo()).toEqual({ touchIds: [], tooltipTarget: b });
  // With finger 2 left out, hovering is all that remains, so finger 1 may show the tip of a.
  fingers.setTooltipEnabled(2, false);
  expect(fingers.getTooltipInfo()).toEqual({ touchIds: [1], tooltipTarget: a });
});
