/** `zq-radioset`: one of several choices. */
import { __registerWidget, CustomElementBridge, type PropertyChanged } from 'zqs/zqcomponentcore';
import { type EditableValueMethods, EditableValueWidget } from 'zqs/zqeditablevalue';
import type { ChoiceItemWidget } from './choice/choice-item';
import { ChoiceSetWidget } from './choice/choice-set';
import { CHOICE_SET_EXTENSION, CHOICE_SET_METADATA, type ChoiceSetProps } from './choice/set-element';

export interface RadiosetProps extends ChoiceSetProps {
  /** The value of the chosen option; null when none is. */
  value?: unknown;
  onValueChanged?: PropertyChanged<unknown>;
}

/**
 * One value stands for the whole set. _findChosen gives the item to check for a value, and
 * _GetElementValue reads the value back from the checked input.
 */
export class RadiosetWidget extends ChoiceSetWidget {
  static override options: object = {};

  override get _type(): 'radio' {
    return 'radio';
  }

  override get _role(): string {
    return 'radiogroup';
  }

  override _findChosen(value: unknown): ChoiceItemWidget[] {
    // Only null and undefined skip the search; 0, false and an empty text are looked up like other
    // values.
    const item = value == null ? undefined : this._findItem(value);
    // The list has one item at most, and is empty when no option has the value.
    return item ? [item] : [];
  }

  override _GetElementValue(): unknown {
    const item = this._items.find(({ input }) => input.checked);
    // With nothing checked the value is null, so an option whose own value is null can't be told
    // from no choice.
    return item ? this._GetOptionValue(item) : null;
  }
}

__registerWidget('zq.zqRadioset', EditableValueWidget, RadiosetWidget);

declare global {
  interface TorvikComponents {
    /** Radio buttons of which one is chosen. */
    'zq-radioset': { props: RadiosetProps; methods: EditableValueMethods };
  }
}

CustomElementBridge.register('zq-radioset', {
  metadata: {
    ...CHOICE_SET_METADATA,
    properties: { ...CHOICE_SET_METADATA.properties, value: { type: 'any', writeback: true } },
    slots: {
      /** The choices, each a `zq-option`. */
      '': {},
      contextMenu: {},
    },
    extension: { ...CHOICE_SET_EXTENSION, _WIDGET_NAME: 'zqRadioset' },
  },
});
