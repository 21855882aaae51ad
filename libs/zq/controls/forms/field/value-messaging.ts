import { ComponentMessaging, ComponentValidity, type MessagingContent } from 'zqs/zqcomponentcore';
import type { ConverterInstance } from 'zqs/zqconverter';
import { Message } from 'zqs/zqmessaging';
import { isPromise, type MaybePromise } from '../value/maybe-promise';
import { type HintingValidator, ValidatorHints } from '../value/validator-hints';
import { addBusyState } from './busy-state';
import { DisplayedWidget } from './value-display';
import { isAssistanceAtLabel, isDensityUsed, type ValueFlags } from './value-options';

/** Tells the user of a field what it wants and what is wrong, wherever the field's options show that. */
export abstract class MessagingWidget extends DisplayedWidget {
  declare _componentMessaging: ComponentMessaging;
  declare _validity: ComponentValidity;
  declare _hints: ValidatorHints;
  /** Whether the application has set the placeholder that shows, and not messaging. */
  declare _customPlaceholderSet: boolean;
  declare _areResourcesReleased: boolean;

  abstract _GetConverter(): MaybePromise<ConverterInstance | null>;
  abstract _getHintingValidators(): readonly HintingValidator[];

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._customPlaceholderSet = false;
    this._areResourcesReleased = false;
    this._validity = new ComponentValidity(true);
    this._hints = new ValidatorHints({
      getValidators: () => this._getHintingValidators(),
      showHints: (validatorHint) => this._componentMessaging.update({ validatorHint }),
      addBusyState: (number) =>
        addBusyState(this._getRootElement(), `async validator hint for counter ${number}`),
    });
    this._componentMessaging = new ComponentMessaging(this);
  }

  override _SetupResources(): void {
    super._SetupResources();
    if (this._areResourcesReleased) this._componentMessaging.setupResources();
    this._areResourcesReleased = false;
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    if (!this._IsCustomElement()) return;
    this._componentMessaging.releaseResources();
    this._areResourcesReleased = true;
  }

  /** The elements whose focus and pointer bring up the field's messages and hints. */
  _GetMessagingLauncherElement(): JQuery {
    return this._GetContentElement();
  }

  /** What a window with messages stands at. */
  _GetMessagingPositionElement(): HTMLElement {
    return this._GetFormControlContainer() ?? (this._GetMessagingLauncherElement()[0] as HTMLElement);
  }

  /** When hints show under the field: "always", or while it has the "focus". */
  _ShowHelpHints(): 'always' | 'focus' {
    return 'focus';
  }

  /** The density in which assistance shows, or "displayOptions" where those decide. */
  _getResolvedUserAssistance(): string {
    return isDensityUsed() ? (this.options.userAssistanceDensity ?? 'reflow') : 'displayOptions';
  }

  /** Whether help and the mark of a required value belong beside the label. */
  _showUserAssistanceNotInline(): boolean {
    return isAssistanceAtLabel(this.options.userAssistanceDensity);
  }

  /** The kind of display that makes the field's label, where the field makes it itself. */
  _ResolveLabelEdgeStrategyType(): string | undefined {
    const { labelEdge } = this.options;
    const isOverField = labelEdge === 'inside' && this._IsCustomElement() && !this._IsTextFieldComponent();
    return isOverField
      ? ComponentMessaging._STRATEGY_TYPE.LABEL_EDGE_INSIDE_FORM_CNTRL
      : (labelEdge ?? undefined);
  }

  /** Makes messaging follow the options, texts and elements of the field as they are now. */
  _initComponentMessaging(): void {
    // It may be the hint of a converter in another language.
    if (!this._customPlaceholderSet) this._ClearPlaceholder();
    this._componentMessaging.activate(this._GetMessagingLauncherElement(), this._GetContentElement(), {
      validityState: this._updateValidity(),
      converterHint: this._getConverterHint(),
      title: this._getHelpInstruction(),
    });
    this._nameByHint();
  }

  _updateValidity(): ComponentValidity {
    const { messagesShown, messagesHidden } = this.options;
    const messages = [...messagesShown, ...messagesHidden];
    this._validity.update(Message.isValid(messages), messages);
    return this._validity;
  }

  _getConverterHint(): string[] {
    const converter = this._GetConverter();
    const hint = isPromise(converter) ? '' : converter?.getHint?.();
    return hint ? [hint] : [];
  }

  _getHelpInstruction(): string {
    const { help, title } = this.options;
    return (this._IsCustomElement() ? help?.instruction : title) ?? '';
  }

  _getValidatorHintsMC(): MessagingContent {
    return { validatorHint: this._hints.getReady() };
  }

  /** Called by messaging when it first wants the hints. */
  _initAsyncValidatorMessagingHint(): void {
    this._hints.load();
  }

  /** With a placeholder of the application's, the hint of the converter has to show elsewhere. */
  _placeholderOptionChanged({ _context }: ValueFlags): void {
    this._SetPlaceholder(this.options.placeholder);
    this._customPlaceholderSet = !_context?.internalMessagingSet;
    if (this._customPlaceholderSet) this._refreshMessaging();
  }

  /** Lets what shows of the field's assistance and label follow its options, once there is any. */
  _refreshMessaging(): void {
    if (this._componentMessaging._isActive()) this._initComponentMessaging();
  }

  override _destroy(): void {
    super._destroy();
    if (this._componentMessaging._isActive()) this._componentMessaging.deactivate();
  }
}
