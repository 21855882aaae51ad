/*
 * Reads one machine by its id, and rejects an empty answer or one that bears a different id.
 */
import { Launcher } from '../../launcher';
import type { Machine } from '../records';
import { CommonRest, expectRecord } from './commonRest';

export class MachineREST extends CommonRest {
  constructor() {
    super(Launcher.QUILLON_PREFIX);
  }

  getMachine(machineId: string): Promise<Machine> {
    return expectRecord(this.send<Machine>('GET', ['machines', machineId]), ({ id }) => id === machineId);
  }
}
