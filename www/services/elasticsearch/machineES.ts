import type { Machine } from '../records';
import { BaseEs, type Query, type SearchRequest } from './baseEs';

const INDEX = 'machine-index';
const TYPE = 'machine';
export const DATASTREAM = 'metric-stream';
export const KPI_DATASTREAM = 'metric';
/** The indicator that tells by how many percent a machine is behind its plan. */
export const BEHIND_PLAN = 'behindPlan';
const SCHEDULE_TYPE = 'maintenanceSchedule';
const MOST_HITS = 5000;
/** A search gives no more at once. */
export const MOST_VALUES = 10_000;

export interface Metric {
  /** The metric or key indicator. */
  id: string;
  /** The machine. */
  entityId: string;
  eventTime: number;
  numericValue?: number;
  booleanValue?: boolean;
  type: string;
}

export interface MetricValue {
  time: number;
  /** The value, under the indicator's id. */
  data: Record<string, number | boolean | undefined>;
}

export interface MaintenanceSchedule {
  machineId: string;
  machineName?: string;
  startTime: number;
  endTime: number;
}

/** Something that has happened at a machine. */
export interface MachineEvent {
  eventTime: number;
  /** Set for what lasts. */
  endTime?: number;
  /** The machine's state from then on, or the product that was made. */
  textValue?: string;
}

type MetricKind = 'PREDICTION' | 'ANOMALY' | 'TREND_NELSON';

function isMachine(machineId: string, isOpenSearch: boolean): Query {
  return { [isOpenSearch ? 'term' : 'match']: { entityId: machineId } };
}

/**
 * Searches machines and what their sensors measured. Metrics live in one of two storages; `isOpenSearch` chooses
 * the newer one, which is the default.
 */
export class MachineES extends BaseEs {
  /** The machines that meet all conditions. */
  findMachines(filter: Query[]): Promise<Machine[]> {
    return this.searchSources({
      index: INDEX,
      type: TYPE,
      body: { size: MOST_HITS, query: { bool: { filter } } },
    });
  }

  getFactoryMachines(factory: string, type?: string): Promise<Machine[]> {
    const must: Query[] = [{ match: { factory } }];
    if (type) must.push({ match: { 'type.raw': type } });
    return this.searchSources({
      index: INDEX,
      type: TYPE,
      body: { size: MOST_HITS, query: { bool: { must } } },
    });
  }

  /** The values of one indicator of a machine between two times, neither included. */
  async getMachineKpiHistory(
    machineId: string,
    indicatorId: string,
    since: number,
    until: number,
    limit?: number,
    descending?: boolean,
    isOpenSearch = true,
  ): Promise<MetricValue[]> {
    const filter = [
      { term: { id: indicatorId } },
      isMachine(machineId, isOpenSearch),
      { range: { eventTime: { gt: since, lt: until } } },
    ];
    const body = {
      size: limit || MOST_VALUES,
      query: { bool: { filter } },
      sort: [{ eventTime: descending ? 'desc' : 'asc' }],
      _source: ['eventTime', 'numericValue', 'booleanValue'],
    };
    const metrics = await this.searchSources<Metric>(this.#inStorage(isOpenSearch, body));
    return metrics.map(({ eventTime, numericValue, booleanValue }) => ({
      time: eventTime,
      data: { [indicatorId]: numericValue ?? booleanValue },
    }));
  }

  /** The changes of a machine's state since a time, or the products that it has finished since then; oldest first. */
  getMachineEvents(machineId: string, type: 'STATE' | 'PRODUCT', since: number): Promise<MachineEvent[]> {
    const end = type === 'PRODUCT' ? 'endTime' : 'eventTime';
    const filter = [{ term: { type } }, isMachine(machineId, true), { range: { [end]: { gte: since } } }];
    return this.searchSources(
      this.#inStorage(true, { size: MOST_HITS, query: { bool: { filter } }, sort: 'eventTime' }),
    );
  }

  getMachinePredictionCount(
    machineId: string | undefined,
    since: number,
    until: number,
    isOpenSearch = true,
  ) {
    return this.#countKind('PREDICTION', { gte: since, lte: until }, machineId, isOpenSearch);
  }

  /** The newest anomalies after a time, handed back oldest first. */
  async getMachineAnomalyHits(
    machineId: string | undefined,
    anomalyIds: string[] | undefined,
    since: number,
    isOpenSearch = true,
  ): Promise<Metric[]> {
    const filter = this.#makeKindFilter('ANOMALY', { gt: since }, machineId, isOpenSearch);
    if (anomalyIds) filter.push({ terms: { id: anomalyIds } });
    const body = { size: MOST_HITS, query: { bool: { filter } }, sort: [{ eventTime: 'desc' }] };
    return (await this.searchSources<Metric>(this.#inStorage(isOpenSearch, body))).reverse();
  }

  getMachineAnomalyCount(machineId: string | undefined, since: number, isOpenSearch = true): Promise<number> {
    return this.#countKind('ANOMALY', { gt: since }, machineId, isOpenSearch);
  }

  getMachineTrendHits(machineId: string | undefined, since = 0, isOpenSearch = true): Promise<Metric[]> {
    const filter = this.#makeKindFilter('TREND_NELSON', { gt: since }, machineId, isOpenSearch);
    const body = { size: MOST_HITS, query: { bool: { filter } }, sort: 'eventTime' };
    return this.searchSources(this.#inStorage(isOpenSearch, body));
  }

  getMachineTrendCount(machineId: string | undefined, since: number, isOpenSearch = true): Promise<number> {
    return this.#countKind('TREND_NELSON', { gt: since }, machineId, isOpenSearch);
  }

  async getMaintenanceSchedules(
    factoryId: string,
    startTime: number,
    endTime: number,
  ): Promise<MaintenanceSchedule[]> {
    const ofFactory = {
      parent_type: TYPE,
      query: { term: { factory: factoryId } },
      inner_hits: { name: 'machine', _source: ['id', 'name'] },
    };
    const filter = [
      { has_parent: ofFactory },
      { range: { startTime: { gte: startTime } } },
      { range: { endTime: { lte: endTime } } },
    ];
    const { hits } = await this._client.search<MaintenanceSchedule>({
      index: INDEX,
      type: SCHEDULE_TYPE,
      body: { query: { bool: { filter } }, _source: ['startTime', 'endTime'] },
    });
    return hits.hits.map(({ _source: { startTime, endTime }, _parent, inner_hits }) => {
      const machine = inner_hits?.machine.hits.hits[0]?._source as Partial<Machine> | undefined;
      return {
        machineId: machine?.id || (_parent as string),
        machineName: machine?.name,
        startTime,
        endTime,
      };
    });
  }

  #countKind(
    kind: MetricKind,
    time: Query,
    machineId: string | undefined,
    isOpenSearch: boolean,
  ): Promise<number> {
    const filter = this.#makeKindFilter(kind, time, machineId, isOpenSearch);
    return this.count(
      this.#inStorage(isOpenSearch, { size: 0, query: { bool: { filter } }, sort: 'eventTime' }),
    );
  }

  /** @param time limits of the event time; without a machine the clauses cover all */
  #makeKindFilter(
    kind: MetricKind,
    time: Query,
    machineId: string | undefined,
    isOpenSearch: boolean,
  ): Query[] {
    return [
      { term: { [isOpenSearch ? 'type' : 'type.raw']: kind } },
      { range: { eventTime: time } },
      ...(isOpenSearch ? [] : [{ match: { lastKnown: false } }]),
      ...(machineId ? [isMachine(machineId, isOpenSearch)] : []),
    ];
  }

  #inStorage(isOpenSearch: boolean, body: Record<string, unknown>): SearchRequest {
    return isOpenSearch
      ? { index: DATASTREAM, type: KPI_DATASTREAM, body }
      : { index: INDEX, type: 'metric', body };
  }
}
