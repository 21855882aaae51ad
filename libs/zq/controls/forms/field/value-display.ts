import { ZqObject } from 'zqs/zqcore-base';
import { Translations } from 'zqs/zqtranslation';
import { DelayedIndicator } from './delayed-indicator';
import { LabelledWidget } from './value-labels';

/** How a field shows its value and its state. The kinds of fields override what their elements need otherwise. */
export class DisplayedWidget extends LabelledWidget {
  /** The classes of the root that mirror options. */
  static readonly _OPTION_TO_CSS_MAPPING: Record<string, string> = {
    disabled: 'zq-disabled',
    readOnly: 'zq-read-only',
    required: 'zq-required',
  };

  declare _loadingIndicator: DelayedIndicator;
  declare _saveAriaLabel: string | null;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._loadingIndicator = new DelayedIndicator({
      show: () => this._SetLoading(),
      hide: () => this._ClearLoading(),
    });
    this._SetDisabledDom(this.element);
  }

  override __takesFocus(part: HTMLElement): boolean {
    return this._GetContentElement()
      .toArray()
      .some((content) => content.contains(part));
  }

  override GetFocusElement(): HTMLElement {
    return (this.options.readOnly && this._GetReadonlyFocusElement()) || super.GetFocusElement();
  }

  _GetElementValue(): unknown {
    return this.element.val();
  }

  /** What the field shows, as its user would write it. */
  _GetDisplayValue(): unknown {
    return this._GetElementValue();
  }

  /** What the field would be given by its user now. It differs where the text doesn't say all of the value. */
  _GetEntry(): unknown {
    return this._GetDisplayValue();
  }

  _SetDisplayValue(displayValue: unknown): void {
    this.element.val((displayValue ?? '') as string);
  }

  _SetRawValue(value: unknown, event?: unknown): void {
    this.widget().toggleClass('zq-has-text', !this._IsValueEmpty(value));
    if (this._CompareOptionValues('rawValue', this.options.rawValue, value)) return;
    const _context = { originalEvent: event as Event, writeback: true, internalSet: true, readOnly: true };
    this.option('rawValue', value, { _context });
  }

  /** A text of blanks says nothing. */
  _IsValueEmpty(value: unknown): boolean {
    if (typeof value === 'string') return value.trim() === '';
    if (Array.isArray(value)) return value.length === 0 || (value.length === 1 && value[0] == null);
    return value == null || Number.isNaN(value);
  }

  override _CompareOptionValues(option: string, value1: unknown, value2: unknown): boolean {
    return option === 'value' || option === 'rawValue'
      ? ZqObject.compareValues(value1, value2)
      : super._CompareOptionValues(option, value1, value2);
  }

  /** Puts the classes of an option on the root. */
  _refreshTheming(option: string, value: unknown): void {
    const className = DisplayedWidget._OPTION_TO_CSS_MAPPING[option];
    if (className) this.widget().toggleClass(className, Boolean(value));
  }

  /** Tells everyone, also those who don't see it, that a value is required. */
  _refreshRequired(required: unknown): void {
    this._refreshTheming('required', required);
    if (this._AriaRequiredUnsupported()) return;
    this._GetContentElement().attr('aria-required', required ? 'true' : null);
  }

  _SetDisabledDom(element: JQuery): void {
    element.prop('disabled', Boolean(this.options.disabled));
  }

  /** Whether "aria-required" would mean nothing on the element that takes the focus. */
  _AriaRequiredUnsupported(): boolean {
    return true;
  }

  /** Whether the field has a text input, which can hold its own label. */
  _IsTextFieldComponent(): boolean {
    return false;
  }

  /** The frame of a text field, where there is one. */
  _GetFormControlContainer(): HTMLElement | null {
    return null;
  }

  /** For what goes in the middle of a text field, between its icons. */
  _CreateMiddleWrapper(): HTMLElement {
    const wrapper = document.createElement('div');
    wrapper.className = 'zq-text-field-middle';
    return wrapper;
  }

  /** Whether the text is a secret, which must not be shown or logged. */
  _IsConfidential(): boolean {
    return this._GetContentElement().is('[type="password"]');
  }

  /** Whether a read-only field shows its text in a box of its own, in place of the input. */
  _UseReadonlyDiv(): boolean {
    return this._IsTextFieldComponent() && !this._IsConfidential();
  }

  _getReadonlyDiv(): HTMLElement | null {
    return this.widget()[0].querySelector<HTMLElement>('.zq-text-field-readonly');
  }

  /** The element that takes the focus in place of the input while the field is read-only. */
  _GetReadonlyFocusElement(): HTMLElement | null {
    return this._getReadonlyDiv();
  }

  /** An empty placeholder is one, too: some fields behave otherwise without any. */
  _HasPlaceholderSet(): boolean {
    return this.options.placeholder != null;
  }

  _SetPlaceholder(placeholder: string | null | undefined): void {
    this._GetContentElement().attr('placeholder', placeholder ?? null);
  }

  _ClearPlaceholder(): void {
    this._SetPlaceholder(null);
  }

  _SetLoading(): void {
    this.widget().addClass('zq-loading');
    const focusElement = this.GetFocusElement();
    this._saveAriaLabel = focusElement.getAttribute('aria-label');
    focusElement.setAttribute('aria-label', Translations.getTranslatedString('zq-zqEditableValue.loading'));
  }

  _ClearLoading(): void {
    this.widget().removeClass('zq-loading');
    const focusElement = this.GetFocusElement();
    if (this._saveAriaLabel === null) focusElement.removeAttribute('aria-label');
    else focusElement.setAttribute('aria-label', this._saveAriaLabel);
  }
}
