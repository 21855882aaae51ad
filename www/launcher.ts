import { Config } from 'zqs/zqconfig';
import $ from 'zqs/zqjquery';
import type { Application } from './app';
import { setLanguage } from './language';
import { waitForDevice } from './phone';
import type { IotApplication, User } from './services/records';
import { registerTemplateComponent } from './templateComponents';

/** "MOBILE" for the phone app, "WEB" for one that a web server delivers. Fixed when the app is built. */
const ENV: 'MOBILE' | 'WEB' = import.meta.env.VITE_APP_ENV === 'WEB' ? 'WEB' : 'MOBILE';
const INTERFACE = ENV === 'WEB' ? 'privatewebapi' : 'privateclientapi';

/** Milliseconds after which a server without an answer counts as one that can't be reached, for all that only reads. */
export const LONGEST_WAIT = 30_000;

export type Role =
  'IOT_ADMINISTRATOR' | 'IOT_FACTORY_MANAGER' | 'IOT_MACHINE_OPERATOR' | 'IOT_TECHNICIAN' | 'IOT_VIEWER';

/** The first of these that a user holds names the user's role. What a user may do, the server decides. */
const ROLES: [string, Role][] = [
  ['IoTAdministrator', 'IOT_ADMINISTRATOR'],
  ['IoTFactoryManager', 'IOT_FACTORY_MANAGER'],
  ['IoTMachineOperator', 'IOT_MACHINE_OPERATOR'],
  ['IoTTechnician', 'IOT_TECHNICIAN'],
];

export interface JsonResult<T> {
  data: T;
  result: string;
  xhr: JQuery.jqXHR;
}

/**
 * One sign-in: its credentials, the headers they put on every request, and the steps that lead to the running
 * application. The configuration reads the server's address from here, so it may load only once one exists.
 */
export class Launcher {
  static readonly ENV = ENV;
  static readonly QUILLON_PREFIX = `/quillon/${INTERFACE}`;
  static readonly QV_PREFIX = `/velderon/${INTERFACE}`;
  static readonly ENDPOINTS_REQUIRING_APP_CONTEXT_HEADER = [
    '/dataSets/',
    '/incident/_search',
    '/incidents/',
    '/metric/_search',
    '/rules/',
  ];
  /** The latest sign-in. */
  static latest: Launcher;
  /** Its server. */
  static HOST: string;

  readonly AUTH: string;
  readonly language = Config.getLocale();
  csrfToken: string | null = null;
  role: Role = 'IOT_VIEWER';
  user: User | null = null;
  iotApp: IotApplication | null = null;

  /** Throws when the user name or password holds a character that the credentials can't carry. */
  constructor(
    readonly HOST: string,
    username: string,
    password: string,
  ) {
    this.AUTH = `Basic ${btoa(`${username}:${password}`)}`;
    Launcher.HOST = HOST;
    Launcher.latest = this;
    $.ajaxSetup({
      timeout: LONGEST_WAIT,
      beforeSend: (request, settings) => this.#addSessionHeaders(request, settings.url ?? ''),
    });
  }

  /** Signs in: loads the user and the application's record, and takes over the token for later requests. */
  async preload(): Promise<void> {
    this.user = await this.readToken();
    this.setUserRoles(this.user);
    this.iotApp = (await this.getJSON<IotApplication>(`${Launcher.QUILLON_PREFIX}/iotApps/current`)).data;
  }

  /** Takes over the token that the server wants by now, which comes with the user. */
  async readToken(): Promise<User> {
    const { data, xhr } = await this.getJSON<User>(`${Launcher.QUILLON_PREFIX}/users/current`);
    // Other servers answer too, with something of their own.
    if (!Array.isArray(data?.userRoles)) return Promise.reject(xhr);
    this.csrfToken = xhr.getResponseHeader('X-CSRF-TOKEN');
    return data;
  }

  setUserRoles(userData: Pick<User, 'userRoles'>): void {
    this.role = ROLES.find(([name]) => userData.userRoles.includes(name))?.[1] ?? 'IOT_VIEWER';
  }

  waitDevice(): Promise<void> {
    return waitForDevice();
  }

  /** Switches the page to the user's language. */
  setLocale(): Promise<void> {
    return setLanguage(this.language);
  }

  /**
   * Makes the application, whose modules may load only now, when the server's address is known. Without the header of
   * its screens nobody would find the menu, so it comes with them or not at all.
   */
  async createWebApplication(): Promise<Application> {
    const [{ default: application }, { default: router }, { default: config }] = await Promise.all([
      import('./app'),
      import('./router'),
      import('./config'),
      registerTemplateComponent('main-header', 'components/headers/mainHeader'),
      // It tells the user what the last session has left without an answer.
      import('./unanswered'),
    ]);
    const { role, user, AUTH, iotApp } = this;
    if (!user || !iotApp) throw new Error('The application needs a signed-in user');
    config.iotAppId = iotApp.id;
    application.init(role, user, AUTH, iotApp, router);
    return application;
  }

  getJSON<T>(url: string, dataType: 'json' | 'text' = 'json', skipHost = false): Promise<JsonResult<T>> {
    return new Promise((resolve, reject) => {
      $.ajax({ url: skipHost ? url : this.HOST + url, dataType }).then(
        (data: T, result: string, xhr: JQuery.jqXHR) => resolve({ data, result, xhr }),
        reject,
      );
    });
  }

  /** Only the signed-in server and the page itself may see who is signed in. */
  #addSessionHeaders(request: JQuery.jqXHR, url: string): void {
    const { origin } = new URL(url, document.baseURI);
    if (origin !== new URL(this.HOST, document.baseURI).origin && origin !== location.origin) return;
    if (this.csrfToken != null) request.setRequestHeader('X-CSRF-TOKEN', this.csrfToken);
    request.setRequestHeader('Authorization', this.AUTH);
    if (Launcher.ENDPOINTS_REQUIRING_APP_CONTEXT_HEADER.some((fragment) => url.includes(fragment))) {
      request.setRequestHeader('X-Kestavo-Application-Context', 'QV');
    }
  }
}
