import { BaseEs, type Query } from './baseEs';
import { BEHIND_PLAN, DATASTREAM, KPI_DATASTREAM, type Metric, MOST_VALUES } from './machineES';

/** Milliseconds. The server looks at every machine's plan more often than this. */
const LATEST = 3_600_000;

/** Searches how the machines do against their production plans. */
class BehindPlanService extends BaseEs {
  /** The percentages by which machines are behind their plans now, by machine id. */
  async getBehindPlan(now = Date.now()): Promise<Map<string, number>> {
    const values = await this.#findEvents({ id: BEHIND_PLAN }, { eventTime: { gt: now - LATEST } });
    return new Map(values.map(({ entityId, numericValue = 0 }) => [entityId, numericValue]));
  }

  /** The ids of the machines that have manufactured something since a time. */
  async getProducers(since: number): Promise<Set<string>> {
    const products = await this.#findEvents({ type: 'PRODUCT' }, { endTime: { gte: since } });
    return new Set(products.map(({ entityId }) => entityId));
  }

  /** Oldest first. */
  #findEvents(term: Query, range: Query): Promise<Metric[]> {
    const filter = [{ term }, { range }];
    return this.searchSources({
      index: DATASTREAM,
      type: KPI_DATASTREAM,
      body: { size: MOST_VALUES, query: { bool: { filter } }, sort: 'eventTime' },
    });
  }
}

export const behindPlanService = new BehindPlanService();
