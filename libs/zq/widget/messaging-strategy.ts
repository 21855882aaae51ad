import { ZqObject } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import type { Message } from 'zqs/zqmessaging';
import type {
  ComponentMessaging,
  MessagingArtifact,
  MessagingComponent,
  MessagingContent,
} from './component-messaging';

/**
 * One way to show the messages, hints and help of a value-editing component. It serves the artifacts that the
 * component's display options send its way.
 */
export class MessagingStrategy extends ZqObject {
  declare _artifacts: readonly MessagingArtifact[];
  /** What it works for, from its activation on. */
  declare _componentMessaging: ComponentMessaging;
  #hasValidatorHints = false;

  constructor(artifacts: readonly MessagingArtifact[]) {
    super(artifacts);
  }

  override Init(artifacts: readonly MessagingArtifact[]): void {
    super.Init();
    this._artifacts = artifacts;
  }

  activate(componentMessaging: ComponentMessaging): void {
    this._componentMessaging = componentMessaging;
  }

  /** Takes the artifacts that it serves from now on. The component may have rebuilt its elements. */
  reactivate(artifacts: readonly MessagingArtifact[]): void {
    this._artifacts = artifacts;
  }

  /** Shows the messaging content as it now is. */
  update(): void {}

  deactivate(): void {}

  /** Lets go of what would leak while the component is out of the page. */
  releaseResources(): void {}

  setupResources(): void {}

  /** Whether the change in the messaging content concerns this strategy. */
  shouldUpdate(content: MessagingContent): boolean {
    return (
      ('validityState' in content && this.ShowMessages()) ||
      ('converterHint' in content && this.ShowConverterHint()) ||
      ('validatorHint' in content && this.ShowValidatorHint()) ||
      ('title' in content && this.ShowTitle())
    );
  }

  GetComponent(): MessagingComponent {
    return this._componentMessaging._component;
  }

  /** The element whose focus and gestures concern messaging; none while the component shows no such element. */
  GetLauncher(): JQuery | undefined {
    const launcher = this._componentMessaging._launcher;
    return launcher?.length ? launcher : undefined;
  }

  /** The elements that hold the value, such as the input. */
  GetContentElement(): JQuery {
    return this._componentMessaging._contentElement ?? $();
  }

  GetMessages(): Message[] {
    return this.#content.validityState?._messages ?? [];
  }

  HasMessages(): boolean {
    return this.GetMessages().length > 0;
  }

  GetMaxSeverity(): number {
    return this.#content.validityState?._maxSeverity ?? 0;
  }

  IsInvalid(): boolean {
    return this.#content.validityState?._invalid ?? false;
  }

  ShowMessages(): boolean {
    return this._artifacts.includes('messages');
  }

  ShowConverterHint(): boolean {
    return this._artifacts.includes('converterHint');
  }

  ShowValidatorHint(): boolean {
    return this._artifacts.includes('validatorHint');
  }

  ShowTitle(): boolean {
    return this._artifacts.includes('helpInstruction') || this._artifacts.includes('title');
  }

  /** Whether the converter hint goes into the placeholder. */
  ShowPlaceholderContent(): boolean {
    return false;
  }

  GetConverterHint(): readonly string[] {
    return this.#content.converterHint ?? [];
  }

  GetTitle(): string | undefined {
    return this.#content.title;
  }

  /**
   * The hints known so far. The first call asks the component for them, which spares the first render of a
   * component that shows none; those of asynchronous validators follow through updates.
   */
  GetValidatorHints(): readonly string[] {
    if (!this.getHasValidatorHints()) {
      this.setHasValidatorHints(true);
      Object.assign(this.#content, this.GetComponent()._getValidatorHintsMC());
      this.GetComponent()._initAsyncValidatorMessagingHint();
    }
    return this.#content.validatorHint ?? [];
  }

  getHasValidatorHints(): boolean {
    return this.#hasValidatorHints;
  }

  setHasValidatorHints(fetched: boolean): void {
    this.#hasValidatorHints = fetched;
  }

  GenerateIdIfNeeded(element: Element): string {
    element.id ||= ElementUtils.getUniqueId();
    return element.id;
  }

  AddAriaDescribedByForInlineMessaging(container: Element): void {
    const id = this.GenerateIdIfNeeded(container);
    LabelledByUtils._addRemoveAriaBy(this.GetContentElement(), 'aria-describedby', id, true);
  }

  RemoveAriaDescribedByForInlineMessaging(container: Element): void {
    LabelledByUtils._addRemoveAriaBy(this.GetContentElement(), 'aria-describedby', container.id, false);
  }

  /** A custom element carries the ids of "described-by" on to the part of it that takes focus. */
  AddDescribedByToElement(element: HTMLElement, id: string): void {
    LabelledByUtils._addRemoveAriaBy($(element), 'described-by', id, true);
  }

  RemoveDescribedByFromElement(element: HTMLElement, id: string): void {
    LabelledByUtils._addRemoveAriaBy($(element), 'described-by', id, false);
  }

  get #content(): MessagingContent {
    return this._componentMessaging._messagingContent;
  }
}
ZqObject.createSubclass(MessagingStrategy, ZqObject, 'zq.MessagingStrategy');
