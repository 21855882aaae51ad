/*
 * Tests the time component through a small subclass with a fixed range and canvas, so that
 * expected times can be worked out by hand: with 1000 milliseconds over 400 pixels, one pixel is
 * 2.5 milliseconds. Gestures and keys go in as DOM events, while scrollbar, wheel and zoom calls
 * go to the view directly. Results are read in two ways: `getRange` gives the viewport as it is
 * now, and `reported` holds what the owner was told. Comparing them shows that a gesture moves the
 * view at once but reports it when it ends.
 */
import { describe, expect, it, test, vi } from 'vitest';
import {
  BaseComponentDefaults,
  type Context,
  EventFactory,
  type FiredEvent,
  LumoMouseEvent,
  MarqueeHandler,
  type ReadingDirection,
  Rect,
  Rectangle,
  SimpleScrollbar,
} from 'zqs/zqlumo-toolkit';
import { drag, makeContext, makeFingers, press } from '../../test/hands';
import {
  type PlacedMarqueeEvent,
  TimeComponent,
  TimeComponentEventManager,
  TimeComponentKeyboardHandler,
  type TimeOptions,
  type TimeWheelEvent,
} from '../zqlumo-timecomponent';

/**
 * Notes the marquee's events instead of handling them, as texts like "start 200". An event without
 * a position leaves "undefined" in the text.
 */
class Manager extends TimeComponentEventManager {
  readonly marquee: string[] = [];

  override ProcessMarqueeEvent({ subtype, position }: PlacedMarqueeEvent): void {
    this.marquee.push(`${subtype} ${position?.x}`);
  }
}

/** 400 pixels for 4000 milliseconds, of which 1000 to 2000 are in view. */
class View extends TimeComponent {
  readonly manager: Manager;
  /**
   * One rounded pair of start and end for each event that reached the callback.
   */
  readonly reported: number[][] = [];

  constructor(context: Context) {
    // The function uses `this` although it is handed to `super`. That works because it runs on
    // later events, when the fields exist.
    super(context, (event: FiredEvent) => {
      const { viewportStart, viewportEnd } = event as { viewportStart?: number; viewportEnd?: number };
      this.reported.push([viewportStart ?? Number.NaN, viewportEnd ?? Number.NaN].map(Math.round));
    });
    this.Defaults = new BaseComponentDefaults<TimeOptions>({}, context);
    this.manager = new Manager(this);
    this.manager.addListeners(this);
    this.manager.setKeyboardHandler(new TimeComponentKeyboardHandler(this.manager));
    this.EventManager = this.manager;
    // Fills the whole view, so that a pointer finds something of the view also where nothing
    // visible is drawn.
    const ground = new Rect(context, 0, 0, 400, 300);
    ground.setInvisibleFill();
    this.addChild(ground);
    context.getStage().addChild(this);
  }

  override Parse() {
    return { start: 0, end: 4000 };
  }

  /**
   * The canvas is 200 pixels high in a view of 300, which leaves a strip below it where a drag
   * must not pan.
   */
  override applyStyleValues(): void {
    this._canvasLength = 400;
    this._canvasSize = 200;
  }

  override hasValidOptions(): boolean {
    return true;
  }

  /**
   * Reads the viewport when the event is made, so the report holds the range after the change.
   */
  override createViewportChangeEvent(): FiredEvent {
    const [start, end] = [this.getViewportStartTime(), this.getViewportEndTime()];
    return EventFactory.newTimelineViewportChangeEvent(start, end, 'seconds');
  }
}

const OPTIONS: TimeOptions = { start: 0, end: 4000, viewportStart: 1000, viewportEnd: 2000 };

function make(options: TimeOptions = OPTIONS, direction: ReadingDirection = 'ltr') {
  const context = makeContext(direction);
  const view = new View(context);
  view.render(options, 400, 300);
  // The tests of the content's place read this canvas, so it is made right after the render.
  view.renderTimeZoomCanvas(view);
  // Rounded, since converting between pixels and times can leave fractions.
  const getRange = () => [view.getViewportStartTime(), view.getViewportEndTime()].map(Math.round);
  return { context, view, getRange };
}

describe('the viewport', () => {
  // An empty text in the last two columns means that the edge is dropped: null in the view and ''
  // in the options. An edge that leaves no room goes, so 4000 to 4000 keeps its end alone and 0 to
  // 0 its start. In the wrong order, both go.
  test.each([
    ['from the start to the end', 0, 4000, 0, 4000],
    ['in ISO texts', '1970-01-01T00:00:01.000Z', '1970-01-01T00:00:02.000Z', 1000, 2000],
    ['that begins at the end', 4000, 4000, '', 4000],
    ['that ends at the start', 0, 0, 0, ''],
    ['the wrong way round', 2000, 1000, '', ''],
    ['of nonsense', 'soon', null, '', ''],
  ])('%s', (_, viewportStart, viewportEnd, start, end) => {
    const { view } = make({ ...OPTIONS, viewportStart, viewportEnd });
    expect([view._viewStartTime, view._viewEndTime]).toEqual(
      [start, end].map((time) => (time === '' ? null : time)),
    );
    expect([view.Options.viewportStart === '', view.Options.viewportEnd === '']).toEqual([
      start === '',
      end === '',
    ]);
  });

  // A quarter of the range fills 400 pixels, so all of it takes 1600. From left to right, 1000
  // lies 400 pixels in, hence -400. From right to left, the view's left edge is time 2000, which
  // lies 800 pixels in, hence -800.
  it.each([
    ['ltr', -400],
    ['rtl', 400 - 1600 + 400],
  ] as const)('shows its part of the content (%s)', (direction, place) => {
    const { view } = make(OPTIONS, direction);
    expect([view.getContentLength(), view.getTimeZoomCanvas()?.getTranslateX()]).toEqual([1600, place]);
  });

  it('follows the scrollbar along time alone', () => {
    const { context, view, getRange } = make();
    // Both bars send the same event, and just the one set as `timeDirScrollbar` may move the time.
    const [along, across] = [new SimpleScrollbar(context), new SimpleScrollbar(context)];
    view.timeDirScrollbar = along;
    const event = EventFactory.newSimpleScrollbarEvent('move', 2000, 3000);
    view.processScrollbarEvent(event, across);
    expect(view.reported).toEqual([]);
    view.processScrollbarEvent(event, along);
    expect([getRange(), view.reported]).toEqual([[2000, 3000], [[2000, 3000]]]);
  });
});

describe('zooming', () => {
  it.each([
    ['ltr', [1250, 1750]],
    ['rtl', [1250, 1750]],
  ] as const)('by 2 shows half as much, and by 1/8 no more than there is (%s)', (direction, range) => {
    const { view, getRange } = make(OPTIONS, direction);
    // The middle, 1500, stays in place and the 1000 in view become 500, which gives 1250 to 1750
    // in either direction.
    view.zoomBy(2);
    expect([getRange(), view.reported]).toEqual([range, [range]]);
    // Sixteen times 500 would be 8000, more than the range holds, so the view stops at 0 to 4000.
    view.zoomBy(1 / 16);
    expect(getRange()).toEqual([0, 4000]);
  });

  it.each([
    ['ltr', 3, 1250, 1.06],
    ['rtl', -3, 1750, 0.94],
  ] as const)(
    'asks by the wheel for more or less around the pointer (%s)',
    (direction, lines, time, factor) => {
      const { context, view } = make(OPTIONS, direction);
      const { left, top } = context.getContainer().getBoundingClientRect();
      // The pointer is a quarter of the way across: 250 after the start, or 250 before the end
      // when read from the right. The event must be cancelable, or `defaultPrevented` below could
      // not become true.
      const init = { clientX: left + 100, clientY: top + 50, deltaY: -lines * 15, cancelable: true };
      const event = new LumoMouseEvent(new WheelEvent('wheel', init)) as TimeWheelEvent;
      event.wheelDelta = lines;
      // The view writes what it asks for onto the event itself. Three lines change the factor by
      // 0.06, up or down with their sign.
      view.HandleMouseWheel(event);
      expect([event.zoomCompLoc, event.zoomTime]).toEqual([100, time]);
      expect(event.zoomWheelDelta).toBeCloseTo(factor);
      expect(event.getNativeEvent().defaultPrevented).toBe(true);
    },
  );

  it('keeps what is between two fingers, and goes on with the one that is left', () => {
    const { context, view, getRange } = make();
    const fingers = makeFingers(context);
    fingers.press([100, 50], [300, 50]);
    // The fingers hold the times 1250 and 1750. Spread to the edges of the view, they make these
    // its start and end, and nothing is reported while they are down.
    fingers.move([0, 50], [400, 50]);
    expect([getRange(), view.reported]).toEqual([[1250, 1750], []]);
    fingers.lift();
    expect(view.reported).toEqual([[1250, 1750]]);
    // The finger that stays was at 0 and moves 80 pixels to the right. At 500 milliseconds for 400
    // pixels that is 100 back in time, from 1250 to 1150.
    fingers.move([80, 50]);
    expect(getRange()).toEqual([1150, 1650]);
    fingers.lift();
    expect(view.reported.length).toBe(2);
  });
});

describe('dragging', () => {
  it('moves the view, also past the left edge of the page, and then reports it', () => {
    const { context, view, getRange } = make();
    // The last place counts: 100 pixels to the left are 250 milliseconds onwards. The detour
    // through 0 gives no report of its own.
    drag(context, [200, 50], [0, 50], [100, 50]);
    expect([getRange(), view.reported]).toEqual([[1250, 2250], [[1250, 2250]]]);
    // Begins at y = 250, below the canvas, so the number of reports stays at one.
    drag(context, [200, 250], [100, 250]);
    expect(view.reported.length).toBe(1);
  });

  it('begins when the mouse has moved farther than in a click, and then follows each pixel', () => {
    const { context, getRange } = make();
    drag(context, [200, 50], [198, 51]);
    expect(getRange()).toEqual([1000, 2000]);
    // Ten pixels start the drag. Going back to 198 then leaves 2 pixels, or 5 milliseconds: the
    // distance that was needed to start is not taken off.
    drag(context, [200, 50], [190, 50], [198, 50]);
    expect(getRange()).toEqual([1005, 2005]);
  });

  it('leaves a finger to the page whose first step the view can’t follow', () => {
    const { context, getRange } = make();
    const fingers = makeFingers(context);
    // Tells whether the next move was kept from the page, read when it reaches the document. The
    // listener hears one move and is then gone.
    const isTaken = (...place: [number, number]) => {
      const heard = vi.fn((event: Event) => event.defaultPrevented);
      document.addEventListener('touchmove', heard, { once: true });
      fingers.move(place);
      return heard.mock.results[0].value;
    };
    fingers.press([200, 150]);
    // The first step goes mostly upwards, which a view that moves along time can't follow. The
    // finger then belongs to the page until it is lifted, even when it turns sideways.
    expect([isTaken(201, 100), isTaken(100, 100)]).toEqual([false, false]);
    fingers.lift();
    expect(getRange()).toEqual([1000, 2000]);
    fingers.press([200, 150]);
    // Here the first step is sideways, so the view also keeps the later one, which goes up.
    expect([isTaken(100, 149), isTaken(100, 100)]).toEqual([true, true]);
    fingers.lift();
    expect(getRange()).toEqual([1250, 2250]);
  });

  it.each([
    ['is for the view at an end of that, or browsers would leave the page', 1000, true],
    ['is for the page where all is in view', 4000, false],
  ])('sideways %s', (_, viewportEnd, isTaken) => {
    const { context } = make({ ...OPTIONS, viewportStart: 0, viewportEnd });
    const heard = vi.fn((event: Event) => event.defaultPrevented);
    document.addEventListener('touchmove', heard, { once: true });
    const fingers = makeFingers(context);
    fingers.press([200, 150]);
    // Moving right asks for times before 0. The viewport can't go there, but the gesture is still
    // taken as long as some of the range is out of view.
    fingers.move([250, 149]);
    fingers.lift();
    expect(heard).toHaveReturnedWith(isTaken);
  });

  function makeWithMarquee() {
    const made = make({ ...OPTIONS, dragMode: 'select', selectionMode: 'multiple' });
    const area = new Rectangle(0, 0, 400, 200);
    made.view.manager.setMarqueeSelectHandler(new MarqueeHandler(made.view, area, area, null, null));
    // Panning is on as well, so it is `dragMode` that decides for the marquee.
    made.view.SetPanningEnabled(true);
    return made;
  }

  it('draws a marquee where the options ask for one', () => {
    const { context, view, getRange } = makeWithMarquee();
    drag(context, [200, 50], [250, 90]);
    expect([getRange(), view.manager.marquee]).toEqual([
      [1000, 2000],
      ['start 200', 'move 250', 'end 250'],
    ]);
  });

  it('by a finger ends its marquee when a second one comes to zoom, and the last of them draws none', () => {
    const { context, view } = makeWithMarquee();
    const fingers = makeFingers(context);
    fingers.press([200, 50]);
    fingers.move([210, 50]);
    // The second finger ends the marquee without a position, hence "end undefined". Neither the
    // zoom nor the move of the finger that is left adds an entry after that.
    fingers.press([210, 50], [300, 50]);
    fingers.move([190, 50], [320, 50]);
    fingers.lift();
    fingers.move([180, 50]);
    fingers.lift();
    expect(view.manager.marquee).toEqual(['start 200', 'move 210', 'end undefined']);
  });

  it('shares one pane among all that is dragged', () => {
    const { view } = make();
    const count = view.getNumChildren();
    // Two gestures register, but one pane is added. It must outlast the first that leaves and go
    // with the second.
    view.registerAndConstructGlassPane();
    view.registerAndConstructGlassPane();
    view.installGlassPane();
    view.unregisterAndDestroyGlassPane();
    expect(view.getNumChildren()).toBe(count + 1);
    view.unregisterAndDestroyGlassPane();
    expect(view.getNumChildren()).toBe(count);
  });
});

// With shift, the paging keys move along time by 250, a quarter of what is in view. Plus shows
// 1000 / 1.5 = 667 around the middle, 1500, and does nothing while ctrl is held.
test.each([
  ['ltr', 34, { shiftKey: true }, [1250, 2250]],
  ['rtl', 33, { shiftKey: true }, [750, 1750]],
  ['ltr', 107, {}, [1167, 1833]],
  ['ltr', 107, { ctrlKey: true }, [1000, 2000]],
] as const)('a key moves and zooms (%s %i %o)', (direction, keyCode, init, range) => {
  const { context, getRange } = make(OPTIONS, direction);
  press(context, keyCode, init);
  expect(getRange()).toEqual(range);
});

// Names that begin with an underscore go, in the series and also in its items, which are cleaned
// as records of their own.
test('applications see nothing that is private to the toolkit', () => {
  const series = { id: 's', _index: 1, items: [{ id: 'a', _itemData: {} }] };
  expect(TimeComponent.sanitizeData(series, 'series')).toEqual({ id: 's', items: [{ id: 'a' }] });
});
