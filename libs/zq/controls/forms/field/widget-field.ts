/*
 * Carries calls between the logic of a field's value and its widget, and keeps no state besides
 * the widget itself. Reads of the state come straight from the widget's options, and changes go
 * back through its option method, the value by a path apart from the rest. Questions about
 * converter, validators, parsing and display are passed on to the widget's own methods.
 */
import type { ConverterInstance } from 'zqs/zqconverter';
import type { FieldState } from '../value/field-messages';
import type { CheckSubject, FieldOwner, FieldValidator } from '../value/field-value';
import type { MaybePromise } from '../value/maybe-promise';
import { addBusyState } from './busy-state';
import type { EntryWidget } from './value-entry';
import type { SetValueOptions } from './value-options';

/** Lets the options of a widget hold the state of its field, and its hooks answer the field's questions. */
export class WidgetField implements FieldOwner<SetValueOptions> {
  constructor(private readonly widget: EntryWidget) {}

  get state(): Readonly<FieldState> {
    return this.widget.options as FieldState;
  }

  /**
   * The type shuts out "value", which has to go through writeValue with the flags of its entry.
   */
  store<N extends Exclude<keyof FieldState, 'value'>>(name: N, value: FieldState[N], event?: unknown): void {
    // Only messagesCustom is written without the readOnly mark; valid, for example, gets readOnly:
    // true.
    const isOfPage = name === 'messagesCustom';
    const _context = {
      originalEvent: event as Event,
      writeback: true,
      internalSet: true,
      readOnly: !isOfPage,
    };
    this.widget.option<keyof FieldState>(name, value, { _context });
    if (name !== 'valid') this.widget._updateMessagingValidity();
  }

  writeValue(value: unknown, event: unknown, { changed, _context }: SetValueOptions): void {
    // The caller's context comes last, so its entries win. With that of toRecheckOptions,
    // doNotClearMessages: true joins writeback: true.
    const context = { originalEvent: event as Event, writeback: true, ..._context };
    this.widget.option({ value }, { changed, _context: context });
  }

  getConverter(): MaybePromise<ConverterInstance | null> {
    return this.widget._GetConverter();
  }

  /**
   * Kept apart from getValidators, whose list leaves this one out. Null unless the required option
   * is exactly true.
   */
  getRequiredValidator(): FieldValidator | null {
    return this.widget._IsRequired() ? this.widget._getImplicitRequiredValidator() : null;
  }

  getValidators(): readonly FieldValidator[] {
    return this.widget._GetAllValidatorsFromValidatorsOptionAndImplicit();
  }

  getAsyncValidators(): readonly FieldValidator[] {
    return this.widget._GetNormalizedAsyncValidatorsFromOption();
  }

  isEmpty(value: unknown): boolean {
    return this.widget._IsValueEmpty(value);
  }

  canTakeValue(): boolean {
    return this.widget._CanSetValue();
  }

  parse(entry: unknown): unknown {
    return this.widget._parseValue(entry);
  }

  format(value: unknown): unknown {
    return this.widget._formatValue(value);
  }

  getEntry(): unknown {
    return this.widget._GetEntry();
  }

  isAwaited(): boolean {
    return this.widget._isAwaited();
  }

  showEntry(entry: unknown): void {
    this.widget._SetDisplayValue(entry);
    // Reads back what the display holds now, so it must follow the line before; the raw value may
    // then differ from the entry given.
    this.widget._SetRawValue(this.widget._GetDisplayValue());
  }

  /**
   * The caller has to call the function returned to end the busy state.
   */
  addBusyState(subject: CheckSubject): () => void {
    const root = this.widget._getRootElement();
    if (subject === 'value') return addBusyState(root, 'async deferred validation');
    // What the page waits for is logged when it takes too long.
    const entry = this.widget._IsConfidential() ? '' : ` for displayValue ${this.widget._GetDisplayValue()}`;
    return addBusyState(root, `async validators${entry}`);
  }
}
