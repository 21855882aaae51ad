/*
 * Holds the option values that all gauges share and merges them with those of a kind, under the
 * name of the skin.
 */
import { BaseComponentDefaults, type Context, CSSStyle, JsonUtils } from 'zqs/zqlumo-toolkit';
import type { GaugeOptions } from './gauge-options';

/**
 * Builds new objects at each call, so gauges don't start from the same styles. That matters
 * because renderEmptyText writes a font size into _statusMessageStyle itself. The duration is in
 * milliseconds: getDuration turns 500 into 0.5 seconds.
 */
function getCommonDefaults() {
  const font = BaseComponentDefaults.FONT_FAMILY_BREVIN;
  return {
    skin: CSSStyle.SKIN_BREVIN,
    min: 0,
    max: 100,
    center: {},
    color: '#393737',
    borderColor: null,
    visualEffects: 'auto',
    emptyText: null,
    animationOnDataChange: 'none',
    animationOnDisplay: 'none',
    animationDuration: 500,
    readOnly: true,
    metricLabel: { rendered: 'auto', scaling: 'auto', style: new CSSStyle(font), textType: 'number' },
    label: { style: new CSSStyle(font), position: 'auto' },
    _statusMessageStyle: new CSSStyle(font),
    _thresholdColors: ['#ed6647', '#fad55c', '#68c182'],
    __layout: { outerGap: 1, labelGap: 5 },
  };
}

/** What gauges take where the application says nothing. Each kind lays its own defaults over these. */
export class LumoGaugeDefaults<O extends GaugeOptions = GaugeOptions> extends BaseComponentDefaults<O> {
  constructor(ownDefaults: object, context: Context) {
    super({ [CSSStyle.SKIN_BREVIN]: JsonUtils.merge(ownDefaults, getCommonDefaults()) }, context);
  }
}
