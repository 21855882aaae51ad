/** The gauges as elements of pages: `zq-led-gauge`, `zq-rating-gauge` and `zq-status-meter-gauge`. */
import { CustomElementBridge } from 'zqs/zqcomponentcore';
import LumoAttributeUtils, { VISUAL_METHODS, type VisualMethods } from 'zqs/zqlumo-base';
import type { GaugeTipContext } from './gauge';
import { LED_PROPERTIES, RATING_PROPERTIES, STATUS_METER_PROPERTIES } from './gauge-metadata';
import type { LedGaugeProps, RatingGaugeProps, StatusMeterGaugeProps } from './gauge-props';
import './gauge-kinds';
import { parseRatingAttribute } from './rating/rating-shape-attributes';

declare global {
  interface TorvikComponents {
    /** Shows one value by a shape that is more or less full. */
    'zq-led-gauge': { props: LedGaugeProps; methods: VisualMethods };
    /** Shows or sets a rating by stars or other shapes. */
    'zq-rating-gauge': { props: RatingGaugeProps; methods: VisualMethods };
    /** Shows or sets a value between two limits, as a bar or a ring, with its thresholds. */
    'zq-status-meter-gauge': { props: StatusMeterGaugeProps; methods: VisualMethods };
  }
}

const SLOTS = {
  /** Makes what the tip shows. */
  tooltipTemplate: { data: {} as GaugeTipContext },
  contextMenu: {},
};

const LED_FORMS = {
  arrow: true,
  square: true,
  rectangle: true,
  circle: true,
  diamond: true,
  triangle: true,
  human: true,
  star: true,
};

CustomElementBridge.register('zq-led-gauge', {
  metadata: {
    properties: LED_PROPERTIES,
    methods: VISUAL_METHODS,
    slots: SLOTS,
    extension: { _WIDGET_NAME: 'zqLedGauge' },
  },
  parseFunction: LumoAttributeUtils.shapeParseFunction({ type: true }, LED_FORMS),
});

CustomElementBridge.register('zq-rating-gauge', {
  metadata: {
    properties: RATING_PROPERTIES,
    methods: VISUAL_METHODS,
    slots: SLOTS,
    extension: { _WIDGET_NAME: 'zqRatingGauge', _ALIASED_PROPS: { transientValue: 'rawValue' } },
  },
  parseFunction: parseRatingAttribute,
});

CustomElementBridge.register('zq-status-meter-gauge', {
  metadata: {
    properties: STATUS_METER_PROPERTIES,
    methods: VISUAL_METHODS,
    slots: SLOTS,
    extension: { _WIDGET_NAME: 'zqStatusMeterGauge', _ALIASED_PROPS: { transientValue: 'rawValue' } },
  },
});
