import { KeyUtils } from 'zqs/zqcore-base';
import type { FetchListParameters } from './data-provider';

/** What decides which rows an iteration gives, in which order and with which fields. */
export type Criteria<D = unknown> = Pick<
  FetchListParameters<D>,
  'sortCriteria' | 'filterCriterion' | 'attributes'
>;

export function getCriteria<D>({ sortCriteria, filterCriterion, attributes }: Criteria<D>): Criteria<D> {
  return { sortCriteria, filterCriterion, attributes };
}

/** An empty list of sort criteria is the same as none. */
export function haveSameCriteria<D>(params1: Criteria<D>, params2: Criteria<D>): boolean {
  return (
    KeyUtils.equals(params1.sortCriteria ?? [], params2.sortCriteria ?? []) &&
    KeyUtils.equals(params1.filterCriterion ?? null, params2.filterCriterion ?? null) &&
    KeyUtils.equals(params1.attributes ?? null, params2.attributes ?? null)
  );
}

/** Otherwise only reading tells where a new row belongs, or whether it does at all. */
export function giveAllInOrder<D>({ sortCriteria, filterCriterion }: Criteria<D>): boolean {
  return !sortCriteria?.length && !filterCriterion;
}
