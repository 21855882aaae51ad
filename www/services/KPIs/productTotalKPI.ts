/*
 * Counts the machines whose ids are in a set that each load reads anew, starting from local
 * midnight of the current day.
 */
import dayjs from 'dayjs';
import { behindPlanService } from '../elasticsearch/behindPlanService';
import type { Machine } from '../records';
import { TotalCountKPI } from './totalCountKPI';

/** The machines that have finished products today. */
export class ProductTotalKPI extends TotalCountKPI {
  /**
   * Empty until the first load, so no machine counts before it. A load that fails leaves the
   * former set in place.
   */
  #producers = new Set<string>();

  constructor() {
    super({ id: 'products', style: 'metric-blue', tooltip: 'productTotalTip', color: '#0a6aa1' });
  }

  override async load(): Promise<void> {
    this.#producers = await behindPlanService.getProducers(dayjs().startOf('day').valueOf());
  }

  override predicate({ id }: Machine): boolean {
    return this.#producers.has(id);
  }
}
