import type { OptionFlags } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { type EditableValueWidget, isPromise } from 'zqs/zqeditablevalue';
import ZqSet from 'zqs/zqset';
import { isSame, type ValueOption } from '../sources/choices';
import { _zqChoiceDefaults } from './choice-options';
import { ChosenLabels } from './chosen-labels';
import { SourcedWidget } from './sourced-widget';
import { TypedEntry } from './typed-entry';

/**
 * Options that are set together are set in this order, after all others: labels before the values that they belong to,
 * and the page's messages last, since a new value takes older ones away.
 */
const SET_LAST = ['value', 'messagesCustom'];

type Answer = ReturnType<EditableValueWidget['_SetValue']>;
type ValueFlags = Parameters<EditableValueWidget['_AfterSetOption']>[2];

/** How the control announces what it changes by itself. */
const OWN_CHANGE: ValueFlags = { _context: { internalSet: true, writeback: true } };
/** What follows from an option that the page has set is as good as set by the page. */
const FOLLOWING_CHANGE: ValueFlags = { _context: { writeback: true, doNotClearMessages: true } };

/** Keeps the value of a control and the labels of what is chosen in step. */
export abstract class ChosenWidget extends SourcedWidget {
  static override options: object = _zqChoiceDefaults;
  /** Whether several can be chosen. */
  declare multiple: boolean;
  declare _labels: ChosenLabels;
  /** What the field shows as chosen, also when it was refused. */
  declare _chosen: readonly unknown[];
  /** The names of the options that are being set together. */
  declare _changing?: ReadonlySet<string>;
  /** Whether the page has set the value in this turn: each binding sets its property by itself. */
  declare _isValueGiven: boolean;
  /** Whether the page has emptied the option that says what is chosen, and the value has yet to follow. */
  declare _isEmptyingDue: boolean;
  declare _isDisplayDue: boolean;
  /** While only the choices of a value go, and not what is being typed. */
  declare _keepsTyped: boolean;

  /** How a value reads that is not among the choices; nothing when it doesn't show. */
  abstract _describeOther(value: unknown): ValueOption | undefined;
  abstract _showOptions(options: readonly ValueOption[]): void;
  /** What the user has typed and not entered yet. */
  abstract _getTyped(): TypedEntry | undefined;
  abstract _dropTyped(): void;
  /** What the user counts on is looked up for nothing. */
  abstract _stopWaiting(): void;
  /** Shows that the labels are still to come, once that takes a while. */
  abstract _startLoading(): () => void;

  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    super._InitOptions(originalDefaults, constructorOptions);
    const { options } = this;
    this.multiple = this._IsCustomElement()
      ? this._GetCustomElement().localName.endsWith('-many')
      : Boolean(options.multiple);
    options.value = this._readValue(options.value);
  }

  override _ComponentCreate(): void {
    this._chosen = [];
    this._isValueGiven = false;
    this._isEmptyingDue = false;
    this._isDisplayDue = false;
    this._keepsTyped = false;
    this._labels = new ChosenLabels({
      getSource: () => this._source,
      describeOther: (value) => this._describeOther(value),
      startLoading: () => this._startLoading(),
      show: (options, isComplete) => this._showLabels(options, isComplete),
    });
    super._ComponentCreate();
  }

  override _AfterCreate(): void {
    const given = this._getValueOptions();
    this._labels.remember(given);
    const isValueLeftOut = this._toList(this.options.value).length === 0 && given.length > 0;
    if (isValueLeftOut) this._internalSetOptions({ value: this._toValue(given) }, OWN_CHANGE);
    super._AfterCreate();
  }

  // The value: elements for one choice hold it by itself, all others in a list.

  _holdsList(): boolean {
    return this.multiple || !this._IsCustomElement();
  }

  _toList(value: unknown): readonly unknown[] {
    if (value == null || value === '') return [];
    return this._holdsList() && Array.isArray(value) ? value : [value];
  }

  _fromList(values: readonly unknown[]): unknown {
    return this._holdsList() ? values : (values[0] ?? null);
  }

  _toValue(options: readonly ValueOption[]): unknown {
    return this._fromList(options.map(({ value }) => value));
  }

  /** Where several can be chosen, a text names them all at once. */
  _readValue(value: unknown): unknown {
    if (!this._holdsList()) return value;
    if (value === '') return [];
    if (typeof value === 'string') return this.multiple ? value.split(this.options.separator) : [value];
    // The page may change its own list, which must count as another value then.
    return Array.isArray(value) && !this._IsCustomElement() ? [...value] : value;
  }

  // What the user enters

  /** What the field holds: the values of the choices, never their labels, and what was typed. */
  override _GetEntry(): unknown {
    const typed = this._getTyped();
    if (!typed) return this._fromList(this._chosen);
    return this.multiple ? [...this._chosen, typed] : this._fromList([typed]);
  }

  /** Values of choices are values already. */
  override _parseValue(entry: unknown): unknown {
    if (entry instanceof TypedEntry) return this._readTyped(entry.text);
    if (!Array.isArray(entry) || !this._holdsList()) return entry;
    const values = entry.map((member) => this._parseValue(member));
    return values.some(isPromise) ? Promise.all(values).then(toDistinct) : toDistinct(values);
  }

  /** The value that a text stands for, or the promise of it. */
  _readTyped(text: string): unknown {
    return this._parseTyped(text);
  }

  _parseTyped(text: string): unknown {
    const value = super._parseValue(text);
    // Nobody has to be asked for it. Choices that are at hand may still know it.
    if (!this._source?.findByLabel) this._labels.markTyped(value);
    return value;
  }

  /** Values show by their labels. */
  override _formatValue(value: unknown): unknown {
    return value;
  }

  /** How a value reads that the choices don't know. */
  _formatOther(value: unknown): string {
    try {
      return String(super._formatValue(value) ?? '');
    } catch {
      return String(value);
    }
  }

  /** Shows what was chosen, and makes it the value when it is accepted. */
  _take(values: readonly unknown[], event: Event | null): Answer {
    this._chosen = values;
    this._dropTyped();
    this._labels.show(values);
    return this._SetValue(this._GetEntry(), event);
  }

  // What shows

  override _SetDisplayValue(): void {
    // While a text was being read, the user may have begun with the next one.
    const wasReading = this._chosen.some((value) => value instanceof TypedEntry);
    this._chosen = this._toList(this.options.value);
    if (!wasReading && !this._keepsTyped) this._dropTyped();
    this._refreshLabels();
  }

  /** Choices and value may be about to change together. */
  _refreshLabels(): void {
    if (this._changing) this._isDisplayDue = true;
    else this._labels.show(this._chosen);
  }

  _showLabels(options: ValueOption[], isComplete: boolean): void {
    this._showOptions(options);
    this._SetRawValue(this._GetDisplayValue());
    const isValue = isSame(this._toList(this.options.value), this._chosen);
    if (isComplete && isValue) this._storeValueOptions(options);
  }

  /** The option in which the page finds what is chosen, with all that is known of it. */
  _getValueOptionName(): string {
    return this.multiple ? 'valueOptions' : 'valueOption';
  }

  _getValueOptions(): readonly ValueOption[] {
    const { valueOption, valueOptions } = this.options;
    const options = this.multiple ? (valueOptions ?? []) : valueOption ? [valueOption] : [];
    return options.filter(({ value }) => value != null && value !== '');
  }

  /** The value that the option stands for. */
  _getValueOfOptions(): unknown {
    return this._toValue(this._getValueOptions());
  }

  /** What the option holds for these, which the value stands for. */
  _toValueOption(options: readonly ValueOption[], _value: unknown): unknown {
    return this.multiple ? options : (options[0] ?? { value: null, label: '' });
  }

  _storeValueOptions(options: readonly ValueOption[], value = this.options.value): void {
    const change = { [this._getValueOptionName()]: this._toValueOption(options, value) };
    if (isSame(options, this._getValueOptions())) Object.assign(this.options, change);
    else this._setOptions(change, OWN_CHANGE);
  }

  // What is set from outside

  override _setOptions(options: object, flags?: OptionFlags): this {
    const outerChanges = this._changing;
    this._changing = new Set(Object.keys(options));
    if (this._changing.has('value') && !flags?._context?.writeback) this._noteGivenValue();
    try {
      super._setOptions(sortLast(options, SET_LAST), flags);
    } finally {
      this._changing = outerChanges;
    }
    if (this._isDisplayDue && !outerChanges) {
      this._isDisplayDue = false;
      this._labels.show(this._chosen);
    }
    return this;
  }

  _noteGivenValue(): void {
    this._isValueGiven = true;
    queueMicrotask(() => {
      this._isValueGiven = false;
    });
  }

  /** Whoever hears of a new value finds there already how it reads, as far as that is known. */
  override _setOption(name: string, value: unknown, flags?: ValueFlags): this {
    if (name !== 'value') return super._setOption(name, value, flags);
    const kept = flags?._context?.writeback && this._isEmptyAgain(value) ? this.options.value : value;
    const options = this._labels.getKnown(this._toList(kept));
    if (options) this._storeValueOptions(options, kept);
    return super._setOption(name, kept, flags);
  }

  /** Who has deleted all that was typed into an empty field has entered nothing, whatever stands for that there. */
  _isEmptyAgain(value: unknown): boolean {
    return [value, this.options.value].every((each) => this._toList(each).length === 0);
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    const [option, previousValue, flags] = change;
    const follow = () => super._AfterSetOption(...change);
    const isByPage = option === 'value' && !flags._context?.writeback;
    if (isByPage && this._field.content.standing.isOver) this._stopWaiting();
    if (isByPage && this._isTypingBeside(previousValue)) this._keepTyped(follow);
    else follow();
    const isOwnChange = flags._context?.internalSet;
    if (option === this._getValueOptionName() && !isOwnChange) this._followValueOptions();
  }

  /** The page may say by a value option what is chosen, and how it reads. */
  _followValueOptions(): void {
    this._labels.remember(this._getValueOptions());
    if (this._changing?.has('value')) return;
    const value = this._getValueOfOptions();
    const isEmpty = this._toList(value).length === 0;
    const isRight = isSame(this._toList(value), this._toList(this.options.value));
    this._isEmptyingDue = isEmpty && !isRight && !this._isValueGiven;
    if (this._isEmptyingDue) this._emptyValue();
    else if (isEmpty || isRight) this._refreshLabels();
    else this.option({ value }, FOLLOWING_CHANGE);
  }

  /** Waits for the end of this turn, since the page may be about to set another value. */
  async _emptyValue(): Promise<void> {
    const endBusyState = this._AddBusyState('the emptied value');
    try {
      await null;
      const isDue = this._isEmptyingDue && !this._isValueGiven && !this._isDestroyed;
      if (isDue) this.option({ value: this._fromList([]) }, FOLLOWING_CHANGE);
    } finally {
      endBusyState();
    }
  }

  override _handleNewChoices(): void {
    this._labels.forget();
    this._refreshLabels();
  }

  override _dropValues(isGone: (value: unknown) => boolean): void {
    const values = this._toList(this.options.value);
    const rest = values.filter((value) => !isGone(value));
    if (rest.length === values.length) return;
    this._keepTyped(() => this.option({ value: this._fromList(rest) }, { _context: { writeback: true } }));
  }

  /** Whether the user is typing one more choice, and the value is the same as before. */
  _isTypingBeside(previousValue: unknown): boolean {
    const isGivenAgain = isSame(this._toList(previousValue), this._toList(this.options.value));
    return this.multiple && isGivenAgain && this._field.content.keepsEntry;
  }

  /** Lets the value change or show again beside what is being typed. */
  _keepTyped(change: () => void): void {
    this._keepsTyped = true;
    try {
      change();
    } finally {
      this._keepsTyped = false;
    }
    // It is still to be entered.
    if (this._getTyped()) this._field.content.abandon();
  }
}

function toDistinct(values: readonly unknown[]): unknown[] {
  return [...new ZqSet(values.filter((value) => value != null && value !== ''))];
}

/** The same record with these members at its end. */
function sortLast(record: object, names: readonly string[]): object {
  const entries = Object.entries(record);
  return Object.fromEntries([
    ...entries.filter(([name]) => !names.includes(name)),
    ...names.flatMap((name) => entries.filter(([other]) => other === name)),
  ]);
}
