/*
 * Shows a train of five steps for reporting an incident, and below it the id of the selected step,
 * which both share.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import type { TrainStep } from 'zqs/zqtrain';
import 'zqs/zqtrain';

export const view = `
<zq-train aria-label="Report an incident" steps="[[steps]]" selected-step="{{step}}"></zq-train>
<p>Step <zq-bind-text value="[[step]]"></zq-bind-text></p>`;

export default class Train {
  /**
   * Must be the id of a step; the two before it are marked as visited.
   */
  readonly step = ko.observable('cause');
  readonly steps: TrainStep[] = [
    { id: 'machine', label: 'Machine', visited: true },
    { id: 'time', label: 'Time and shift', visited: true, messageType: 'warning' },
    { id: 'cause', label: 'Cause' },
    { id: 'parts', label: 'Spare parts' },
    { id: 'approval', label: 'Approval', disabled: true },
  ];
}
