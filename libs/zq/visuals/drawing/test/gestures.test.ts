/*
 * Plays drags, wheel turns and pinches into the two gesture handlers and checks the events they
 * answer with. Both handlers remember a gesture between calls, so a start has to land inside an
 * accepted area before moves and the end mean anything; null says that nothing came of a call.
 * While a gesture runs, the pan handler keeps a child in the container, and the tests count
 * children to see that it is gone afterwards. That is why each test begins with a new container.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { Point } from '../geometry/point';
import { Rectangle } from '../geometry/rectangle';
import { MarqueeHandler } from '../input/marquee-handler';
import { PanZoomHandler } from '../input/pan-zoom-handler';
import type { PanZoomEvent } from '../input/view-events';
import { Container } from '../scene/container';
import { makeContext } from './make-context';

let container: Container;

beforeEach(() => {
  const context = makeContext();
  container = new Container(context);
  context.getStage().addChild(container);
});

/**
 * Steps are the change since the previous event, totals the change since the gesture began. A null
 * event passes through as null, so it fails the comparison rather than throwing.
 */
const getSteps = (event: PanZoomEvent | null) =>
  event && [event.subtype, event.dxMin, event.dxMax, event.dyMin, event.dyMax];
const getTotals = (event: PanZoomEvent | null) =>
  event && [event.dxMinTotal, event.dxMaxTotal, event.dyMinTotal, event.dyMaxTotal];

describe('a view', () => {
  const bounds = new Rectangle(0, 0, 100, 100);
  const make = () => new PanZoomHandler(container, bounds, bounds, 0.1);

  it('moves against the pointer that drags its content', () => {
    const handler = make();
    // x = 150 lies outside the bounds, so no drag begins, and the move that follows is ignored
    // although its point is inside.
    expect(handler.processDragStart(new Point(150, 10))).toBeNull();
    expect(handler.processDragMove(new Point(10, 10))).toBeNull();
    expect(getSteps(handler.processDragStart(new Point(10, 10)))).toEqual(['panStart', 0, 0, 0, 0]);
    // The pointer went 5 right and 2 down, so the visible range shifts by -5 and -2 and the
    // content stays under the pointer.
    expect(getSteps(handler.processDragMove(new Point(15, 12)))).toEqual(['panMove', -5, -5, -2, -2]);
    const second = handler.processDragMove(new Point(20, 12));
    expect(getSteps(second)).toEqual(['panMove', -5, -5, 0, 0]);
    expect(getTotals(second)).toEqual([-10, -10, -2, -2]);
    expect(container.getNumChildren()).toBe(1);
    expect(getTotals(handler.processDragEnd())).toEqual([-10, -10, -2, -2]);
    expect(container.getNumChildren()).toBe(0);
    handler.processDragStart(new Point(10, 10));
    // A press and release on the same spot is no pan and yields no end event.
    expect(handler.processDragEnd(new Point(10, 10))).toBeNull();
  });

  it('grows and shrinks around the pointer', () => {
    const [subtype, ...steps] = getSteps(make().processMouseWheel(new Point(25, 50), 1)) ?? [];
    expect(subtype).toBe('zoom');
    // A tenth of 100 is cut from each axis and split by where the pointer is: at x = 25 a quarter
    // comes off the left (2.5) and three quarters off the right (7.5). The pointer keeps its
    // place, as (25 - 2.5) / 90 is still 0.25.
    expect(steps).toEqual([2.5, -7.5, 5, -5]);
    expect(make().processMouseWheel(new Point(125, 50), 1)).toBeNull();
    // Without a point the centre is kept: doubling the zoom halves the range, 25 from each side.
    expect(getSteps(make().zoomBy(2))).toEqual(['zoom', 25, -25, 25, -25]);
  });

  it('follows two fingers along the axis on which they move apart', () => {
    const handler = make();
    handler.processPinchStart(new Point(40, 50), new Point(60, 50));
    // The fingers go from 20 to 40 apart, which halves the x range. They moved only sideways, so y
    // stays as it is.
    const move = handler.processPinchMove(new Point(30, 50), new Point(70, 50));
    expect(getSteps(move)).toEqual(['pinchMove', 25, -25, 0, 0]);
    const end = handler.processPinchEnd();
    expect(getSteps(end)).toEqual(['pinchEnd', 0, 0, 0, 0]);
    expect(getTotals(end)).toEqual([25, -25, 0, 0]);
    expect(handler.processPinchEnd()).toBeNull();
  });
});

describe('a marquee', () => {
  const plot = new Rectangle(20, 0, 100, 100);
  const below = new Rectangle(20, 100, 100, 20);
  const beside = new Rectangle(0, 0, 20, 100);
  const make = () => new MarqueeHandler(container, plot, plot, null, null, true, true, below, beside);

  // The place of the start picks the axes: the plot gives both, the strip below only x, the strip
  // beside only y, with null for the other axis. Dragging from 40 back to 30 still gives a
  // positive width, and the drag down to 300 is cut off at the plot's edge, so the height is 100 -
  // 30 = 70.
  it.each([
    { from: [40, 40], to: [30, 60], area: [30, 40, 10, 20] },
    { from: [40, 110], to: [70, 60], area: [40, null, 30, null] },
    { from: [10, 30], to: [70, 300], area: [null, 30, null, 70] },
  ])('from $from to $to covers $area', ({ from, to, area }) => {
    const handler = make();
    expect(handler.processDragStart(new Point(from[0], from[1]))?.subtype).toBe('start');
    handler.processDragMove(new Point(to[0], to[1]), true);
    // No point comes with the end, so the area rests on the last move.
    const end = handler.processDragEnd(null, true);
    expect(end && [end.x, end.y, end.w, end.h]).toEqual(area);
    expect(container.getNumChildren()).toBe(0);
  });

  it('is none until it is drawn', () => {
    const handler = make();
    expect(handler.processDragStart(new Point(300, 40))).toBeNull();
    handler.processDragStart(new Point(40, 40));
    // A start during a running marquee is refused, and an end without any move yields no event.
    expect(handler.processDragStart(new Point(50, 40))).toBeNull();
    expect(handler.processDragEnd()).toBeNull();
    handler.processDragStart(new Point(40, 40));
    expect(handler.cancelMarquee()).toBe(false);
    expect(handler.processDragMove(new Point(50, 50))).toBeNull();
    expect([handler.getCursor(new Point(10, 10)), handler.getCursor(new Point(300, 0))]).toEqual([
      'crosshair',
      'inherit',
    ]);
  });
});
