import ko from 'knockout';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { type TextParameters, Translations } from 'zqs/zqtranslation';
import config from './config';
import { exportFile } from './exportFile';
import type { Role } from './launcher';
import type { NavigationMenu } from './modules/navigation/navigation';
import { printContent } from './printContent';
import type router from './router';
import { IncidentCenter } from './services/elasticsearch/incidentCenter';
import { MachineES } from './services/elasticsearch/machineES';
import { ImageCache } from './services/imageCache';
import type { IotApplication, User } from './services/records';
import { DataSetsREST } from './services/rest/dataSetsRest';
import { FactoryREST } from './services/rest/factoryRest';
import { IncidentsREST } from './services/rest/incidentsRest';
import { MachineREST } from './services/rest/machineRest';
import { MetricsREST } from './services/rest/metricsRest';
import { RulesREST } from './services/rest/rulesRest';
import { WorkOrdersREST } from './services/rest/workOrderRest';
import { showLostScreenAgain } from './session';
import { showWarningDialog } from './warningDialog';

type Services = ReturnType<typeof createServices>;

/** A figure and its unit, shown apart: "1.2" and "K". */
export interface BigNumber {
  number: string;
  unit: string;
}

function createServices() {
  return {
    'rules-rest': new RulesREST(),
    'incidents-rest': new IncidentsREST(),
    'factory-rest': new FactoryREST(),
    'machine-rest': new MachineREST(),
    'metrics-rest': new MetricsREST(),
    'work-order-rest': new WorkOrdersREST(),
    'data-sets-rest': new DataSetsREST(config.DATASETS_URL),
    'incidents-es': new IncidentCenter(),
    'machine-es': new MachineES(),
  };
}

/** Through this one object every screen reaches the services, the texts and the records of the screen before it. */
export class Application {
  readonly _services = createServices();
  /** The records that screens hand to each other, by name. */
  readonly _objects: Record<string, unknown> = {};
  readonly _iotApp: ko.Observable<IotApplication | undefined> = ko.observable();
  readonly _singleFracFormatter = new IntlNumberConverter({
    style: 'decimal',
    decimalFormat: 'short',
    maximumFractionDigits: 1,
  });
  readonly _noFracFormatter = new IntlNumberConverter({
    style: 'decimal',
    decimalFormat: 'short',
    maximumFractionDigits: 0,
  });
  role: Role = 'IOT_VIEWER';
  iotUser!: User;
  AUTH = '';
  _router!: typeof router;
  _imageCache?: ImageCache;

  init(role: Role, user: User, AUTH: string, iotApp: IotApplication, appRouter: typeof router): void {
    this.role = role;
    this.iotUser = user;
    this.AUTH = AUTH;
    this._iotApp(iotApp);
    config.iotAppId = iotApp.id;
    this._router = appRouter;
    this._imageCache?.dispose();
    this._imageCache = new ImageCache(AUTH);
    this.#getNavigation().setRole(role);
  }

  getService<N extends keyof Services>(name: N): Services[N] {
    return this._services[name];
  }

  // biome-ignore lint/suspicious/noExplicitAny: each name holds a record of its own type
  getCurrentObject(name: string): any {
    return this._objects[name];
  }

  setCurrentObject(name: string, value: unknown): void {
    this._objects[name] = value;
  }

  getTranslatedText = (key: string, params?: TextParameters): string =>
    Translations.getTranslatedString(key, params);

  /** The text of a word that comes from the server; the word itself when the app has none for it. */
  translateWord(word: string): string {
    const key = word.toLowerCase();
    const text = this.getTranslatedText(key);
    return text === key ? word : text;
  }

  showWarningDialog(title: string, message: string, buttonText: string): void {
    showWarningDialog(title, message, buttonText);
  }

  showNavigation = (): void => this.#getNavigation().open();

  /** Shows the screen of a state. What it needs stands among the current objects by then. */
  goTo(stateId: string): void {
    showLostScreenAgain();
    this._router.goTo(this._router.findRoute(stateId));
  }

  formatBigNumber(value: number | ko.Observable<number>): BigNumber {
    const text = this._singleFracFormatter.format(ko.unwrap(value));
    const [, number, unit] = /^(\d+[.,]?\d*)(\D+)$/.exec(text) ?? [undefined, text, ''];
    return { number, unit };
  }

  /** Without the sign, which the caller shows as the unit. */
  formatPercentage(value: number): string {
    return this._noFracFormatter.format(value);
  }

  exportFile = exportFile;
  printContent = printContent;

  /** For failed requests. The search service may be away for a while, which the user is told. */
  handleErrorResponseFromServer = (error: {
    responseJSON?: { status?: number | string; detail?: string };
  }): void => {
    const { status, detail = '' } = error?.responseJSON ?? {};
    if (Number(status) === 503) {
      const message = this.getTranslatedText('esNotAvailableTryAgain', { detail });
      this.showWarningDialog(this.getTranslatedText('warning'), message, this.getTranslatedText('ok'));
    }
    console.error(error);
  };

  #getNavigation(): NavigationMenu {
    return ko.dataFor(document.getElementById('navigation-menu') as HTMLElement);
  }
}

export default new Application();
