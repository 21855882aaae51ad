/** What the labels of slices say, and in what style. */
import { Agent, ColorUtils, CSSStyle, MultilineText, OutputText } from 'zqs/zqlumo-toolkit';
import * as Data from '../model/data';
import { formatVal, getValueFormat } from '../model/formats';
import * as Styles from '../model/styles';
import type { PieFrame } from './pie-frame';
import type { PieSliceShape } from './slice-shape';

/**
 * Inside a slice it is an OutputText, beside the pie a MultilineText.
 */
export type PieLabel = OutputText | MultilineText;

/** Below this diameter texts are a digit shorter. In pixels. */
const SMALL_PIE = 150;

export function _createLabel(slice: PieSliceShape, isInside: boolean): PieLabel {
  const { chart } = slice.getPieChart();
  const TextClass = isInside ? OutputText : MultilineText;
  const label: PieLabel = new TextClass(chart.getCtx());
  label.setCSSStyle(getLabelStyle(slice, isInside));
  const text = generateSliceLabelString(slice, chart.getOptions().styleDefaults.sliceLabelType);
  label.setTextString(text);
  // The slice keeps the full text as well, apart from the label object that shows it.
  slice.setSliceLabelString(text);
  return label;
}

/**
 * Lists the styles from the general to the particular: theme, contrast with the slice's fill,
 * chart options, then the item's own. In high contrast mode the contrast colour comes once more at
 * the end, after whatever the application has set.
 */
function getLabelStyle(slice: PieSliceShape, isInside: boolean): CSSStyle {
  const { chart } = slice.getPieChart();
  const { _dataLabelStyle, dataLabelStyle } = chart.getOptions().styleDefaults;
  // Outside the slice this colour is used in high contrast mode only, and is then chosen against
  // black.
  const ground = isInside ? slice.getFillColor() : 'black';
  const contrast = new CSSStyle({ color: ColorUtils.getContrastingTextColor(ground) });
  const seriesIndex = slice.getSeriesIndex();
  // The slice that gathers the small ones has no series index, hence no item and no style of its
  // own.
  const item = seriesIndex === null ? null : Data.getDataItem(chart, seriesIndex, 0);
  const own = typeof item === 'object' ? item?.labelStyle : null;
  const styles = [dataLabelStyle, own].map((style) => new CSSStyle(Array.isArray(style) ? style[0] : style));
  return CSSStyle.mergeStyles([
    _dataLabelStyle,
    isInside ? contrast : null,
    ...styles,
    Agent.isHighContrast() ? contrast : null,
  ]);
}

/** What the application says, or else the default. */
export function generateSliceLabelString(slice: PieSliceShape, labelType: string): string {
  const { chart } = slice.getPieChart();
  // The default is worked out first because chooseLabel takes it along with the place of the item.
  // An unknown label type gives an empty text here.
  const text = getDefaultSliceLabelString(slice, labelType) ?? '';
  return Styles.chooseLabel(chart, text, slice.getSeriesIndex(), 0);
}

export function getDefaultSliceLabelString(slice: PieSliceShape, labelType: string): string | null {
  const { chart } = slice.getPieChart();
  const seriesIndex = slice.getSeriesIndex();
  const name =
    seriesIndex === null
      ? (chart.getOptions().translations?.labelOther ?? '')
      : Data.getSeriesLabel(chart, seriesIndex);
  switch (labelType) {
    case 'percent':
      return generateSlicePercentageString(slice);
    case 'number':
      return formatVal(chart, getValueFormat(chart, 'label'), slice.getVal());
    case 'text':
      return name;
    case 'textAndPercent':
      return `${name}, ${generateSlicePercentageString(slice)}`;
    default:
      return null;
  }
}

/** The share of the slice, with as many digits as it needs to say something. */
export function generateSlicePercentageString(slice: PieSliceShape): string {
  const pie = slice.getPieChart();
  const total = pie.getTotalValue();
  // A total of 0 would make the share NaN, so it counts as 0.
  const share = total === 0 ? 0 : slice.getVal() / total;
  const digits = getDigits(pie, share);
  const converter = getValueFormat(pie.chart, 'label').converter as { format?(value: number): string } | null;
  // Converters get the share itself, such as 0.25, and must make the percentage of it. Only the
  // last way below multiplies by 100 and adds the sign. The application's converter also decides
  // on the digits alone.
  if (converter?.format) return converter.format(share);
  const options = { style: 'percent', minimumFractionDigits: digits, maximumFractionDigits: digits };
  const ownConverter = pie.getCtx().getNumberConverter?.(options);
  if (ownConverter) return ownConverter.format(share) ?? '';
  const percent = share * 100;
  // One digit gives steps of 0.1, two give 0.01.
  const increment = percent === 100 ? 1 : 10 ** -digits;
  return `${formatVal(pie.chart, {}, percent, percent, percent, increment)}%`;
}

function getDigits(pie: PieFrame, share: number): number {
  // Smaller shares get more digits: 0.4 has one, 0.05 two and 0.005 three, while a whole pie has
  // none. With a horizontal radius of 70 the diameter is 140, below the limit, so 0.05 keeps one
  // digit.
  const digits = share < 0.01 ? 3 : share < 0.1 ? 2 : share < 1 ? 1 : 0;
  return pie.getRadiusX() * 2 < SMALL_PIE ? Math.max(digits - 1, 0) : digits;
}

/** Whether a part of the label still says something. Numbers are written as a whole or not at all. */
export function _isTextLabel(pie: PieFrame, _slice: PieSliceShape): boolean {
  const { styleDefaults, dataLabel } = pie.chart.getOptions();
  // Matches both 'text' and 'textAndPercent'. With a dataLabel option any label counts as text,
  // whatever its type.
  return styleDefaults.sliceLabelType.includes('text') || Boolean(dataLabel);
}
