/** What the legend of a chart lists. */
import type { LegendItem, LegendSection } from 'zqs/zqlegend-toolkit';
import type { Chart } from '../chart';
import { hasSlices, isBLAC, isBoxPlot, isFunnel, isHorizontal, isPie, isStock } from '../model/chart-types';
import * as Data from '../model/data';
import type { ChartLegendOptions } from '../model/options';
import { getOtherVal, getRenderedSeriesIndices, OTHER_ID } from '../model/pie-data';
import * as Styles from '../model/styles';
import * as RefObjUtils from '../plot/reference-objects';

/** Puts the series before the sections of the application and the reference objects behind them. */
export function _addLegendData(chart: Chart, legend: ChartLegendOptions): void {
  // An empty list gives no section at all, so a section set up in the options doesn't stand there
  // without items. `items` is spread last and wins over items that the section itself might bring.
  const addSection = (items: LegendItem[], section?: LegendSection): LegendSection[] =>
    items.length > 0 ? [{ ...section, items }] : [];
  // This builds a new array and doesn't push into the given one: `makeOptions` passes a shallow
  // copy whose `sections` is still the array of the chart's options, and pushing would add the
  // series again with each drawing.
  legend.sections = [
    ...addSection(getSeriesItems(chart, legend.orientation === 'vertical'), legend.seriesSection),
    ...(legend.sections ?? []),
    ...addSection(_getRefObjItems(chart), legend.referenceObjectSection),
  ];
}

/** Whether people can ask for what lies behind the series. */
export function isLegendDrillable(chart: Chart): boolean {
  // One of three grounds is enough. The last is a cached flag, compared with `true`, so an entry
  // that isn't there counts as no.
  const { drilling, multiSeriesDrilling } = chart.Options;
  if (drilling === 'on' || drilling === 'seriesOnly') return true;
  if (isPie(chart) && multiSeriesDrilling === 'on') return true;
  return chart.getOptionsCache().getFromCache('hasDrillableSeries') === true;
}

export function _getRefObjItems(chart: Chart): LegendItem[] {
  const items: LegendItem[] = [];
  for (const refObj of Data.getRefObjs(chart)) {
    // Unlike series, reference objects know no automatic case here: they need both a plain 'on'
    // and a text. Null entries are skipped too.
    if (refObj?.displayInLegend !== 'on' || !refObj.text) continue;
    items.push({
      symbolType: RefObjUtils.getType(refObj) === 'area' ? 'square' : 'line',
      text: refObj.text,
      color: RefObjUtils.getColor(chart, refObj),
      lineStyle: refObj.lineStyle ?? undefined,
      lineWidth: RefObjUtils.getLineWidth(refObj),
      categories: RefObjUtils.getRefObjCategories(refObj) as string[],
      categoryVisibility: RefObjUtils.isObjRendered(chart, refObj) ? 'visible' : 'hidden',
      shortDesc: refObj.shortDesc ?? undefined,
      svgStyle: refObj.style ?? refObj.svgStyle ?? undefined,
      svgClassName: refObj.className ?? refObj.svgClassName ?? undefined,
      drilling: 'off',
    });
  }
  // Objects that aren't rendered are still in this list, marked as hidden, so their items don't
  // vanish from the legend.
  return items;
}

function getSeriesItems(chart: Chart, isVertical: boolean): LegendItem[] {
  if (isPie(chart)) return getSliceItems(chart);
  // A legend beside a stack lists what stands on top first.
  const isReversed = isVertical && Data.isStacked(chart) && !isHorizontal(chart);
  // The items come out by axis, then by stack, then by series. With A and D in stack s1, C in s2
  // and B on the second axis, the order is A, D, C, B; reversed it is D, A, C, B, since only the
  // items within a stack turn around.
  const items: LegendItem[] = [];
  for (const isOnY2 of [false, true]) {
    // A Map keeps its keys in the order of insertion, so stacks follow the first listed series of
    // each. Charts that aren't stacked use one key for all.
    const itemsByStack = new Map<string, LegendItem[]>();
    for (let i = 0; i < Data.getSeriesCount(chart); i++) {
      if (Data.isAssignedToY2(chart, i) !== isOnY2 || !isInLegend(chart, i)) continue;
      const stack = Data.isStacked(chart) ? String(Data.getStackCategory(chart, i)) : '';
      itemsByStack.set(stack, [...(itemsByStack.get(stack) ?? []), makeSeriesItem(chart, i)]);
    }
    // The items are appended to `items` itself, so the second round adds to the first and the
    // returned list can be ignored.
    _getSeriesItemsForAxis(itemsByStack, [...itemsByStack.keys()], isReversed, items);
  }
  return items;
}

/** Puts the items of one category after those of another. */
export function _getSeriesItemsForAxis(
  itemsByCategory: ReadonlyMap<string, LegendItem[]>,
  categories: readonly string[],
  isReversed: boolean,
  items: LegendItem[],
): LegendItem[] {
  for (const category of categories) {
    const own = itemsByCategory.get(category) ?? [];
    // `toReversed` makes a copy, which leaves the lists in the map as they were. A category
    // without items adds nothing.
    items.push(...(isReversed ? own.toReversed() : own));
  }
  return items;
}

/** In the order of the slices, with one item for all small ones. */
function getSliceItems(chart: Chart): LegendItem[] {
  const indexes = getRenderedSeriesIndices(chart).filter((i) => isInLegend(chart, i));
  const items = indexes.map((i) => makeSeriesItem(chart, i));
  const { hiddenCategories, multiSeriesDrilling, translations, styleDefaults, sorting } = chart.Options;
  const isHidden = hiddenCategories?.includes(OTHER_ID) ?? false;
  // Without a positive sum behind it there is no such slice, and so no item.
  if (getOtherVal(chart) <= 0) return items;
  // The id serves as the item's only category as well, the same one that is looked up in
  // `hiddenCategories` above.
  const other: LegendItem = {
    id: OTHER_ID,
    text: translations?.labelOther,
    categories: [OTHER_ID],
    categoryVisibility: isHidden ? 'hidden' : 'visible',
    color: styleDefaults.otherColor,
    drilling: multiSeriesDrilling,
  };
  // The gathered item goes to the front for ascending order only; any other sorting, or none, puts
  // it last.
  return sorting === 'ascending' ? [other, ...items] : [...items, other];
}

/** Series that have no name, or have it in the drawing, are listed only if they ask for it. */
function isInLegend(chart: Chart, seriesIndex: number): boolean {
  // A value other than 'auto' decides alone: 'on' lists even a series without a name, and anything
  // else leaves out one that has a name. The checks below are for 'auto' only.
  const displayed = Data.getSeriesItem(chart, seriesIndex)?.displayInLegend ?? 'auto';
  if (displayed !== 'auto') return displayed === 'on';
  if (!Data.getSeriesLabel(chart, seriesIndex)) return false;
  return !isStock(chart) && !(hasSlices(chart) && !isPie(chart)) && !isFunnel(chart);
}

function makeSeriesItem(chart: Chart, seriesIndex: number): LegendItem {
  const series = Data.getSeriesItem(chart, seriesIndex);
  const categories = Data.getCategories(chart, seriesIndex) as string[];
  // The categories are copied, so a change to the item's list can't reach the data of the chart.
  return {
    id: Data.getSeries(chart, seriesIndex) as string,
    text: Data.getSeriesLabel(chart, seriesIndex),
    categories: [...categories],
    categoryVisibility: Data.isSeriesRendered(chart, seriesIndex) ? 'visible' : 'hidden',
    shortDesc: typeof series?.shortDesc === 'string' ? series.shortDesc : undefined,
    drilling: Data.isSeriesDrillable(chart, seriesIndex) ? 'on' : 'off',
    ...getSymbol(chart, seriesIndex),
    // This is a function so that color and data are looked up when somebody asks, not when the
    // legend is made. It holds on to the chart and the index.
    _getDataContext: () => ({
      id: Data.getSeries(chart, seriesIndex),
      series: Data.getSeriesLabel(chart, seriesIndex),
      color: Styles.getColor(chart, seriesIndex),
      seriesData: Data.getSeriesDataForContext(chart, seriesIndex),
    }),
  };
}

/** A small picture of what the series is drawn as. */
function getSymbol(chart: Chart, seriesIndex: number): LegendItem {
  const type = Data.getSeriesType(chart, seriesIndex);
  const color = Styles.getColor(chart, seriesIndex);
  const pattern = Styles.getPattern(chart, seriesIndex) ?? undefined;
  // Box plots go first because their look doesn't depend on the type of the series.
  if (isBoxPlot(chart)) return { symbolType: 'boxPlot', _boxPlot: getBoxPlotLook(chart, seriesIndex) };
  const hasMarkers = !isBLAC(chart) || Styles.isMarkerDisplayed(chart, seriesIndex);
  const marker: LegendItem = {
    markerShape: Styles.getMarkerShape(chart, seriesIndex),
    markerColor: Styles.getMarkerColor(chart, seriesIndex),
  };
  // What isn't drawn as a line shows its color and pattern. Marker shape and color join them only
  // on charts that are neither `isBLAC` nor made of slices.
  if (type !== 'line' && type !== 'lineWithArea') {
    const shape = isBLAC(chart) || hasSlices(chart) ? {} : marker;
    return { symbolType: 'marker', color, pattern, ...shape };
  }
  // With the line itself turned off, only a marker can stand for the series, whatever `hasMarkers`
  // says. Otherwise `hasMarkers` chooses between 'lineWithMarker' and 'line'.
  if (Styles.getLineType(chart, seriesIndex) === 'none') return { symbolType: 'marker', color, ...marker };
  return {
    symbolType: hasMarkers ? 'lineWithMarker' : 'line',
    color,
    lineStyle: Styles.getLineStyle(chart, seriesIndex),
    lineWidth: Styles.getLineWidth(chart, seriesIndex),
    ...marker,
  };
}

function getBoxPlotLook(chart: Chart, seriesIndex: number): Record<string, unknown> {
  const color = Styles.getColor(chart, seriesIndex);
  // The series color is only the default: a series that sets just `q2Color` in `boxPlot` still
  // gets its own color for `q3Color`.
  return { q2Color: color, q3Color: color, ...Data.getSeriesItem(chart, seriesIndex)?.boxPlot };
}
