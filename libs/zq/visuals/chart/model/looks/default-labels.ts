import type { Chart } from '../../chart';
import * as Types from '../chart-types';
import { formatVal, getValueFormat } from '../formats';
import type { Index } from '../items';
import { getCumulativeVal } from '../stacking';
import { getHighVal, getLowVal, getVal, getZVal } from '../values';

/** Which end of a range a label belongs to, if any. */
export type DataLabelKind = 'low' | 'high' | null;

/** The text of a label that the application says nothing of. Null where there is no value. */
export function getDefaultDataLabel(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex?: Index,
  kind?: DataLabelKind,
  isStackLabel = false,
): string | null {
  const value = isStackLabel
    ? getCumulativeVal(chart, seriesIndex, groupIndex)
    : getLabelValue(chart, seriesIndex, groupIndex, itemIndex, kind);
  return value === null ? null : formatVal(chart, getValueFormat(chart, 'label'), value);
}

function getLabelValue(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex: Index,
  kind?: DataLabelKind,
): number | null {
  if (kind === 'low') return getLowVal(chart, seriesIndex, groupIndex);
  if (kind === 'high') return getHighVal(chart, seriesIndex, groupIndex);
  const value = getVal(chart, seriesIndex, groupIndex, itemIndex);
  // The size of a bubble is what nobody can read from the axes.
  return Types.isBubble(chart) ? getZVal(chart, seriesIndex, groupIndex, value) : value;
}
