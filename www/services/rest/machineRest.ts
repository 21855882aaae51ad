import { Launcher } from '../../launcher';
import type { Machine } from '../records';
import { CommonRest } from './commonRest';

export class MachineREST extends CommonRest {
  constructor() {
    super(Launcher.QUILLON_PREFIX);
  }

  getMachine(machineId: string): Promise<Machine> {
    return this.send('GET', ['machines', machineId]);
  }
}
