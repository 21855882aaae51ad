import { behindPlanService } from '../elasticsearch/behindPlanService';
import type { Machine } from '../records';
import { BaseKPI } from './baseKPI';

/** Percent; smaller delays come and go by themselves. */
const TOLERANCE = 5;

/** The machines that have made clearly less than planned. */
export class BehindPlanKPI extends BaseKPI {
  #percentages = new Map<string, number>();

  constructor() {
    super({ id: 'behindPlan', style: 'metric-orange', tooltip: 'behindPlan', color: '#c8590f' });
  }

  override async load(): Promise<void> {
    this.#percentages = await behindPlanService.getBehindPlan();
  }

  predicate({ id }: Machine): boolean {
    return (this.#percentages.get(id) ?? 0) > TOLERANCE;
  }
}
