import type { PlainRecord } from 'zqs/zqcore-base';
import type { Selector } from 'zqs/zqrowselector';
import type { FindExpression, SortCriterion } from '../stores/find-expression';

export interface MappedItem {
  metadata: { key: unknown };
  data: unknown;
}

/** A condition on a field, or with "$and" or "$or" on a list of criteria. */
export interface FilterCriterion {
  op?: string;
  attribute?: string;
  value?: unknown;
  /** What the toolkit's filters call the list of criteria. */
  criteria?: FilterCriterion[];
}

/** Converts between the records of an application and those that are stored. */
export interface DataMapping {
  mapFields(item: MappedItem): MappedItem;
  unmapFields(item: MappedItem): MappedItem;
  mapFilterCriterion(criterion: FilterCriterion): FilterCriterion;
}

interface KeysAndData {
  keys: unknown[];
  data: unknown[];
}

const FIELD = 'value.';
const isCompound = (name: string | undefined) => name === '$and' || name === '$or';

function convertAll(
  keys: unknown[] | undefined,
  values: unknown[] | undefined,
  convert: ((item: MappedItem) => MappedItem) | undefined,
): KeysAndData {
  if (!convert) return { keys: keys ?? [], data: values ?? [] };
  const items = (keys ?? values ?? []).map((_, i) =>
    convert({ metadata: { key: keys?.[i] }, data: values?.[i] }),
  );
  return { keys: items.map(({ metadata }) => metadata.key), data: items.map(({ data }) => data) };
}

export function _mapData(keys?: unknown[], values?: unknown[], mapping?: DataMapping): KeysAndData {
  return convertAll(keys, values, mapping && ((item) => mapping.mapFields(item)));
}

export function _unmapData(keys?: unknown[], values?: unknown[], mapping?: DataMapping): KeysAndData {
  return convertAll(keys, values, mapping && ((item) => mapping.unmapFields(item)));
}

/** Reads one condition. Of several in the selector the last counts, so they have to be joined by "$and". */
export function _transformFindQuerySelectorToFilterCriterion(
  selector: Selector | undefined,
): FilterCriterion | undefined {
  if (!selector) return undefined;
  const criterion: FilterCriterion = {};
  for (const [name, member] of Object.entries(selector)) {
    if (isCompound(name)) {
      const parts = (member as Selector[]).map((part) => _transformFindQuerySelectorToFilterCriterion(part));
      Object.assign(criterion, { op: name, value: parts });
    } else if (name.startsWith(FIELD)) {
      const [op, value] =
        Object(member) === member ? Object.entries(member as PlainRecord)[0] : ['$eq', member];
      Object.assign(criterion, { op, attribute: name.slice(FIELD.length), value });
    }
  }
  return criterion;
}

export function _transformFilterCriterionToFindQuerySelector(
  criterion: FilterCriterion | undefined,
): Selector | undefined {
  if (!criterion) return undefined;
  const { op, attribute, value, criteria } = criterion;
  if (!isCompound(op)) return { [FIELD + attribute]: { [op!]: value } };
  const parts = (value ?? criteria) as FilterCriterion[];
  return { [op!]: parts.map((part) => _transformFilterCriterionToFindQuerySelector(part)) };
}

/** Joins the conditions of a selector by "$and", since a criterion holds one. */
function joinConditions(selector: Selector): Selector {
  const parts = Object.entries(selector).map(([name, member]) => ({
    [name]: isCompound(name) ? (member as Selector[]).map(joinConditions) : member,
  }));
  return parts.length === 1 ? parts[0] : { $and: parts };
}

/** Maps the conditions on fields. Those on keys and metadata are the store's own and stay. */
function mapSelector(selector: Selector, mapping: DataMapping): Selector {
  const entries = Object.entries(selector);
  const isMapped = ([name]: [string, unknown]) => isCompound(name) || name.startsWith(FIELD);
  const mapped = entries.filter(isMapped);
  if (mapped.length === 0) return selector;
  const criterion = _transformFindQuerySelectorToFilterCriterion(joinConditions(Object.fromEntries(mapped)));
  const result = _transformFilterCriterionToFindQuerySelector(mapping.mapFilterCriterion(criterion!))!;
  const others = entries.filter((entry) => !isMapped(entry));
  return others.length === 0 ? result : { $and: [result, Object.fromEntries(others)] };
}

/** Rewrites a query for the application's fields into one for the stored fields, in place. */
export function _mapFindQuery<Q extends FindExpression | undefined>(
  query: Q,
  mapping?: DataMapping,
  sort?: SortCriterion[],
): Q {
  if (!query) return query;
  if (mapping && query.selector) query.selector = mapSelector(query.selector, mapping);
  if (sort?.length) query.sort = sort;
  return query;
}
