import {
  __registerWidget,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { LumoBaseComponent, VISUAL_METHODS, type VisualMethods } from 'zqs/zqlumo-base';
import type { ComponentCallback, Context, NoCloneMap } from 'zqs/zqlumo-toolkit';
import { getDefaultConverters } from './converters';
import { getScaleName, isCustomScale, type LabelPosition, type Scale } from './time-scales';
import { getAxisStyleClasses, loadTimeResources } from './zqtime-base';
import { type AxisConverter, TimeAxis } from './zqtimeaxis-toolkit';

export interface TimeAxisProps {
  /** The start of the range, as an ISO text. */
  start?: string;
  /** The end of the range, as an ISO text. */
  end?: string;
  /** Into what the range is cut: "seconds", "minutes", "hours", "days", "weeks", "months", "quarters", "years", or an own scale. */
  scale?: Scale;
  /** Writes the labels: one converter, or some by the names of scales. Default: what suits the scale. */
  converter?: AxisConverter;
  /** Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical';
  /** Says to screen readers what the axis is for. */
  shortDesc?: string;
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
}

class ZqTimeAxis extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] &
    Omit<TimeAxisProps, 'start' | 'end'> & {
      start?: unknown;
      end?: unknown;
      _scaleLabelPosition?: Record<string, LabelPosition>;
      _labelAlignment?: object;
    };

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): TimeAxis {
    return new TimeAxis(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-timeaxis'];
  }

  override _GetChildStyleClasses() {
    return { ...super._GetChildStyleClasses(), ...getAxisStyleClasses('') };
  }

  override _LoadResources(): void {
    loadTimeResources(this.options);
  }

  override _ProcessOptions(): void {
    super._ProcessOptions();
    const { options } = this;
    if (typeof options.start !== 'string') options.start = null;
    if (typeof options.end !== 'string') options.end = null;
    const { scale } = options;
    if (scale) {
      const given = isCustomScale(scale) ? (scale.labelPosition ?? 'auto') : 'center';
      options._scaleLabelPosition = { [getScaleName(scale)]: given === 'auto' ? 'center' : given };
    }
    options._labelAlignment = { horizontal: 'middle', vertical: 'middle' };
  }

  override _GetComponentNoClonePaths(): NoCloneMap {
    const _resources = { converter: true, defaultDateConverter: true, defaultDateTimeConverter: true };
    return Object.assign(super._GetComponentNoClonePaths(), { scale: true, converter: true, _resources });
  }
}

__registerWidget('zq.zqTimeAxis', LumoBaseComponent, ZqTimeAxis);
setDefaultOptions({
  zqTimeAxis: { converter: createDynamicPropertyGetter(() => getDefaultConverters().date) },
});

declare global {
  interface TorvikComponents {
    'zq-time-axis': { props: TimeAxisProps; methods: VisualMethods };
  }
}

CustomElementBridge.register('zq-time-axis', {
  metadata: {
    properties: {
      start: { type: 'string' },
      end: { type: 'string' },
      scale: { type: 'string|object' },
      converter: { type: 'object' },
      orientation: { type: 'string', enumValues: ['horizontal', 'vertical'] },
      shortDesc: { type: 'string' },
      trackResize: { type: 'string', enumValues: ['on', 'off'] },
    },
    methods: VISUAL_METHODS,
    extension: { _WIDGET_NAME: 'zqTimeAxis' },
  },
});
