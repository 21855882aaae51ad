/*
 * Lets tests read an item by asking the automation of the inner chart for it. It asks for series
 * 0, as the drawing is made of a single series.
 */
import { Automation } from 'zqs/zqlumo-toolkit';
import type { SparkChart } from './spark-chart';

/** What tests are told of an item. */
export interface SparkItemRecord {
  borderColor: string | null;
  color: string;
  date: unknown;
  low: number | null;
  high: number | null;
  /** Of a range its length. */
  value: number | null;
}

export class LumoSparkChartAutomation extends Automation<SparkChart> {
  getDataItem(itemIndex: number): SparkItemRecord | null {
    const item = this._component.__getChart().getAutomation().getDataItem(0, itemIndex);
    if (!item) return null;
    const { borderColor, color, x, low, high, value } = item;
    // A low of 2 and a high of 5 give 3. If either end is null, the plain value stays.
    const length = low !== null && high !== null ? high - low : value;
    return { borderColor, color, date: x, low, high, value: length };
  }
}
