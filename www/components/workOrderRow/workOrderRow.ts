import ko from 'knockout';
import App from '../../app';
import { formatTime } from '../../formatTime';
import type { WorkOrder } from '../../services/records';
import '../rowFacts/rowFacts';
import template from './workOrderRow.html?raw';

/** A work order in a list: its name, and how it stands. */
class WorkOrderRow {
  readonly name: string;
  readonly facts: string[];

  constructor({ name, lastModifiedTime, status }: WorkOrder) {
    this.name = name;
    this.facts = [formatTime(lastModifiedTime), App.translateWord(status)];
  }
}

ko.components.register('work-order-row', { template, viewModel: WorkOrderRow, synchronous: true });
