import { BaseComponentDefaults, type Context, CSSStyle, type NoCloneMap } from 'zqs/zqlumo-toolkit';
import type { GanttOptions } from './gantt-options';

/** How a Gantt chart behaves where the application says nothing. */
export class LumoGanttDefaults extends BaseComponentDefaults<GanttOptions> {
  constructor(context: Context) {
    const defaults = {
      animationOnDisplay: 'none',
      animationOnDataChange: 'none',
      axisPosition: 'top',
      dragMode: 'pan',
      selectionMode: 'none',
      selectionBehavior: 'normal',
      rowAxis: { rendered: 'on' },
      gridlines: { horizontal: 'visible', vertical: 'visible' },
      scrollbars: { horizontal: 'on', vertical: 'on' },
      taskDefaults: { type: 'auto', resizable: 'disabled' },
      timeCursor: 'off',
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }

  /** The data may be large, and stays the application's. Scales and converters can do more than their copies. */
  override getNoCloneObject(): NoCloneMap {
    const axis = { scale: true, zoomOrder: true, converter: true } as const;
    return {
      rows: true,
      dependencies: true,
      referenceObjects: true,
      selection: true,
      expanded: true,
      majorAxis: axis,
      minorAxis: axis,
      valueFormats: true,
      _resources: true,
    };
  }

  override getAnimationDuration({ _resources }: GanttOptions): unknown {
    return _resources?.animationDuration;
  }
}
