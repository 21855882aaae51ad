import type { ValueOption } from 'zqs/zqchoicecore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { EditableValueUtils, type EditableValueWidget } from 'zqs/zqeditablevalue';
import { Logger } from 'zqs/zqlogger';
import { createValueItem, type ValueItem } from './lov-utils';
import { type SelectBaseOptions, SelectBaseWidget } from './select-base';

const NO_DATA = 'Select Single: value-item contains key but no data';

export type SelectSingleOptions = SelectBaseOptions & { valueItem?: ValueItem | null };

/** Has one row as its value, and keeps what is known of the row beside it. */
export abstract class SelectSingleValue extends SelectBaseWidget {
  declare options: SelectSingleOptions;

  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    super._InitOptions(originalDefaults, constructorOptions);
    const { valueItem } = this.options;
    if (valueItem?.key != null && valueItem.data == null) throw new Error(NO_DATA);
  }

  override _holdsList(): boolean {
    return false;
  }

  /** A key says nothing to the user. */
  override _describeOther(): undefined {}

  override _getValueOptionName(): string {
    return 'valueItem';
  }

  override _getValueOptions(): readonly ValueOption[] {
    const { valueItem } = this.options;
    return valueItem?.key == null || valueItem.data == null ? [] : [this._toOption(valueItem)];
  }

  /** The page may know no more of a row than its key. */
  override _getValueOfOptions(): unknown {
    return this.options.valueItem?.key ?? null;
  }

  _toOption(item: ValueItem): ValueOption {
    const { key: value, data, metadata } = item;
    return { value, label: this._ItemTextRenderer(item), data, ...(metadata && { metadata }) };
  }

  override _toValueOption([option]: readonly ValueOption[], value: unknown): ValueItem {
    return option
      ? createValueItem(option.value, option.data, option.metadata)
      : createValueItem(value ?? null, null);
  }

  override _storeValueOptions(options: readonly ValueOption[], value = this.options.value): void {
    const isMissing = options.length === 0 && value != null && this._source;
    if (isMissing) Logger.warn(`SelectSingle: could not fetch data for selected value: ${value}`);
    super._storeValueOptions(options, value);
  }

  override _dropValues(isGone: (value: unknown) => boolean): void {
    if (isGone(this.options.value)) Logger.warn('Select: selected value removed from data provider');
    super._dropValues(isGone);
  }

  /** Makes a row the value as the user would, or none. Answers whether it was accepted. */
  _handleSelection(item: ValueItem | null, event: Event | null): Promise<boolean> {
    this._abstractLovBase.closeDropdown();
    return this._enterItem(item, event);
  }

  async _enterItem(item: ValueItem | null, event: Event | null): Promise<boolean> {
    const previousValue = this.options.value ?? null;
    if (item) this._labels.remember([this._toOption(item)]);
    const isTaken = await this._take(item ? [item.key] : [], event);
    if (isTaken) this._fireValueActionEvent(item ?? createValueItem(null, null), previousValue);
    return isTaken;
  }

  _fireValueActionEvent(itemContext: ValueItem, previousValue: unknown): void {
    const detail = { value: itemContext.key, itemContext, previousValue };
    this._GetCustomElement().dispatchEvent(new CustomEvent('zqValueAction', { detail }));
  }

  /** Chooses a row of which only the key is known. When the row can't be had, everything stays as it is. */
  async _fetchDataAndSelect(key: unknown, event: Event | null): Promise<boolean> {
    try {
      const [option] = (await this._source?.find([key])) ?? [];
      return option ? await this._handleSelection(this._toValueOption([option], key), event) : false;
    } catch (error) {
      Logger.warn('Select: the chosen row could not be fetched: %o', error);
      return false;
    }
  }

  /** Chooses a row by its key, or none for null. Resolves once that is done. */
  _selectItemByValue(value: unknown, event: Event | null = null): Promise<boolean> {
    return value == null ? this._handleSelection(null, event) : this._fetchDataAndSelect(value, event);
  }

  // What shows

  override _showOptions([option]: readonly ValueOption[]): void {
    const input = this._getInput();
    if (!this._isSearching()) input.value = option?.label ?? '';
    EditableValueUtils._createOrUpdateReadonlyDiv.call(this, input, false);
  }

  /** Whether the field shows what the user looks for. */
  abstract _isSearching(): boolean;

  override _startLoading(): () => void {
    const ends = [this._loadingIndicator.start(), this._AddBusyState('the row that is chosen')];
    return () => {
      for (const end of ends) end();
    };
  }

  _followState(): void {
    const { disabled, readOnly } = this.options;
    const input = this._getInput();
    input.disabled = Boolean(disabled);
    input.inputMode = this._getInputMode();
    // Rows that cover the window have a field of their own to look for them.
    input.readOnly = Boolean(readOnly) || this._fullScreenPopup;
    EditableValueUtils._createOrUpdateReadonlyDiv.call(this, input, Boolean(readOnly));
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (option === 'labelHint' || option === 'labelEdge') this._nameCollection();
    if (!['disabled', 'readOnly', 'virtualKeyboard'].includes(option)) return;
    this._abstractLovBase.closeDropdown();
    this._followState();
  }
}
