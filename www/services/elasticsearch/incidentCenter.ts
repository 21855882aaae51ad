/*
 * Builds search requests for incidents and runs some of them. The filters are observables on the
 * instance, and only the body for the incident view takes them into account; searches by text, id
 * or asset leave them aside. Two methods just return a body for the caller to send, while the
 * others send theirs through the base class and give back records or, for the summary, figures per
 * rule.
 */
import ko from 'knockout';
import config from '../../config';
import type { Incident } from '../records';
import { BaseEs, type Query } from './baseEs';

const INDEX = 'incident-index';
const TYPE = 'incident';
const NEWEST_FIRST = [{ incidentTime: 'desc' }];
/** The value of a filter that lets everything through. */
const ALL = 'ALL';
/**
 * The cap for one asset's incidents; any beyond it are left out of the answer.
 */
const MOST_INCIDENTS = 5000;

interface IncidentBody {
  size: number;
  from: number;
  sort: typeof NEWEST_FIRST;
  query: Query;
  /**
   * Lets the body pass as the open record that a search request asks for, which an interface
   * without an index signature would not.
   */
  [member: string]: unknown;
}

export interface RuleSummary {
  /** The rule. */
  id: string;
  totalCount: number;
  last7DaysCount: number;
  /**
   * One bucket per day: key is the day's start in milliseconds, key_as_string its weekday, as the
   * format "E" gives it.
   */
  last7DaysHistogram: { buckets: { key: number; key_as_string: string; doc_count: number }[] };
}

type Filter<T> = ko.Observable<T | typeof ALL | undefined>;

/**
 * An empty string counts as not set, just like undefined and ALL.
 */
function isSet<T>(value: T | typeof ALL | undefined): value is T {
  return Boolean(value) && value !== ALL;
}

/**
 * Affected objects are matched by a nested query, in which the field needs its full path, even
 * inside the nested part.
 */
function concernsAsset(assetId: string): Query {
  const path = 'contextInformation.affectedObjects';
  return { nested: { path, query: { bool: { filter: { term: { [`${path}.id`]: assetId } } } } } };
}

/** Searches incidents. A filter stays set until somebody changes it, also while other screens are shown. */
export class IncidentCenter extends BaseEs {
  readonly _priorityFilter: Filter<string> = ko.observable();
  readonly _statusFilter: Filter<string> = ko.observable();
  readonly _typeFilter: Filter<string> = ko.observable();
  readonly _ruleFilter: Filter<string> = ko.observable();
  readonly _dateFilter: Filter<{ from: number; to: number }> = ko.observable();
  /** Only the first text is searched for. */
  readonly _textFilter: ko.Observable<string[] | undefined> = ko.observable();

  /**
   * The last word may be incomplete, as it is matched as a prefix. An empty text adds no
   * condition, so that every incident matches.
   */
  searchForIncident(text: string): Query {
    const filter = text ? [{ match_phrase_prefix: { summary: { query: text, max_expansions: 10 } } }] : [];
    return { bool: { should: [], filter } };
  }

  /** Some of the incidents that a text finds, those first that have changed last. */
  findIncidents(text: string, from: number, size: number): Promise<Incident[]> {
    const sort = [{ lastModifiedTime: 'desc' }];
    const body = { size, from, sort, query: this.searchForIncident(text) };
    return this.searchSources({ index: INDEX, type: TYPE, body });
  }

  /** An incident as it is now. */
  async findIncident(id: string): Promise<Incident | undefined> {
    // Without a hit the list is empty, and its first element is undefined.
    const body = { size: 1, query: { bool: { filter: { term: { id } } } } };
    return (await this.searchSources<Incident>({ index: INDEX, type: TYPE, body }))[0];
  }

  /**
   * Reads the filters without peek, so a computed that calls this runs again when one of them
   * changes.
   */
  getIncidentViewQuery(): IncidentBody {
    return this.#makeBody(this.#makeFilterQuery());
  }

  getAssetIncidentQuery(assetId: string): IncidentBody {
    return this.#makeBody(concernsAsset(assetId));
  }

  async getIncidentSummary(): Promise<RuleSummary[]> {
    const last7DaysHistogram = { date_histogram: { field: 'incidentTime', interval: 'day', format: 'E' } };
    const last7Days = {
      filter: { range: { incidentTime: { gte: 'now-7d/d' } } },
      aggs: { last7DaysHistogram },
    };
    // Size 0 leaves out the incidents themselves and brings only the figures. The names perRule,
    // last7Days and last7DaysHistogram come back as members of the answer, so they must match what
    // is read below.
    const body = { size: 0, aggs: { perRule: { terms: { field: 'rule' }, aggs: { last7Days } } } };
    const { aggregations } = await this._client.search({ index: INDEX, type: TYPE, body });
    return aggregations.perRule.buckets.map(
      (bucket: {
        key: string;
        doc_count: number;
        last7Days: { doc_count: number } & Omit<RuleSummary, 'id'>;
      }) => ({
        id: bucket.key,
        totalCount: bucket.doc_count,
        last7DaysCount: bucket.last7Days.doc_count,
        last7DaysHistogram: bucket.last7Days.last7DaysHistogram,
      }),
    );
  }

  getIncidentsByAsset(assetId: string): Promise<Incident[]> {
    // Asks for no sort order, unlike the bodies made by #makeBody, so callers can't count on the
    // newest coming first.
    const body = { size: MOST_INCIDENTS, query: concernsAsset(assetId) };
    return this.searchSources({ index: INDEX, type: TYPE, body });
  }

  #makeBody(query: Query): IncidentBody {
    return { size: config.FETCH_SIZE, from: 0, sort: NEWEST_FIRST, query };
  }

  #makeFilterQuery(): Query {
    const filter: Query[] = [];
    // The keys are the field names in the index, which is why the status filter stands under
    // state. With priority "HIGH" and the rest unset or ALL, the loop adds a single term
    // condition.
    const exactFilters = {
      priority: this._priorityFilter(),
      state: this._statusFilter(),
      type: this._typeFilter(),
      rule: this._ruleFilter(),
    };
    for (const [field, value] of Object.entries(exactFilters)) {
      if (isSet(value)) filter.push({ term: { [field]: value } });
    }
    const dates = this._dateFilter();
    // Both ends belong to the range: an incident at exactly from or to is found.
    if (isSet(dates)) {
      filter.push(
        { range: { incidentTime: { gte: dates.from } } },
        { range: { incidentTime: { lte: dates.to } } },
      );
    }
    const [text] = this._textFilter() ?? [];
    if (text === undefined) return { bool: { must: { match_all: {} }, filter } };
    filter.push({ query_string: { query: text } });
    return { bool: { must: {}, filter } };
  }
}
