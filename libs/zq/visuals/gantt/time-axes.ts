import type { PlainRecord } from 'zqs/zqcore-base';
import { type Scale, TimeAxis, type TimeConverter } from 'zqs/zqtimeaxis-toolkit';
import type { Gantt } from './gantt';
import { getStyleClass } from './style-classes';
import { LumoGanttStyleUtils } from './style-sizes';

const NAMES = ['majorAxis', 'minorAxis'] as const;

type AxisName = (typeof NAMES)[number];

/** Calculated lengths are never quite those that labels fit into. */
const TOLERANCE = 1.001;

function getName(scale?: Scale | null): string | null {
  return typeof scale === 'object' ? (scale?.name ?? null) : (scale ?? null);
}

/** The two axes of a chart: one for the larger units of time, which may be absent, and one for the smaller ones. */
export class GanttTimeAxes {
  majorAxis: TimeAxis | null = null;
  minorAxis: TimeAxis | null = null;

  constructor(private readonly gantt: Gantt) {}

  /** Reads the options. Nothing is drawn before it is known what is in view. */
  prepare(): void {
    const { gantt } = this;
    for (const name of NAMES) {
      const options = gantt.getOptions()[name];
      if (!options?.scale) {
        this[name]?.removeFromParent();
        this[name]?.destroy();
        this[name] = null;
        continue;
      }
      this[name] ??= new TimeAxis(gantt.getCtx());
      const range = { start: gantt._start, end: gantt._end, _resources: gantt._resources };
      const view = { _viewStartTime: gantt._start, _viewEndTime: gantt._start };
      this[name].render(
        { ...(options as PlainRecord), ...range, ...view },
        gantt._canvasLength,
        this.#getHeight(name),
      );
    }
  }

  areValid(): boolean {
    return this.majorAxis?.hasValidOptions() !== false && this.minorAxis?.hasValidOptions() === true;
  }

  isZoomable(): boolean {
    return this.minorAxis?.isZoomable() === true;
  }

  /** By the name that events tell. */
  getScaleName(name: AxisName): string | null {
    return getName(this[name]?.getScale());
  }

  /** Of both together, in pixels. */
  getHeight(): number {
    return this.#getHeight('majorAxis') + this.#getHeight('minorAxis');
  }

  /** Pixels of the whole range at which the labels of the smaller units fit. */
  getFittingLength(): number {
    const scale = this.minorAxis?.getScale();
    return scale ? (this.minorAxis?.getFittingLength(scale) ?? 0) * TOLERANCE : 0;
  }

  /**
   * Chooses units whose labels fit.
   * @param length of the content, in pixels
   * @param isZoomed whether people want to see more or less detail; otherwise, units that fit stay
   */
  chooseScales(length: number, isZoomed: boolean): void {
    const { majorAxis, minorAxis } = this;
    if (!minorAxis?.isZoomable() || (!isZoomed && this.getFittingLength() <= length * TOLERANCE ** 2)) return;
    const minorScale = minorAxis.findScale(length);
    if (minorScale) minorAxis.setTimeScale(minorScale);
    if (!majorAxis?.isZoomable()) return;
    const order = majorAxis.getZoomOrder();
    const isSame = (scale: Scale) => getName(scale) === getName(minorScale);
    const longer = order.slice(order.findIndex(isSame) + 1);
    const fits = (scale: Scale) => majorAxis.getFittingLength(scale) <= length * TOLERANCE;
    const majorScale = longer.find(fits) ?? order.at(-1);
    if (majorScale) majorAxis.setTimeScale(majorScale);
  }

  /** @param isThrottled whether only the view has moved */
  render(isThrottled: boolean): void {
    const { gantt } = this;
    const canvas = gantt.getTimeZoomCanvas();
    const isTop = gantt.getAxisPosition() === 'top';
    const view = {
      _viewStartTime: gantt.getViewportStartTime(),
      _viewEndTime: gantt.getViewportEndTime(),
      _referenceObjects: {
        referenceObjects: gantt.getOptions().referenceObjects as readonly PlainRecord[],
        defaultStyleClass: getStyleClass('referenceObjectLine'),
        defaultStroke: null,
      },
      _throttle: isThrottled,
    };
    let y = isTop ? 0 : gantt.getDatabodyHeight();
    // The larger units stand on the outside.
    for (const name of isTop ? NAMES : NAMES.toReversed()) {
      const axis = this[name];
      if (!axis) continue;
      if (!canvas?.contains(axis)) canvas?.addChild(axis);
      axis.render(view, gantt.getContentLength(), this.#getHeight(name));
      axis.setTranslateY(y);
      y += this.#getHeight(name);
    }
  }

  remove(): void {
    for (const name of NAMES) this[name]?.removeFromParent();
  }

  /** @param converter of the application */
  formatTime(time: number, converter?: unknown): string {
    return this.minorAxis?.formatDate(new Date(time), converter as TimeConverter, 'general') ?? '';
  }

  #getHeight(name: AxisName): number {
    return this[name] ? LumoGanttStyleUtils.getTimeAxisHeight(this.gantt.getOptions(), name) : 0;
  }
}
