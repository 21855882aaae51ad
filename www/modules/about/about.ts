import App from '../../app';
import appVersion from '../../appVersion';
import { signOut } from '../../session';

export default class About {
  readonly App = App;
  readonly appVersion = appVersion;
  readonly showNav = App.showNavigation;
  readonly year = new Date().getFullYear();
  readonly userRole = App.getTranslatedText(App.role.toLowerCase());
  /** The screens that this one leads to, by the key of their text. */
  readonly listOptions = [{ name: 'legalTerms', state: 'eula' }];

  goTo = (option: { state: string }): void => App.goTo(option.state);
  logout = signOut;
}
