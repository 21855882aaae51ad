import ko from 'knockout';
import { type BaseKPI, TOTAL } from './baseKPI';
import { BehindPlanKPI } from './behindPlanKPI';
import { MachineStatePercentileKPI } from './machineStatePercentileKPI';
import { ProductTotalKPI } from './productTotalKPI';
import { QuantityKPI } from './quantityKPI';
import { TotalCountKPI } from './totalCountKPI';

/** Holds all key performance indicators. The first one is shown until the user chooses another. */
class KPIService {
  readonly all: readonly BaseKPI[] = [
    new TotalCountKPI({ id: TOTAL, style: 'metric-accent', tooltip: 'totalTip', color: '#0a506b' }),
    new MachineStatePercentileKPI(),
    new BehindPlanKPI(),
    new ProductTotalKPI(),
    new QuantityKPI(),
  ];

  /** Those whose figures could not be read the last time. */
  readonly missing = ko.observableArray<BaseKPI>();

  /** Reads anew what the indicators go by, and gives those that fail. They leave the others as they are. */
  async load(): Promise<BaseKPI[]> {
    const results = await Promise.allSettled(this.all.map((kpi) => kpi.load()));
    const missing = this.all.filter((_, i) => results[i].status === 'rejected');
    for (const result of results) if (result.status === 'rejected') console.error(result.reason);
    return missing;
  }
}

export const kpiService = new KPIService();
