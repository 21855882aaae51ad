/*
 * Shows the label of the one chosen option in a text element within the focus element, or the
 * placeholder while that label is empty. Both setters store their text and redraw through one
 * private method, so either may be called first.
 */
import { getPressedKey } from 'zqs/zqpressedkey';
import { makeElement } from '../field/choice-form';
import type { ValueOption } from '../sources/choices';
import { SelectForm } from './select-form';
import type { SelectWidget } from './select-widget';

/** One choice, as a text. */
export class SingleSelect extends SelectForm {
  readonly #text = makeElement('span', 'zq-select-chosen');
  #label = '';
  #placeholder = '';

  constructor(protected override readonly control: SelectWidget) {
    super(control);
    this.focusElement.classList.add('zq-select-choice', 'zq-text-field-input');
    this.focusElement.append(this.#text);
  }

  show([option]: readonly ValueOption[]): void {
    this.#label = option?.label ?? '';
    this.#showText();
  }

  setPlaceholder(text: string | null): void {
    this.#placeholder = text ?? '';
    this.#showText();
  }

  getDisplayValue(): unknown {
    return this.#label;
  }

  /** Keys that empty a field elsewhere take the choice back here. */
  protected override handleKey(event: KeyboardEvent): void {
    const { control } = this;
    const isClearing = ['Backspace', 'Delete'].includes(getPressedKey(event));
    // A clearing key from an element inside the focus element stays with the base class. On the
    // focus element itself it does nothing unless the control is usable and clearable.
    if (!isClearing || event.target !== this.focusElement) super.handleKey(event);
    else if (control._isUsable() && control._isClearable()) {
      event.preventDefault();
      control.picker.close();
      control._take([], event);
    }
  }

  #showText(): void {
    this.#text.textContent = this.#label || this.#placeholder;
    this.#text.classList.toggle('zq-select-default', this.#label === '');
  }
}
