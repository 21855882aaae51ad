import type { ComponentMessaging, MessagingArtifact } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { FieldStrategy } from './field-strategy';

/** The display type of a label that doesn't show. "none" itself is the type of what marks invalid fields. */
export const HIDDEN_LABEL = 'hiddenlabel';

/** Names a field for those who don't see it, where no label shows. */
export class HiddenLabelStrategy extends FieldStrategy {
  #isNamed = false;

  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this.#setName(this.GetComponent().options.labelHint);
  }

  override reactivate(artifacts: readonly MessagingArtifact[]): void {
    super.reactivate(artifacts);
    this.#setName(this.GetComponent().options.labelHint);
  }

  override deactivate(): void {
    this.#setName(null);
    super.deactivate();
  }

  /** The page may have named the field by itself. */
  #setName(name?: string | null): void {
    if (name || this.#isNamed) this.GetComponent()._SetAriaLabel(name || null);
    this.#isNamed = Boolean(name);
  }
}
ZqObject.createSubclass(HiddenLabelStrategy, FieldStrategy, 'zq.HiddenLabelStrategy');
