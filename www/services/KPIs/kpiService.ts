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

  /** Reads anew what the indicators go by. */
  async load(): Promise<void> {
    await Promise.all(this.all.map((kpi) => kpi.load()));
  }
}

export const kpiService = new KPIService();
