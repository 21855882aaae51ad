import { makeElement } from '../field/choice-form';

/** What a search box asks of the select whose choices it finds. */
export interface SearchBoxOwner {
  readonly label: string;
  search(text: string): void;
  handleKey(event: KeyboardEvent): void;
  /** The keyboard that a phone offers, as "inputmode" has it. Default: "search". */
  getInputMode?(): string;
}

/** An input above the choices of a select, for those that have many. */
export class SearchBox {
  readonly element = makeElement('div', 'zq-listbox-search-wrapper zq-helper-hidden-accessible', {
    'aria-hidden': 'true',
  });
  readonly input = makeElement('input', 'zq-listbox-input zq-text-field-input', {
    type: 'text',
    role: 'combobox',
    'aria-autocomplete': 'list',
    'aria-expanded': 'false',
    autocapitalize: 'off',
    autocomplete: 'off',
    autocorrect: 'off',
    spellcheck: 'false',
    tabindex: '-1',
  });

  constructor(private readonly owner: SearchBoxOwner) {
    const field = makeElement('div', 'zq-text-field');
    const frame = makeElement('div', 'zq-text-field-container zq-text-field-has-end-slot');
    const middle = makeElement('div', 'zq-listbox-search zq-text-field-middle');
    const end = makeElement('span', 'zq-listbox-spyglass-box zq-text-field-end');
    const icon = makeElement('span', 'zq-component-icon zq-listbox-search-icon', { role: 'presentation' });
    const { input } = this;
    input.setAttribute('aria-label', owner.label);
    input.placeholder = owner.label;
    middle.append(input);
    end.append(icon);
    frame.append(middle, end);
    field.append(frame);
    this.element.append(field);
    input.addEventListener('input', () => owner.search(input.value.trim()));
    input.addEventListener('keydown', (event) => owner.handleKey(event));
    // Who only looks through the choices needs no keyboard on the screen.
    input.addEventListener('pointerdown', () => this.#offerKeyboard());
    end.addEventListener('click', () => input.focus());
  }

  /** For a box that covers what the user comes from. */
  addBackButton(label: string, action: () => void): void {
    const button = makeElement('a', 'zq-listbox-back-button', {
      role: 'button',
      'aria-label': label,
      tabindex: '0',
    });
    button.append(makeElement('span', 'zq-component-icon zq-listbox-back-icon zq-icon-directional'));
    button.addEventListener('click', action);
    button.addEventListener('keydown', (event) => event.key === 'Enter' && action());
    this.element.prepend(button);
  }

  get isShown(): boolean {
    return !this.element.hasAttribute('aria-hidden');
  }

  /** @param text what the user has begun to type */
  show(text: string, listId: string): void {
    if (!this.isShown) {
      this.element.classList.remove('zq-helper-hidden-accessible');
      this.element.removeAttribute('aria-hidden');
      if (text === '') this.input.inputMode = 'none';
      else this.#offerKeyboard();
    }
    this.input.value = text;
    this.input.setAttribute('aria-expanded', 'true');
    this.input.setAttribute('aria-controls', listId);
    this.input.focus({ preventScroll: true });
  }

  #offerKeyboard(): void {
    this.input.inputMode = this.owner.getInputMode?.() ?? 'search';
  }

  hide(): void {
    this.element.classList.add('zq-helper-hidden-accessible');
    this.element.setAttribute('aria-hidden', 'true');
    this.input.setAttribute('aria-expanded', 'false');
    this.input.value = '';
  }
}
