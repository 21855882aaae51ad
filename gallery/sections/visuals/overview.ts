/*
 * Draws one made-up day of press load in two ways: as a curve over a movable time window, and as a
 * bare vertical scale. Times are milliseconds from the start of the day, not dates. In the first
 * drawing the window reports its new range to a callback, which throws the old curve away and
 * builds one for that range; the small curve under the window comes from the same helper, called
 * with the whole day.
 */
import { type GivenOverviewOptions, Overview, type OverviewEvent } from 'zqs/zqlumo-overview';
import { type Context, type FiredEvent, Polyline } from 'zqs/zqlumo-toolkit';
import '../../drawing';
import type { Draw } from '../../drawing';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const ACCENT = '#0a6aa1';
const GAP = 12;

/** The load of a press, every ten minutes of a day, from 0 to 1. */
const LOAD = Array.from({ length: 145 }, (_, i) => {
  // Sample 36 is hour 6. A break covers the samples less than 0.4 hours from a shift change, here
  // 34 to 38; outside breaks the two sines keep the load between 0.18 and 0.92.
  const hour = i / 6;
  const isBreak = [6, 14, 22].some((shift) => Math.abs(hour - shift) < 0.4);
  return isBreak ? 0.05 : 0.55 + 0.25 * Math.sin(hour / 1.7) + 0.12 * Math.sin(i * 1.9);
});

/**
 * Maps the range from–to onto the width, so `to` must be greater than `from`.
 */
function makeCurve(context: Context, from: number, to: number, width: number, height: number): Polyline {
  const isRtl = context.getReadingDirection() === 'rtl';
  const points = LOAD.flatMap((load, i) => {
    const x = (((i / (LOAD.length - 1)) * DAY - from) / (to - from)) * width;
    // Points up to one width outside are kept, so that the line runs on past both edges. For 6 to
    // 12 o'clock, that keeps 0 to 18 o'clock.
    return x < -width || x > 2 * width ? [] : [isRtl ? width - x : x, height - load * height];
  });
  const curve = new Polyline(context, points);
  curve.setSolidStroke(ACCENT, 1, 2);
  curve.setMouseEnabled(false);
  return curve;
}

/** Shows the whole day below the window. */
class LoadOverview extends Overview {
  override isLeftAndRightFilterRendered(): boolean {
    return true;
  }

  override renderData(width: number, height: number): void {
    const curve = makeCurve(this.context, 0, DAY, width, height - this.getTimeAxisHeight() - 8);
    curve.setTranslateY(4);
    this.addChild(curve);
  }
}

const DAY_OPTIONS: GivenOverviewOptions = {
  xMin: 0,
  xMax: DAY,
  minimumWindowSize: HOUR,
  ticks: [
    { time: 0, label: 'Night' },
    { time: 6 * HOUR, label: 'Early shift' },
    { time: 14 * HOUR, label: 'Late shift' },
    { time: 22 * HOUR, label: 'Night shift' },
  ],
  timeAxisInfo: { height: 20 },
  referenceObjects: [16.5 * HOUR],
  filledTimeRanges: [{ rs: 9 * HOUR, re: 10.5 * HOUR, c: '#c8590f' }],
};

export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Drag the window or its edges, click beside it; arrows, Page keys, + and − do the same</figcaption>
    <div class="gallery-drawing" tabindex="0" role="application" data-bind="drawing: drawDay"></div>
  </figure>
  <figure>
    <figcaption>From top to bottom</figcaption>
    <div class="gallery-drawing" tabindex="0" role="application" data-bind="drawing: drawColumn"></div>
  </figure>
</div>`;

export default class OverviewSection {
  readonly drawDay: Draw = (context, width, height) => {
    const [mainHeight, overviewHeight] = [height - 76, 64];
    let curve: Polyline | null = null;
    const show = (from: number, to: number) => {
      // Each curve fits one range, so the previous one has to leave the stage before the next is
      // added.
      curve?.removeFromParent();
      curve?.destroy();
      curve = makeCurve(context, from, to, width, mainHeight - GAP);
      curve.setTranslateY(GAP / 2);
      // Index 0 puts the curve beneath the overview, whatever was added first.
      context.getStage().addChildAt(curve, 0);
    };
    const follow = ({ newX1, newX2 }: OverviewEvent) => {
      if (newX1 != null && newX2 != null) show(newX1, newX2);
    };
    const overview = new LoadOverview(context, follow as (event: FiredEvent) => void);
    overview.setTranslate(GAP, mainHeight);
    context.getStage().addChild(overview);
    const [x1, x2] = [6 * HOUR, 12 * HOUR];
    overview.render({ ...DAY_OPTIONS, x1, x2 }, width - 2 * GAP, overviewHeight);
    show(x1, x2);
  };

  readonly drawColumn: Draw = (context, width, height) => {
    const { ticks, referenceObjects, filledTimeRanges } = DAY_OPTIONS;
    const overview = new Overview(context, () => {});
    context.getStage().addChild(overview);
    // A vertical overview takes its range and window from the y values, and its axis is given a
    // width instead of a height.
    const range = { yMin: 0, yMax: DAY, y1: 6 * HOUR, y2: 14 * HOUR };
    const scale = { ticks, referenceObjects, filledTimeRanges, timeAxisInfo: { width: 40 } };
    overview.render({ ...range, ...scale, orientation: 'vertical' }, Math.min(width, 160), height);
  };
}
