import { acceptAgreement } from '../../agreement';
import App from '../../app';
import { loggedIn, showScreens, signOut } from '../../session';
import { registerTemplateComponent } from '../../templateComponents';
import utils from '../../utils';

registerTemplateComponent('agreement-terms', 'eula/terms');
registerTemplateComponent('agreement-android', 'eula/eula-android');
registerTemplateComponent('agreement-ios', 'eula/eula-ios');

/** The licence agreement: a question before the first screen, and later a text to read again. */
export default class Eula {
  /** What it was when this screen came: its buttons stay while it leaves. */
  readonly loggedIn = loggedIn.peek();
  /** The template of the agreement for the phone's system. */
  readonly eulaPlatform = utils.getMobileOperatingSystem() === 'ios' ? 'agreement-ios' : 'agreement-android';

  getTranslatedText = App.getTranslatedText;

  agree = (): Promise<void> => {
    acceptAgreement(App.iotUser.userName);
    return showScreens();
  };

  disagree = signOut;
  goToAbout = (): void => App.goTo('about');
}
