import { KeyUtils, type PlainRecord } from 'zqs/zqcore-base';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { DomUtils } from 'zqs/zqdomutils';
import { lookUpRows } from 'zqs/zqkeychecks';
import { type KeySet, KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import { ThemeUtils } from 'zqs/zqthemeutils';
import type { ItemContext } from '../content/content-handler';
import { getIndex } from '../content/item-places';
import { ParkedRows } from '../content/parked-rows';
import type { ListOptions } from '../list-options';
import { ListFocus } from './focus';

const SELECTED_CLASS = 'zq-selected';

/** The listed keys; none for a set of all but some. */
function getKeys(selected: KeySet): unknown[] {
  return selected.isAddAll() ? [] : KeySetUtils.toArray(selected);
}

function isEmpty(selected: KeySet): boolean {
  return !selected.isAddAll() && getKeys(selected).length === 0;
}

/** Lets the user select items, and keeps the options that tell which are in step with what shows. */
export class ListSelection extends ListFocus {
  /** The end of the last range, from which the next one may grow or shrink. */
  protected frontier: HTMLElement | null = null;
  #validation = 0;

  protected override moveCurrentItem(item: HTMLElement, event: Event | null): void {
    if (item !== this.current.element) this.frontier = null;
    super.moveCurrentItem(item, event);
  }

  isSelectionEnabled(): boolean {
    return this.GetOption('selectionMode') !== 'none';
  }

  protected isMultipleSelection(): boolean {
    return this.GetOption('selectionMode') === 'multiple';
  }

  isItemSelectable(context: ItemContext): boolean {
    const selectable = this.GetOption('item')?.selectable ?? true;
    return typeof selectable === 'function' ? selectable(context) : selectable;
  }

  /** What the contexts of all items have in common. For rows that have no element yet. */
  protected getCommonContext(): PlainRecord {
    const datasource = this.contentHandler?.getDataProvider?.();
    return this._FixRendererContext({ component: this.getWidgetConstructor(), datasource });
  }

  IsSelectable(item: HTMLElement): boolean {
    return this.getFocusItem(item).hasAttribute('aria-selected');
  }

  getSelected(): KeySet {
    return this.GetOption('selected') ?? KeySetUtils.toKeySet(this.GetOption('selection'));
  }

  /** Brings the selected items into the page that a long list keeps out of it. */
  bringSelected(): void {
    const selected = this.getSelected();
    this.contentHandler?.RestoreItems?.((key) => selected.has(key));
  }

  /** Makes the two options that hold the selection agree. The key set counts first, unless it is empty. */
  _syncSelectionWithKeySet(): void {
    const selected = this.GetOption('selected');
    const selection = this.GetOption('selection');
    if (!selected || isEmpty(selected)) {
      const fromSelection = KeySetUtils.toKeySet(selection);
      if (!selected || !isEmpty(fromSelection)) this.#store({ selected: fromSelection });
    } else {
      this.#store({ selection: KeySetUtils.toArray(selected) });
    }
  }

  /** Takes in a selection that the page is about to set. Whoever removes it from the options refuses it. */
  HandleSelectionOption(options: Partial<ListOptions>): void {
    const { selected, selection } = options;
    if ('selected' in options) options.selection = selected ? KeySetUtils.toArray(selected) : [];
    else if ('selection' in options) options.selected = KeySetUtils.toKeySet(selection);
  }

  /** Shows which items are selected. */
  protected showSelection(): void {
    const selected = this.getSelected();
    for (const item of this.getItems().filter((each) => this.IsSelectable(each))) {
      this.HighlightUnhighlightElem(item, SELECTED_CLASS, selected.has(this.GetKey(item)));
    }
    this._updateFirstSelectedItem(selected);
  }

  /** Shows on the list and its items in what way they can be selected. */
  UpdateItemAriaProperties(): void {
    if (this.isSelectionEnabled()) {
      this.list.setAttribute('aria-multiselectable', String(this.isMultipleSelection()));
    } else {
      this.list.removeAttribute('aria-multiselectable');
    }
    for (const item of this.getItems()) this.showSelectable(item);
  }

  protected showSelectable(item: HTMLElement): void {
    const isSelectable = this.isSelectionEnabled() && this.isItemSelectable(this._getContextForItem(item));
    const { classList } = this.getHeader(item) ?? item;
    classList.toggle('zq-choosable', isSelectable);
    if (isSelectable) {
      const isSelected = this.getSelected().has(this.GetKey(item));
      this.HighlightUnhighlightElem(item, SELECTED_CLASS, isSelected);
    } else {
      classList.remove(SELECTED_CLASS);
      this.getFocusItem(item).removeAttribute('aria-selected');
    }
  }

  _updateFirstSelectedItem(selected = this.getSelected()): void {
    const key = selected.isAddAll()
      ? this.getItems()
          .map((item) => this.GetKey(item))
          .find((itemKey) => selected.has(itemKey))
      : getKeys(selected)[0];
    const data = key === undefined ? null : (this.contentHandler?.FindData(key) ?? null);
    this._setFirstSelectedItem(key ?? null, data);
  }

  _setFirstSelectedItem(key: unknown, data: unknown): void {
    const first = { key, data };
    if (KeyUtils.equals(first, this.GetOption('firstSelectedItem'))) return;
    this.SetOption('firstSelectedItem', first, { _context: { readOnly: true } });
  }

  /** The one way in which a changed selection is stored. */
  protected _setSelectionOption(selected: KeySet, event: Event | null, items: HTMLElement[] = []): void {
    this.#store({ selected, selection: KeySetUtils.toArray(selected) }, event, items);
    this._updateFirstSelectedItem(selected);
  }

  /** Selects a clicked item. False when the click changes nothing. */
  HandleClickSelection(item: HTMLElement, event: MouseEvent): boolean {
    const isAdding = DomUtils.isMetaKeyPressed(event);
    if (!this.isMultipleSelection()) return this.SelectAndFocus(item, event, isAdding);
    if (isAdding) return this._augmentSelectionAndFocus(item, event);
    return event.shiftKey ? this._extendSelection(item, event) : this.SelectAndFocus(item, event, false);
  }

  /** Selects a tapped item, or takes it out of the selection: a finger has no other way. */
  _handleTouchSelection(item: HTMLElement, event: MouseEvent): boolean {
    if (!this.isMultipleSelection()) return this.SelectAndFocus(item, event, true);
    return event.shiftKey ? this._extendSelection(item, event) : this._augmentSelectionAndFocus(item, event);
  }

  /** Makes the item the only selected one. A selected one loses its selection, unless the theme keeps it. */
  SelectAndFocus(item: HTMLElement, event: Event, isToggle: boolean): boolean {
    const selected = this.getSelected();
    const isSelected = selected.has(this.GetKey(item));
    if (isSelected && this.#isLastRequired(selected)) return false;
    this.frontier = null;
    if (isSelected && (isToggle || ThemeUtils.getBehavior() !== 'tamsel')) {
      this._clearSelection(event);
      if (!this.current.element) this.SetCurrentItem(item, event);
      return true;
    }
    this.#unhighlightSelection();
    this.#select([item], selected.clear(), event);
    this.SetCurrentItem(item, event);
    return true;
  }

  /** Adds an item to the selection, or takes it out. */
  _augmentSelectionAndFocus(item: HTMLElement, event: Event): boolean {
    this.SetCurrentItem(item, event);
    this.ToggleSelection(event, true, false);
    return true;
  }

  _clearSelection(event: Event | null): void {
    this.frontier = null;
    this.#unhighlightSelection();
    if (this.GetOption('selectionRequired')) this._selectFirstSelectableItem(event);
    else this._setSelectionOption(this.getSelected().clear(), event);
  }

  /** Selects all from the current item to this one, in place of what was selected. */
  _extendSelection(item: HTMLElement, event: Event): boolean {
    const start = this.current.element;
    if (!start) return false;
    if (item === this.frontier) return true;
    this.#unhighlightSelection();
    this.frontier = item;
    const items = this.getItems();
    const [from, to] = [items.indexOf(start), items.indexOf(item)].sort((place1, place2) => place1 - place2);
    const range = items.slice(from, to + 1);
    const selectable = range.filter((each) => this.IsSelectable(each) && !this.isHidden(each));
    const selectableItems = new Set(selectable);
    const keys = range.flatMap((each, i) => [
      ...(i > 0 ? this.#getParkedKeysBefore(each) : []),
      ...(selectableItems.has(each) ? [this.GetKey(each)] : []),
    ]);
    this.#select(selectable, new KeySetImpl(keys), event);
    this._scrollToVisible(item);
    return true;
  }

  /**
   * Selects the current item, or takes it out of the selection.
   * @param keepCurrentSelection adds it to what is selected
   * @param skipIfNotSelected leaves it alone when it is selected
   */
  ToggleSelection(event: Event, keepCurrentSelection: boolean, skipIfNotSelected: boolean): void {
    const { element: item } = this.current;
    if (!item || !this.IsSelectable(item)) return;
    const selected = this.getSelected();
    const key = this.GetKey(item);
    if (!selected.has(key)) {
      if (!keepCurrentSelection) this.#unhighlightSelection();
      this.frontier = item;
      this.#select([item], keepCurrentSelection ? selected : selected.clear(), event);
    } else if (!skipIfNotSelected && !this.#isLastRequired(selected)) {
      this.frontier = null;
      this.HighlightUnhighlightElem(item, SELECTED_CLASS, false);
      this._setSelectionOption(selected.delete([key]), event);
    }
  }

  _getFirstSelectableItem(): HTMLElement | null {
    return this.getItems().find((item) => this.IsSelectable(item)) ?? null;
  }

  _selectFirstSelectableItem(event: Event | null = null): void {
    const item = this._getFirstSelectableItem();
    if (item) this.#select([item], new KeySetImpl(), event);
  }

  /**
   * Drops selected keys that the data doesn't hold, and selects an item when none is left.
   * @param removed keys of rows that have gone, whether or not the data can be asked for them
   */
  async enforceSelectionRequired(removed?: ReadonlySet<unknown>): Promise<void> {
    if (!this.GetOption('selectionRequired') || !this.isSelectionEnabled()) return;
    const findMissing = () =>
      getKeys(this.getSelected()).filter((key) => this.contentHandler?.FindData(key) === undefined);
    const gone = findMissing().filter((key) => removed?.has(key));
    if (gone.length > 0) this._setSelectionOption(this.getSelected().delete(gone), null);

    const validation = ++this.#validation;
    const selected = this.getSelected();
    const unknown = findMissing();
    if (unknown.length > 0) {
      const endTask = this.signalTaskStart('validating selection-required keys');
      const provider = this.contentHandler?.getDataProvider?.();
      const found = provider ? await lookUpRows(provider, unknown) : new Map();
      // The user may have selected something else meanwhile.
      if (validation === this.#validation && selected === this.getSelected()) {
        // Where nobody can tell, as without a connection, they stay selected.
        const lost = found ? unknown.filter((key) => !found.has(key)) : [];
        if (lost.length > 0) this._setSelectionOption(selected.delete(lost), null);
      }
      endTask();
    }
    if (validation === this.#validation) this.selectRequiredItem();
  }

  protected selectRequiredItem(): void {
    const isRequired = this.GetOption('selectionRequired') && this.isSelectionEnabled();
    if (isRequired && isEmpty(this.getSelected())) this._selectFirstSelectableItem();
  }

  #select(items: HTMLElement[], others: KeySet, event: Event | null): void {
    for (const item of items) this.HighlightUnhighlightElem(item, SELECTED_CLASS, true);
    this._setSelectionOption(others.add(items.map((item) => this.GetKey(item))), event, items);
  }

  #unhighlightSelection(): void {
    for (const element of this.list.querySelectorAll(`.${SELECTED_CLASS}`)) {
      const item = this.FindItem(element);
      if (item) this.HighlightUnhighlightElem(item, SELECTED_CLASS, false);
    }
  }

  #isLastRequired(selected: KeySet): boolean {
    return Boolean(this.GetOption('selectionRequired')) && getKeys(selected).length === 1;
  }

  /** The selectable rows right before an item that a long list keeps out of the page. */
  #getParkedKeysBefore(item: HTMLElement): unknown[] {
    const rows: KeyedItem[] = [];
    for (let before = item.previousElementSibling; before; before = before.previousElementSibling) {
      const parked = ParkedRows.of(before);
      if (!parked) break;
      rows.unshift(...parked.rows);
    }
    const firstIndex = rows.length > 0 ? getIndex(item) - rows.length : 0;
    const common = this.getCommonContext();
    const isSelectable = (row: KeyedItem, i: number) =>
      this.isItemSelectable({ ...common, ...row, index: firstIndex + i } as ItemContext);
    return rows.filter(isSelectable).map(({ key }) => key);
  }

  #store(options: Partial<ListOptions>, event: Event | null = null, items: HTMLElement[] = []): void {
    const flags = { _context: { originalEvent: event, extraData: { items: this.presentAll(items) } } };
    for (const [name, value] of Object.entries(options)) {
      this.SetOption(name as 'selected' | 'selection', value as KeySet & unknown[], flags);
    }
  }
}
