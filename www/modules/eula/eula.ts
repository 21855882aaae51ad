import ko from 'knockout';
import { Logger } from 'zqs/zqlogger';
import { acceptAgreement } from '../../agreement';
import App from '../../app';
import { loggedIn, showScreens, signOut } from '../../session';
import { registerTemplateComponent } from '../../templateComponents';
import utils from '../../utils';

/** The licence agreement: a question before the first screen, and later a text to read again. */
export default class Eula {
  /** What it was when this screen came: its buttons stay while it leaves. */
  readonly loggedIn = loggedIn.peek();
  /** The template of the agreement for the phone's system, once it can be read. Nobody agrees to less. */
  readonly eulaPlatform = ko.observable('');
  readonly loading = ko.observable(true);
  readonly failure = ko.observable('');

  getTranslatedText = App.getTranslatedText;

  handleBindingsApplied(): Promise<void> {
    return this.load();
  }

  load = async (): Promise<void> => {
    const system = utils.getMobileOperatingSystem() === 'ios' ? 'ios' : 'android';
    this.failure('');
    this.loading(true);
    try {
      await Promise.all([
        registerTemplateComponent('agreement-terms', 'eula/terms'),
        registerTemplateComponent(`agreement-${system}`, `eula/eula-${system}`),
      ]);
      this.eulaPlatform(`agreement-${system}`);
    } catch (error) {
      Logger.error('The agreement could not be loaded: %o', error);
      this.failure(App.getTranslatedText('loadFailed'));
    } finally {
      this.loading(false);
    }
  };

  agree = (): Promise<void> => {
    acceptAgreement(App.iotUser.userName);
    return showScreens();
  };

  disagree = signOut;
  goToAbout = (): void => App.goTo('about');
}
