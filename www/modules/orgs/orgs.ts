import ko from 'knockout';
import App from '../../app';
import Config from '../../config';
import { explainFailure, type Failure } from '../../failures';
import type { Organization } from '../../services/records';
import { OrganizationsREST } from '../../services/rest/organizationsRest';

export default class Orgs {
  readonly App = App;
  readonly Config = Config;
  readonly showNav = App.showNavigation;
  readonly datasource = ko.observableArray<Organization>();
  readonly loading = ko.observable(true);
  readonly errorMessage = ko.observable('');

  handleBindingsApplied(): Promise<void> {
    return this.load();
  }

  load = async (): Promise<void> => {
    this.errorMessage('');
    this.loading(true);
    try {
      this.datasource((await new OrganizationsREST().getOrganizations()).items);
    } catch (error) {
      this.errorMessage(App.getTranslatedText(explainFailure(error as Failure)));
      console.error(error);
    } finally {
      this.loading(false);
    }
  };

  /** Makes the organization the current one. */
  next = (organization: Organization): void => {
    Config.ORG = { id: organization.id, name: organization.name };
  };
}
