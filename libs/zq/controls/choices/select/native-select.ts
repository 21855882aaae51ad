import { Logger } from 'zqs/zqlogger';
import { ChoiceForm, makeElement } from '../field/choice-form';
import { type Choice, isSame, type QueryResult } from '../sources/choices';
import type { SelectWidget } from './select-widget';

/** The platform's own control. Its list takes all choices at once. */
export class NativeSelect extends ChoiceForm {
  readonly focusElement: HTMLSelectElement;
  /** The values of the native options, which themselves only hold texts. */
  readonly #values = new Map<HTMLOptionElement, unknown>();
  /** Stands for no choice. */
  readonly #placeholder = document.createElement('option');
  #placeholderText: string | null;
  /** Whether the application has written the native options itself. */
  readonly #hasOwnOptions: boolean;
  /** Whether there has been a first choice to take. What comes later is for the user to choose. */
  #hasOffered: boolean;
  #latest = 0;

  constructor(protected override readonly control: SelectWidget) {
    super(control);
    // The user has had the choices in the form that this one replaces.
    this.#hasOffered = Boolean(control._form);
    const [element] = control.element;
    this.#hasOwnOptions = element instanceof HTMLSelectElement && element.options.length > 0;
    this.focusElement = this.#hasOwnOptions
      ? (element as HTMLSelectElement)
      : document.createElement('select');
    this.focusElement.classList.add('zq-select-select', 'zq-text-field-input');
    this.focusElement.multiple = control.multiple;
    this.focusElement.addEventListener('change', (event) => this.#handleChange(event));
    this.#placeholder.value = '';
    this.#placeholderText = control.options.placeholder ?? null;
    this.middle.append(this.focusElement);
    this.frame.append(makeElement('span', 'zq-select-arrow zq-component-icon zq-choice-arrow'));
  }

  show(): void {
    const { _chosen: chosen } = this.control;
    // The platform would show the first option in place of a value that it doesn't know.
    this.focusElement.selectedIndex = -1;
    for (const [option, value] of this.#values) {
      if (chosen.some((one) => isSame(one, value))) option.selected = true;
    }
    if (chosen.length === 0) this.#placeholder.selected = true;
    this.focusElement.classList.toggle('zq-select-default', chosen.length === 0);
  }

  /** The text is empty while the label stands there. That of a whole list stands above it. */
  setPlaceholder(text: string | null): void {
    const shown = this.control.multiple ? (this.control.options.placeholder ?? null) : text;
    this.#placeholderText = shown;
    this.#placeholder.textContent = shown;
    if (shown === null) this.#placeholder.remove();
    else this.focusElement.prepend(this.#placeholder);
    this.show();
  }

  getDisplayValue(): unknown {
    const labels = [...this.#values.keys()].filter(({ selected }) => selected).map(({ text }) => text);
    return this.control.multiple ? labels : (labels[0] ?? '');
  }

  followState({ disabled, readOnly }: { disabled: boolean; readOnly: boolean }): void {
    this.focusElement.disabled = disabled || readOnly;
  }

  override handleNewChoices(): void {
    const number = ++this.#latest;
    const answer = this.control._source?.query('') ?? { choices: [] };
    if (!(answer instanceof Promise || answer.readMore)) {
      this.#takeChoices(answer.choices);
      return;
    }
    const endBusyState = this.control._AddBusyState('the choices');
    readAll(answer)
      .then(
        (choices) => number === this.#latest && this.#takeChoices(choices),
        (error) => Logger.warn('The choices could not be fetched: %o', error),
      )
      .finally(endBusyState);
  }

  /** What of a list of values shows. Until there are choices, all of them wait for theirs. */
  keepOffered(values: readonly unknown[]): readonly unknown[] {
    const offered = [...this.#values.values()];
    if (offered.length === 0) return values;
    return values.filter((value) => offered.some((one) => isSame(one, value)));
  }

  // The platform opens the choices.
  protected override handlePress(): void {}
  protected override handleKey(): void {}

  #takeChoices(choices: readonly Choice[]): void {
    this.#values.clear();
    const options = choices.map((choice) => this.#toOption(choice));
    if (!this.#hasOwnOptions) this.focusElement.replaceChildren(...options);
    this.setPlaceholder(this.#placeholderText);
    const [first, value] = [...this.#values].find(([option]) => !option.disabled) ?? [];
    // The platform shows the first option where nothing stands for no choice.
    const isShown = first && !this.#placeholder.parentElement && !this.control.multiple;
    if (isShown && !this.#hasOffered) this.control._chooseDefault(value);
    // Option elements get their values only after they have come.
    this.#hasOffered ||= value != null;
    this.control._keepOffered();
    this.control._SetRawValue(this.getDisplayValue());
  }

  #toOption({ option, item, isDisabled = false, children }: Choice): HTMLElement {
    const known = this.#hasOwnOptions ? (item as HTMLOptionElement | HTMLOptGroupElement) : undefined;
    const label = String(this.control._formatOther(option.label));
    if (children) {
      const group = known ?? document.createElement('optgroup');
      group.label = label;
      const options = children.map((child) => this.#toOption(child));
      if (!known) group.append(...options);
      return group;
    }
    const element = (known ?? new Option(label, String(option.value))) as HTMLOptionElement;
    element.disabled = isDisabled;
    this.#values.set(element, option.value);
    return element;
  }

  #handleChange(event: Event): void {
    const values = [...this.#values].filter(([{ selected }]) => selected).map(([, value]) => value);
    this.control._take(values, event);
  }
}

async function readAll(answer: QueryResult | Promise<QueryResult>): Promise<Choice[]> {
  const { choices, readMore } = await answer;
  return readMore ? [...choices, ...(await readAll(readMore()))] : choices;
}
