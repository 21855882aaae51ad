/*
 * Gives assistive technology the roles, labels and values of a gauge. An interactive gauge has its
 * element announced as an application, and the slider role goes to a displayable; any other gauge
 * is announced as an image whose label carries the value or the empty text. The fixed side of the
 * slider, its range and name, is set apart from the value, which has to be told again after each
 * change. On touch devices telling the value also replaces the slider's label, so describeSlider
 * has to run before describeValue.
 */
import { Agent, AriaUtils, type Context, Displayable, ResourceUtils } from 'zqs/zqlumo-toolkit';
import type { LumoGauge } from './gauge';
import { hasData } from './gauge-data';
import { getEmptyText, getFormattedMetricLabel, getTooltipString } from './gauge-texts';

function getDescription(gauge: LumoGauge): string {
  return AriaUtils.processAriaLabel(gauge.GetComponentDescription());
}

/** What a gauge that can only be looked at says of itself. */
export function describe(gauge: LumoGauge): string {
  const options = gauge.getOptions();
  const { label, shortDesc } = options;
  const texts = hasData(options)
    ? [getTooltipString(gauge)]
    : [label.text || shortDesc || '', getEmptyText(gauge)];
  return Displayable.generateAriaLabel(getDescription(gauge), texts);
}

/** Tells of a gauge that fills its element. */
export function describeHost(gauge: LumoGauge, context: Context): void {
  const { labelAndValue = '', labelDataVisualization = '' } = gauge.getOptions().translations ?? {};
  const isInteractive = gauge.IsInteractive();
  const description = isInteractive ? getDescription(gauge) : describe(gauge);
  context.setAriaRole(isInteractive ? 'application' : 'img');
  context.setAriaLabel(ResourceUtils.format(labelAndValue, [labelDataVisualization, description]));
}

/** Makes a displayable the slider that people change the value with. */
export function describeSlider(gauge: LumoGauge, slider: Displayable): void {
  const { min, max, label, shortDesc } = gauge.getOptions();
  slider.setAriaRole('slider', true);
  slider.setAriaProperty('valuemin', String(min), true);
  slider.setAriaProperty('valuemax', String(max), true);
  slider.setAriaProperty('label', label.text || shortDesc || getDescription(gauge), true);
}

/**
 * Null and undefined both count as no value: the empty text then stands in for the number, and
 * valuenow is given null instead of the string "null".
 */
export function describeValue(gauge: LumoGauge, slider: Displayable, value?: number | null): void {
  const text = value == null ? getEmptyText(gauge) : getFormattedMetricLabel(value, gauge);
  slider.setAriaProperty('valuenow', value == null ? null : String(value), true);
  slider.setAriaProperty('valuetext', text, true);
  if (!Agent.isTouchDevice()) return;
  // There people explore the drawing itself, and hear only labels.
  const tip = value == null ? text : getTooltipString(gauge);
  // Without a value the tip is the same text, so it is put in once and not heard twice.
  const parts = tip === text ? [text] : [text, tip];
  slider.setAriaProperty('label', parts.join(AriaUtils.ARIA_LABEL_DESC_DELIMITER), true);
}
