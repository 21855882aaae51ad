/** Evaluates the part of the search query language that the app speaks, over plain records. */
import { DAY, HOUR, MINUTE } from './time';

export type Document = Record<string, unknown>;
export type Query = Record<string, unknown>;

export interface QueryContext {
  now: number;
  /** The parent document of a child document, with its type. */
  findParent(document: Document): { type: string; document: Document } | undefined;
  /** Collects what "inner_hits" asks for, by name. */
  addInnerHit(document: Document, name: string, hit: Document): void;
}

/** An error of whoever sent the query. */
export class QueryError extends Error {}

interface Location {
  lat: number;
  lon: number;
}

interface Box {
  top_left: Location;
  bottom_right: Location;
}

type Clause = (body: never, document: Document, context: QueryContext) => boolean;

const UNITS: Record<string, number> = { s: 1000, m: MINUTE, h: HOUR, d: DAY, w: 7 * DAY };

const CLAUSES: Record<string, Clause> = {
  match_all: () => true,
  bool: matchesBool,
  term: matchesWhole,
  terms: (body: Record<string, unknown[]>, document) =>
    everyField(body, (field, values) =>
      valuesOf(document, field).some((value) => (values as unknown[]).includes(value)),
    ),
  // The fields that the app matches hold ids, which are compared whole.
  match: matchesWhole,
  match_phrase_prefix: (body: Query, document) =>
    everyField(body, (field, value) => {
      const phrase = wordsOf(unwrap(value)).join(' ');
      return valuesOf(document, field).some((held) => ` ${wordsOf(held).join(' ')}`.includes(` ${phrase}`));
    }),
  query_string: (body: { query: string }, document) => matchesText(body.query, document),
  range: (body: Record<string, Record<string, unknown>>, document, context) =>
    everyField(body, (field, limits) =>
      valuesOf(document, field).some((value) =>
        isWithin(value as number, limits as Record<string, unknown>, context.now),
      ),
    ),
  geo_bounding_box: (body: Record<string, Box>, document) =>
    everyField(body, (field, box) => {
      checkCorners(box as Box);
      return valuesOf(document, field).some((value) => isInBox(readLocation(value), box as Box));
    }),
  nested: (body: { path: string; query: Query }, document, context) =>
    valuesOf(document, body.path).some((part) =>
      matches(body.query, nest(body.path, part as Document), context),
    ),
  has_parent: matchesParent,
};

export function matches(query: Query, document: Document, context: QueryContext): boolean {
  return Object.entries(query).every(([name, body]) => {
    const clause = Object.hasOwn(CLAUSES, name) ? CLAUSES[name] : undefined;
    if (!clause) throw new QueryError(`unknown query [${name}]`);
    return clause(body as never, document, context);
  });
}

function matchesBool(
  body: Record<string, Query | Query[]>,
  document: Document,
  context: QueryContext,
): boolean {
  const test = (query: Query) => matches(query, document, context);
  const clauses = (name: string) => [body[name] ?? []].flat() as Query[];
  const should = clauses('should');
  const required = [...clauses('must'), ...clauses('filter')];
  return (
    required.every(test) &&
    !clauses('must_not').some(test) &&
    (should.length === 0 || required.length > 0 || should.some(test))
  );
}

function matchesWhole(body: Query, document: Document): boolean {
  return everyField(body, (field, value) => valuesOf(document, field).includes(unwrap(value)));
}

function matchesParent(
  body: { parent_type: string; query: Query; inner_hits?: { name?: string } },
  document: Document,
  context: QueryContext,
): boolean {
  const parent = context.findParent(document);
  if (parent?.type !== body.parent_type || !matches(body.query, parent.document, context)) return false;
  if (body.inner_hits)
    context.addInnerHit(document, body.inner_hits.name ?? body.parent_type, parent.document);
  return true;
}

/** All terms must occur somewhere in the document, those of several words, as "PRESS-7", as a phrase; "*" may end one. */
function matchesText(text: string, document: Document): boolean {
  const held = ` ${wordsOf(JSON.stringify(document)).join(' ')} `;
  return text
    .toLowerCase()
    .split(/\s+/)
    .every((term) => {
      const phrase = wordsOf(term).join(' ');
      return phrase === '' || term === 'and' || held.includes(` ${phrase}${term.endsWith('*') ? '' : ' '}`);
    });
}

function everyField(body: Query, test: (field: string, value: unknown) => boolean): boolean {
  return Object.entries(body).every(([field, value]) => test(field, value));
}

/** A clause may give its value alone or in a record, under "value" or "query". */
function unwrap(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const { value: plain, query } = value as { value?: unknown; query?: unknown };
  return plain ?? query;
}

function wordsOf(value: unknown): string[] {
  return (
    String(value)
      .toLowerCase()
      .match(/[\p{L}\p{N}]+/gu) ?? []
  );
}

/** The values under a dotted path, through lists. The exact form of a text, "….raw", is the text itself here. */
export function valuesOf(document: Document, path: string): unknown[] {
  // Most paths are plain names, which are looked up for each of many thousand metrics.
  if (!path.includes('.')) return toList(document[path]);
  let values: unknown[] = [document];
  for (const name of path.replace(/\.raw$/, '').split('.')) {
    values = values.flatMap((value) => toList((value as Document | undefined)?.[name]));
  }
  return values;
}

function toList(value: unknown): unknown[] {
  if (value === undefined || value === null) return [];
  return Array.isArray(value) ? value : [value];
}

function nest(path: string, value: Document): Document {
  return path.split('.').reduceRight<Document>((inner, name) => ({ [name]: inner }), value);
}

function isWithin(value: number, limits: Record<string, unknown>, now: number): boolean {
  return Object.entries(limits).every(([name, text]) => {
    const limit = readDate(text, now);
    if (name === 'gt') return value > limit;
    if (name === 'gte') return value >= limit;
    if (name === 'lt') return value < limit;
    if (name === 'lte') return value <= limit;
    throw new QueryError(`unknown range limit [${name}]`);
  });
}

/** A location comes as a record or as a text such as "48.1,11.5". */
function readLocation(value: unknown): Location {
  if (typeof value !== 'string') return value as Location;
  const [lat, lon] = value.split(',').map(Number);
  return { lat, lon };
}

function checkCorners(box: Box): void {
  for (const { lat, lon } of Object.values(box)) {
    if (Math.abs(lat) > 90 || Math.abs(lon) > 180) throw new QueryError(`no such place [${lat}, ${lon}]`);
  }
}

function isInBox({ lat, lon }: Location, { top_left: start, bottom_right: end }: Box): boolean {
  return lat <= start.lat && lat >= end.lat && lon >= start.lon && lon <= end.lon;
}

/** A number, an ISO date, or a time relative to now such as "now-7d/d", which is rounded down to the day. */
function readDate(value: unknown, now: number): number {
  if (typeof value === 'number') return value;
  const relative = /^now(?:([+-]\d+)([smhdw]))?(?:\/([smhdw]))?$/.exec(String(value));
  const time = relative
    ? now + Number(relative[1] ?? 0) * UNITS[relative[2] ?? 's']
    : Date.parse(String(value));
  if (Number.isNaN(time)) throw new QueryError(`failed to parse date [${value}]`);
  const unit = relative?.[3];
  return unit ? Math.floor(time / UNITS[unit]) * UNITS[unit] : time;
}
