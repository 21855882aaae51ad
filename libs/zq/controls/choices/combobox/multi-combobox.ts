import { ElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { holdHeight } from 'zqs/zqmousepress';
import { getPressedKey } from 'zqs/zqpressedkey';
import { Chips, getSeparator } from '../field/chips';
import { makeArrow, makeElement } from '../field/choice-form';
import type { ChoiceWidget } from '../field/choice-widget';
import { TypingForm } from '../field/typing-form';
import type { ValueOption } from '../sources/choices';

/** Several choices, each a chip, with an input behind them. */
export class MultiCombobox extends TypingForm {
  override readonly chips: Chips;
  /** Lets screen readers say what is chosen where the focus is. */
  readonly #summary = makeElement('div', 'zq-helper-hidden', { id: ElementUtils.getUniqueId() });
  #placeholder: string | null = null;

  constructor(control: ChoiceWidget) {
    super(control);
    this.chips = new Chips(control, 'zq-combobox');
    const searchItem = makeElement('li', 'zq-combobox-search-field');
    searchItem.append(this.focusElement);
    this.chips.list.append(searchItem);
    this.middle.append(this.chips.list, this.chips.description, this.#summary);
    LabelledByUtils._addRemoveAriaBy($(this.focusElement), 'aria-describedby', this.#summary.id, true);
    const end = makeElement('span', 'zq-text-field-end');
    end.append(makeArrow('zq-combobox'));
    this.frame.append(end);
    // Without the focus the input takes no line of its own, and what lies below would move away from the click.
    this.frame.addEventListener('blur', () => holdHeight(this.frame), { capture: true });
  }

  override get closesWhenEmpty(): boolean {
    return true;
  }

  show(options: readonly ValueOption[]): void {
    this.chips.show(options);
    this.#summary.textContent = this.chips.labels.join(getSeparator());
    this.setPlaceholder(this.#placeholder);
  }

  /** It speaks of an empty field. */
  override setPlaceholder(text: string | null): void {
    this.#placeholder = text;
    super.setPlaceholder(this.chips.labels.length > 0 ? null : text);
  }

  override dropTyped(): void {
    super.dropTyped();
    this.focusElement.value = '';
  }

  getDisplayValue(): unknown {
    const { value } = this.focusElement;
    return value === '' ? this.chips.labels : [...this.chips.labels, value];
  }

  protected override handleKey(event: KeyboardEvent): void {
    const isAtStart = this.focusElement.value === '' && this.control._isUsable();
    if (isAtStart && this.chips.handleKey(getPressedKey(event), event)) event.preventDefault();
    else super.handleKey(event);
  }

  override getOption(node: Node): ValueOption | undefined {
    return this.chips.getOption(node);
  }

  /** A press on a chip is for the chip alone. */
  protected override isOwn(event: Event): boolean {
    return event instanceof KeyboardEvent || !this.chips.getOption(event.target as Node);
  }
}
