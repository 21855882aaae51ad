/*
 * Fetches the organizations with a single GET on requests that start from the launcher's
 * QUILLON_PREFIX, and passes the answer through expectItems.
 */
import { Launcher } from '../../launcher';
import type { ItemList, Organization } from '../records';
import { CommonRest, expectItems } from './commonRest';

export class OrganizationsREST extends CommonRest {
  constructor() {
    super(Launcher.QUILLON_PREFIX);
  }

  getOrganizations(): Promise<ItemList<Organization>> {
    return expectItems(this.send('GET', ['organizations']));
  }
}
