import { LengthFilter } from '../zqfilter-length';

/**
 * Holds people to the greatest length of a text. One that the page has given may be longer, and then they can make it no
 * longer than it is.
 */
export class LengthLimit {
  readonly filter: LengthFilter;
  /** The length of the text that the page has given, and of that which the field held after the last edit. */
  #given = 0;
  #held = 0;
  #isEditing = false;

  constructor(
    private readonly input: HTMLInputElement | HTMLTextAreaElement,
    private readonly max: number,
  ) {
    this.filter = new LengthFilter(max);
    input.addEventListener('beforeinput', this.#refuse);
    this.accept();
  }

  release(): void {
    this.input.removeEventListener('beforeinput', this.#refuse);
  }

  /** While the limit itself edits the text, which the input tells of like any edit. */
  get isEditing(): boolean {
    return this.#isEditing;
  }

  /** Takes in a text that nobody has typed. */
  accept(): void {
    this.#given = this.#count();
    this.#held = this.#given;
  }

  /** Keeps out what would only be taken back, and leave steps that the user has to undo for nothing. */
  readonly #refuse = (event: Event) => {
    const { selectionStart, selectionEnd } = this.input;
    // Types such as "email" don't tell what is selected.
    const replacesNothing = selectionStart !== null && selectionStart === selectionEnd;
    const { inputType } = event as InputEvent;
    // Enter sends the form of a field that has but one line.
    const isLeaving = inputType === 'insertLineBreak' && this.input.localName === 'input';
    const isInsertion = inputType.startsWith('insert') && !isLeaving;
    const isFull = this.#count() >= this.max;
    if (isFull && replacesNothing && isInsertion) event.preventDefault();
  };

  /** Takes back what is too much after an edit, in a way that the user can undo. */
  enforce(event?: Event): void {
    const { inputType } = (event ?? {}) as InputEvent;
    this.#isEditing = true;
    if (inputType === 'historyUndo') this.#skipCut('undo');
    else if (inputType === 'historyRedo') this.#skipCut('redo');
    else this.#cut(Math.max(this.max, this.#held));
    this.#isEditing = false;
    this.#held = this.#count();
  }

  #count(): number {
    return this.filter.count(this.input.value);
  }

  #cut(longest: number): void {
    const { input } = this;
    const { value, selectionEnd } = input;
    const text = new LengthFilter(longest).filter(value, selectionEnd ?? undefined);
    if (text === value) return;
    const start = selectionEnd === null ? null : selectionEnd - (value.length - text.length);
    if (start !== null && document.activeElement === input) {
      input.setSelectionRange(start, selectionEnd);
      if (!document.execCommand('delete')) input.value = text;
    } else input.value = text;
    // This ends a step to undo. Who deletes a letter next and undoes that would lose all that was pasted.
    if (start !== null) input.setSelectionRange(start, start);
  }

  /** An edit that was cut is two steps for the browser, but one for its user. */
  #skipCut(command: 'undo' | 'redo'): void {
    if (this.#count() > Math.max(this.max, this.#given)) document.execCommand(command);
  }
}
