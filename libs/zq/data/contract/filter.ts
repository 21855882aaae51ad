import { Config } from 'zqs/zqconfig';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { DataProviderCapabilities } from './data-provider';
import {
  AttributeFilterOperator,
  CompoundFilterOperator,
  type Filter,
  type FilterCriterion,
  type FilterDefinition,
} from './filter-definition';
import { COLLATOR, type Condition, compile, NESTED, type RowTest, type Selector, TEXT } from './selector';

/** What the provider that filters tells about itself. */
export interface FilterOptions {
  /** The fields that a text filter searches; all when absent. */
  textFilterAttributes?: string[];
}

function escapePattern(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}

/** Patterns for the operators on parts of a text, in which the text stands for itself. */
const PATTERNS: Record<string, (text: string) => string> = {
  $sw: (text) => `^${escapePattern(text)}`,
  $ew: (text) => `${escapePattern(text)}$`,
  $co: escapePattern,
};

function toCondition(op: string, value: unknown, collator: Intl.Collator | undefined): Condition {
  const makePattern = PATTERNS[op];
  if (!makePattern) return { [op]: value, [COLLATOR]: collator };
  if (typeof value !== 'string') return { $regex: value };
  const pattern = makePattern(value);
  const ignoresCase = collator?.compare('a', 'A') === 0;
  return { $regex: ignoresCase ? new RegExp(pattern, 'i') : pattern };
}

/** A condition for each field that a record names, at any depth. */
function toFieldSelectors(
  op: string,
  value: unknown,
  path: string,
  collator: Intl.Collator | undefined,
): Selector[] {
  const members = typeof value === 'object' && value !== null ? Object.entries(value) : [];
  if (members.length === 0) return [{ [path]: toCondition(op, value, collator) }];
  return members.flatMap(([name, member]) =>
    toFieldSelectors(op, member, path ? `${path}.${name}` : name, collator),
  );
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
  #test?: RowTest;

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
    this.#test ??= compile(this.#toSelector());
    return this.#test(row);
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
    const collator = this.collationOptions && new Intl.Collator(Config.getLocale(), this.collationOptions);
    return { $and: toFieldSelectors(op, value, attribute, collator) };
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

/** Whether the criterion looks for a text in whole rows. Only the provider knows which of their fields it searches. */
export function searchesText(criterion: FilterCriterion | FilterDefinition): boolean {
  const { op, criteria, criterion: nested } = criterion as Partial<FilterImpl>;
  return !op || (criteria ?? (nested ? [nested] : [])).some(searchesText);
}

/** Whether the criterion is that of a search field in which nothing stands. */
export function isEmptySearch(criterion: FilterCriterion | FilterDefinition): boolean {
  const { op, value, criteria, text } = criterion as Partial<FilterImpl>;
  if (criteria) return criteria.every(isEmptySearch);
  return op ? op in PATTERNS && value === '' : 'text' in criterion && !text;
}

/** The capability of whoever filters with `toFilter`. */
export const FILTER_CAPABILITY: DataProviderCapabilities['filter'] = {
  operators: Object.keys({ ...CompoundFilterOperator, ...AttributeFilterOperator }),
  textFilter: {},
};

/** Whether a provider with the capability can apply the criterion. One that names no operators knows them all. */
export function canFilter(
  capability: DataProviderCapabilities['filter'] | null,
  criterion: FilterCriterion | FilterDefinition,
): boolean {
  if (!capability) return false;
  const { op, text, criteria, criterion: nested } = criterion as Partial<FilterImpl>;
  if (!op) return Boolean(text && capability.textFilter);
  const parts = criteria ?? (nested ? [nested] : []);
  return (capability.operators?.includes(op) ?? true) && parts.every((part) => canFilter(capability, part));
}

registerLegacyNamespaceProp('FilterFactory', FilterFactory);
