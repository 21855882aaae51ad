import type { Attributes, Model } from './model';

/** A value with the way to compare it: an operator for the server, or a function for models at hand. */
export interface Comparison {
  value: unknown;
  comparator: string | ((model: Model | null, attribute: string, value: unknown) => unknown);
}

/** What attributes must be: values, comparisons, or lists of comparisons that must all hold. */
export type Query = Record<string, unknown>;

export function isComparison(value: unknown): value is Comparison {
  return typeof value === 'object' && value !== null && 'comparator' in value && 'value' in value;
}

/** Whether a model has what a query asks for. */
export function matchesQuery(model: Model, attributes: Attributes, query: Query): boolean {
  return Object.entries(query).every(([name, wanted]) => {
    if (!Object.hasOwn(attributes, name)) return false;
    return [wanted].flat().every((entry) => {
      if (!isComparison(entry)) return attributes[name] === wanted;
      if (typeof entry.comparator === 'string')
        throw new Error('String comparator invalid for local where/findWhere');
      return Boolean(entry.comparator(model, name, entry.value));
    });
  });
}
