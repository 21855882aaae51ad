/** What tips and screen readers say of the data, and whether a data cursor does. */
import {
  Agent,
  type HtmlTooltipManager,
  type TipContent,
  type TipDataContext,
  type TipRenderer,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { asRecord } from '../model/items';
import type { ChartDataContext, RefObject, ValueKind } from '../model/options';
import { getSliceBySeriesIdx } from '../model/pie-data';
import * as Styles from '../model/styles';
import { getStockIdx } from '../model/volumes';
import * as RefObjUtils from '../plot/reference-objects';
import { LumoChartDataCursor } from './data-cursor';
import { _addDatatipRow, _addGroupDatatip, _processDatatip, type DatatipRow } from './datatip-rows';
import { getOwnSeriesIdx } from './stock-series';

/** True stands for what a renderer has put into the tip itself. */
type Datatip = TipContent | true | null;

/**
 * What there is to say of an item: by the application's renderer, by its description, or value by value. Null if there
 * is nothing.
 * @param groupIndex below 0 for a whole series, which only has a description
 * @param isTabular whether it is for the tip. Screen readers get a text.
 */
export function getDatatip(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex: number | null,
  isTabular: boolean,
): Datatip {
  const series = getOwnSeriesIdx(chart, seriesIndex);
  const getContext = () => Styles.getDataContext(chart, series, groupIndex, itemIndex);
  if (isTabular && groupIndex >= 0 && getRenderer(chart)) return renderTip(chart, getContext());
  const item =
    Data.getNestedDataItem(chart, series, groupIndex, itemIndex) ??
    Data.getDataItem(chart, series, groupIndex);
  const described = groupIndex < 0 ? Data.getSeriesItem(chart, series) : asRecord(item);
  const shortDesc = described?.shortDesc;
  const description = typeof shortDesc === 'function' ? shortDesc(getContext()) : shortDesc;
  if (description) return description;
  if (groupIndex < 0) return null;
  // A line beside a stock, such as its average, has plain values.
  const rows =
    Types.isStock(chart) && asRecord(item)?.close != null
      ? _getStockDatatip(chart, series, groupIndex, isTabular)
      : getItemRows(chart, series, groupIndex, itemIndex, isTabular);
  return _processDatatip(rows, chart, isTabular);
}

/** The colour of the tip's border. */
export function getDatatipColor(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex: number | null,
): string {
  if (Types.isStock(chart)) return Styles.getColor(chart, getStockIdx(chart), groupIndex);
  return itemIndex !== null && itemIndex >= 0
    ? Styles.getMarkerColor(chart, seriesIndex, groupIndex, itemIndex)
    : Styles.getColor(chart, seriesIndex, groupIndex);
}

/** The tip of the slice that stands for all small ones of a pie. */
export function getOtherSliceDatatip(chart: Chart, otherValue: number, isTabular: boolean): Datatip {
  if (isTabular && getRenderer(chart)) {
    const label = getSliceBySeriesIdx(chart, null)?.getSliceLabelString();
    return renderTip(chart, { ...Styles.getDataContext(chart, null, 0), label });
  }
  const rows: DatatipRow[] = [];
  const { labelOther } = chart.getOptions().translations ?? {};
  _addDatatipRow(rows, chart, 'series', 'labelSeries', labelOther, isTabular);
  _addGroupDatatip(rows, chart, 0, 0, isTabular);
  _addDatatipRow(rows, chart, 'value', 'labelValue', otherValue, isTabular);
  return _processDatatip(rows, chart, isTabular);
}

/** @param index among the reference objects of the axis */
export function getRefObjTooltip(
  chart: Chart,
  refObj: RefObject,
  axisType: RefObjUtils.RefObjectAxis,
  index: number,
): Datatip {
  const id = RefObjUtils.getId(refObj);
  if (id == null || !getRenderer(chart)) return refObj.shortDesc ?? null;
  const [low, high] = [RefObjUtils.getLowVal(refObj), RefObjUtils.getHighVal(refObj)];
  return renderTip(chart, {
    id,
    label: refObj.text,
    data: chart.getRawOptions()[axisType]?.referenceObjects?.[index],
    value: refObj.value,
    low,
    high,
    color: RefObjUtils.getColor(chart, refObj),
  });
}

// What the application makes itself

/** Reference objects may stand at times and groups, not only at numbers. */
type TipContext = Omit<ChartDataContext, 'value' | 'low' | 'high'> &
  TipDataContext & { value?: unknown; low?: unknown; high?: unknown };

function getRenderer(chart: Chart): TipRenderer<TipContext> | null {
  return (chart.getOptions().tooltip?.renderer ?? null) as TipRenderer<TipContext> | null;
}

/** The tip that items are described in: the data cursor has one of its own. */
function getTooltipManager(chart: Chart): HtmlTooltipManager {
  return chart
    .getCtx()
    .getTooltipManager(isDataCursorEnabled(chart) ? LumoChartDataCursor.TOOLTIP_ID : undefined);
}

function renderTip(chart: Chart, context: TipContext): Datatip {
  return getTooltipManager(chart).getCustomTooltip(getRenderer(chart)!, context) ?? null;
}

// Values

function getItemRows(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex: number | null,
  isTabular: boolean,
): DatatipRow[] {
  const rows: DatatipRow[] = [];
  const add = (kind: ValueKind, labelKey: string, value: unknown) =>
    _addDatatipRow(rows, chart, kind, labelKey, value, isTabular);
  // A series that has neither would only be called by its number.
  const { id, name } = Data.getSeriesItem(chart, seriesIndex) ?? {};
  add('series', 'labelSeries', (name ?? id) == null ? null : Data.getSeriesLabel(chart, seriesIndex));
  _addGroupDatatip(rows, chart, seriesIndex, groupIndex, isTabular);
  const item = asRecord(Data.getDataItem(chart, seriesIndex, groupIndex));
  const value = Data.getVal(chart, seriesIndex, groupIndex, itemIndex);
  if (Types.isScatterBubble(chart)) {
    add('x', 'labelX', Data.getXVal(chart, seriesIndex, groupIndex));
    add('y', 'labelY', value);
  } else if (itemIndex === null && Data.getSeriesType(chart, seriesIndex) === 'boxPlot') {
    add('high', 'labelHigh', item?.high);
    add('q3', 'labelQ3', item?.q3);
    add('q2', 'labelQ2', item?.q2);
    add('q1', 'labelQ1', item?.q1);
    add('low', 'labelLow', item?.low);
  } else {
    if (Data.isRangeSeries(chart, seriesIndex)) {
      add('high', 'labelHigh', Data.getHighVal(chart, seriesIndex, groupIndex));
      add('low', 'labelLow', Data.getLowVal(chart, seriesIndex, groupIndex));
    }
    add(getValueKind(chart, seriesIndex), 'labelValue', value);
    add('targetValue', 'labelTargetValue', item?.targetValue);
  }
  add('z', 'labelZ', Data.getZVal(chart, seriesIndex, groupIndex, null));
  return rows;
}

/** Values of charts with axes may have the format of their axis. */
function getValueKind(chart: Chart, seriesIndex: number): ValueKind {
  if (Types.hasSlices(chart) || chart.getOptions().valueFormats?.value) return 'value';
  return Data.isAssignedToY2(chart, seriesIndex) ? 'y2' : 'y';
}

export function _getStockDatatip(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  isTabular: boolean,
): DatatipRow[] {
  const rows: DatatipRow[] = [];
  _addGroupDatatip(rows, chart, seriesIndex, groupIndex, isTabular);
  const item = asRecord(Data.getDataItem(chart, seriesIndex, groupIndex));
  if (!item) return rows;
  _addDatatipRow(rows, chart, 'open', 'labelOpen', item.open, isTabular);
  _addDatatipRow(rows, chart, 'close', 'labelClose', item.close, isTabular);
  _addDatatipRow(rows, chart, 'high', 'labelHigh', item.high, isTabular);
  _addDatatipRow(rows, chart, 'low', 'labelLow', item.low, isTabular);
  _addDatatipRow(rows, chart, 'volume', 'labelVolume', item.volume, isTabular);
  return rows;
}

// The data cursor

/** Where the application says nothing, it helps fingers on lines, which they can hardly hit. */
export function isDataCursorEnabled(chart: Chart): boolean {
  if (Types.hasSlices(chart) || Types.isPolar(chart)) return false;
  const { dataCursor } = chart.getOptions();
  if (dataCursor === 'on' || dataCursor === 'off') return dataCursor === 'on';
  return Agent.isTouchDevice() && Types.isLineArea(chart);
}

/** Whether the line of the data cursor follows the pointer, or goes from item to item. */
export function getDataCursorBehavior(chart: Chart): 'smooth' | 'snap' {
  const { dataCursorBehavior: behavior } = chart.getOptions();
  if (behavior === 'smooth' || behavior === 'snap') return behavior;
  return Types.isLineArea(chart) ? 'smooth' : 'snap';
}
