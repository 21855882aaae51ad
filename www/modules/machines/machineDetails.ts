/*
 * Shows the facts of the machine that the current incident points to. Applying the bindings starts
 * load, which takes the machine from getMachine and puts it into an observable; the facts are
 * computed from that.
 */
import ko from 'knockout';
import App from '../../app';
import type { Fact } from '../../components/details/recordFacts';
import '../../components/details/recordFacts';
import { loadWithNotice } from '../../components/notices/loadWithNotice';
import { formatTime } from '../../formatTime';
import { getMachineName, type Machine } from '../../services/records';
import { getMachine } from './currentMachine';

export default class MachineDetails {
  readonly timeString = formatTime;
  readonly machine = ko.observable<Machine>();
  readonly loading = ko.observable(true);
  readonly errorMessage = ko.observable('');

  get facts(): Fact[] {
    const machine = this.machine();
    // Covers the time before loading ends, and an incident whose affected object names no machine,
    // for which getMachine gives undefined.
    if (!machine) return [];
    return [
      { name: 'name', text: getMachineName(machine) },
      { name: 'description', text: machine.description },
      { name: 'factory', text: machine.factory },
      { name: 'state', text: App.translateWord(machine.state) },
      { name: 'registerdBy', text: machine.registeredBy },
      { name: 'registrationTime', text: this.timeString(machine.registrationTime) },
      { name: 'lastModifiedBy', text: machine.lastModifiedBy },
      { name: 'lastModifiedTime', text: this.timeString(machine.lastModifiedTime) },
    ];
  }

  handleBindingsApplied(): Promise<void> {
    return this.load();
  }

  /**
   * Can be called again after a failure, since getMachine forgets a failed request and then asks
   * anew.
   */
  load = (): Promise<void> =>
    loadWithNotice({ loading: this.loading, failure: this.errorMessage }, async () => {
      this.machine(await getMachine());
    });
}
