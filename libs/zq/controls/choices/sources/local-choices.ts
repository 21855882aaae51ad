import { toCapitals } from 'zqs/zqtextmatches';
import {
  type Choice,
  type ChoiceSource,
  filterChoices,
  findByLabel,
  findOptions,
  type QueryResult,
} from './choices';

/** Tells whether a choice fits what was typed. `item` is the page's own record or element. */
export type Matcher = (term: string, text: string, item: unknown) => boolean;

/** Finds the term anywhere in the text, in capitals or not. */
export function containsTerm(term: string, text: string): boolean {
  return toCapitals(text).includes(toCapitals(term));
}

/** Choices that are all there: those of a list, or of the markup. */
export class LocalChoices implements ChoiceSource {
  constructor(
    private readonly choices: Choice[],
    private readonly matches: Matcher,
  ) {}

  query(text: string): QueryResult {
    if (text === '') return { choices: this.choices };
    const { matches } = this;
    return { choices: filterChoices(this.choices, ({ option, item }) => matches(text, option.label, item)) };
  }

  find(values: readonly unknown[]) {
    return findOptions(this.choices, values);
  }

  findByLabel(text: string) {
    return findByLabel(this.choices, text);
  }
}
