import ko from 'knockout';
import App from '../../app';
import template from './recordFacts.html?raw';

export interface Fact {
  /** The key of its name. */
  name: string;
  text: string;
}

/** The rows of a record that only tell something. */
class RecordFacts {
  readonly App = App;
  readonly facts: Fact[] | ko.Computed<Fact[]>;

  constructor({ facts }: { facts: Fact[] | ko.Computed<Fact[]> }) {
    this.facts = facts;
  }
}

ko.components.register('record-facts', { template, viewModel: RecordFacts, synchronous: true });
