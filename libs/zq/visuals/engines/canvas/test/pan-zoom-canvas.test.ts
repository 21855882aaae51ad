/*
 * Checks the canvas and its component by what programs and users do to them, and reads back the
 * view and the events. The tests of the canvas start from make, which puts a new canvas on a stage
 * and logs its zoom and pan events. Gestures come from helpers for mouse, fingers and keys, and a
 * view is compared as zoom, horizontal pan and vertical pan. Plan is a bare component that shows
 * what the base class does over several renders.
 */
import { describe, expect, it, test, vi } from 'vitest';
import {
  Animator,
  BaseComponentDefaults,
  type Context,
  EventManager,
  type FiredEvent,
  Rect,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { stopTime } from '../../../../test/page';
import { drag, makeContext, makeFingers, press } from '../../test/hands';
import { PanZoomCanvas, PanZoomCanvasKeyboardHandler, PanZoomComponent } from '../zqlumo-panzoomcanvas';

interface Heard extends FiredEvent {
  subtype?: string;
  complete?: boolean;
  panAndZoom?: boolean;
}

/** 400 by 300 pixels, with content of the same size that can be enlarged four times. */
function make() {
  const context = makeContext();
  const ownerEvents: string[] = [];
  const owner = { dispatchEvent: ({ type }: FiredEvent) => ownerEvents.push(type) };
  const canvas = new PanZoomCanvas(context, 400, 300, owner);
  const content = new Rect(context, 0, 0, 400, 300);
  content.setSolidFill('red');
  canvas.getContentPane().addChild(content);
  canvas.setMaxZoom(4);
  context.getStage().addChild(canvas);
  const events: Heard[] = [];
  for (const type of ['zoom', 'pan']) canvas.addEvtListener(type, (event) => events.push(event));
  const getView = () => [canvas.getZoom(), canvas.getPanX(), canvas.getPanY()];
  // Empties the log too, so that each call tells only what came after the one before.
  const takeSubtypes = () => events.splice(0).map(({ subtype }) => subtype);
  return { context, canvas, events, ownerEvents, getView, takeSubtypes };
}

// The expected values fit 40 pixels less than the size, by the smaller ratio: (500 − 40) / 400 =
// 1.15 and (800 − 40) / 1000 = 0.76. A greatest zoom of 1 cuts the first to 1, and empty bounds
// give 1 although 4 is allowed.
test.each([
  { size: [500, 500], bounds: [400, 200], maxZoom: 1, fit: 1 },
  { size: [500, 500], bounds: [400, 200], maxZoom: 2, fit: 1.15 },
  { size: [800, 600], bounds: [1000, 500], maxZoom: 1, fit: 0.76 },
  { size: [800, 600], bounds: [0, 0], maxZoom: 4, fit: 1 },
])('$bounds fit $size at $fit', ({ size, bounds, maxZoom, fit }) => {
  const { canvas } = make();
  canvas.setSize(size[0], size[1], true);
  canvas.setMaxZoom(maxZoom);
  expect(canvas.calcZoomToFitScale(new Rectangle(0, 0, bounds[0], bounds[1]))).toBeCloseTo(fit);
  expect(canvas.getBackgroundPane().getWidth()).toBe(400);
});

test('a limit of 0 holds the place of content, but not its zoom', () => {
  const { canvas } = make();
  expect([canvas.ConstrainZoom(-1), canvas.ConstrainZoom(9)]).toEqual([0.1, 4]);
  canvas.setMinZoom(0);
  // With 0 as the limit, 0.01 passes and only a negative zoom is raised to 0.
  expect([canvas.ConstrainZoom(-1), canvas.ConstrainZoom(0.01)]).toEqual([0, 0.01]);
  canvas.setMinPanX(0);
  expect([canvas.ConstrainPanX(-50), canvas.ConstrainPanY(-50)]).toEqual([0, -50]);
  // Elastic limits give way in part: −50 ends somewhere between −50 and the limit of 0.
  canvas._bElasticConstraints = true;
  expect(canvas.ConstrainPanX(-50)).toBeGreaterThan(-50);
  expect(canvas.ConstrainPanX(-50)).toBeLessThan(0);
});

describe('zooming', () => {
  it('keeps what is at the centre, and asks for the limits first', () => {
    const { canvas, events, getView, takeSubtypes } = make();
    // Sets the limit at the moment the canvas asks. Zooming to 2 around 100, 100 leads to 100 −
    // 100 × 2 = −100 on both axes, and the new limit then cuts the horizontal pan to −150.
    const limit = (event: Heard) => {
      if (event.subtype === 'adjustPanConstraints') canvas.setMaxPanX(-150);
    };
    canvas.addEvtListener('zoom', limit);
    canvas.zoomTo(2, 100, 100);
    expect(getView()).toEqual([2, -150, -100]);
    expect(events.at(-1)).toMatchObject({ newZoom: 2, oldZoom: 1, pos: { x: -150, y: -100 } });
    expect(takeSubtypes()).toEqual(['adjustPanConstraints', 'zoomed']);
  });

  it('fits, and tells so at the end of the animation', () => {
    const { context, canvas, getView, takeSubtypes } = make();
    const animator = new Animator(context, 1);
    // Both axes lead to a zoom of 4: (400 − 40) / 90 and (300 − 40) / 65. The middle of the
    // rectangle, at 145 and 132.5, goes to the middle of the canvas.
    canvas.zoomToFit(animator, new Rectangle(100, 100, 90, 65));
    expect(takeSubtypes()).toEqual(['adjustPanConstraints', 'zooming']);
    expect(getView()).toEqual([1, 0, 0]);
    animator.play(true);
    animator.stop(true);
    expect(getView()).toEqual([4, 200 - 145 * 4, 150 - 132.5 * 4]);
    expect(takeSubtypes()).toEqual(['zoomed', 'zoomToFitEnd']);
  });

  it('centres also what may not be moved, and leaves that so', () => {
    const { canvas, getView } = make();
    canvas.setPanningEnabled(false);
    canvas.setPanDir('x');
    canvas.panBy(10, 10);
    expect(getView()).toEqual([1, 0, 0]);
    // Content of 100 by 100 leaves 300 and 200 pixels free, and half of each becomes the pan. The
    // vertical pan changes too, in spite of the direction x.
    canvas.center(null, new Rectangle(0, 0, 100, 100));
    expect(getView()).toEqual([1, 150, 100]);
    expect([canvas.isPanningEnabled(), canvas.getPanDir()]).toEqual([false, 'x']);
  });
});

describe('the user', () => {
  it('moves the content with the mouse, and comes back from beyond its limits with it', () => {
    const { context, canvas, events, getView } = make();
    canvas.setMinPanX(-20);
    // At 170 the pan would be −30, beyond the limit of −20. The way back still counts from the
    // press, so it ends at 190 − 200 = −10 and not at 0.
    drag(context, [200, 100], [170, 100], [190, 110]);
    expect(getView()).toEqual([1, -10, 10]);
    expect(events.map(({ complete }) => complete)).toEqual([false, false, true]);
  });

  it('throws the content, and catches it again', async () => {
    const { context, canvas, ownerEvents } = make();
    const fingers = makeFingers(context);
    let time = performance.now();
    const clock = vi.spyOn(performance, 'now').mockImplementation(() => time);
    fingers.press([300, 100]);
    for (const x of [280, 260, 240]) {
      time += 10;
      fingers.move([x, 100]);
    }
    fingers.lift();
    // Each poll also moves the clock on. The finger left the content at −60, so anything below −70
    // is the work of the throw alone.
    const getLaterPan = () => {
      time += 10;
      return canvas.getPanX();
    };
    await expect.poll(getLaterPan).toBeLessThan(-70);
    expect(ownerEvents).toEqual([]);
    fingers.press([200, 100]);
    clock.mockRestore();
    const caught = canvas.getPanX();
    expect(ownerEvents).toEqual(['ready']);
    fingers.lift();
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(canvas.getPanX()).toBe(caught);
  });

  it('zooms with two fingers, and goes on with the one that is left', () => {
    const { context, events, getView } = make();
    const fingers = makeFingers(context);
    fingers.press([150, 100], [250, 100]);
    fingers.move([100, 100], [300, 100]);
    // The fingers are now twice as far apart, and their middle has gone from 200, 100 to 220, 110.
    // The content that was between them is there again: 200 × 2 − 180 = 220.
    fingers.move([120, 110], [320, 110]);
    expect(getView()).toEqual([2, -180, -90]);
    // One finger stays down at 120, and its way to 130 adds the same 10 to the pan.
    fingers.lift();
    fingers.move([130, 110]);
    expect(getView()).toEqual([2, -170, -90]);
    fingers.lift();
    expect(events.at(-1)).toMatchObject({ subtype: 'zoomed', newZoom: 2, oldZoom: 1, panAndZoom: false });
  });

  it('zooms by the wheel, and scrolls the page by a turn that begins where nothing is left to zoom', () => {
    stopTime();
    const { canvas } = make();
    canvas.setMinZoom(1);
    const isTaken = (deltaY: number, init?: WheelEventInit) => {
      const amount = { deltaY, wheelDeltaY: -deltaY };
      const turn = new WheelEvent('wheel', { ...amount, bubbles: true, cancelable: true, ...init });
      return !canvas.getElem().dispatchEvent(turn);
    };
    // The zoom is already at its lowest, so turning outwards is left to the page. With Control it
    // is taken all the same, since browsers would zoom the page by it.
    expect([isTaken(100), isTaken(100, { ctrlKey: true })]).toEqual([false, true]);
    vi.advanceTimersByTime(1000);
    // The browser scrolls the page already.
    isTaken(-100, { cancelable: false });
    expect(canvas.getZoom()).toBe(1);
    expect([isTaken(-100), canvas.getZoom() > 1]).toEqual([true, true]);
    // In again, with the rest of the turn.
    expect([isTaken(100), isTaken(100), isTaken(100)]).toEqual([true, true, true]);
    expect(canvas.getZoom()).toBeCloseTo(1);
    // After this pause a new turn begins, and it finds nothing left to zoom.
    vi.advanceTimersByTime(1000);
    expect(isTaken(100)).toBe(false);
  });

  it('can still scroll the page where the content does not move that way', () => {
    const { context, canvas, getView } = make();
    const prevented: boolean[] = [];
    context
      .getContainer()
      .addEventListener('touchmove', ({ defaultPrevented }) => prevented.push(defaultPrevented));
    const fingers = makeFingers(context);
    const swipe = (...places: [number, number][]) => {
      fingers.press([150, 100]);
      for (const place of places) fingers.move(place);
      fingers.lift();
      return prevented.splice(0);
    };
    canvas.setMinPanY(0);
    canvas.setMaxPanY(0);
    // The first move decides for the whole swipe. With 2 pixels sideways and 20 up it belongs to
    // the page, even though the finger then goes far to the side.
    expect(swipe([152, 80], [100, 80])).toEqual([false, false]);
    expect(getView()).toEqual([1, 0, 0]);
    expect(swipe([150, 100], [130, 98], [130, 60])).toEqual([true, true, true]);
    expect(getView()).toEqual([1, -20, 0]);
    // Browsers would leave the page for a swipe beyond the end.
    canvas.setMinPanX(-20);
    expect(swipe([130, 98])).toEqual([true]);
    canvas.setMaxPanX(-20);
    expect(swipe([130, 98])).toEqual([false]);
    canvas.setPanningEnabled(false);
    expect(swipe([130, 98])).toEqual([false]);
  });
});

class Plan extends PanZoomComponent {
  readonly heard: string[] = [];

  constructor(context: Context) {
    super(context);
    this.Defaults = new BaseComponentDefaults({}, context);
    this.EventManager = new EventManager(context, this.processEvent, this, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new PanZoomCanvasKeyboardHandler(this, this.EventManager));
    context.getStage().addChild(this);
  }

  override HandleZoomEvent({ subtype }: Heard): void {
    this.heard.push(subtype ?? '');
  }
}

describe('a component', () => {
  it('gets a new canvas with each render, and keeps it when only the size changes', () => {
    const plan = new Plan(makeContext());
    // There is no canvas yet, so the component has to remember this and pass it on to the one it
    // makes.
    plan.SetPanningEnabled(false);
    plan.render({}, 400, 300);
    const canvas = plan.getPanZoomCanvas()!;
    expect(canvas.isPanningEnabled()).toBe(false);
    plan.render(null, 200, 100);
    expect([plan.IsResize(), plan.getPanZoomCanvas(), canvas.getSize().width]).toEqual([true, canvas, 200]);
    plan.render({}, 400, 300);
    expect(plan.getPanZoomCanvas()).not.toBe(canvas);
    expect(plan.contains(canvas)).toBe(true);
    plan.getPanZoomCanvas()?.zoomTo(0.5);
    expect(plan.heard).toEqual(['adjustPanConstraints', 'zoomed']);
  });

  // Zooming out to 0.95 keeps the middle of the canvas in place: 200 − 200 × 0.95 = 10 and 150 −
  // 150 × 0.95 = 7.5. Shift makes the step of 15 go sideways.
  test.each([
    ['Page Up', 33, {}, [1, 0, 15]],
    ['Shift and Page Down', 34, { shiftKey: true }, [1, -15, 0]],
    ['−', 109, {}, [0.95, 10, 7.5]],
    ['Control and −, which is for the page', 109, { ctrlKey: true }, [1, 0, 0]],
  ])('obeys %s', (_, keyCode, init, view) => {
    const context = makeContext();
    const plan = new Plan(context);
    plan.render({}, 400, 300);
    press(context, keyCode, init);
    const canvas = plan.getPanZoomCanvas()!;
    expect(
      [canvas.getZoom(), canvas.getPanX(), canvas.getPanY()].map((n) => Math.round(n * 100) / 100),
    ).toEqual(view);
  });
});
