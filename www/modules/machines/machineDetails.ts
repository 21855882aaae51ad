import ko from 'knockout';
import App from '../../app';
import { explainFailure, type Failure } from '../../failures';
import { formatTime } from '../../formatTime';
import { getMachineName, type Machine } from '../../services/records';
import { getMachine } from './currentMachine';

export default class MachineDetails {
  readonly App = App;
  readonly timeString = formatTime;
  readonly machine = ko.observable<Machine>();
  readonly loading = ko.observable(true);
  readonly errorMessage = ko.observable('');

  /** What is told of the machine, by the keys of the names. */
  get facts(): { name: string; text: string }[] {
    const machine = this.machine();
    if (!machine) return [];
    return [
      { name: 'name', text: getMachineName(machine) },
      { name: 'description', text: machine.description },
      { name: 'factory', text: machine.factory },
      { name: 'state', text: machine.state },
      { name: 'registerdBy', text: machine.registeredBy },
      { name: 'registrationTime', text: this.timeString(machine.registrationTime) },
      { name: 'lastModifiedBy', text: machine.lastModifiedBy },
      { name: 'lastModifiedTime', text: this.timeString(machine.lastModifiedTime) },
    ];
  }

  handleBindingsApplied(): Promise<void> {
    return this.load();
  }

  load = async (): Promise<void> => {
    this.errorMessage('');
    this.loading(true);
    try {
      this.machine(await getMachine());
    } catch (error) {
      console.error(error);
      this.errorMessage(explainFailure(error as Failure));
    } finally {
      this.loading(false);
    }
  };
}
