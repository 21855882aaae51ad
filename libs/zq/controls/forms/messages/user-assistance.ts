import type { ComponentMessaging, MessagingArtifact, MessagingContent } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { afterMousePress } from 'zqs/zqmousepress';
import { FieldStrategy } from './field-strategy';
import { InlineHelpHintsStrategy } from './help-hints';
import { InlineMessagingStrategy } from './inline-messages';
import { InlineRequiredStrategy } from './required-text';

type Part = InlineMessagingStrategy | InlineRequiredStrategy | InlineHelpHintsStrategy;

/**
 * Shows all that a field has to tell below it, in one place. The place is there at all times, so that fields in a row
 * stay in line, but a field that nobody can fill in has nothing to tell.
 */
export class InlineUserAssistanceStrategy extends FieldStrategy {
  #container?: HTMLElement;
  #parts: Part[] = [];
  #content: MessagingContent = {};

  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this.#follow();
  }

  override reactivate(artifacts: readonly MessagingArtifact[]): void {
    super.reactivate(artifacts);
    afterMousePress(this.#followAgain);
  }

  /** Each part decides for itself. */
  override shouldUpdate(content: MessagingContent): boolean {
    this.#content = content;
    return true;
  }

  override update(): void {
    for (const part of this.#parts) {
      if (part.shouldUpdate(this.#content)) part.update();
    }
  }

  override deactivate(): void {
    this.#removeParts();
    this.#container?.remove();
    this.#container = undefined;
    super.deactivate();
  }

  /** It may be out of use by the end of a press. */
  readonly #followAgain = () => {
    if (this.#container) this.#follow();
  };

  #follow(): void {
    const { readOnly, disabled, userAssistanceDensity } = this.GetComponent().options;
    const container = this.#getContainer();
    for (const density of ['efficient', 'reflow']) {
      container.classList.toggle(`zq-${density}`, density === userAssistanceDensity);
    }
    if (readOnly || disabled) {
      this.#removeParts();
    } else if (this.#parts.length > 0) {
      for (const part of this.#parts) part.reactivate(this._artifacts, container);
    } else {
      this.#addParts(container);
    }
  }

  /** Fields that rebuild their elements lose it. */
  #getContainer(): HTMLElement {
    const root = this.GetRoot();
    if (this.#container && root.contains(this.#container)) return this.#container;
    const container = document.createElement('div');
    container.className = 'zq-user-assistance-inline-container';
    this.GenerateIdIfNeeded(container);
    root.append(container);
    this.#container = container;
    return container;
  }

  #addParts(container: HTMLElement): void {
    this.#parts = [
      new InlineMessagingStrategy(this._artifacts, container),
      new InlineRequiredStrategy(this._artifacts, container),
      new InlineHelpHintsStrategy(this._artifacts, container),
    ];
    for (const part of this.#parts) part.activate(this._componentMessaging);
  }

  #removeParts(): void {
    for (const part of this.#parts.splice(0)) part.deactivate();
  }
}
ZqObject.createSubclass(InlineUserAssistanceStrategy, FieldStrategy, 'zq.InlineUserAssistanceStrategy');
