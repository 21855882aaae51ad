/*
 * Counts the machines whose state is DOWN: with 3 of 20 down, a group's ring is split into 3 and
 * 17.
 */
import type { Machine } from '../records';
import { TotalCountKPI } from './totalCountKPI';

/** How many machines are out of order. */
export class QuantityKPI extends TotalCountKPI {
  constructor() {
    super({ id: 'quantity', style: 'metric-purple-blue', tooltip: 'quantityTip', color: '#606bad' });
  }

  override predicate({ state }: Machine): boolean {
    return state === 'DOWN';
  }
}
