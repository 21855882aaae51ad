/*
 * Adds a search button to the typing form: a click runs the inherited enter, while the input
 * itself holds the text that is shown and read back.
 */
import { makeElement } from '../field/choice-form';
import type { ChoiceWidget } from '../field/choice-widget';
import { TypingForm } from '../field/typing-form';
import type { ValueOption } from '../sources/choices';

/** A text to look for, with a button that begins the search. */
export class SearchForm extends TypingForm {
  constructor(control: ChoiceWidget) {
    super(control);
    const button = makeElement('a', 'zq-inputsearch-search-button', {
      role: 'button',
      'aria-label': control.getTranslatedString('searchField'),
    });
    button.append(makeElement('span', 'zq-component-icon zq-listbox-search-icon'));
    // The press doesn't bubble to handlers around the button, so only its click acts.
    button.addEventListener('mousedown', (event) => event.stopPropagation());
    button.addEventListener('click', (event) => this.enter(event));
    const end = makeElement('span', 'zq-text-field-end');
    end.append(button);
    this.middle.append(this.focusElement);
    this.frame.append(end);
  }

  show([option]: readonly ValueOption[]): void {
    // While typed is set, the input keeps its text. Otherwise an empty list clears it.
    if (this.typed === undefined) this.focusElement.value = option?.label ?? '';
  }

  getDisplayValue(): unknown {
    return this.focusElement.value;
  }
}
