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
    private readonly content: HTMLElement,
    private readonly getText: () => string | null | undefined,
  ) {
    const { signal } = this.#listening;
    content.addEventListener('focusin', () => this.#show(true), { signal });
    content.addEventListener('focusout', (event) => this.#show(this.#isInPopup(event)), { signal });
    this.update();
  }

  update(): void {
    this.#show(this.content.contains(document.activeElement));
  }

  stop(): void {
    this.#listening.abort();
    this.field._SetPlaceholder(this.field.options.placeholder);
  }

  #show(isFocused: boolean): void {
    const text = this.getText();
    this.field._SetPlaceholder(isFocused || text == null ? text : '');
  }

  /** The list of choices of a field belongs to it, wherever it floats. */
  #isInPopup({ relatedTarget }: FocusEvent): boolean {
    const { content } = this;
    const owned = content.hasAttribute('aria-haspopup') && content.getAttribute('aria-owns');
    return Boolean(owned && document.getElementById(owned)?.contains(relatedTarget as Node | null));
  }
}
