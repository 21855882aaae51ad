import type { OptionFlags, SubIdLocator } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { ZqObject } from 'zqs/zqcore-base';
import { ElementUtils, relocatingSlots } from 'zqs/zqcustomelement-utils';
import { EditableValueWidget } from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { Logger } from 'zqs/zqlogger';
import type { OptionElement } from 'zqs/zqoption';
import { ChoiceItem, type ChoiceType } from './choice-item';
import { OptionsFromData } from './options-from-data';

type SetOptions = EditableValueWidget['options'] & { options?: unknown };
type Change = Parameters<EditableValueWidget['_AfterSetOption']>;

const DIRECTIONS = ['zq-choice-direction-column', 'zq-choice-direction-row'];

/** A field that shows all its choices. What its value is, the kinds of sets say. */
export abstract class ChoiceSetWidget extends EditableValueWidget {
  declare options: SetOptions;
  declare _wrapper: HTMLElement;
  declare _items: ChoiceItem[];
  declare _groupName: string;
  declare _data: OptionsFromData;
  declare _observer?: MutationObserver;

  abstract get _type(): ChoiceType;
  abstract get _role(): string;
  /** Which items a value stands for. */
  abstract _getChosen(value: unknown): ChoiceItem[];

  override _ComponentCreate(): void {
    const [root] = this.element;
    this._items = [];
    this._groupName = ElementUtils.getUniqueId();
    this._wrapper = document.createElement('div');
    this._wrapper.className = `zq-${this._type === 'radio' ? 'radioset' : 'checkboxset'}-wrapper zq-choice-set-wrapper`;
    this._wrapper.append(...root.childNodes);
    root.prepend(this._wrapper);
    this._data = new OptionsFromData(
      () => this.options as ReturnType<ConstructorParameters<typeof OptionsFromData>[0]>,
      (options) => this._replaceOptions(options),
      () =>
        Context.getContext(root)
          .getBusyContext()
          .addBusyState({ description: 'reading the options of a set' }),
    );
    super._ComponentCreate();
    this.element.addClass('zq-choice-set zq-form-control zq-component');
    if (!DIRECTIONS.some((name) => root.classList.contains(name))) root.classList.add(DIRECTIONS[0]);
    this._takeOptions();
    if (this._items.length === 0 && !this.options.options) {
      Logger.warn(`Could not find any input type=${this._type} within this element`);
    }
    this._on($(this._wrapper), { change: this._handleChange });
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    this._updateReadonlyState();
  }

  /** Options may come and go with the page's data. */
  override _SetupResources(): void {
    super._SetupResources();
    this._observer = new MutationObserver(() => relocatingSlots(() => this._takeOptions()));
    this._observer.observe(this._wrapper, { childList: true, subtree: true });
    this._takeOptions();
    this._data.connect();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._observer?.disconnect();
    this._data.disconnect();
  }

  /** Makes items of new options and inputs, and removes those whose options are gone. */
  _takeOptions(): void {
    const isStale = ({ element, input, option }: ChoiceItem) =>
      !this._wrapper.contains(element) || (input.dataset.zqOptionId !== undefined && !option);
    for (const { element } of this._items.filter(isStale)) element.remove();
    const remaining = this._items.filter((item) => !isStale(item));
    const sources = [
      ...this._wrapper.querySelectorAll<OptionElement | HTMLInputElement>(
        `zq-option, input[type="${this._type}"]:not(.zq-component)`,
      ),
    ].filter((source) => !source.closest('.zq-radiocheckbox-label-text'));
    if (sources.length === 0 && remaining.length === this._items.length) return;
    const added = sources.map((source) => this._makeItem(source));
    this._items = [...remaining, ...added].sort((a, b) =>
      a.element.compareDocumentPosition(b.element) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
    );
    this._showItems();
  }

  _makeItem(source: OptionElement | HTMLInputElement): ChoiceItem {
    const item = new ChoiceItem(this._type, source, this._groupName);
    const element = $(item.element);
    this._AddHoverable(element);
    this._AddActiveable(element);
    this._focusable({ element, applyHighlight: true });
    if (item.option) Object.assign(item.option, { customOptionRenderer: () => this._showItems() });
    return item;
  }

  _replaceOptions(options: OptionElement[]): void {
    relocatingSlots(() => {
      for (const { element } of this._items) element.remove();
      this._wrapper.append(...options);
      this._takeOptions();
    });
  }

  _showItems(value: unknown = this.options.value): void {
    const chosen = this._getChosen(value);
    for (const item of this._items) {
      item.show(chosen.includes(item), Boolean(this.options.disabled) || item.isDisabled);
    }
  }

  /** Equal records count as the same value, but the very same comes first. */
  _findItems(value: unknown): ChoiceItem[] {
    const same = this._items.filter((item) => item.value === value);
    return same.length > 0 ? same : this._items.filter((item) => ZqObject.compareValues(item.value, value));
  }

  _handleChange(event: JQuery.TriggeredEvent): void {
    event.stopPropagation();
    this._HandleChangeEvent(event);
  }

  // What the field asks of its display

  override _GetDisplayValue(): unknown {
    return this._GetElementValue();
  }

  override _SetDisplayValue(value: unknown): void {
    this._showItems(value);
  }

  override _SetDisabledDom(): void {}

  override _GetContentElement(): JQuery {
    return $(this._items.map(({ input }) => input)) as JQuery;
  }

  override _GetMessagingLauncherElement(): JQuery {
    return this.element;
  }

  override _ShowHelpHints(): 'always' {
    return 'always';
  }

  override GetFocusElement(): HTMLElement {
    if (this.options.readOnly) return this._wrapper;
    const enabled = this._items.filter(({ input }) => !input.disabled).map(({ input }) => input);
    const checked = this._type === 'radio' && enabled.find(({ checked }) => checked);
    return checked || enabled[0] || this.element[0];
  }

  /** While it is only read, the set is the text of its chosen options. */
  _updateReadonlyState(): void {
    const { readOnly, labelledBy } = this.options;
    const root = this.element;
    root.attr('role', readOnly ? null : this._role);
    if (readOnly) {
      this._wrapper.tabIndex = 0;
      this._wrapper.setAttribute('aria-readonly', 'true');
      root.removeAttr('aria-labelledby');
    } else {
      this._wrapper.removeAttribute('tabindex');
      this._wrapper.removeAttribute('aria-readonly');
      LabelledByUtils._labelledByUpdatedForSet.call(this, root[0].id, null, labelledBy, root);
    }
  }

  override _AfterSetOption(...change: Change): void {
    super._AfterSetOption(...change);
    const [option, previousValue] = change;
    if (option === 'disabled') this._showItems();
    if (option === 'readOnly') this._updateReadonlyState();
    if (option === 'options') this._data.connect();
    if (option === 'optionsKeys' || option === 'optionRenderer') this._data.update();
    if (option === 'labelledBy' && !this.options.readOnly) {
      const { labelledBy } = this.options;
      LabelledByUtils._labelledByUpdatedForSet.call(
        this,
        this.element[0].id,
        previousValue as string,
        labelledBy,
        this.element,
      );
    }
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    return super._setOption(name, name === 'readOnly' ? Boolean(value) : value, flags);
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    const isItem =
      locator?.subId === `zq-${this._type === 'radio' ? 'radioset-radio' : 'checkboxset-checkbox'}`;
    return (
      super.getNodeBySubId(locator) ?? (isItem ? (this._findItems(locator.value)[0]?.input ?? null) : null)
    );
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const item = this._items.find(({ element }) => element.contains(node));
    const subId = this._type === 'radio' ? 'zq-radioset-radio' : 'zq-checkboxset-checkbox';
    return item ? { subId, value: item.value } : super.getSubIdByNode(node);
  }
}
