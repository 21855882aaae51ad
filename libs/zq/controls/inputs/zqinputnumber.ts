/** `zq-input-number`: a field for a number, in the way that the user's language writes it. */
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { Config } from 'zqs/zqconfig';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { AgentUtils } from 'zqs/zqcore-base';
import { stepNumber } from 'zqs/zqnumbersteps';
import { getPressedKey } from 'zqs/zqpressedkey';
import { NumberRangeValidator } from 'zqs/zqvalidator-numberrange';
import { makeStepButton, setButtonDisabled } from './step-buttons';
import { addFieldPart } from './text/field-part';
import { InputBaseWidget, type InputOptions } from './text/input-base';
import {
  TEXT_FIELD_EXTENSION,
  TEXT_FIELD_METADATA,
  type TextFieldMethods,
  type TextFieldProps,
} from './text/text-field-element';

export interface InputNumberProps extends Omit<TextFieldProps, 'length' | 'pattern'> {
  /**
   * The least number that the field takes. Default: any. A new limit isn't held against a value that was valid. One
   * that another field sets comes a moment later: await the page's `whenReady()`, and save both only if `validate()`
   * then answers "valid".
   */
  min?: number | null;
  /** The greatest number that the field takes. Default: any. What `min` says of new limits holds here, too. */
  max?: number | null;
  /** By how much the buttons and the arrow keys change the number; 0 leaves them out. Default: 1. */
  step?: number;
  /** The number; null while the field is empty. */
  value?: number | null;
  onValueChanged?: PropertyChanged<number | null>;
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
}

type NumberOptions = InputOptions & Required<Pick<InputNumberProps, 'min' | 'max' | 'step'>>;

const DOM_OPTIONS = ['value', 'min', 'max', 'step'];

export class InputNumberWidget extends InputBaseWidget {
  static override options: Partial<NumberOptions> = { min: null, max: null, step: 1 };
  declare options: NumberOptions;
  declare _stepPart?: HTMLElement;
  declare _stepButtons: { down: HTMLButtonElement; up: HTMLButtonElement } | undefined;

  override get _GET_INIT_OPTIONS_PROPS_FOR_WIDGET(): InputBaseWidget['_GET_INIT_OPTIONS_PROPS_FOR_WIDGET'] {
    const numbers = DOM_OPTIONS.map((attribute) => ({ attribute, coerceDomValue: Number }));
    const others = super._GET_INIT_OPTIONS_PROPS_FOR_WIDGET;
    return [...others.filter(({ attribute }) => !DOM_OPTIONS.includes(attribute)), ...numbers];
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    // Numbers are written as the language does it, which browsers only allow in texts.
    this.element.attr({ type: 'text', autocomplete: this.element.attr('autocomplete') ?? 'off' });
    this._chooseKeyboard();
    this._on(this.element, {
      keypress: this._writeKeypadSign,
      keyup: this._onKeyUp,
      dblclick: this._onDoubleClick,
    });
    this._processSteps();
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    this._showSpinner();
  }

  /** A phone offers its digits. The keyboard with those of an iPhone has no minus. */
  _chooseKeyboard(): void {
    const isIphone = AgentUtils.getAgentInfo().os === AgentUtils.OS.IOS;
    const isMinusNeeded = (this.options.min ?? 0) < 0;
    this.element.attr('inputmode', isIphone && isMinusNeeded ? 'text' : 'decimal');
  }

  // Steps. What they show becomes the value when the user lets go.

  _canStep(): boolean {
    const { step, disabled, readOnly } = this.options;
    return step > 0 && !disabled && !readOnly;
  }

  _processSteps(): void {
    this._stepPart?.remove();
    this._stepPart = undefined;
    this._stepButtons = undefined;
    const container = this._GetFormControlContainer();
    if (!this._canStep() || !container) return;
    const getActions = (direction: 1 | -1) => ({
      begin: () => this._holdEntry(),
      step: () => this._step(direction),
      finish: (event: Event) => void this._SetValue(this._GetDisplayValue(), event),
    });
    this._stepButtons = {
      down: makeStepButton({
        icon: 'down',
        label: this.getTranslatedString('tooltipDecrement'),
        ...getActions(-1),
      }),
      up: makeStepButton({
        icon: 'up',
        label: this.getTranslatedString('tooltipIncrement'),
        ...getActions(1),
      }),
    };
    this._stepPart = addFieldPart(container, 'end', this._stepButtons.down, this._stepButtons.up);
    this._stepPart.classList.add('zq-inputnumber-steps');
  }

  _step(direction: 1 | -1): void {
    if (!this._canStep()) return;
    this._showEntry(this._formatValue(stepNumber(this._readEntry(), direction, this.options)));
    this._noteEntry();
  }

  /** Gives what brings back what the field holds now, unless the page has changed the value since. */
  _holdEntry(): () => void {
    const { value } = this.options;
    const text = this._GetDisplayValue();
    const number = this._readEntry();
    return () => {
      if (this.options.value !== value) {
        this._Refresh('value', this.options.value, true);
        return;
      }
      this._showEntry(text);
      // Who has typed "1,5" for 1.5 would now have 15, since the field takes the comma for its own.
      if (this._readEntry() !== number) this._showEntry(this._formatValue(number));
    };
  }

  _showEntry(text: unknown): void {
    this._SetDisplayValue(text);
    this._SetRawValue(this._GetDisplayValue());
  }

  /** What the field holds, also when that isn't its value yet. */
  _readEntry(): number | null {
    let number: unknown;
    try {
      number = this._parseValue(this._GetDisplayValue());
    } catch {
      number = this.options.value;
    }
    return typeof number === 'number' && Number.isFinite(number) ? number : null;
  }

  override _onKeyDownHandler(event: JQuery.TriggeredEvent): void {
    super._onKeyDownHandler(event);
    const direction = getDirection(event);
    if (!direction || !this._canStep()) return;
    event.preventDefault();
    this._step(direction);
  }

  /** Many keypads give a point where the language writes a comma, and "1.250" would be a thousand and more. */
  _writeKeypadSign(event: JQuery.TriggeredEvent): void {
    const { code, key } = event.originalEvent as KeyboardEvent;
    const isPoint = code === 'NumpadDecimal' && key === '.';
    // A page's own converter may know no other sign.
    if (!isPoint || !(this._GetConverter() instanceof IntlNumberConverter)) return;
    const [, sign] = (1.5).toLocaleString(Config.getLocale());
    // So that people can undo it, the browser writes it.
    if (sign === ',' && document.execCommand('insertText', false, sign)) event.preventDefault();
  }

  _onKeyUp(event: JQuery.TriggeredEvent): void {
    if (getDirection(event) && this._canStep()) this._SetValue(this._GetDisplayValue(), event);
  }

  /**
   * Beside a number, browsers mark only the sign there, and within one that is grouped by spaces only some digits. What
   * people type would join the rest. A minus stays, as with other numbers, except after a double click behind them.
   */
  _onDoubleClick({ shiftKey }: JQuery.TriggeredEvent): void {
    // People mark from where they were.
    if (shiftKey) return;
    const converter = this._GetConverter();
    // In sizes of data, people change the unit, too, as they may in a page's own converter.
    if (!(converter instanceof IntlNumberConverter) || converter.getOptions().style === 'unit') return;
    const input = this.element[0] as HTMLInputElement;
    const { value, selectionStart, selectionEnd } = input;
    const [start, end] = [selectionStart ?? 0, selectionEnd ?? 0];
    const hasDigits = (text: string) => /\p{Nd}/u.test(text);
    if (!hasDigits(value.slice(start))) input.select();
    else if (hasDigits(value.slice(0, start) + value.slice(end)))
      input.setSelectionRange(value.search(/\p{Nd}/u), value.length);
  }

  // Bounds

  override _GetImplicitValidators(): ReturnType<InputBaseWidget['_GetImplicitValidators']> {
    const { min, max } = this.options;
    const hasRange = min != null || max != null;
    const numberRange = hasRange
      ? new NumberRangeValidator({
          min: min ?? undefined,
          max: max ?? undefined,
          converter: this._makeLimitConverter(),
        })
      : null;
    return { ...super._GetImplicitValidators(), numberRange };
  }

  /** Writes limits as the field writes its number, such as in percent, but with every digit. */
  _makeLimitConverter(): IntlNumberConverter | undefined {
    const converter = this._GetConverter();
    if (!(converter instanceof IntlNumberConverter)) return undefined;
    const options = converter.getOptions();
    // In megabytes and the like, most limits have no short form.
    const maximumFractionDigits = options.style === 'unit' ? 3 : 20;
    return new IntlNumberConverter({ ...options, maximumFractionDigits });
  }

  /** Screen readers tell the number and its bounds, and the buttons where they are. */
  _showSpinner(): void {
    const { min, max, value, step } = this.options;
    const isSpinner = step > 0;
    const number = typeof value === 'number' ? value : null;
    const attributes = {
      role: 'spinbutton',
      'aria-valuemin': min,
      'aria-valuemax': max,
      'aria-valuenow': number,
      'aria-valuetext': this._getText() || null,
    };
    for (const [name, content] of Object.entries(attributes)) {
      this.element.attr(name, isSpinner ? (content ?? null) : null);
    }
    if (!this._stepButtons) return;
    setButtonDisabled(this._stepButtons.down, number !== null && min != null && number <= min);
    setButtonDisabled(this._stepButtons.up, number !== null && max != null && number >= max);
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._processSteps();
  }

  override _AfterSetOption(...change: Parameters<InputBaseWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (['step', 'disabled', 'readOnly', 'translations'].includes(option)) this._processSteps();
    if (option === 'min' || option === 'max') this._AfterSetOptionValidators(option);
    if (option === 'min') this._chooseKeyboard();
    if (option !== 'rawValue') this._showSpinner();
  }
}

/** The way that an arrow key steps; 0 for other keys. */
function getDirection({ originalEvent }: JQuery.TriggeredEvent): 1 | -1 | 0 {
  const key = getPressedKey(originalEvent as KeyboardEvent);
  if (key === 'ArrowUp') return 1;
  return key === 'ArrowDown' ? -1 : 0;
}

__registerWidget('zq.zqInputNumber', InputBaseWidget, InputNumberWidget);
setDefaultOptions({
  // As many digits as there may be before what computing with fractions leaves.
  zqInputNumber: { converter: new IntlNumberConverter({ maximumFractionDigits: 10 }) },
});

declare global {
  interface TorvikComponents {
    /** A field for a number, with buttons for its steps. */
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
