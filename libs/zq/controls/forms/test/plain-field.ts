/** The simplest field there can be, for tests of what all fields share. */
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  EditableValueUtils,
  EditableValueWidget,
} from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';

/**
 * The type of value stays open: without a converter an entry is kept as its text, while a
 * converter can make a number or null of it.
 */
export interface PlainFieldProps extends EditableValueProps {
  placeholder?: string | null;
  value?: unknown;
  onValueChanged?: PropertyChanged<unknown>;
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
}

declare global {
  interface TorvikComponents {
    'zq-plain-field': { props: PlainFieldProps; methods: EditableValueMethods };
  }
}

export class PlainField extends EditableValueWidget {
  static override options = {};

  override _ComponentCreate(): void {
    super._ComponentCreate();
    // Used as a plain widget, the input stays where the page has put it and gets no frame.
    if (this._IsCustomElement()) this._createFrame();
    // Both listeners read the same text. Typing updates the raw value alone; the change event,
    // which browsers send once the text is committed, hands it to _SetValue as an entry.
    this._on(this.element, {
      input: (event) => this._SetRawValue(this._GetDisplayValue(), event),
      change: (event) => this._SetValue(this._GetDisplayValue(), event),
    });
    this._focusable({ element: this.widget(), applyHighlight: true });
  }

  /**
   * Puts the input into the middle wrapper, that into the container, and that in front of all else
   * in the root. Appending moves the input itself, so its listeners and references to it stay
   * good.
   */
  _createFrame(): void {
    const root = this.widget().addClass('zq-plain-field zq-form-control zq-text-field zq-component');
    const middle = this._CreateMiddleWrapper();
    const container = document.createElement('div');
    container.className = 'zq-text-field-container';
    container.append(middle);
    root.prepend(container);
    middle.append(this.element.addClass('zq-text-field-input')[0]);
    // An id that the input brings along stays. _labelledByUpdated passes this id on, so that the
    // label can be tied to the input.
    this.element[0].id ||= `${ElementUtils.getUniqueId(root[0].id)}|input`;
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    this._showReadOnly();
  }

  override _IsTextFieldComponent(): boolean {
    return true;
  }

  override _AriaRequiredUnsupported(): boolean {
    return false;
  }

  /**
   * Null where no ancestor has this class, as for an input without a frame of its own.
   */
  override _GetFormControlContainer(): HTMLElement | null {
    return this.element[0].closest<HTMLElement>('.zq-text-field-container');
  }

  override _labelledByUpdated(labelledBy?: string | null): void {
    super._labelledByUpdated(labelledBy);
    EditableValueUtils._labelledByUpdatedForInputComp.call(this, labelledBy, this.element[0].id);
  }

  /**
   * _AfterCreate shows readOnly the first time, and this repeats it when the option changes. The
   * name of the option comes first among the arguments.
   */
  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    if (change[0] === 'readOnly') this._showReadOnly();
    if (change[0] === 'disabled') this._SetDisabledDom(this.element);
  }

  _showReadOnly(): void {
    const { readOnly } = this.options;
    // Boolean matters when the option isn't set: jQuery's prop changes nothing when it's given
    // undefined.
    this.element.prop('readOnly', Boolean(readOnly));
    if (readOnly) EditableValueUtils._createOrUpdateReadonlyDiv.call(this, this.element[0]);
  }
}

__registerWidget('zq.zqPlainField', EditableValueWidget, PlainField);

// value goes both ways between page and field. rawValue is written back to the page, which can't
// set it.
CustomElementBridge.register('zq-plain-field', {
  metadata: {
    properties: {
      ...EDITABLE_VALUE_PROPERTIES,
      placeholder: { type: 'string|null' },
      value: { type: 'any', writeback: true },
      rawValue: { type: 'string', writeback: true, readOnly: true },
    },
    methods: EDITABLE_VALUE_METHODS,
    extension: { _WIDGET_NAME: 'zqPlainField', _INNER_ELEM: 'input', _ALIASED_PROPS: ALIASED_PROPS },
  },
});

/** The widget behind an element, for what pages don't see. */
export function getField(element: Element): PlainField {
  // find looks below the element alone. addBack adds the element itself if it is an input, so a
  // custom element and a bare input both work here.
  const input = $(element).find('input').addBack('input');
  return (input as unknown as { zqPlainField(method: 'instance'): PlainField }).zqPlainField('instance');
}
