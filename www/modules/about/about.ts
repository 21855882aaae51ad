import ko from 'knockout';
import App from '../../app';
import appVersion from '../../appVersion';
import { focusScreen } from '../../focusScreen';
import { signOut } from '../../session';
import { tellOfUnanswered, whenAnswered } from '../../unanswered';
import { whenWarningsAreRead } from '../../warningDialog';

export default class About {
  readonly App = App;
  readonly appVersion = appVersion;
  readonly showNav = App.showNavigation;
  readonly year = new Date().getFullYear();
  readonly userRole = App.getTranslatedText(App.role.toLowerCase());
  /** The screens that this one leads to, by the key of their text. */
  readonly listOptions = [{ name: 'legalTerms', state: 'eula' }];

  readonly isSigningOut = ko.observable(false);
  #hasLeft = false;

  dispose(): void {
    this.#hasLeft = true;
  }

  goTo = (option: { state: string }): void => App.goTo(option.state);

  /** What was sent arrives first, or the user is told. Whoever leaves meanwhile or doesn't accept it stays signed in. */
  logout = async (): Promise<void> => {
    this.isSigningOut(true);
    await whenAnswered();
    if (this.#hasLeft) return;
    if (!(await tellOfUnanswered())) {
      this.isSigningOut(false);
      focusScreen();
      return;
    }
    await whenWarningsAreRead();
    signOut();
  };
}
