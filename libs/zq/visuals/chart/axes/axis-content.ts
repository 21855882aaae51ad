import type { AxisContent, AxisGroup } from '../../axis/axis-options';
import type { Chart } from '../chart';
import { calcGroupZ } from '../model/average-weight';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { isGridShifted } from './axis-parts';
import { getAxisOffset } from './viewport';

/** A group without any weight is still there. */
const LEAST_GROUP_RATIO = 0.05;

/** What the x axis needs to know of the data, by reference. */
export function getXAxisContent(chart: Chart): AxisContent {
  if (Types.hasGroupAxis(chart)) return getGroupContent(chart);
  return Types.hasTimeAxis(chart) ? getTimeContent(chart) : {};
}

function getGroupContent(chart: Chart): AxisContent {
  const { drilling, styleDefaults } = chart.getOptions();
  const { groupSeparators } = styleDefaults;
  return {
    groups: getGroups(chart),
    groupWidthRatios: getGroupWidthRatios(chart),
    offset: getAxisOffset(chart),
    isGridAtLabels: !isGridShifted(chart),
    isDrillable: drilling === 'on',
    separatorColor: groupSeparators?.rendered === 'on' ? groupSeparators.color : null,
  };
}

/** The same list as long as the options are the same, by which the axis remembers what it knows of it. */
function getGroups(chart: Chart): readonly AxisGroup[] {
  const { groups } = chart.getOptions();
  const count = Data.getGroupCount(chart);
  if (groups?.length && (Data.getNumLevels(chart) > 1 || groups.length >= count))
    return groups as AxisGroup[];
  return remember(chart, 'axisGroups', () => {
    // Items beyond the last group have no name but their place.
    return [...(groups ?? []), ...new Array(count - (groups?.length ?? 0)).fill('')] as AxisGroup[];
  });
}

/** Groups of heavier bars are wider than the others. */
function getGroupWidthRatios(chart: Chart): readonly number[] | null {
  const areAlike = chart.getOptionsCache().getFromCache('hasConstantZValue') === true;
  if (areAlike || Types.isPolar(chart) || !Data.hasBarSeries(chart)) return null;
  const average = chart.getOptions()._averageGroupZ ?? 1;
  return remember(chart, 'groupWidthRatios', () =>
    Array.from({ length: Data.getGroupCount(chart) }, (_, i) => {
      return Math.max(calcGroupZ(chart, i) / average, LEAST_GROUP_RATIO);
    }),
  );
}

/** Bars and boxes at the first and the last time need half their width beyond it. */
function getTimeContent(chart: Chart): AxisContent {
  const hasWidth =
    Data.hasBarSeries(chart) || Data.hasCandlestickSeries(chart) || Data.hasBoxPlotSeries(chart);
  const offset = hasWidth ? 0.5 : 0;
  if (Types.isMixedFrequency(chart)) return { itemCount: Data.getGroupCount(chart), offset };
  const times = remember(chart, 'groupTimes', () => {
    const all = Array.from({ length: Data.getGroupCount(chart) }, (_, i) => Data.getGroupLabel(chart, i));
    return (all as number[]).sort((a, b) => a - b);
  });
  return { times, offset };
}

function remember<V>(chart: Chart, key: string, make: () => V): V {
  const cache = chart.getOptionsCache();
  let value = cache.getFromCache(key) as V | undefined;
  if (value === undefined) {
    value = make();
    cache.putToCache(key, value);
  }
  return value;
}
