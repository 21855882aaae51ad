import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { LinearScaleAxisValueFormatter } from 'zqs/zqlumo-axis';
import { type Context, ResourceUtils } from 'zqs/zqlumo-toolkit';
import type { LumoGauge } from './gauge';
import { getFillPercentage, getThreshold, getValThresholdIdx, hasValidData } from './gauge-data';
import type { GaugeMetricLabel } from './gauge-options';

type Gauge = Pick<LumoGauge, 'getOptions' | 'getCtx'>;

/** The smallest difference between two values that a label shows. */
function getIncrement(min: number, max: number): number {
  const range = max - min;
  return range / (range < 1000 ? 100 : 1000);
}

/** How much of a value a short text tells: "1.23M", "247M". */
const SHORT_DIGITS = 3;

type NumberFormat = GaugeMetricLabel['converter'] | null;

/** Making one takes far longer than writing a number. */
const percentConverters = new WeakMap<Context, NumberFormat>();

function getPercentConverter(context: Context): NumberFormat {
  let converter = percentConverters.get(context);
  if (converter === undefined) {
    const digits = { maximumFractionDigits: 0, minimumFractionDigits: 0 };
    converter = context.getNumberConverter?.({ style: 'percent', ...digits }) ?? null;
    percentConverters.set(context, converter);
  }
  return converter;
}

/** A part of the range, as the application or people of the locale write it. */
function formatPercent(gauge: Gauge, part: number, ownConverter?: NumberFormat): string {
  const converter = ownConverter ?? getPercentConverter(gauge.getCtx());
  return converter ? converter.format(part) : `${Math.round(part * 100)}%`;
}

/** Whether the application says in what large numbers are counted. */
function isScaleChosen(scaling?: string | null): boolean {
  return Boolean(scaling) && scaling !== 'auto';
}

export function _formatMetricLabelValue(
  value: number,
  gauge: Gauge,
  converter?: NumberFormat,
  scaling?: string | null,
  autoPrecision?: string | null,
  isPercent = false,
): string {
  const options = gauge.getOptions();
  const { min, max, translations = {} } = options;
  if (isPercent) return formatPercent(gauge, getFillPercentage(options, min, max, value, true), converter);
  const increment = getIncrement(min, max);
  const makeFormatter = (scale?: string | null) =>
    new LinearScaleAxisValueFormatter(min, max, increment, scale, autoPrecision, translations);
  const formatter = makeFormatter(scaling);
  const fits = isScaleChosen(scaling) || !formatter.losesDigits(value);
  return (fits ? formatter : makeFormatter(formatter.SCALE_NONE)).format(value, converter);
}

/** The value as people read it, or the text that the application has set in its place. */
export function getFormattedMetricLabel(value: number, gauge: Gauge): string {
  const { text, converter, scaling, autoPrecision = 'on', textType } = gauge.getOptions().metricLabel;
  if (text) return text;
  return _formatMetricLabelValue(value, gauge, converter, scaling, autoPrecision, textType === 'percent');
}

const countDigits = (text: string) => text.match(/\p{N}/gu)?.length ?? 0;

/** Whether "K" and its like can follow what a converter writes. A time or "123 kg" would be wrong with them. */
function takesSuffix(converter: NumberFormat | undefined, value: number): boolean {
  if (!converter) return true;
  if (!(converter instanceof IntlNumberConverter)) return false;
  const { style, currencyDisplay = 'symbol' } = converter.getOptions();
  // Many languages write the sign of a currency behind the amount.
  const hasSign = style === 'currency' && ['symbol', 'code'].includes(currencyDisplay);
  return hasSign || /\p{N}$/u.test(converter.format(value));
}

/** The value as people read it, and behind it a shorter form, such as "247M", if the application has chosen no scale. */
export function getMetricLabels(value: number, gauge: Gauge): string[] {
  const { metricLabel, translations = {} } = gauge.getOptions();
  const { text, converter, scaling, textType } = metricLabel;
  const whole = getFormattedMetricLabel(value, gauge);
  if (text || textType === 'percent' || isScaleChosen(scaling)) return [whole];
  if (!takesSuffix(converter, value)) return [whole];
  const rounded = Number(value.toPrecision(SHORT_DIGITS));
  const formatter = new LinearScaleAxisValueFormatter(rounded, rounded, 0, 'auto', 'off', translations);
  const short = formatter.format(rounded, converter);
  return countDigits(short) < countDigits(whole) ? [whole, short] : [whole];
}

/** What stands in place of a value that is missing or can't be shown. */
export function getEmptyText(gauge: Gauge): string {
  const options = gauge.getOptions();
  const { labelNoData = '', labelInvalidData = '' } = options.translations ?? {};
  return hasValidData(options) ? options.emptyText || labelNoData : labelInvalidData;
}

/** What there is to say of the value. */
export function getTooltipString(gauge: Gauge): string {
  const options = gauge.getOptions();
  const { value, label, shortDesc, translations } = options;
  const described = getThreshold(options, getValThresholdIdx(options))?.shortDesc ?? shortDesc;
  if (described != null) return described;
  const text = value == null ? '' : getFormattedMetricLabel(value, gauge);
  return label.text ? ResourceUtils.format(translations?.labelAndValue ?? '', [label.text, text]) : text;
}
