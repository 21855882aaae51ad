/** Stands for a group sign that the field has written. */
const WRITTEN = '\0';

const BETWEEN_DIGITS = /(?<=\p{Nd})\P{Nd}(?=\p{Nd})/gu;

/**
 * Knows which signs between groups of digits a field has written, and its user hasn't. Whoever corrects "1,250" leaves
 * the comma where it was, and means 125 by "1,25".
 */
export class WrittenGroups {
  /** What the field held after the last edit. */
  #text = '';
  /** The texts that it has held since it last showed such signs, with marks in their place. */
  readonly #marked = new Map<string, string>();

  /** @param isGroupSign tells whether a character separates groups of digits */
  constructor(private readonly isGroupSign: (character: string) => boolean) {}

  /** Takes in a text that nobody has typed. */
  accept(text: string): void {
    this.#marked.clear();
    this.#text = text;
    const marked = this.#mark(text);
    if (marked !== text) this.#marked.set(text, marked);
  }

  /** Takes in an edit. */
  follow({ value: text, selectionEnd }: HTMLInputElement, edit: Partial<InputEvent> = {}): void {
    const before = this.#marked.get(this.#text);
    if (before === undefined || text === this.#text) return;
    this.#marked.set(text, this.#edit(before, text, selectionEnd ?? text.length, edit));
    this.#text = text;
  }

  /** What a text means that the field holds. Who types such signs, too, means all that are there. */
  read(text: string): string {
    const typed = this.#marked.get(text)?.replaceAll(WRITTEN, '') ?? text;
    return this.#mark(typed) === typed ? typed : text;
  }

  #mark(text: string): string {
    return text.replace(BETWEEN_DIGITS, (sign) => (this.isGroupSign(sign) ? WRITTEN : sign));
  }

  /** @param end where the edit ends in the new text */
  #edit(before: string, text: string, end: number, { inputType = '', data }: Partial<InputEvent>): string {
    // Without its text, an edit was undone, or filled in the whole field.
    if (data == null && !inputType.startsWith('delete')) return this.#marked.get(text) ?? text;
    let start = Math.max(0, end - (data?.length ?? 0));
    // A composition says again what was there before it.
    const mayRepeat = inputType === 'insertCompositionText';
    while (mayRepeat && start < end && text[start] === this.#text[start]) start++;
    return before.slice(0, start) + text.slice(start, end) + before.slice(before.length - text.length + end);
  }
}
