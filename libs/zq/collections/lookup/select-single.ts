import { Announcer } from 'zqs/zqannouncer';
import { findByLabel } from 'zqs/zqchoicecore';
import { afterMousePress } from 'zqs/zqmousepress';
import { getPressedKey, isComposingKey } from 'zqs/zqpressedkey';
import { Translations } from 'zqs/zqtranslation';
import type { ValueItem } from './lov-utils';
import { SelectSingleValue } from './single-value';

const INPUT_ATTRIBUTES = {
  role: 'combobox',
  'aria-autocomplete': 'list',
  'aria-expanded': 'false',
  'aria-haspopup': 'grid',
  autocapitalize: 'off',
  autocomplete: 'off',
  dir: 'auto',
  spellcheck: 'false',
};

/** Lets the user choose a row: by looking for it in the field, or among all rows below it. */
export class SelectSingleWidget extends SelectSingleValue {
  /** What the user looks for; absent while the field shows what is chosen. */
  declare _filterText?: string;
  /** The first row that fits it, or the chosen one when it is just the name of that. */
  declare _first?: ValueItem;
  declare _announcer: Announcer;

  override _AfterCreate(): void {
    const input = this._getInput();
    for (const [name, value] of Object.entries(INPUT_ATTRIBUTES)) input.setAttribute(name, value);
    this._announcer = new Announcer();
    this.widget().append(this._announcer.element);
    this._followState();
    super._AfterCreate();
    input.addEventListener('input', () => this._search(input.value));
    input.addEventListener('keydown', (event) => this._handleKey(event));
    input.addEventListener('blur', (event) => this._handleBlur(event));
    this._lovMainField.element.addEventListener('mousedown', (event) => this._handlePress(event));
    const afterToggle = () => this._lovDropdown.isOpen && this.widget().addClass('zq-focus');
    this._focusable({ element: this.widget(), applyHighlight: true, afterToggle });
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._abstractLovBase.closeDropdown();
  }

  // Looking for rows

  override _isSearching(): boolean {
    return this._filterText !== undefined && !this._fullScreenPopup;
  }

  /** What the user looks for stays and goes like any other entry. */
  override _isAwaited(): boolean {
    return this._isSearching() || super._isAwaited();
  }

  /** What the user looks for is no value. */
  override _getTyped(): undefined {}

  override _dropTyped(): void {
    this._filterText = undefined;
  }

  override _search(text: string): void {
    this._noteEntry();
    this._dropTyped();
    this._filterText = text;
    this._first = undefined;
    this._abstractLovBase.updateResults(text.trim());
  }

  override _handleFirst(item: ValueItem | undefined, text: string): void {
    const { value } = this.options;
    this._first = text === '' || !item ? undefined : this._preferChosen(item, text);
    // The focus is in the field, and the rows are no live region.
    if (!item && text)
      this._announcer.announce(Translations.getTranslatedString('zq-zqCombobox.noMatchesFound'));
    const { collection } = this._lovDropdown;
    collection?.showSelected(value ?? null);
    // Who goes through the rows already stays there.
    const isInRows = collection?.element.contains(document.activeElement);
    if (!isInRows) collection?.showCurrent(this._first?.key ?? value ?? null);
  }

  /** Others may be called the same as the chosen row. */
  _preferChosen(first: ValueItem, text: string): ValueItem {
    const chosen = this._labels.getChoices(this._chosen).filter((option) => !this._labels.isGone(option));
    const choices = [...chosen, this._toOption(first)].map((option) => ({ option, item: option.data }));
    const named = findByLabel(choices, text)?.option;
    return named ? this._toValueOption([named], named.value) : first;
  }

  /** Takes the first row that fits what the user looks for. An emptied field takes the choice back. */
  _takeFound(event: Event): void {
    if (!this._isSearching()) return;
    if (this._filterText === '') {
      this._clear(event);
      return;
    }
    this._abstractLovBase.whenFound(() => {
      if (this._first) this._select(this._first, event);
      else this._leaveSearch();
    });
  }

  /** Takes the chosen row once more, which is the one that the user is at before typing. */
  _keepChosen(event: Event): void {
    const { valueItem } = this.options;
    if (valueItem?.data != null) this._select(valueItem, event);
    else this._abstractLovBase.closeDropdown();
  }

  _leaveSearch(): void {
    this._abstractLovBase.closeDropdown();
    this._showChosen();
  }

  /** Shows what is chosen in place of what the user looked for. */
  _showChosen(): void {
    this._dropTyped();
    this._field.content.giveUp();
    this._refreshLabels();
  }

  // Choosing

  override _select(item: ValueItem, event: Event): void {
    this._handleSelection(item, event);
  }

  override _clear(event: Event): void {
    this._handleSelection(null, event);
  }

  // What the user does

  _handlePress(event: MouseEvent): void {
    const { disabled, readOnly } = this.options;
    if (event.button !== 0 || disabled || readOnly) return;
    const query = this._abstractLovBase;
    const isOpen = query.isDropdownOpen();
    // In an open field the browser puts the caret where the user presses.
    if (event.target !== this._getInput() || !isOpen) {
      event.preventDefault();
      this._getInput().focus();
    }
    if (isOpen) {
      query.closeDropdown();
      return;
    }
    this._open();
    // If the press before was on selected text, the browser puts the caret there by the click of this one.
    afterMousePress(() => query.isDropdownOpen() && !this._isSearching() && this._selectText());
  }

  /** Shows all rows. */
  _open(): void {
    if (this._abstractLovBase.openDropdown()) this._selectText();
  }

  /** What the user types now looks for a row in place of the chosen one. */
  _selectText(): void {
    if (!this._fullScreenPopup) this._getInput().select();
  }

  override _handleOpen(): void {
    const input = this._getInput();
    input.setAttribute('aria-expanded', 'true');
    input.setAttribute('aria-owns', this._lovDropdown.element.id);
    this.widget().addClass('zq-listbox-dropdown-open');
  }

  override _handleClose(): void {
    const input = this._getInput();
    input.setAttribute('aria-expanded', 'false');
    input.removeAttribute('aria-owns');
    this.widget().removeClass('zq-listbox-dropdown-open');
    // The rows have taken the focus with them.
    if (document.activeElement === document.body) input.focus({ preventScroll: true });
    if (document.activeElement === input) return;
    this.widget().removeClass('zq-focus zq-focus-highlight');
    // The user may have gone from the rows to elsewhere.
    this._giveUpSearch();
  }

  _handleBlur({ relatedTarget }: FocusEvent): void {
    // The page itself may have lost the focus for a while.
    if (document.activeElement === this._getInput()) return;
    if (!this._lovDropdown.element.contains(relatedTarget as Node | null)) this._giveUpSearch();
  }

  /**
   * What the user has only looked for doesn't stay in the field, unless keys still wait for the rows. An emptied field
   * takes the choice back.
   */
  _giveUpSearch(): void {
    if (!this._isSearching() || this._abstractLovBase.isAwaited()) return;
    const { disabled, readOnly } = this.options;
    // The focus is on its way to elsewhere, and rows that close would bring it back.
    if (this._isEmptied() && !disabled && !readOnly) this._enterItem(null, new Event('change'));
    else this._showChosen();
  }

  /** Whether the user has deleted the name of the chosen row. */
  _isEmptied(): boolean {
    return this._isSearching() && this._filterText === '' && this.options.value != null;
  }

  /** An emptied field takes the choice back also when the page has to know of it while its user is still there. */
  override _enterHeld(event?: Event): void {
    if (event && this._isEmptied()) this._clear(event);
    else super._enterHeld(event);
  }

  override _handleKey(event: KeyboardEvent): void {
    if (isComposingKey(event)) return;
    this._noteEntry();
    const query = this._abstractLovBase;
    const isOpen = query.isDropdownOpen();
    switch (getPressedKey(event)) {
      case 'ArrowDown':
      case 'ArrowUp':
        event.preventDefault();
        if (isOpen) query.whenFound(() => this._lovDropdown.collection?.focus());
        else this._open();
        break;
      case 'Enter':
        event.preventDefault();
        // What is around the field must not take it for the end of its own work.
        if (isOpen) event.stopPropagation();
        if (this._lovDropdown.isInRows(event.target as Element)) this._takeCurrent(event);
        else if (isOpen && !this._isSearching() && !this._fullScreenPopup) this._keepChosen(event);
        else this._takeFound(event);
        break;
      case 'Escape':
        if (isOpen) {
          event.preventDefault();
          event.stopPropagation();
        }
        this._leaveSearch();
        break;
      case 'Tab':
        this._handleTab(event);
        break;
    }
  }

  _takeCurrent(event: Event): void {
    const key = this._lovDropdown.collection?.getCurrentKey();
    if (key == null) return;
    // A row that is still to be fetched must not leave the field empty.
    this._showChosen();
    this._fetchDataAndSelect(key, event);
  }

  /** Takes the row that the keyboard is at, and goes on behind the field. */
  _handleTab(event: KeyboardEvent): void {
    const target = event.target as Element;
    const isInRows = this._lovDropdown.isInRows(target);
    if (this._lovDropdown.collection?.element.contains(target)) this._getInput().focus();
    if (isInRows) this._takeCurrent(event);
    else this._takeFound(event);
    if (this._abstractLovBase.isAwaited()) this._lovDropdown.close();
    else this._abstractLovBase.closeDropdown();
  }
}
