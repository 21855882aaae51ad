import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqnavigationlist';
import type { Router, RouterParameters } from 'zqs/zqrouter';
import App from '../../app';
import { ScreenRegion } from '../../screenRegion';
import { getMachineName } from '../../services/records';
import { forgetMachine, getAffectedObject, loadedMachine } from './currentMachine';

/** The screens about the machine, each with the state that shows it. */
const TABS = [
  { id: 'details', name: 'details', iconClass: 'icon-about' },
  { id: 'floorPlan', name: 'floorPlan', iconClass: 'icon-floor-plan' },
  { id: 'sensors', name: 'sensors', iconClass: 'icon-pulse' },
];

/** The frame of the machine screens: the machine's name, and tabs to choose what is told of it. */
export default class Machines {
  readonly App = App;
  readonly back = App.goBack;
  readonly router: Router;
  readonly region: ScreenRegion;
  readonly navDataSource = new ArrayDataProvider(TABS, { keyAttributes: 'id' });

  constructor({ zqRouter }: { zqRouter: RouterParameters }) {
    const router = zqRouter.parentRouter.getChildRouter('machines');
    if (!router) throw new Error('The machine screens need a router of their own');
    this.router = router;
    this.region = new ScreenRegion(
      () => router.moduleConfig,
      () => 'part',
    );
  }

  /** Until the machine is there, its id stands for it. */
  machineName(): string {
    const machine = loadedMachine();
    return machine ? getMachineName(machine) : (getAffectedObject()?.machineId ?? '');
  }

  /** Tabs take each other's place in the history, so that Back leaves the machine. */
  navChangeHandler = ({ detail: { value } }: CustomEvent<{ value: string | null }>): void => {
    if (value && value !== this.router.stateId.peek()) App.goTo(value, true);
  };

  dispose(): void {
    forgetMachine();
  }
}
