/*
 * Supplies the options that a spark chart falls back on, filed under one skin for the base class.
 * The spark chart gets them when it runs the application's options through calcOptions.
 */
import { BaseComponentDefaults, type Context, CSSStyle } from 'zqs/zqlumo-toolkit';
import type { SparkOptions } from './spark-options';

/** How a spark chart looks where the application says nothing. */
export class LumoSparkChartDefaults extends BaseComponentDefaults<SparkOptions> {
  constructor(context?: Context | null) {
    // Colour, area colour and duration are absent here. While the duration is undefined, the
    // renderer leaves it out of the style defaults that it hands on.
    const defaults = {
      skin: CSSStyle.SKIN_BREVIN,
      type: 'line',
      animationOnDisplay: 'none',
      animationOnDataChange: 'none',
      emptyText: null,
      firstColor: '',
      lastColor: '',
      highColor: '',
      lowColor: '',
      baselineScaling: 'min',
      barGapRatio: 0.25,
      lineWidth: 1,
      lineStyle: 'solid',
      lineType: 'straight',
      markerSize: 5,
      markerShape: 'auto',
      referenceObjects: [],
      svgClassName: '',
      areaSvgClassName: '',
      _statusMessageStyle: new CSSStyle('font-size: 12px;'),
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }
}
