import { AgentUtils } from 'zqs/zqcore-base';
import { getPressedKey } from 'zqs/zqpressedkey';
import { ChoiceForm } from './choice-form';
import type { ChoiceWidget } from './choice-widget';

/** The attributes of an input in which people write to find a choice. */
const INPUT_ATTRIBUTES = {
  role: 'combobox',
  type: 'text',
  'aria-autocomplete': 'list',
  'aria-expanded': 'false',
  autocapitalize: 'off',
  autocomplete: 'off',
  autocorrect: 'off',
  dir: 'auto',
  spellcheck: 'false',
};

/** A form with an input. What is typed finds choices, and is an entry of its own when none is taken. */
export abstract class TypingForm extends ChoiceForm {
  readonly focusElement: HTMLInputElement;
  #typed?: string;
  /** Whether the text of a word that is still open has not been taken. */
  #isBehind = false;

  constructor(control: ChoiceWidget) {
    super(control);
    const [element] = control.element;
    this.focusElement = element instanceof HTMLInputElement ? element : document.createElement('input');
    const input = this.focusElement;
    input.classList.add(`${control._GetDefaultStyleClass()}-input`, 'zq-text-field-input');
    for (const [name, value] of Object.entries(INPUT_ATTRIBUTES)) input.setAttribute(name, value);
    input.addEventListener('input', (event) => this.#handleInput(event as InputEvent));
    // Some web views raise the last input event before this one, some after it.
    input.addEventListener('compositionend', (event) => this.#isBehind && this.#takeText(event));
    input.addEventListener('blur', (event) => this.#handleBlur(event));
    input.addEventListener('change', (event) => this.#handleChange(event));
    this.frame.addEventListener('click', () => this.#selectText());
  }

  override get typed(): string | undefined {
    return this.#typed;
  }

  override dropTyped(): void {
    this.#typed = undefined;
  }

  setPlaceholder(text: string | null): void {
    if (text === null) this.focusElement.removeAttribute('placeholder');
    else this.focusElement.placeholder = text;
  }

  followState({ disabled, readOnly }: { disabled: boolean; readOnly: boolean }): void {
    this.focusElement.disabled = disabled;
    this.focusElement.readOnly = readOnly;
  }

  protected override handlePress(event: MouseEvent): void {
    const isInText = event.target === this.focusElement;
    // Who only wants to see the choices needs no keyboard on the screen.
    this.focusElement.inputMode = isInText ? '' : 'none';
    super.handlePress(event);
    if (isInText && event.button === 0 && !event.shiftKey) this.#dropFormerSelection();
  }

  /** Phones send Enter while a word is open, and it is meant for the whole text. */
  protected override handleKey(event: KeyboardEvent): void {
    const isEntered = event.isComposing && getPressedKey(event) === 'Enter';
    if (isEntered && this.#isBehind) this.#takeText(event);
    super.handleKey(event);
  }

  /** Whoever is at no choice and has typed nothing keeps what is there. */
  protected override enter(event: Event): void {
    const { picker } = this.control;
    if (this.typed === undefined && !picker.highlight.getChoice(true)) picker.close();
    else super.enter(event);
  }

  /** Whether the choices are open, and the field still shows what is chosen. */
  get #isOffering(): boolean {
    return this.control.picker.isOpen && this.#typed === undefined;
  }

  /**
   * The text may be selected already, even in a field that has been left. The browser would take the press that opens
   * the choices for the begin of a drag, and put the caret into the text only after the click.
   */
  #dropFormerSelection(): void {
    const selection = getSelection()!;
    if (this.#isOffering && this.frame.contains(selection.anchorNode)) selection.removeAllRanges();
  }

  /**
   * After a press that has opened the choices, what is typed takes the place of the text, or it would be added to the
   * name of another choice. The next press puts the caret into the text.
   */
  #selectText(): void {
    const { selectionStart, selectionEnd } = this.focusElement;
    if (this.#isOffering && selectionStart === selectionEnd) this.focusElement.select();
  }

  #handleInput(event: InputEvent): void {
    this.control._writtenGroups.follow(this.focusElement, event);
    // Keyboards of Android compose every word, so waiting for its end would leave the choices behind what is typed.
    const isAndroid = AgentUtils.getAgentInfo().os === AgentUtils.OS.ANDROID;
    this.#isBehind = event.isComposing && !isAndroid;
    if (!this.#isBehind) this.#takeText(event);
  }

  #takeText(event: Event): void {
    const { value } = this.focusElement;
    this.#isBehind = false;
    if (value === this.#typed) return;
    this.#typed = value;
    this.control._reportTyping(value, event);
  }

  /** What was typed counts once the field is left, also for the choices that belong to it. */
  #handleBlur(event: FocusEvent): void {
    const { picker } = this.control;
    const isInList = picker.element.contains(event.relatedTarget as Node | null);
    if (this.#typed !== undefined && !isInList) this.leave(event);
    picker.dropRequest();
  }

  /** Password managers also fill in fields that nobody is in. For people who leave theirs, `blur` comes right after. */
  #handleChange(event: Event): void {
    const isInField = this.control.widget().hasClass('zq-focus');
    if (this.#typed !== undefined && !isInField) this.leave(event);
  }
}
