import { Agent, Context, type PanZoomEvent } from 'zqs/zqlumo-toolkit';
import { isLiveScroll } from '../axes/behavior';
import type { Chart } from '../chart';
import { getActualMinMax, getAxisBoundsByDelta, getAxisStartEndGroup } from '../interaction/event-utils';
import { moveViewport, type ViewportBounds } from './viewport';

/** Where the user has moved a scrollbar, in linear values of its axis. */
export interface ScrollRange {
  start: number;
  end: number;
  /** Whether he has let go. */
  actionDone: boolean;
  source: unknown;
}

const STARTS = new Set(['panStart', 'pinchStart']);
const ENDS = new Set(['panEnd', 'pinchEnd', 'zoom']);

/** Gathers the steps of gestures, so that the chart moves once in a frame however many there are. */
export class ViewportSteps {
  #gesture: PanZoomEvent | null = null;
  #isGestureDone = false;
  #scroll: ScrollRange | null = null;
  #frame: number | null = null;

  constructor(private readonly chart: Chart) {}

  addGesture(event: PanZoomEvent): null {
    if (STARTS.has(event.subtype)) {
      this.#keepTouched();
      return null;
    }
    for (const name of ['dxMin', 'dxMax', 'dyMin', 'dyMax'] as const)
      event[name] += this.#gesture?.[name] ?? 0;
    this.#gesture = event;
    this.#isGestureDone ||= ENDS.has(event.subtype);
    this.#request(this.#isGestureDone);
    return null;
  }

  /** Only the last range counts. */
  addScroll(range: ScrollRange): null {
    this.#scroll = range;
    this.#request(range.actionDone);
    return null;
  }

  /** What was still to come belongs to a layout that is gone. */
  cancel(): void {
    if (this.#frame !== null) Context.cancelAnimationFrame(this.#frame);
    this.#frame = null;
    this.#gesture = null;
    this.#isGestureDone = false;
    this.#scroll = null;
  }

  /** Charts that don't follow gestures wait for their end. */
  #request(isDone: boolean): void {
    if (this.#frame !== null || !(isDone || isLiveScroll(this.chart))) return;
    this.#frame = Context.requestAnimationFrame(() => {
      this.#frame = null;
      this._animatePanZoomEvent();
      this._animateScrollbarEvent();
    });
  }

  _animatePanZoomEvent(): void {
    const [event, isDone] = [this.#gesture, this.#isGestureDone];
    if (!event) return;
    this.#gesture = null;
    this.#isGestureDone = false;
    const bounds = getAxisBoundsByDelta(this.chart, event.dxMin, event.dxMax, event.dyMin, event.dyMax);
    moveViewport(this.chart, bounds, isDone);
  }

  _animateScrollbarEvent(): void {
    const range = this.#scroll;
    if (!range) return;
    this.#scroll = null;
    moveViewport(this.chart, this.#getScrollBounds(range), range.actionDone);
  }

  #getScrollBounds({ start, end, source }: ScrollRange): ViewportBounds {
    const { xAxis, yAxis, yScrollbar } = this.chart;
    if (source === yScrollbar) {
      const { min, max } = getActualMinMax(yAxis!, start, end);
      return { yMin: min, yMax: max };
    }
    const { min, max, unchanged } = getActualMinMax(xAxis!, start, end);
    return { xMin: min, xMax: max, unchanged, ...getAxisStartEndGroup(xAxis!, start, end) };
  }

  /** The events of a finger end with the element that it came down on. */
  #keepTouched(): void {
    const { chart } = this;
    const plotArea = chart.getPlotArea();
    if (!Agent.isTouchDevice() || chart._panZoomTarget === plotArea) return;
    chart._panZoomTarget?.removeFromParent();
    chart._panZoomTarget?.destroy();
    chart._panZoomTarget = plotArea;
  }
}
