import type { ConverterInstance } from 'zqs/zqconverter';
import type { Message } from 'zqs/zqmessaging';
import { FieldValue } from '../value/field-value';
import type { MaybePromise } from '../value/maybe-promise';
import { areSameMessages } from '../value/message-comparison';
import { type SetValueOptions, VALIDATION_CONTEXT } from './value-options';
import { ValidatedWidget } from './value-validators';
import { WidgetField } from './widget-field';
import { WrittenGroups } from './written-groups';

/** Takes what the user enters, and tells whether the field is valid. What becomes of a value `FieldValue` says. */
export class EntryWidget extends ValidatedWidget {
  /** A set that comes with this very record was made by `validate`. */
  static readonly _VALIDATE_METHOD_OPTIONS: SetValueOptions = {
    doValueChangeCheck: false,
    validationContext: VALIDATION_CONTEXT.VALIDATE_METHOD,
  };

  declare _field: FieldValue<SetValueOptions>;
  /** Fields in which people write tell it of their texts. */
  declare _writtenGroups: WrittenGroups;
  get _VALIDATE_METHOD_OPTIONS(): SetValueOptions {
    return EntryWidget._VALIDATE_METHOD_OPTIONS;
  }

  override _ComponentCreate(): void {
    const { options } = this;
    options.messagesCustom ??= [];
    options.messagesHidden = [];
    options.messagesShown = [];
    this._field = new FieldValue<SetValueOptions>(new WidgetField(this));
    this._writtenGroups = new WrittenGroups((character) => {
      // One that is still loading has written nothing.
      const converter = this._GetConverter() as ConverterInstance | null;
      return converter?.__isGroupSign?.(character) === true;
    });
    super._ComponentCreate();
  }

  /** Whether the field may take a value now, from its user or at all. */
  _CanSetValue(): boolean {
    return !this.options.disabled;
  }

  /** Whether the user counts on something that is still being looked up. */
  _isAwaited(): boolean {
    return false;
  }

  /**
   * Reads and checks what the user entered, and makes it the value when it passes.
   * @returns whether it became the value; the promise of that while something takes its time
   */
  _SetValue(newValue: unknown, event?: unknown, options?: SetValueOptions): MaybePromise<boolean> {
    return this._field.enter(newValue, event, options);
  }

  /** Resolves when nothing that was entered is being checked any more. */
  async _getValueUpdatePromise(): Promise<void> {
    let answer: MaybePromise<boolean>;
    do {
      answer = this._field.answer;
      await answer;
    } while (answer !== this._field.answer);
  }

  _parseValue(submittedValue: unknown): unknown {
    if (typeof submittedValue !== 'string') return this._field.parse(submittedValue);
    const meant = this._writtenGroups.read(submittedValue);
    let value: unknown;
    try {
      value = this._field.parse(meant);
    } catch (error) {
      // The message quotes what the field shows.
      if (meant !== submittedValue) this._field.parse(submittedValue);
      throw error;
    }
    // A number as the field would write it counts as written, since its user corrects it when it is refused.
    const isAsWritten = typeof value === 'number' && this._field.format(value) === submittedValue;
    if (isAsWritten) this._writtenGroups.accept(submittedValue);
    return value;
  }

  _formatValue(value: unknown): unknown {
    return this._field.format(value);
  }

  _HandleChangeEvent(event: unknown): void {
    this._SetValue(this._GetDisplayValue(), event, { doValueChangeCheck: false });
  }

  /** Whether no message says that the value is wrong. */
  isValid(): boolean {
    return this._field.messages.verdict === 'valid';
  }

  /** Checks what the field holds, and tells its user what is wrong. */
  validate(): MaybePromise<boolean> | Promise<'valid' | 'invalid'> {
    this._field.content.renew();
    const answer = this._SetValue(this._GetEntry(), null, this._VALIDATE_METHOD_OPTIONS);
    return this._IsCustomElement() ? this._toValidity(answer) : answer;
  }

  /** How elements answer `validate`. */
  async _toValidity(answer: MaybePromise<boolean>): Promise<'valid' | 'invalid'> {
    return (await answer) ? 'valid' : 'invalid';
  }

  /** Shows what was held back, since the user had no chance yet to enter anything. */
  showMessages(): void {
    this._field.showMessages();
  }

  _refreshDisplayValue(value: unknown, isForced: boolean): void {
    const { classList } = this.widget()[0];
    const isEmpty = this._IsValueEmpty(value);
    if (classList.contains('zq-has-no-value') !== isEmpty) {
      classList.toggle('zq-has-no-value', isEmpty);
      if (this._IsRequired()) this._componentMessaging.update({ hasNoValueToggled: true });
    }
    if (isForced) this._field.show(value);
    else this._field.showOnce(value);
  }

  _updateMessagingValidity(): void {
    this._componentMessaging.update({ validityState: this._updateValidity() });
  }

  override _CompareOptionValues(option: string, value1: unknown, value2: unknown): boolean {
    return option.startsWith('messages')
      ? areSameMessages((value1 ?? []) as Message[], (value2 ?? []) as Message[])
      : super._CompareOptionValues(option, value1, value2);
  }
}
