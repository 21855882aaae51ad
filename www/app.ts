import ko from 'knockout';
// For the menu, which is in the page from the start and gets its items now.
import 'zqs/zqnavigationlist';
import { type TextParameters, Translations } from 'zqs/zqtranslation';
import config from './config';
import { exportFile } from './exportFile';
import { explainFailure, explainOutage, type Failure } from './failures';
import type { Role } from './launcher';
import type { NavigationMenu } from './modules/navigation/navigation';
import { printContent } from './printContent';
import type router from './router';
import { DOUBLE_TAP } from './screenRegion';
import { IncidentCenter } from './services/elasticsearch/incidentCenter';
import { MachineES } from './services/elasticsearch/machineES';
import { ImageCache } from './services/imageCache';
import { kpiService } from './services/KPIs/kpiService';
import {
  type AffectedObject,
  type AssetType,
  type Incident,
  type IotApplication,
  isOlder,
  type Machine,
  type RoutingTask,
  type User,
  type WorkOrder,
} from './services/records';
import { DataSetsREST } from './services/rest/dataSetsRest';
import { FactoryREST } from './services/rest/factoryRest';
import { IncidentsREST } from './services/rest/incidentsRest';
import { MachineREST } from './services/rest/machineRest';
import { MetricsREST } from './services/rest/metricsRest';
import { RulesREST } from './services/rest/rulesRest';
import { WorkOrdersREST } from './services/rest/workOrderRest';
import { showLostScreenAgain } from './session';
import { formatBigNumber, formatPercentage, noFracFormatter, singleFracFormatter } from './shortNumbers';
import { showWarningDialog } from './warningDialog';
import { goBack } from './way';

type Services = ReturnType<typeof createServices>;

/** The records that screens hand to each other, by name. */
export interface CurrentObjects {
  incident: Incident;
  /** What the incident concerns, and of it what the user has tapped. */
  affectedObject: AffectedObject;
  workOrder: WorkOrder;
  routingTask: RoutingTask;
  /** The asset chosen on the map, and its type. */
  assetRO: Machine;
  'asset-type': AssetType;
  /** Where the details of an asset lead back to. */
  'return-page': string;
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
    KPI: kpiService,
    'incidents-es': new IncidentCenter(),
    'machine-es': new MachineES(),
  };
}

/** Through this one object every screen reaches the services, the texts and the records of the screen before it. */
export class Application {
  readonly _services = createServices();
  readonly _objects: { [N in keyof CurrentObjects]?: CurrentObjects[N] | null } = {};
  readonly _iotApp: ko.Observable<IotApplication | undefined> = ko.observable();
  readonly _singleFracFormatter = singleFracFormatter;
  readonly _noFracFormatter = noFracFormatter;
  role: Role = 'IOT_VIEWER';
  iotUser!: User;
  AUTH = '';
  _router!: typeof router;
  _imageCache?: ImageCache;
  /** Whether the user came to the present screen through the history, and so knows it. */
  hasGoneBack = false;

  /** Tells by its name of a record that the server has answered about. The screen that had asked may have gone. */
  readonly #answers = new ko.subscribable();
  /** When the next tap on a button that leads back counts. */
  #nextWayBack = 0;

  /** Tells the state whose screen the user has chosen although it is shown. */
  readonly chosenAgain = new ko.subscribable<string>();

  constructor() {
    addEventListener('popstate', () => {
      this.hasGoneBack = true;
    });
    // A field hands over what was typed when it is left, which the phone's own ways back don't do.
    for (const event of ['popstate', 'pagehide']) addEventListener(event, leaveField, { capture: true });
  }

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

  getCurrentObject<N extends keyof CurrentObjects>(name: N): CurrentObjects[N] | null | undefined {
    return this._objects[name];
  }

  /** Null clears it. */
  setCurrentObject<N extends keyof CurrentObjects>(name: N, value: CurrentObjects[N] | null): void {
    Object.assign(this._objects, { [name]: value });
  }

  /** Shows a record as the server has just told it, wherever it is shown by now. */
  takeAnswer<N extends 'incident' | 'workOrder'>(name: N, record: CurrentObjects[N]): void {
    const current = this.getCurrentObject(name);
    if (current?.id === record.id && !isOlder(record, current)) this.setCurrentObject(name, record);
    this.#answers.notifySubscribers(record, name);
  }

  /** Hears of each such answer until the subscription ends. */
  followAnswers<N extends 'incident' | 'workOrder'>(
    name: N,
    take: (record: CurrentObjects[N]) => void,
  ): ko.Subscription {
    return this.#answers.subscribe(take, undefined, name);
  }

  getTranslatedText = (key: string, params?: TextParameters): string =>
    Translations.getTranslatedString(key, params);

  /** The text of a word that comes from the server; the word itself when the app has none for it. */
  translateWord(word: string | null | undefined): string {
    if (!word) return '';
    const key = word.toLowerCase();
    const text = this.getTranslatedText(key);
    return text === key ? word : text;
  }

  /** Gives whether the user has closed it by its button. */
  showWarningDialog(title: string, message: string, buttonText: string): Promise<boolean> {
    return showWarningDialog(title, message, buttonText);
  }

  /** Tells that something the user wanted for a record was not done, and why. By now another record may be shown. */
  warn(recordName: string, message: string, error: Failure): void {
    const text = `${this.getTranslatedText(message)} ${explainFailure(error)}`;
    this.showWarningDialog(recordName, text, this.getTranslatedText('ok'));
  }

  showNavigation = (): void => this.#getNavigation().open();

  /**
   * Shows the screen of a state. What it needs stands among the current objects by then.
   * @param replace leaves no way back to the present address
   */
  goTo(stateId: string, replace = false): void {
    showLostScreenAgain();
    this.hasGoneBack = false;
    this._router.goTo(this._router.findRoute(stateId), undefined, replace);
  }

  /** Shows a list again when what was done from there is done. */
  returnTo(stateId: string): void {
    this._router.returnTo(this._router.findRoute(stateId));
  }

  /** The second of two quick taps would lead back from the next screen. */
  goBack = (): void => {
    if (performance.now() < this.#nextWayBack) return;
    this.#nextWayBack = performance.now() + DOUBLE_TAP;
    goBack();
  };

  /** The images of the server, which a page can't show by their own addresses. */
  get images(): ImageCache {
    if (!this._imageCache) throw new Error('The images of the server need a signed-in user');
    return this._imageCache;
  }

  formatBigNumber = formatBigNumber;
  formatPercentage = formatPercentage;
  exportFile = exportFile;
  printContent = printContent;

  /** For failed requests. The search service may be away for a while, which the user is told. */
  handleErrorResponseFromServer = (error: Failure): void => {
    const outage = explainOutage(error);
    if (outage) {
      this.showWarningDialog(this.getTranslatedText('warning'), outage, this.getTranslatedText('ok'));
    }
    console.error(error);
  };

  #getNavigation(): NavigationMenu {
    return ko.dataFor(document.getElementById('navigation-menu') as HTMLElement);
  }
}

function leaveField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

export default new Application();
