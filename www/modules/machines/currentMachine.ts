import ko from 'knockout';
import App from '../../app';
import { type AffectedObject, getAffectedObjects, type Machine } from '../../services/records';

/**
 * What of the incident the machine screens show: the object that the user has tapped, as long as the incident names it,
 * else the first.
 */
export function getAffectedObject(): AffectedObject | undefined {
  const incident = App.getCurrentObject('incident');
  const objects = incident ? getAffectedObjects(incident) : [];
  const tapped = App.getCurrentObject('affectedObject')?.machineId;
  return objects.find(({ machineId }) => machineId && machineId === tapped) ?? objects[0];
}

/** The machine that the frame and the screens in it share. */
let shared: { id: string; machine: Promise<Machine> } | undefined;

/** That machine once it is there, whichever screen has loaded it. */
export const loadedMachine = ko.observable<Machine>();

/** Loads the machine once for all who show it. A failure isn't kept, so that it can be loaded again. */
export async function getMachine(): Promise<Machine | undefined> {
  const id = getAffectedObject()?.machineId;
  if (!id) return undefined;
  if (shared?.id !== id) {
    const machine = App.getService('machine-rest').getMachine(id);
    shared = { id, machine };
    machine.then((loaded) => {
      if (shared?.machine === machine) loadedMachine(loaded);
    }, forgetMachine);
  }
  return shared.machine;
}

/** Lets the next visit load the machine as it is then. */
export function forgetMachine(): void {
  shared = undefined;
  loadedMachine(undefined);
}
