import ko from 'knockout';
import App from '../../app';
import { formatTime } from '../../formatTime';
import type { Incident } from '../../services/records';
import '../rowFacts/rowFacts';
import template from './incidentRow.html?raw';

/** An incident in a list: its icon in the colour of the priority, what has happened, and how it stands. Closed ones are quieter. */
class IncidentRow {
  readonly id: string;
  readonly iconCSS: string;
  readonly summary: string;
  readonly facts: string[];

  constructor({ id, priority, summary, lastModifiedTime, state }: Incident) {
    this.id = id;
    this.iconCSS = `${priority}-invert-incident-icon ${state === 'CLOSED' ? 'is-closed' : ''}`;
    this.summary = summary;
    this.facts = [App.translateWord(priority), App.translateWord(state), formatTime(lastModifiedTime)];
  }
}

ko.components.register('incident-row', { template, viewModel: IncidentRow, synchronous: true });
