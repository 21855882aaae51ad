/*
 * Shows the chosen options as chips inside the focusable element, and a default text in the same
 * list while there are none. Keys go to the chips first and then to the inherited handling.
 */
import { getPressedKey } from 'zqs/zqpressedkey';
import { Chips } from '../field/chips';
import { makeElement } from '../field/choice-form';
import type { ValueOption } from '../sources/choices';
import { SelectForm } from './select-form';
import type { SelectWidget } from './select-widget';

/** Several choices, each a chip. */
export class MultiSelect extends SelectForm {
  override readonly chips: Chips;
  /** Stands in the place of chips. */
  readonly #default = makeElement('li', 'zq-select-default');

  constructor(control: SelectWidget) {
    super(control);
    this.chips = new Chips(control, 'zq-select');
    this.focusElement.append(this.chips.list);
    this.middle.append(this.chips.description);
  }

  show(options: readonly ValueOption[]): void {
    this.chips.show(options);
    this.#showDefault();
  }

  setPlaceholder(text: string | null): void {
    this.#default.textContent = text;
    this.#showDefault();
  }

  getDisplayValue(): unknown {
    return this.chips.labels;
  }

  override getOption(node: Node): ValueOption | undefined {
    return this.chips.getOption(node);
  }

  protected override handleKey(event: KeyboardEvent): void {
    const isForChips = event.target === this.focusElement && this.control._isUsable();
    // Keys from the search box have another target and skip the chips, as do those of an unusable
    // field.
    if (isForChips && this.chips.handleKey(getPressedKey(event), event)) event.preventDefault();
    else super.handleKey(event);
  }

  protected override isOwn(event: Event): boolean {
    // Keyboard events always count, others only when their target belongs to no chip.
    return event instanceof KeyboardEvent || !this.chips.getOption(event.target as Node);
  }

  #showDefault(): void {
    // A null placeholder has become '' here, so no empty item is added. With a text and no labels
    // the item is appended; the first chip removes it.
    const isNeeded = this.chips.labels.length === 0 && this.#default.textContent !== '';
    if (isNeeded) this.chips.list.append(this.#default);
    else this.#default.remove();
  }
}
