import { KeyUtils } from 'zqs/zqcore-base';

/** The id of an item that has none of its own. */
export function createDataItemId(series: unknown, group: unknown): string {
  return JSON.stringify([series, group]);
}

/** Ids and keys may be records, such as those of data providers. */
export function isEqualId(id1: unknown, id2: unknown): boolean {
  return KeyUtils.equals(id1, id2);
}

/** Says by its value which item it is, so that it can be found again after the chart was drawn anew. */
export class LumoChartDataItem {
  constructor(
    readonly id: unknown,
    readonly series: unknown,
    readonly group: unknown,
  ) {}

  equals(other: unknown): boolean {
    return isEqualId(this, other);
  }
}
