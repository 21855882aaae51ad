import type { ConverterInstance } from 'zqs/zqconverter';
import { isPromise } from 'zqs/zqeditablevalue';
import { DateTimeRangeValidator } from 'zqs/zqvalidator-datetimerange';
import { InputBaseWidget } from '../../text/input-base';
import { type Clock, getShownClock } from '../clock';
import { type DateTimeKind, getDefaultConverter } from '../default-converters';
import { readPicked, readTyped } from './picked-value';
import type { PickerOptions } from './picker-options';

type Validators = ReturnType<InputBaseWidget['_GetImplicitValidators']>;

const OWN_CHANGE = { _context: { internalSet: true, writeback: true } };

/** Options that decide what the field takes. */
const RULES = ['min', 'max', 'dayFormatter', 'dayMetaData'];

/**
 * A text field for a date or time. Besides texts it takes clocks: what a picker showed to the user when they chose. A
 * clock is entered as it is, since its text may say less.
 */
export abstract class PickedFieldWidget extends InputBaseWidget {
  static override options: object = { min: null, max: null };
  declare options: PickerOptions;
  /** What the field holds for as long as it has this text. */
  declare _picked?: { clock: Clock; text: string };

  /** What the value consists of. */
  abstract get _KIND(): DateTimeKind;

  /** All fields for dates and times share their texts. */
  override _GetTranslationsSectionName(): string {
    return 'zq-zqInputDateTime';
  }

  override _GetDefaultStyleClass(): string {
    return `zq-input${this._KIND}`;
  }

  /** An application's own input holds texts as they are typed. */
  override get _GET_INIT_OPTIONS_PROPS_FOR_WIDGET(): InputBaseWidget['_GET_INIT_OPTIONS_PROPS_FOR_WIDGET'] {
    const coerceDomValue = (text: string) => {
      const { converter } = this.options as { converter?: ConverterInstance | null };
      return converter?.parse ? converter.parse(text) : text;
    };
    const others = super._GET_INIT_OPTIONS_PROPS_FOR_WIDGET;
    return [
      ...others.filter(({ attribute }) => attribute !== 'value'),
      ...['value', 'min', 'max'].map((attribute) => ({ attribute, coerceDomValue })),
    ];
  }

  // The converter, and the rules that need it

  override _GetConverterKind(): string {
    return this._KIND;
  }

  /** An application that sets no converter gets to know the one that takes its place. */
  override _GetConverter(): ReturnType<InputBaseWidget['_GetConverter']> {
    if (this.options.converter === null) {
      const converter = getDefaultConverter(this._KIND);
      this.options.converter = converter;
      // An expression that is just setting the option would not hear of it.
      queueMicrotask(() => this._optionChanged('converter', converter, null, OWN_CHANGE));
    }
    return super._GetConverter();
  }

  /** Nothing while the converter loads. */
  _findConverter(): ConverterInstance | undefined {
    const converter = this._GetConverter();
    return isPromise(converter) ? undefined : (converter ?? getDefaultConverter(this._KIND));
  }

  override _GetImplicitValidators(): Validators {
    const converter = this._findConverter();
    return { ...super._GetImplicitValidators(), ...(converter && this._getRuleValidators(converter)) };
  }

  _getRuleValidators(converter: ConverterInstance): Validators {
    const { min, max } = this.options;
    if (min == null && max == null) return {};
    const { dateTimeRange } = (this.options.translations ?? {}) as { dateTimeRange?: object };
    const limits = { min, max, converter, translationKey: this._KIND };
    return { dateTimeRange: new DateTimeRangeValidator({ ...dateTimeRange, ...limits }) };
  }

  override _AfterSetOption(...change: Parameters<InputBaseWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (RULES.includes(option)) this._AfterSetOptionValidators(option);
  }

  // What was picked

  /** The value that the field shows: its own, or what its user has entered and the field refuses. */
  _getShownValue(): unknown {
    const { isOpen, entry } = this._field.content;
    try {
      return isOpen ? this._parseValue(entry) : this.options.value;
    } catch {
      return this.options.value;
    }
  }

  _getClock(converter: ConverterInstance): Clock {
    return getShownClock(this._getShownValue(), converter);
  }

  /** Shows what was picked, and makes it the value when it is accepted. */
  _enterClock(clock: Clock, event: Event | null): void {
    const text = String(this._formatValue(clock) ?? '');
    this._SetDisplayValue(text);
    this._SetRawValue(text, event);
    this._picked = { clock, text };
    this._SetValue(clock, event);
  }

  /** As if the text had been deleted. */
  _enterNothing(event: unknown): void {
    this._SetDisplayValue('');
    this._SetRawValue('', event);
    this._SetValue('', event);
  }

  override _GetEntry(): unknown {
    const text = super._GetEntry();
    return text === this._picked?.text ? this._picked?.clock : text;
  }

  _isReadable(entry: unknown): boolean {
    try {
      this._parseValue(entry);
      return true;
    } catch {
      return false;
    }
  }

  override _parseValue(entry: unknown): unknown {
    const converter = this._findConverter();
    const read = (text: unknown) => super._parseValue(text);
    if (!converter) return read(entry);
    const { value } = this.options;
    return this._picked && entry === this._picked.clock
      ? readPicked(this._picked, value, converter, read)
      : readTyped(entry, value, converter, read);
  }

  override _SetDisplayValue(displayValue: unknown): void {
    this._picked = undefined;
    super._SetDisplayValue(displayValue);
  }
}
