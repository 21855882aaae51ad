/** `zq-select-one` and `zq-select-many`, and the widget `zqSelect`. */
import {
  __registerWidget,
  CustomElementBridge,
  type OptionFlags,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import { EditableValueWidget } from 'zqs/zqeditablevalue';
import { ThemeUtils } from 'zqs/zqthemeutils';
import type { ChoiceForm } from '../field/choice-form';
import {
  CHOICE_METADATA,
  CHOICE_PROPERTIES,
  type ChoiceMethods,
  type ChoiceOptions,
  type ChoiceProps,
  VALUE_OPTION_METADATA,
} from '../field/choice-options';
import { ChoiceWidget } from '../field/choice-widget';
import type { PartClasses } from '../field/sub-ids';
import { type Choice, isSame, type ValueOption } from '../sources/choices';
import { MultiSelect } from './multi-select';
import { NativeSelect } from './native-select';
import { SingleSelect } from './single-select';

interface SelectProps extends ChoiceProps {
  /** With more choices than this the user can search among them. Default: 15. */
  minimumResultsForSearch?: number;
  /** "native" uses the platform's own control. Default: what the theme says, else "torvik". */
  renderMode?: 'torvik' | 'native';
}

export interface SelectOneProps extends SelectProps {
  /** Shown while nothing is chosen. Unless the field is required, the list begins with it to take the choice back. */
  placeholder?: string | null;
  /** The value of the choice. One that isn't offered changes nothing. */
  value?: unknown;
  onValueChanged?: PropertyChanged<unknown>;
  /** The label of the choice. */
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
  /** What is chosen, with its label. A page that sets it need not set `value`. */
  valueOption?: ValueOption | null;
  onValueOptionChanged?: PropertyChanged<ValueOption>;
}

export interface SelectManyProps extends SelectProps {
  /** The values of the choices. */
  value?: unknown[] | null;
  onValueChanged?: PropertyChanged<unknown[]>;
  /** The labels of the choices. */
  onRawValueChanged?: ReadOnlyPropertyChanged<string[]>;
  /** What is chosen, with its labels. A page that sets it need not set `value`. */
  valueOptions?: ValueOption[] | null;
  onValueOptionsChanged?: PropertyChanged<ValueOption[]>;
}

type SelectOptions = ChoiceOptions & Required<Pick<SelectProps, 'minimumResultsForSearch'>> & SelectProps;

interface SelectTheme {
  renderMode?: SelectProps['renderMode'];
}

type Answer = ReturnType<ChoiceWidget['_SetValue']>;

/** A field to choose from a list, and from nothing else. */
export class SelectWidget extends ChoiceWidget {
  static override options: object = { ...ChoiceWidget.options, minimumResultsForSearch: 15 };
  declare options: SelectOptions;
  /** What the page has set last, while the choices don't offer it. */
  declare _refusedValue?: unknown;

  override _GetDefaultStyleClass(): string {
    return 'zq-select';
  }

  _isNative(): boolean {
    const theme = ThemeUtils.parseJSONFromFontFamily<SelectTheme>('zq-select-option-defaults');
    return (this.options.renderMode ?? theme?.renderMode) === 'native';
  }

  override _createForm(): ChoiceForm {
    const isNative = this._isNative();
    this.widget().toggleClass('zq-select-native', isNative).toggleClass('zq-select-torvik', !isNative);
    if (isNative) return new NativeSelect(this);
    return this.multiple ? new MultiSelect(this) : new SingleSelect(this);
  }

  /** Another theme or option may want another kind of field. */
  override refresh(): void {
    if (this._form instanceof NativeSelect !== this._isNative()) {
      this._removeField();
      this._createField();
      this._followState();
      this._labelledByUpdated(this.options.labelledBy);
    }
    super.refresh();
  }

  /** The page has given the element another name, or the id by which its field has that. */
  override __handleWatchedAttribute(): void {
    this._GetContentElement().removeAttr('aria-labelledby');
    this._nameList();
  }

  /** Only what can be chosen shows. */
  override _describeOther(): undefined {}

  /** Pages may load the choices only when the user asks for them. */
  override _mayOffer(): boolean {
    return true;
  }

  /** Whether there is a choice that the user can take back. */
  _isClearable(): boolean {
    return !this.multiple && this._chosen.length > 0 && !this._IsRequired();
  }

  override _getPlaceholderChoice(): Choice | undefined {
    const { placeholder: label } = this.options;
    if (label == null || !this._isClearable()) return undefined;
    return { option: { value: null, label }, item: null, isPlaceholder: true };
  }

  override _getPartClasses(): PartClasses {
    return { 'zq-select-input': 'zq-listbox-input', 'zq-select-arrow': 'zq-select-arrow' };
  }

  /** A value that isn't among the choices changes nothing, as soon as there are any. */
  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    if (name !== 'value') return super._setOption(name, value, flags);
    // What the user chooses, and what follows from a value option, is written back.
    const isFromPage = !flags._context?.writeback;
    const isRefused = isFromPage && !this._isOffered(value);
    const offered = isFromPage ? this._getOffered(value) : value;
    // A check enters what the field shows, and chooses nothing.
    const isChecked = !isFromPage && !flags._context?.originalEvent && isSame(value, this.options.value);
    if (!isChecked) this._refusedValue = isRefused || offered !== value ? value : undefined;
    return isRefused ? this : super._setOption(name, offered, flags);
  }

  /** The field goes on showing the former choice then. Whoever picks just that one chooses it, too. */
  override _SetValue(...[entry, event, options]: Parameters<ChoiceWidget['_SetValue']>): Answer {
    const isAnew = event && this._refusedValue !== undefined;
    const flags = isAnew ? { ...options, doValueChangeCheck: false, changed: true } : options;
    return super._SetValue(entry, event, flags);
  }

  /** What of a value the platform's control for several choices can show. */
  _getOffered(value: unknown): unknown {
    if (!this.multiple || !(this._form instanceof NativeSelect)) return value;
    // Option elements get their values only after they have come.
    if (this._getOptionsElement().querySelector('zq-option:not(.zq-complete)')) return value;
    const values = this._toList(value);
    const offered = this._form.keepOffered(values);
    return offered.length < values.length ? offered : value;
  }

  /** The platform's control has other choices: values go without theirs, and come back with them. */
  async _keepOffered(): Promise<void> {
    const getGiven = () => this._refusedValue ?? this.options.value;
    const isRight = () => isSame(this._getOffered(getGiven()), this.options.value);
    if (isRight()) return;
    const endBusyState = this._AddBusyState('the value for other choices');
    try {
      // The page may have set another value, too, which arrives later.
      await this._GetThrottlePromise();
      if (!isRight()) this.option({ value: getGiven() });
    } finally {
      endBusyState();
    }
  }

  /** The page may have set the value before the choices to which it belongs. */
  override _handleNewChoices(): void {
    super._handleNewChoices();
    const isWaiting = this._refusedValue !== undefined && !this._changing?.has('value');
    if (isWaiting) this.option({ value: this._refusedValue });
  }

  /** What others hold can't be known at once. */
  _isOffered(value: unknown): boolean {
    const values = this._toList(value);
    if (this.multiple || values.length === 0 || !this._source?.findByLabel) return true;
    const found = this._source.find(values);
    return found instanceof Promise || found.length > 0;
  }

  /** The platform's control shows a choice that nobody has made. */
  _chooseDefault(value: unknown): void {
    if (this._toList(this.options.value).length > 0) return;
    this.option({ value: this._fromList([value]) }, { _context: { writeback: true } });
  }
}

__registerWidget('zq.zqSelect', EditableValueWidget, SelectWidget);

declare global {
  interface TorvikComponents {
    /** A field that opens a list to choose one from. */
    'zq-select-one': { props: SelectOneProps; methods: ChoiceMethods };
    /** A field that opens a list to choose several from. */
    'zq-select-many': { props: SelectManyProps; methods: ChoiceMethods };
  }
}

const SELECT_PROPERTIES = {
  ...CHOICE_PROPERTIES,
  minimumResultsForSearch: { type: 'number' },
  renderMode: { type: 'string', enumValues: ['torvik', 'native'] as ('torvik' | 'native')[] },
} as const;

const extension = {
  ...CHOICE_METADATA.extension,
  _WIDGET_NAME: 'zqSelect',
  _INNER_ELEM: 'select',
  _GLOBAL_TRANSFER_ATTRS: ['tabindex'],
  _WATCHED_ATTRS: ['aria-label', 'id'],
};

CustomElementBridge.register('zq-select-one', {
  metadata: {
    ...CHOICE_METADATA,
    properties: {
      ...SELECT_PROPERTIES,
      value: { type: 'any', writeback: true },
      rawValue: { type: 'string', writeback: true, readOnly: true },
      valueOption: VALUE_OPTION_METADATA,
    },
    extension,
  },
});

CustomElementBridge.register('zq-select-many', {
  metadata: {
    ...CHOICE_METADATA,
    properties: {
      ...SELECT_PROPERTIES,
      value: { type: 'Array<any>', writeback: true },
      rawValue: { type: 'Array<string>', writeback: true, readOnly: true },
      valueOptions: { type: 'Array<object>', writeback: true },
    },
    extension,
  },
});
