import { pressAgain } from 'zqs/zqpressagain';
import { getPressedKey } from 'zqs/zqpressedkey';
import { ChoiceForm, makeArrow, makeElement } from '../field/choice-form';
import { SearchBox } from './search-box';
import type { SelectWidget } from './select-widget';

/** A form that nobody writes into: what is typed finds choices, in a search box above them. */
export abstract class SelectForm extends ChoiceForm {
  readonly focusElement = makeElement('div', 'zq-select-accessible-container', {
    role: 'combobox',
    'aria-expanded': 'false',
    'aria-haspopup': 'dialog',
  });
  readonly #search: SearchBox;

  constructor(protected override readonly control: SelectWidget) {
    super(control);
    this.#search = new SearchBox({
      label: control.getTranslatedString('searchField'),
      search: (text) => control.picker.search(text),
      handleKey: (event) => this.handleKey(event),
    });
    const end = makeElement('span', 'zq-text-field-end');
    end.append(makeArrow('zq-select'));
    this.middle.append(this.focusElement);
    this.frame.append(end);
  }

  /** Stands above the choices. */
  override get searchElement(): HTMLElement {
    return this.#search.element;
  }

  override get activeElement(): HTMLElement {
    return this.#search.isShown ? this.#search.input : this.focusElement;
  }

  override get offersFirst(): boolean {
    return true;
  }

  followState({ disabled, readOnly }: { disabled: boolean; readOnly: boolean }): void {
    const { focusElement } = this;
    if (disabled) focusElement.removeAttribute('tabindex');
    else focusElement.tabIndex = Number(this.control.element[0].getAttribute('tabindex') ?? 0);
    focusElement.setAttribute('aria-disabled', String(disabled));
    focusElement.setAttribute('aria-readonly', String(readOnly));
  }

  override showExpanded(isOpen: boolean): void {
    super.showExpanded(isOpen);
    if (isOpen) return;
    this.#search.hide();
    // The search box has taken the focus with it.
    if (document.activeElement === document.body) this.focusElement.focus({ preventScroll: true });
  }

  override handleAllChoices(count: number): void {
    const { options, picker } = this.control;
    // Who has gone on meanwhile is writing elsewhere.
    if (count > options.minimumResultsForSearch && picker.hasFocus) this.#showSearch('');
  }

  protected override handleKey(event: KeyboardEvent): void {
    const isInField = event.target === this.focusElement;
    const { picker } = this.control;
    const key = getPressedKey(event);
    const isOpening =
      !picker.isOpen && (key === ' ' || (key === 'Enter' && this.control.options.openOnEnter));
    if (isInField && isOpening && this.control._isUsable()) {
      event.preventDefault();
      picker.open(event);
    } else if (isInField && picker.isOpen && key === ' ') {
      event.preventDefault();
      this.enter(event);
    } else {
      super.handleKey(event);
      if (isInField) this.#handleTyping(key, event);
    }
  }

  /**
   * The search box stands elsewhere in the page, from where Tab would lead astray. So the key is pressed again on the
   * field, where the collection or dialog around it hears of it.
   */
  override leave(event: KeyboardEvent): void {
    const { activeElement } = document;
    this.focusElement.focus({ preventScroll: true });
    if (document.activeElement === activeElement) super.leave(event);
    else if (!pressAgain(event)) event.preventDefault();
  }

  /** The search box takes over from the first letter on, and what is pasted. */
  #handleTyping(key: string, event: KeyboardEvent): void {
    const hasCommandKey = event.ctrlKey || event.metaKey;
    const isPaste = hasCommandKey && key.toLowerCase() === 'v';
    const isLetter = key.length === 1 && !hasCommandKey && !event.altKey;
    if (!isLetter && !isPaste) return;
    const { picker } = this.control;
    const text = isPaste ? '' : key;
    if (picker.isOpen) picker.search(text);
    else if (!picker.open(event, text)) return;
    this.#showSearch(text);
    // Otherwise the letter would be typed once more, into the search box.
    if (isLetter) event.preventDefault();
  }

  #showSearch(text: string): void {
    this.#search.show(text, this.control.picker.listId);
    // With choices that are at hand the user is at the first one already, and screen readers follow the focus.
    const currentId = this.focusElement.getAttribute('aria-activedescendant');
    if (currentId === null) return;
    this.focusElement.removeAttribute('aria-activedescendant');
    this.#search.input.setAttribute('aria-activedescendant', currentId);
  }
}
