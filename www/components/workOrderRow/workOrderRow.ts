import ko from 'knockout';
import App from '../../app';
import { formatTime } from '../../formatTime';
import { joinFacts } from '../../joinFacts';
import type { WorkOrder } from '../../services/records';
import template from './workOrderRow.html?raw';

/** A work order in a list: its name, and how it stands. */
class WorkOrderRow {
  readonly name: string;
  readonly details: string;

  constructor({ name, lastModifiedTime, status }: WorkOrder) {
    this.name = name;
    this.details = joinFacts(formatTime(lastModifiedTime), App.translateWord(status));
  }
}

ko.components.register('work-order-row', { template, viewModel: WorkOrderRow, synchronous: true });
