/** The style classes and inline styles of shapes. */
import type { Chart } from '../../chart';
import * as Types from '../chart-types';
import type { Index } from '../items';
import type { ShapeStyles } from '../options';
import { getSeriesItem } from '../series';
import { getItemLook, getNestedLook } from './levels';

/**
 * A level may be missing, as when an item is only a number. The searches below step over it.
 */
type Level = ShapeStyles | null | undefined;

/**
 * The first level with a name wins, and names are not joined. The level counts before the key:
 * with `svgClassName` "a" on an item and `className` "b" on its series, the answer is "a". An
 * empty name counts as none.
 */
function findClassName(levels: readonly Level[]): string | null {
  for (const level of levels) {
    const name = level?.className || level?.svgClassName;
    if (name) return name;
  }
  return null;
}

/**
 * Styles are not merged, so an item that sets only a fill hides the whole style of its series. An
 * empty object counts as a style too and ends the search.
 */
function findStyle(levels: readonly Level[]): object | null {
  for (const level of levels) {
    const style = level?.style || level?.svgStyle;
    if (style) return style;
  }
  return null;
}

function getItemLevels(chart: Chart, seriesIndex: number, groupIndex: Index): Level[] {
  return [getItemLook(chart, seriesIndex, groupIndex), getSeriesItem(chart, seriesIndex)];
}

export function getClassName(chart: Chart, seriesIndex: number, groupIndex?: Index): string | null {
  return findClassName(getItemLevels(chart, seriesIndex, groupIndex));
}

export function getStyle(chart: Chart, seriesIndex: number, groupIndex?: Index): object | null {
  return findStyle(getItemLevels(chart, seriesIndex, groupIndex));
}

/**
 * Gives the area keys of a series the names that findClassName and findStyle read. Where they are
 * not set, the area takes the class or style of the series itself.
 */
function getAreaLevels(chart: Chart, seriesIndex: number): Level[] {
  const series = getSeriesItem(chart, seriesIndex);
  const area = series && {
    className: series.areaClassName,
    svgClassName: series.areaSvgClassName,
    style: series.areaStyle,
    svgStyle: series.areaSvgStyle,
  };
  return [area, series];
}

export function getAreaClassName(chart: Chart, seriesIndex: number): string | null {
  return findClassName(getAreaLevels(chart, seriesIndex));
}

export function getAreaStyle(chart: Chart, seriesIndex: number): object | null {
  return findStyle(getAreaLevels(chart, seriesIndex));
}

/** Where there is nothing but markers, the series' own styles are meant for them. */
function getMarkerLevels(chart: Chart, seriesIndex: number, groupIndex: Index, itemIndex: Index): Level[] {
  const series = getSeriesItem(chart, seriesIndex);
  const marker = series && {
    className: series.markerClassName,
    svgClassName: series.markerSvgClassName,
    style: series.markerStyle,
    svgStyle: series.markerSvgStyle,
  };
  // The order runs from the most specific level to the least, as the searches stop at the first
  // hit. Where the last level is null, the series' own class and style don't reach its markers.
  return [
    getNestedLook(chart, seriesIndex, groupIndex, itemIndex),
    getItemLook(chart, seriesIndex, groupIndex),
    marker,
    Types.isScatterBubble(chart) ? series : null,
  ];
}

export function getMarkerClassName(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): string | null {
  return findClassName(getMarkerLevels(chart, seriesIndex, groupIndex, itemIndex));
}

export function getMarkerStyle(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): object | null {
  return findStyle(getMarkerLevels(chart, seriesIndex, groupIndex, itemIndex));
}
