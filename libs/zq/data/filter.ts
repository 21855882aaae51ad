import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { Filter, FilterCriterion, FilterDefinition } from './filter-definition';
import { readPath } from './row-access';

/** Conditions on a row: `{field: {$eq: 5}}`, joined by `{$and: […]}` and `{$or: […]}`. All members must hold. */
export type Selector = Record<string, unknown>;

/** What the provider that filters tells about itself. */
export interface FilterOptions {
  /** The fields that a text filter searches; all when absent. */
  textFilterAttributes?: string[];
}

const NESTED = '$nestedAttr';
const TEXT = '$text';

type Test = (value: unknown, operand: unknown) => boolean;

const OPERATORS = new Map<string, Test>([
  ['$eq', isSame],
  ['$ne', (value, operand) => !isSame(value, operand)],
  ['$lt', (value, operand) => (value as number) < (operand as number)],
  ['$lte', (value, operand) => (value as number) <= (operand as number)],
  ['$gt', (value, operand) => (value as number) > (operand as number)],
  ['$gte', (value, operand) => (value as number) >= (operand as number)],
  ['$regex', (value, operand) => new RegExp(operand as string).test(String(value))],
  ['$exists', (value, operand) => (value != null && value !== '') === Boolean(operand)],
]);

/** Dates are the same when they are the same instant, and what is absent is the same as null. */
function isSame(value: unknown, operand: unknown): boolean {
  return (value?.valueOf() ?? null) === (operand?.valueOf() ?? null);
}

/** Beside a text, a missing value counts as the empty text. */
function reconcile(value: unknown, other: unknown): unknown {
  return value == null && typeof other?.valueOf() === 'string' ? '' : value;
}

function satisfiesCondition(value: unknown, condition: Selector): boolean {
  const [[operator, operand], ...others] = Object.entries(condition);
  const test = OPERATORS.get(operator);
  if (!test || others.length > 0) throw new Error(`parsing error ${JSON.stringify(condition)}`);
  return test(reconcile(value, operand), reconcile(operand, value));
}

/** Whether a text stands in one of the fields, whatever the case of its letters. */
function holdsText(row: unknown, text: string, attributes: string[] | null): boolean {
  const wanted = text.toLowerCase();
  const values = attributes
    ? attributes.map((attribute) => readPath(row, attribute))
    : Object.values(Object(row));
  return values.some((value) => value != null && String(value).toLowerCase().includes(wanted));
}

export const FilterUtils = {
  /** Whether a row meets a selector. Without one every row does. */
  satisfy(selector: Selector | null | undefined, row: unknown): boolean {
    return Object.entries(selector ?? {}).every(([name, condition]) => {
      if (name === '$and') return (condition as Selector[]).every((part) => FilterUtils.satisfy(part, row));
      if (name === '$or') return (condition as Selector[]).some((part) => FilterUtils.satisfy(part, row));
      if (name === TEXT) {
        const { text, attributes } = condition as { text: string; attributes: string[] | null };
        return holdsText(row, text, attributes);
      }
      const value = readPath(row, name);
      const nested = (condition as Selector)[NESTED] as Selector | undefined;
      if (nested) return [value ?? []].flat().some((part) => FilterUtils.satisfy(nested, part));
      return satisfiesCondition(value, condition as Selector);
    });
  },
};

function escapePattern(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}

/** The operators on parts of a text become patterns, in which the text stands for itself. */
function toCondition(op: string, value: unknown): Selector {
  if (typeof value === 'string') {
    if (op === '$sw') return { $regex: `^${escapePattern(value)}` };
    if (op === '$ew') return { $regex: `${escapePattern(value)}$` };
    if (op === '$co') return { $regex: escapePattern(value) };
  }
  return { [op]: value };
}

/** A condition for each field that a record names, at any depth. */
function toFieldSelectors(op: string, value: unknown, path: string): Selector[] {
  const members = typeof value === 'object' && value !== null ? Object.entries(value) : [];
  if (members.length === 0) return [{ [path]: toCondition(op, value) }];
  return members.flatMap(([name, member]) => toFieldSelectors(op, member, path ? `${path}.${name}` : name));
}

/** A filter definition that can test rows. */
class FilterImpl<D = unknown> implements Filter<D> {
  readonly op?: string;
  readonly value?: unknown;
  readonly attribute?: string;
  readonly criteria?: FilterDefinition[];
  readonly criterion?: FilterDefinition;
  readonly collationOptions?: Intl.CollatorOptions;
  readonly text?: string;
  readonly _textFilterAttributes: string[] | null;
  #selector?: Selector;

  constructor({
    filterDef,
    filterOptions,
  }: { filterDef: FilterDefinition; filterOptions?: FilterOptions | null }) {
    const { op, attribute, value, criteria, criterion, collationOptions, text } =
      filterDef as Partial<FilterImpl>;
    if (op) {
      this.op = op;
      if (value !== undefined) this.value = value;
      else if (criteria) this.criteria = criteria;
      else if (criterion) this.criterion = criterion;
      if (attribute && !criteria) this.attribute = attribute;
    } else if (text) {
      this.text = text;
    }
    if (collationOptions) this.collationOptions = collationOptions;
    this._textFilterAttributes = filterOptions?.textFilterAttributes ?? null;
  }

  /** Can be handed to the filtering of a list as it is. */
  readonly filter = (row: D): boolean => {
    this.#selector ??= this.#toSelector();
    return FilterUtils.satisfy(this.#selector, row);
  };

  #toSelector(): Selector {
    const { op = '', value, attribute = '', criteria, criterion, text } = this;
    if (text) return { [TEXT]: { text, attributes: this._textFilterAttributes } };
    if (criteria) return { [op]: criteria.map((part) => this.#selectPart(part)) };
    if (criterion)
      return attribute
        ? { [attribute]: { [NESTED]: this.#selectPart(criterion) } }
        : this.#selectPart(criterion);
    if (value === undefined) return {};
    if (typeof value !== 'object' || value === null) return { [attribute]: toCondition(op, value) };
    return { $and: toFieldSelectors(op, value, attribute) };
  }

  #selectPart(filterDef: FilterDefinition): Selector {
    const filterOptions = { textFilterAttributes: this._textFilterAttributes ?? undefined };
    return new FilterImpl({ filterDef, filterOptions }).#toSelector();
  }
}

export const FilterFactory = {
  getFilter<D = unknown>(options: {
    filterDef: FilterDefinition;
    filterOptions?: FilterOptions | null;
  }): Filter<D> {
    return new FilterImpl<D>(options);
  },
};

/** The filter that a criterion stands for: itself, if it can test rows already. */
export function toFilter<D>(criterion: FilterCriterion<D>, filterOptions?: FilterOptions): Filter<D> {
  return 'filter' in criterion ? criterion : FilterFactory.getFilter({ filterDef: criterion, filterOptions });
}

registerLegacyNamespaceProp('FilterFactory', FilterFactory);
