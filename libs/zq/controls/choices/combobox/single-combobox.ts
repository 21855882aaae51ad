import { getSlotNodes } from 'zqs/zqbindslots';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import { makeArrow, makeElement } from '../field/choice-form';
import type { ChoiceWidget } from '../field/choice-widget';
import { TypingForm } from '../field/typing-form';
import type { ValueOption } from '../sources/choices';

/** One choice, as the text of an input. */
export class SingleCombobox extends TypingForm {
  /** What the page has put at the end of the field, in place of the arrow. */
  readonly #endSlot: readonly Node[];

  constructor(control: ChoiceWidget) {
    super(control);
    this.middle.append(this.focusElement);
    const end = makeElement('span', 'zq-text-field-end');
    this.#endSlot = getSlotNodes(control.element[0], 'end');
    if (this.#endSlot.length > 0) end.append(...this.#endSlot);
    else end.append(makeArrow('zq-combobox'));
    this.frame.append(end);
  }

  show([option]: readonly ValueOption[]): void {
    if (this.typed === undefined) this.focusElement.value = option?.label ?? '';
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
  protected override isOwn(event: Event): boolean {
    return !this.#endSlot.some((node) => node.contains(event.target as Node));
  }
}
