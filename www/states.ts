import ko from 'knockout';
import type { Router, RouterStateConfig } from 'zqs/zqrouter';
import { Translations } from 'zqs/zqtranslation';
import App, { type CurrentObjects } from './app';
import { isOperatedBy } from './modules/workOrders/operatedTask';
import type { RoutingTask } from './services/records';

/** One screen, with the screens that it shows inside itself. */
export interface StateRecord extends RouterStateConfig {
  states?: StateTree;
  /** Further states that are found by their ids only. */
  idStates?: StateTree;
  /** The router that serves `states`, once there is one. */
  router?: Router;
  /** Goes into `value` when the state's own router is ready, so that nothing shows before. */
  lazyValue?: string;
  value?: string | ko.Observable<string | undefined>;
  /** The state to which this one leads as long as nobody has handed over its record. */
  list?: string;
}

export type StateTree = Record<string, StateRecord>;

/** Names the page after the screen that it shows, for screen readers and the browser's tabs and history. */
function makeTitle(key: string): () => string {
  return () => [key, 'iotMobileLogo'].map((name) => Translations.getTranslatedString(name)).join(' – ');
}

/** A list that waits for whoever comes back to it, with what was searched for. */
function makeList(value: string, title: string): StateRecord {
  return { value, title: makeTitle(title), parameters: { isKept: true } };
}

/**
 * The details of a record, which the screen before has handed over. Without it, as after a new sign-in or once a report
 * is done, the address leads to the list.
 */
function makeDetails<N extends keyof CurrentObjects>(
  value: string,
  title: string,
  needed: N,
  list: string,
  isAllowed: (record: CurrentObjects[N]) => boolean = () => true,
): StateRecord {
  const canEnter = () => {
    const record = App.getCurrentObject(needed);
    if (record && isAllowed(record)) return true;
    App.goTo(list, true);
    return false;
  };
  return { value, title: makeTitle(title), canEnter, list };
}

/** Who goes back to a task may have opened another work order since. */
function isOfCurrentOrder({ id }: RoutingTask): boolean {
  return App.getCurrentObject('workOrder')?.routingTasks?.some((task) => task.id === id) ?? false;
}

/** The app's screens. The first one is shown after sign-in. */
export const top: StateRecord = {
  states: {
    orgs: { value: 'orgs/orgs', title: makeTitle('orgs') },
    map: { value: 'map/map', title: makeTitle('dravelin') },
    assetDetails: makeDetails('map/assetDetails', 'machine', 'assetRO', 'map'),
    incidentSearch: makeList('incidents/incidentSearch', 'incidents'),
    incidentDetails: makeDetails('incidents/incidentDetails', 'incidents', 'incident', 'incidentSearch'),
    machines: {
      ...makeDetails('', 'machine', 'incident', 'incidentSearch'),
      value: ko.observable(),
      lazyValue: 'machines/machines',
      states: {
        details: { value: 'machines/machineDetails' },
        floorPlan: { value: 'machines/machineFloorPlan' },
        sensors: { value: 'machines/machineSensors' },
      },
    },
    workOrderSearch: makeList('workOrders/workOrderSearch', 'workOrders'),
    routingTaskSearch: makeDetails(
      'workOrders/routingTaskSearch',
      'routingTasks',
      'workOrder',
      'workOrderSearch',
    ),
    routingTask: makeDetails(
      'workOrders/routingTask',
      'routingTasks',
      'routingTask',
      'workOrderSearch',
      (task) => isOperatedBy(App.iotUser.userName, task) && isOfCurrentOrder(task),
    ),
    about: { value: 'about/about', title: makeTitle('about') },
    eula: { value: 'eula/eula', title: makeTitle('legalTerms') },
  },
};
