/** `zq-input-text`, and the widget `zqInputText`. */
import { getSlotNodes } from 'zqs/zqbindslots';
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import { addFieldPart, makeFieldButton } from './field-part';
import { InputBaseWidget, type InputOptions } from './input-base';
import {
  TEXT_FIELD_EXTENSION,
  TEXT_FIELD_METADATA,
  type TextFieldMethods,
  type TextFieldProps,
} from './text-field-element';

export type VirtualKeyboard = 'auto' | 'email' | 'number' | 'search' | 'tel' | 'text' | 'url';

export interface InputTextProps extends TextFieldProps {
  /** Offers a button that empties the field: "always", or "conditional" while there is text. Default: "never". */
  clearIcon?: 'never' | 'always' | 'conditional';
  /** The keyboard that a phone offers. "auto", the default, leaves it to the converter. */
  virtualKeyboard?: VirtualKeyboard;
  /** The value. */
  value?: unknown;
  onValueChanged?: PropertyChanged<unknown>;
  /** What the field holds while the user types. */
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
}

type TextOptions = InputOptions & Pick<InputTextProps, 'clearIcon'>;

const CLEAR_BUTTON_CLASS = 'zq-inputtext-clear-icon-btn';
const EMPTY_CLASS = 'zq-form-control-empty-clearicon';

export class InputTextWidget extends InputBaseWidget {
  static override options: Partial<TextOptions> = { clearIcon: 'never', virtualKeyboard: 'auto' };
  static readonly _ALLOWED_TYPES: readonly string[] = ['email', 'number', 'search', 'tel', 'text', 'url'];
  declare options: TextOptions;
  declare _clearPart?: HTMLElement;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._processSlottedChildren();
    this._processClearIconAttr();
    this._AddHoverable(this.widget());
  }

  override _AfterCreateConverterCached(): void {
    super._AfterCreateConverterCached();
    this._setInputType();
  }

  /** A field of the type "number" would show nothing of "1,250", so it only gets the keyboard of one. */
  _setInputType(): void {
    EditableValueUtils._SetInputType.call(this, InputTextWidget._ALLOWED_TYPES);
    const isNumber = this.element.attr('type') === 'number';
    if (isNumber) this.element.attr('type', 'text');
    this.element.attr('inputmode', isNumber ? 'decimal' : null);
  }

  /** Icons that the page put into the slots "start" and "end". */
  _processSlottedChildren(): void {
    for (const side of ['start', 'end'] as const) {
      const nodes = getSlotNodes(this.element[0], side);
      if (nodes.length > 0) addFieldPart(this._GetFormControlContainer()!, side, ...nodes);
    }
  }

  _processClearIconAttr(): void {
    this._clearPart?.remove();
    this._clearPart = undefined;
    const { clearIcon, disabled, readOnly } = this.options;
    const isOffered = clearIcon === 'always' || clearIcon === 'conditional';
    const container = this._GetFormControlContainer();
    if (!isOffered || disabled || readOnly || !container) return;
    const label = this.getTranslatedString('accessibleClearIcon');
    const button = makeFieldButton(CLEAR_BUTTON_CLASS, 'zq-component-icon zq-inputtext-clear-icon', label);
    button.tabIndex = -1;
    // The field keeps the focus, also when the press isn't finished on the button.
    button.addEventListener('mousedown', (event) => event.preventDefault());
    button.addEventListener('click', (event) => this._onClearIconClickHandler(event));
    this._clearPart = addFieldPart(container, 'end', button);
    this._markEmpty();
  }

  _markEmpty(): void {
    const isHidden = this.options.clearIcon === 'conditional' && this._getText() === '';
    this._GetFormControlContainer()?.classList.toggle(EMPTY_CLASS, isHidden);
  }

  _onClearIconClickHandler(event: Event): void {
    const [input] = this.element;
    this.element.val('');
    this._SetRawValue('', event);
    input.focus();
    this._markEmpty();
    this._acceptText();
  }

  /** A press on the clear button must not end the entry, nor hide the button before it is clicked. */
  override _onBlurHandler(event: JQuery.TriggeredEvent): void {
    const target = (event.originalEvent as FocusEvent | undefined)?.relatedTarget;
    const isOwnButton =
      target instanceof Element &&
      target.matches(`.${CLEAR_BUTTON_CLASS}`) &&
      this.widget()[0].contains(target);
    if (isOwnButton) this.widget().addClass('zq-focus');
    else super._onBlurHandler(event);
  }

  override _onInputHandler(event: JQuery.TriggeredEvent): void {
    super._onInputHandler(event);
    this._markEmpty();
  }

  override _SetDisplayValue(displayValue: unknown): void {
    super._SetDisplayValue(displayValue);
    this._markEmpty();
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._processClearIconAttr();
  }

  override _AfterSetOption(...change: Parameters<InputBaseWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (['clearIcon', 'disabled', 'readOnly'].includes(option)) this._processClearIconAttr();
    if (option === 'virtualKeyboard' || option === 'converter') this._setInputType();
  }
}

__registerWidget('zq.zqInputText', InputBaseWidget, InputTextWidget);

declare global {
  interface TorvikComponents {
    /** A field for a line of text. */
    'zq-input-text': { props: InputTextProps; methods: TextFieldMethods };
  }
}

CustomElementBridge.register('zq-input-text', {
  metadata: {
    ...TEXT_FIELD_METADATA,
    properties: {
      ...TEXT_FIELD_METADATA.properties,
      clearIcon: { type: 'string', enumValues: ['never', 'always', 'conditional'] },
      virtualKeyboard: {
        type: 'string',
        enumValues: ['auto', 'email', 'number', 'search', 'tel', 'text', 'url'],
      },
      value: { type: 'any', writeback: true },
      rawValue: { type: 'string', writeback: true, readOnly: true },
    },
    slots: {
      /** Stands before the text, such as an icon. */
      start: {},
      /** Stands after the text, such as a unit. */
      end: {},
      contextMenu: {},
    },
    extension: { ...TEXT_FIELD_EXTENSION, _WIDGET_NAME: 'zqInputText', _INNER_ELEM: 'input' },
  },
});
