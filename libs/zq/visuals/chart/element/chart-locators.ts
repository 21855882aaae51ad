/** The names of a chart's parts, as tests write them and as the chart does. */
import type { SubIdLocator } from 'zqs/zqcomponentcore';

/**
 * Turns [1, 0] into "[1][0]". The cast checks nothing, so the locator must bring a list of
 * indexes.
 */
const toPath = (indexes: unknown): string => (indexes as number[]).map((index) => `[${index}]`).join('');
const readIndexes = (subId: string): number[] =>
  Array.from(subId.matchAll(/\[(\d+)\]/g), ([, index]) => Number(index));

/**
 * The strings built here have to agree with those that LumoChartAutomation reads and writes; a
 * change to one side needs the same change on the other.
 */
export function convertLocatorToSubId(locator: SubIdLocator): string {
  const { subId, axis, index, indexPath, itemIndex, sectionIndexPath, seriesIndex } = locator;
  switch (subId) {
    case 'zq-chart-item':
      return `dataItem[${seriesIndex}][${itemIndex}]`;
    case 'zq-chart-group':
      return `group${toPath(indexPath)}`;
    case 'zq-chart-series':
      return `series[${index}]`;
    case 'zq-chart-axis-title':
      return `${axis}:title`;
    case 'zq-chart-reference-object':
      return `${axis}:referenceObject[${index}]`;
    case 'zq-legend-item':
      // With the section path [0, 1] and item 2 this gives "legend:section[0][1]:item[2]".
      return `legend:section${toPath(sectionIndexPath)}:item[${itemIndex}]`;
    case 'zq-chart-tooltip':
      return 'tooltip';
    case 'zq-chart-pie-center-label':
      return 'pieCenterLabel';
    default:
      // Names without a case pass through unchanged, which lets "plotArea" reach the automation as
      // it is.
      return subId;
  }
}

/** An empty record for a part without a name outside. */
export function convertSubIdToLocator(subId: string): Partial<SubIdLocator> {
  const indexes = readIndexes(subId);
  if (subId === 'tooltip') return { subId: 'zq-chart-tooltip' };
  if (subId === 'pieCenterLabel') return { subId: 'zq-chart-pie-center-label' };
  if (subId.startsWith('dataItem')) {
    return { subId: 'zq-chart-item', seriesIndex: indexes[0], itemIndex: indexes[1] };
  }
  if (subId.startsWith('group')) return { subId: 'zq-chart-group', indexPath: indexes };
  if (subId.startsWith('series')) return { subId: 'zq-chart-series', index: indexes[0] };
  if (subId.startsWith('legend')) {
    // The last index is the item and all before it are the path of its section:
    // "legend:section[0][1]:item[2]" reads as [0, 1, 2], so the path is [0, 1] and the item 2.
    return {
      subId: 'zq-legend-item',
      sectionIndexPath: indexes.slice(0, -1),
      itemIndex: indexes[indexes.length - 1],
    };
  }
  // What is left is taken as an axis and its part, as in "yAxis:referenceObject[1]".
  const [axis, part] = subId.split(':');
  if (part === 'title') return { subId: 'zq-chart-axis-title', axis };
  if (part?.startsWith('referenceObject')) {
    return { subId: 'zq-chart-reference-object', axis, index: indexes[0] };
  }
  return {};
}
