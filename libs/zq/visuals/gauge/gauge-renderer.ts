import { getFillPercentage } from './gauge-data';
import { calcLabelFontSize, renderEmptyText, renderLabel } from './gauge-labels';
import { adjustForStep } from './gauge-steps';
import { _formatMetricLabelValue, getFormattedMetricLabel, getTooltipString } from './gauge-texts';

/** What the drawings of all gauges share. */
export const LumoGaugeRenderer = {
  renderEmptyText,
  getFormattedMetricLabel,
  _formatMetricLabelValue,
  getTooltipString,
  renderLabel,
  calcLabelFontSize,
  adjustForStep,
  getFillPercentage,
};
