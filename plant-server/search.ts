/*
 * Answers search requests over the plant's live records in the shape of a search engine's
 * response. A search picks a collection by index and type, filters it with the query, sorts what
 * it found and cuts out one page. Aggregations are worked out from everything found, not just from
 * the page. One context goes through the query and the aggregations; it carries the time, finds
 * parents and collects inner hits while documents are being matched.
 */
import type { Plant } from './plant';
import { type Document, matches, type Query, type QueryContext, QueryError, valuesOf } from './query';
import { DAY } from './time';

const DEFAULT_SIZE = 10;

interface SearchBody {
  query?: Query;
  from?: number;
  size?: number;
  sort?: string | Record<string, 'asc' | 'desc'>[];
  _source?: string[];
  aggs?: Record<string, Aggregation>;
}

/**
 * One of terms, filter and date_histogram says how to group; the inner aggs are then worked out
 * for each group.
 */
interface Aggregation {
  terms?: { field: string; size?: number };
  filter?: Query;
  date_histogram?: { field: string; interval: string; format?: string };
  aggs?: Record<string, Aggregation>;
}

/** The search interface over the plant's data. */
export class SearchService {
  constructor(private readonly plant: Plant) {}

  search(index: string, type: string, body: SearchBody, now: number): unknown {
    const documents = this.#findDocuments(index, type);
    // Keyed by the document object itself. It fills up as a side effect of matching, so the hits
    // can only be built after the filter has run.
    const innerHits = new Map<Document, Record<string, Document>>();
    const context: QueryContext = {
      now,
      findParent: (document) => this.#findParent(document),
      // Adds to the hits that the document already has, so that several names can stand side by
      // side.
      addInnerHit: (document, name, hit) =>
        innerHits.set(document, { ...innerHits.get(document), [name]: hit }),
    };
    const { query = { match_all: {} }, from = 0, size = DEFAULT_SIZE, sort } = body;
    // The filter gives a new array, which may be sorted in place without reordering the plant's
    // records.
    const found = documents.filter((document) => matches(query, document, context));
    if (sort) sortDocuments(found, sort);
    const hits = found.slice(from, from + size).map((document) => ({
      _id: document.id,
      _parent: document.parent,
      _source: pick(document, body._source),
      inner_hits: mapValues(innerHits.get(document) ?? {}, (hit) => ({ hits: { hits: [{ _source: hit }] } })),
    }));
    // The older storage tells the bare number.
    const total = index === 'machine-index' ? found.length : { value: found.length, relation: 'eq' };
    // With a size of 0 there are no hits, but the total and the aggregations are still complete.
    return {
      hits: { total, hits },
      aggregations: body.aggs && aggregate(found, body.aggs, context),
    };
  }

  #findDocuments(index: string, type: string): Document[] {
    // Functions, so that only the collection asked for is fetched from the plant.
    const collections: Record<string, () => unknown[]> = {
      'incident-index/incident': () => this.plant.incidents,
      'machine-index/machine': () => this.plant.machines,
      'machine-index/maintenanceSchedule': () => this.plant.maintenanceSchedules,
      'machine-index/metric': () => this.plant.metrics,
      'metric-stream/metric': () => this.plant.metrics,
    };
    const id = `${index}/${type}`;
    if (!Object.hasOwn(collections, id)) throw new QueryError(`no such index [${id}]`);
    return collections[id]() as Document[];
  }

  #findParent(document: Document) {
    // Parents are looked up among the machines only. Where none has the id, the result is
    // undefined and a has_parent clause doesn't match.
    const machine = this.plant.machines.find(({ id }) => id === document.parent);
    return machine && { type: 'machine', document: machine as unknown as Document };
  }
}

function sortDocuments(documents: Document[], sort: NonNullable<SearchBody['sort']>): void {
  // A bare text sorts by that field upwards. In a list, a later criterion decides only where the
  // earlier ones are equal.
  const criteria =
    typeof sort === 'string' ? [[sort, 'asc'] as const] : sort.flatMap((entry) => Object.entries(entry));
  documents.sort((a, b) => {
    for (const [field, order] of criteria) {
      const [valueA, valueB] = [valuesOf(a, field)[0] as number, valuesOf(b, field)[0] as number];
      // The comparison on the left is made first. For 3 and 5 in descending order, true === false
      // gives 1, so 5 comes first.
      if (valueA !== valueB) return valueA < valueB === (order === 'asc') ? -1 : 1;
    }
    return 0;
  });
}

function pick(document: Document, fields: string[] | undefined): Document {
  // The fields are plain names at the top of the document; dotted paths aren't followed. Without a
  // list, the hit holds the record itself, not a copy.
  return fields ? Object.fromEntries(fields.map((field) => [field, document[field]])) : document;
}

function mapValues<T, R>(record: Record<string, T>, convert: (value: T) => R): Record<string, R> {
  return Object.fromEntries(Object.entries(record).map(([name, value]) => [name, convert(value)]));
}

function aggregate(
  documents: Document[],
  aggregations: Record<string, Aggregation>,
  context: QueryContext,
): unknown {
  // Calls itself through summarize for the inner aggregations and ends where a group has none, as
  // an empty record maps to an empty one.
  return mapValues(aggregations, ({ terms, filter, date_histogram: histogram, aggs = {} }) => {
    const summarize = (group: Document[]) => ({
      doc_count: group.length,
      ...(aggregate(group, aggs, context) as object),
    });
    if (filter) return summarize(documents.filter((document) => matches(filter, document, context)));
    if (terms) {
      const groups = groupBy(documents, (document) => valuesOf(document, terms.field)[0]);
      // The sort is stable, so groups of equal size stay in the order in which their keys first
      // occurred. The cut comes after the sort, so it drops the smallest.
      const largest = [...groups]
        .sort(([, a], [, b]) => b.length - a.length)
        .slice(0, terms.size ?? DEFAULT_SIZE);
      return { buckets: largest.map(([key, group]) => ({ key, ...summarize(group) })) };
    }
    // Days are the only interval served; another one ends in the error below.
    if (histogram?.interval === 'day') {
      const groups = groupBy(documents, (document) =>
        Math.floor((valuesOf(document, histogram.field)[0] as number) / DAY),
      );
      return {
        buckets: makeDayBuckets(groups, histogram.format).map(([day, group]) => ({
          ...day,
          ...summarize(group),
        })),
      };
    }
    throw new QueryError('unknown aggregation');
  });
}

function groupBy<K>(documents: Document[], getKey: (document: Document) => K): Map<K, Document[]> {
  const groups = new Map<K, Document[]>();
  for (const document of documents) {
    const key = getKey(document);
    const group = groups.get(key);
    if (group) group.push(document);
    else groups.set(key, [document]);
  }
  return groups;
}

/** One bucket for each day from the first to the last, days without documents included. */
function makeDayBuckets(groups: Map<number, Document[]>, format?: string) {
  if (groups.size === 0) return [];
  const days = [...groups.keys()];
  const first = Math.min(...days);
  // Documents on days 3 and 6 give a length of 4: buckets for 3, 4, 5 and 6, of which 4 and 5 hold
  // an empty group and a count of 0.
  return Array.from({ length: Math.max(...days) - first + 1 }, (_, i) => {
    const key = (first + i) * DAY;
    const date = new Date(key);
    const text =
      format === 'E'
        ? date.toLocaleDateString('en', { weekday: 'short', timeZone: 'UTC' })
        : date.toISOString();
    return [{ key, key_as_string: text }, groups.get(first + i) ?? []] as const;
  });
}
