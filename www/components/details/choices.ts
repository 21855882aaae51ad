import { ValidatorError } from 'zqs/zqvalidation-error';
import App from '../../app';

/** A word of the server and its text. */
export interface Choice {
  value: string;
  label: string;
}

export function toChoices(words: readonly string[]): Choice[] {
  return words.map((value) => ({ value, label: App.translateWord(value) }));
}

/** For fields that take whatever is typed, where the server takes only its own words. */
export function expectChoices(getChoices: () => readonly Choice[]): { validate(value: unknown): void } {
  return {
    validate(value) {
      const known: unknown[] = getChoices().map((choice) => choice.value);
      if ([value ?? []].flat().every((word) => !word || known.includes(word))) return;
      const text = App.getTranslatedText('chooseOnlyOneOption');
      throw new ValidatorError(text, text);
    },
  };
}
