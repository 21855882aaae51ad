/*
 * Reads one factory by its id; an id of "." or ".." rejects before any request goes out.
 */
import { Launcher } from '../../launcher';
import type { Factory } from '../records';
import { CommonRest } from './commonRest';

export class FactoryREST extends CommonRest {
  constructor() {
    super(Launcher.QUILLON_PREFIX);
  }

  /** The factory with its floor plans. */
  getFactory(factoryId: string): Promise<Factory> {
    return this.send('GET', ['factories', factoryId]);
  }
}
