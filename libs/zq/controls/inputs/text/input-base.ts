import { __registerWidget } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { AgentUtils } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import { EditableValueUtils, EditableValueWidget } from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { RegExpValidator } from 'zqs/zqvalidator-regexp';
import { LengthCounter, type LengthOptions } from './length-counter';
import { LengthLimit } from './length-limit';

type ValueOptions = EditableValueWidget['options'];
type Validators = ReturnType<EditableValueWidget['_GetImplicitValidators']>;

export type InputOptions = ValueOptions & {
  /** A regular expression for the whole text. */
  pattern?: string;
  length?: LengthOptions | null;
  translations?: ValueOptions['translations'] & { regexp?: PlainRecord };
};

type JQueryHandler = (event: JQuery.TriggeredEvent) => void;

const MIDDLE_CLASS = 'zq-text-field-middle';

/** What all fields share in which people write text. */
export class InputBaseWidget extends EditableValueWidget {
  static override options: object = {};
  declare options: InputOptions;
  /** The frame around an application's own input. Elements bring theirs. */
  declare _wrapper?: HTMLElement;
  declare _isComposing: boolean;
  declare _limit?: LengthLimit;
  declare _counter?: LengthCounter;
  declare _inputHelper?: HTMLElement;

  /** The translation key of what screen readers say about the input, for the kinds of fields that need it. */
  get _INPUT_HELPER_KEY(): string | undefined {
    return undefined;
  }

  /** Attributes that the input must have. */
  get _ATTR_CHECK(): readonly { attr: string; setMandatory?: string }[] {
    return [];
  }

  /** The options that a widget reads from the attributes of its input. */
  get _GET_INIT_OPTIONS_PROPS_FOR_WIDGET(): Parameters<
    typeof EditableValueUtils.initializeOptionsFromDom
  >[0] {
    return [
      { attribute: 'disabled', validateOption: true, coerceDomValue: true },
      { attribute: 'pattern' },
      { attribute: 'placeholder' },
      { attribute: 'readOnly', validateOption: true, coerceDomValue: true },
      { attribute: 'required', validateOption: true, coerceDomValue: true },
      { attribute: 'title' },
      { attribute: 'value' },
    ];
  }

  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    super._InitOptions(originalDefaults, constructorOptions);
    if (this._IsCustomElement()) return;
    const { _GET_INIT_OPTIONS_PROPS_FOR_WIDGET: domOptions } = this;
    EditableValueUtils.initializeOptionsFromDom(domOptions, constructorOptions, this);
  }

  override _ComponentCreate(): void {
    this._isComposing = false;
    this._limitLength();
    if (this._DoWrapElement()) this._wrapInput();
    super._ComponentCreate();
    this._processAttrCheck();
    this._focusable({ element: this.widget(), applyHighlight: true });
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    this._AppendInputHelper();
    this._lockInput('disabled', this.options.disabled);
    this._lockInput('readOnly', this.options.readOnly);
    this._processLengthCounterAttr();
    this._attachDetachEventHandlers();
  }

  // The parts of the field

  _DoWrapElement(): boolean {
    return true;
  }

  /** Whether the frame holds more than the input, so that the frame goes as a whole. */
  _DoWrapElementAndTriggers(): boolean {
    return true;
  }

  _wrapInput(): void {
    const [input] = this.element;
    const root = this._IsCustomElement() ? this._GetCustomElement() : document.createElement('div');
    if (!this._IsCustomElement()) {
      this._wrapper = root;
      input.before(root);
    }
    root.classList.add('zq-form-control', 'zq-text-field', 'zq-component');
    const container = document.createElement('div');
    container.className = 'zq-text-field-container';
    root.prepend(container);
    container.append(input);
    this._GetContentWrapper();
    input.classList.add('zq-text-field-input');
    // A text of another direction than the page's begins where its reader looks for it.
    input.dir ||= 'auto';
    // Labels refer to it.
    input.id ||= root.id ? `${root.id}|input` : ElementUtils.getUniqueId();
  }

  override widget(): JQuery<HTMLElement> {
    return this._wrapper ? $(this._wrapper) : super.widget();
  }

  /** The element right around the input. */
  _GetContentWrapper(): HTMLElement {
    const [input] = this._GetContentElement();
    if (!input.parentElement?.classList.contains(MIDDLE_CLASS)) {
      const wrapper = this._CreateMiddleWrapper();
      input.before(wrapper);
      wrapper.append(input);
    }
    return input.parentElement!;
  }

  override _GetFormControlContainer(): HTMLElement | null {
    return this.element[0].closest<HTMLElement>('.zq-text-field-container');
  }

  _AppendInputHelperParent(): HTMLElement {
    return this.widget()[0];
  }

  _AppendInputHelper(): void {
    const { _INPUT_HELPER_KEY: key } = this;
    if (!key || !this._DoWrapElement()) return;
    const helper = document.createElement('div');
    helper.className = 'zq-helper-hidden-accessible';
    helper.setAttribute('aria-hidden', 'true');
    helper.id = `${this.element[0].id}|helper`;
    helper.textContent = this.getTranslatedString(key);
    LabelledByUtils._addRemoveAriaBy(this._GetContentElement(), 'aria-describedby', helper.id, true);
    this._AppendInputHelperParent().append(helper);
    this._inputHelper = helper;
  }

  _processAttrCheck(): void {
    for (const { attr, setMandatory } of this._ATTR_CHECK) {
      if (setMandatory !== undefined) this.element.attr(attr, setMandatory);
    }
  }

  override _IsTextFieldComponent(): boolean {
    return this._DoWrapElement();
  }

  override _AriaRequiredUnsupported(): boolean {
    return false;
  }

  override _labelledByUpdated(labelledBy?: string | null): void {
    super._labelledByUpdated(labelledBy);
    EditableValueUtils._labelledByUpdatedForInputComp.call(this, labelledBy, this._GetContentElement()[0].id);
  }

  // What the user does

  _attachDetachEventHandlers(): void {
    const handlers: Record<string, JQueryHandler> = {
      blur: this._onBlurHandler,
      change: this._onChangeHandler,
      drop: this._onDropHandler,
      keydown: this._onKeyDownHandler,
      compositionstart: this._onCompositionStartHandler,
      compositionend: this._onCompositionEndHandler,
      input: this._onInputHandler,
    };
    const input = this._GetContentElement();
    // A field that is locked meanwhile doesn't hear the end of a composition.
    this._isComposing = false;
    this._off(input, Object.keys(handlers).join(' '));
    if (!this.options.disabled && !this.options.readOnly) this._on(input, handlers);
  }

  _onBlurHandler(event: JQuery.TriggeredEvent): void {
    this._SetValue(this._GetEntry(), event);
  }

  /** The page hears of it next, and reads the value. Password managers also fill in fields that nobody is in. */
  _onChangeHandler(event: JQuery.TriggeredEvent): void {
    this._SetValue(this._GetEntry(), event);
  }

  /** What is dropped is typed: it counts once the field is left. */
  _onDropHandler(_event: JQuery.TriggeredEvent): void {
    this._GetContentElement().trigger('focus');
  }

  _onKeyDownHandler(event: JQuery.TriggeredEvent): void {
    if (getPressedKey(event.originalEvent as KeyboardEvent) !== 'Enter') return;
    // Phones send it while a word is open. Where the page then empties the field, no event tells of the word's end.
    if (this._isComposing) this._onCompositionEndHandler(event);
    this._SetValue(this._GetEntry(), event);
  }

  _onCompositionStartHandler(_event: JQuery.TriggeredEvent): void {
    this._isComposing = true;
  }

  /** Some web views raise the last input event before this one, some after it. */
  _onCompositionEndHandler(event: JQuery.TriggeredEvent): void {
    this._isComposing = false;
    this._SetRawValue(this._GetDisplayValue(), event);
    if (this._hasMaxLength()) this._onInputHandler(event);
  }

  _onInputHandler(event: JQuery.TriggeredEvent): void {
    const edit = event.originalEvent as InputEvent | undefined;
    this._writtenGroups.follow(this.element[0] as HTMLInputElement, edit);
    if (this._limit?.isEditing) return;
    if (this._isComposing) {
      // Keyboards of Android compose every word, so waiting for its end would leave the page behind what is typed.
      if (AgentUtils.getAgentInfo().os === AgentUtils.OS.ANDROID) {
        this._SetRawValue(this._GetDisplayValue(), event);
        this._counter?.update(this._getText());
      }
      return;
    }
    this._limit?.enforce(event.originalEvent as Event | undefined);
    this._SetRawValue(this._GetDisplayValue(), event);
    this._counter?.update(this._getText());
  }

  /** What people are composing is only heard of at its end. */
  override _settleSilentEntry(): void {
    if (!this._isComposing) super._settleSilentEntry();
  }

  // The length of the text

  _hasMaxLength(): boolean {
    return Boolean(this.options.length?.max);
  }

  _getText(): string {
    return String(this._GetContentElement().val() ?? '');
  }

  _limitLength(): void {
    this._limit?.release();
    const max = this.options.length?.max;
    this._limit = max ? new LengthLimit(this.element[0] as HTMLInputElement, max) : undefined;
  }

  /** Takes note of a text that nobody has typed. */
  _acceptText(): void {
    this._writtenGroups.accept(this._getText());
    this._limit?.accept();
    this._counter?.update(this._getText());
  }

  _processLengthCounterAttr(): void {
    this._counter?.remove();
    this._counter = this._limit && new LengthCounter(this, this._limit.filter);
    this._counter?.update(this._getText());
  }

  _AfterSetOptionLength(): void {
    this._limitLength();
    this._processLengthCounterAttr();
  }

  // What is set from outside

  override _SetDisplayValue(displayValue: unknown): void {
    super._SetDisplayValue(displayValue);
    this._acceptText();
    EditableValueUtils._createOrUpdateReadonlyDiv.call(this, this._GetContentElement()[0], false);
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    const [option] = change;
    if (option === 'disabled' || option === 'readOnly') {
      this._lockInput(option, this.options[option]);
      this._attachDetachEventHandlers();
    }
    super._AfterSetOption(...change);
    if (option === 'length') this._AfterSetOptionLength();
    if (option === 'pattern') this._AfterSetOptionValidators(option);
  }

  _lockInput(option: 'disabled' | 'readOnly', value: unknown): void {
    const input = this._GetContentElement();
    input.prop(option, Boolean(value));
    if (option === 'readOnly' && value) {
      const isOfElement = this._DoWrapElement() && this._IsCustomElement();
      EditableValueUtils._createOrUpdateReadonlyDiv.call(this, input[0], isOfElement);
    }
  }

  /** The input goes by the name of its field, such as "zq-inputtext-input". */
  override getNodeBySubId(locator?: Parameters<EditableValueWidget['getNodeBySubId']>[0]): Element | null {
    const isInput = locator?.subId === `zq-${this.widgetName.slice(2).toLowerCase()}-input`;
    return super.getNodeBySubId(locator) ?? (isInput ? this.element[0] : null);
  }

  override _GetImplicitValidators(): Validators {
    return { regexp: this._getImplicitRegExpValidator(), ...super._GetImplicitValidators() };
  }

  _getImplicitRegExpValidator(): RegExpValidator | null {
    const { pattern, translations } = this.options;
    if (!pattern) return null;
    const isSecret = this._IsConfidential();
    return new RegExpValidator({ pattern, label: this._getLabelText(), isSecret, ...translations?.regexp });
  }

  override _destroy(): void {
    super._destroy();
    this._inputHelper?.remove();
    this._limit?.release();
    this._counter?.remove();
    if (this._wrapper) DomUtils.unwrap(this.element, $(this._wrapper));
    this._wrapper = undefined;
  }
}

__registerWidget('zq.inputBase', EditableValueWidget, InputBaseWidget, true);
