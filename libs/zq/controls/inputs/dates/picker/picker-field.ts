import { __registerWidget, createDynamicPropertyGetter, setDefaultOptions } from 'zqs/zqcomponentcore';
import { Config } from 'zqs/zqconfig';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import { getPressedKey } from 'zqs/zqpressedkey';
import { type Gesture, TouchGestures } from 'zqs/zqtouchgestures';
import { Translations } from 'zqs/zqtranslation';
import { addFieldPart, makeFieldButton } from '../../text/field-part';
import { InputBaseWidget } from '../../text/input-base';
import { PickerHolderWidget } from './picker-holder';
import type { ShowOn } from './picker-options';
import { getPickerTheme } from './picker-theme';

/** Where Enter ends the edit, which the field itself knows nothing of. */
const EDITED = '.zq-datagrid-cell-edit, .zq-table-edited-row, .zq-table-add-row';

function getKey({ originalEvent }: JQuery.TriggeredEvent): string {
  return getPressedKey(originalEvent as KeyboardEvent);
}

function makeButton(className: string, icon: string, click: (event: Event) => void): HTMLElement {
  const button = makeFieldButton(className, `zq-component-icon ${icon}`, '');
  button.tabIndex = -1;
  // The field keeps the focus, and what is being typed there.
  button.addEventListener('mousedown', (event) => event.preventDefault());
  button.addEventListener('click', click);
  return button;
}

/** Opens and closes the picker of a field by whatever its user does in the input and on the icon beside it. */
export abstract class PickerFieldWidget extends PickerHolderWidget {
  declare _triggerNode?: HTMLElement;
  declare _clearButton?: HTMLElement;
  declare _gestures?: TouchGestures;
  /** Whether the input gets back the focus that it had before, which opens nothing. */
  declare _isFocusReturning: boolean;

  abstract _getShowOn(): ShowOn;

  override _ComponentCreate(): void {
    this._isFocusReturning = false;
    super._ComponentCreate();
    if (this._isInline) {
      // Only what has a role can have a name.
      this.element.attr('role', this.element.attr('role') ?? 'group');
      return;
    }
    this.element.attr({
      type: 'text',
      // What was typed before would cover the picker.
      autocomplete: this.element.attr('autocomplete') ?? 'off',
      role: 'combobox',
      'aria-haspopup': 'dialog',
      'aria-expanded': 'false',
    });
    this._followKeyboardEdit();
    this._createTrigger();
    this._on(this.element, {
      focus: this._onElementFocus,
      click: this._onElementClick,
      keyup: this._onKeyUp,
      beforeinput: this._onBeforeInput,
    });
  }

  _createTrigger(): void {
    const trigger = makeButton('zq-inputdatetime-trigger', this._PICKER.icon, (event) =>
      this._togglePicker(event),
    );
    this._triggerNode = trigger;
    this._labelButtons();
    const frame = this._GetFormControlContainer()!;
    addFieldPart(frame, 'end', trigger);
    if (!DomUtils.isTouchSupported()) return;
    this._gestures = new TouchGestures(frame, { tap: true, scrolls: true });
    this._gestures.on('tap', (gesture) => this._onTap(gesture));
  }

  _labelButtons(): void {
    const label = this.getTranslatedString(this._PICKER.label);
    this._triggerNode?.setAttribute('aria-label', label);
    this._triggerNode?.setAttribute('title', label);
    const clearLabel = Translations.getTranslatedString('zq-zqInputText.accessibleClearIcon');
    this._clearButton?.setAttribute('aria-label', clearLabel);
  }

  /** Whether there is a text that its user may do without, but has no keyboard to delete it. */
  _needsClearButton(): boolean {
    const isWithoutKeyboard =
      this.options.keyboardEdit === 'disabled' ||
      (DomUtils.isTouchSupported() && this._getShowOn() !== 'image');
    return isWithoutKeyboard && this._canPick() && !this._IsRequired() && this._getText() !== '';
  }

  _updateClearButton(): void {
    const isNeeded = this._needsClearButton();
    if (!this._triggerNode || isNeeded === Boolean(this._clearButton)) return;
    this._clearButton?.remove();
    this._clearButton = undefined;
    if (!isNeeded) return;
    this._clearButton = makeButton('zq-inputdatetime-clear', 'zq-inputdatetime-clear-icon', (event) =>
      this._enterNothing(event),
    );
    this._labelButtons();
    this._triggerNode.before(this._clearButton);
  }

  /** Opens or closes the picker, and gives the field the focus, unless the picker has taken it. */
  _togglePicker(event: Event): void {
    if (this._isPickerOpen()) {
      this._hide();
      return;
    }
    this._openWithEntry(event);
    if (this._popup?.isOpen && !FocusUtils.containsFocus(this._popup.root)) this._returnFocus();
  }

  // The focus

  override _isFocusForPicker(): boolean {
    return this._getShowOn() === 'image';
  }

  /** After a touch the frame takes the focus: in the input it would bring up the keyboard. */
  override _prepareReturn(): void {
    const frame = this._GetFormControlContainer()!;
    const isTouched = Config.getDeviceRenderMode() === 'phone' || DomUtils.recentTouchEnd();
    const attributes = { tabindex: -1, role: 'group', 'aria-label': this._getName() };
    for (const [name, value] of Object.entries(attributes)) $(frame).attr(name, isTouched ? value : null);
  }

  /** Who picks by finger is in the frame or in the picker all the while, and leaves the field from there. */
  override __takesFocus(part: HTMLElement): boolean {
    if (super.__takesFocus(part)) return true;
    const frame = this._GetFormControlContainer();
    const isTouched = frame?.hasAttribute('tabindex') ?? false;
    return isTouched && (part === frame || Boolean(this._popup?.root.contains(part)));
  }

  override _returnFocus(): void {
    const frame = this._GetFormControlContainer()!;
    this._isFocusReturning = true;
    if (frame.hasAttribute('tabindex')) frame.focus();
    else this.element[0].focus();
    this._isFocusReturning = false;
  }

  _onElementFocus(): void {
    const isReturning = this._isFocusReturning;
    this._isFocusReturning = false;
    if (isReturning) return;
    const showOn = this._getShowOn();
    if (showOn === 'focus') this.show();
    else if (showOn === 'image') this._hide();
  }

  /** A page that refuses the entry gives the focus back at once. */
  override _onChangeHandler(event: JQuery.TriggeredEvent): void {
    this._isFocusReturning = true;
    super._onChangeHandler(event);
    this._isFocusReturning = false;
  }

  /**
   * The input keeps the focus while the user is in another window, and hears of it again afterwards. A list that has
   * moved the field gives it back at once.
   */
  override _onBlurHandler(event: JQuery.TriggeredEvent): void {
    const isKept = document.activeElement === this.element[0];
    this._isFocusReturning = true;
    super._onBlurHandler(event);
    if (!isKept) queueMicrotask(() => (this._isFocusReturning = false));
  }

  // Pointers

  _onElementClick(): void {
    if (this._getShowOn() !== 'image') this.show();
  }

  /** A finished tap is no scrolling. Without the events that follow one, no keyboard comes up. */
  _onTap(gesture: Gesture): void {
    const { target } = gesture.srcEvent;
    const isOnField = target === this.element[0] || this._triggerNode?.contains(target as Node);
    if (!isOnField || !this._canPick() || this._getShowOn() === 'image') return;
    gesture.preventDefault();
    this._togglePicker(gesture.srcEvent);
  }

  // Keys

  _followKeyboardEdit(): void {
    if (this.options.keyboardEdit === 'disabled') this.element.attr('inputmode', 'none');
    else if (this.element.attr('inputmode') === 'none') this.element.removeAttr('inputmode');
  }

  /** What can only be picked is deleted as a whole. */
  _onBeforeInput(event: JQuery.TriggeredEvent): void {
    if (this.options.keyboardEdit !== 'disabled') return;
    event.preventDefault();
    const { inputType } = event.originalEvent as InputEvent;
    if (inputType.startsWith('delete') && this._clearButton) this._enterNothing(event);
  }

  /** Who comes by Tab lets go of the key here. */
  _onKeyUp(event: JQuery.TriggeredEvent): void {
    if (getKey(event) === 'Tab' && this._getShowOn() === 'userFocus') this.show();
  }

  override _onKeyDownHandler(event: JQuery.TriggeredEvent): void {
    super._onKeyDownHandler(event);
    if (!this._handlePickerKey(getKey(event), event)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** Whether the key has done its work here. While no picker is open, most keys are for those around the field. */
  _handlePickerKey(key: string, event: JQuery.TriggeredEvent): boolean {
    const isArrow = key === 'ArrowUp' || key === 'ArrowDown';
    if (!this._isPickerOpen()) {
      if (isArrow) this._openByKey(event);
      return isArrow;
    }
    if (isArrow) {
      // What was typed shows there before the focus comes.
      this.enterTyped(event);
      this._popup?.enter();
    } else if (key === 'Tab' || key === 'Escape' || key === 'Enter') this._hide();
    // Who is done with the picker doesn't send a form yet, but goes on from a cell.
    return isArrow || key === 'Escape' || (key === 'Enter' && !this.element[0].closest(EDITED));
  }

  _openByKey(event: JQuery.TriggeredEvent): void {
    this._openWithEntry(event);
  }

  /** What was typed is what the picker begins with. */
  _openWithEntry(event: unknown): void {
    if (this._canPick()) this._SetValue(this._GetEntry(), event);
    this.show();
  }

  override _attachDetachEventHandlers(): void {
    // Inside a calendar that stands in the page, each key and each press has its own meaning.
    if (!this._isInline) super._attachDetachEventHandlers();
  }

  // What is set from outside

  override _SetDisplayValue(displayValue: unknown): void {
    super._SetDisplayValue(displayValue);
    this._updateClearButton();
  }

  /** Who gets from the text of a read-only field into its input has not asked for the picker. */
  override _keepFocus(): void {
    this._isFocusReturning = true;
    super._keepFocus();
    this._isFocusReturning = false;
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._labelButtons();
  }

  override _AfterSetOption(...change: Parameters<InputBaseWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (option === 'keyboardEdit') this._followKeyboardEdit();
    if (option === 'translations') this._labelButtons();
    this._updateClearButton();
  }

  override _destroy(): void {
    this._gestures?.destroy();
    super._destroy();
  }
}

__registerWidget('zq.pickerField', InputBaseWidget, PickerFieldWidget, true);
setDefaultOptions({
  pickerField: {
    keyboardEdit: createDynamicPropertyGetter(() => getPickerTheme().keyboardEdit ?? 'enabled'),
    renderMode: createDynamicPropertyGetter(() => getPickerTheme().renderMode ?? 'torvik'),
  },
});
