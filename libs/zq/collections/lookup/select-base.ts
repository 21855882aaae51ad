import { type ChoiceSource, ChosenWidget, ProviderChoices, type ValueOption } from 'zqs/zqchoicecore';
import { Config } from 'zqs/zqconfig';
import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils, ElementUtils } from 'zqs/zqcustomelement-utils';
import type { DataProvider } from 'zqs/zqdataprovider';
import { getEnhancedDataProvider } from 'zqs/zqdataproviderfactory';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import FilteringDataProviderView from 'zqs/zqfilteringdataproviderview';
import $ from 'zqs/zqjquery';
import ListDataProviderView from 'zqs/zqlistdataproviderview';
import type { ItemContext } from 'zqs/zqlistview';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import TreeDataProviderView from 'zqs/zqtreedataproviderview';
import { ListCollection, type LovCollection } from './list-collection';
import { LovDropdown } from './lov-dropdown';
import { LovMainField } from './lov-main-field';
import { AbstractLovBase } from './lov-query';
import { createValueItem, isDataProvider, isTreeDataProvider, type ValueItem } from './lov-utils';
import { TemplateCollection } from './template-collection';

/** Names a row: by a field of its data, or in any other way. */
export type ItemText = string | number | ((item: ValueItem) => string | null | undefined);

export type SelectBaseOptions = ChosenWidget['options'] & { data?: DataProvider | null; itemText?: ItemText };

/** What "inputmode" calls some of the keyboards that a page may ask for. */
const INPUT_MODES: Record<string, string> = { auto: 'search', number: 'decimal' };

/** A field that opens the rows of a data provider. What is chosen among them, and how, the kinds of fields say. */
export abstract class SelectBaseWidget extends ChosenWidget {
  declare options: SelectBaseOptions;
  /** Whether the rows cover the whole window, as on phones. */
  declare _fullScreenPopup: boolean;
  declare _lovMainField: LovMainField;
  declare _lovDropdown: LovDropdown;
  declare _abstractLovBase: AbstractLovBase;
  /** What the rows are read from, filtered by what the user types. */
  declare _wrappedDataProvider?: FilteringDataProviderView;
  /** Whether the page has named the rows anew while they were open. */
  declare _isOutdated?: boolean;

  abstract _clear(event: Event): void;
  abstract _search(text: string): void;
  abstract _handleKey(event: KeyboardEvent): void;
  abstract _handleOpen(): void;
  abstract _handleClose(): void;
  /** @param item the first row that fits the text */
  abstract _handleFirst(item: ValueItem | undefined, text: string): void;
  abstract _select(item: ValueItem, event: Event): void;

  override _GetDefaultStyleClass(): string {
    return 'zq-searchselect';
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [root] = this.widget();
    const input = this._getInput();
    input.id ||= ElementUtils.getUniqueId();
    root.id ||= `${this._GetDefaultStyleClass()}-${this.uuid}`;
    this._fullScreenPopup = Config.getDeviceRenderMode() === 'phone';
    this._lovMainField = this._createMainField(input);
    this._lovDropdown = this._createDropdown(root);
    this._abstractLovBase = this._createQuery();
    root.classList.add(this._GetDefaultStyleClass(), 'zq-form-control', 'zq-text-field', 'zq-component');
    root.prepend(this._lovMainField.element, this._lovDropdown.element);
    this._wrapData();
  }

  _getInput(): HTMLInputElement {
    return this.element[0] as HTMLInputElement;
  }

  _createMainField(input: HTMLInputElement): LovMainField {
    const label = this.getTranslatedString('labelAccClearValue');
    const action = (event: Event) => {
      this._clear(event);
      input.focus();
    };
    return new LovMainField({
      className: this._GetDefaultStyleClass(),
      input,
      // Elsewhere an emptied field says the same.
      clear: this._fullScreenPopup ? { label, action } : undefined,
    });
  }

  /** The keyboard with which the user of a phone looks for rows. */
  _getInputMode(): string {
    const { virtualKeyboard = 'auto' } = this.options;
    return INPUT_MODES[virtualKeyboard] ?? virtualKeyboard;
  }

  _createDropdown(root: HTMLElement): LovDropdown {
    return new LovDropdown({
      root,
      frame: this._lovMainField.element,
      isFullScreen: this._fullScreenPopup,
      searchLabel: this.getTranslatedString('labelAccSearch'),
      cancelLabel: this.getTranslatedString('cancel'),
      search: (text) => this._search(text),
      focusSearch: () => this._getInput().focus(),
      handleKey: (event) => this._handleKey(event),
      getInputMode: () => this._getInputMode(),
      handleOpen: () => this._handleOpen(),
      handleClose: () => {
        this._handleClose();
        // Once what is chosen has become the value.
        if (this._isOutdated) setTimeout(() => this._catchUp());
      },
    });
  }

  _createQuery(): AbstractLovBase {
    return new AbstractLovBase({
      dropdown: this._lovDropdown,
      getView: () => this._wrappedDataProvider,
      allowsOpening: () => !this.options.disabled && !this.options.readOnly,
      addBusyState: (subject) => this._AddBusyState(subject),
      startLoading: () => this._loadingIndicator.start(),
      prepare: (text) => this._prepareCollection(text),
      handleFirst: (item, text) => {
        this._lovDropdown.place();
        this._handleFirst(item && createValueItem(item.metadata.key, item.data, item.metadata), text);
      },
    });
  }

  override _isAwaited(): boolean {
    return this._abstractLovBase.isAwaited();
  }

  override _stopWaiting(): void {
    this._abstractLovBase.closeDropdown();
  }

  // The rows

  override get _CHOICE_OPTIONS(): readonly string[] {
    return ['data', 'itemText'];
  }

  override _getChoices(): unknown {
    return this.options.data;
  }

  override _makeSource(): ChoiceSource | undefined {
    const { data } = this.options;
    if (!isDataProvider(data)) return undefined;
    return new ProviderChoices(data, (item) =>
      this._ItemTextRenderer(createValueItem(item.metadata.key, item.data, item.metadata)),
    );
  }

  /** The text of a row; nothing for a row that isn't there. */
  _ItemTextRenderer(item: ValueItem): string {
    const { itemText = 'label' } = this.options;
    if (item.data == null) return '';
    const text = typeof itemText === 'function' ? itemText(item) : (item.data as PlainRecord)[itemText];
    return String(text ?? '');
  }

  /** Lets the rows be filtered wherever they come from, and keeps those that were read. */
  _wrapData(): void {
    const { data } = this.options;
    if (!isDataProvider(data)) {
      this._wrappedDataProvider = undefined;
      return;
    }
    let view = data;
    if (isTreeDataProvider(data) && !(data instanceof TreeDataProviderView))
      view = new TreeDataProviderView(data);
    else if (!(data instanceof ListDataProviderView)) view = new ListDataProviderView(data);
    const rows = getEnhancedDataProvider(view, {
      fetchFirst: { caching: 'visitedByCurrentIterator' },
      eventFiltering: { type: 'iterator' },
    });
    this._wrappedDataProvider = new FilteringDataProviderView(rows);
  }

  override _AfterSetOption(...change: Parameters<ChosenWidget['_AfterSetOption']>): void {
    const [option, previousValue] = change;
    const texts = [previousValue, this.options.itemText];
    const isFunctionAgain = option === 'itemText' && texts.every((text) => typeof text === 'function');
    if (!isFunctionAgain) {
      super._AfterSetOption(...change);
      return;
    }
    // A page that renders gives another one that mostly says the same, also while people choose.
    this._nameChosen();
    this._isOutdated = true;
    this._catchUp();
  }

  /** Writes anew what the field shows. What is still being read gets its name from the present function anyway. */
  _nameChosen(): void {
    const toItem = ({ value, data, metadata }: ValueOption) => createValueItem(value, data, metadata);
    const chosen = this._labels.getChoices(this._chosen);
    this._labels.forget();
    this._labels.remember(
      chosen.map((option) => ({ ...option, label: this._ItemTextRenderer(toItem(option)) })),
    );
    if (chosen.length > 0) this._refreshLabels();
  }

  /** Has the rows made anew when they are next needed. */
  _catchUp(): void {
    if (!this._isOutdated || this._abstractLovBase.isDropdownOpen()) return;
    this._isOutdated = false;
    this._lovDropdown.collection = undefined;
  }

  override _renewSource(): void {
    this._isOutdated = false;
    this._abstractLovBase.closeDropdown();
    this._lovDropdown.collection = undefined;
    this._wrapData();
    super._renewSource();
  }

  override _handleNewChoices(): void {
    super._handleNewChoices();
    this._abstractLovBase.refresh();
  }

  /** The rows are made when they are first needed. */
  async _prepareCollection(searchText: string): Promise<void> {
    const { _lovDropdown: dropdown, _wrappedDataProvider: data } = this;
    if (!data) return;
    if (!dropdown.collection) {
      const collection = await this._createCollection(data);
      // There may be other rows by now, or others may have made these.
      if (data !== this._wrappedDataProvider) return;
      dropdown.collection ??= collection;
      this._nameCollection();
    }
    dropdown.collection.showSearchText(searchText);
  }

  async _createCollection(data: FilteringDataProviderView): Promise<LovCollection> {
    const { itemTemplate, collectionTemplate } = CustomElementUtils.getSlotMap(this.element[0]);
    const select = (item: ValueItem, event: Event) => this._select(item, event);
    const getItemText = (item: ValueItem) => this._ItemTextRenderer(item);
    const [template] = (collectionTemplate ?? itemTemplate ?? []) as HTMLTemplateElement[];
    if (!template) return new ListCollection({ data, getItemText, select });
    const component = this._GetCustomElement();
    const engine = await this._loadTemplateEngine();
    if (collectionTemplate) return new TemplateCollection(engine, template, { component, data, select });
    const renderTemplate = makeItemRenderer(engine, component, template);
    return new ListCollection({ data, getItemText, select, renderTemplate });
  }

  async _loadTemplateEngine(): Promise<TemplateEngine> {
    const endBusyState = this._AddBusyState('the template engine');
    try {
      const customElement = this._GetCustomElement();
      const engine = await Config.__getTemplateEngine({ customElement, needsTrackableProperties: true });
      return engine as TemplateEngine;
    } catch (reason) {
      throw new Error(`Error loading template engine: ${reason}`);
    } finally {
      endBusyState();
    }
  }

  // What other parts of the toolkit ask

  override _GetFormControlContainer(): HTMLElement {
    return this._lovMainField.element;
  }

  override _IsTextFieldComponent(): boolean {
    return true;
  }

  override _AriaRequiredUnsupported(): boolean {
    return false;
  }

  override _labelledByUpdated(labelledBy?: string | null): void {
    super._labelledByUpdated(labelledBy);
    EditableValueUtils._labelledByUpdatedForInputComp.call(this, labelledBy, this._getInput().id);
    this._nameCollection();
  }

  /** The rows are called what the field is called. */
  _nameCollection(): void {
    const { labelledBy, labelHint } = this.options;
    const labels = EditableValueUtils._getZqLabelAriaLabelledBy(labelledBy, `${this.uuid}_Label`);
    this._lovDropdown.collection?.setName(labels, labelHint ?? this._getInput().getAttribute('aria-label'));
  }
}

/** Fills rows from the page's template, and releases what is bound there when a row goes. */
function makeItemRenderer(
  engine: TemplateEngine,
  componentElement: HTMLElement,
  template: HTMLTemplateElement,
) {
  return (context: ItemContext, searchText: string) => {
    const { parentElement } = context;
    const properties = { ...context, componentElement, searchText };
    const nodes = engine.execute(componentElement, template, properties, null, parentElement);
    parentElement.append(...nodes);
    $(parentElement).one('remove', () => {
      for (const node of nodes) engine.clean(node);
    });
  };
}
