import { Launcher } from '../../launcher';
import type { ItemList, Organization } from '../records';
import { CommonRest } from './commonRest';

export class OrganizationsREST extends CommonRest {
  constructor() {
    super(Launcher.QUILLON_PREFIX);
  }

  getOrganizations(): Promise<ItemList<Organization>> {
    return this.send('GET', ['organizations']);
  }
}
