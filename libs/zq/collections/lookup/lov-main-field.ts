/**
 * Builds the markup of the field once, in the constructor: a middle part around the input that the
 * caller hands in, and an end slot with the clear button, if asked for, and then the arrow. The
 * input is not made here but moved into the new container, so the caller's listeners and value
 * stay on it.
 */
function makeElement(tag: 'a' | 'div' | 'span', className: string): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  return element;
}

export interface MainFieldOptions {
  /** The stem of the style classes. */
  className: string;
  input: HTMLInputElement;
  /** Empties the field, where there is a button for it. */
  clear?: { label: string; action(event: Event): void };
}

/** The field in which a select shows what is chosen. */
export class LovMainField {
  readonly element = makeElement('div', 'zq-text-field-container zq-text-field-has-end-slot');
  readonly #input: HTMLInputElement;

  constructor({ className, input, clear }: MainFieldOptions) {
    this.#input = input;
    // The stem must hold no blanks, since classList.add throws on them. Classes that the input
    // already has are kept.
    input.classList.add(`${className}-input`, 'zq-text-field-input');
    const middle = makeElement('div', 'zq-text-field-middle');
    const end = makeElement('span', 'zq-text-field-end');
    const arrow = makeElement('a', `${className}-arrow ${className}-icon ${className}-open-icon`);
    arrow.setAttribute('role', 'presentation');
    arrow.append(makeElement('span', 'zq-component-icon zq-choice-arrow'));
    middle.append(input);
    if (clear) end.append(this.#makeClearButton(className, clear));
    end.append(arrow);
    this.element.append(middle, end);
  }

  getInputElem(): HTMLInputElement {
    return this.#input;
  }

  #makeClearButton(className: string, { label, action }: NonNullable<MainFieldOptions['clear']>) {
    const button = makeElement(
      'a',
      `${className}-clear-value ${className}-clear-value-icon ${className}-icon`,
    );
    button.setAttribute('role', 'button');
    button.setAttribute('aria-label', label);
    button.append(makeElement('span', 'zq-component-icon zq-chip-remove-icon'));
    // Handlers on elements around the button don't hear of the press. The click is an event of its
    // own and still reaches them after the action.
    button.addEventListener('mousedown', (event) => event.stopPropagation());
    button.addEventListener('click', action);
    return button;
  }
}
