import $ from 'zqs/zqjquery';
import { Translations } from 'zqs/zqtranslation';
import type { ValueOption } from '../sources/choices';
import { makeElement } from './choice-form';
import type { ChoiceWidget } from './choice-widget';

/** Stands between the names of several choices. */
export function getSeparator(): string {
  return Translations.getTranslatedString('zq-converter.plural-separator');
}

/** What is chosen in a field for several choices: a chip for each, which can be taken away. */
export class Chips {
  readonly list = makeElement('ul', '');
  /** Tells screen readers which chip the keys are at, or have taken away. */
  readonly description: HTMLElement;
  #options = new Map<Element, ValueOption>();
  /** The chip that Backspace takes away next. */
  #attended?: HTMLElement;

  /** @param kind the stem of the style classes */
  constructor(
    private readonly control: ChoiceWidget,
    private readonly kind: string,
  ) {
    this.list.className = `${kind}-choices ${kind}-accessible-container`;
    this.description = makeElement('div', `${kind}-description zq-helper-hidden-accessible`, {
      'aria-live': 'assertive',
    });
    // The field would take what is being typed for another choice, and make its chips anew under the pointer.
    this.list.addEventListener('mousedown', (event) => this.#findRemoved(event) && event.preventDefault());
    this.list.addEventListener('click', (event) => {
      const chip = this.#findRemoved(event);
      if (chip) this.#remove(chip, event);
    });
  }

  show(options: readonly ValueOption[]): void {
    this.attend();
    for (const chip of this.#options.keys()) chip.remove();
    this.#options = new Map(
      options.map((option, i) => [this.#makeChip(option, i === options.length - 1), option]),
    );
    this.list.prepend(...this.#options.keys());
  }

  get labels(): string[] {
    return [...this.#options.values()].map(({ label }) => label);
  }

  /** The chip that a node belongs to, and what it stands for. */
  getOption(node: Node): ValueOption | undefined {
    return [...this.#options].find(([chip]) => chip.contains(node))?.[1];
  }

  /** Lets the keys go through the chips. Answers whether the key was for them. */
  handleKey(key: string, event: Event): boolean {
    const chips = [...this.#options.keys()] as HTMLElement[];
    const place = this.#attended ? chips.indexOf(this.#attended) : chips.length;
    const isRtl = this.control._GetReadingDirection() === 'rtl';
    if (key === (isRtl ? 'ArrowRight' : 'ArrowLeft')) this.attend(chips[Math.max(place - 1, 0)]);
    else if (!this.#attended && key !== 'Backspace') return false;
    else if (key === (isRtl ? 'ArrowLeft' : 'ArrowRight')) this.attend(chips[place + 1]);
    else if (key === 'Backspace' && !this.#attended) this.attend(chips.at(-1));
    else if (key === 'Backspace' || key === 'Delete') this.#remove(this.#attended!, event);
    else {
      this.attend();
      return false;
    }
    return true;
  }

  /** Brings the keys to a chip, or back to the field. */
  attend(chip?: HTMLElement): void {
    const former = this.#attended;
    if (chip === former) return;
    this.#attended = chip;
    if (former) {
      former.classList.remove('zq-focus');
      this.control.element.trigger('choice-deselected', [$(former)]);
    }
    if (!chip) return;
    this.control.picker.close();
    chip.classList.add('zq-focus');
    this.description.textContent = this.control.getTranslatedString('removeHint', {
      label: chip.getAttribute('valueText'),
    });
    this.control.element.trigger('choice-selected', [$(chip)]);
  }

  #makeChip(option: ValueOption, isLast: boolean): HTMLElement {
    const { disabled, readOnly } = this.control.options;
    const chip = makeElement('li', `zq-chip ${this.kind}-selected-choice`, { valueText: option.label });
    const label = makeElement('div', 'zq-chip-label');
    label.textContent = option.label;
    chip.append(label);
    if (disabled) chip.classList.add(`${this.kind}-locked`);
    else if (!readOnly) chip.append(this.#makeRemoveIcon(option.label));
    else if (!isLast) chip.append(this.#makeSeparator());
    return chip;
  }

  #makeRemoveIcon(label: string): HTMLElement {
    const classes = ['clear-entry', 'clear-entry-icon'].map((name) => `${this.kind}-${name}`).join(' ');
    const button = makeElement('span', `zq-chip-remove ${classes}`, {
      role: 'button',
      tabindex: '-1',
      'aria-label': this.control.getTranslatedString('remove', { label }),
    });
    button.append(makeElement('span', 'zq-component-icon zq-chip-remove-icon'));
    return button;
  }

  #makeSeparator(): HTMLElement {
    const separator = makeElement('span', `${this.kind}-selected-choice-separator`);
    separator.textContent = getSeparator();
    return separator;
  }

  /** The chip whose sign for removing it is pressed. */
  #findRemoved({ target }: Event): Element | null | undefined {
    return (target as Element).closest(`.${this.kind}-clear-entry-icon`)?.closest('li');
  }

  #remove(chip: Element, event: Event): void {
    const option = this.#options.get(chip);
    // Screen readers may have brought the focus into it.
    if (chip.contains(document.activeElement)) this.control.GetFocusElement().focus();
    if (!option) return;
    this.control._remove(option.value, event);
    // The focus stays in the field, so nothing else would tell.
    const state = Translations.getTranslatedString('zq-lumoBaseComponent.stateUnselected');
    this.description.textContent = `${option.label}${getSeparator()}${state}`;
  }
}
