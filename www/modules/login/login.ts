import ko from 'knockout';
import 'zqs/zqbutton';
import zq from 'zqs/zqcore';
import 'zqs/zqinputtext';
import { Logger } from 'zqs/zqlogger';
import { Message } from 'zqs/zqmessaging';
import { Translations } from 'zqs/zqtranslation';
import { explainSignInFailure, type Failure } from '../../failures';
import { Launcher } from '../../launcher';
import { hasNewVersion } from '../../newVersion';
import { appPage, takeUpdate } from '../../reloadPage';
import { startSession, takeSessionEnd } from '../../session';

const URL_KEY = 'QV_URL';
const USERNAME_KEY = 'QV_USERNAME';
const INVALID_CLASS = 'invalid';

type Field = 'url' | 'username' | 'password';

/** The keys of what the fields are called. */
const NAMES: Record<Field, string> = { url: 'iotURL', username: 'username', password: 'password' };

/** What the user is told: the message's key, and the field to look at. */
interface Complaint {
  message: string;
  field?: Field;
}

/** People type a server's name. Without a scheme it is reached over https, except on this very machine. */
export function completeAddress(address: string): string {
  const trimmed = address.trim().replace(/\/+$/, '');
  if (/^https?:\/\//i.test(trimmed)) return trimmed;
  const isLocal = /^(localhost|127\.0\.0\.1|\[::1\])(:|\/|$)/i.test(trimmed);
  return `${isLocal ? 'http' : 'https'}://${trimmed}`;
}

/** The field to look at when the server gives this reason. */
const SUSPECTS: Record<string, Field> = { loginRefused: 'password', loginUnreachable: 'url' };

function explain({ message, field }: Complaint): string {
  return Translations.getTranslatedString(message, {
    field: field ? Translations.getTranslatedString(NAMES[field]) : '',
  });
}

/** On a small display, or above an open keyboard, the message may stand below the edge. */
function scrollToError(): void {
  document.getElementById('login-state')?.scrollIntoView({ block: 'nearest' });
}

export default class Login {
  readonly zq = zq;
  readonly url = ko.observable(localStorage.getItem(URL_KEY) ?? '');
  readonly username = ko.observable(localStorage.getItem(USERNAME_KEY) ?? '');
  readonly password = ko.observable('');
  readonly errorMessage = ko.observable('');
  readonly showSpinner = ko.observable(false);
  readonly urlExtraCSS = ko.observable('');
  readonly usernameExtraCSS = ko.observable('');
  readonly passwordExtraCSS = ko.observable('');
  /** Marks a field as wrong, also for screen readers. What is wrong stands below the button. */
  readonly mark = [new Message('', '', 'error')];

  handleBindingsApplied(): void {
    if (takeSessionEnd()) this.#complain({ message: 'sessionEnded' });
    if (takeUpdate()) this.#complain({ message: 'appUpdated' });
  }

  /** What was wrong is being put right. A field that appears tells its first text too, which nobody has typed. */
  forgetComplaint = ({ detail }: CustomEvent<{ value: string; previousValue?: string }>): void => {
    if (detail.previousValue !== undefined) this.#complain();
  };

  doLogin = async (): Promise<void> => {
    if (this.showSpinner()) return;
    const emptyField = (['url', 'username', 'password'] as const).find((field) => !this[field]().trim());
    if (emptyField) {
      this.#complain({ message: 'loginFieldMissing', field: emptyField });
      document.querySelector<HTMLElement>(`#${emptyField}-input input`)?.focus();
      return;
    }
    this.#complain();
    this.showSpinner(true);
    try {
      const launcher = this.#createLauncher();
      if (launcher) await this.#signIn(launcher);
    } finally {
      this.showSpinner(false);
    }
  };

  #createLauncher(): Launcher | undefined {
    // Keyboards that complete names add a blank.
    const [username, password] = [this.username().trim(), this.password()];
    let address: string;
    try {
      address = completeAddress(this.url());
      new URL(address);
    } catch {
      this.#complain({ message: 'loginUnreachable', field: 'url' });
      return undefined;
    }
    try {
      return new Launcher(address, username, password);
    } catch {
      const isReadable = /^[\0-\xff]*$/.test(username);
      this.#complain({ message: 'loginCharacters', field: isReadable ? 'password' : 'username' });
      return undefined;
    }
  }

  async #signIn(launcher: Launcher): Promise<void> {
    const [url, username] = [this.url(), this.username()];
    try {
      await launcher.preload();
      localStorage.setItem(URL_KEY, url);
      localStorage.setItem(USERNAME_KEY, username);
      await startSession(launcher);
    } catch (error) {
      // Other failures are answers of the server, which the browser has noted.
      if (error instanceof Error) Logger.error('The session could not start: %o', error);
      const message = explainSignInFailure(error as Failure);
      if (message === 'loadFailed' && (await hasNewVersion())) appPage.update();
      else this.#complain({ message, field: SUSPECTS[message] });
    }
  }

  /** Without a complaint, what was shown of the last one goes. */
  #complain(complaint?: Complaint): void {
    const mark = (field: Field) => (complaint?.field === field ? INVALID_CLASS : '');
    this.urlExtraCSS(mark('url'));
    this.usernameExtraCSS(mark('username'));
    this.passwordExtraCSS(mark('password'));
    this.errorMessage(complaint ? explain(complaint) : '');
    if (complaint) requestAnimationFrame(scrollToError);
  }
}
