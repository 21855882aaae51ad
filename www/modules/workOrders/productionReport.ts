import { Draft } from '../../draft';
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

/** What waits for the user who comes back to a plan. */
interface KeptEntry {
  entry: Entry;
  /** The totals that the amounts were to be added to. Absent when they have never been sent. */
  totals?: number[];
}

function getTotals({ actualQuantity, rejectQuantity, scrapQuantity }: ProductionPlan): number[] {
  return [actualQuantity, rejectQuantity, scrapQuantity];
}

/** Keeps what is being entered beside a plan, so that nobody has to do it again. */
export class ReportDraft {
  readonly #draft: Draft<KeptEntry>;
  /** The plan's totals when it was sent, until the server says that it was booked. */
  #sentTotals?: number[];

  /** @param plan as it is known by now */
  constructor(public plan: ProductionPlan) {
    this.#draft = new Draft(`report ${plan.id}`);
  }

  /** Whether it was sent and may have been booked, although no answer has come. */
  get isDoubtful(): boolean {
    return this.#sentTotals !== undefined;
  }

  keep(entry: Entry): void {
    const isEmpty = Object.values(entry).every((value) => !value);
    this.#draft.write(isEmpty ? undefined : { entry, totals: this.#sentTotals });
  }

  keepSent(entry: Entry): void {
    this.#sentTotals = getTotals(this.plan);
    this.keep(entry);
  }

  forget(): void {
    this.#draft.write();
  }

  /**
   * Gives back what was kept. When the totals have changed since it was sent, the server may have got it although its
   * answer was lost.
   */
  read(): { entry: Entry; mayBeBooked: boolean } | undefined {
    const kept = this.#draft.read();
    if (!kept) return undefined;
    const totals = getTotals(this.plan);
    const mayBeBooked = kept.totals?.some((total, i) => total !== totals[i]) ?? false;
    if (!mayBeBooked) this.#sentTotals = kept.totals;
    return { entry: kept.entry, mayBeBooked };
  }
}
