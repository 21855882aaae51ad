/*
 * Describes at runtime which properties the LED, rating and status meter gauges take: the type of
 * each, its allowed words and whether changes flow back out. Smaller tables are spread into larger
 * ones, much as the interfaces in `gauge-props` extend each other, and the three exported tables
 * are the results. They are plain constants built once on loading, so a shared table has to stand
 * above those that spread it. Defaults and numeric limits aren't kept here.
 */
import type { MetadataOf } from 'zqs/zqcomponentcore';
import type {
  ColoredGaugeProps,
  EditableGaugeProps,
  GaugeProps,
  LedGaugeProps,
  RatingGaugeProps,
  StatusMeterGaugeProps,
} from './gauge-props';

/**
 * Takes only the property part of the metadata, so that a partial table can be typed by its own
 * interface and then spread into another.
 */
type PropertiesOf<P> = MetadataOf<P>['properties'];

/**
 * Each word is constant by itself, which keeps the literal types but leaves the array mutable.
 * Without that the element type would widen to `string`.
 */
const ANIMATIONS = ['auto' as const, 'alphaFade' as const, 'zoom' as const, 'none' as const];

/**
 * `max` is missing because `GaugeProps` has none: the coloured gauges and the ratings each declare
 * their own. Items of `thresholds` are described only as objects, so their members aren't listed.
 */
const COMMON: PropertiesOf<GaugeProps> = {
  min: { type: 'number' },
  thresholds: { type: 'Array<object>' },
  shortDesc: { type: 'string' },
  labelledBy: { type: 'string' },
  tooltip: { type: 'object', properties: { renderer: { type: 'function' } } },
  trackResize: { type: 'string', enumValues: ['on', 'off'] },
};

const COLORED: PropertiesOf<ColoredGaugeProps> = {
  ...COMMON,
  max: { type: 'number' },
  color: { type: 'string' },
  borderColor: { type: 'string' },
  label: {
    type: 'object',
    properties: {
      text: { type: 'string' },
      style: { type: 'object' },
      position: { type: 'string', enumValues: ['auto', 'center', 'start'] },
    },
  },
  metricLabel: {
    type: 'object',
    properties: {
      rendered: { type: 'string', enumValues: ['auto', 'on', 'off'] },
      text: { type: 'string' },
      textType: { type: 'string', enumValues: ['number', 'percent'] },
      scaling: {
        type: 'string',
        enumValues: ['auto', 'none', 'thousand', 'million', 'billion', 'trillion', 'quadrillion'],
      },
      converter: { type: 'object' },
      autoPrecision: { type: 'string', enumValues: ['on', 'off'] },
      style: { type: 'object' },
      position: {
        type: 'string',
        enumValues: [
          'auto',
          'center',
          'insideIndicatorEdge',
          'outsideIndicatorEdge',
          'outsidePlotArea',
          'withLabel',
          'withTitle',
        ],
      },
    },
  },
  emptyText: { type: 'string' },
  visualEffects: { type: 'string', enumValues: ['auto', 'none'] },
  animationDuration: { type: 'number' },
  svgClassName: { type: 'string' },
  svgStyle: { type: 'object' },
};

/**
 * `writeback` marks what editing by the user changes. `value` isn't here, so a table that spreads
 * this one must add it with its own `writeback`.
 */
const EDITABLE: PropertiesOf<EditableGaugeProps> = {
  transientValue: { type: 'number|null', writeback: true },
  readonly: { type: 'boolean' },
  disabled: { type: 'boolean' },
};

/** Shapes may be paths too, so they have no list of values. */
const RATING_STATE: PropertiesOf<RatingGaugeProps>['selectedState'] = {
  type: 'object',
  properties: {
    shape: { type: 'string' },
    color: { type: 'string' },
    borderColor: { type: 'string' },
    source: { type: 'string' },
    svgClassName: { type: 'string' },
    svgStyle: { type: 'object' },
  },
};

/**
 * `value` has no `writeback`, since nobody edits an LED. `type` lists no words because it may also
 * be a path.
 */
export const LED_PROPERTIES: PropertiesOf<LedGaugeProps> = {
  ...COLORED,
  value: { type: 'number|null' },
  type: { type: 'string' },
  rotation: { type: 'number' },
  animationOnDisplay: { type: 'string', enumValues: ANIMATIONS },
  animationOnDataChange: { type: 'string', enumValues: ANIMATIONS },
};

/**
 * Builds on `COMMON` rather than `COLORED`, so ratings have no label or `metricLabel`. All four
 * states share one object, and a change to `RATING_STATE` reaches each of them.
 */
export const RATING_PROPERTIES: PropertiesOf<RatingGaugeProps> = {
  ...COMMON,
  ...EDITABLE,
  max: { type: 'number' },
  value: { type: 'number|null', writeback: true },
  step: { type: 'number' },
  orientation: { type: 'string', enumValues: ['horizontal', 'vertical'] },
  size: { type: 'string', enumValues: ['small', 'medium', 'large', 'sm', 'md', 'lg', 'fit'] },
  changed: { type: 'boolean', writeback: true },
  unselectedState: RATING_STATE,
  selectedState: RATING_STATE,
  hoverState: RATING_STATE,
  changedState: RATING_STATE,
  preserveAspectRatio: { type: 'string', enumValues: ['meet', 'none'] },
};

/**
 * `borderRadius` is a string because it may hold a percentage, such as "15%".
 */
export const STATUS_METER_PROPERTIES: PropertiesOf<StatusMeterGaugeProps> = {
  ...COLORED,
  ...EDITABLE,
  value: { type: 'number|null', writeback: true },
  step: { type: 'number' },
  orientation: { type: 'string', enumValues: ['horizontal', 'vertical', 'circular'] },
  startAngle: { type: 'number' },
  angleExtent: { type: 'number' },
  innerRadius: { type: 'number' },
  borderRadius: { type: 'string' },
  indicatorSize: { type: 'number' },
  plotArea: {
    type: 'object',
    properties: {
      rendered: { type: 'string', enumValues: ['auto', 'on', 'off'] },
      color: { type: 'string' },
      borderColor: { type: 'string' },
      borderRadius: { type: 'string' },
      svgClassName: { type: 'string' },
      svgStyle: { type: 'object' },
    },
  },
  referenceLines: { type: 'Array<object>' },
  thresholdDisplay: { type: 'string', enumValues: ['onIndicator', 'currentOnly', 'all'] },
  animationOnDisplay: { type: 'string', enumValues: ANIMATIONS },
  animationOnDataChange: { type: 'string', enumValues: ANIMATIONS },
};
