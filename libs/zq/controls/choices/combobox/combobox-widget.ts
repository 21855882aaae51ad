/** `zq-combobox-one` and `zq-combobox-many`, and the widget `zqCombobox`. */
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import type { PageData } from 'zqs/zqcore-base';
import type { Action } from 'zqs/zqcustomelement';
import { EditableValueWidget } from 'zqs/zqeditablevalue';
import type { ChoiceForm } from '../field/choice-form';
import {
  CHOICE_METADATA,
  CHOICE_PROPERTIES,
  type ChoiceMethods,
  type ChoiceProps,
  VALUE_OPTION_METADATA,
} from '../field/choice-options';
import { ChoiceWidget } from '../field/choice-widget';
import type { PartClasses } from '../field/sub-ids';
import { isSame, type ValueOption } from '../sources/choices';
import { MultiCombobox } from './multi-combobox';
import { SingleCombobox } from './single-combobox';

interface ComboboxProps extends ChoiceProps {
  /** How long a text must be for the field to look for choices. Default: 0. */
  minLength?: number | null;
}

export interface ComboboxOneProps extends ComboboxProps {
  /** The value of the choice, or what was typed in place of one. */
  value?: unknown;
  onValueChanged?: PropertyChanged<unknown>;
  /** What the field holds while the user types. */
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
  /** What is chosen, with its label. A page that sets it need not set `value`. */
  valueOption?: ValueOption | null;
  onValueOptionChanged?: PropertyChanged<ValueOption>;
  /** The user has chosen or typed another value. */
  onZqValueUpdated?: Action<{ value: PageData; previousValue: PageData }>;
}

export interface ComboboxManyProps extends ComboboxProps {
  /** The values of the choices, and what was typed in place of some. */
  value?: unknown[] | null;
  onValueChanged?: PropertyChanged<unknown[]>;
  /** The labels of what is chosen, and what is being typed. */
  onRawValueChanged?: ReadOnlyPropertyChanged<string[]>;
  /** What is chosen, with its labels. A page that sets it need not set `value`. */
  valueOptions?: ValueOption[] | null;
  onValueOptionsChanged?: PropertyChanged<ValueOption[]>;
}

/** A field to choose from a list, or to write something else into. */
export class ComboboxWidget extends ChoiceWidget {
  override _GetDefaultStyleClass(): string {
    return 'zq-combobox';
  }

  override _createForm(): ChoiceForm {
    return this.multiple ? new MultiCombobox(this) : new SingleCombobox(this);
  }

  /** Whatever was typed or set reads as the converter writes it. */
  override _describeOther(value: unknown): ValueOption {
    return { value, label: this._formatOther(value) };
  }

  override _AfterSetOption(...change: Parameters<ChoiceWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option, previousValue, { _context }] = change;
    const isEntry = option === 'value' && _context?.originalEvent;
    if (!isEntry || this.multiple || !this._IsCustomElement()) return;
    if (isSame(this.option('value'), previousValue)) return;
    const detail = { value: this.options.value, previousValue };
    this._GetCustomElement().dispatchEvent(new CustomEvent('zqValueUpdated', { detail }));
  }

  override _getPartClasses(): PartClasses {
    return { 'zq-combobox-input': 'zq-combobox-input', 'zq-combobox-arrow': 'zq-combobox-arrow' };
  }
}

__registerWidget('zq.zqCombobox', EditableValueWidget, ComboboxWidget);

declare global {
  interface TorvikComponents {
    /** A field in which somebody types to find one of many choices. */
    'zq-combobox-one': { props: ComboboxOneProps; methods: ChoiceMethods };
    /** A field in which somebody types to find several of many choices. */
    'zq-combobox-many': { props: ComboboxManyProps; methods: ChoiceMethods };
  }
}

const COMBOBOX_PROPERTIES = { ...CHOICE_PROPERTIES, minLength: { type: 'number' } } as const;

const extension = {
  ...CHOICE_METADATA.extension,
  _WIDGET_NAME: 'zqCombobox',
  _INNER_ELEM: 'input',
  _GLOBAL_TRANSFER_ATTRS: ['accesskey', 'aria-label', 'autofocus', 'tabindex'],
};

CustomElementBridge.register('zq-combobox-one', {
  metadata: {
    ...CHOICE_METADATA,
    properties: {
      ...COMBOBOX_PROPERTIES,
      value: { type: 'any', writeback: true },
      rawValue: { type: 'string', writeback: true, readOnly: true },
      valueOption: VALUE_OPTION_METADATA,
    },
    events: { ...CHOICE_METADATA.events, zqValueUpdated: {} },
    slots: {
      ...CHOICE_METADATA.slots,
      /** Stands at the end of the field, such as a button. */
      end: {},
    },
    extension,
  },
});

CustomElementBridge.register('zq-combobox-many', {
  metadata: {
    ...CHOICE_METADATA,
    properties: {
      ...COMBOBOX_PROPERTIES,
      value: { type: 'Array<any>', writeback: true },
      rawValue: { type: 'Array<string>', writeback: true, readOnly: true },
      valueOptions: { type: 'Array<object>', writeback: true },
    },
    extension,
  },
});
