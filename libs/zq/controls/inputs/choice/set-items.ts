import { getOwnContent } from 'zqs/zqcomponentcore';
import { ElementUtils, relocatingSlots } from 'zqs/zqcustomelement-utils';
import type { DataProvider } from 'zqs/zqdataprovider';
import { EditableValueWidget } from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import type { OptionElement } from 'zqs/zqoption';
import { type ChoiceItemWidget, type ChoiceType, getChoiceItem } from './choice-item';
import { findOption, giveInput } from './choice-options';
import {
  makeOptionsData,
  type OptionRenderer,
  type OptionsData,
  type OptionsKeys,
  RadioCheckboxUtils,
} from './options-from-data';

type SetOptions = EditableValueWidget['options'] & {
  options?: DataProvider | null;
  optionsKeys?: OptionsKeys | null;
  optionRenderer?: OptionRenderer | null;
};

/** Has an item for every choice: for the options in the element, for those made of data and for inputs of the page. */
export abstract class ItemsWidget extends EditableValueWidget {
  declare options: SetOptions;
  declare _wrapper: HTMLElement;
  /** In the order of the page. */
  declare _items: ChoiceItemWidget[];
  declare _groupName: string;
  declare _data: OptionsData;
  declare _observer?: MutationObserver;
  declare _isShowingDue?: boolean;

  abstract get _type(): ChoiceType;
  abstract _showChosen(value: unknown): void;

  /** The stem of the names of the set's parts. */
  get _stem(): string {
    return `zq-${this._type}set`;
  }

  override _ComponentCreate(): void {
    this._items = [];
    this._data = makeOptionsData();
    this._groupName = ElementUtils.getUniqueId();
    this._wrapContent();
    super._ComponentCreate();
    this._takeOptions();
    // A set made of the page's own inputs begins with what they say.
    if (!this._IsCustomElement()) this.options.value ??= this._GetElementValue();
    if (this._items.length > 0 || this.options.options) return;
    Logger.warn(`Could not find any input type=${this._type} within this element`);
  }

  _wrapContent(): void {
    const [root] = this.element;
    this._wrapper = document.createElement('div');
    this._wrapper.className = `${this._stem}-wrapper zq-choice-set-wrapper`;
    this._wrapper.append(...getOwnContent(root));
    root.prepend(this._wrapper);
  }

  override __getContentElement(): Element {
    return this._wrapper;
  }

  /** Options may come and go with the page's data. */
  override _SetupResources(): void {
    super._SetupResources();
    this._observer = new MutationObserver(() => this._followContent());
    this._observer.observe(this._wrapper, { childList: true, subtree: true });
    this._followContent();
    this._followData();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._observer?.disconnect();
    RadioCheckboxUtils.removeDataListener.call(this);
  }

  _followData(): void {
    if (this._areResourcesReleased) return;
    RadioCheckboxUtils.addDataListener.call(this);
    const hadOptions = this._data.rows.length > 0;
    if (this.options.options || hadOptions) void RadioCheckboxUtils.generateOptionsFromData.call(this);
  }

  _followContent(): void {
    if (!relocatingSlots(() => this._takeOptions())) return;
    this._refreshMessaging();
    this._Refresh('value', this.options.value, true);
  }

  /**
   * Makes items of new options and inputs, and lets go of those that went.
   * @returns whether there were any
   */
  _takeOptions(): boolean {
    for (const option of this._wrapper.querySelectorAll<OptionElement>(':scope > zq-option')) {
      const input = giveInput(option, this._type, this._groupName);
      Object.assign(option, { customOptionRenderer: () => this._customOptionRenderer(option, input) });
    }
    for (const { input, _choiceItem } of this._items) {
      if (isMadeForOption(input) && !findOption(input)) _choiceItem.remove();
    }
    const inputs = this._findInputs();
    const isSame = inputs.length === this._items.length;
    if (isSame && inputs.every((input, i) => input === this._items[i].input)) return false;
    this._items = inputs.map(getChoiceItem);
    this._propagateDisabled();
    return true;
  }

  /** The inputs that share the name of the first one. */
  _findInputs(): HTMLInputElement[] {
    const inputs = [...this._wrapper.querySelectorAll<HTMLInputElement>(`input[type="${this._type}"]`)];
    const name = inputs[0]?.getAttribute('name');
    return inputs.filter((input) => input.getAttribute('name') === name);
  }

  /** Called for each change of an option. Many change at once when they are made. */
  _customOptionRenderer(option: OptionElement, input: HTMLInputElement): void {
    const item = this._items.find((each) => each.input === input);
    if (!item) return;
    item.option('disabled', Boolean(option.disabled));
    if (this._isShowingDue) return;
    this._isShowingDue = true;
    queueMicrotask(() => {
      this._isShowingDue = false;
      this._showChosen(this.options.value);
      // Options get their values only after the set has shown its own.
      if (!this._field.content.isOpen) this._field.content.settle();
    });
  }

  /** Puts options of data in the order of their rows, behind those of the page. */
  _replaceOptions(gone: readonly OptionElement[], wanted: readonly OptionElement[]): void {
    const getItem = (option: OptionElement) => option.closest<HTMLElement>('.zq-choice-item') ?? option;
    for (const option of gone) $(getItem(option)).remove();
    let next: Element | null = null;
    for (const option of [...wanted].reverse()) {
      const item = getItem(option);
      const isInPlace = item.parentElement === this._wrapper && item.nextElementSibling === next;
      if (!isInPlace) this._wrapper.insertBefore(item, next);
      next = item;
    }
    this._followContent();
  }

  _GetOptionValue({ input }: ChoiceItemWidget): unknown {
    return isMadeForOption(input) ? findOption(input)?.value : input.value;
  }

  _propagateDisabled(): void {
    for (const item of this._items) {
      item.__setAncestorComponentDisabled(Boolean(this.options.disabled));
      item.refreshDisabled();
    }
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._takeOptions();
    // Inputs of a disabled set don't tell what they are by themselves.
    if (this.options.disabled) return;
    for (const item of this._items) {
      if (!isMadeForOption(item.input)) item.option('disabled', item.input.disabled);
    }
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (option === 'disabled') this._propagateDisabled();
    if (option === 'options') this._followData();
    if (option === 'optionsKeys' || option === 'optionRenderer') RadioCheckboxUtils.renderOptions.call(this);
  }

  override _destroy(): void {
    super._destroy();
    for (const item of this._items) item.destroy();
    this._wrapper.replaceWith(...this._wrapper.childNodes);
  }
}

function isMadeForOption(input: HTMLInputElement): boolean {
  return input.dataset.zqOptionId !== undefined;
}
