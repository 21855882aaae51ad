import ko from 'knockout';
import App from '../../app';
import { formatTime } from '../../formatTime';
import { joinFacts } from '../../joinFacts';
import type { Incident } from '../../services/records';
import template from './incidentRow.html?raw';

/** An incident in a list: its icon in the colour of the priority, what has happened, and how it stands. */
class IncidentRow {
  readonly id: string;
  readonly priority: string;
  readonly summary: string;
  readonly details: string;

  constructor({ id, priority, summary, lastModifiedTime, state }: Incident) {
    this.id = id;
    this.priority = priority;
    this.summary = summary;
    this.details = joinFacts(formatTime(lastModifiedTime), App.translateWord(state));
  }
}

ko.components.register('incident-row', { template, viewModel: IncidentRow, synchronous: true });
