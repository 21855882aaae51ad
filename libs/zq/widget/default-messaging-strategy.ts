import { ZqObject } from 'zqs/zqcore-base';
import { Message } from 'zqs/zqmessaging';
import type { ComponentMessaging, MessagingArtifact, MessagingContent } from './component-messaging';
import { MessagingStrategy } from './messaging-strategy';

const INVALID_CLASS = 'zq-invalid';
const WARNING_CLASS = 'zq-warning';

/** Marks a component that is invalid or has a warning. Every component has it, whatever else shows its messages. */
export class DefaultMessagingStrategy extends MessagingStrategy {
  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this.update();
  }

  override reactivate(artifacts: readonly MessagingArtifact[]): void {
    super.reactivate(artifacts);
    this.update();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    return 'validityState' in content;
  }

  override update(): void {
    super.update();
    if (!this.GetLauncher()) return;
    const invalid = this.IsInvalid();
    const warning = !invalid && this.GetMaxSeverity() === Message.SEVERITY_LEVEL.WARNING;
    this.GetComponent().widget().toggleClass(INVALID_CLASS, invalid).toggleClass(WARNING_CLASS, warning);
    // Screen readers look for it on the input, not on the component.
    this.GetContentElement().attr('aria-invalid', String(invalid));
  }

  override deactivate(): void {
    this.GetComponent().widget().removeClass([INVALID_CLASS, WARNING_CLASS]);
    this.GetContentElement().removeAttr('aria-invalid');
    super.deactivate();
  }
}
ZqObject.createSubclass(DefaultMessagingStrategy, MessagingStrategy, 'zq.DefaultMessagingStrategy');
