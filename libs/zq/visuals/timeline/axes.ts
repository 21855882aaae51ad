import type { Container, Context } from 'zqs/zqlumo-toolkit';
import { type Interval, TimeAxis, type TimeAxisOptions } from 'zqs/zqtimeaxis-toolkit';
import type { TimelineAxisOptions, TimelineOptions } from './timeline-options';

function makeOptions(options: TimelineOptions, axis: TimelineAxisOptions = {}): TimeAxisOptions {
  const { start, end, orientation, _resources, _cts, _cfs } = options;
  return { ...axis, start, end, orientation, _resources, _cts, _cfs } as TimeAxisOptions;
}

/** The axis of the short intervals, and beside it that of the long ones, if there is to be one. */
export class TimelineAxes {
  readonly minor: TimeAxis;
  readonly #major: TimeAxis;
  #hasMajor = false;
  #isPaged = false;

  constructor(context: Context) {
    this.minor = new TimeAxis(context);
    this.#major = new TimeAxis(context);
  }

  prepare(options: TimelineOptions): void {
    this.minor.prepare(makeOptions(options, options.minorAxis));
    this.#hasMajor = Boolean(options.majorAxis?.scale);
    this.#isPaged = options.viewportNavigationMode === 'discrete';
    if (this.#hasMajor) this.#major.prepare(makeOptions(options, options.majorAxis));
    else this.#major.removeFromParent();
  }

  get major(): TimeAxis | null {
    return this.#hasMajor ? this.#major : null;
  }

  /** Of each of them, across time. */
  getSize(): number {
    return Math.max(this.minor.getPreferredSize(), this.major?.getPreferredSize() ?? 0);
  }

  getVisibleSize(): number {
    return this.getSize() * (this.#hasMajor ? 2 : 1);
  }

  /** @param across where they begin @param length of all of the time, in pixels @param view what people see of it */
  render(canvas: Container, across: number, length: number, view: Interval): void {
    const size = this.getSize();
    const isVertical = this.minor.isVertical();
    // What they have drawn, they forget by themselves when it is wrong. Beside a page, people see more than the view.
    const options = { _viewStartTime: view.start, _viewEndTime: view.end, _throttle: !this.#isPaged };
    const axes = this.major ? [this.major, this.minor] : [this.minor];
    for (const [i, axis] of axes.entries()) {
      if (!axis.getParent()) canvas.addChild(axis);
      const place = across + i * size;
      if (isVertical) axis.setTranslate(place, 0);
      else axis.setTranslate(0, place);
      axis.render(options, isVertical ? size : length, isVertical ? length : size);
    }
  }

  /** For the overview, which shows the longest intervals. */
  static getOverviewOptions(options: TimelineOptions): TimeAxisOptions {
    const { majorAxis, minorAxis } = options;
    const axis = majorAxis?.scale ? majorAxis : minorAxis;
    return makeOptions(options, { ...axis, scale: axis?.zoomOrder?.[0] ?? axis?.scale });
  }
}
