import type { ComponentCallback, Container, Context } from 'zqs/zqlumo-toolkit';
import { LumoGauge } from '../gauge';
import { LumoGaugeDefaults } from '../gauge-defaults';
import type { GaugeLabel, GaugeOptions } from '../gauge-options';
import { LumoLedGaugeRenderer } from './led-drawing';

export interface LedGaugeOptions extends GaugeOptions {
  /** The name of a form, or the path of one. */
  type: string;
  /** Degrees, in quarter turns. */
  rotation?: number;
  /** An older name of the label. */
  title?: string | GaugeLabel;
}

class LumoLedGaugeDefaults extends LumoGaugeDefaults<LedGaugeOptions> {
  constructor(context: Context) {
    super({ type: 'circle' }, context);
  }
}

/** Tells of a value by the colour of one shape. Nobody can change it. */
export class LedGauge extends LumoGauge<LedGaugeOptions> {
  constructor(
    context: Context,
    callback?: ComponentCallback | null,
    callbackObj?: unknown,
    isStatic?: boolean,
  ) {
    super(context, callback, callbackObj, isStatic);
    this.type = 'led';
    this.Defaults = new LumoLedGaugeDefaults(context);
  }

  override SetOptions(options?: Partial<LedGaugeOptions> | null): void {
    const title = options?.title;
    const label = (typeof title === 'string' ? { text: title } : title) as LedGaugeOptions['label'];
    const merged = this.Defaults.calcOptions(title ? { ...options, label } : options);
    super.SetOptions(merged);
    if (merged.animationOnDisplay === 'auto') merged.animationOnDisplay = 'zoom';
    if (merged.animationOnDataChange === 'auto') merged.animationOnDataChange = 'alphaFade';
    merged.readOnly = true;
  }

  override Render(container: Container, width: number, height: number): boolean {
    LumoLedGaugeRenderer.render(this, container, width, height);
    return true;
  }
}
