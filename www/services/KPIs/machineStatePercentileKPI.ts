/*
 * Counts the machines whose state is RUNNING and has groups show a share: 3 of 4 running make 75
 * percent.
 */
import type { Machine } from '../records';
import { BaseKPI } from './baseKPI';

/** The share of the machines that run. */
export class MachineStatePercentileKPI extends BaseKPI {
  override readonly percentile = true;

  constructor() {
    super({ id: 'running', style: 'metric-green', tooltip: 'running', color: '#00745a' });
  }

  predicate({ state }: Machine): boolean {
    return state === 'RUNNING';
  }
}
