import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqlistview';
import App from '../../app';
import Config from '../../config';
import { PagedRows } from '../../services/pagedRows';
import type { Organization } from '../../services/records';
import { OrganizationsREST } from '../../services/rest/organizationsRest';

/** As the server gave them last. Whoever comes back finds them at once, also without a connection. */
let known: Organization[] | undefined;

export default class Orgs {
  readonly App = App;
  readonly Config = Config;
  readonly showNav = App.showNavigation;
  /** The server gives them all at once. */
  readonly rows = new PagedRows<Organization>(async (offset, size) => {
    const { items } = await new OrganizationsREST().getOrganizations();
    known = items;
    return items.slice(offset, offset + size);
  }, known);
  readonly datasource = this.rows.dataSource;
  /** The key of the current organization. */
  readonly selection = ko.pureComputed(() => (Config.ORG.id ? [Config.ORG.id] : []));

  next = ({ detail }: CustomEvent<{ context: { data: Organization } }>): void =>
    this.choose(detail.context.data);

  /** Makes the organization the current one, and goes on to what happens there. */
  choose({ id, name }: Organization): void {
    Config.ORG = { id, name };
    App.goTo('incidentSearch');
  }
}
