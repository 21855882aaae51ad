import type { ProductionPlan } from '../../services/records';
import type { ProductionReport } from '../../services/rest/workOrderRest';

export type Kind = 'actual' | 'reject' | 'scrap';

/** What the user has entered beside a plan: amounts to add to its totals, and why there were rejects and scrap. */
export interface Entry {
  actual: number;
  reject: number;
  scrap: number;
  rejectReason: string;
  rejectDetails: string;
  scrapReason: string;
  scrapDetails: string;
}

/** Reasons go with their amounts only. */
export function makeReport(plan: ProductionPlan, entry: Entry): ProductionReport {
  const { startTime, endTime, product, factory, routingTask, operator, workOrderNumber } = plan;
  const { rejectReason, rejectDetails, scrapReason, scrapDetails } = entry;
  return {
    startTime,
    endTime,
    product,
    factory,
    routingTask,
    operator,
    workOrderNumber,
    actualQuantity: entry.actual,
    rejectQuantity: entry.reject,
    scrapQuantity: entry.scrap,
    ...(entry.reject > 0 && { rejectReason, rejectDetails }),
    ...(entry.scrap > 0 && { scrapReason, scrapDetails }),
  };
}

interface FailedReport {
  entry: Entry;
  /** The totals that the amounts were to be added to. */
  totals: number[];
}

const failedReports = new Map<string, FailedReport>();

function getTotals({ actualQuantity, rejectQuantity, scrapQuantity }: ProductionPlan): number[] {
  return [actualQuantity, rejectQuantity, scrapQuantity];
}

/** Keeps what was entered, so that nobody has to do it again. */
export function keepFailedReport(plan: ProductionPlan, entry: Entry): void {
  failedReports.set(plan.id, { entry, totals: getTotals(plan) });
}

/**
 * Gives back what could not be reported for a plan, once. When its totals have changed since, the server may have got
 * the report although its answer was lost.
 */
export function takeFailedReport(plan: ProductionPlan): { entry: Entry; mayBeBooked: boolean } | undefined {
  const report = failedReports.get(plan.id);
  if (!report) return undefined;
  failedReports.delete(plan.id);
  const totals = getTotals(plan);
  return { entry: report.entry, mayBeBooked: report.totals.some((total, i) => total !== totals[i]) };
}
