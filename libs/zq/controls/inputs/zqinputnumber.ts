/** `zq-input-number`: a field for a number, in the way that the user's language writes it. */
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { getPressedKey } from 'zqs/zqpressedkey';
import { NumberRangeValidator } from 'zqs/zqvalidator-numberrange';
import { stepNumber } from './number-steps';
import { addFieldPart } from './text/field-part';
import { InputBaseWidget, type InputOptions } from './text/input-base';
import {
  TEXT_FIELD_EXTENSION,
  TEXT_FIELD_METADATA,
  type TextFieldMethods,
  type TextFieldProps,
} from './text/text-field-element';
import 'zqs/zqbutton';

export interface InputNumberProps extends Omit<TextFieldProps, 'length' | 'pattern'> {
  /** The least and the greatest number that the field takes. */
  min?: number | null;
  max?: number | null;
  /** By how much the buttons and the arrow keys change the number; 0 leaves them out. Default: 1. */
  step?: number;
  /** The number; null while the field is empty. */
  value?: number | null;
  onValueChanged?: PropertyChanged<number | null>;
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
}

type NumberOptions = InputOptions & Required<Pick<InputNumberProps, 'min' | 'max' | 'step'>>;

export class InputNumberWidget extends InputBaseWidget {
  static override options: Partial<NumberOptions> = { min: null, max: null, step: 1 };
  declare options: NumberOptions;
  declare _stepPart?: HTMLElement;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this.element.attr('autocomplete', 'off');
    EditableValueUtils._SetInputType.call(this, ['number', 'text']);
    // A phone then offers digits, and the text may still be written as the language writes numbers.
    if (this.element.attr('type') === 'number') this.element.attr({ type: 'text', inputmode: 'decimal' });
    this._processSteps();
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    this._showSpinRole();
  }

  _processSteps(): void {
    this._stepPart?.remove();
    this._stepPart = undefined;
    const { step, disabled, readOnly } = this.options;
    const container = this._GetFormControlContainer();
    if (!(step > 0) || disabled || readOnly || !container) return;
    const buttons = ([-1, 1] as const).map((direction) => this._makeStepButton(direction));
    this._stepPart = addFieldPart(container, 'end', ...buttons);
    this._stepPart.classList.add('zq-inputnumber-steps');
  }

  _makeStepButton(direction: 1 | -1): HTMLElement {
    const button = document.createElement('button');
    const name = direction > 0 ? 'up' : 'down';
    ($(button) as unknown as { zqButton(options: object): void }).zqButton({
      label: this.getTranslatedString(direction > 0 ? 'tooltipIncrement' : 'tooltipDecrement'),
      display: 'icons',
      chroming: 'borderless',
      icons: { start: `zq-inputnumber-${name}-icon` },
    });
    // The keyboard has its own keys for that, and the field keeps the focus.
    button.tabIndex = -1;
    button.addEventListener('mousedown', (event) => event.preventDefault());
    button.addEventListener('click', (event) => this._step(direction, event));
    return button;
  }

  /** Counts from what the field holds, also when that isn't its value yet. */
  _step(direction: 1 | -1, event: Event): void {
    const { step } = this.options;
    if (!(step > 0)) return;
    let current: unknown;
    try {
      current = this._parseValue(this._GetDisplayValue());
    } catch {
      current = this.options.value;
    }
    const number = typeof current === 'number' && Number.isFinite(current) ? current : null;
    this._SetValue(this._formatValue(stepNumber(number, direction, this.options)), event, {
      doValueChangeCheck: false,
    });
  }

  override _onKeyDownHandler(event: JQuery.TriggeredEvent): void {
    super._onKeyDownHandler(event);
    const key = getPressedKey(event.originalEvent as KeyboardEvent);
    if (key !== 'ArrowUp' && key !== 'ArrowDown') return;
    event.preventDefault();
    this._step(key === 'ArrowUp' ? 1 : -1, event.originalEvent as Event);
  }

  override _GetImplicitValidators(): ReturnType<InputBaseWidget['_GetImplicitValidators']> {
    const { min, max } = this.options;
    const hasRange = min != null || max != null;
    const range = hasRange
      ? new NumberRangeValidator({
          min: min ?? undefined,
          max: max ?? undefined,
          converter: this._getNumberConverter(),
        })
      : null;
    return { ...super._GetImplicitValidators(), numberRange: range };
  }

  _getNumberConverter() {
    const converter = this._GetConverter();
    return converter instanceof IntlNumberConverter ? converter : new IntlNumberConverter();
  }

  /** Screen readers tell the number and its bounds. */
  _showSpinRole(): void {
    const { min, max, value, step } = this.options;
    const isSpinner = step > 0;
    this.element.attr({
      role: isSpinner ? 'spinbutton' : null,
      'aria-valuemin': isSpinner ? (min ?? null) : null,
      'aria-valuemax': isSpinner ? (max ?? null) : null,
      'aria-valuenow': isSpinner && typeof value === 'number' ? value : null,
      'aria-valuetext': isSpinner ? this._getText() || null : null,
    } as Record<string, string | null>);
  }

  override _AfterSetOption(...change: Parameters<InputBaseWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (['step', 'disabled', 'readOnly'].includes(option)) this._processSteps();
    if (option === 'min' || option === 'max') this._AfterSetOptionValidators(option);
    if (['value', 'min', 'max', 'step'].includes(option)) this._showSpinRole();
  }

  override getNodeBySubId(locator?: Parameters<InputBaseWidget['getNodeBySubId']>[0]): Element | null {
    const isInput = locator?.subId === 'zq-inputnumber-input';
    return super.getNodeBySubId(locator) ?? (isInput ? this.element[0] : null);
  }
}

__registerWidget('zq.zqInputNumber', InputBaseWidget, InputNumberWidget);
setDefaultOptions({ zqInputNumber: { converter: new IntlNumberConverter() } });

declare global {
  interface TorvikComponents {
    'zq-input-number': { props: InputNumberProps; methods: TextFieldMethods };
  }
}

const { length: _length, pattern: _pattern, ...properties } = TEXT_FIELD_METADATA.properties;

CustomElementBridge.register('zq-input-number', {
  metadata: {
    properties: {
      ...properties,
      min: { type: 'number|null' },
      max: { type: 'number|null' },
      step: { type: 'number' },
      value: { type: 'number|null', writeback: true },
      rawValue: { type: 'string', writeback: true, readOnly: true },
    },
    methods: TEXT_FIELD_METADATA.methods,
    slots: { contextMenu: {} },
    extension: { ...TEXT_FIELD_EXTENSION, _WIDGET_NAME: 'zqInputNumber', _INNER_ELEM: 'input' },
  },
});
