import type { SubIdLocator } from 'zqs/zqcomponentcore';
import type { ConverterInstance } from 'zqs/zqconverter';
import { ZqObject } from 'zqs/zqcore-base';
import type { InputBaseWidget } from '../../text/input-base';
import type { Clock } from '../clock';
import { clockToNative, hasNativePicker, NativePicker, type NativePickerOptions } from './native-picker';
import { PickedFieldWidget } from './picked-field';
import { PickerPopup } from './picker-popup';
import type { PickerView } from './picker-view';

/** Options that change what the picker shows. */
const SHOWN = [
  'value',
  'min',
  'max',
  'disabled',
  'readOnly',
  'translations',
  'datePicker',
  'timePicker',
  'dayFormatter',
  'dayMetaData',
  'monthWide',
];

/** How the picker of a kind of field looks to others. */
export interface PickerDescription {
  /** The class of the icon that opens it, and the translation key of what that does. */
  icon: string;
  label: string;
  /** The class of its root. */
  root: string;
  /** The parts, in the field or in the picker, that go by the name of their class. */
  parts: readonly string[];
}

/** The attribute by which automation finds the field of an open picker. */
function getParentMark({ root }: PickerPopup): string {
  return `data-zq-popup-${root.id}-parent`;
}

/**
 * Has a picker, and makes it when it is first wanted: in a popup beside the field, in the page on an element that is no
 * input, or the phone's own.
 */
export abstract class PickerHolderWidget extends PickedFieldWidget {
  declare _isInline: boolean;
  declare _nativePicker: NativePicker;
  declare _popup?: PickerPopup;
  declare _view?: PickerView;
  /** The press that has found something in the field that can't be read. */
  declare _unreadPress?: unknown;

  abstract get _PICKER(): PickerDescription;
  abstract _createView(): PickerView;
  /** Whether the focus goes into the picker also where the field stays in sight. */
  abstract _isFocusForPicker(): boolean;
  /** Decides where the focus goes when the picker has closed. */
  abstract _prepareReturn(): void;
  abstract _returnFocus(): void;
  /** What the phone's picker needs to know besides where it begins. */
  abstract _getNativeOptions(clock: Clock, converter: ConverterInstance): Omit<NativePickerOptions, 'date'>;
  /** Puts what the phone's picker has given into the clock of the value. */
  abstract _takeNative(clock: Clock, picked: Clock): Clock;

  override _ComponentCreate(): void {
    this._nativePicker = new NativePicker();
    this._isInline = !this.element.is('input');
    super._ComponentCreate();
  }

  override _DoWrapElement(): boolean {
    return !this._isInline;
  }

  /** Nobody writes in a picker that stands in the page. */
  override _getConverterHint(): string[] {
    return this._isInline ? [] : super._getConverterHint();
  }

  /** The picker of a field that is only moved stays open. */
  override _VerifyConnectedForSetup(): boolean {
    return this._isPickerOpen() && this.element[0].isConnected;
  }

  override _SetupResources(): void {
    super._SetupResources();
    this._renewPicker();
  }

  /** The page may be left while the picker is open. */
  override _ReleaseResources(): void {
    this._dropPicker();
    super._ReleaseResources();
  }

  // Opening and closing

  _canPick(): boolean {
    const { disabled, readOnly } = this.options;
    return !disabled && !readOnly;
  }

  _isPickerOpen(): boolean {
    return this._nativePicker.isShowing || Boolean(this._popup?.isOpen);
  }

  /** Opens the picker of a field that can be edited. */
  show(): void {
    if (this._isInline || !this._canPick() || !this._findConverter() || this._isPickerOpen()) return;
    if (this.options.renderMode === 'native' && hasNativePicker()) this._showNativePicker();
    else this._showPopup();
  }

  _hide(): void {
    this._popup?.close();
  }

  _getPopup(): PickerPopup {
    if (!this._popup) {
      this._view = this._createView();
      this._popup = new PickerPopup(this._view, {
        className: this._PICKER.root,
        attributes: this.options.pickerAttributes,
        handlePress: (event) => this.enterTyped(event),
        handleClose: () => this.element.attr('aria-expanded', 'false').removeAttr('aria-controls'),
      });
      this.element.attr(getParentMark(this._popup), '');
    }
    return this._popup;
  }

  _showPopup(): void {
    const popup = this._getPopup();
    this._view!.open();
    this._prepareReturn();
    this.element.attr({ 'aria-expanded': 'true', 'aria-controls': popup.root.id });
    popup.open({
      frame: this._GetFormControlContainer()!,
      name: this._getName() ?? this.getTranslatedString(this._PICKER.label),
      takesFocus: this._isFocusForPicker(),
    });
  }

  /** How the field is called, by those who don't see its label too. */
  _getName(): string | null {
    return this._getLabelText() ?? this.options.labelHint ?? this.element.attr('aria-label') ?? null;
  }

  _showNativePicker(): void {
    // What has been typed counts, and the keyboard goes.
    this.element[0].blur();
    this._prepareReturn();
    const converter = this._findConverter()!;
    const clock = this._getClock(converter);
    const options = { date: clockToNative(clock), ...this._getNativeOptions(clock, converter) };
    this._nativePicker.show(options, (picked) => {
      if (picked && this._canPick()) {
        this._enterClock(this._takeNative(this._getClock(converter), picked), null);
      }
      this._returnFocus();
    });
  }

  /** Makes what was typed the value, and lets the picker go on from there. */
  enterTyped(event: unknown): void {
    if (this._isInline || !this._canPick()) return;
    const entry = this._GetEntry();
    const isNew = !this._field.content.isSame(entry);
    this._unreadPress = isNew && !this._isReadable(entry) ? event : undefined;
    this._SetValue(entry, event);
    if (isNew) this._view?.follow();
  }

  /** Who finishes with a text that can't be read hears why, and keeps it. */
  override _enterClock(clock: Clock, event: Event | null): void {
    if (!event || event !== this._unreadPress) super._enterClock(clock, event);
  }

  // What changes meanwhile

  _updatePicker(): void {
    if (this._isInline || this._popup?.isOpen) this._view?.update();
  }

  /** Another language or converter needs another picker. Only the one in the page is needed at once. */
  _renewPicker(): void {
    this._dropPicker();
    if (!this._isInline) return;
    this._view = this._createView();
    this._view.open();
    // Messages that come and go below it leave it under the pointer.
    this.element.prepend(this._view.element);
  }

  _dropPicker(): void {
    this._nativePicker.abandon();
    if (this._popup) this.element.removeAttr(getParentMark(this._popup));
    this._popup?.destroy();
    this._view?.destroy();
    this._view?.element.remove();
    this._popup = undefined;
    this._view = undefined;
  }

  override _AfterCreateConverterCached(): void {
    super._AfterCreateConverterCached();
    this._updatePicker();
  }

  override _ResetConverter(): void {
    super._ResetConverter();
    this._updatePicker();
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._renewPicker();
  }

  /** Whether somebody may be picking while a page that renders only makes the same option again. */
  _isMadeAgain(previousValue: unknown, value: unknown): boolean {
    return (this._isInline || this._isPickerOpen()) && ZqObject.compareValues(previousValue, value);
  }

  override _AfterSetOption(...change: Parameters<InputBaseWidget['_AfterSetOption']>): void {
    const [option, previousValue] = change;
    const isBuilding = option === 'converter' || option === 'pickerAttributes';
    if (isBuilding && !this._isMadeAgain(previousValue, this.options[option])) this._renewPicker();
    super._AfterSetOption(...change);
    if (!this._canPick()) this._hide();
    if (SHOWN.includes(option)) this._updatePicker();
  }

  // Parts by their names

  _findParts(className: string): Element[] {
    const roots = [this.widget()[0], this._popup?.root];
    return roots.flatMap((root) => [...(root?.querySelectorAll(`.${className}`) ?? [])]);
  }

  get _INPUT_SUB_ID(): string {
    return `zq-inputdatetime-${this._KIND === 'time' ? 'time' : 'date'}-input`;
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    const { subId = '' } = locator ?? {};
    if (subId === this._INPUT_SUB_ID && !this._isInline) return this.element[0];
    if (!this._PICKER.parts.includes(subId)) return super.getNodeBySubId(locator);
    const [part] = this._findParts(subId);
    if (part || this._popup || this._isInline || !this._findConverter()) return part ?? null;
    // The picker is made for whoever looks for its parts.
    this._getPopup();
    this._view?.open();
    return this._findParts(subId)[0] ?? null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    if (node === this.element[0] && !this._isInline) return { subId: this._INPUT_SUB_ID };
    const subId = this._PICKER.parts.find((className) => {
      const [part, ...others] = this._findParts(className);
      return part === node && others.length === 0;
    });
    return subId ? { subId } : super.getSubIdByNode(node);
  }
}
