/*
 * Sends real and made-up pointer and key events to small scenes and checks what the event manager
 * makes of them: selections, hover rings, tips and keyboard focus. Each scene binds its items to a
 * manager whose callback pushes into one shared list. Events bubble from an item's element to the
 * group that the manager listens on, and in nested scenes on to the outer manager, which must then
 * hold back. Several cases remove or redraw items between press and release. Cases about delays
 * use fake timers, while those with userEvent drive the browser itself.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ActionableMode } from 'zqs/zqactionablemode';
import { noteInterruption } from '../input/event-info';
import type { Container } from '../scene/container';
import { Container as Group } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import {
  Agent,
  EventManager,
  type FiredEvent,
  IconButton,
  KeyboardHandler,
  LumoKeyboardEvent as KeyEvent,
  type LogicalObject,
  type LumoMouseEvent,
  SelectionHandler,
} from '../zqlumo-toolkit';
import { makeContext } from './make-context';
import { Item } from './make-item';

let context: LumoContext;
let stage: Container;
/**
 * Pushed to by the callbacks of all scenes in a case, so an event too many from either manager
 * shows up here. The callback reads the variable anew each time, so a case may replace the array
 * halfway.
 */
let heard: unknown[];

beforeEach(() => {
  context = makeContext();
  stage = context.getStage();
  heard = [];
});

/** A component of some items, and the manager that follows the user on it. */
function makeScene(names: string[], Manager = EventManager) {
  const group = new Group(context);
  const callback = ({ type, ...details }: FiredEvent) => heard.push([type, details]);
  const manager = new Manager(context, callback);
  manager.addListeners(group);
  manager.setSelectionHandler(new SelectionHandler(context, SelectionHandler.TYPE_MULTIPLE));
  const items = names.map((name, i) => {
    const item = new Item(context, name, 20 + i * 40, 20);
    manager.associate(item, item);
    group.addChild(item);
    return item;
  });
  stage.addChild(group);
  return { group, manager, items };
}

/**
 * A hidden tip keeps its element, so the visibility decides; null means that none is shown.
 */
const getTip = () => {
  const element = context.getTooltipManager().getTooltipElem();
  return element.style.visibility === 'visible' ? element.textContent : null;
};
const send = (target: Element, type: string, options: MouseEventInit = {}) =>
  target.dispatchEvent(new globalThis.MouseEvent(type, { bubbles: true, cancelable: true, ...options }));

describe('a click', () => {
  it('selects an object, also through what is drawn in it', async () => {
    const { items } = makeScene(['a', 'b']);
    await userEvent.click(items[0].getElem());
    await userEvent.click(items[1].getElem(), { modifiers: ['Control'] });
    expect(heard).toEqual([
      ['selection', { selection: ['a'] }],
      ['selection', { selection: ['a', 'b'] }],
    ]);
    expect(items.every((item) => item.isSelected())).toBe(true);
    expect(items[1].getElem().getAttribute('aria-label')).toBe('Label of b, selected');
  });

  it('on an object of an inner component leaves the outer one alone', async () => {
    const [outer, inner] = [makeScene(['a']), makeScene(['b', 'c'])];
    inner.group.setTranslateX(60);
    outer.group.addChild(inner.group);
    await userEvent.click(outer.items[0].getElem());
    await userEvent.click(inner.items[0].getElem());
    // Both callbacks write to one list. Had the outer manager taken the inner click for one on its
    // empty ground, a third event with an empty selection would stand here.
    expect(heard.map((event) => (event as [string, object])[1])).toEqual([
      { selection: ['a'] },
      { selection: ['b'] },
    ]);
  });

  it('is none when the pointer went from one thing to another', () => {
    const { items, group } = makeScene(['a', 'b']);
    const [a, b] = items.map((item) => item.getElem());
    send(a, 'click');
    // The press on b makes the click that follows on the group worthless, so a stays selected.
    // That uses the press up: the next click on the group, without one, clears the selection.
    send(b, 'mousedown');
    // Browsers say so when the pointer was let go beside the item.
    send(group.getElem(), 'click');
    expect(items[0].isSelected()).toBe(true);
    send(group.getElem(), 'click');
    expect(items[0].isSelected()).toBe(false);
  });

  it.each([
    { name: 'a', selected: ['a'] },
    { name: 'other', selected: [] },
  ])('means the item that was pressed, also when that is drawn anew: $name', (next) => {
    const { manager, group, items } = makeScene(['a']);
    // Measured before the item goes, since a removed element has no box. The new item is drawn in
    // the same place, and its id decides: another a counts as the one pressed, other does not.
    const { x, y } = items[0].getElem().getBoundingClientRect();
    const place = { clientX: x + 10, clientY: y + 10 };
    send(items[0].getElem(), 'mousedown', place);
    items[0].removeFromParent();
    const item = new Item(context, next.name, 20, 20);
    manager.associate(item, item);
    group.addChild(item);
    // Browsers still tell what lay around the old one.
    send(group.getElem(), 'mouseup', place);
    send(group.getElem(), 'click', place);
    expect(manager.getSelectionHandler()?.getSelectedIds()).toEqual(next.selected);
  });

  it('reaches an item that was drawn anew so shortly before that browsers tell of what is around it', () => {
    const { group, items } = makeScene(['a']);
    const { x, y } = items[0].getElem().getBoundingClientRect();
    const place = { clientX: x + 10, clientY: y + 10 };
    send(group.getElem(), 'mousedown', place);
    send(items[0].getElem(), 'mouseup', place);
    send(group.getElem(), 'click', place);
    expect(heard).toEqual([['selection', { selection: ['a'] }]]);
  });

  it('reaches a button that was drawn anew while it was pressed, but none that has moved there', () => {
    const { group } = makeScene([]);
    const pressed = vi.fn();
    const draw = (x: number) => {
      const button = new IconButton(context, 'outlined', { style: {}, size: 20 }, null, null, pressed);
      button.setTranslate(x, 20);
      group.addChild(button);
      return button;
    };
    // Redraws the button between press and release and looks up the target anew for the release,
    // as a browser would. No click is sent, so the release alone has to set the button off.
    const pressWhile = (change: () => void) => {
      const { x, y } = context.getContainer().getBoundingClientRect();
      const place = { clientX: x + 30, clientY: y + 30 };
      for (const type of ['mousedown', 'mouseup']) {
        send(document.elementFromPoint(place.clientX, place.clientY)!, type, place);
        if (type === 'mousedown') change();
      }
    };
    let button = draw(20);
    // The point pressed is 30 from the left. A button 20 wide covers it when drawn at 20 (20 to
    // 40) and also at 25 (25 to 45), but only the first redraw leaves it where it was, hence a
    // single call.
    for (const x of [20, 25]) {
      pressWhile(() => {
        button.removeFromParent();
        button = draw(x);
      });
    }
    expect(pressed).toHaveBeenCalledOnce();
  });

  it('reaches a button whose item has moved away since the press ended an animation', () => {
    const { items } = makeScene(['a']);
    const pressed = vi.fn();
    const button = new IconButton(context, 'outlined', { style: {}, size: 20 }, null, null, pressed);
    items[0].addChild(button);
    const { x, y } = button.getElem().getBoundingClientRect();
    const place = { clientX: x + 10, clientY: y + 10 };
    const target = document.elementFromPoint(place.clientX, place.clientY)!;
    // Listens on the target itself, so that the interruption is noted and the item has moved by
    // 200 before the press bubbles to the manager. Release and click then go to the container at
    // the old place, where the button no longer is.
    target.addEventListener('mousedown', (event) => {
      noteInterruption(event);
      items[0].setTranslate(200, 0);
    });
    send(target, 'mousedown', place);
    send(context.getContainer(), 'mouseup', place);
    send(context.getContainer(), 'click', place);
    expect([pressed.mock.calls.length, items[0].isSelected()]).toEqual([1, false]);
  });

  it('reaches a control that has gone over to another drawing while it was pressed', async () => {
    const { group } = makeScene([]);
    const pressed = vi.fn();
    const button = document.createElement('button');
    button.addEventListener('click', pressed);
    const holder = document.createElementNS('http://www.w3.org/2000/svg', 'foreignObject');
    group.getElem().append(holder);
    holder.append(button);
    send(button, 'mousedown');
    // An ordinary press and release must not lead to a click from the manager, as a browser sends
    // its own; made-up events bring none. Only the second press, during which the button is put in
    // anew, has to be completed by a click, which may come late.
    send(button, 'mouseup');
    send(button, 'mousedown');
    holder.append(button);
    await Promise.resolve();
    send(button, 'mouseup');
    await vi.waitFor(() => expect(pressed).toHaveBeenCalled());
    expect(pressed).toHaveBeenCalledOnce();
  });

  it('counts once where a double click means something else', () => {
    vi.useFakeTimers();
    const clicks: string[] = [];
    class Drilling extends EventManager {
      override IsDoubleClickable = () => true;
      override OnClickInternal = (event: LumoMouseEvent) => clicks.push(`click ${event.target?.getId()}`);
      override OnDblClickInternal = (event: LumoMouseEvent) => clicks.push(`double ${event.target?.getId()}`);
    }
    const { items } = makeScene(['a', 'b'], Drilling);
    const [a, b] = items.map((item) => item.getElem());
    const at = (clientX: number) => ({ clientX, clientY: 5 });
    // Gives the events of a double click with a pause between the clicks, lets the timers run out
    // and returns what was told. After 100 ms the first click is still held back, and the double
    // one replaces it; after 400 ms it has already been told.
    const clickTwice = (pause: number) => {
      send(a, 'click', at(1));
      vi.advanceTimersByTime(pause);
      // Few hands hold quite still.
      send(a, 'click', at(2));
      send(a, 'dblclick', at(2));
      vi.advanceTimersByTime(1000);
      return clicks.splice(0);
    };
    expect(clickTwice(100)).toEqual(['double a']);
    expect(clickTwice(400)).toEqual(['click a', 'double a']);
    send(a, 'click', at(1));
    // A click on b can't be the second of a pair begun on a, so a is told at once and b waits. The
    // dblclick that follows has only one click on b behind it and counts as a single one.
    send(b, 'click', at(2));
    expect(clicks.splice(0)).toEqual(['click a']);
    send(b, 'dblclick', at(2));
    vi.advanceTimersByTime(1000);
    expect(clicks.splice(0)).toEqual(['click b']);
    // The first click of this pair was on something that is gone now.
    send(b, 'mousedown', { ...at(2), detail: 1 });
    // The press above is the first of a row by its detail of 1, so the dblclick below again has
    // just one click on b to its name.
    send(b, 'click', at(2));
    send(b, 'dblclick', at(2));
    vi.advanceTimersByTime(1000);
    expect(clicks).toEqual(['click b']);
    vi.useRealTimers();
  });

  it('with the other button selects what the menu is for, and keeps the rest beside it', () => {
    const { items, group } = makeScene(['a', 'b']);
    const [a, b] = items.map((item) => item.getElem());
    send(a, 'contextmenu');
    send(b, 'contextmenu');
    // A second press on what is already selected tells nothing new, and the one on the ground
    // leaves the selection alone, so the list stays at two events.
    send(b, 'contextmenu');
    send(group.getElem(), 'contextmenu');
    expect(heard).toEqual([
      ['selection', { selection: ['a'] }],
      ['selection', { selection: ['b'] }],
    ]);
  });
});

describe('the pointer', () => {
  it('brings a ring and a tip, which goes when it leaves or a key is pressed', () => {
    const { items } = makeScene(['a', 'b']);
    const [a, b] = items.map((item) => item.getElem());
    vi.useFakeTimers();
    send(a, 'mouseover');
    send(a, 'mousemove');
    vi.advanceTimersByTime(1000);
    expect(items[0].isHoverEffectShown()).toBe(true);
    expect(getTip()).toBe('Tip of a');
    expect(a.getAttribute('aria-label')).toBe('Label of a');
    send(a, 'mouseout', { relatedTarget: b });
    expect(items[0].isHoverEffectShown()).toBe(false);
    expect(getTip()).toBeNull();
    send(b, 'mousemove');
    vi.advanceTimersByTime(1000);
    document.body.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true }));
    expect(getTip()).toBeNull();
    vi.useRealTimers();
  });

  it.each([true, false])(
    'brings the tip at once, although the object is drawn anew to show its ring; on a ground: %s',
    async (hasGround) => {
      const { manager, group, items } = makeScene(['a', 'b']);
      if (hasGround) manager.associate(group, {});
      for (const item of items) {
        Object.assign(item, { getDatatip: () => `Values of ${item.getId()}` });
        await userEvent.hover(item.getElem());
        expect(getTip()).toBe(`Values of ${item.getId()}`);
      }
    },
  );

  it('brings the tip back when the object is drawn anew under it, unless a key has sent it away', () => {
    const { items } = makeScene(['a']);
    const [a] = items.map((item) => item.getElem());
    Object.assign(items[0], { getDatatip: () => 'Values' });
    send(a, 'mousemove');
    // Hiding the tip leaves the item pointed at, so the next mouseover may bring it back. A key
    // hands the user over to the keyboard, and the same mouseover must then do nothing.
    context.hideTooltips();
    send(a, 'mouseover');
    expect(getTip()).toBe('Values');
    send(document.body, 'keydown');
    const setActiveElement = vi.spyOn(context, 'setActiveElement');
    send(a, 'mouseover');
    expect(getTip()).toBeNull();
    // The user is where the keyboard is now.
    expect(setActiveElement).not.toHaveBeenCalled();
  });

  it.each([
    { name: 'zooms', end: (item: Item) => send(item.getElem(), 'wheel') },
    { name: 'scrolls the page under the tip', end: () => send(document.body, 'scroll') },
    { name: 'removes the item', end: (item: Item) => item.removeFromParent() },
  ])('hides the tip when the user or the application $name', async ({ end }) => {
    const { items } = makeScene(['a']);
    Object.assign(items[0], { getDatatip: () => 'Values' });
    send(items[0].getElem(), 'mousemove');
    expect(getTip()).toBe('Values');
    end(items[0]);
    // Taking an item away sends no pointer event, so the tip may go a microtask later, but no
    // later than that.
    await Promise.resolve();
    expect(getTip()).toBeNull();
  });

  // To the browser the pointer comes from nowhere then, or only leaves the component. Safari doesn't even tell of that.
  it.each<[string, (scene: ReturnType<typeof makeScene>) => void]>([
    ['comes to what is around it', ({ group }) => send(group.getElem(), 'mouseover')],
    ['leaves the component', ({ group }) => send(group.getElem(), 'mouseleave')],
    ['comes to something else', () => send(document.body, 'mouseover')],
    ['was gone when all is drawn anew', ({ manager }) => manager.resumeTip()],
  ])('has left an item that was removed under it once it %s', (_, go) => {
    const left: LogicalObject[] = [];
    class Following extends EventManager {
      override ProcessRolloverEvent = (_event: unknown, object: LogicalObject, isOver: boolean) => {
        if (!isOver) left.push(object);
      };
    }
    const scene = makeScene(['a'], Following);
    send(scene.items[0].getElem(), 'mouseover');
    scene.items[0].removeFromParent();
    // Going twice proves that the item is reported as left once and not again.
    go(scene);
    go(scene);
    expect(left).toEqual(scene.items);
  });

  it('shows the tip of the inner one of two components', () => {
    const outer = makeScene(['a']);
    const inner = makeScene(['b']);
    outer.group.addChild(inner.group);
    // The outer component has a tip for its own ground, and its manager gets the same mousemove
    // after the inner one. It must not replace the inner tip, neither at first nor on a second
    // move.
    outer.manager.associate(outer.group, { getTooltip: () => 'Ground' });
    vi.useFakeTimers();
    send(inner.items[0].getElem(), 'mousemove');
    vi.advanceTimersByTime(1000);
    expect(getTip()).toBe('Tip of b');
    send(inner.items[0].getElem(), 'mousemove');
    expect(getTip()).toBe('Tip of b');
    vi.useRealTimers();
  });

  it('leaves nothing behind when the component goes', () => {
    const { manager, group, items } = makeScene(['a']);
    // Watched only from here on, so the listeners counted come from the mousemove. Comparing the
    // calls whole matters: a listener is removed only if type, function and capture are the same
    // as when it was added.
    const add = vi.spyOn(document.documentElement, 'addEventListener');
    const remove = vi.spyOn(document.documentElement, 'removeEventListener');
    vi.useFakeTimers();
    send(items[0].getElem(), 'mousemove');
    manager.removeListeners(group);
    manager.destroy();
    expect(vi.getTimerCount()).toBe(0);
    vi.useRealTimers();
    expect(add).toHaveBeenCalled();
    expect(remove.mock.calls).toEqual(add.mock.calls);
    vi.restoreAllMocks();
    send(items[0].getElem(), 'click');
    expect(heard).toEqual([]);
  });
});

describe('the keyboard', () => {
  /** Goes to the neighbours by the arrow keys. */
  class Stop extends Item implements LogicalObject {
    neighbours: Stop[] = [];
    hasRing = false;
    showKeyboardFocusEffect = () => {
      this.hasRing = true;
    };
    hideKeyboardFocusEffect = () => {
      this.hasRing = false;
    };
    isShowingKeyboardFocusEffect = () => this.hasRing;
    getTargetElem = () => this.getElem();
    getKeyboardBoundingBox = () => this.getDimensions(stage);
    /**
     * A mouse event has no keyCode, so the stop itself is the answer; the same holds where the
     * handler finds no neighbour.
     */
    getNextNavigable = (event: KeyEvent | LumoMouseEvent): Stop | null =>
      ('keyCode' in event && KeyboardHandler.getNextNavigable<Stop>(this, event, this.neighbours)) || this;
  }

  // Each stop gets the whole list, itself included, as its neighbours. The focus is set on the
  // first stop beforehand, so that is where Tab leads.
  function makeStops(names: string[]) {
    const { manager, group } = makeScene([]);
    const stops = names.map((name, i) => new Stop(context, name, 20 + i * 40, 20));
    for (const stop of stops) {
      stop.neighbours = stops;
      manager.associate(stop, stop);
      group.addChild(stop);
    }
    manager.setKeyboardHandler(new KeyboardHandler(manager));
    manager.setFocus(stops[0]);
    return { manager, group, stops };
  }

  const getRings = (stops: Stop[]) => stops.filter(({ hasRing }) => hasRing).map((stop) => stop.getId());

  // Without a tabIndex the container couldn't take the focus, and the button gives the Tab that
  // leaves the drawing a place to go.
  beforeEach(() => {
    context.getContainer().tabIndex = 0;
    document.body.append(Object.assign(document.createElement('button'), { textContent: 'after' }));
  });

  afterEach(() => vi.useRealTimers());

  it('comes in by Tab, walks by the arrow keys, selects on its way and leaves by Tab', async () => {
    const { stops } = makeStops(['a', 'b', 'c']);
    await userEvent.keyboard('{Tab}');
    expect(getRings(stops)).toEqual(['a']);
    expect(getTip()).toBeNull();
    await userEvent.keyboard('{ArrowRight}');
    // With Control held, the arrow moves to c without selecting it, and the space adds it to b.
    await userEvent.keyboard('{Control>}{ArrowRight} {/Control}');
    expect(getRings(stops)).toEqual(['c']);
    expect(stops[1].getElem().getAttribute('aria-label')).toBe('Label of b, selected');
    expect(heard).toEqual([
      ['selection', { selection: ['b'] }],
      ['selection', { selection: ['b', 'c'] }],
    ]);
    await userEvent.keyboard('{Tab}');
    expect(getRings(stops)).toEqual([]);
    expect(document.activeElement?.textContent).toBe('after');
  });

  it('shows where it is, however long the Tab that leads in is held', async () => {
    // Only setTimeout is faked. The key stays down while 1000 ms pass, so a timeout of up to that
    // length has run out before the release.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    const { stops } = makeStops(['a', 'b']);
    await userEvent.keyboard('{Tab>}');
    vi.advanceTimersByTime(1000);
    await userEvent.keyboard('{/Tab}');
    expect(getRings(stops)).toEqual(['a']);
  });

  it('comes back by Shift and Tab at the end, whichever of them is let go first', async () => {
    const [outer, legend] = [makeStops(['a']), makeStops(['b'])];
    // The legend comes after the outer component, so entering backwards has to end in b. The
    // button takes the focus again in each round, to come in afresh with the other order of
    // releases.
    outer.manager.addComponentKeyboardHandlerAt(legend.manager, 1);
    for (const releases of ['{/Tab}{/Shift}', '{/Shift}{/Tab}']) {
      document.querySelector('button')?.focus();
      await userEvent.keyboard(`{Shift>}{Tab>}${releases}`);
      expect(getRings([...outer.stops, ...legend.stops])).toEqual(['b']);
    }
  });

  it('does nothing by a key that went down elsewhere, but to show where the user is', () => {
    const { stops } = makeStops(['a', 'b']);
    const container = context.getContainer();
    container.focus();
    // A keyup without its keydown may bring up the ring on a, but must not walk on to b.
    container.dispatchEvent(new KeyboardEvent('keyup', { keyCode: KeyEvent.RIGHT_ARROW }));
    expect(getRings(stops)).toEqual(['a']);
    expect(heard).toEqual([]);
  });

  it('follows a click, but shows no ring there until a key goes on', async () => {
    const { manager, stops } = makeStops(['a', 'b', 'c']);
    await userEvent.click(stops[0].getElem());
    expect(manager.getFocus()).toBe(stops[0]);
    expect(getRings(stops)).toEqual([]);
    await userEvent.keyboard('{ArrowRight}');
    expect(getRings(stops)).toEqual(['b']);
  });

  it.each(['{F2}', '{Escape}'])(
    'works with the controls inside an object until %s, and leaves the drawing alone meanwhile',
    async (wayOut) => {
      const { manager, stops, group } = makeStops(['a', 'b']);
      const root = context.getContainer();
      manager.setActionableMode(new ActionableMode({ root, focusItem: () => root.focus(), leave() {} }));
      for (const stop of stops) {
        const place = new Group(context);
        // Markers can't hold elements.
        stop.getTargetElem = () => place.getElem();
        manager.associate(place, stop);
        group.addChild(place);
        const holder = document.createElementNS('http://www.w3.org/2000/svg', 'foreignObject');
        holder.setAttribute('width', '200');
        holder.setAttribute('height', '50');
        holder.append(
          ...['first', 'last'].map((id) => Object.assign(document.createElement('input'), { id })),
        );
        place.getElem().append(holder);
      }
      const [first, last] = stops[1].getTargetElem().querySelectorAll('input');
      const closed = vi.fn();
      // Hears the keys that get past the drawing, as a dialog around it might.
      document.addEventListener('keydown', ({ key, defaultPrevented }) => closed(key, defaultPrevented));
      await userEvent.keyboard('{Tab}{ArrowRight}{F2}');
      expect(document.activeElement).toBe(first);
      heard = [];
      // Types a minus and a space, steps back over the space and puts in 0, so the 0 ends up
      // between them. Space and arrow thus serve the input and neither select nor walk in the
      // drawing.
      await userEvent.keyboard('- {ArrowLeft}0{Tab}');
      expect(first.value).toBe('-0 ');
      expect(document.activeElement).toBe(last);
      await userEvent.keyboard('{Tab}');
      expect(document.activeElement).toBe(first);
      expect(heard).toEqual([]);
      closed.mockClear();
      // The replaced text holds the key down, and the one further below lets it go. Its keydown
      // must not get out to the document, and the release must not lead back into the controls.
      await userEvent.keyboard(wayOut.replace('}', '>}'));
      // However long the key is held.
      await new Promise((resolve) => setTimeout(resolve, 250));
      await userEvent.keyboard(wayOut.replace('{', '{/'));
      expect(closed).not.toHaveBeenCalled();
      expect(document.activeElement).toBe(context.getContainer());
      expect(getRings(stops)).toEqual(['b']);
      // After leaving, the inputs are no stops of Tab any more, so a single one passes them all.
      await userEvent.keyboard('{Tab}');
      expect(document.activeElement?.textContent).toBe('after');
    },
  );

  it('may belong to a phone, which doesn’t tell before the first key', async () => {
    vi.spyOn(Agent, 'isTouchDevice').mockReturnValue(true);
    const { stops } = makeStops(['a', 'b']);
    await userEvent.keyboard('{Tab}{ArrowRight}');
    expect(getRings(stops)).toEqual(['b']);
  });

  it('goes through the components inside in their order', async () => {
    const outer = makeStops(['a', 'b']);
    const crumbs = makeStops(['c']);
    // Index 0 puts the crumbs before the stops of the outer component itself, so Tab meets c first
    // and a second.
    outer.manager.addComponentKeyboardHandlerAt(crumbs.manager, 0);
    const stops = [...outer.stops, ...crumbs.stops];
    await userEvent.keyboard('{Tab}');
    expect(getRings(stops)).toEqual(['c']);
    await userEvent.keyboard('{Tab}');
    expect(getRings(stops)).toEqual(['a']);
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    expect(getRings(stops)).toEqual(['c']);
    // Taken away while it has the focus; the keys must then go to the outer component, whose own
    // focus is still on a, so the arrow reaches b.
    outer.manager.removeComponentKeyboardHandler(crumbs.manager);
    await userEvent.keyboard('{ArrowRight}');
    expect(getRings(stops)).toContain('b');
  });
});
