import { DomUtils } from 'zqs/zqdomutils';
import type { EditableValueWidget } from '../field/editable-value';

/**
 * Shows the placeholder of a field only while the field has the focus: otherwise its label stands there. Some fields
 * behave differently without a placeholder, so one that has any keeps an empty one.
 */
export class FocusPlaceholder {
  readonly #listening = new AbortController();

  /** @param getText gives the text to show, which may change at any time */
  constructor(
    private readonly field: EditableValueWidget,
    content: HTMLElement,
    private readonly getText: () => string | null | undefined,
  ) {
    const { signal } = this.#listening;
    content.addEventListener('focusin', () => this.#show(true), { signal });
    content.addEventListener('focusout', this.#handleFocusOut, { signal });
    this.update();
  }

  update(): void {
    this.#show(this.#isInField(document.activeElement));
  }

  stop(): void {
    this.#listening.abort();
    this.field._SetPlaceholder(this.field.options.placeholder);
  }

  #show(isFocused: boolean): void {
    const text = this.getText();
    this.field._SetPlaceholder(isFocused || text == null ? text : '');
  }

  /** The label stays out of the way while a list of choices has the focus, but not while a calendar has it. */
  #isInField(focused: EventTarget | null): focused is HTMLElement {
    if (!(focused instanceof HTMLElement)) return false;
    const root = this.field._getRootElement();
    const isInList = focused.closest('.zq-listbox-drop') && DomUtils.isLogicalAncestorOrSelf(root, focused);
    return isInList || root.contains(focused);
  }

  /** People may leave the field from its search box, too. */
  readonly #handleFocusOut = ({ relatedTarget }: FocusEvent) => {
    const isInField = this.#isInField(relatedTarget);
    this.#show(isInField);
    const { signal } = this.#listening;
    if (isInField) relatedTarget.addEventListener('focusout', this.#handleFocusOut, { signal, once: true });
  };
}
