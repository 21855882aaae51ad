import { __registerWidget, BaseComponent, Components, type CustomElementBridge } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { type BindingProviderMarks, CustomElementUtils, IN_TREE } from 'zqs/zqcustomelement-utils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { services } from 'zqs/zqservices';
import { renderAtOnce } from 'zqs/zqvdom-elements';
import { _getCustomZqLabelElements, addDescriptionsOf, releaseLabels } from '../labels/field-labels';
import { isPromise } from '../value/maybe-promise';
import { addBusyState } from './busy-state';
import { hasLostEntry, keepsEntry, noteEntry, noteRecordChoice, noteValueChange } from './field-use';
import { FormOptions } from './form-options';
import { keepAsDefault, resetField } from './form-reset';
import { EntryWidget } from './value-entry';
import {
  type EditableValueOptions,
  type SetValueOptions,
  toRecheckOptions,
  VALIDATION_CONTEXT,
  type ValueFlags,
} from './value-options';

export const refreshMethodOptions = toRecheckOptions(VALIDATION_CONTEXT.REFRESH_METHOD);
export const converterOptionOptions = toRecheckOptions(VALIDATION_CONTEXT.CONVERTER_OPTION_CHANGE);
export const readOnlyOptionOptions = toRecheckOptions(VALIDATION_CONTEXT.READONLY_OPTION_CHANGE);
const ruleOptionOptions = toRecheckOptions(VALIDATION_CONTEXT.RULE_OPTION_CHANGE);

/** The browser would check these by itself, and show bubbles of its own. */
const NATIVE_RULES = ['required', 'title', 'pattern'];

/** Options that decide what messaging shows, and where. */
const SHOWN_BY_MESSAGING = new Set([
  'disabled',
  'displayOptions',
  'helpHints',
  'labelEdge',
  'labelHint',
  'readOnly',
  'required',
  'userAssistanceDensity',
]);

/**
 * The widget that every field builds on. Each class that it extends knows one thing: labels, display, messages,
 * validators, entries. This one runs the life of the field and takes in what is set from outside.
 */
export class EditableValueWidget extends EntryWidget {
  declare _isDestroyed: boolean;
  /** What had the focus when the field last became read-only or ceased to be. */
  declare _leftElement?: HTMLElement;
  declare _formOptions: FormOptions;
  /** Whether the page has just given messages. They are for the value that it gives with them. */
  declare _areMessagesGiven?: boolean;

  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    super._InitOptions(originalDefaults, constructorOptions);
    this._formOptions = new FormOptions(constructorOptions, (name, value) => {
      if (value === this.options[name]) return;
      this._setOption(name, value ?? this._getOptionDefault(name), { _context: { internalSet: true } });
    });
  }

  override _SetupResources(): void {
    super._SetupResources();
    if (!this._IsCustomElement()) return;
    const root = this._getRootElement();
    this._formOptions.start(root);
    // The page has only one listener, since all fields add the same.
    root.getRootNode().addEventListener('reset', followReset);
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._formOptions.stop();
  }

  override _ComponentCreate(): void {
    this._isDestroyed = false;
    super._ComponentCreate();
    const [element] = this.element;
    if (!this._IsCustomElement() && element.matches('input, textarea')) {
      for (const name of NATIVE_RULES) element.removeAttribute(name);
    }
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    const { disabled, readOnly } = this.options;
    this._refreshTheming('disabled', disabled);
    this._refreshTheming('readOnly', readOnly);
    this._refreshRequired(this._IsRequired());
    this.options.describedBy = addDescriptionsOf(this._getRootElement(), this.options.describedBy);
    LabelledByUtils._describedByUpdated.call(this, null, this.options.describedBy);
    this._field.content.settle();
    this._field.messages.showCustom();
    // Groups of fields count only those that know whether they are valid.
    this._field.checkPresence();
    this._whenConverterReady(() => this._AfterCreateConverterCached());
  }

  /** The end of creation: hints and texts need the converter. */
  _AfterCreateConverterCached(): void {
    this._ResetAllValidators();
    if (this._HasPlaceholderSet()) {
      this._SetPlaceholder(this.options.placeholder);
      this._customPlaceholderSet = true;
    }
    this._initComponentMessaging();
    this._field.content.yieldToUser(() => this._Refresh('value', this.options.value));
    // Browsers bring back what differs from that, and so only what people have changed.
    if (this._isSentByBrowser()) keepAsDefault(this.element.filter('input, textarea'));
  }

  /** What the field's converter is for, in the words of the page's log; "" where that says nothing. */
  _GetConverterKind(): string {
    return '';
  }

  /** Waits for a converter that is still loading, and says so when that takes long. */
  _whenConverterReady(next: () => void): void {
    const converter = this._GetConverter();
    if (!isPromise(converter)) {
      next();
      return;
    }
    const subject = ['async', this._GetConverterKind(), 'converter loading'].filter(Boolean).join(' ');
    const endBusyState = addBusyState(this._getRootElement(), subject);
    const endLoading = this._loadingIndicator.start();
    converter
      .then(() => {
        endLoading();
        if (!this._isDestroyed) next();
      })
      .finally(endBusyState);
  }

  /** Shows the value again in place of what was entered, and takes all messages away. */
  reset(): void {
    this._field.messages.clear();
    this._field.checkPresence(VALIDATION_CONTEXT.RESET_METHOD);
    this._Refresh('value', this.options.value, true);
  }

  /** Takes in another locale, and changes around the field that no option tells of. */
  override refresh(): void {
    super.refresh();
    this._ResetComponentState();
    this._initComponentMessaging();
    this._Refresh('disabled', this.options.disabled);
    const isEntryRead = this._field.recheck(refreshMethodOptions);
    if (!isEntryRead) this._Refresh('value', this.options.value, true);
    // One that has to load is asked for anew.
    if (isPromise(this._GetConverter())) this._whenConverterReady(() => this._ResetConverter());
  }

  _ResetComponentState(): void {
    this._renewLabels();
    this._implicitReqValidator = null;
    this._converterSource.reset();
    this._ResetAllValidators();
  }

  /** Brings what shows of an option up to date. */
  _Refresh(name: string, value: unknown, forceDisplayValueRefresh = false): void {
    if (name === 'disabled') this._refreshTheming(name, value);
    else if (name === 'help' && !this._IsCustomElement()) this._refreshLabelHelp();
    else if (name === 'value' || name === 'converter') {
      this._refreshDisplayValue(this.options.value, forceDisplayValueRefresh);
    }
  }

  override _setOption(name: string, value: unknown, flags: ValueFlags = {}): this {
    const previousValue = this.option(name as keyof EditableValueOptions);
    // Asked before the element that has it may be gone.
    const { activeElement } = document;
    const isLeft = name === 'readOnly' && this._getRootElement().contains(activeElement);
    if (isLeft) this.__isSwappingFocus = true;
    if (name === 'value') this._dropMessagesOfValue(flags);
    const isDescription = name === 'describedBy';
    // What labels and messages add stays when the page names other texts.
    const newValue = isDescription ? addDescriptionsOf(this._getRootElement(), value as string) : value;
    super._setOption(name, newValue, flags);
    this._AfterSetOption(name, previousValue, flags);
    this._formOptions.noteSet(name, value);
    if (isLeft) {
      this._keepFocus();
      this._leftElement = activeElement as HTMLElement;
      this.__isSwappingFocus = false;
    }
    return this;
  }

  /** Other elements take the focus while the field is read-only. Who was there stays there, and comes back. */
  _keepFocus(): void {
    const { activeElement } = document;
    if (activeElement && FocusUtils.isFocusable(activeElement)) return;
    const left = this._leftElement;
    const target = left && FocusUtils.isFocusable(left) ? left : this.GetFocusElement();
    target.focus();
  }

  override _optionChanged(...change: Parameters<EntryWidget['_optionChanged']>): void {
    const [option, , , { _context }] = change;
    const isByPeople = Boolean(_context?.originalEvent);
    if (isByPeople) this._noteEntry();
    if (option === 'value') noteValueChange(this.element[0], isByPeople);
    super._optionChanged(...change);
  }

  _noteEntry(): void {
    noteEntry(this.element[0], this._field.content);
  }

  /** The field's reaction to each of its own options. The kinds of fields add those of theirs. */
  _AfterSetOption(option: string, previousValue: unknown, flags: ValueFlags): void {
    const isInternal = flags._context?.internalSet;
    switch (option) {
      case 'value':
        if (!isInternal) this._AfterSetOptionValue(option, flags);
        break;
      case 'valid':
        this.widget().toggleClass('zq-pending', this.options.valid === 'pending');
        break;
      case 'messagesCustom':
        if (!isInternal) this._AfterSetOptionMessagesCustom(flags);
        break;
      case 'converter':
        this._AfterSetOptionConverter(option);
        break;
      case 'required':
        this._AfterSetOptionRequired(option);
        break;
      case 'validators':
        this._AfterSetOptionValidators(option);
        break;
      case 'asyncValidators':
        this._AfterSetOptionAsyncValidators(option);
        break;
      case 'disabled':
      case 'readOnly':
        this._AfterSetOptionDisabledReadOnly(option, readOnlyOptionOptions);
        if (previousValue && !this.options[option]) this._enterHeld();
        break;
      case 'placeholder':
        this._placeholderOptionChanged(flags);
        break;
      case 'labelledBy':
        this._AfterSetOptionLabelledBy(previousValue as string | null);
        break;
      case 'describedBy':
        LabelledByUtils._describedByUpdated.call(this, previousValue as string, this.options.describedBy);
        break;
      case 'help':
      case 'title':
        this._Refresh('help', this.options.help);
        this._componentMessaging.update({ title: this._getHelpInstruction() });
        break;
      case 'translations':
        this._implicitReqValidator = null;
        this._ResetAllValidators();
        break;
    }
    if (SHOWN_BY_MESSAGING.has(option)) this._refreshMessaging();
  }

  /** Before the new value is announced, since what listeners say of it must stay. */
  _dropMessagesOfValue({ _context }: ValueFlags): void {
    if (_context?.internalSet || _context?.originalEvent) return;
    if (_context?.doNotClearMessages || this._areMessagesGiven) this._field.messages.clearOwn();
    else this._field.messages.clear();
  }

  /** A value that comes with an event is the user's, which has been judged already. */
  _AfterSetOptionValue(option: string, { _context }: ValueFlags): void {
    if (!_context?.originalEvent) this._field.checkPresence(VALIDATION_CONTEXT.VALUE_OPTION_CHANGE);
    this._Refresh(option, this.options.value, true);
  }

  _AfterSetOptionMessagesCustom({ _context }: ValueFlags): void {
    this.options.messagesCustom ??= [];
    this._areMessagesGiven = true;
    queueMicrotask(() => {
      this._areMessagesGiven = false;
    });
    this._field.messages.showCustom(_context?.originalEvent);
    this._field.updateValid(_context?.originalEvent);
  }

  /** An application's text for a missing value may name the labels. */
  _AfterSetOptionLabelledBy(previousIds?: string | null): void {
    const { labelledBy } = this.options;
    const kept = _getCustomZqLabelElements(labelledBy);
    const gone = _getCustomZqLabelElements(previousIds).filter((label) => !kept.includes(label));
    releaseLabels(this._getRootElement(), gone);
    this._labelledByUpdated(labelledBy);
    this._nameByHint();
    if (!this._IsRequired() || !this.options.translations?.required) return;
    this._implicitReqValidator = null;
    this._recheckRules();
  }

  _AfterSetOptionRequired(_option: string): void {
    this._refreshRequired(this._IsRequired());
    this._recheckRules();
  }

  _AfterSetOptionValidators(_option: string): void {
    this._recheckRules();
  }

  _AfterSetOptionAsyncValidators(_option: string): void {
    this._recheckRules();
  }

  _recheckRules(): void {
    this._ResetAllValidators();
    this._field.recheck(ruleOptionOptions);
  }

  _AfterSetOptionConverter(_option: string): void {
    this._converterSource.reset();
    this._whenConverterReady(() => this._ResetConverter());
  }

  /**
   * Lets the field follow a new converter: rules may write their limits by it, what its user sees wrong is read again, and
   * anything else shown again.
   */
  _ResetConverter(): void {
    this._ResetAllValidators();
    this._componentMessaging.update({ converterHint: this._getConverterHint() });
    const isEntryRead = this._field.recheck(converterOptionOptions);
    if (isEntryRead) return;
    this._field.content.yieldToUser(() => this._Refresh('converter', this.options.converter, true));
  }

  _AfterSetOptionDisabledReadOnly(option: 'disabled' | 'readOnly', options: SetValueOptions): void {
    this._refreshTheming(option, this.options[option]);
    if (option === 'readOnly') this._labelledByUpdated(this.options.labelledBy);
    this._field.recheck(options);
  }

  /** A lock takes the user out of the field, so what was typed before counts once the field is released. */
  _enterHeld(event?: Event): void {
    this._SetValue(this._GetEntry(), event);
  }

  /**
   * Shows again what the field held, in place of what it has never heard of: no person has entered that. Where the browser
   * sends the form, nobody else knows what people had filled in, so it becomes the value, and no page hears of it.
   */
  _settleSilentEntry(): void {
    const { content } = this._field;
    const held = this._GetEntry();
    const isHeard =
      content.isSame(held) || this._CompareOptionValues('rawValue', this.options.rawValue, held);
    if (isHeard) return;
    if (!this._isSentByBrowser()) {
      this._SetDisplayValue(content.entry);
      return;
    }
    // Labels and counters follow it, also where it is refused.
    this._SetDisplayValue(held);
    this.options.rawValue = held;
    this._SetRawValue(held);
    this._SetValue(held, null, { _context: { skipEvent: true } });
  }

  /** Whether the browser sends the field with a form, and no page or script knows what belongs there. */
  _isSentByBrowser(): boolean {
    const state = CustomElementUtils.getElementState(this._GetCustomElement());
    if (state?.getBindingProviderType() !== 'none' || state.dirtyProps.has('value')) return false;
    const element: Element & BindingProviderMarks = state.Element;
    // Without names of their own, inputs would get what stood in others.
    return !element[IN_TREE] && this._GetContentElement().is('form [name]');
  }

  override _destroy(): void {
    this._isDestroyed = true;
    this._field.supersede();
    Object.assign(this.options, { messagesCustom: [], messagesShown: [], messagesHidden: [] });
    super._destroy();
  }
}

__registerWidget('zq.editableValue', BaseComponent, EditableValueWidget, true);

function findWidget(element: Element): EditableValueWidget | undefined {
  const bridge = CustomElementUtils.getElementBridge<CustomElementBridge>(element);
  const widget = bridge?._WIDGET_INSTANCE ?? Components.__GetWidgetConstructor(element)?.('instance');
  return widget instanceof EditableValueWidget ? widget : undefined;
}

function followReset({ target, defaultPrevented, isTrusted }: Event): void {
  if (defaultPrevented || !isTrusted) return;
  for (const element of (target as Element).querySelectorAll('.zq-component')) {
    const widget = findWidget(element);
    if (widget) resetField(element, widget);
  }
}

/** Browsers fill in what stood in a page that they load anew, and tell nobody. */
function followPageShow({ persisted }: PageTransitionEvent): void {
  if (persisted) return;
  for (const element of document.querySelectorAll('.zq-component')) findWidget(element)?._settleSilentEntry();
}
addEventListener('pageshow', followPageShow);

const findField = (element: Element) => findWidget(element)?._field;

services.hasEntry = (element) => findField(element)?.content.hasEntry === true;
services.tellEntry = (place) => {
  const { activeElement } = document;
  const widget = activeElement && place.contains(activeElement) ? findWidget(activeElement) : undefined;
  if (widget?._field.content.hasEntry) renderAtOnce(() => widget._enterHeld(new Event('change')));
};
services.isAwaited = (element) => findField(element)?.content.isAwaited() === true;
services.keepsEntry = keepsEntry;
services.hasLostEntry = hasLostEntry;
services.noteValue = (element) => findField(element)?.content.noteValue();
services.noteRecordChoice = noteRecordChoice;
services.showsOwnError = (element) => findField(element)?.messages.areOwnInvalid() === true;
