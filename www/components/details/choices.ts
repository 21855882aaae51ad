import App from '../../app';

/** A word of the server and its text. */
export interface Choice {
  value: string;
  label: string;
}

export function toChoices(words: readonly string[]): Choice[] {
  return words.map((value) => ({ value, label: App.translateWord(value) }));
}
