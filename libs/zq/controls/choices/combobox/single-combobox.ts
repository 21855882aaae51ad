import { getSlotNodes } from 'zqs/zqbindslots';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import { makeArrow, makeElement } from '../field/choice-form';
import type { ChoiceWidget } from '../field/choice-widget';
import { TypingForm } from '../field/typing-form';
import type { ValueOption } from '../sources/choices';

/** One choice, as the text of an input. */
export class SingleCombobox extends TypingForm {
  /** Holds what the page has at the end of the field, in place of the arrow. Bindings may bring more. */
  readonly #endSlot?: HTMLElement;
  readonly #arrow = makeArrow('zq-combobox');

  constructor(control: ChoiceWidget) {
    super(control);
    this.middle.append(this.focusElement);
    const end = makeElement('span', 'zq-text-field-end');
    const nodes = getSlotNodes(control.element[0], 'end');
    if (nodes.length > 0) this.#endSlot = end;
    end.append(...nodes, this.#arrow);
    this.frame.append(end);
  }

  show([option]: readonly ValueOption[]): void {
    if (this.typed === undefined) {
      this.focusElement.value = option?.label ?? '';
      this.control._writtenGroups.accept(this.focusElement.value);
    }
    EditableValueUtils._createOrUpdateReadonlyDiv.call(this.control, this.focusElement, false);
  }

  /** What can only be read shows in full. */
  override followState(state: { disabled: boolean; readOnly: boolean }): void {
    super.followState(state);
    EditableValueUtils._createOrUpdateReadonlyDiv.call(this.control, this.focusElement, state.readOnly);
  }

  getDisplayValue(): unknown {
    return this.focusElement.value;
  }

  /** What the page has put into the field works by itself. */
  protected override isOwn({ target }: Event): boolean {
    const isArrow = this.#arrow.contains(target as Node);
    return isArrow || target === this.#endSlot || !this.#endSlot?.contains(target as Node);
  }
}
