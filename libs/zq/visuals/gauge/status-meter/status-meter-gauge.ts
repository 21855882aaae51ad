import { clamp } from 'zqs/zqcore-base';
import {
  Agent,
  type ComponentCallback,
  type Container,
  type Context,
  PathUtils,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { BarAxis } from '../bar-geometry';
import { LumoGauge } from '../gauge';
import { hasData } from '../gauge-data';
import { LumoGaugeDefaults } from '../gauge-defaults';
import { roundTo } from '../gauge-steps';
import { mirrorArc, normalizeAngle } from './arc-geometry';
import { LumoStatusMeterGaugeRenderer } from './status-meter-drawing';
import type { StatusMeterGaugeOptions } from './status-meter-options';

class LumoStatusMeterGaugeDefaults extends LumoGaugeDefaults<StatusMeterGaugeOptions> {
  constructor(context: Context) {
    const defaults = {
      angleExtent: 360,
      borderRadius: 'auto',
      indicatorSize: 1,
      innerRadius: 0.7,
      metricLabel: { position: 'auto' },
      orientation: 'horizontal',
      plotArea: { color: '#E4E8EA', rendered: 'auto', borderRadius: 'auto' },
      startAngle: 90,
      thresholdDisplay: 'onIndicator',
    };
    super(defaults, context);
  }
}

/** How many pixels a finger may miss a ring by. */
const FINGER_ROOM = 8;
/** How much of the room in a ring its texts may need to each side. */
const TEXT_REACH = 0.75;

/** Where the indicator of a circular gauge runs, in radians. */
interface Arc {
  start: number;
  extent: number;
}

/** Shows a value by the length of a bar or an arc, and lets people drag it. */
export class StatusMeterGauge extends LumoGauge<StatusMeterGaugeOptions> {
  /** The plot area of a bar, or the square around a circle. */
  plotBounds = new Rectangle(0, 0, 0, 0);
  /** In reading direction. */
  arc: Arc = { start: 0, extent: 0 };
  /** The part of the range where the pointer was before, while it is dragged. */
  #draggedShare: number | null = null;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.type = 'statusMeter';
    this.Defaults = new LumoStatusMeterGaugeDefaults(context);
  }

  override SetOptions(options?: Partial<StatusMeterGaugeOptions> | null): void {
    super.SetOptions(this.Defaults.calcOptions(options));
  }

  override Render(container: Container, width: number, height: number): boolean {
    LumoStatusMeterGaugeRenderer.render(this, container, width, height);
    return true;
  }

  override GetValueAt(x: number, y: number): number | null {
    if (!hasData(this.Options)) return null;
    const { min, max, orientation } = this.Options;
    const { w, h } = this.plotBounds;
    const share =
      orientation === 'circular'
        ? this.#getShareOnArc(x, y)
        : new BarAxis(this.context, orientation).getShare(this.plotBounds, x, y);
    const length = orientation === 'vertical' ? h : w;
    return clamp(roundTo((max - min) / length, min + share * (max - min)), min, max);
  }

  override __startValueChange(): void {
    super.__startValueChange();
    this.#draggedShare = null;
  }

  override _getSensitiveArea(): Rectangle {
    return this.plotBounds;
  }

  override _getHandle(): string {
    const { orientation, innerRadius } = this.Options;
    if (orientation !== 'circular') return super._getHandle();
    const outer = this.plotBounds.w / 2;
    const inner = outer * innerRadius;
    const { start, extent } = this.arc;
    return PathUtils.createCircularPathCmd(
      this.plotBounds.getCenter(),
      Agent.isRightToLeft(this.context) ? mirrorArc(start, extent) : start,
      extent,
      Math.max(inner - FINGER_ROOM, inner * TEXT_REACH),
      outer + FINGER_ROOM,
    );
  }

  override _getTouchAction(): string {
    const { orientation } = this.Options;
    if (orientation === 'circular') return 'none';
    return orientation === 'vertical' ? 'pan-x' : 'pan-y';
  }

  #getShareOnArc(pointX: number, pointY: number): number {
    const { start, extent } = this.arc;
    const { x, y } = this.plotBounds.getCenter();
    const angle = Math.atan2(pointY - y, pointX - x);
    const passed = normalizeAngle((Agent.isRightToLeft(this.context) ? mirrorArc(angle) : angle) - start);
    // In the gap, the nearer end counts.
    const isBeyond = passed > extent;
    const share = isBeyond ? Number(passed - extent < Math.PI - extent / 2) : passed / extent;
    const previous = this.#draggedShare;
    // Who drags beyond an end wants to stay there, and not to jump to the other one.
    const hasJumped = previous !== null && Math.abs(share - previous) > 0.5;
    this.#draggedShare = hasJumped ? Math.round(previous) : share;
    return this.#draggedShare;
  }
}
