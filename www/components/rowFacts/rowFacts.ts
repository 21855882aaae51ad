import ko from 'knockout';
import template from './rowFacts.html?raw';

/** Short facts below the name of a row. Lines break between them, not within. Those that are missing leave no gap. */
class RowFacts {
  readonly facts: string[];

  constructor({ facts }: { facts: string[] }) {
    this.facts = facts.filter(Boolean);
  }
}

ko.components.register('row-facts', { template, viewModel: RowFacts, synchronous: true });
