/** `zq-checkboxset`: any number of choices, each with a box to check. */
import { __registerWidget, CustomElementBridge, type PropertyChanged } from 'zqs/zqcomponentcore';
import { type EditableValueMethods, EditableValueWidget } from 'zqs/zqeditablevalue';
import type { ChoiceItem } from './choice/choice-item';
import { ChoiceSetWidget } from './choice/choice-set';
import { CHOICE_SET_EXTENSION, CHOICE_SET_METADATA, type ChoiceSetProps } from './choice/set-element';

export interface CheckboxsetProps extends ChoiceSetProps {
  /** The values of the checked options, in the options' order. */
  value?: unknown[] | null;
  onValueChanged?: PropertyChanged<unknown[] | null>;
}

export class CheckboxsetWidget extends ChoiceSetWidget {
  static override options: object = {};

  override get _type(): 'checkbox' {
    return 'checkbox';
  }

  override get _role(): string {
    return 'group';
  }

  override _getChosen(value: unknown): ChoiceItem[] {
    if (value == null) return [];
    if (!Array.isArray(value)) throw new Error(`The value of a checkbox set must be an array, not ${value}.`);
    return value.flatMap((one) => this._findItems(one));
  }

  override _GetElementValue(): unknown[] {
    return this._items.filter(({ input }) => input.checked).map((item) => item.value);
  }

  override _showItems(value?: unknown): void {
    super._showItems(value);
    this.element.toggleClass('zq-checkboxset-single', this._items.length === 1);
  }
}

__registerWidget('zq.zqCheckboxset', EditableValueWidget, CheckboxsetWidget);

declare global {
  interface TorvikComponents {
    'zq-checkboxset': { props: CheckboxsetProps; methods: EditableValueMethods };
  }
}

CustomElementBridge.register('zq-checkboxset', {
  metadata: {
    ...CHOICE_SET_METADATA,
    properties: { ...CHOICE_SET_METADATA.properties, value: { type: 'Array<any>|null', writeback: true } },
    slots: { '': {}, contextMenu: {} },
    extension: { ...CHOICE_SET_EXTENSION, _WIDGET_NAME: 'zqCheckboxset' },
  },
});
