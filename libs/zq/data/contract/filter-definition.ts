/** The operators of conditions on one field. */
export const AttributeFilterOperator = {
  $eq: '$eq',
  $ne: '$ne',
  $lt: '$lt',
  $lte: '$lte',
  $gt: '$gt',
  $gte: '$gte',
  $regex: '$regex',
  $exists: '$exists',
  /** Starts with, ends with, contains. */
  $sw: '$sw',
  $ew: '$ew',
  $co: '$co',
} as const;

export const CompoundFilterOperator = { $and: '$and', $or: '$or' } as const;

export type AttributeOperator = (typeof AttributeFilterOperator)[keyof typeof AttributeFilterOperator];
export type CompoundOperator = keyof typeof CompoundFilterOperator;

/** A condition on one field, or with a record as value on each field that the record names. */
export interface AttributeFilter {
  op: AttributeOperator;
  /** A dotted path into the row. */
  attribute?: string;
  value: unknown;
  collationOptions?: Intl.CollatorOptions;
}

export interface CompoundFilter {
  op: CompoundOperator;
  criteria: FilterDefinition[];
}

/** A condition on the record, or on one of the records of the list, that a field holds. */
export interface NestedFilter {
  op: '$exists';
  attribute: string;
  criterion: FilterDefinition;
}

/** Looks for a text in all fields, or in those that the provider names. */
export interface TextFilter {
  text: string;
}

export type FilterDefinition = AttributeFilter | CompoundFilter | NestedFilter | TextFilter;

/** A definition that can test rows itself, as `FilterFactory` makes them. */
export interface Filter<D = unknown> {
  filter(row: D, index?: number, rows?: D[]): boolean;
}

export type FilterCriterion<D = unknown> = FilterDefinition | Filter<D>;
