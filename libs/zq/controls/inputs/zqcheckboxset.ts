/** `zq-checkboxset`: any number of choices, each with a box to check. */
import {
  __registerWidget,
  CustomElementBridge,
  type OptionFlags,
  type PropertyChanged,
} from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { type EditableValueMethods, EditableValueWidget } from 'zqs/zqeditablevalue';
import type { ChoiceItemWidget } from './choice/choice-item';
import { ChoiceSetWidget } from './choice/choice-set';
import { CHOICE_SET_EXTENSION, CHOICE_SET_METADATA, type ChoiceSetProps } from './choice/set-element';

export interface CheckboxsetProps extends ChoiceSetProps {
  /** The values of the checked options, in the options' order. */
  value?: unknown[] | null;
  onValueChanged?: PropertyChanged<unknown[]>;
}

/**
 * The value isn't kept here: the boxes hold the state. _findChosen turns a value into the items to
 * check, and _GetElementValue reads the checked ones back, so a value of ["c", "a"] comes back as
 * ["a", "c"] where the options stand in that order.
 */
export class CheckboxsetWidget extends ChoiceSetWidget {
  static override options: object = {};

  override get _type(): 'checkbox' {
    return 'checkbox';
  }

  override get _role(): string {
    return 'group';
  }

  override _takeOptions(): boolean {
    const isChanged = super._takeOptions();
    // Set for exactly one item and taken off again for none or several, as the options come and
    // go.
    this.element.toggleClass('zq-checkboxset-single', this._items.length === 1);
    return isChanged;
  }

  override _findChosen(values: unknown): ChoiceItemWidget[] {
    // Null, undefined or a lone value chooses nothing.
    if (!Array.isArray(values)) return [];
    return this._items.filter((item) => {
      const value = this._GetOptionValue(item);
      // The quick test finds equal primitives and the very same object; compareValues is asked
      // only when that fails. A value that no option has simply finds no item.
      return values.includes(value) || values.some((chosen) => ZqObject.compareValues(chosen, value));
    });
  }

  override _GetElementValue(): unknown[] {
    // With no box checked this is an empty array, not null.
    return this._items.filter(({ input }) => input.checked).map((item) => this._GetOptionValue(item));
  }

  override _SetDisplayValue(value: unknown): void {
    // Null and undefined pass as an empty choice, while a text such as "a" throws before anything
    // shown has changed.
    if (value != null && !Array.isArray(value)) {
      throw new Error(`The value of a checkbox set must be an array, not ${value}.`);
    }
    super._SetDisplayValue(value);
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    // Read-only is stored as a strict true or false, so undefined or null becomes false; other
    // options pass as they are.
    return super._setOption(name, name === 'readOnly' ? Boolean(value) : value, flags);
  }
}

__registerWidget('zq.zqCheckboxset', EditableValueWidget, CheckboxsetWidget);

declare global {
  interface TorvikComponents {
    /** Checkboxes of which any number is chosen. */
    'zq-checkboxset': { props: CheckboxsetProps; methods: EditableValueMethods };
  }
}

CustomElementBridge.register('zq-checkboxset', {
  metadata: {
    ...CHOICE_SET_METADATA,
    properties: { ...CHOICE_SET_METADATA.properties, value: { type: 'Array<any>|null', writeback: true } },
    slots: {
      /** The choices, each a `zq-option`. */
      '': {},
      contextMenu: {},
    },
    extension: { ...CHOICE_SET_EXTENSION, _WIDGET_NAME: 'zqCheckboxset' },
  },
});
